// One card is on offer. Who can't have it is told why, and the panel goes by itself.
#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "engine/core/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/IdleVoiceReminder.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/panels/cards/CardShopRules.h"
#include "ui/panels/cards/UIBuyCardParam.h"
#include "ui/panels/cards/UICardTransferMotion.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

class UIBuyCard : public PanelAbout<UIBuyCardParam> {
public:
    void OnBuyBtnClick() {
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
        if (CardShopRules::Buy(player, param->cardItem))
            SoundMgr::Instance()->PlayShortSound(ShortSound::BuySuccess);
        CloseSelf();
    }
    void OnCancelBtnClick() {
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
        CancelBuyOrUpgrade();
    }
    void CancelBuyOrUpgrade() { CloseSelf(); }
    void OnBack() override {}  // a question is answered with its buttons

    // He decides once, and presses until a press has counted. Who can't have it has no button to press.
    void BotStep(const std::shared_ptr<PlayerData>& bot) override {
        if (!botBuys) {
            const CardItem* card = param->cardItem;
            const int price = CardShopRules::PriceOf(bot, card);
            botBuys = CardShopRules::CanBuy(bot, card) &&
                      BotStrategy::ShopScore(bot, card, price) > -std::numeric_limits<float>::infinity();
            BotLog::Purchase(bot, "购卡" + BotLog::Card(card->id), price, *botBuys);
        }
        if (*botBuys)
            UIBoardButtonFeedback::ClickBot(this, btn_buy.Get(), [this] { OnBuyBtnClick(); });
        else
            UIBoardButtonFeedback::ClickBot(this, btn_cancel.Get(), [this] { OnCancelBtnClick(); });
    }

    void Bind(engine::Binder& bind) override {
        bind("banner", banner);
        bind("cardIcon", cardIcon);
        bind("cardNameText", cardNameText);
        bind("costText", costText);
        bind("cash", cash);
        bind("cardCountGos", cardCountGos);
        bind("roleSpine", roleSpine);
        bind("tag_noCash", tag_noCash);
        bind("tagTips", tagTips);
        bind("btn_empty", btn_empty);
        bind("btn_buy", btn_buy);
        bind("btn_cancel", btn_cancel);
        bind.Method("OnBuyBtnClick", [this] { OnBuyBtnClick(); });
        bind.Method("OnCancelBtnClick", [this] { OnCancelBtnClick(); });
    }

protected:
    void Show() override {
        botBuys.reset();
        player = GameControlMgr::Instance()->CurPlayerData();
        const CardItem* card = param->cardItem;
        if (!card || !player) return CloseSelf();
        const bool canBuy = CardShopRules::CanBuy(player, card);
        SetSpriteSync(GameUtil::GetRoleKitPath("banner", player->roleId), banner.Get());
        UICardTransferMotion::ShowCard(*cardIcon, card->id);
        cardNameText->SetText(card->LocalizedName());
        costText->SetText(std::to_string(CardShopRules::PriceOf(player, card)));
        cash->Show(player->cash);
        const int held = player->FinanceService().GetCardCount();
        for (int i = 0; i < static_cast<int>(cardCountGos.size()); ++i)
            cardCountGos[static_cast<std::size_t>(i)]->SetActive(i < held);
        roleSpine->SetPlayerData(player, canBuy ? RoleSpineAnimation::Idle : RoleSpineAnimation::Sad);
        btn_empty->SetActive(canBuy);
        if (!canBuy) StartRoutine(Refuse());
        const auto prompt = [] { SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PassCardShop); };
        prompt();
        idleReminder.Start(
            this, 5, [] { return true; }, [] { return !GameUIMgr::Instance()->IsActive("UIGuide"); }, prompt);
    }
    void Hide() override { idleReminder.Stop(); }

private:
    static constexpr double FailedTipsShowDelay = 0.5, FailedTipsMinShowTime = 2.5, FailedTipsMaxShowTime = 3;

    // A full hand is the reason that is shown, also when he has too little cash; the voice speaks of the
    // cash.
    engine::Routine Refuse() {
        const bool isEnough = player->cash >= CardShopRules::PriceOf(player, param->cardItem);
        const bool isFill = !CardShopRules::HasRoomFor(player, param->cardItem);
        co_await engine::Seconds(FailedTipsShowDelay);
        tagTips->SetText(Localization::GetText(isFill ? "UIBuyCard.text01" : "UIBuyCard.text02"));
        tag_noCash->SetActive(true);
        const double since = engine::Clock::RealTime();
        co_await VoiceEnd(FailedTipsMaxShowTime, [isEnough](Action heard) {
            SoundMgr::Instance()->PlaySystemVoice(isEnough ? SystemVoice::CardFill : SystemVoice::NoCanBuy,
                                                  heard);
        });
        co_await engine::RealSeconds(since + FailedTipsMinShowTime - engine::Clock::RealTime());
        CloseSelf();
    }

    engine::Ref<engine::Image> banner;
    engine::Ref<engine::SceneObject> cardIcon, tag_noCash, btn_empty;
    engine::Ref<engine::Text> cardNameText, costText, tagTips;
    engine::Ref<MoneyCounter> cash;
    std::vector<engine::Ref<engine::SceneObject>> cardCountGos;
    engine::Ref<RoleSpinePlayer> roleSpine;
    engine::Ref<engine::Button> btn_buy, btn_cancel;
    std::shared_ptr<PlayerData> player;
    std::optional<bool> botBuys;
    IdleVoiceReminder idleReminder;
};
ZANTOR_CLASS(UIBuyCard, "UIBuyCard");

}  // namespace Zantor
