// Whole throws, recorded from the hand to the rest.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {
struct TextAsset;
}

namespace Zantor {

struct DiceThrowHit {
    int frame = 0;
    float t = 0;  // seconds from the start
    float strength = 0;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("frame", frame);
        visit("t", t);
        visit("strength", strength);
    }
};

struct DiceThrowClip {
    int id = 0, fps = 0, frames = 0;
    float duration = 0;
    int topFace = 0;
    std::vector<DiceThrowHit> hits;  // in the order of time
    std::vector<float> pos, rot;     // three numbers for each frame, and four
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("fps", fps);
        visit("frames", frames);
        visit("duration", duration);
        visit("topFace", topFace);
        visit("hits", hits);
        visit("pos", pos);
        visit("rot", rot);
    }

    engine::Vector3 Pos(int frame) const;
    engine::Quaternion Rot(int frame) const;
    void Sample(float seconds, engine::Vector3& position, engine::Quaternion& rotation) const;
};

struct DiceThrowLibrary {
    std::string note;
    float gravity = 0;
    std::vector<DiceThrowClip> throws;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("note", note);
        visit("gravity", gravity);
        visit("throws", throws);
    }

    // An error line when it has no throws.
    static std::shared_ptr<const DiceThrowLibrary> Load(const engine::TextAsset& asset);
};

}  // namespace Zantor
