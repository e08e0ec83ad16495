/*
 * Sets up the Bullet world for a shake: a kinematic box of six walls and two rounded cubes that
 * share one hull. SetBounce splits the wanted values between die and wall as the constructor does
 * with friction. The world keeps plain pointers to bodies this struct owns, so the destructor
 * takes them out before they are freed.
 */
#include "dice_view/shake_physics/DiceWorld.h"

#include <cmath>

namespace Zantor {
namespace {

constexpr float WallFriction = 0.14f, DieFriction = 0.025f;

// Bullet multiplies what two bodies have: with these a die gets the one value on a wall, the other on a die.
float OfDie(float onDie) {
    return std::sqrt(onDie);
}
float OfWall(float onWall, float onDie) {
    // onDie must be above zero. With the friction above a die gets 0.158 and a wall 0.885:
    // together 0.14, and two dice 0.025.
    return onWall / OfDie(onDie);
}

// What is left after a second of a speed that loses this part of itself in every moment.
float Damping(float drag) {
    // Bullet keeps 1 - damping of a speed per second: a drag of 0.9 gives 0.593 and leaves 0.407.
    return 1 - std::exp(-drag);
}

}  // namespace

DiceShakeDynamics::World::World(float halfWidth) {
    dynamics.setGravity({0, 0, 0});  // the simulation pulls them itself
    dynamics.getSolverInfo().m_numIterations = 12;

    auto box = std::make_unique<btCompoundShape>();
    auto add = [&](engine::Vector3 centre, engine::Vector3 size) {
        auto wall = std::make_unique<btBoxShape>(ToBullet(size * 0.5f));
        box->addChildShape(btTransform(btQuaternion::getIdentity(), ToBullet(centre)), wall.get());
        shapes.push_back(std::move(wall));
    };
    // Wider than the box from outside, 2 * halfWidth + 0.5, so that the walls overlap and leave no
    // gap at the edges.
    const float wide = 2 * halfWidth + 1;
    add({0, -0.125f, 0}, {wide, 0.25f, 3.1f});
    add({0, 2.475f, 0}, {wide, 0.25f, 3.1f});
    for (const float side : {-1.0f, 1.0f}) {
        add({side * (halfWidth + 0.125f), 1.175f, 0}, {0.25f, 3.35f, 3.1f});
        add({0, 1.175f, side * 1.175f}, {wide, 3.35f, 0.25f});
    }
    container = std::make_unique<btRigidBody>(0.0f, nullptr, box.get());
    container->setCollisionFlags(container->getCollisionFlags() | btCollisionObject::CF_KINEMATIC_OBJECT);
    container->setFriction(OfWall(WallFriction, DieFriction));
    shapes.push_back(std::move(box));

    auto cube = std::make_unique<btConvexHullShape>();
    for (int corner = 0; corner < 8; ++corner)
        cube->addPoint(
            {corner & 1 ? Inner : -Inner, corner & 2 ? Inner : -Inner, corner & 4 ? Inner : -Inner});
    cube->setMargin(Rounding);
    btVector3 inertia;
    cube->calculateLocalInertia(Mass, inertia);
    for (auto& body : bodies) {
        body = std::make_unique<btRigidBody>(Mass, nullptr, cube.get(), inertia);
        body->setDamping(Damping(0.9f), Damping(0.025f));
        body->setFriction(OfDie(DieFriction));
        // A die that moves more than this in one step is swept as a sphere, or it could pass
        // through a wall 0.25 thick.
        body->setCcdMotionThreshold(0.3f);
        body->setCcdSweptSphereRadius(0.3f);
        // A die that Bullet had put to sleep would no longer follow the pull.
        body->setActivationState(DISABLE_DEACTIVATION);
        dynamics.addRigidBody(body.get());
    }
    shapes.push_back(std::move(cube));
    container->setActivationState(DISABLE_DEACTIVATION);
    dynamics.addRigidBody(container.get());
}

DiceShakeDynamics::World::~World() {
    for (btRigidBody* body : {container.get(), bodies[0].get(), bodies[1].get()})
        dynamics.removeRigidBody(body);
}

void DiceShakeDynamics::World::SetBounce(float onWall, float onDie) {
    container->setRestitution(OfWall(onWall, onDie));
    for (auto& body : bodies) body->setRestitution(OfDie(onDie));
}

}  // namespace Zantor
