#include "ui/widgets/UIBgWave.h"

#include <algorithm>
#include <limits>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "foundation/assets/ResourceMgr.h"
#include "ui/effects/EffectMath.h"

namespace Zantor {

ZANTOR_CLASS(UIBgWave, "UIBgWave");

void UIBgWave::CollectItems() {
    waveItems.clear();
    topY = std::numeric_limits<float>::lowest();
    loopHeight = 0;
    for (auto* child : Object().Children()) {
        if (!child->GetTransform().HasRect()) continue;
        const engine::Vector2 place = child->GetTransform().AnchoredPosition();
        waveItems.push_back({child, child->Get<engine::Image>(), place});
        topY = std::max(topY, place.y);
    }
    if (waveItems.empty()) return;
    if (itemHeight <= 0) itemHeight = waveItems[0].Object->GetTransform().Size().y;
    const int group = std::max(itemCountPerGroup, 1), count = static_cast<int>(waveItems.size());
    const int rows = (count + group - 1) / group;
    loopHeight = static_cast<float>(rows) * itemHeight;
}

void UIBgWave::OnEnabled() {
    CollectItems();
    ResetItems();
}

void UIBgWave::ResetItems() {
    offsetY = 0;
    RefreshPositions();
}

void UIBgWave::OnUpdate() {
    if (loopHeight <= 0) return;
    offsetY = Repeat(offsetY + moveSpeed * engine::Clock::Delta(), loopHeight);
    RefreshPositions();
}

void UIBgWave::RefreshPositions() {
    if (loopHeight <= 0) return;
    for (auto& item : waveItems)
        if (item.Object) {
            const float down = Repeat(topY - item.OriginPosition.y + offsetY, loopHeight);
            item.Object->GetTransform().SetAnchoredPosition({item.OriginPosition.x, topY - down});
        }
}

void UIBgWave::SetWaveSprite(const std::string& spriteName) {
    if (spriteName.empty()) return engine::LogError("UIBgWave SetWaveSprite spriteName is null");
    std::string address =
        spriteName.starts_with("Assets/") ? spriteName : "Assets/Arts/UI/common/" + spriteName;
    if (!address.ends_with(".png")) address += ".png";
    if (waveItems.empty()) CollectItems();
    const auto sprite = ResourceMgr::Instance()->LoadSync<engine::Sprite>(address, &Object());
    if (!sprite) return;
    for (auto& item : waveItems)
        if (item.Image) item.Image->SetSprite(sprite);
}

void UIBgWave::Bind(engine::Binder& bind) {
    bind("moveSpeed", moveSpeed);
    bind("itemCountPerGroup", itemCountPerGroup);
    bind("itemHeight", itemHeight);
}

}  // namespace Zantor
