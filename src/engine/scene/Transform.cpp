#include "engine/scene/Transform.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/scene/SceneObject.h"

namespace engine {

const Transform* Transform::Parent() const {
    const SceneObject* parent = object_.Parent();
    return parent ? &parent->GetTransform() : nullptr;
}

void Transform::SetLocalPosition(Vector3 position) {
    if (position == position_) return;
    position_ = position;
    MarkMoved();
}

void Transform::SetLocalRotation(Quaternion rotation) {
    if (rotation == rotation_) return;
    rotation_ = rotation;
    MarkMoved();
}

void Transform::SetLocalScale(Vector3 scale) {
    if (scale == scale_) return;
    scale_ = scale;
    MarkMoved();
}

void Transform::MarkMoved() {
    ++version_;
    if (!current_) return;  // then nothing below is current either
    current_ = false;
    for (SceneObject* child : object_.Children()) child->GetTransform().MarkMoved();
}

const Matrix4& Transform::LocalToWorld() const {
    if (!current_) {
        Matrix4 local = glm::translate(Matrix4(1.0f), position_) * glm::mat4_cast(rotation_);
        local = glm::scale(local, scale_);
        const Transform* parent = Parent();
        localToWorld_ = parent ? parent->LocalToWorld() * local : local;
        current_ = true;
    }
    return localToWorld_;
}

Matrix4 Transform::WorldToLocal() const {
    return glm::inverse(LocalToWorld());
}

Vector3 Transform::Position() const {
    return Vector3(LocalToWorld()[3]);
}

Quaternion Transform::Rotation() const {
    const Transform* parent = Parent();
    return parent ? parent->Rotation() * rotation_ : rotation_;
}

Vector3 Transform::Scale() const {
    const Transform* parent = Parent();
    return parent ? parent->Scale() * scale_ : scale_;
}

void Transform::SetPosition(Vector3 position) {
    const Transform* parent = Parent();
    SetLocalPosition(parent ? parent->ToLocal(position) : position);
}

void Transform::SetRotation(Quaternion rotation) {
    const Transform* parent = Parent();
    SetLocalRotation(parent ? glm::inverse(parent->Rotation()) * rotation : rotation);
}

Vector3 Transform::ToWorld(Vector3 point) const {
    return Vector3(LocalToWorld() * Vector4(point, 1));
}
Vector3 Transform::ToLocal(Vector3 point) const {
    return Vector3(WorldToLocal() * Vector4(point, 1));
}
Vector3 Transform::VectorToWorld(Vector3 vector) const {
    return Vector3(LocalToWorld() * Vector4(vector, 0));
}
Vector3 Transform::VectorToLocal(Vector3 vector) const {
    return Vector3(WorldToLocal() * Vector4(vector, 0));
}

}  // namespace engine
