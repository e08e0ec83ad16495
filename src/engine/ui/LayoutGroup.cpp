/*
 * Works out what objects want from the inside outwards and places them from the outside inwards.
 * Changes are reported to MarkDirty or found by ChildrenChanged, and gather in a shared list of
 * outermost objects. UpdateAll, run as the canvas's layout pass, rebuilds these with LayOut, which
 * fits an object to SizesOf, lets its group Place the children and then goes down to them. SizesOf
 * in turn asks nested groups for SizesAlong. An AspectFitter goes its own way: it is fitted when
 * enabled and at the start of each pass.
 */
#include "engine/ui/LayoutGroup.h"

#include "engine/core/Reset.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/RawImage.h"

namespace engine {
namespace {

// Groups and fitters are plain pointers, so OnDisabled must take out what OnEnabled put in. Dirty
// objects are held by Ref and tested before use, as they may be gone by the time of the pass.
struct State {
    std::vector<LayoutGroup*> groups;  // the enabled ones
    std::vector<AspectFitter*> aspects;
    std::vector<Ref<SceneObject>> dirty;  // the outermost objects to lay out
};
State& The() {
    static State state;
    return state;
}
const bool forgets = Reset::Also([] { The().dirty.clear(); });

// 0 at the left or upper side, 1 at the other.
float Fraction(LayoutAlignment alignment, int axis) {
    // This relies on the enumerators running row by row, three to a row: Right is 5, so 5 % 3 = 2
    // gives 1 across and 5 / 3 = 1 gives 0.5 down.
    const int number = static_cast<int>(alignment);
    return static_cast<float>(axis == 0 ? number % 3 : number / 3) / 2;
}

float PaddingBefore(const Edges& padding, int axis) {
    return axis == 0 ? padding.left : padding.top;
}
float PaddingAlong(const Edges& padding, int axis) {
    return axis == 0 ? padding.left + padding.right : padding.top + padding.bottom;
}

}  // namespace

// An unknown word throws before anything is written, so the old switches remain.
void Axes::Read(const FieldSource& source) {
    const std::string& text = source.Text();
    if (text != "none" && text != "x" && text != "y" && text != "both")
        throw FieldError("'" + text + "' is none of none, x, y, both");
    x = text == "x" || text == "both";
    y = text == "y" || text == "both";
}

template <class T>
void LayoutGroup::Set(T& field, const T& value) {
    if (value == field) return;
    field = value;
    Layout::MarkDirty(Object());
}
// For the setters in the header.
template void LayoutGroup::Set(Edges&, const Edges&);
// The template's body is seen only here, so a header setter for a field of another type needs its
// own line, or it will not link.
template void LayoutGroup::Set(float&, const float&);
template void LayoutGroup::Set(LayoutAlignment&, const LayoutAlignment&);
template void LayoutGroup::Set(Axes&, const Axes&);

void LayoutGroup::OnEnabled() {
    The().groups.push_back(this);
    // With nothing remembered, the next check takes every child for a new one.
    placed_.clear();
    seen_.clear();
    Layout::MarkDirty(Object());
}
void LayoutGroup::OnDisabled() {
    std::erase(The().groups, this);
    Layout::MarkDirty(Object());
}
void LayoutGroup::OnRectChanged() {
    Layout::MarkDirty(Object());
}

void LayoutGroup::Bind(Binder& bind) {
    bind("padding", padding_);
    bind("spacing", spacing_);
    bind("align", alignment_);
    bind("control", control_);
    bind("expand", expand_);
    bind("useScale", useScale_);
}

// SizesAlong, Place and ChildrenChanged all use this list, so measuring and placing agree on who
// takes part. A disabled LayoutElement cannot take its object out.
void LayoutGroup::CollectChildren(std::vector<Child>& children) const {
    children.clear();
    for (SceneObject* child : Object().Children()) {
        if (!child->IsActiveSelf() || !child->GetTransform().HasRect()) continue;
        auto* element = child->Get<LayoutElement>();
        if (element && element->IsEnabled() && element->IgnoreLayout()) continue;
        const Transform& transform = child->GetTransform();
        children.push_back({child, transform.Size(), Vector2(transform.LocalScale())});
    }
}

// Whether a child came, went, changed its place among the others or anything of its transform. This is asked
// in every frame.
bool LayoutGroup::SeesChange() {
    const auto& children = Object().Children();
    bool changed = children.size() != seen_.size();
    seen_.resize(children.size());
    for (std::size_t i = 0; i < children.size(); ++i) {
        const Seen now{children[i], children[i]->GetTransform().Version(), children[i]->IsActiveSelf()};
        // There is no early exit, because every entry has to be brought up to date for the next
        // call.
        changed |= now != seen_[i];
        seen_[i] = now;
    }
    return changed;
}

// Nobody tells of children that come, go, change their order, their size or their scale.
bool LayoutGroup::ChildrenChanged() {
    if (!SeesChange()) return false;
    CollectChildren(current_);
    for (Child& child : current_)
        for (int axis = 0; axis < 2; ++axis)
            if (!useScale_[axis]) child.scale[axis] = 1;
    if (current_ == placed_) return false;
    std::swap(current_, placed_);
    return true;
}

// A child that is not controlled has its present size as both least and preferred, so its cell
// never shrinks. Expanding lifts a flexible share of 0 to 1 but leaves a share of 3 alone.
LayoutGroup::Cell LayoutGroup::CellOf(const Child& child, int axis) const {
    Cell cell;
    if (control_[axis])
        cell.sizes = Layout::SizesOf(*child.object, axis);
    else
        cell.sizes.min = cell.sizes.preferred = child.size[axis];
    if (expand_[axis]) cell.sizes.flexible = std::max(cell.sizes.flexible, 1.0f);
    cell.scale = useScale_[axis] ? child.scale[axis] : 1;
    return cell;
}

// Along the main axis the children's wishes add up; across it the largest one counts. Scale is
// multiplied in, so the result is in the group's own units.
LayoutSizes LayoutGroup::SizesAlong(int axis) const {
    std::vector<Child> children;
    CollectChildren(children);
    LayoutSizes total;
    for (const Child& child : children) {
        const auto [sizes, scale] = CellOf(child, axis);
        if (axis == mainAxis_) {
            total.min += sizes.min * scale;
            total.preferred += sizes.preferred * scale;
            total.flexible += sizes.flexible * scale;
        } else {
            total.min = std::max(total.min, sizes.min * scale);
            total.preferred = std::max(total.preferred, sizes.preferred * scale);
            total.flexible = std::max(total.flexible, sizes.flexible * scale);
        }
    }
    float around = PaddingAlong(padding_, axis);
    // Three children have two gaps. The test for empty keeps the unsigned size() - 1 from wrapping
    // round.
    if (axis == mainAxis_ && !children.empty()) around += spacing_ * static_cast<float>(children.size() - 1);
    total.min += around;
    total.preferred += around;
    return total;
}

void LayoutGroup::Place(int axis) {
    std::vector<Child> children;
    CollectChildren(children);
    const float size = GetTransform().Size()[axis], alignment = Fraction(alignment_, axis);
    const float inner = size - PaddingAlong(padding_, axis);
    const LayoutSizes total = SizesAlong(axis);
    const float spare = size - total.preferred;

    // Along the row too little room shrinks all children from their preferred towards their least size, and
    // spare room goes to those that want it, or else before and behind them.
    const float shrink = total.preferred > total.min
                             ? std::clamp((size - total.min) / (total.preferred - total.min), 0.0f, 1.0f)
                             : 1;
    // Two children with least 50 and preferred 200 in a room of 300 get a shrink of (300 - 100) /
    // (400 - 100) = 2/3, so 150 each. A spare 60 for shares of 1 and 2 gives a growth of 20, so 20
    // and 40 more. Below the least sizes nothing shrinks further and the row sticks out.
    const float growth = spare > 0 && total.flexible > 0 ? spare / total.flexible : 0;
    float at = PaddingBefore(padding_, axis);
    // Spare room that nobody takes goes before the first child by the alignment's fraction: half
    // of it when centred.
    if (axis == mainAxis_ && growth == 0) at += std::max(spare, 0.0f) * alignment;

    for (const Child& child : children) {
        const auto [sizes, scale] = CellOf(child, axis);
        float cell, start = at;
        if (axis == mainAxis_) {
            cell = sizes.min + (sizes.preferred - sizes.min) * shrink + sizes.flexible * growth;
            at += cell * scale + spacing_;
        } else {
            // Across the row a flexible child fills the inner room. Dividing by the scale makes it
            // fit as drawn: a room of 200 at scale 2 gives a size of 100.
            cell = sizes.flexible > 0 ? std::max(sizes.min, inner / (scale > 0 ? scale : 1))
                                      : std::clamp(inner, sizes.min, std::max(sizes.min, sizes.preferred));
            start += (inner - cell * scale) * alignment;
        }
        Transform& transform = child.object->GetTransform();
        // An uncontrolled child keeps its size and is aligned within its cell: a 60 wide child
        // centred in a cell of 100 starts 20 further on.
        if (control_[axis])
            transform.SetSizeAlong(axis, cell);
        else
            start += (cell - child.size[axis]) * scale * alignment;

        // Against the parent's upper left corner, wherever the child's anchors are.
        const Rect parent = GetTransform().LocalRect();
        // Read after the size was set, so the length is the new one. Y points up while start
        // counts downwards: with the top at 100, start 10, length 40 and pivot 0.5, the pivot
        // lands at 100 - 10 - 20 = 70.
        const float length = transform.Size()[axis] * scale, pivot = transform.Pivot()[axis];
        const float place =
            axis == 0 ? parent.x + start + length * pivot : parent.Top() - start - length * (1 - pivot);
        // Only this axis is written; the other one belongs to the other pass.
        Vector3 position = transform.LocalPosition();
        position[axis] = place;
        transform.SetLocalPosition(position);
    }
}

void SizeFitter::OnEnabled() {
    Layout::MarkDirty(Object());
}
void SizeFitter::Bind(Binder& bind) {
    bind("fit", fit_);
}

void AspectFitter::OnEnabled() {
    The().aspects.push_back(this);
    Fit();
}
void AspectFitter::OnDisabled() {
    std::erase(The().aspects, this);
}
void AspectFitter::Bind(Binder& bind) {
    bind("mode", mode_);
    bind("ratio", ratio_);
}

// Called in every pass, so a new parent size or picture is followed without anyone marking it. A
// ratio of 0 or less is taken from the Image's sprite, or else the RawImage's texture; without a
// picture the object stays as it is.
void AspectFitter::Fit() {
    const SceneObject* parent = Object().Parent();
    if (!parent || !parent->GetTransform().HasRect()) return;
    float ratio = ratio_;
    if (ratio <= 0) {
        Vector2 picture{0, 0};
        if (auto* image = Object().Get<Image>(); image && image->ActiveSprite())
            picture = image->ActiveSprite()->Size();
        else if (auto* raw = Object().Get<RawImage>(); raw && raw->GetTexture())
            picture = {raw->GetTexture()->Width(), raw->GetTexture()->Height()};
        if (picture.x <= 0 || picture.y <= 0) return;
        ratio = picture.x / picture.y;
    }
    const Vector2 room = parent->GetTransform().Size();
    // In a room of 200 by 100 with ratio 1, Cover takes the full width and becomes 200 by 200,
    // while Inside takes the full height and becomes 100 by 100.
    const bool fullWidth = (room.x > room.y * ratio) == (mode_ == Mode::Cover);
    Transform& transform = GetTransform();
    transform.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    transform.SetAnchoredPosition((transform.Pivot() - Vector2(0.5f, 0.5f)) * transform.Size());
    transform.SetSize(fullWidth ? Vector2(room.x, room.x / ratio) : Vector2(room.y * ratio, room.y));
}

// The larger preferred size of group and graphic counts, then an enabled LayoutElement overrides
// whatever it does not leave negative. The -1 tells "nobody asked" from a wish for 0. A graphic's
// height is asked for at the present width, so widths must be settled first.
LayoutSizes Layout::SizesOf(SceneObject& object, int axis) {
    LayoutSizes sizes;
    auto* group = object.Get<LayoutGroup>();
    auto* graphic = object.Get<Graphic>();
    float preferred = -1;
    if (group && group->IsEnabled()) {
        sizes = group->SizesAlong(axis);
        preferred = sizes.preferred;
    }
    if (graphic && graphic->IsEnabled())
        preferred = std::max(preferred, axis == 0 ? graphic->PreferredWidth()
                                                  : graphic->PreferredHeight(object.GetTransform().Size().x));
    if (auto* element = object.Get<LayoutElement>(); element && element->IsEnabled()) {
        if (element->Min()[axis] >= 0) sizes.min = element->Min()[axis];
        if (element->Preferred()[axis] >= 0) preferred = element->Preferred()[axis];
        if (element->Flexible()[axis] >= 0) sizes.flexible = element->Flexible()[axis];
    }
    // Who has no wish keeps the size it has.
    if (preferred < 0) preferred = object.GetTransform().Size()[axis];
    // Preferred is never below the least size: 50 with a least size of 80 becomes 80.
    sizes.preferred = std::max(sizes.min, preferred);
    return sizes;
}

// The order matters: the object takes its own size first, the group then places children within
// it, and only then do the children lay out their own content in the sizes they were given.
void Layout::LayOut(SceneObject& object, int axis) {
    if (!object.IsActiveSelf()) return;
    if (auto* fitter = object.Get<SizeFitter>(); fitter && fitter->IsEnabled() && fitter->Fit()[axis])
        object.GetTransform().SetSizeAlong(axis, SizesOf(object, axis).preferred);
    if (auto* group = object.Get<LayoutGroup>(); group && group->IsEnabled()) group->Place(axis);
    const auto& children = object.Children();
    for (std::size_t i = 0; i < children.size(); ++i) LayOut(*children[i], axis);
}

// Heights may depend on widths, so those come first everywhere.
void Layout::RebuildNow(SceneObject& object) {
    ++rebuilds_;
    LayOut(object, 0);
    LayOut(object, 1);
}

// Climbs through unbroken layout parents and marks the last one, since a size inside can change
// every size around it. For a text in a row in a column on a plain panel that is the column. Being
// present is enough here, so a group that was just disabled still marks its surroundings.
void Layout::MarkDirty(SceneObject& object) {
    SceneObject* outermost = nullptr;
    for (SceneObject* at = &object; at; at = at->Parent()) {
        if (at->Get<LayoutGroup>() || at->Get<SizeFitter>())
            outermost = at;
        else if (at != &object)
            break;
    }
    auto& dirty = The().dirty;
    if (outermost && std::find(dirty.begin(), dirty.end(), outermost) == dirty.end())
        dirty.push_back(outermost);
}

// Aspect fitters go first, so that groups already see their new sizes. Each round takes the whole
// list away, and marks made while rebuilding go to the next round. What is left after four rounds
// waits for the next pass, so wishes that keep changing each other cannot hang the frame.
void Layout::UpdateAll() {
    State& state = The();
    for (std::size_t i = 0; i < state.aspects.size(); ++i) state.aspects[i]->Fit();
    for (LayoutGroup* group : state.groups)
        if (group->ChildrenChanged()) MarkDirty(group->Object());
    if (state.dirty.empty()) return;
    // What changes its size marks the groups around it again; a second round finds them as they should be.
    for (int round = 0; round < 4 && !state.dirty.empty(); ++round)
        for (auto& object : std::exchange(state.dirty, {}))
            if (object && object->IsActiveInHierarchy()) RebuildNow(*object);
    // Called only to remember the new state; otherwise the next pass would take the layout's own
    // work for a change and rebuild again.
    for (LayoutGroup* group : state.groups) group->ChildrenChanged();  // these changes are its own
}

// The value only serves to run the lambda. Through these hooks Canvas starts the pass, and a
// graphic whose preferred size changed marks the groups around it.
const bool Layout::joined = [] {
    Canvas::SetLayoutPass(UpdateAll);
    Graphic::PreferredSizeChanged = [](Graphic& graphic) { MarkDirty(graphic.Object()); };
    return true;
}();

ZANTOR_CLASS(HorizontalLayoutGroup, "HorizontalLayoutGroup");
ZANTOR_CLASS(VerticalLayoutGroup, "VerticalLayoutGroup");
ZANTOR_CLASS(SizeFitter, "SizeFitter");
ZANTOR_CLASS(AspectFitter, "AspectFitter");

}  // namespace engine
