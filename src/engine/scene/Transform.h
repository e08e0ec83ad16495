// Where a scene object is: position, rotation and scale against its parent. y is up, z away from the viewer.
//
// Objects of the user interface also have a rectangle. Its anchors are two points of the parent's rectangle,
// given in fractions of it; the size delta is what its size has beyond the space between them; the anchored
// position is that of its pivot, against the same fraction of that space. Position and size follow from these
// inside every write, and components hear OnRectChanged inside the write that changed the size.
#pragma once
#include <array>

#include "engine/core/Vectors.h"

namespace engine {

class SceneObject;

class Transform {
public:
    explicit Transform(SceneObject& object) : object_(object) {}

    SceneObject& Object() const { return object_; }

    Vector3 LocalPosition() const { return position_; }
    Quaternion LocalRotation() const { return rotation_; }
    Vector3 LocalScale() const { return scale_; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);

    // The turn in the plane of the screen, in degrees, counter-clockwise.
    float LocalAngle() const;
    void SetLocalAngle(float degrees);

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

    const Matrix4& LocalToWorld() const { return current_ ? localToWorld_ : UpdateWorld(); }
    Matrix4 WorldToLocal() const;

    // Its place in the world without the third dimension, which is all that flat things need. Most of them
    // move without anybody asking for their matrix, which this doesn't work out.
    struct FlatPlace {
        Vector2 right, up, origin;
    };
    FlatPlace Flat() const;

    // Rises with every change of its place in the world, its own or a parent's.
    unsigned Version() const { return version_; }

    // The rectangle.
    bool HasRect() const { return hasRect_; }
    void AddRect();  // 100 x 100 in the middle of the parent

    Vector2 AnchorMin() const { return anchorMin_; }
    Vector2 AnchorMax() const { return anchorMax_; }
    Vector2 Pivot() const { return pivot_; }
    Vector2 AnchoredPosition() const { return anchoredPosition_; }
    Vector3 AnchoredPosition3() const { return {anchoredPosition_, position_.z}; }
    Vector2 SizeDelta() const { return sizeDelta_; }
    void SetAnchors(Vector2 min, Vector2 max);
    void SetPivot(Vector2 pivot);
    void SetAnchoredPosition(Vector2 position);
    void SetAnchoredPosition3(Vector3 position);
    void SetSizeDelta(Vector2 size);
    void SetOffsets(Vector2 min, Vector2 max);

    Vector2 Size() const { return size_; }
    Rect LocalRect() const;                       // around its pivot
    void SetSize(Vector2 size);                   // the anchors stay
    void SetSizeAlong(int axis, float size);      // 0 the width, 1 the height
    std::array<Vector3, 4> WorldCorners() const;  // lower left, upper left, upper right, lower right

    // Fills the parent, or a part of it given by anchors.
    void Stretch(Vector2 anchorMin = {0, 0}, Vector2 anchorMax = {1, 1});

private:
    friend class SceneObject;
    friend class Scene;

    const Transform* Parent() const;
    const Matrix4& AboveToWorld() const;  // the parent's
    const Matrix4& UpdateWorld() const;
    void MarkMoved();
    void UpdateRect();            // size and position out of the anchors and the parent
    Vector2 AnchorPoint() const;  // what the anchored position counts from, in the parent's space
    void CopyFrom(const Transform& other);

    // What is read of all that moves comes first: it lies together, right behind the object's parent.
    SceneObject& object_;
    unsigned version_ = 0;
    mutable bool current_ = true;  // the matrix is
    bool turned_ = false;          // the rotation is one
    bool hasRect_ = false;
    Vector3 position_{0, 0, 0}, scale_{1, 1, 1};
    Quaternion rotation_{1, 0, 0, 0};
    mutable Matrix4 localToWorld_{1.0f};

    Vector2 anchorMin_{0.5f, 0.5f}, anchorMax_{0.5f, 0.5f}, pivot_{0.5f, 0.5f};
    Vector2 anchoredPosition_{0, 0}, sizeDelta_{0, 0}, size_{0, 0};
};

}  // namespace engine
