// Where the wheel's words stand. In English they keep the place that the template gives them; in Chinese they
// hang under the panel's title, wherever that is. Their bubble fits itself around them.
#pragma once
#include "engine/scene/Component.h"
#include "engine/ui/Text.h"

namespace Zantor {

class UIWheelPromptLayout : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnRectChanged() override;
    void OnDisabled() override;

private:
    void CacheLayout();
    void Refresh();
    void RestoreEnglishLayout();
    void PlaceBubble();

    engine::Ref<engine::SceneObject> title, bubble;
    float chineseTitleGap = 24;

    engine::Ref<engine::Text> text;  // on the same object
    engine::Vector2 englishPosition{0, 0};
    engine::TextAlignment englishAlignment{};
    int listening = 0;
};

}  // namespace Zantor
