#include "engine/ui/Canvas.h"

#include <algorithm>
#include <utility>

#include "engine/core/Log.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Screen.h"

namespace engine {
namespace {

ZANTOR_CLASS(Canvas, "Canvas");

struct Hooks {
    std::function<void()> layout;
    std::vector<std::pair<int, std::function<void()>>> beforeDrawing;
    int lastNumber = 0;
    bool updating = false;
};
Hooks& The() {
    static auto* hooks = new Hooks;
    return *hooks;
}

const bool joined = [] {
    Frame::On(Phase::Layout, Canvas::LayOutNow);
    return true;
}();

}  // namespace

int Canvas::SortingOrder() const {
    if (!overrideSorting_ && Object().Parent())
        if (auto* above = Object().Parent()->GetInParents<Canvas>()) return above->SortingOrder();
    return sortingOrder_;
}

void Canvas::SetSortingOrder(int order) {
    if (order == sortingOrder_) return;
    sortingOrder_ = order;
    DrawList::Of(Object().GetScene()).MarkTree();
}

void Canvas::SetOverrideSorting(bool overrides) {
    if (overrides == overrideSorting_) return;
    overrideSorting_ = overrides;
    DrawList::Of(Object().GetScene()).MarkTree();
}

bool Canvas::IsRoot() const {
    return !Object().Parent() || !Object().Parent()->GetInParents<Canvas>();
}

Canvas& Canvas::Root() {
    Canvas* root = this;
    while (SceneObject* parent = root->Object().Parent()) {
        auto* above = parent->GetInParents<Canvas>();
        if (!above) break;
        root = above;
    }
    return *root;
}

float Canvas::ScaleFactor() const {
    Vector2 size = Screen::Of(Object().GetScene()).Size();
    return std::min(size.x / ReferenceSize.x, size.y / ReferenceSize.y);
}

void Canvas::FitScreen() {
    if (!IsRoot()) return;
    Transform& transform = GetTransform();
    transform.AddRect();
    Vector2 screen = Screen::Of(Object().GetScene()).Size();
    float factor = ScaleFactor();
    transform.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    transform.SetPivot({0.5f, 0.5f});
    transform.SetLocalScale({factor, factor, factor});
    transform.SetPosition({screen / 2.0f, 0});
    transform.SetSize(screen / factor);
}

void Canvas::LayOutNow() {
    if (The().layout) Guarded("layout", The().layout);
}

void Canvas::UpdateNow() {
    Hooks& hooks = The();
    if (std::exchange(hooks.updating, true)) return;
    LayOutNow();
    // A callback may remove itself or others.
    auto callbacks = hooks.beforeDrawing;
    for (auto& [number, callback] : callbacks) {
        bool there = std::any_of(hooks.beforeDrawing.begin(), hooks.beforeDrawing.end(),
                                 [&](auto& entry) { return entry.first == number; });
        if (there) Guarded("before drawing", callback);
    }
    for (Scene* scene : Scene::All()) DrawList::Of(*scene).Update();
    hooks.updating = false;
}

std::vector<Graphic*> Canvas::GraphicsAt(const Scene& scene, Vector2 point) {
    return DrawList::Of(scene).GraphicsAt(point);
}

int Canvas::AddBeforeDrawing(std::function<void()> callback) {
    The().beforeDrawing.emplace_back(++The().lastNumber, std::move(callback));
    return The().lastNumber;
}

void Canvas::RemoveBeforeDrawing(int number) {
    std::erase_if(The().beforeDrawing, [&](auto& entry) { return entry.first == number; });
}

void Canvas::SetLayoutPass(std::function<void()> pass) {
    The().layout = std::move(pass);
}

void Canvas::Bind(Binder& bind) {
    bind("sortingOrder", sortingOrder_);
    bind("overrideSorting", overrideSorting_);
}

void Canvas::OnCreated() {
    GetTransform().AddRect();
    FitScreen();
}

void Canvas::OnEnabled() {
    FitScreen();
    DrawList::Of(Object().GetScene()).MarkTree();
}

void Canvas::OnDisabled() {
    DrawList::Of(Object().GetScene()).MarkTree();
}

}  // namespace engine
