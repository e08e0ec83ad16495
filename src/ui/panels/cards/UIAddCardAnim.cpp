// A card comes into a hand. Others show that on the main screen; this panel shows it by itself.
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/panels/PanelFrame.h"
#include "game/GameUtil_Art.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"

namespace Zantor {

class UIAddCardAnim : public PanelAbout<UIAddCardAnimParam> {
public:
    static constexpr const char* SpineCardAnimationName = "card_get";
    static constexpr float CardCollectNormalizedTime = 0.9f;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("card", card);
        bind("caption", caption);
    }

protected:
    void Show() override {
        ShowCard();
        const std::string name = param->animName.empty() ? SpineCardAnimationName : param->animName;
        auto& animator = *Object().Get<engine::Animator>();
        // The others tell how a card leaves a hand.
        animator.SetBackward(name != SpineCardAnimationName);
        if (!PlayState(name)) return CloseSelf();
        animator.Advance(0);  // nothing is seen in its place before it comes in
        StartRoutine(Play(animator));
    }
    // The card is in the hand, however early its showing ends.
    void Hide() override { Collect(*param); }

private:
    static void Collect(UIAddCardAnimParam& request) {
        if (const Action collected = std::exchange(request.onCardCollected, nullptr)) collected();
    }
    void ShowCard() {
        const CardItem* item = param->cardItem;
        const std::string icon = !param->cardIconPath.empty() ? param->cardIconPath
                                 : item                       ? GameUtil::GetCardIconPathById(item->id)
                                                              : "";
        caption->SetText(item ? item->LocalizedName() : "");
        if (icon.empty()) return;
        SetSpriteSync(icon, card.Get());
        UIHackerRabbitCardEffect::Sync(card.Get());
        UIUltimateCardSpine::Sync(card.Get());
    }
    engine::Routine Play(engine::Animator& animator) {
        animator.SetSpeed(param->timeScale > 0 ? param->timeScale : 1);
        co_await engine::Until([&] { return animator.NormalisedTime() >= CardCollectNormalizedTime; });
        Collect(*param);
        co_await animator.Done();
        CloseSelf();
    }

    engine::Ref<engine::Image> card;
    engine::Ref<engine::Text> caption;
};
ZANTOR_CLASS(UIAddCardAnim, "UIAddCardAnim");

}  // namespace Zantor
