// Recorded throws, each with several ways to come to rest, and how a die moves in a hand. Every die of one
// asset shares one library.
//
// Places are in edges of the die, y up, the floor at 0; rotations are x, y, z, w. A list of places has three
// numbers for each frame, one of rotations four.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Vectors.h"

namespace Zantor {

struct SyncFling {
    std::vector<float> velocity, angularVelocity;
    float maxTime = 0.3f;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("velocity", velocity);
        visit("angularVelocity", angularVelocity);
        visit("maxTime", maxTime);
    }
};

// In the hand. The first twelve frames lead in, and close the loop.
struct SyncShake {
    int frames = 0, liftFrames = 0;
    std::vector<float> hover, pos, rot;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("frames", frames);
        visit("liftFrames", liftFrames);
        visit("hover", hover);
        visit("pos", pos);
        visit("rot", rot);
    }
};

// One way to come to rest, which may be taken from the frame "start" of its clip on. It ends at rest.
struct SyncBranch {
    int start = 0, frames = 0;
    std::vector<float> pos, rot;
    std::vector<int> hits;  // frames in which it hits the floor
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("start", start);
        visit("frames", frames);
        visit("pos", pos);
        visit("rot", rot);
        visit("hits", hits);
    }
};

struct SyncClip {
    int id = 0, fps = 0, frames = 0;
    int firstLand = 0;   // the frame in which it first touches the floor
    int startFrame = 0;  // where it begins to play
    std::vector<int> hits;
    std::vector<float> pos, rot;
    std::vector<SyncBranch> branches;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("fps", fps);
        visit("frames", frames);
        visit("firstLand", firstLand);
        visit("startFrame", startFrame);
        visit("hits", hits);
        visit("pos", pos);
        visit("rot", rot);
        visit("branches", branches);
    }
};

struct DiceSyncLibrary {
    std::string note;
    std::shared_ptr<SyncFling> fling;
    float gravity = 90, entryDelay = 0.45f;
    int fps = 0;
    std::vector<float> hover;
    std::shared_ptr<SyncShake> shake, hand;
    std::vector<SyncClip> clips;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("note", note);
        visit("fling", fling);
        visit("gravity", gravity);
        visit("entryDelay", entryDelay);
        visit("fps", fps);
        visit("hover", hover);
        visit("shake", shake);
        visit("hand", hand);
        visit("clips", clips);
    }

    // Of one frame; the nearest one for a number outside.
    static engine::Vector3 P(const std::vector<float>& pos, int frame);
    static engine::Quaternion Q(const std::vector<float>& rot, int frame);
    // Between frames, too.
    static void Sample(const std::vector<float>& pos, const std::vector<float>& rot, float frame,
                       engine::Vector3& position, engine::Quaternion& rotation);
};

}  // namespace Zantor
