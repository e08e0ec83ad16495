// Which card? The player gets the one that he takes. More cards than there are places come page by page.
#include <numbers>

#include "bots/BotStrategy.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/PlayerData.h"
#include "ui/panels/cards/SelectCardRules.h"
#include "ui/widgets/ChoiceFrame.h"
#include "ui/widgets/UIBoardButtonFeedback.h"
#include "ui/widgets/UseCardItem.h"

namespace Zantor {

// Show gathers the candidates and picks a first selection, and PlayOpening brings in the page and
// then allows input. Each later choice, by button, card or bot, goes through SelectCard, which
// turns the page if needed. OnSelectDoneClick takes the card and closes the panel, and Answer
// passes it on.
class UISelectCard : public PanelAbout<UISelectCardParam> {
public:
    void OnLeftClick() { Move(-1); }
    void OnRightClick() { Move(1); }
    void OnSelectDoneClick();
    void OnBack() override {}  // a question is answered with its buttons
    void BotStep(const std::shared_ptr<PlayerData>& bot) override;

    void Bind(engine::Binder& bind) override {
        bind("frame", frame);
        bind("previous", btnLeft);
        bind("choose", btnBuy);
        bind("next", btnRight);
        bind("cards", row);
        bind("useCardItems", useCardItems);
        bind("itemOpeningDelay", itemOpeningDelay);
        bind("useCardItemAnimationInterval", useCardItemAnimationInterval);
        bind.Method("OnLeftClick", [this] { OnLeftClick(); });
        bind.Method("OnSelectDoneClick", [this] { OnSelectDoneClick(); });
        bind.Method("OnRightClick", [this] { OnRightClick(); });
    }

    void OnUpdate() override;

protected:
    void Show() override;
    void Hide() override {
        for (auto& item : useCardItems) item->StopAnim();
    }
    void Answer(UISelectCardParam& last) override {
        // The card is taken out of the field as it is handed on, so it can't be reported a second
        // time. It is null when the panel closes without a choice.
        SelectCardRules::Close(last, std::exchange(awardedCard, nullptr));
    }

private:
    static constexpr double SwaySeconds = 3;
    static constexpr float SwayDegrees = 2, MostRoom = 420;

    bool CanInput() const { return !opening && !confirmed; }
    bool CanReceive(const CardItem* card) const { return SelectCardRules::CanReceive(*param, card); }
    // There is no range check here: curSelected must lie within candidates, which Show ensures
    // before it binds a page.
    const CardItem* Selected() const { return candidates[static_cast<std::size_t>(curSelected)]; }
    int PageSize() const { return static_cast<int>(useCardItems.size()); }
    int FirstReceivable() const;

    void BindPage();
    void Move(int step);
    void SelectCard(int index);
    void RefreshSelected();
    engine::Routine PlayOpening();

    engine::Ref<ChoiceFrame> frame;
    engine::Ref<engine::Button> btnLeft, btnBuy, btnRight;
    engine::Ref<engine::HorizontalLayoutGroup> row;
    std::vector<engine::Ref<UseCardItem>> useCardItems;
    float itemOpeningDelay = 0.18f, useCardItemAnimationInterval = 0.12f;  // seconds

    std::vector<const CardItem*> candidates;
    std::vector<engine::Ref<UseCardItem>> activeItems;  // the page that is shown
    int curSelected = 0;
    bool opening = false, confirmed = false;
    const CardItem* awardedCard = nullptr;
};
ZANTOR_CLASS(UISelectCard, "UISelectCard");

void UISelectCard::Show() {
    awardedCard = nullptr;
    opening = true;
    confirmed = false;
    // OnUpdate asks for Selected() for each active item. With the items of the last showing gone,
    // it asks nothing if Show closes early with an empty list.
    activeItems.clear();
    candidates = SelectCardRules::GetCandidates(*param);
    const int first = FirstReceivable();
    // A negative index covers both an empty list and one without a card that he may have. Past
    // this point candidates has at least one element.
    if (first < 0) {
        engine::LogWarning("[选卡] 无可领取卡片或手牌已满，关闭界面。");
        return CloseSelf();
    }
    // Starts in the middle of the first page: with 5 places, 8 cards give index 2 and 3 cards give
    // index 1. If he can't have that card, the first that he can have is chosen, even when it lies
    // on a later page.
    curSelected = std::min(PageSize(), static_cast<int>(candidates.size())) / 2;
    if (!CanReceive(Selected())) curSelected = first;
    frame->Ask(SelectCardRules::GetReceiver(*param), "");
    BindPage();
    RefreshSelected();
    StartRoutine(PlayOpening());
}

int UISelectCard::FirstReceivable() const {
    const auto found = std::ranges::find_if(candidates, [this](auto* card) { return CanReceive(card); });
    return found == candidates.end() ? -1 : static_cast<int>(found - candidates.begin());
}

void UISelectCard::BindPage() {
    activeItems.clear();
    // Rounds down to the first card of the page that holds the selection: with 5 places, selection
    // 7 gives 7 - 2 = 5. There must be at least one place.
    int number = curSelected - curSelected % PageSize();
    for (auto& item : useCardItems) {
        const bool isShown = number < static_cast<int>(candidates.size());
        item->Object().SetActive(isShown);
        if (!isShown) continue;
        item->Init(candidates[static_cast<std::size_t>(number)], number, curSelected);
        item->onSelected = [this](int index) { SelectCard(index); };
        activeItems.push_back(item);
        ++number;
    }
    // The cards share the row evenly, up to MostRoom each. In a row of 1500, 5 cards get 300 each,
    // while 3 would get 500 and are held to 420. The page holds the selected card, so the divisor
    // isn't zero. The spacing turns negative when a card is wider than its room.
    const float share = row->GetTransform().Size().x / static_cast<float>(activeItems.size());
    const float room = std::min(share, MostRoom);
    row->SetSpacing(room - useCardItems.front()->GetTransform().Size().x);
    for (auto& item : activeItems) item->ConfigureCell(room);
}

engine::Routine UISelectCard::PlayOpening() {
    co_await engine::RealSeconds(itemOpeningDelay);
    // This loop waits between items, so activeItems must not change under it. The opening flag
    // sees to that, as SelectCard refuses to turn the page while it is set.
    for (auto& item : activeItems) {
        item->PlayAnim();
        SoundMgr::Instance()->PlayShortSound("Assets/Sounds/short/guideImageAppear.mp3");
        // Between cards only the short interval passes, so their openings may overlap; after the
        // last one its whole opening is awaited.
        co_await engine::RealSeconds(item == activeItems.back() ? item->OpeningDuration()
                                                                : useCardItemAnimationInterval);
    }
    for (auto& item : activeItems) item->FinishOpening(curSelected);
    // RefreshSelected reads this flag through CanInput, so it has to be cleared first or the
    // buttons would stay dead.
    opening = false;
    RefreshSelected();
}

// They hang from their upper edge and sway, each a little later. The chosen one is still.
void UISelectCard::OnUpdate() {
    // A full swing takes SwaySeconds and goes 2 degrees to either side. The 0.8 below is an angle
    // in radians, which puts each card about 0.38 seconds behind its neighbour.
    const double turn = engine::Clock::RealTime() / SwaySeconds * 2 * std::numbers::pi;
    for (std::size_t i = 0; i < activeItems.size(); ++i) {
        const bool isChosen = activeItems[i]->Config() == Selected();
        const float angle =
            isChosen ? 0 : SwayDegrees * static_cast<float>(std::sin(turn - 0.8 * static_cast<double>(i)));
        activeItems[i]->GetTransform().SetLocalAngle(angle);
    }
}

// Greys what he can't have, and puts out the buttons that do nothing.
void UISelectCard::RefreshSelected() {
    frame->Say(PlayerCardService::GetCardDescription(Selected(), SelectCardRules::GetReceiver(*param)));
    for (auto& item : activeItems) {
        item->IsCanUse = CanReceive(item->Config());
        item->Refresh(curSelected);
    }
    btnBuy->SetInteractable(CanInput() && CanReceive(Selected()));
    for (auto& button : {btnLeft, btnRight}) button->SetInteractable(CanInput() && candidates.size() > 1);
}

void UISelectCard::Move(int step) {
    const int count = static_cast<int>(candidates.size());
    // The selection wraps at both ends. The count is added because % keeps the sign in C++: with 5
    // cards, a step back from 0 gives (0 - 1 + 5) % 5 = 4.
    SelectCard((curSelected + step + count) % count);
}

void UISelectCard::SelectCard(int index) {
    if (!CanInput()) return;
    // The pages have to be compared before curSelected is overwritten. With 5 places, going from 4
    // to 5 turns the page, and going from 5 to 6 doesn't.
    const bool turnsThePage = index / PageSize() != curSelected / PageSize();
    curSelected = index;
    if (turnsThePage) {
        BindPage();
        // Cards on a turned page skip the opening and go straight to its end.
        for (auto& item : activeItems) item->FinishOpening(curSelected);
    }
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    RefreshSelected();
}

void UISelectCard::OnSelectDoneClick() {
    if (!CanInput()) return;
    // Move doesn't skip cards that he can't have, so one may be selected here. The panel stays
    // open as long as some other card can still be taken.
    if (!CanReceive(Selected())) {
        RefreshSelected();
        if (FirstReceivable() < 0) CloseSelf();
        return;
    }
    // Set before the card is taken, so that a further click or bot step is turned away by
    // CanInput.
    confirmed = true;
    RefreshSelected();
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    // The result must be stored before CloseSelf, because Answer reads it from there.
    awardedCard = SelectCardRules::Take(*param, Selected());
    CloseSelf();
}

void UISelectCard::BotStep(const std::shared_ptr<PlayerData>& bot) {
    if (!CanInput() || bot != SelectCardRules::GetReceiver(*param)) return;
    // Cards that the bot can't have score minus infinity, so they lose to any card with a finite
    // score.
    const int best = BotStrategy::BestIndex(candidates, [&](auto* card) {
        return CanReceive(card) ? BotStrategy::RewardCardScore(bot, card)
                                : -std::numeric_limits<float>::infinity();
    });
    if (best < 0) return CloseSelf();
    // The bot first moves to its best card and returns; a later step finds it selected and presses
    // the button. If the best card is selected from the start, the first step already presses it.
    if (best != curSelected) return SelectCard(best);
    UIBoardButtonFeedback::ClickBot(this, btnBuy.Get(), [this] { OnSelectDoneClick(); });
}

}  // namespace Zantor
