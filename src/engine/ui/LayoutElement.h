// What an object asks of the layout group it lies in. Without one, or where it says nothing, the object's
// text, picture or own layout group answers.
#pragma once
#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {

class LayoutElement : public Component {
public:
    // Negative: says nothing.
    Vector2 Min() const { return min_; }
    void SetMin(Vector2 size) { Set(min_, size); }
    Vector2 Preferred() const { return preferred_; }
    void SetPreferred(Vector2 size) { Set(preferred_, size); }
    Vector2 Flexible() const { return flexible_; }  // its share of spare room
    void SetFlexible(Vector2 share) { Set(flexible_, share); }

    bool IgnoreLayout() const { return ignoreLayout_; }  // it stays where it is
    void SetIgnoreLayout(bool ignore);

    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Set(Vector2& field, Vector2 size);

    Vector2 min_{-1, -1}, preferred_{-1, -1}, flexible_{-1, -1};
    bool ignoreLayout_ = false;
};

}  // namespace engine
