// What the turn is busy with on the square that was reached, and with the money between two moves. The panels
// end the turn when they close.
#include "board_link/MessageProcessor.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/GameStates.h"
#include "game/model/PlayerMovementService.h"
#include "ui/panels/cards/UICardShopParam.h"
#include "ui/panels/property/UIAssetAllocatParam.h"
#include "ui/panels/property/UIPassStartParams.h"

namespace Zantor {
namespace {

using engine::LogInfo;

// A square that the table may hold without a panel to play it never holds the turn.
void OpenSquarePanel(const char* panel) {
    MessageProcessor::Instance()->ResetDice();
    if (UIPanelMgr::Instance()->GetPanleModuleData(panel)) return GameUIMgr::Instance()->ShowPanel(panel);
    engine::LogWarning("there is no panel {0}: the turn goes on", panel);
    // With no panel there is nothing that could close later and end the turn, so it is ended here.
    Control().NextPlayer();
}

void EnterCardShop() {
    LogInfo("{0} 到达道具商店", CurrentPlayer()->LogName());
    auto param = std::make_shared<UICardShopParam>();
    param->enablePriceDiscount = true;
    GameUIMgr::Instance()->ShowPanel("UICardShop", param);
}

// Someone who still has rounds to stay gets no panel and loses the turn: with needStayPrisonRound
// at 2 the animation is shown and the next player follows, with 0 the prison panel opens. The
// count is only read here, not lowered.
void EnterPrison() {
    const auto player = CurrentPlayer();
    if (player->needStayPrisonRound < 1) {
        // The player handles the dice while this panel is open: PickUpDicesState passes the
        // pick-up on to UIPrison instead of the main screen.
        MessageProcessor::Instance()->ResetDice();
        GameUIMgr::Instance()->ShowPanel("UIPrison");
        return;
    }
    // The turn moves on only from this callback; nothing else in this branch leaves the state.
    UIPanelMgr::ShowPrisonAnimPanel(player, true, [] {
        SoundMgr::Instance()->PlayShortSound(ShortSound::EnterPrison);
        Control().NextPlayer();
    });
}

// First step of the reward for passing the start. It raises the player's count, shows the reward,
// and leaves it to the closing of the panel whether an investment is offered next or the move is
// completed.
void GetSalary() {
    const auto player = CurrentPlayer();
    player->passStartMoveStep = 0;
    // Raised before it is read below, so the panel and the investment config both see the number
    // of this reward: on the first pass it is 1, not 0.
    ++player->passStartRewardCount;
    auto param = std::make_shared<UIPassStartParams>();
    param->enableExtraStartReward = player->MovementService().PassStartRewardLandedOnStart();
    param->passStartRewardCount = player->passStartRewardCount;
    // The player is captured rather than looked up again, so the reward is completed for the one
    // who earned it, whoever is current when the panel closes.
    param->onClose = [player] {
        // A count without a config row gets a default-made one, so the row is not asked for when
        // it does not exist and one test below serves both cases.
        const auto invest =
            ConfigMgr::Instance()->HasPassStartInvestConfig(player->passStartRewardCount)
                ? ConfigMgr::Instance()->GetPassStartInvestConfig(player->passStartRewardCount)
                : PassStartInvestConfig();
        // Both values must be above zero. A row with cost 500 and rewardRate 0 offers nothing, so
        // the allocation is skipped and the move completed at once.
        if (invest.cost > 0 && invest.rewardRate > 0)
            Control().ChangeGameState(PlayGameProcedure::PassStartAlloctAsset);
        else
            player->MovementService().CompletePassStartRewardAfterDestination();
    };
    GameUIMgr::Instance()->ShowPanel("UIPassStart", param);
}

// Second step, reached only when GetSalary found an investment to offer. It uses the count that
// was raised there and must not raise it again. Closing this panel makes the completing call that
// GetSalary left out on this path, so each path makes it once.
void AllocateAsset() {
    const auto player = CurrentPlayer();
    auto param = std::make_shared<UIAssetAllocatParam>();
    param->passStartRewardCount = player->passStartRewardCount;
    param->onClose = [player] { player->MovementService().CompletePassStartRewardAfterDestination(); };
    GameUIMgr::Instance()->ShowPanel("UIAssetAllocation", param);
}

}  // namespace

// Ties each procedure of the arrival to a state that has a name, two texts and perhaps an action
// on entering. Where no action is given, the state only marks what the turn is busy with, and
// whoever asked for it has to lead the game on.
void ZantorGameStateMachine::RegisterArrivalStates() {
    using enum PlayGameProcedure;
    const auto mark = [this](PlayGameProcedure key, const char* name, const char* entering,
                             const char* leaving, std::function<void()> enter = nullptr) {
        RegisterState(key, std::make_shared<MarkerState>(name, entering, leaving, std::move(enter)));
    };
    mark(PassStartAlloctAsset, "PassStartAlloctAssetState", "进入经过起点分配资产状态",
         "退出经过起点分配资产状态", AllocateAsset);
    mark(PassStartGetSalary, "PassStartGetSalary", "", "", GetSalary);
    mark(WaitBuy, "WaitBuyState", "进入等待购买状态", "退出等待购买状态");
    mark(WaitUpgrade, "WaitUpgradeState", "进入等待升级状态", "退出等待升级状态");
    mark(PayTheToll, "PayTheTollState", "", "");
    mark(EnterHotel, "EnterHotelState", "进入Hotel状态", "退出Hotel状态", [] { OpenSquarePanel("UIHotel"); });
    mark(HotelDiceResult, "HotelDiceResultState", "进入Hotel骰子结果状态", "退出Hotel骰子结果状态");
    mark(HotelPayTheToll, "HotelPayTheTollState", "进入Hotel付费状态", "退出Hotel付费状态");
    mark(EnterShoppingPlaza, "EnterShoppingPlazaState", "进入购物广场状态", "退出购物广场状态",
         [] { OpenSquarePanel("UIShoppingPlaza"); });
    mark(ShoppingPlazaDiceResult, "ShoppingPlazaDiceResultState", "进入购物广场骰子结果状态",
         "退出购物广场骰子结果状态");
    mark(ShoppingPlazaPayTheToll, "ShoppingPlazaPayTheTollState", "进入购物广场付费状态",
         "退出购物广场付费状态");
    mark(ZhaDanActive, "ZhaDanActiveState", "进入定时炸弹触发状态", "退出定时炸弹触发状态");
    // The entering text is empty because the action logs the arrival itself, with the player's
    // name, which a fixed text could not hold.
    mark(EnterReturnStation, "EnterReturnStationState", "", "退出返程车站状态", [] {
        LogInfo("{0} 到达返程车站", CurrentPlayer()->LogName());
        OpenSquarePanel("UIReturnStation");
    });
    mark(ReturnStationDiceResult, "ReturnStationDiceResultState", "进入返程车站骰子结果状态",
         "退出返程车站骰子结果状态");
    mark(EnterPropFactory, "EnterPropFactoryState", " 到达道具工厂", "退出道具工厂状态",
         [] { OpenSquarePanel("UIPropFactory"); });
    mark(PropFactoryDiceResult, "PropFactoryDiceResultState", "进入道具工厂骰子结果状态",
         "退出道具工厂骰子结果状态");
    mark(InvestSettlement, "InvestSettlementState", "进入利息结算状态", "退出利息结算状态");
    // Within this function the enumerator hides the free function of the same name, so the
    // function has to be reached through its namespace. EnterPrison below needs no such prefix, as
    // its enumerator is called EnterPrisonPlot.
    mark(PlayGameProcedure::EnterCardShop, "EnterCardShop", "", "", Zantor::EnterCardShop);
    mark(EnterEventPlot, "EnterEventPlot", "", "", [] { UIPanelMgr::ShowEventGeneratePanel(); });
    mark(EnterLuckyWheel, "EnterLuckyWheel", "进入幸运转盘", "", [] {
        MessageProcessor::Instance()->ResetDice();
        GameUIMgr::Instance()->ShowPanel("UILuckyWheel");
    });
    mark(EnterPrisonPlot, "EnterPrisonPlot", "进入监狱", "", EnterPrison);
    // The bank asks nothing of the player. Without this call the turn would stay on the square,
    // since no panel is opened that could end it.
    mark(EnterBank, "EnterBank", "", "", [] { Control().NextPlayer(); });
}

}  // namespace Zantor
