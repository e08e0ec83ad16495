// Where a scene object is: position, rotation and scale against its parent. y is up, z away from the viewer.
#pragma once
#include "engine/core/Vectors.h"

namespace engine {

class SceneObject;

class Transform {
public:
    explicit Transform(SceneObject& object) : object_(object) {}

    Vector3 LocalPosition() const { return position_; }
    Quaternion LocalRotation() const { return rotation_; }
    Vector3 LocalScale() const { return scale_; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);

    Vector3 Position() const;
    Quaternion Rotation() const;
    Vector3 Scale() const;  // of the parents and its own, skew left out
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);

    Vector3 Right() const { return Rotation() * Vector3(1, 0, 0); }
    Vector3 Up() const { return Rotation() * Vector3(0, 1, 0); }
    Vector3 Forward() const { return Rotation() * Vector3(0, 0, 1); }

    Vector3 ToWorld(Vector3 point) const;
    Vector3 ToLocal(Vector3 point) const;
    Vector3 VectorToWorld(Vector3 vector) const;
    Vector3 VectorToLocal(Vector3 vector) const;

    const Matrix4& LocalToWorld() const;
    Matrix4 WorldToLocal() const;

    // Rises with every change of its place in the world, its own or a parent's.
    unsigned Version() const { return version_; }
    void MarkMoved();

private:
    const Transform* Parent() const;

    SceneObject& object_;
    Vector3 position_{0, 0, 0};
    Quaternion rotation_{1, 0, 0, 0};
    Vector3 scale_{1, 1, 1};
    mutable Matrix4 localToWorld_{1.0f};
    mutable bool current_ = true;
    unsigned version_ = 0;
};

}  // namespace engine
