// Makes the recordings that the dice on the screen play, out of simulated throws and shakes. They are checked
// in: run it again, from the root of the tree, after a change here.
//
//     record_dice assets/Configs/Dice
#include <btBulletDynamicsCommon.h>

#include <cmath>
#include <fstream>
#include <iostream>
#include <optional>

#include "dice_view/recorded_throw/DiceThrowLibrary.h"
#include "dice_view/roller/DiceMath.h"
#include "dice_view/roller/DiceShakeLibrary.h"
#include "dice_view/roller/DiceSyncLibrary.h"
#include "dice_view/shake_physics/DiceShakeDynamics.h"
#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "HowToUse.h"

using namespace Zantor;
using Zantor::Dice::Quaternion, Zantor::Dice::Vector3;

namespace {

constexpr int Fps = 60;

// Short numbers make short files.
float Rounded(float value) {
    return std::round(value * 10000) / 10000;
}

struct Pose {
    Vector3 place;
    Quaternion turn;
};

void Append(std::vector<float>& pos, std::vector<float>& rot, const Pose& pose) {
    for (int i = 0; i < 3; ++i) pos.push_back(Rounded(pose.place[i]));
    for (float value : {pose.turn.x, pose.turn.y, pose.turn.z, pose.turn.w}) rot.push_back(Rounded(value));
}

// --- A throw on to a floor that ends nowhere.

struct Recording {
    std::vector<Pose> poses;
    std::vector<DiceThrowHit> hits;
    int firstLand = 0;
};

// Rounded as the die is drawn. It weighs less than a real one: on the screen a throw has to be followed.
constexpr float Gravity = 90, Rounding = 0.2f;

Recording Throw(engine::RandomGenerator& draws) {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase pairs;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world(&dispatcher, &pairs, &solver, &configuration);
    world.setGravity({0, -Gravity, 0});

    btStaticPlaneShape ground({0, 1, 0}, 0);
    btRigidBody floor(0, nullptr, &ground);
    floor.setFriction(0.7f);
    floor.setRestitution(0.75f);
    world.addRigidBody(&floor);

    btConvexHullShape cube;
    constexpr float Inner = 0.5f - Rounding;
    for (int i = 0; i < 8; ++i)
        cube.addPoint({i & 1 ? Inner : -Inner, i & 2 ? Inner : -Inner, i & 4 ? Inner : -Inner});
    cube.setMargin(Rounding);
    btVector3 inertia;
    cube.calculateLocalInertia(1, inertia);
    btRigidBody die(1, nullptr, &cube, inertia);
    die.setFriction(0.7f);
    die.setRestitution(0.6f);
    die.setRollingFriction(0.02f);
    die.setDamping(0.05f, 0.2f);
    die.setActivationState(DISABLE_DEACTIVATION);
    // Away from the viewer, rolling that way: two dice side by side keep out of each other's way.
    const Vector3 axis = Dice::DirectionOf({1, draws.Range(-0.4f, 0.4f), draws.Range(-0.4f, 0.4f)});
    const Quaternion start =
        Dice::Turns({draws.Range(0.0f, 360.0f), draws.Range(0.0f, 360.0f), draws.Range(0.0f, 360.0f)});
    die.setWorldTransform(btTransform({start.x, start.y, start.z, start.w}, {0, draws.Range(2.6f, 3.4f), 0}));
    die.setLinearVelocity({draws.Range(-1.0f, 1.0f), draws.Range(0.0f, 4.0f), draws.Range(1.5f, 4.5f)});
    const Vector3 spin = axis * draws.Range(14.0f, 24.0f);
    die.setAngularVelocity({spin.x, spin.y, spin.z});
    world.addRigidBody(&die);

    constexpr int Steps = 4;  // for one frame
    Recording recording;
    float fall = 0;
    for (int frame = 0; frame < 3 * Fps; ++frame) {
        const btTransform& place = die.getWorldTransform();
        const btVector3 at = place.getOrigin();
        const btQuaternion turn = place.getRotation();
        recording.poses.push_back({{at.x(), at.y(), at.z()}, {turn.w(), turn.x(), turn.y(), turn.z()}});
        float hit = 0;
        for (int step = 0; step < Steps; ++step) {
            fall = die.getLinearVelocity().y();
            world.stepSimulation(1.0f / (Fps * Steps), 0);
            hit = std::max(hit, die.getLinearVelocity().y() - fall);
        }
        const bool apart = recording.hits.empty() || frame + 1 - recording.hits.back().frame >= 3;
        if (hit > 3 && apart)
            recording.hits.push_back(
                {frame + 1, static_cast<float>(frame + 1) / Fps, std::min(hit / 16, 1.0f)});
        if (recording.firstLand == 0 && hit > 3) recording.firstLand = frame + 1;
        if (frame > 20 && die.getLinearVelocity().length() < 0.02f &&
            die.getAngularVelocity().length() < 0.02f)
            break;
    }
    world.removeRigidBody(&die);
    world.removeRigidBody(&floor);
    return recording;
}

// Ends it exactly at rest, flat on a face, where it is wanted: the floor is the same everywhere.
void Settle(Recording& recording, Vector3 end) {
    const Pose last = recording.poses.back();
    // The axis of the die that points up, to be stood upright.
    Vector3 up(0);
    for (const Vector3 axis : {Dice::Right, Dice::Up, Dice::Forward})
        if (const Vector3 turned = last.turn * axis; std::abs(turned.y) > 0.9f)
            up = turned.y > 0 ? turned : -turned;
    const Vector3 axis = glm::cross(up, Dice::Up);
    const float angle = glm::degrees(std::asin(std::min(glm::length(axis), 1.0f)));
    const Quaternion upright = Dice::Turn(angle, angle > 0.001f ? glm::normalize(axis) : Dice::Right);
    const auto count = static_cast<float>(recording.poses.size() - 1);
    for (std::size_t i = 0; i < recording.poses.size(); ++i) {
        Pose& pose = recording.poses[i];
        const float part = Dice::Smooth((static_cast<float>(i) / count - 0.6f) / 0.4f);
        pose.turn = Dice::Slerp(Dice::NoTurn, upright, part) * pose.turn;
        pose.place += Vector3(end.x - last.place.x, (0.5f - last.place.y) * part, end.z - last.place.z);
    }
}

// A throw worth looking at: it bounces, turns over on the floor, and is over in time.
bool IsGood(const Recording& recording) {
    const int count = static_cast<int>(recording.poses.size()), land = recording.firstLand;
    const int rest = count - 1 - land;
    if (land < 16 || land > 24 || rest < 40 || rest > 58 || recording.hits.size() < 3) return false;
    float bounce = 0, turned = 0, far = 0, aside = 0;
    for (int i = land; i + 1 < count; ++i) {
        const Pose &pose = recording.poses[i], &next = recording.poses[i + 1];
        bounce = std::max(bounce, pose.place.y);
        turned += 2 * std::acos(std::min(std::abs(glm::dot(pose.turn, next.turn)), 1.0f));
        far = std::max(far, glm::length(pose.place - recording.poses.back().place));
        aside = std::max(aside, std::abs(pose.place.x - recording.poses.back().place.x));
    }
    const Vector3 up = glm::abs(Dice::Up * recording.poses.back().turn);
    return bounce > 1.1f && bounce < 2.0f && turned > 4.5f && far < 2.2f && aside < 0.5f &&
           std::max(up.x, std::max(up.y, up.z)) > 0.999f;
}

// Seen from 56 degrees above, as on the main screen: its dice lie so low that one edge further down they
// would leave it.
bool StaysInView(const Recording& recording) {
    return std::ranges::all_of(recording.poses, [](const Pose& pose) {
        return 0.56f * (pose.place.y - 0.5f) + 0.83f * pose.place.z > -1;
    });
}

std::vector<Recording> GoodThrows(int count, std::uint64_t seed) {
    engine::RandomGenerator draws(seed);
    std::vector<Recording> result;
    for (int tries = 0; static_cast<int>(result.size()) < count; ++tries) {
        if (tries == 100000) throw std::runtime_error("too few throws are good");
        Recording recording = Throw(draws);
        if (!IsGood(recording)) continue;
        const float side = result.size() % 2 ? 1 : -1;
        Settle(recording, {side * draws.Range(0.0f, 0.2f), 0, draws.Range(-0.15f, 0.15f)});
        if (StaysInView(recording)) result.push_back(std::move(recording));
    }
    return result;
}

// What is left of it after its first hits is one branch, the way to its rest.
SyncClip ClipOf(const Recording& recording, int id) {
    SyncClip clip;
    clip.id = id;
    clip.fps = Fps;
    clip.firstLand = recording.firstLand;
    clip.startFrame = 5;  // the view lets it drop in from still higher
    clip.frames = clip.firstLand + 7;
    for (int i = 0; i < clip.frames; ++i) Append(clip.pos, clip.rot, recording.poses[i]);
    SyncBranch& branch = clip.branches.emplace_back();
    branch.start = clip.frames - 1;
    branch.frames = static_cast<int>(recording.poses.size()) - branch.start;
    for (int i = branch.start; i < branch.start + branch.frames; ++i)
        Append(branch.pos, branch.rot, recording.poses[i]);
    for (auto& hit : recording.hits)
        if (hit.frame <= branch.start)
            clip.hits.push_back(hit.frame);
        else
            branch.hits.push_back(hit.frame - branch.start);
    return clip;
}

// --- In the hand.

constexpr int ShakeFrames = 120, SeamFrames = 20;

// Both dice, with some frames before the loop begins.
std::vector<std::array<Pose, 2>> Shake(int seed) {
    DiceShakeDynamics dynamics({1.1f, 0, 0}, seed);
    dynamics.Reset({-0.7f, 0.6f, 0}, Dice::NoTurn, {0.7f, 0.6f, 0}, Dice::NoTurn);
    for (int i = 0; i < Fps; ++i) dynamics.Advance(1.0f / Fps);
    std::vector<std::array<Pose, 2>> frames(SeamFrames + ShakeFrames + 1);
    for (auto& frame : frames) {
        for (int die = 0; die < 2; ++die) dynamics.GetPose(die, frame[die].place, frame[die].turn);
        dynamics.Advance(1.0f / Fps);
    }
    return frames;
}

// Its end goes over into what came before its beginning.
std::vector<Pose> LoopOf(const std::vector<std::array<Pose, 2>>& frames, int die) {
    std::vector<Pose> loop;
    for (int i = 0; i <= ShakeFrames; ++i) {
        Pose pose = frames[i + SeamFrames][die];
        if (const int into = i - (ShakeFrames - SeamFrames); into > 0) {
            const float part = Dice::Smooth(static_cast<float>(into) / SeamFrames);
            pose.place = Dice::Lerp(pose.place, frames[into][die].place, part);
            pose.turn = Dice::Slerp(pose.turn, frames[into][die].turn, part);
        }
        loop.push_back(pose);
    }
    return loop;
}

Vector3 MiddleOf(const std::vector<Pose>& loop) {
    Vector3 low(1e9f), high(-1e9f);
    for (const Pose& pose : loop) {
        low = glm::min(low, pose.place);
        high = glm::max(high, pose.place);
    }
    return (low + high) / 2.0f;
}

DiceShakeLibrary ShakeLibrary(int variants) {
    DiceShakeLibrary library;
    library.fps = Fps;
    library.liftFrames = 10;
    library.liftArc = 0.25f;
    library.restPos = {-0.7f, 0.5f, 0, 0.7f, 0.5f, 0};
    library.centre = {0, 0.5f, 0, 0, 0.5f, 0};
    for (int i = 0; i < variants; ++i) {
        const auto frames = Shake(i + 1);
        auto variant = std::make_shared<DiceShakeVariant>();
        variant->tag = "hand " + std::to_string(i + 1);
        variant->loop = std::make_shared<DiceShakeLoop>();
        variant->loop->frames = variant->loop->rotFrames = ShakeFrames;
        for (int die = 0; die < 2; ++die) {
            const std::vector<Pose> loop = LoopOf(frames, die);
            const Vector3 middle = MiddleOf(loop);
            auto track = std::make_shared<DiceShakeTrack>();
            track->name = die == 0 ? "white" : "black";
            for (Pose pose : loop) {
                // The hand on the screen is smaller than the simulated one.
                pose.place = (pose.place - middle) * Vector3(0.35f, 0.6f, 0.35f) + Vector3(0, 0.8f, 0);
                Append(track->pos, track->rot, pose);
            }
            variant->loop->dice.push_back(track);
        }
        library.variants.push_back(variant);
    }
    return library;
}

std::shared_ptr<SyncShake> HandLoop() {
    auto hand = std::make_shared<SyncShake>();
    hand->frames = 72;
    hand->liftFrames = 9;
    const auto frames = Shake(7);
    for (int i = 0; i <= hand->frames; ++i) {
        Pose pose = frames[i][0];
        pose.place = (pose.place - frames[0][0].place) * 0.35f + Vector3(0, 0.3f, 0);
        Append(hand->pos, hand->rot, pose);
    }
    return hand;
}

template <class Library>
void Write(const std::string& path, const Library& library) {
    std::string text = engine::WriteJson(library);
    // A line for each recording.
    for (std::size_t at = 0; (at = text.find("{\"", at + 2)) != std::string::npos;)
        if (text[at - 1] == '[' || text[at - 1] == ',') text.insert(at++, "\n");
    std::ofstream(path) << text << '\n';
}

}  // namespace

int main(int count, char** values) {
    if (count != 2 || !std::filesystem::is_directory(values[1])) return SayHowToUse();
    const std::string folder = std::string(values[1]) + "/";
    DiceSyncLibrary sync;
    sync.note = "Made by tools/record_dice.cpp.";
    sync.gravity = Gravity;
    sync.fps = Fps;
    sync.hand = HandLoop();
    const auto throws = GoodThrows(12, 1);
    for (auto& recording : throws)
        sync.clips.push_back(ClipOf(recording, static_cast<int>(sync.clips.size())));
    Write(folder + "DiceSyncLibrary.json", sync);
    Write(folder + "DiceShakeLibrary.json", ShakeLibrary(4));

    DiceThrowLibrary whole;
    whole.note = sync.note;
    whole.gravity = Gravity;
    for (int i = 0; i < 6; ++i) {
        const Recording& recording = throws[i];
        DiceThrowClip& clip = whole.throws.emplace_back();
        clip.id = i;
        clip.fps = Fps;
        clip.frames = static_cast<int>(recording.poses.size());
        clip.duration = static_cast<float>(clip.frames - 1) / Fps;
        clip.hits = recording.hits;
        for (const Pose& pose : recording.poses) Append(clip.pos, clip.rot, pose);
    }
    Write(folder + "DiceThrowLibrary.json", whole);
}
