// How two dice move in a closed hand: loops that were recorded together, so that the dice never meet.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {
struct TextAsset;
}

namespace Zantor {

// One frame more than its loop is long: the last one is the first again.
struct DiceShakeTrack {
    std::string name;
    std::vector<float> pos, rot;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("name", name);
        visit("pos", pos);
        visit("rot", rot);
    }
};

// Places and rotations may go round in different times.
struct DiceShakeLoop {
    int frames = 0, rotFrames = 0;
    std::vector<std::shared_ptr<DiceShakeTrack>> dice;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("frames", frames);
        visit("rotFrames", rotFrames);
        visit("dice", dice);
    }
};

struct DiceShakeVariant {
    std::string tag;
    std::shared_ptr<DiceShakeLoop> loop;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("tag", tag);
        visit("loop", loop);
    }
};

struct DiceShakeLibrary {
    int fps = 0, liftFrames = 0;
    float liftArc = 0;
    std::vector<float> restPos, centre;  // two points each
    std::vector<std::shared_ptr<DiceShakeVariant>> variants;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("fps", fps);
        visit("liftFrames", liftFrames);
        visit("liftArc", liftArc);
        visit("restPos", restPos);
        visit("centre", centre);
        visit("variants", variants);
    }

    // None for no asset. Throws std::runtime_error for a malformed one. The last one is kept.
    static std::shared_ptr<const DiceShakeLibrary> Load(const std::shared_ptr<engine::TextAsset>& asset);

    // Where die 0 or 1 is after so many seconds of a variant, above its own place of rest.
    void Sample(int variant, int die, float seconds, engine::Vector3& position,
                engine::Quaternion& rotation) const;
};

}  // namespace Zantor
