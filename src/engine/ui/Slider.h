// A value between two limits, shown as a bar or a handle, and changed by dragging.
#pragma once
#include "engine/scene/Component.h"
#include "engine/ui/Listeners.h"
#include "engine/ui/Pointer.h"

namespace engine {

class SceneObject;

class Slider : public Component, public PressReceiver, public DragReceiver {
public:
    float Value() const { return value_; }
    void SetValue(float value);          // tells the listeners when it changed
    void SetValueSilently(float value);  // tells nobody
    float Min() const { return min_; }
    float Max() const { return max_; }
    void SetLimits(float min, float max);
    void SetWholeNumbers(bool whole);
    float Fraction() const;  // 0 to 1

    // What shows the value; none without one.
    SceneObject* Fill() const { return fill_.Get(); }
    SceneObject* Handle() const { return handle_.Get(); }

    bool Interactable() const { return interactable_; }
    void SetInteractable(bool interactable) { interactable_ = interactable; }

    int AddListener(std::function<void(float)> listener) { return listeners_.Add(std::move(listener)); }
    void RemoveListener(int number) { listeners_.Remove(number); }
    void ClearListeners() { listeners_.Clear(); }

    // The fill's right edge stands at the value; the handle's middle does. Both lie in an object that spans
    // the way from one end to the other, and keep their other anchors. A filled image is filled instead.
    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnPress(const PointerEvent& event) override;
    void OnRelease(const PointerEvent& event) override {}
    void OnDrag(const PointerEvent& event) override;

private:
    void Show();
    void Follow(const PointerEvent& event);

    Ref<SceneObject> fill_, handle_;
    float value_ = 0, min_ = 0, max_ = 1;
    bool wholeNumbers_ = false;
    bool interactable_ = true;
    Listeners<float> listeners_;
};

}  // namespace engine
