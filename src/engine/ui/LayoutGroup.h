// Puts its children in a row or a column, in their order. Inactive ones and those that ignore the layout are
// left out.
//
// Layout happens once a frame, just before drawing, for those parts that changed. Whoever needs the places
// earlier calls Layout::RebuildNow.
#pragma once
#include "engine/core/Vectors.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Component.h"

namespace engine {

enum class LayoutAlignment { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

// One switch for each axis.
struct Axes {
    bool x = false, y = false;
    bool operator==(const Axes&) const = default;
    bool operator[](int axis) const { return axis == 0 ? x : y; }
    void Read(const FieldSource& source);  // none, x, y, both
};

struct LayoutSizes {
    float min = 0, preferred = 0, flexible = 0;
};

class LayoutGroup : public Component {
public:
    const Edges& Padding() const { return padding_; }
    void SetPadding(const Edges& padding) { Set(padding_, padding); }
    float Spacing() const { return spacing_; }
    void SetSpacing(float spacing) { Set(spacing_, spacing); }
    LayoutAlignment Alignment() const { return alignment_; }
    void SetAlignment(LayoutAlignment alignment) { Set(alignment_, alignment); }

    // Gives the children their preferred size; otherwise they keep the one they have.
    Axes Control() const { return control_; }
    // Shares out spare room, also among children that did not ask for any.
    Axes Expand() const { return expand_; }

    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnRectChanged() override;

protected:
    explicit LayoutGroup(int mainAxis) : mainAxis_(mainAxis) {}

private:
    friend class Layout;

    struct Child {
        SceneObject* object;
        Vector2 size, scale;
        bool operator==(const Child&) const = default;
    };
    struct Seen {
        const SceneObject* object;
        unsigned version;  // of its transform
        bool active;
        bool operator==(const Seen&) const = default;
    };
    struct Cell {  // a child's wishes along one axis
        LayoutSizes sizes;
        float scale;
    };

    template <class T>
    void Set(T& field, const T& value);
    void CollectChildren(std::vector<Child>& children) const;
    bool SeesChange();
    bool ChildrenChanged();
    Cell CellOf(const Child& child, int axis) const;
    LayoutSizes SizesAlong(int axis) const;
    void Place(int axis);

    const int mainAxis_;
    Edges padding_;
    float spacing_ = 0;
    LayoutAlignment alignment_ = LayoutAlignment::TopLeft;
    Axes control_, expand_, useScale_;
    std::vector<Child> placed_, current_;  // as they were last placed, and now
    std::vector<Seen> seen_;
};

class HorizontalLayoutGroup : public LayoutGroup {
public:
    HorizontalLayoutGroup() : LayoutGroup(0) {}
};

class VerticalLayoutGroup : public LayoutGroup {
public:
    VerticalLayoutGroup() : LayoutGroup(1) {}
};

// Makes its own object as large as its text, picture or layout group would like it to be.
class SizeFitter : public Component {
public:
    Axes Fit() const { return fit_; }

    void Bind(Binder& bind) override;
    void OnEnabled() override;

private:
    Axes fit_{true, true};
};

// Keeps its own object at a ratio of width to height, in the middle of its parent: covering all of that, or
// as large as fits inside.
class AspectFitter : public Component {
public:
    enum class Mode { Cover, Inside };

    void SetRatio(float ratio) { ratio_ = ratio; }

    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Layout;
    void Fit();

    Mode mode_ = Mode::Cover;
    float ratio_ = 0;
};

class Layout {
public:
    // Lays out an object and everything below it inside the call.
    static void RebuildNow(SceneObject& object);
    static int Rebuilds() { return rebuilds_; }  // so many until now

    // Something about this object's wishes changed: the groups around it are laid out before the next
    // drawing.
    static void MarkDirty(SceneObject& object);

    // What an object asks of the group it lies in.
    static LayoutSizes SizesOf(SceneObject& object, int axis);

private:
    static const bool joined;  // hooks it up before main() runs
    static inline int rebuilds_ = 0;
    static void UpdateAll();
    static void LayOut(SceneObject& object, int axis);
};

}  // namespace engine
