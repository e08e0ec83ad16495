// The bodies of two dice and the box around them, as Bullet has them.
#pragma once
#include <btBulletDynamicsCommon.h>

#include <memory>

#include "dice_view/shake_physics/DiceShakeDynamics.h"

namespace Zantor {

inline btVector3 ToBullet(engine::Vector3 v) {
    return {v.x, v.y, v.z};
}
inline btQuaternion ToBullet(engine::Quaternion q) {
    return {q.x, q.y, q.z, q.w};
}
inline engine::Vector3 FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}
inline engine::Quaternion FromBullet(const btQuaternion& q) {
    return {q.w(), q.x(), q.y(), q.z()};
}

struct DiceShakeDynamics::World {
    // A die is a cube with an edge of 0.98: an inner box, rounded by what is around it.
    static constexpr float Inner = 0.41f, Rounding = 0.08f;
    static constexpr float Mass = 0.045f;

    explicit World(float halfWidth);
    ~World();
    // Of a die against a wall, and against the other one.
    void SetBounce(float onWall, float onDie);

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase pairs;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld dynamics{&dispatcher, &pairs, &solver, &configuration};

    std::vector<std::unique_ptr<btCollisionShape>> shapes;
    std::unique_ptr<btRigidBody> container, bodies[2];
};

}  // namespace Zantor
