#include "dice_view/shake_physics/DiceShakeDynamics.h"

#include <algorithm>
#include <cmath>

#include "dice_view/roller/DiceMath.h"
#include "dice_view/shake_physics/DiceWorld.h"

namespace Zantor {

namespace {

constexpr float Pi = glm::pi<float>();
constexpr float MaxAngularVelocity = 36;

}  // namespace

DiceShakeDynamics::DiceShakeDynamics(Vector3 slotSeparation, int seed)
    : halfWidth_(std::max(0.92f + 0.5f * std::abs(slotSeparation.x), 1.5f)),
      random_(static_cast<std::uint32_t>(seed)),
      spinRandom_(static_cast<std::uint32_t>(seed) ^ 0x51ED270B) {
    burstPhase_ = Range(random_, 0, 2 * Pi);
    world_ = std::make_unique<World>(halfWidth_);
}

DiceShakeDynamics::~DiceShakeDynamics() = default;

void DiceShakeDynamics::Dispose() {
    world_ = nullptr;
}

float DiceShakeDynamics::Range(engine::RandomGenerator& draws, float min, float max) {
    return min + (max - min) * static_cast<float>(draws.Fraction());
}

void DiceShakeDynamics::Reset(Vector3 first, Quaternion firstRotation, Vector3 second,
                              Quaternion secondRotation) {
    accumulator_ = age_ = 0;
    container_ = previousContainer_ = {};
    world_->container->setWorldTransform(btTransform::getIdentity());
    world_->container->setInterpolationWorldTransform(btTransform::getIdentity());
    const Placed places[] = {{first, firstRotation}, {second, secondRotation}};
    for (int die = 0; die < 2; ++die) {
        btRigidBody& body = *world_->bodies[die];
        body.clearForces();
        body.setLinearVelocity({0, 0, 0});
        body.setWorldTransform(btTransform(ToBullet(places[die].rotation), ToBullet(places[die].position)));
        InitializeSpin(die);
        body.setInterpolationWorldTransform(body.getWorldTransform());
        previous_[die] = DieNow(die);
    }
    burstStart_ = 0;
    burstDuration_ = Range(random_, 0.30f, 0.38f);
    historyHead_ = -1;
    historyCount_ = 0;
    burstRest_ = Range(random_, 0.12f, 0.18f);
    Record();
}

void DiceShakeDynamics::Advance(float seconds) {
    if (!(seconds > 0) || !world_) return;
    if (ShakingEnabled)
        world_->SetBounce(0.10f, 0.18f);
    else
        world_->SetBounce(0.54f, 0.54f);
    accumulator_ += std::min(seconds, 0.1f);
    while (accumulator_ + 0.000001f >= Step) {
        for (int die = 0; die < 2; ++die) previous_[die] = DieNow(die);
        previousContainer_ = container_;
        age_ += Step;
        MoveContainer();
        for (int die = 0; die < 2; ++die) {
            world_->bodies[die]->applyCentralForce({0, -Gravity * World::Mass, 0});
            ApplySpinDrive(die);
        }
        world_->dynamics.stepSimulation(Step, 0);
        for (auto& body : world_->bodies)
            if (const btVector3 spin = body->getAngularVelocity(); spin.length() > MaxAngularVelocity)
                body->setAngularVelocity(spin.normalized() * MaxAngularVelocity);
        Record();
        accumulator_ = std::max(accumulator_ - Step, 0.0f);
    }
}

void DiceShakeDynamics::BeginBurst() {
    burstStart_ = age_;
    burstDuration_ = Range(random_, 0.30f, 0.38f);
    burstRest_ = Range(random_, 0.12f, 0.18f);
    burstPhase_ = Range(random_, 0, 2 * Pi);
}

void DiceShakeDynamics::MoveContainer() {
    if (age_ >= burstStart_ + burstDuration_ + burstRest_) BeginBurst();
    const float passed = age_ - burstStart_;
    const bool moves = ShakingEnabled && passed / burstDuration_ < 1;
    const float strength = moves ? std::pow(std::sin(Pi * passed / burstDuration_), 4.0f) : 0;
    container_.rotation = Dice::Turn(strength * 1.75f * std::sin(0.5f * burstPhase_ + 17 * passed), Dice::Up);
    container_.position = {0.2f * strength * std::sin(burstPhase_ + 27 * passed), 0,
                           0.14f * strength * std::cos(0.8f * burstPhase_ + 25 * passed)};
    world_->container->setWorldTransform(
        btTransform(ToBullet(container_.rotation), ToBullet(container_.position)));
}

void DiceShakeDynamics::ApplyImpulse(int die, Vector3 velocity, Vector3 angularVelocity) {
    btRigidBody& body = *world_->bodies[die];
    body.setLinearVelocity(body.getLinearVelocity() + ToBullet(velocity));
    body.setAngularVelocity(body.getAngularVelocity() + ToBullet(angularVelocity));
}

// --- What is seen.

DiceShakeDynamics::Placed DiceShakeDynamics::DieNow(int die) const {
    const btTransform& place = world_->bodies[die]->getWorldTransform();
    return {FromBullet(place.getOrigin()), FromBullet(place.getRotation())};
}

void DiceShakeDynamics::Record() {
    historyHead_ = (historyHead_ + 1) % HistoryCapacity;
    historyCount_ = std::min(historyCount_ + 1, HistoryCapacity);
    history_[historyHead_] = {age_, {DieNow(0), DieNow(1)}, container_};
}

const DiceShakeDynamics::Moment& DiceShakeDynamics::At(int back) const {
    return history_[(std::max(historyHead_, 0) - back + HistoryCapacity) % HistoryCapacity];
}

DiceShakeDynamics::Placed DiceShakeDynamics::Between(const Placed& from, const Placed& to, float part) {
    return {Dice::Lerp(from.position, to.position, part), Dice::Slerp(from.rotation, to.rotation, part)};
}

void DiceShakeDynamics::GetPose(int die, Vector3& position, Quaternion& rotation) const {
    const Placed now = Between(previous_[die], DieNow(die), accumulator_ / Step);
    position = now.position;
    rotation = now.rotation;
}

void DiceShakeDynamics::GetFloorPose(Vector3& position, Quaternion& rotation) const {
    const Placed now = Between(previousContainer_, container_, accumulator_ / Step);
    position = now.position;
    rotation = now.rotation;
}

void DiceShakeDynamics::SampleExposure(int die, float secondsAgo, Vector3& position, Quaternion& rotation,
                                       Vector3& floorPosition, Quaternion& floorRotation) const {
    const float time = std::max(Present() - std::max(secondsAgo, 0.0f), 0.0f);
    int back = 0;
    while (back + 1 < historyCount_ && At(back).time > time) ++back;
    const Moment& older = At(back);
    // Beyond what is known the oldest moment stands for both.
    const Moment& newer = older.time <= time && back > 0 ? At(back - 1) : older;
    const float between = newer.time - older.time;
    const float part = between > 0.000001f ? (time - older.time) / between : 0;
    const Placed placed = Between(older.dice[die], newer.dice[die], part);
    const Placed floor = Between(older.container, newer.container, part);
    position = placed.position;
    rotation = placed.rotation;
    floorPosition = floor.position;
    floorRotation = floor.rotation;
}

engine::Vector3 DiceShakeDynamics::Position(int die) const {
    return DieNow(die).position;
}
engine::Vector3 DiceShakeDynamics::PositionInContainer(int die) const {
    return glm::inverse(container_.rotation) * (Position(die) - container_.position);
}
engine::Vector3 DiceShakeDynamics::Velocity(int die) const {
    return FromBullet(world_->bodies[die]->getLinearVelocity());
}
engine::Vector3 DiceShakeDynamics::AngularVelocity(int die) const {
    return FromBullet(world_->bodies[die]->getAngularVelocity());
}

}  // namespace Zantor
