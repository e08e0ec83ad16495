#include "engine/scene/Transform.h"

#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/scene/SceneObject.h"

namespace engine {

void Transform::SetLocalPosition(Vector3 position) {
    if (position == position_) return;
    if (hasRect_) anchoredPosition_ += Vector2(position) - Vector2(position_);
    position_ = position;
    MarkMoved();
}

float Transform::LocalAngle() const {
    return glm::degrees(2 * std::atan2(rotation_.z, rotation_.w));
}

void Transform::SetLocalAngle(float degrees) {
    float half = glm::radians(degrees) / 2;
    SetLocalRotation(Quaternion(std::cos(half), 0, 0, std::sin(half)));
}

void Transform::SetLocalRotation(Quaternion rotation) {
    if (rotation == rotation_) return;
    rotation_ = rotation;
    turned_ = rotation != Quaternion(1, 0, 0, 0);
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

// Most of what moves is not turned, and then the parent's axes are only scaled.
const Matrix4& Transform::UpdateWorld() const {
    const Matrix4& above = AboveToWorld();
    Vector4 right = above[0], up = above[1], forward = above[2];
    const Vector4 origin = right * position_.x + up * position_.y + forward * position_.z + above[3];
    if (turned_) {
        const glm::mat3 turn = glm::mat3_cast(rotation_);
        auto turned = [&](const Vector3& axis) {
            return above[0] * axis.x + above[1] * axis.y + above[2] * axis.z;
        };
        right = turned(turn[0]);
        up = turned(turn[1]);
        forward = turned(turn[2]);
    }
    localToWorld_ = Matrix4(right * scale_.x, up * scale_.y, forward * scale_.z, origin);
    current_ = true;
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

void Transform::AddRect() {
    if (hasRect_) return;
    hasRect_ = true;
    sizeDelta_ = {100, 100};
    anchoredPosition_ = Vector2(position_) - AnchorPoint();
    UpdateRect();
}

Rect Transform::LocalRect() const {
    return {-pivot_.x * size_.x, -pivot_.y * size_.y, size_.x, size_.y};
}

Vector2 Transform::AnchorPoint() const {
    const Transform* parent = Parent();
    if (!parent || !parent->hasRect_) return {0, 0};
    Vector2 fraction = anchorMin_ + (anchorMax_ - anchorMin_) * pivot_;
    return (fraction - parent->pivot_) * parent->size_;
}

void Transform::UpdateRect() {
    if (!hasRect_) return;
    const Transform* parent = Parent();
    Vector2 space = parent && parent->hasRect_ ? (anchorMax_ - anchorMin_) * parent->size_ : Vector2(0, 0);
    Vector2 size = space + sizeDelta_;
    Vector2 place = AnchorPoint() + anchoredPosition_;
    if (place != Vector2(position_)) {
        position_ = {place, position_.z};
        MarkMoved();
    }
    if (size == size_) return;
    size_ = size;
    ++version_;
    // A callback may destroy children, or change this rectangle again.
    const auto& children = object_.Children();
    for (std::size_t i = 0; i < children.size(); ++i) children[i]->GetTransform().UpdateRect();
    object_.TellRectChanged();
}

void Transform::SetAnchors(Vector2 min, Vector2 max) {
    if (min == anchorMin_ && max == anchorMax_) return;
    anchorMin_ = min;
    anchorMax_ = max;
    UpdateRect();
}

void Transform::SetPivot(Vector2 pivot) {
    if (pivot == pivot_) return;
    pivot_ = pivot;
    ++version_;
    UpdateRect();
    for (SceneObject* child : object_.Children()) child->GetTransform().UpdateRect();
}

void Transform::SetAnchoredPosition(Vector2 position) {
    if (position == anchoredPosition_) return;
    anchoredPosition_ = position;
    UpdateRect();
}

void Transform::SetAnchoredPosition3(Vector3 position) {
    SetLocalPosition({Vector2(position_), position.z});
    SetAnchoredPosition(Vector2(position));
}

void Transform::SetSizeDelta(Vector2 size) {
    if (size == sizeDelta_) return;
    sizeDelta_ = size;
    UpdateRect();
}

void Transform::SetOffsets(Vector2 min, Vector2 max) {
    sizeDelta_ = max - min;
    anchoredPosition_ = min + sizeDelta_ * pivot_;
    UpdateRect();
}

void Transform::SetSize(Vector2 size) {
    SetSizeDelta(sizeDelta_ + size - size_);
}

void Transform::SetSizeAlong(int axis, float size) {
    Vector2 whole = size_;
    whole[axis] = size;
    SetSize(whole);
}

std::array<Vector3, 4> Transform::WorldCorners() const {
    Rect rect = LocalRect();
    return {ToWorld({rect.x, rect.y, 0}), ToWorld({rect.x, rect.Top(), 0}),
            ToWorld({rect.Right(), rect.Top(), 0}), ToWorld({rect.Right(), rect.y, 0})};
}

void Transform::Stretch(Vector2 anchorMin, Vector2 anchorMax) {
    SetAnchors(anchorMin, anchorMax);
    SetOffsets({0, 0}, {0, 0});
}

void Transform::CopyFrom(const Transform& other) {
    position_ = other.position_;
    rotation_ = other.rotation_;
    turned_ = other.turned_;
    scale_ = other.scale_;
    hasRect_ = other.hasRect_;
    anchorMin_ = other.anchorMin_;
    anchorMax_ = other.anchorMax_;
    pivot_ = other.pivot_;
    anchoredPosition_ = other.anchoredPosition_;
    sizeDelta_ = other.sizeDelta_;
    MarkMoved();
    UpdateRect();
}

}  // namespace engine
