// What keeps the dice tumbling as in a shaking hand.
#include <algorithm>
#include <cmath>

#include "dice_view/roller/DiceMath.h"
#include "dice_view/shake_physics/DiceShakeDynamics.h"
#include "dice_view/shake_physics/DiceWorld.h"

namespace Zantor {

using Dice::Clamp01, Dice::DirectionOf;

namespace {

// How near a value comes to its target in one step, when it follows it at this rate.
float Follow(float rate) {
    return 1 - std::exp(-rate * DiceShakeDynamics::Step);
}

engine::Vector3 Level(engine::Vector3 v) {
    return {v.x, 0, v.z};
}

}  // namespace

engine::Vector3 DiceShakeDynamics::Direction() {
    const float x = Range(random_, -1, 1), y = Range(random_, -1, 1), z = Range(random_, -1, 1);
    return DirectionOf({x, y, z});
}

engine::Vector3 DiceShakeDynamics::SpinDirection() {
    const float angle = Range(spinRandom_, 0, 2 * glm::pi<float>());
    const float height = 0.15f * Range(spinRandom_, -1, 1);
    return DirectionOf({std::cos(angle), height, std::sin(angle)});
}

void DiceShakeDynamics::ScheduleSpin(int die, float start) {
    Spin& spin = spins_[die];
    spin.start = start;
    spin.duration = Range(spinRandom_, 0.32f, 0.42f);
    spin.rest = Range(spinRandom_, 0.10f, 0.16f);
    spin.strength = Range(spinRandom_, 0.90f, 1.10f);
}

void DiceShakeDynamics::InitializeSpin(int die) {
    btRigidBody& body = *world_->bodies[die];
    const Vector3 direction = Direction();
    Spin& spin = spins_[die] = {};
    spin.axis = spin.axisTarget = DirectionOf({direction.x, 0.15f * direction.y, direction.z});
    const float speed = Range(random_, 18, 22);
    spin.yawTarget = Range(spinRandom_, 22, 26);
    if (spinRandom_.Fraction() < 0.5) spin.yawTarget = -spin.yawTarget;
    body.setAngularVelocity(ShakingEnabled ? ToBullet(spin.axis * speed + Dice::Up * spin.yawTarget)
                                           : btVector3(0, 0, 0));
    if (ShakingEnabled) {
        const float tilt = Range(spinRandom_, 8, 18);
        Placed placed = DieNow(die);
        placed.rotation = Dice::Turn(die == 0 ? -tilt : tilt, spin.axis) * placed.rotation;
        const Vector3 up = glm::abs(glm::inverse(placed.rotation) * Dice::Up);
        const float lowest = World::Inner * (up.x + up.y + up.z) + World::Rounding;
        placed.position.y = std::max(placed.position.y, lowest + Range(spinRandom_, 0.01f, 0.04f));
        body.setWorldTransform(btTransform(ToBullet(placed.rotation), ToBullet(placed.position)));
    }
    // The first one is under way, the other one about to begin.
    ScheduleSpin(die, die == 0 ? -Range(spinRandom_, 0.06f, 0.12f) : Range(spinRandom_, 0.03f, 0.05f));
}

float DiceShakeDynamics::SpinDrive(int die) {
    if (!ShakingEnabled) return 0;
    Spin& spin = spins_[die];
    if (age_ >= spin.start + spin.duration + spin.rest) {
        const Vector3 tumble = Level(AngularVelocity(die));
        const Vector3 base = glm::dot(tumble, tumble) > 1 ? DirectionOf(tumble) : spin.axis;
        spin.axisTarget = DirectionOf(base * 0.85f + SpinDirection() * 0.3f);
        ScheduleSpin(die, age_);
    }
    const float part = (age_ - spin.start) / spin.duration;
    const float wave = std::sin(glm::pi<float>() * part);
    return (0.35f + (part >= 0 && part < 1 ? 0.65f * wave * wave : 0)) * spin.strength;
}

void DiceShakeDynamics::ApplySpinDrive(int die) {
    Spin& spin = spins_[die];
    if (!ShakingEnabled) {
        spin.driveTorque = {0, 0, 0};
        spin.yawAcceleration = spin.contactAssist = 0;
        return;
    }
    float drive = SpinDrive(die);
    const Vector3 velocity = AngularVelocity(die), tumble = Level(velocity);
    const float tumbling = glm::dot(tumble, tumble);

    // While the dice lean on each other, each turns so as to come free.
    const bool touching = glm::dot(velocity, velocity) < 100 && TouchingOtherDie(die);
    spin.contactAssist += ((touching ? 1.0f : 0.0f) - spin.contactAssist) * Follow(touching ? 50 : 12.5f);
    const float assist = Clamp01(spin.contactAssist);
    if (assist > 0.01f) {
        const Vector3 lever = Level(Position(die) - Position(1 - die));
        const Vector3 away = glm::dot(lever, lever) > 0.001f
                                 ? DirectionOf(glm::cross(Dice::Up, DirectionOf(lever)))
                                 : spin.axis;
        spin.axisTarget = DirectionOf(Dice::SlerpDirection(spin.axisTarget, away, assist));
        drive += (std::max(drive, 1.0f) - drive) * assist;
    }
    // One that tumbles fast the other way isn't held up.
    if (tumbling > 16 && glm::dot(spin.axis, tumble) < -1) spin.axisTarget = DirectionOf(tumble);
    const float lag = 0.06f - 0.035f * assist;
    spin.axis = DirectionOf(Dice::SlerpDirection(spin.axis, spin.axisTarget, Follow(1 / lag)));

    const float along = glm::dot(velocity, spin.axis), gain = Clamp01((24 - along) / 8);
    const Vector3 torque = spin.axis * (gain * drive * World::Mass * (60 + 0.85f * Gravity));
    spin.driveTorque += (torque - spin.driveTorque) * Follow(40);
    if (tumbling > 16 && glm::dot(spin.driveTorque, tumble) < 0)
        spin.driveTorque -= tumble * (glm::dot(spin.driveTorque, tumble) / tumbling);
    btRigidBody& body = *world_->bodies[die];
    body.applyTorque(ToBullet(spin.driveTorque));

    // The turn about the vertical is only ever helped up to its speed.
    auto sign = [&] { return spin.yawTarget >= 0 ? 1.0f : -1.0f; };
    if (sign() * velocity.y < -4) {
        spin.yawTarget = std::copysign(spin.yawTarget, velocity.y >= 0 ? 1.0f : -1.0f);
        spin.yawAcceleration = 0;
    }
    const float missing = std::max(std::abs(spin.yawTarget) - sign() * velocity.y, 0.0f);
    const float wanted = sign() * 600 * (0.8f + 0.2f * drive) * Clamp01(missing / 8);
    spin.yawAcceleration += (wanted - spin.yawAcceleration) * Follow(40);
    const float applied = sign() * std::clamp(sign() * spin.yawAcceleration, 0.0f, missing / Step);
    body.setAngularVelocity(ToBullet(velocity + Dice::Up * (applied * Step)));
}

// On the rounded surface; the point itself when it lies inside.
engine::Vector3 DiceShakeDynamics::ClosestPoint(int die, Vector3 point) const {
    const Placed placed = DieNow(die);
    const Vector3 local = glm::inverse(placed.rotation) * (point - placed.position);
    const Vector3 inner = glm::clamp(local, -World::Inner, World::Inner), out = local - inner;
    if (glm::length(out) <= World::Rounding) return point;
    return placed.position + placed.rotation * (inner + DirectionOf(out) * World::Rounding);
}

bool DiceShakeDynamics::TouchingOtherDie(int die) const {
    const Vector3 between = Position(1 - die) - Position(die);
    if (glm::dot(between, between) > 2.56f) return false;
    const Vector3 mine = ClosestPoint(die, Position(1 - die)), theirs = ClosestPoint(1 - die, mine);
    const Vector3 gap = ClosestPoint(die, theirs) - theirs;
    return glm::dot(gap, gap) < 0.0036f;
}

}  // namespace Zantor
