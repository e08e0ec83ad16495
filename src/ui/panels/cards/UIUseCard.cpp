// A card is played: it is held up, with the sound and the words that go with it. What it does follows when
// the panel has closed.
#include "cards/PlayerCardService.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"
#include "ui/panels/cards/UseCardParam.h"

namespace Zantor {

// Show puts up the card and its name, starts the animation and, for a card being used, the sounds.
// ShowCardAnim then waits for the animation and the lights, and closes the panel or leaves that to
// the opener. Answer tells the opener of the close.
class UIUseCard : public PanelAbout<UseCardParam> {
public:
    static constexpr const char* SpineCardAnimationName = "animation";
    static constexpr double WithoutAnimation = 2.5;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("card", card);
        bind("caption", caption);
    }

protected:
    // Without a param the panel gets one of type Active, which keeps PlaySounds from running; with
    // no card in it, the caption stays empty too.
    std::shared_ptr<UseCardParam> Otherwise() override {
        auto silent = std::make_shared<UseCardParam>();
        silent->animType = UIUseCardAnimType::Active;
        return silent;
    }
    void Show() override {
        ShowCard();
        PlayState(SpineCardAnimationName);
        if (param->animType == UIUseCardAnimType::Use) PlaySounds();
        StartRoutine(ShowCardAnim());
        // A copy is called, so that the function outlives its own call even if it changes the
        // param. Answer does the same with onClose.
        if (const Action shown = param->onShow) shown();
    }
    void Answer(UseCardParam& last) override {
        if (const Action closed = last.onClose) closed();
    }

private:
    std::string GetCardIconPath() const {
        // A path of its own goes before the card's icon. With neither the result is empty, and
        // ShowCard leaves the image as it is.
        if (!param->cardIconPath.empty()) return param->cardIconPath;
        return param->cardItem ? "Assets/Arts/UI/cards/" + param->cardItem->icon + ".png" : "";
    }
    void ShowCard() {
        caption->SetText(param->cardItem ? param->cardItem->LocalizedName() : "");
        const std::string path = GetCardIconPath();
        if (path.empty()) return;
        // The new picture goes in before the two effects are synced to the image.
        SetSpriteSync(path, card.Get());
        UIHackerRabbitCardEffect::Sync(card.Get());
        UIUltimateCardSpine::Sync(card.Get());
    }
    void PlaySounds() {
        auto& sounds = *SoundMgr::Instance();
        const CardItem* item = param->cardItem;
        // A start sound takes the place of the spoken line; without it and without a card, nothing
        // is said.
        if (!param->useStartSoundPath.empty())
            sounds.PlaySound(param->useStartSoundPath);
        else if (item)
            sounds.PlayCardUseVoice(GameControlMgr::Instance()->CurPlayerData(), item);
        // A card that has a show of its own sounds there.
        Action then;
        // The action holds its own copy of the path, so it doesn't depend on the param when it
        // runs.
        if (!param->useSoundPath.empty() &&
            !(item && PlayerCardService::ShouldSkipUseCardPresentation(item->id)))
            then = [path = param->useSoundPath] { SoundMgr::Instance()->PlaySound(path); };
        sounds.PlayShortSound(ShortSound::UseCard, 1, std::move(then));
    }

    engine::Routine ShowCardAnim() {
        co_await StateEnd(SpineCardAnimationName, WithoutAnimation);
        // The close waits for both, the animation first and then the routine of the lights.
        co_await param->ledCoroutine;
        // An opener that sets onAutoCloseReady takes over the closing: the panel stays until he
        // calls the action he is given. WhileShown ties that action to this showing.
        if (const auto takesOver = param->onAutoCloseReady)
            takesOver(WhileShown([this] { CloseSelf(); }));
        else
            CloseSelf();
    }

    engine::Ref<engine::Image> card;
    engine::Ref<engine::Text> caption;
};
ZANTOR_CLASS(UIUseCard, "UIUseCard");

}  // namespace Zantor
