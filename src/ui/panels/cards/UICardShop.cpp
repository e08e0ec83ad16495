// The card shop: up to two cards for cash, and the way out, which ends the turn.
#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "cards/PlayerCardService.h"
#include "engine/animation/Tween.h"
#include "engine/core/Format.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/IdleVoiceReminder.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/panels/cards/CardShopRules.h"
#include "ui/panels/cards/UICardShopParam.h"
#include "ui/panels/cards/UICardTransferMotion.h"
#include "ui/widgets/BuyCardItem.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

class UICardShop : public PanelAbout<UICardShopParam> {
public:
    void OnClickBtn1() { Move(-1); }
    void OnClickBtn2();
    void OnClickBtn3() { Move(1); }
    void OnBack() override {}  // one leaves by the way out
    void OnUpdate() override;
    void BotStep(const std::shared_ptr<PlayerData>& bot) override;

    void Bind(engine::Binder& bind) override {
        bind("card", card);
        bind("curPlayer", curPlayer);
        bind("cash", cash);
        bind("cardCountGos", cardCountGos);
        bind("desc", desc);
        bind("cardDescText", cardDescText);
        bind("buyCardItems", buyCardItems);
        bind("sold", sold);
        bind("choose", btnBuy);
        bind("buyText", buyText);
        bind("finger", finger);
        bind.Method("OnClickBtn1", [this] { OnClickBtn1(); });
        bind.Method("OnClickBtn2", [this] { OnClickBtn2(); });
        bind.Method("OnClickBtn3", [this] { OnClickBtn3(); });
    }

protected:
    void Show() override;
    void Hide() override { idleReminder.Stop(); }
    std::shared_ptr<UICardShopParam> Otherwise() override { return std::make_shared<UICardShopParam>(); }

private:
    static constexpr int MaxDisplayCardCount = 2;
    static constexpr float ReminderSeconds = 5;

    BuyCardItem& Selected() const { return *buyCardItems[static_cast<std::size_t>(curSelected)]; }
    void FillCardItems();
    void RefreshHeader();
    void RefreshCardCells();  // and selects the first that he can buy
    void RefreshSelected();
    void Move(int step);
    void HandOver(const CardItem* item);
    const char* Choice() const;
    std::string Description() const;

    engine::Ref<engine::Image> card;
    engine::Ref<RoleSpinePlayer> curPlayer;
    engine::Ref<MoneyCounter> cash;
    std::vector<engine::Ref<engine::SceneObject>> cardCountGos;  // one for each card in his hand
    engine::Ref<engine::SceneObject> desc, sold, finger;
    engine::Ref<engine::Text> cardDescText, buyText;
    std::vector<engine::Ref<BuyCardItem>> buyCardItems;  // the first is the way out
    engine::Ref<engine::Button> btnBuy;

    std::shared_ptr<PlayerData> player;
    std::vector<const CardItem*> cardItems;  // on offer
    int curSelected = 0;
    IdleVoiceReminder idleReminder;
};
ZANTOR_CLASS(UICardShop, "UICardShop");

void UICardShop::Show() {
    player = GameControlMgr::Instance()->CurPlayerData();
    SetSpriteSync(GameUtil::GetRoleBgIconNameById(player->roleId, false), card.Get());
    curPlayer->SetPlayerData(player, RoleSpineAnimation::Idle);
    cash->Show(player->cash);
    FillCardItems();
    RefreshHeader();
    RefreshCardCells();

    const auto prompt = [] { SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PassCardShop); };
    prompt();
    const auto canRemind = [this] {
        const auto& panels = *GameUIMgr::Instance();
        return btnBuy->Interactable() && !panels.IsActive("UIGuide") && !panels.IsActive("UIReward");
    };
    idleReminder.Start(this, ReminderSeconds, [] { return true; }, canRemind, prompt);
}

void UICardShop::FillCardItems() {
    auto pool = GameUtil::GetCardPool(GetCardType::CardShop);
    std::erase_if(pool, [this](auto* item) { return !GameUtil::CanPlayerReceiveRandomCard(player, item); });
    const int places = static_cast<int>(buyCardItems.size()) - 1;
    cardItems =
        GameUtil::RandomGetCardsWithoutRepeatForPlayer(pool, std::min(MaxDisplayCardCount, places), player);
}

void UICardShop::RefreshHeader() {
    cash->CountTo(player->cash);
    const int held = player->FinanceService().GetNormalCardCount();
    for (int i = 0; i < static_cast<int>(cardCountGos.size()); ++i)
        cardCountGos[static_cast<std::size_t>(i)]->SetActive(i < held);
}

void UICardShop::RefreshCardCells() {
    curSelected = 0;
    for (std::size_t i = 0; i < buyCardItems.size(); ++i) {
        BuyCardItem& cell = *buyCardItems[i];
        cell.Object().SetActive(i <= cardItems.size());
        if (i > cardItems.size()) continue;
        const CardItem* item = i == 0 ? nullptr : cardItems[i - 1];
        cell.Init(player, item, static_cast<int>(i), -1);
        if (item && cell.IsCanBuy() && curSelected == 0) curSelected = static_cast<int>(i);
    }
    RefreshSelected();
}

void UICardShop::RefreshSelected() {
    for (std::size_t i = 0; i <= cardItems.size(); ++i) buyCardItems[i]->Refresh(curSelected);
    cardDescText->SetText(Description());
    OnUpdate();
    buyText->SetText(Localization::GetText(Choice()));
    btnBuy->SetInteractable(Selected().IsCanBuy());
    finger->SetActive(Selected().IsCanBuy());
}

// The news that his skill has worked comes to the same place, and half a text tells nothing.
void UICardShop::OnUpdate() {
    desc->SetActive(!cardDescText->GetText().empty() &&
                    !GameUIMgr::Instance()->IsLoadingOrActive("UIPassiveActive"));
}

// What the middle button does, or why it does nothing. Into a full hand no card goes, whatever it costs.
const char* UICardShop::Choice() const {
    if (Selected().IsExit()) return "BuyCardItem.text01";
    if (Selected().IsCanBuy()) return "BoardButton.buy";
    const bool hasRoom = CardShopRules::HasRoomFor(player, Selected().Config());
    return hasRoom ? "UICardShop.tooDear" : "UICardShop.handFull";
}

// No square is for sale here, so no card names its price. Wherever else a text has room for a sum, it is 300.
std::string UICardShop::Description() const {
    const std::string text = PlayerCardService::GetCardDescription(Selected().Config(), nullptr);
    return PlayerCardService::FormatCardPriceDescription(text, 300);
}

void UICardShop::Move(int step) {
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    idleReminder.ResetDelay();
    const int count = static_cast<int>(cardItems.size()) + 1;
    curSelected = (curSelected + step + count) % count;
    RefreshSelected();
}

// A card that he was refused is gone, too: nobody tries it twice.
void UICardShop::OnClickBtn2() {
    if (GameControlMgr::Instance()->IsTurnSwitchButtonBlocked()) return;
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    idleReminder.ResetDelay();
    if (Selected().IsExit()) return CloseSelf();
    if (!Selected().IsCanBuy()) return;
    const CardItem* item = Selected().Config();
    if (CardShopRules::CanBuy(player, item)) {
        if (CardShopRules::Buy(player, item)) {
            curPlayer->Play(RoleSpineAnimation::Happy);
            HandOver(item);
        }
        if (!player->isBot) GameControlMgr::Instance()->HoldButtons();  // who presses twice wants one card
        std::erase(cardItems, item);
        if (cardItems.empty()) return CloseSelf();
    }
    RefreshHeader();
    RefreshCardCells();
}

// From its place on the shelf into his hand.
void UICardShop::HandOver(const CardItem* item) {
    constexpr double Seconds = 0.4;
    engine::Transform& place = sold->GetTransform();
    engine::Tween::KillOn(place);
    UICardTransferMotion::ShowCard(*sold, item->id);
    place.SetPosition(Selected().GetTransform().Position());
    place.SetLocalScale(engine::Vector3(1));
    sold->SetActive(true);
    engine::Tween::Move(place, cardCountGos.front()->GetTransform().Position(), Seconds)
        .SetEase(engine::Ease::InOutCubic);
    engine::Tween::Scale(place, 0.15f, Seconds).SetEase(engine::Ease::InCubic).OnComplete([this] {
        sold->SetActive(false);
    });
}

void UICardShop::BotStep(const std::shared_ptr<PlayerData>& bot) {
    const int best = 1 + BotStrategy::BestIndex(cardItems, [&](auto* item) {
                         return CardShopRules::CanBuy(bot, item)
                                    ? BotStrategy::ShopScore(bot, item, CardShopRules::PriceOf(bot, item))
                                    : -std::numeric_limits<float>::infinity();
                     });
    if (best != curSelected) {
        curSelected = best;
        return RefreshSelected();
    }
    const CardItem* item = Selected().Config();
    BotLog::Write(bot,
                  item ? engine::Format("商店选卡：{0}，{1:0.#}分", BotLog::Card(item->id),
                                        BotStrategy::ShopScore(bot, item, CardShopRules::PriceOf(bot, item)))
                       : "离开商店：无合适卡牌或需保留现金");
    UIBoardButtonFeedback::ClickBot(this, btnBuy.Get(), [this] { OnClickBtn2(); });
}

}  // namespace Zantor
