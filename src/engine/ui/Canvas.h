// The ground on which graphics are drawn.
//
// A canvas without another above it is a root canvas: it fills the screen. It is scaled so that 1920 x 1080
// units always fit, and has more of them along one side when the screen is longer. In the scene its place is
// in screen pixels, so that world positions of the user interface are screen positions.
//
// Graphics are drawn in tree order, parents under their children. A root canvas, or a nested one that
// overrides the sorting, is drawn as a whole: higher sorting orders above lower ones, equal ones in tree
// order. Any other nested canvas is drawn with the canvas it lies in.
#pragma once
#include <functional>
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {

class Graphic;
class Scene;

class Canvas : public Component {
public:
    static constexpr Vector2 ReferenceSize{1920, 1080};

    // Without the override a nested canvas has the order of the one it lies in.
    int SortingOrder() const;
    void SetSortingOrder(int order);
    bool OverrideSorting() const { return overrideSorting_; }
    void SetOverrideSorting(bool overrides);

    bool IsRoot() const;
    Canvas& Root();
    float ScaleFactor() const;  // screen pixels for one unit

    // Brings layout, meshes and drawing order up to date inside the call. The frame does so only when a
    // window shows the scenes; without one it lays them out and builds nothing.
    static void UpdateNow();
    static void LayOutNow();

    // The active graphics that take touches and lie under a point of the screen, the topmost first. What a
    // mask cuts off is left out; groups are not looked at.
    static std::vector<Graphic*> GraphicsAt(const Scene& scene, Vector2 point);

    // Called whenever something is about to be drawn, when all is laid out and just before meshes are built.
    // The number removes it again.
    static int AddBeforeDrawing(std::function<void()> callback);
    static void RemoveBeforeDrawing(int number);

    // What runs first in every update: the layout of the user interface sets it.
    static void SetLayoutPass(std::function<void()> pass);

    void Bind(Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Screen;
    void FitScreen();

    int sortingOrder_ = 0;
    bool overrideSorting_ = false;
};

}  // namespace engine
