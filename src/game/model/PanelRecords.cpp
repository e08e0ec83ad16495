/*
 * Chains the steps that surround a payment and builds the lines of a reward list. Each Add method
 * folds a new step into the one stored function, and the matching Invoke method runs the whole
 * chain and ends with the caller's next. GiveCash and GiveCard change the player through his
 * finance service and return the record that describes the change.
 */
#include "game/model/PanelRecords.h"

#include "foundation/config/ConfigMgr.h"
#include "game/model/PlayerFinanceService.h"

namespace Zantor {

void PassExpenseData::AddBeforeShowContinuation(Step step) {
    if (!step) return;
    if (!OnBeforeShowAndContinue) {
        OnBeforeShowAndContinue = std::move(step);
        return;
    }
    // Wraps the old chain and the new step into one function. After adding A, B and C, a call runs
    // A, whose continuation runs B, whose continuation runs C, which receives next. A step that
    // does not call its continuation therefore holds back all later ones and next.
    OnBeforeShowAndContinue = [earlier = std::move(OnBeforeShowAndContinue), step = std::move(step)](
                                  Action next) { earlier([step, next] { step(next); }); };
}

void PassExpenseData::InvokeBeforeShowContinuation(Action next) {
    if (OnBeforeShowAndContinue)
        OnBeforeShowAndContinue(std::move(next));
    else if (next)
        next();
}

void PassExpenseData::AddPaySuccessWithAmountContinuation(AmountStep step) {
    if (!step) return;
    if (!OnPaySuccessWithAmountAndContinue) {
        OnPaySuccessWithAmountAndContinue = std::move(step);
        return;
    }
    OnPaySuccessWithAmountAndContinue = [earlier = std::move(OnPaySuccessWithAmountAndContinue),
                                         step = std::move(step)](int amount, Action next) {
        // Every step in the chain gets the same amount; a step cannot pass a changed one on.
        earlier(amount, [step, amount, next] { step(amount, next); });
    };
}

void PassExpenseData::InvokePaySuccessWithAmountContinuation(int amount, Action next) {
    if (OnPaySuccessWithAmountAndContinue)
        OnPaySuccessWithAmountAndContinue(amount, std::move(next));
    else if (next)
        next();
}

void PassExpenseData::InvokePaySuccessWithAmount(int amount) {
    if (OnPaySuccessWithAmount) OnPaySuccessWithAmount(amount);
}

// pendingAddCount stands for cards promised but not yet in the hand: with a limit of 5, 4 held and
// 1 pending already count as full. A null player gives false.
bool RewardData::IsCardFullBeforeAdd(const std::shared_ptr<PlayerData>& player, int pendingAddCount) {
    return player && pendingAddCount + player->FinanceService().GetNormalCardCount() >=
                         ConfigMgr::Instance()->GetMisconfigIntValue("maxCardCount");
}

RewardData RewardData::GiveCash(const std::shared_ptr<PlayerData>& player, int count) {
    player->FinanceService().AddCash(count);
    RewardData line;
    line.count = count;
    line.player = player;
    return line;
}

RewardData RewardData::GiveCard(const std::shared_ptr<PlayerData>& player, int cardId) {
    RewardData line;
    line.rewardId = cardId;
    line.count = 1;
    line.player = player;
    // Has to be read before the card is added. With a limit of 5 and 4 held, the card fits, but a
    // check afterwards would find 5 and report it as refused.
    line.cardFull = IsCardFullBeforeAdd(player, 0);
    player->FinanceService().UpdateCard(cardId, 1, false);  // a full hand refuses it, and the log says so
    return line;
}

}  // namespace Zantor
