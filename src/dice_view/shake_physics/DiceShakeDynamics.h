// Two dice in a closed hand: a box that nobody sees moves in short bursts, and the dice rattle in it while a
// drive keeps them tumbling. The app plays recordings; this is what makes them (tools/record_dice.cpp).
//
// Units are edges of a die, 3.5 cm; y is up, and the floor of the box lies at 0. Time goes in steps of 1/240
// s. What is drawn at random follows from the seed and the calls alone.
#pragma once
#include <array>
#include <cstdint>
#include <memory>

#include "engine/core/Random.h"
#include "engine/core/Vectors.h"

namespace Zantor {

class DiceShakeDynamics {
public:
    using Vector3 = engine::Vector3;
    using Quaternion = engine::Quaternion;

    static constexpr float MetersPerUnit = 0.035f;
    static constexpr float Step = 1.0f / 240;
    static constexpr int HistoryCapacity = 64;
    static constexpr float Ceiling = 2.35f, HalfDepth = 1.05f;

    // The box is as wide as the places of the two dice are apart.
    DiceShakeDynamics(Vector3 slotSeparation, int seed);
    ~DiceShakeDynamics();
    DiceShakeDynamics(const DiceShakeDynamics&) = delete;

    bool ShakingEnabled = true;
    float Gravity = 9.81f / MetersPerUnit;
    float HalfWidth() const { return halfWidth_; }

    // Before the first Advance, and to begin anew.
    void Reset(Vector3 first, Quaternion firstRotation, Vector3 second, Quaternion secondRotation);
    void Advance(float seconds);  // at most a tenth of a second counts
    void ApplyImpulse(int die, Vector3 velocity, Vector3 angularVelocity);

    // Between the last two steps, as much time as has passed.
    void GetPose(int die, Vector3& position, Quaternion& rotation) const;
    void GetFloorPose(Vector3& position, Quaternion& rotation) const;
    // As they were a while ago, as far back as is known.
    void SampleExposure(int die, float secondsAgo, Vector3& position, Quaternion& rotation,
                        Vector3& floorPosition, Quaternion& floorRotation) const;

    Vector3 Position(int die) const;
    Vector3 PositionInContainer(int die) const;
    Vector3 Velocity(int die) const;
    Vector3 AngularVelocity(int die) const;
    Vector3 WorldVelocity(int die) const { return Velocity(die); }

    void Dispose();  // frees all; nothing moves any more

private:
    struct World;  // Bullet's
    struct Placed {
        Vector3 position{0, 0, 0};
        Quaternion rotation{1, 0, 0, 0};
    };
    static Placed Between(const Placed& from, const Placed& to, float part);
    struct Moment {
        float time = 0;
        std::array<Placed, 2> dice;
        Placed container;
    };
    // What keeps one die tumbling: pulses about an axis that wanders, and a steady turn about the vertical.
    struct Spin {
        Vector3 axis{1, 0, 0}, axisTarget{1, 0, 0};
        Vector3 driveTorque{0, 0, 0};
        float yawAcceleration = 0, yawTarget = 0;
        float contactAssist = 0;                                // how much the other die is in the way
        float start = 0, duration = 0, rest = 0, strength = 0;  // of the pulse
    };

    static float Range(engine::RandomGenerator& draws, float min, float max);
    Placed DieNow(int die) const;
    float Present() const { return age_ - Step + accumulator_; }
    void BeginBurst();
    void MoveContainer();
    void Record();
    const Moment& At(int back) const;  // 0 the newest

    // In DiceShakeDynamics_Spin.cpp.
    void InitializeSpin(int die);
    void ApplySpinDrive(int die);
    float SpinDrive(int die);
    void ScheduleSpin(int die, float start);
    Vector3 Direction();
    Vector3 SpinDirection();
    bool TouchingOtherDie(int die) const;
    Vector3 ClosestPoint(int die, Vector3 point) const;

    std::unique_ptr<World> world_;
    float halfWidth_;
    engine::RandomGenerator random_, spinRandom_;
    std::array<Spin, 2> spins_;
    std::array<Placed, 2> previous_;
    Placed container_, previousContainer_;
    std::array<Moment, HistoryCapacity> history_;
    int historyHead_ = -1, historyCount_ = 0;
    float accumulator_ = 0, age_ = 0;
    float burstStart_ = 0, burstDuration_ = 0, burstRest_ = 0, burstPhase_ = 0;
};

}  // namespace Zantor
