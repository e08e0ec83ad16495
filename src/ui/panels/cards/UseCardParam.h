// A card that is being played: "UIUseCard". It means the same without the panel.
#pragma once
#include <string>

#include "engine/scene/Routine.h"
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;

enum class UIUseCardAnimType {
    Use = 0,
    Active = 1  // without the sounds of using it
};

struct UseCardParam : ClosingParam {
    UIUseCardAnimType animType = UIUseCardAnimType::Use;
    const CardItem* cardItem = nullptr;
    std::string cardIconPath;       // in place of the card's own picture
    std::string useSoundPath;       // after the short sound of using a card
    std::string useStartSoundPath;  // in place of the role's line for the card
    Action onShow;
    engine::RoutineHandle ledCoroutine;                  // a light show that ends before the panel closes
    std::function<void(Action close)> onAutoCloseReady;  // takes over the closing
    float delayClose = 0;

    void Complete() override {
        Run(onShow);
        Run(onClose);
    }
};

}  // namespace Zantor
