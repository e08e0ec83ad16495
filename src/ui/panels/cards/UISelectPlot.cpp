// Which square? The opener lights the squares on the board: he hears of every move. While a person chooses
// where to go, he may move his piece already.
#include "board_link/MessageProcessor.h"
#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "bots/BotTurnRunner.h"
#include "engine/animation/Tween.h"
#include "engine/core/Format.h"
#include "engine/core/Lists.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotData.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/SelectPlotRules.h"
#include "ui/widgets/ChoiceFrame.h"
#include "ui/widgets/SelectPlotItem.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

// Show sorts the squares, fills the row and makes the first selection. Move and BotStep change it
// through Select, which keeps the title, the cells, the scroll position and the opener in step.
// OnConfirmBtnClick reports the index to the opener and then closes; Hide takes back the language
// listener, the destination selection and the lights. Indexes are those of param->plots after
// sorting, and cell i always shows square i.
class UISelectPlot : public PanelAbout<UISelectPlotParam> {
public:
    void OnLeftBtnClick() { Move(false); }
    void OnRightBtnClick() { Move(true); }
    void OnConfirmBtnClick();
    void OnBack() override {}  // a question is answered with its buttons
    void BotStep(const std::shared_ptr<PlayerData>& bot) override;

    void Bind(engine::Binder& bind) override {
        bind("frame", frame);
        bind("previous", leftBtn);
        bind("choose", confirmBtn);
        bind("next", rightBtn);
        bind("scrollRect", scrollRect);
        bind("plotItem", plotItem);
        bind("selectPlotItemStartDelay", selectPlotItemStartDelay);
        bind("selectPlotItemAnimationInterval", selectPlotItemAnimationInterval);
        bind.Method("OnLeftBtnClick", [this] { OnLeftBtnClick(); });
        bind.Method("OnConfirmBtnClick", [this] { OnConfirmBtnClick(); });
        bind.Method("OnRightBtnClick", [this] { OnRightBtnClick(); });
    }

protected:
    void Show() override;
    void Hide() override;
    // Only the close is told here; the index has gone to conformSelected in OnConfirmBtnClick.
    void Answer(UISelectPlotParam& last) override {
        if (last.onClose) last.onClose();
    }

private:
    // Without a canConfirm function the answer is allowed. isConfirming stops a second click or a
    // bot's step from answering the same question twice.
    bool CanConfirm() const { return !isConfirming && (!param->canConfirm || param->canConfirm()); }
    void InitPlots();
    void Move(bool forward);
    void Select(int index, double seconds = 0.25);
    void RefreshTitle();
    void ScrollToSelectedCard(double seconds);
    engine::Routine PlaySelectPlotItemAnimations();
    void ReleaseSelectionLights();

    engine::Ref<ChoiceFrame> frame;
    engine::Ref<engine::Button> leftBtn, confirmBtn, rightBtn;
    engine::Ref<engine::ScrollView> scrollRect;
    engine::Ref<SelectPlotItem> plotItem;  // the first one; the others are its copies
    std::vector<engine::Ref<SelectPlotItem>> plotItems;
    float selectPlotItemStartDelay = 0.2f, selectPlotItemAnimationInterval = 0.15f;  // seconds

    int selectedIndex = 0;
    bool isConfirming = false, selectionLightsReleased = false;
    int destinationSelectionVersion = 0;
    int languageListener = 0;
};
ZANTOR_CLASS(UISelectPlot, "UISelectPlot");

void UISelectPlot::Show() {
    // Both flags start anew with each showing: left true, one would block the confirm button and
    // the other would keep the lights from being released.
    isConfirming = selectionLightsReleased = false;
    // 0 means that no destination selection is open; the confirm and Hide test for it. On a bot's
    // turn none is begun.
    destinationSelectionVersion = param->isMovementDestination && !BotTurnRunner::IsBotTurn()
                                      ? MessageProcessor::Instance()->BeginDestinationSelection()
                                      : 0;
    languageListener = Localization::AddLanguageChanged([this] { RefreshTitle(); });
    LedSequenceRunner::PauseCurrentPlayerPositionBreathForSelection();
    // This runs before the squares are sorted, so an index that the opener works out here may mean
    // another square afterwards.
    if (param->onShow) param->onShow();
    if (param->currentPlotId >= 0 && !param->isQianFangUp)
        UISelectPlotParam::SortPlotsByPhysicalDirection(param->plots, param->currentPlotId,
                                                        param->sortClockwise);
    // RefreshTitle reads a square without testing for one, and Move divides by their number, so an
    // empty list must not get past this line.
    if (param->plots.empty()) return CloseSelf();
    frame->Ask(GameControlMgr::Instance()->CurPlayerData(), "");
    // The cells have to exist before the animation and Select use them.
    InitPlots();
    StartRoutine(PlaySelectPlotItemAnimations());
    // Zero seconds puts the row in its place at once instead of letting it glide there.
    Select(SelectPlotRules::CheckCanSelect(*param, 0, true), 0);
}

void UISelectPlot::Hide() {
    Localization::RemoveLanguageChanged(languageListener);
    // The version is cleared before the call, so the same selection is not closed twice.
    if (const int version = std::exchange(destinationSelectionVersion, 0))
        MessageProcessor::Instance()->CloseDestinationSelection(version);
    // After a confirm this does nothing, as the lights are already released; it matters when the
    // panel goes away without an answer.
    ReleaseSelectionLights();
    LedSequenceRunner::RefreshAmbientPositionLights();
}

void UISelectPlot::InitPlots() {
    // The bound cell is both the first of the row and the pattern for the others. The row only
    // grows: after a question with six squares, one with four keeps six cells and turns two off.
    if (plotItems.empty()) plotItems = {plotItem};
    while (plotItems.size() < param->plots.size())
        plotItems.emplace_back(
            Object().GetScene().Clone(plotItem->Object(), plotItem->Object().Parent()).Get<SelectPlotItem>());
    for (std::size_t i = 0; i < plotItems.size(); ++i) {
        SelectPlotItem& item = *plotItems[i];
        item.Object().SetActive(i < param->plots.size());
        if (i >= param->plots.size()) continue;
        const int id = param->plots[i]->id;
        item.Init(static_cast<int>(i), param->plots[i], param->isQianFangUp, param->isQianFangDown,
                  engine::Contains(param->passiveWaPlotIds, id));
        // A square without an entry gets 0 explicitly, because its cell may still carry the offset
        // of an earlier question.
        const auto offset = param->passiveWaOffsets.find(id);
        item.SetPassiveWaOffset(offset == param->passiveWaOffsets.end() ? 0 : offset->second);
    }
}

void UISelectPlot::Move(bool forward) {
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    const int count = static_cast<int>(param->plots.size());
    // Adding count - 1 is a step back that never goes below 0: with five squares, index 0 goes to
    // 4, and a step forward from 4 returns to 0.
    const int next = (selectedIndex + (forward ? 1 : count - 1)) % count;
    Select(SelectPlotRules::CheckCanSelect(*param, next, forward));
}

void UISelectPlot::Select(int index, double seconds) {
    // The index is set first because the title and the scrolling read it from the member. The
    // opener is told last, and also hears of the first selection that Show makes.
    selectedIndex = index;
    RefreshTitle();
    for (std::size_t i = 0; i < param->plots.size(); ++i) plotItems[i]->Refresh(selectedIndex);
    ScrollToSelectedCard(seconds);
    if (param->switchSelected) param->switchSelected(selectedIndex);
}

// The frog's title comes before everything else, then the card's own tip. A square gives its name
// only when there is no card; a card without a tip, or a square without a config, gets the general
// text. A change of language calls this again, so the texts are fetched afresh each time.
void UISelectPlot::RefreshTitle() {
    const CardItem* card = param->cardItem;
    const PlotItem* square = param->plots[static_cast<std::size_t>(selectedIndex)]->Config();
    frame->Say(!param->passiveWaOffsets.empty() ? Localization::GetText("UISelectPlot.frogPassiveTitle")
               : card && !card->LocalizedTips().empty() ? card->LocalizedTips()
               : !card && square                        ? square->LocalizedName()
                                                        : Localization::GetText("UISelectPlot.extra01"));
}

// Into the middle, as far as the row reaches.
void UISelectPlot::ScrollToSelectedCard(double seconds) {
    engine::SceneObject& row = *scrollRect->Content();
    // Cells may just have been cloned or turned on, and the positions and widths read below would
    // be old without a rebuild.
    engine::Layout::RebuildNow(row);
    // A drag that is still running on would pull the row away from its new place.
    scrollRect->StopMovement();
    const engine::Transform& content = row.GetTransform();
    const float view = scrollRect->Viewport()->GetTransform().Size().x, hidden = content.Size().x - view;
    // The cell's position counts from the pivot; adding the pivot's share of the width makes it
    // count from the left edge. In a row 1000 wide with its pivot at 0.5, a cell at -200 has its
    // middle at 300.
    const float middle =
        plotItems[static_cast<std::size_t>(selectedIndex)]->GetTransform().LocalPosition().x +
        content.Size().x * content.Pivot().x;
    // The scroll position is a share of the hidden width. With a row of 1000 and a view of 400,
    // 600 are hidden: a middle of 500 gives (500 - 200) / 600 = 0.5, and one of 100 falls below 0
    // and is held at the left end. A row that fits stays at 0, which also avoids a division by
    // zero.
    const float position = hidden > 0 ? std::clamp((middle - view / 2) / hidden, 0.0f, 1.0f) : 0;
    // An earlier glide would go on setting its own position, so it ends even when the row is to
    // jump.
    engine::Tween::KillOn(*this);
    if (seconds <= 0) return scrollRect->SetHorizontalPosition(position);
    using View = engine::ScrollView;
    // Unscaled time keeps the glide independent of the game's time scale. The target set here is
    // what KillOn looks for at the next selection.
    engine::Tween::Of<&View::HorizontalPosition, &View::SetHorizontalPosition>(*scrollRect, position, seconds)
        .SetEase(engine::Ease::OutCubic)
        .SetUnscaled()
        .SetTarget(*this);
}

engine::Routine UISelectPlot::PlaySelectPlotItemAnimations() {
    co_await engine::RealSeconds(selectPlotItemStartDelay);
    for (std::size_t i = 0; i < param->plots.size(); ++i) {
        // The gap comes before each cell but the first: with the default times the third one
        // starts after 0.2 + 2 * 0.15 = 0.5 seconds.
        if (i > 0) co_await engine::RealSeconds(selectPlotItemAnimationInterval);
        plotItems[i]->PlayAnim();
        SoundMgr::Instance()->PlayShortSound("Assets/Sounds/short/enterRoundTips.wav");
    }
    // The cells started at different times, so all are waited for before any is stopped; otherwise
    // the last ones would be cut short.
    co_await engine::Until([this] {
        return std::ranges::none_of(plotItems, [](auto& item) { return item->IsAnimationPlaying(); });
    });
    for (auto& item : plotItems) item->StopAnim();
}

// He is told while the panel is still open.
void UISelectPlot::OnConfirmBtnClick() {
    if (!CanConfirm()) return;
    // Set before the calls below, so that nothing they set off can confirm again.
    isConfirming = true;
    // The message processor gets the id of the square, while the opener gets its index. The
    // version is kept, so Hide still closes this selection.
    if (destinationSelectionVersion != 0)
        MessageProcessor::Instance()->ConfirmDestinationSelection(
            destinationSelectionVersion, param->plots[static_cast<std::size_t>(selectedIndex)]->id);
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    ReleaseSelectionLights();
    const auto close = WhileShown([this] { CloseSelf(); });  // his next question may stand here by then
    if (param->conformSelected) param->conformSelected(selectedIndex);
    close();
}

// Whatever the opener lights after the choice is his.
void UISelectPlot::ReleaseSelectionLights() {
    // Only the first call acts. A confirm makes it before conformSelected runs, and so the later
    // one from Hide can't put out what the opener has lit.
    if (std::exchange(selectionLightsReleased, true)) return;
    // The row may have more cells than this question has squares; only those in use are closed.
    for (std::size_t i = 0; i < std::min(plotItems.size(), param->plots.size()); ++i) plotItems[i]->OnClose();
    LedSequenceRunner::StopSelectPlotCandidateBlink(false);
    LedSequenceRunner::ResumeCurrentPlayerPositionBreathAfterSelection();
}

// A step either selects or confirms. If the best square isn't selected yet, it is selected and the
// step ends; a later step finds it selected and clicks the button. The scores are worked out anew
// each time.
void UISelectPlot::BotStep(const std::shared_ptr<PlayerData>& bot) {
    if (!CanConfirm()) return;
    std::vector<float> scores;
    // A square that can't be chosen keeps its place in the list, so that scores and squares share
    // their indexes, but ranks below any finite score.
    for (int i = 0; i < static_cast<int>(param->plots.size()); ++i)
        scores.push_back(SelectPlotRules::IsCanSelect(*param, i)
                             ? BotStrategy::PlotScore(bot, param->plots[static_cast<std::size_t>(i)], *param)
                             : -std::numeric_limits<float>::infinity());
    const int best = BotStrategy::BestIndex(scores, std::identity());
    if (best >= 0 && best != selectedIndex) return Select(best);
    BotLog::Write(bot, engine::Format("选地块：{0}，{1:0.#}分",
                                      param->plots[static_cast<std::size_t>(selectedIndex)]->id,
                                      scores[static_cast<std::size_t>(selectedIndex)]));
    UIBoardButtonFeedback::ClickBot(this, confirmBtn.Get(), [this] { OnConfirmBtnClick(); });
}

}  // namespace Zantor
