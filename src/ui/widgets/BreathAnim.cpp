#include "ui/widgets/BreathAnim.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/widgets/Motion.h"

namespace Zantor {

ZANTOR_CLASS(BreathAnim, "BreathAnim");

void BreathAnim::OnStarted() {
    if (auto* image = Object().Get<engine::Image>()) faded_.push_back({image, image->Color().a});
    for (auto* text : Object().GetAllInChildren<engine::Text>(true))
        faded_.push_back({text, text->Color().a});
}

void BreathAnim::OnUpdate() {
    elapsed_ += engine::Clock::Delta();
    const float shown = 1 - ThereAndBack(elapsed_, 1);
    for (auto& [graphic, alpha] : faded_)
        if (graphic) graphic->SetAlpha(alpha * shown);
}

}  // namespace Zantor
