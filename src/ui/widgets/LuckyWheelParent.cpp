/*
 * Fills a strip of cells from a list, lets a die roll and runs a light over the cells until it is
 * told where to stop. Each Init method goes through Fill, which also brings the question die back.
 * PiecePickUpAnim then hides that die, starts the rolling and the endless light, and PieceStop
 * ends both with the face and the cell its caller names. The views of the die are made on first
 * need, and everything still works on the cells when they can't be made.
 */
#include "ui/widgets/LuckyWheelParent.h"

#include <algorithm>

#include "dice_view/views/LuckyWheelDice3DView.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/scene/SceneObject.h"
#include "ui/widgets/LuckyWheelItem.h"

namespace Zantor {

ZANTOR_CLASS(LuckyWheelParent, "LuckyWheelParent");

namespace {

constexpr double HighlightSeconds = 0.05;

}  // namespace

// Show is a pointer to the cell's method that takes one entry. The shorter of list and strip sets
// the end: 6 entries on 8 cells change the first 6.
template <class Entry, class Show>
void LuckyWheelParent::Fill(const std::vector<Entry>& entries, Show show) {
    SetDiceState(true);
    for (std::size_t i = 0; i < std::min(entries.size(), luckyWheelItems.size()); ++i)
        if (luckyWheelItems[i]) (luckyWheelItems[i].Get()->*show)(entries[i]);
}

void LuckyWheelParent::InitLeft_Prison(const std::vector<const PrisonData*>& penalties) {
    Fill(penalties, &LuckyWheelItem::InitPrisonItem);
}
void LuckyWheelParent::InitLeft_LuckyWheel(const std::vector<const LuckyWheelData*>& prizes) {
    Fill(prizes, &LuckyWheelItem::InitLuckyItem);
}
void LuckyWheelParent::InitRight(const std::vector<int>& coefficients) {
    // Must come before Fill: the question die takes this value once, when its view is made.
    blackDice = true;
    Fill(coefficients, &LuckyWheelItem::InitCoefficient);
}
void LuckyWheelParent::InitPrice(const std::vector<int>& prices) {
    Fill(prices, &LuckyWheelItem::InitPrice);
}
void LuckyWheelParent::InitPropLevels(const std::vector<int>& cardLevels) {
    Fill(cardLevels, &LuckyWheelItem::InitLevel);
}

void LuckyWheelParent::SetDiceState(bool showQuestion) {
    EnsureDiceViews();
    if (question) question->SetActive(showQuestion);
    if (showQuestion && dice3DView) dice3DView->ShowQuestion();
}

// A set dice3DView marks the work as done. Without a place or a prefab it stays null, which the
// callers check, and the error is logged only the first time.
void LuckyWheelParent::EnsureDiceViews() {
    if (dice3DView) return;
    if (!question || dicePrefab.empty()) {
        if (!std::exchange(reportedMissingDice, true))
            engine::LogError("[WheelDice] {0} has no die, or no place for it.", Object().Name());
        return;
    }
    dice3DView = &Object().GetOrAdd<LuckyWheelDice3DView>();
    dice3DView->Initialize(dicePrefab, question);
    Object().GetOrAdd<MainUIQuestionDice3DView>().InitializeSingle(questionDiceAssets, question, blackDice);
}

void LuckyWheelParent::PiecePickUpAnim() {
    if (!Object().IsActiveInHierarchy()) return;
    SetDiceState(false);
    if (dice3DView) dice3DView->StartRolling();
    // Ends a light that still runs, or two routines would dim each other's cells.
    StopMoveAnim();
    moveCoroutine = StartRoutine(MoveHighlight());
}

// Each step leads to another cell.
engine::Routine LuckyWheelParent::MoveHighlight() {
    const int count = static_cast<int>(luckyWheelItems.size());
    if (count == 0) co_return;
    for (int index = 0;;) {
        Highlight(index);
        co_await engine::Seconds(HighlightSeconds);
        // From cell 6 of 8, a step of 5 leads to 11 % 8 = 3. A single cell has no other to go to,
        // so it stays lit.
        if (count > 1) index = (index + engine::Random::Range(1, count)) % count;
    }
}

void LuckyWheelParent::Highlight(int index) {
    highlightedIndex = index;
    for (int i = 0; i < static_cast<int>(luckyWheelItems.size()); ++i)
        if (luckyWheelItems[i]) luckyWheelItems[i]->SetSelected(i == index);
}

void LuckyWheelParent::PieceStop(int dice, int stopIndex) {
    SetDiceState(false);
    if (dice3DView) dice3DView->StopAt(dice, DiceStopDisplayDuration);
    // The light must end before the last cell is lit, or its next step would move on from there.
    StopMoveAnim();
    Highlight(stopIndex);
}

void LuckyWheelParent::Bind(engine::Binder& bind) {
    bind("question", question);
    bind("luckyWheelItems", luckyWheelItems);
    bind("dicePrefab", dicePrefab);
    bind("questionDiceAssets", questionDiceAssets);
    bind("blackDice", blackDice);
    bind("DiceStopDisplayDuration", DiceStopDisplayDuration);
}

}  // namespace Zantor
