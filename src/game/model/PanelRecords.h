// Small records that the model hands to panels. They are not saved.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"

namespace Zantor {

struct PlayerDataKeyValuePair {
    int key = 0;
    std::shared_ptr<PlayerData> value;
};

struct BaoHuZhaoData : PanelParam {
    std::string icon;
    Action OnClose;

    void Complete() override { Run(OnClose); }
};

struct CommonMessageData : ClosingParam {
    std::string tips1, tips2;
    Action onShow;
};

struct DiceResultData : ClosingParam {
    bool isGood = false;
    int dice1 = 0, dice2 = 0;
    std::string tips1, tips2;
};

// What a player pays to whom for which squares. Steps can be hung in before the panel shows and after the
// payment: they run in the order of adding, and each decides when the next one runs by calling its
// continuation.
struct PassExpenseData : PanelParam {
    using Step = std::function<void(Action next)>;
    using AmountStep = std::function<void(int amount, Action next)>;

    bool IsTouZi = false;
    std::vector<int> Count;  // owed for each of PlotDatas
    int RoleChargeAmountBeforePassive = 0;
    std::shared_ptr<PlayerData> GiveRole, GetRole;  // the payer, and the owner who is paid
    Action OnClose, OnShow;
    Step OnBeforeShowAndContinue;
    Action OnPaySuccess;
    std::function<void(int amount)> OnPaySuccessWithAmount;
    AmountStep OnPaySuccessWithAmountAndContinue;
    std::vector<std::shared_ptr<PlotData>> PlotDatas;

    void AddBeforeShowContinuation(Step step);
    void InvokeBeforeShowContinuation(Action next);
    void AddPaySuccessWithAmountContinuation(AmountStep step);
    void InvokePaySuccessWithAmountContinuation(int amount, Action next);
    void InvokePaySuccessWithAmount(int amount);
    bool HasPaySuccessWithAmountContinuation() const { return OnPaySuccessWithAmountAndContinue != nullptr; }

    void Complete() override { Run(OnClose); }
};

// Who receives how much rent for which squares of the special street.
struct SpecialExpenseReceiver {
    std::shared_ptr<PlayerData> GetRole;
    int Count = 0;
    std::vector<std::shared_ptr<PlotData>> Plots;
};

struct SpecialPlotExpenseEntry {
    std::shared_ptr<PlotData> Plot;
    std::shared_ptr<PlayerData> Owner;
    int Amount = 0;
    std::string NoChargeReason;
    bool OwnerUnableToCollectRent = false;

    bool NeedCharge() const { return Amount > 0; }
};

// One line of a reward list.
struct RewardData {
    int rewardId = 0;  // a card, or 0 for money
    int count = 0;
    std::shared_ptr<PlayerData> player;
    std::string cashTips;
    bool cardFull = false;  // the hand was full, the card was not added
    bool isLose = false;
    bool passStartInvest = false;

    // Asked before a card is added.
    static bool IsCardFullBeforeAdd(const std::shared_ptr<PlayerData>& player, int pendingAddCount);

    // Each gives it to the player, and the line that says so. There may be no room for a card.
    static RewardData GiveCash(const std::shared_ptr<PlayerData>& player, int count);
    static RewardData GiveCard(const std::shared_ptr<PlayerData>& player, int cardId);
};

struct CashBalanceChange {
    std::shared_ptr<PlayerData> player;
    int fromCash = 0, toCash = 0;
};

struct SelectObjectData : PanelParam {
    bool selectPlot = false;
    int plotPos = 0;
    std::vector<int> playerIndexs;
    std::function<void(int seat)> onSelectPlayer;
    std::function<void(int plot)> onSelectPlot;

    void Complete() override {
        if (selectPlot)
            Run(onSelectPlot, plotPos);
        else if (!playerIndexs.empty())
            Run(onSelectPlayer, playerIndexs.front());
    }
};

}  // namespace Zantor
