#include "samples/PanelSamples.h"

#include <charconv>
#include <functional>

#include "devices/UIDisconnectBLEParam.h"
#include "engine/assets/Catalogue.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerServiceManager.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/SpecialPlotExtraRewardUtil.h"
#include "ui/panels/cards/ChangeWuGuiData.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"
#include "ui/panels/cards/UIBaoFengParam.h"
#include "ui/panels/cards/UIBaoZangParam.h"
#include "ui/panels/cards/UIBaoZhaParam.h"
#include "ui/panels/cards/UIBombAnimParam.h"
#include "ui/panels/cards/UIBombUseAnimParam.h"
#include "ui/panels/cards/UIBuyCardParam.h"
#include "ui/panels/cards/UICardShopParam.h"
#include "ui/panels/cards/UICardSpinePresentation.h"
#include "ui/panels/cards/UICollectCardParam.h"
#include "ui/panels/cards/UICompassParam.h"
#include "ui/panels/cards/UIDanDanYaExplodeParam.h"
#include "ui/panels/cards/UIDanGongParam.h"
#include "ui/panels/cards/UIDaoDanAnimParam.h"
#include "ui/panels/cards/UIDogParam.h"
#include "ui/panels/cards/UIExchangeCardParam.h"
#include "ui/panels/cards/UIFateCoinParam.h"
#include "ui/panels/cards/UIGiveCardParam.h"
#include "ui/panels/cards/UILongJuanFengParam.h"
#include "ui/panels/cards/UIMagicParam.h"
#include "ui/panels/cards/UIQiangMaiAnimParam.h"
#include "ui/panels/cards/UISelectCardParam.h"
#include "ui/panels/cards/UISelectPlotParam.h"
#include "ui/panels/cards/UISelectPlotTransmitParam.h"
#include "ui/panels/cards/UISelectRoleParam.h"
#include "ui/panels/cards/UITouZhiZhaDanParam.h"
#include "ui/panels/cards/UIUseCardAnimParam.h"
#include "ui/panels/cards/UIUseCardAnimParam2.h"
#include "ui/panels/cards/UIYunShiAnimParam.h"
#include "ui/panels/cards/UseCardParam.h"
#include "ui/panels/events/EventEffect.h"
#include "ui/panels/events/UIEventGenerateParam.h"
#include "ui/panels/events/UIPlayAgainParam.h"
#include "ui/panels/events/UIPrisonAnimParam.h"
#include "ui/panels/events/UIWinParam.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/property/PlotDownParam.h"
#include "ui/panels/property/UIAllTipsParam.h"
#include "ui/panels/property/UIAssetAllocatParam.h"
#include "ui/panels/property/UIBuyPlotParam.h"
#include "ui/panels/property/UICashChangeParam.h"
#include "ui/panels/property/UICollectMoneyParam.h"
#include "ui/panels/property/UIEnterRoundTipsParam.h"
#include "ui/panels/property/UIGiveMoneyParam.h"
#include "ui/panels/property/UIGoBrokeParam.h"
#include "ui/panels/property/UIMsgParam.h"
#include "ui/panels/property/UIPassStartParams.h"
#include "ui/panels/property/UIPlotAnimParam.h"
#include "ui/panels/property/UIPlotChangeParam.h"
#include "ui/panels/property/UIQiangMaiPlotParam.h"
#include "ui/panels/property/UIReardParam.h"
#include "ui/panels/property/UISpecialExpenseParam.h"
#include "ui/panels/property/UITipsParam.h"
#include "ui/panels/property/UUIPriceUpParam.h"
#include "ui/panels/setup/UIBindPieceParam.h"
#include "ui/panels/setup/UIDiceChargeTipsParam.h"
#include "ui/panels/setup/UIGameLauncher.h"
#include "ui/panels/setup/UIGuideParam.h"
#include "ui/panels/setup/UIGuideSwitchParam.h"
#include "ui/panels/setup/UILoadingParams.h"
#include "ui/panels/setup/UIPassiveActiveParam.h"
#include "ui/panels/setup/UIPieceChargeTipsParam.h"
#include "ui/panels/setup/UIPlayVideoParam.h"
#include "ui/panels/setup/UIRoleJoinParam.h"
#include "ui/panels/setup/UIRoleSkillParam.h"
#include "ui/panels/setup/UISelectDiceCountParam.h"
#include "ui/panels/setup/UISelectGameParam.h"
#include "ui/panels/setup/UISwipeCardTipsParam.h"

namespace Zantor {
namespace {

using Maker = std::function<std::shared_ptr<PanelParam>(const PanelSample&)>;

// A parameter of this class, filled.
template <class Param>
Maker Make(void (*fill)(Param&, const PanelSample&) = nullptr) {
    return [fill](const PanelSample& sample) {
        auto param = std::make_shared<Param>();
        if (fill) fill(*param, sample);
        return param;
    };
}

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}

std::vector<std::shared_ptr<PlotData>> Street(const PanelSample& sample) {
    auto street = Control().PlotMgr().GetCityStreetPlots(sample.plot);
    return street.empty() ? std::vector{sample.Plot()} : street;
}

std::vector<const CardItem*> Cards(int count) {
    std::vector<const CardItem*> cards;
    for (auto& card : ConfigMgr::Instance()->mCardList->Cards)
        if (static_cast<int>(cards.size()) < count) cards.push_back(&card);
    return cards;
}

std::shared_ptr<PanelParam> InState(PlayGameProcedure state) {
    Control().ChangeGameState(state);
    return nullptr;
}
engine::Routine ThrowSoon(int white, int black) {
    co_await engine::Seconds(1);
    Control().MainProcedureDiceResult(white, black);
}
engine::Routine ThrowForPenalty() {
    co_await engine::Seconds(1);
    Control().ChangeGameState(PlayGameProcedure::PickUpDices);
    co_await engine::Seconds(1);
    Control().MainProcedureDiceResult(5, 4);
}
// What the start asks and shows when there is something to update.
engine::Routine UpdateAtStart(bool asks, std::string message) {
    const auto panel = [] { return GameUIMgr::Instance()->GetPanel<UIGameLauncher>(); };
    co_await engine::Until([panel] { return panel() && panel()->IsActiveAndEnabled(); });
    if (asks)
        panel()->ShowReleaseDecision(
            ConfigMgr::GetText("UIGameLauncher.extra01"), message, ConfigMgr::GetText("UIGameLauncher.upBtn"),
            [] {}, ConfigMgr::GetText("UIGameLauncher.nextUpBtn"), [] {});
    else
        panel()->ShowFirmwareUpgradeProgress(0.62f, message);
}
engine::Routine DownloadAtStart(std::string progress) {
    const auto panel = [] { return GameUIMgr::Instance()->GetPanel<UIGameLauncher>(); };
    co_await engine::Until([panel] { return panel() && panel()->IsActiveAndEnabled(); });
    panel()->ShowReleaseDecision("App update", "1.0.0 → 1.0.1", "", nullptr, "", nullptr);
    panel()->UpdateAppProgress(0.32f, progress);
}
engine::Routine FailAtStart(std::string reason) {
    const auto panel = [] { return GameUIMgr::Instance()->GetPanel<UIGameLauncher>(); };
    co_await engine::Until([panel] { return panel() && panel()->IsActiveAndEnabled(); });
    panel()->ShowReleaseDecision("Cannot start", reason, "Exit", [] {}, "", nullptr);
}
engine::Routine SayError(std::string message, bool exit) {
    const auto isOpen = [] { return GameUIMgr::Instance()->IsActive("UIErrorTips"); };
    co_await engine::Until(isOpen);
    UIPanelMgr::ShowErrorTips(message, false, exit);
}
// After a second power flows: into a piece, or into the first die when the other one is full.
engine::Routine ChargeSoon(std::vector<BatteryLevelChanged> reports) {
    for (auto& report : reports) {
        co_await engine::Seconds(1);
        GameEventMgr::BroadcastNow(report);
    }
}
BatteryLevelChanged Power(int type, int param, int power) {
    BatteryLevelChanged report;
    std::tie(report.type, report.param, report.power) = std::tuple(type, param, power);
    return report;
}
// One piece after the other arrives; the last player is a bot.
engine::Routine ArriveAtStart() {
    const auto players = Control().PlayerMgr().PlayerDatas();
    players.back()->isBot = true;
    for (auto& player : players) {
        if (player->isBot) continue;
        co_await engine::Seconds(0.9);
        if (!GameUIMgr::Instance()->IsActive("UIPlaceStart")) co_return;
        ++Control().PlacedStartCount;
        PiecePlacedStartEvent placed;
        placed.roleId = player->roleId;
        GameEventMgr::BroadcastNow(placed);
    }
}
engine::Routine WinSoon(PanelSample sample) {
    co_await engine::Seconds(2);
    sample.Player()->FinanceService().UpdateCard(sample.card, 1, true);
    UIPanelMgr::ShowAddCardAnimPanel(sample.Card(), nullptr);
}
engine::Routine PassBadLuckSoon(PanelSample sample) {
    co_await engine::Seconds(2);
    std::swap(sample.Player()->misfortuneRemainRound, sample.Other()->misfortuneRemainRound);
    if (auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>())
        screen->TryPlayMisfortuneTransfer(sample.Player(), sample.Other(), nullptr);
}
std::shared_ptr<PanelParam> InPrison(const PanelSample& sample) {
    const auto player = sample.Player();
    player->curPos = player->nextPos = 27;
    player->needStayPrisonRound = 2;
    return InState(PlayGameProcedure::InPrison);
}
std::shared_ptr<PanelParam> ThrowInPrison(const PanelSample& sample, int white, int black) {
    InPrison(sample);
    CoroutineCaller::Instance()->Call(ThrowSoon(white, black));
    return InState(PlayGameProcedure::PickUpDices);
}
std::shared_ptr<PanelParam> MainScreenOf(std::size_t players) {
    GameSaveMgr::Instance()->gameSave->playerDatas.resize(players);
    return InState(PlayGameProcedure::WaitUsePropOrThrowDice);
}
std::shared_ptr<PanelParam> HandOf(const PanelSample& sample, std::vector<HasCardData> cards) {
    sample.Player()->cards = std::move(cards);
    return InState(PlayGameProcedure::WaitUsePropOrThrowDice);
}
// Everything at once: six figures, all marks, a hand of five.
std::shared_ptr<PanelParam> FullMainScreen() {
    for (auto& player : Control().PlayerMgr().PlayerDatas()) {
        player->cash = 888888 - player->index;
        player->isBot = player->index > 0;
        player->BaoHuZhaoRound = player->FreePassRound = player->BananaRound = 2;
        player->misfortuneRemainRound = 2;
        player->roleChargeProgress = RoleChargeUtil::GetChargeLimit(player) * (player->index + 1) / 4;
        player->cards = {{1, 1}, {16, 1}, {30, 1}, {25, 1}, {1000 + player->roleId, 1}};
    }
    return InState(PlayGameProcedure::WaitUsePropOrThrowDice);
}
void Tip(UITipsParam& param, const PanelSample& sample) {
    param.tips = sample.Text();
    param.playerData = sample.Player();
}
void Buy(UIBuyPlotParam& param, const PanelSample& sample) {
    param.plotData = sample.Plot();
}
void BuySpecial(UIBuyPlotParam& param, const PanelSample& sample) {
    constexpr int Hotel = 16;
    const int plot = SpecialPlotExtraRewardUtil::IsSpecialPlotId(sample.plot) ? sample.plot : Hotel;
    param.plotData = GameControlMgr::Instance()->PlotMgr().GetPlotData(plot);
    param.plotData->owner = param.plotData->level = 0;
}
void Rewards(UIReardParam& param, const PanelSample& sample) {
    for (int id : {0, sample.card}) {
        RewardData& reward = param.rewardDatas.emplace_back();
        reward.rewardId = id;
        reward.count = id ? 1 : sample.count;
        reward.player = sample.Player();
    }
}
void Losses(UIReardParam& param, const PanelSample& sample) {
    for (int id : {sample.card, 1, 4}) {
        RewardData& lost = param.rewardDatas.emplace_back();
        lost.rewardId = id;
        lost.count = 1;
        lost.player = sample.Player();
        lost.isLose = true;
    }
}
void Expense(PassExpenseData& param, const PanelSample& sample) {
    param.GiveRole = sample.Player();
    param.GetRole = sample.Other();
    param.PlotDatas = {sample.Plot()};
    param.Count = {sample.count};
}
// To the others, each for one of the squares of the special street; nobody owns the second one.
void Tour(UISpecialExpenseParam& param, const PanelSample& sample) {
    param.GiveRole = sample.Player();
    param.GiveRole->curPos = 7;
    int role = 0;
    for (int square : {7, 16, 25, 34}) {
        const auto plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(square);
        param.SpecialPlots.push_back(plot);
        plot->owner = plot->level = 0;
        if (square == 16) continue;
        if (++role == sample.role) ++role;
        plot->owner = role;
        param.Receivers.push_back(
            {Control().PlayerMgr().GetPlayerDataByRoleId(role), sample.count / role, {plot}});
    }
}
void Presentation(UICardSpinePresentationParam& param, const PanelSample& sample) {
    const auto card = static_cast<CardType>(sample.card);
    const bool isShown =
        engine::Catalogue::Exists<CardPresentationAsset>(CardPresentationAsset::Address(card, false));
    param.cardType = isShown ? card : CardType::DaChe;
    param.teleportCandidateSquares = {3, 9, 14, 21};
    param.chasingRoleId = sample.role;
    param.chasedRoleId = sample.other;
}

const std::map<std::string, Maker>& Makers() {
    using Sample = const PanelSample&;
    static const std::map<std::string, Maker> makers{
        // clang-format off
        // Property and money.
        {"UIBuyPlot", Make<UIBuyPlotParam>(Buy)},
        {"UIBuyPlot:upgrade", Make<UIBuyPlotParam>([](auto& param, Sample s) {
            Buy(param, s);
            param.plotData->owner = s.role;
            param.plotData->level = 2;
        })},
        {"UIBuyPlot:poor", Make<UIBuyPlotParam>([](auto& param, Sample s) {
            Buy(param, s);
            s.Player()->cash = 120;
        })},
        {"UIBuySpecialPlot", Make<UIBuyPlotParam>(BuySpecial)},
        {"UIBuySpecialPlot:poor", Make<UIBuyPlotParam>([](auto& param, Sample s) {
            BuySpecial(param, s);
            s.Player()->cash = 120;
        })},
        {"UIUpSpecailPlot", Make<UIBuyPlotParam>([](auto& param, Sample s) {
            BuySpecial(param, s);
            param.plotData->owner = s.role;
            param.plotData->level = 1;
        })},
        {"UIPassStart", Make<UIPassStartParams>([](auto& param, Sample) { param.passStartRewardCount = 1; })},
        {"UIPassStart:invested", Make<UIPassStartParams>([](auto& param, Sample s) {
            param.passStartRewardCount = 1;
            s.Player()->pendingPassStartInvestReward = 390;
        })},
        {"UIAssetAllocation", Make<UIAssetAllocatParam>([](auto& param, Sample) { param.passStartRewardCount = 1; })},
        {"UIEnterRoundTips", Make<UIEnterRoundTipsParam>([](auto& param, Sample s) { param.playerData = s.Player(); })},
        {"UIPassExpense", Make<PassExpenseData>(Expense)},
        {"UIPassExpense:street", Make<PassExpenseData>([](auto& param, Sample s) {
            Expense(param, s);
            param.PlotDatas = Street(s);
            param.Count = {150, 320, 160};
        })},
        {"UIPassExpense:broke", Make<PassExpenseData>([](auto& param, Sample s) {
            Expense(param, s);
            s.Player()->cash = 310;
        })},
        {"UICashChange", Make<UICashChangeParam>([](auto& param, Sample s) {
            param.title = s.Text();
            for (auto& player : Control().PlayerMgr().PlayerDatas())
                param.cashChanges.push_back({player, player == s.Player() ? 3 * s.count : -s.count});
            param.cashChanges.push_back({s.Other(), -s.count, true});
        })},
        {"UILuZhang", Make<PassExpenseData>(Expense)},
        {"UIZhaDan", Make<PassExpenseData>(Expense)},
        {"UISpecialExpense", Make<UISpecialExpenseParam>(Tour)},
        {"UISpecialExpense:broke", Make<UISpecialExpenseParam>([](auto& param, Sample s) {
            Tour(param, s);
            s.Player()->cash = 400;
        })},
        {"UICollectMoney", Make<UICollectMoneyParam>([](auto& param, Sample s) {
            param.GetRole = s.Player();
            for (auto& player : Control().PlayerMgr().PlayerDatas())
                if (player != param.GetRole) param.targets.push_back({player, s.count});
        })},
        {"UIGiveMoney", Make<UIGiveMoneyParam>([](auto& param, Sample s) {
            param.title = param.endTips = s.Text();
            param.endTipsColor = {0.8f, 0.77f, 0.67f, 1};
            param.Count = s.count;
            param.GiveRole = s.Other();
            param.GetRole = s.Player();
        })},
        {"UIGiveMoney:broke", Make<UIGiveMoneyParam>([](auto& param, Sample s) {
            param.title = s.Text();
            param.Count = s.count;
            param.GiveRole = s.Other();
            param.GiveRole->cash = 310;
            param.GetRole = s.Player();
        })},
        {"UIBadTips", Make<UITipsParam>(Tip)},
        {"UIGoodTips", Make<UITipsParam>(Tip)},
        {"UIAllBadTips", Make<UIAllTipsParam>([](auto& param, Sample s) {
            param.tips = Localization::GetText("GameControlMgr.text02", s.Player()->RoleConfig()->LocalizedName());
        })},
        {"UIAllBadTips:bad", Make<UIAllTipsParam>([](auto& param, Sample s) {
            param.tips = s.Text();
            param.isBad = true;
        })},
        {"UIPriceUp", Make<UUIPriceUpParam>([](auto& param, Sample) { param.upValue = 20; })},
        {"UIGoBroke", Make<UIGoBrokeParam>([](auto& param, Sample s) { param.playerData = s.Player(); })},
        {"UIReward", Make<UIReardParam>(Rewards)},
        {"UIReward:everybody", Make<UIReardParam>([](auto& param, Sample s) {
            s.Other()->cards = {{1, 2}, {30, 2}};  // a full hand
            for (auto& player : Control().PlayerMgr().PlayerDatas())
                for (int id : {s.card, 1}) {
                    RewardData& reward = param.rewardDatas.emplace_back();
                    reward.rewardId = id;
                    reward.count = 1;
                    reward.player = player;
                }
        })},
        {"UIPlotChange", Make<UIPlotChangeParam>([](auto& param, Sample s) {
            param.tips = Localization::GetText("UIBuyPlot.text03");
            param.plots = Street(s);
            for (auto& plot : param.plots) plot->owner = s.role;
            param.showOwnerAvatar = true;
        })},
        {"UIPlotChange:down", Make<UIPlotChangeParam>([](auto& param, Sample s) {
            param.tips = s.Text();
            param.plots = {s.Plot()};
            param.plots[0]->owner = s.role;
            param.plots[0]->level = 3;
            param.changeType = UIPlotChangeType::Down;
        })},
        {"UIPlotChange:many", Make<UIPlotChangeParam>([](auto& param, Sample s) {
            param.tips = s.Text();
            param.sequentialUpgradeReveal = param.fastSequentialReveal = true;
            for (auto& plot : GameControlMgr::Instance()->PlotMgr().PlotDatas())
                if (plot->owner != 0) param.plots.push_back(plot);
        })},
        // The main screen, in the states of a turn.
        {"UIMainUI",
         [](const PanelSample& s) {
             s.Player()->curPos = s.plot;
             return InState(PlayGameProcedure::WaitUsePropOrThrowDice);
         }},
        {"UIMainUI:full", [](const PanelSample&) { return FullMainScreen(); }},
        {"UIMainUI:no_card", [](const PanelSample& s) { return HandOf(s, {}); }},
        {"UIMainUI:no_use", [](const PanelSample& s) {
            s.Player()->UsedMoveCardThisRound = true;
            return HandOf(s, {{1, 1}, {27, 1}, {30, 1}, {31, 1}});
        }},
        {"UIMainUI:two", [](const PanelSample&) { return MainScreenOf(2); }},
        {"UIMainUI:three", [](const PanelSample&) { return MainScreenOf(3); }},
        {"UIMainUI:won", [](const PanelSample& s) {
            CoroutineCaller::Instance()->Call(WinSoon(s));
            return InState(PlayGameProcedure::WaitUsePropOrThrowDice);
        }},
        {"UIMainUI:bad_luck", [](const PanelSample& s) {
            CoroutineCaller::Instance()->Call(PassBadLuckSoon(s));
            s.Player()->misfortuneRemainRound = 2;
            return InState(PlayGameProcedure::WaitUsePropOrThrowDice);
        }},
        {"UIMainUI:rest", [](const PanelSample& s) {
            s.Player()->restRoundByFreeze = 1;
            return InState(PlayGameProcedure::RestRound);
        }},
        {"UIMainUI:throw", [](const PanelSample&) {
            CoroutineCaller::Instance()->Call(ThrowSoon(3, 5));
            return InState(PlayGameProcedure::PickUpDices);
        }},
        {"UIMainUI:prison", [](const PanelSample& s) { return InPrison(s); }},
        {"UIMainUI:shake", [](const PanelSample&) { return InState(PlayGameProcedure::PickUpDices); }},
        {"UIMainUI:result", [](const PanelSample& s) {
            s.Player()->dice1 = 3;
            s.Player()->dice2 = 5;
            return InState(PlayGameProcedure::DiceResult);
        }},
        {"UIMainUI:free", [](const PanelSample& s) { return ThrowInPrison(s, 4, 4); }},
        {"UIMainUI:stays", [](const PanelSample& s) { return ThrowInPrison(s, 4, 2); }},
        {"UIMainUI:go", [](const PanelSample& s) {
            s.Player()->nextPos = 19;
            return InState(PlayGameProcedure::WaitMovePiece);
        }},
        {"UIMainUI:go_bot", [](const PanelSample& s) {
            s.Player()->nextPos = 19;
            s.Player()->isBot = true;
            return InState(PlayGameProcedure::WaitMovePiece);
        }},
        {"UIPlotDown", Make<PlotDownParam>([](auto& param, Sample s) {
            param.plotData = s.Plot();
            std::tie(param.plotData->owner, param.plotData->level) = std::tuple(s.role, 2);
        })},
        {"UIMsg", Make<UIMsgParam>([](auto& param, Sample s) {
            param.title = s.Text();
            param.plotData1 = s.Plot();
            param.plotData2 = Control().PlotMgr().GetPlotData(s.plot + 3);
            param.plotData1->owner = s.role;
            param.plotData1->level = 2;
        })},
        {"UIQiangMaiPlot", Make<UIQiangMaiPlotParam>([](auto& param, Sample s) {
            param.buyPlayer = s.Player();
            param.sellPlayer = s.Other();
            param.plotData = s.Plot();
            param.cost = s.count;
            param.payCostInPanel = true;
        })},
        {"UIPlotAnim", Make<UIPlotAnimParam>([](auto& param, Sample s) { param.animName = s.text.empty() ? "upgrade" : s.text; })},
        {"UIInvestSettment", Make<ClosingParam>([](auto&, Sample) {
            Control().GameControlData()->curRate = 10;
            int invest = 4600;
            for (auto& player : Control().PlayerMgr().PlayerDatas()) player->invest = std::exchange(invest, invest / 3);
        })},
        {"UIAssetRank", Make<ClosingParam>()},

        // Events, prison and the end.
        {"UIEventGenerate", Make<UIEventGenerateParam>([](auto& param, Sample s) { param.randomEvent = s.Event(); })},
        {"UIPrison:throw", [](const PanelSample&) {
            CoroutineCaller::Instance()->Call(ThrowForPenalty());
            return nullptr;
        }},
        {"UIPrisonAnim", Make<UIPrisonAnimParam>([](auto& param, Sample s) { param.Player = s.Player(); })},
        {"UIPrisonAnim:out", Make<UIPrisonAnimParam>([](auto& param, Sample s) {
            param.Player = s.Player();
            param.EnterOrOut = 1;
        })},
        {"UIWin", Make<UIWinParam>([](auto& param, Sample s) {
            param.winPlayer = s.Player();
            for (auto& player : Control().PlayerMgr().PlayerDatas())
                if (player != param.winPlayer) param.losePlayers.push_back(player);
        })},
        {"UIPlayAgain", Make<UIPlayAgainParam>()},

        // Cards.
        {"UIUseCard", Make<UseCardParam>([](auto& param, Sample s) { param.cardItem = s.Card(); })},
        {"UICardSpinePresentation", Make<UICardSpinePresentationParam>(Presentation)},
        {"UIWishCardPresentation", Make<UICardSpinePresentationParam>([](auto& param, Sample) {
            param.cardType = CardType::Wish;
        })},
        {"UIMagic", Make<UIMagicParam>()},
        {"UIDog", Make<UIDogParam>()},
        {"UIQiangMaiAnim", Make<UIQiangMaiAnimParam>()},
        {"UIUseCardAnim", Make<UIUseCardAnimParam>([](auto& param, Sample s) {
            param.animName = s.text.empty() ? "turtle_appear" : s.text;
            param.Players = {s.Player(), s.Other()};
        })},
        {"UIUseCardAnim:teleport", Make<UIUseCardAnimParam>([](auto& param, Sample s) {
            param.animName = "transfer_appear";
            param.Players = {s.Player()};
            param.syncTeleportMarquee = true;
            param.teleportTargetSquare = s.plot;
        })},
        {"UIUseCardAnim2", Make<UIUseCardAnimParam2>([](auto& param, Sample s) {
            param.animName = s.text.empty() ? "block" : s.text;
            if (param.animName != "block") return;
            param.Player = s.Player();
            param.roleSpineAnim = RoleSpineAnimation::Sad;
            param.rolePos = {0, -215};
        })},
        {"UIAddCardAnim", Make<UIAddCardAnimParam>([](auto& param, Sample s) {
            param.cardItem = s.Card();
            param.animName = s.text;
        })},
        {"UILoseCard", Make<UIReardParam>(Losses)},
        {"UIExchangeCard", Make<UIExchangeCardParam>([](auto& param, Sample s) {
            param.cardId1 = s.card;
            param.cardId2 = s.card + 1;
            param.player1 = s.Player();
            param.player2 = s.Other();
        })},
        {"UIDaoDanAnim", Make<UIDaoDanAnimParam>([](auto& param, Sample s) { param.target = s.Other(); })},
        {"UITouZhiZhaDan", Make<UITouZhiZhaDanParam>([](auto& param, Sample s) { param.targetSquare = s.plot; })},
        {"UIYunShiAnim", Make<UIYunShiAnimParam>([](auto& param, Sample s) { param.streetPlots = Street(s); })},
        {"UILongJuanFeng", Make<UILongJuanFengParam>([](auto& param, Sample s) { param.player = s.Player(); })},
        {"UIDanGong", Make<UIDanGongParam>([](auto& param, Sample s) {
            param.player = s.Player();
            param.targetSquare = s.plot;
        })},
        {"UIBaoFeng", Make<UIBaoFengParam>([](auto& param, Sample s) {
            param.player = s.Player();
            param.squares = {3, 9, 14};
        })},
        {"UIBaoZang", Make<UIBaoZangParam>([](auto& param, Sample s) {
            param.player = s.Player();
            param.targetSquare = s.plot;
        })},
        {"UIFateCoin", Make<UIFateCoinParam>([](auto& param, Sample s) {
            param.player = s.Player();
            param.targetSquare = s.plot == 27 ? 27 : 9;
        })},
        {"UICompass", Make<UICompassParam>([](auto& param, Sample s) {
            param.player = s.Player();
            param.targetSquare = 14;
            param.candidateSquares = {3, 9, 14};
        })},
        {"UISelectRole", Make<UISelectRoleParam>([](auto& param, Sample s) {
            param.cardItem = ConfigMgr::Instance()->GetCardItem(static_cast<int>(CardType::DaoDan));
            for (auto& player : Control().PlayerMgr().PlayerDatas())
                if (player != s.Player()) param.playerList.push_back(player);
        })},
        {"UISelectRole:cards", Make<UISelectRoleParam>([](auto& param, Sample s) {
            param.cardItem = ConfigMgr::Instance()->GetCardItem(static_cast<int>(CardType::QiangKa));
            for (auto& player : Control().PlayerMgr().PlayerDatas())
                if (player != s.Player()) param.playerList.push_back(player);
            param.playerList[1]->cards = {{s.card, 4}};
            param.showCardCount = true;
        })},
        {"UISelectPlot:down", Make<UISelectPlotParam>([](auto& param, Sample s) {
            param.cardItem = ConfigMgr::Instance()->GetCardItem(static_cast<int>(CardType::QianFangDown));
            param.isQianFangDown = true;
            for (int id = s.plot; id < s.plot + 6; ++id)
                if (auto plot = Control().PlotMgr().GetPlotData(id)) param.plots.push_back(plot);
        })},
        {"UISelectPlot", Make<UISelectPlotParam>([](auto& param, Sample s) {
            param.cardItem = s.Card();
            for (int id = s.plot; id < s.plot + 6; ++id)
                if (auto plot = Control().PlotMgr().GetPlotData(id)) param.plots.push_back(plot);
        })},
        {"UISelectPlotTransmit", Make<UISelectPlotTransmitParam>([](auto& param, Sample s) { param.plots = Street(s); })},
        {"UISelectCard", Make<UISelectCardParam>([](auto& param, Sample s) {
            param.cards = Cards(4);
            param.player = s.Player();
        })},
        {"UICardShop", Make<UICardShopParam>()},
        {"UICardShop:poor", Make<UICardShopParam>([](auto&, Sample s) { s.Player()->cash = 10; })},
        {"UICardShop:full", Make<UICardShopParam>([](auto&, Sample s) { s.Player()->cards = {{1, 5}}; })},
        {"UIBuyCard", Make<UIBuyCardParam>([](auto& param, Sample s) { param.cardItem = s.Card(); })},
        {"UIGiveCard", Make<UIGiveCardParam>([](auto& param, Sample s) {
            param.title = param.endTips = s.Text();
            param.cardId = s.card;
            param.GiveRole = s.Other();
            param.GetRole = s.Player();
        })},
        {"UICollectCard", Make<UICollectCardParam>([](auto& param, Sample s) {
            for (auto& player : Control().PlayerMgr().PlayerDatas())
                if (player != s.Player()) param.targets.push_back({player, s.card});
            param.GetRole = s.Player();
        })},
        {"UIBaoZha", Make<UIBaoZhaParam>([](auto& param, Sample s) {
            param.tips = s.Text();
            param.damagePlayers = {s.Player()};
            param.baohuzhaoPlayers = {s.Other()};
        })},
        {"UIBaoZha:sealed", Make<UIBaoZhaParam>([](auto& param, Sample s) {
            param.tips = Localization::GetText("PlayerCardService.text07", 2);
            param.damagePlayers = {s.Player()};
            param.cause = BaoZhaCause::Seal;
        })},
        {"UIBaoZha:frozen", Make<UIBaoZhaParam>([](auto& param, Sample s) {
            param.tips = Localization::GetText("PlayerCardService.text06", 1);
            param.damagePlayers = {s.Player(), s.Other()};
            param.cause = BaoZhaCause::Hail;
        })},
        {"UIBaoZha:bomb", Make<UIBaoZhaParam>([](auto& param, Sample s) {
            param.tips = Localization::GetText("PlayerMovementService.text03", 3);
            param.damagePlayers = {s.Player()};
            param.cause = BaoZhaCause::TimeBomb;
        })},
        {"UIBaoZha:crash", Make<UIBaoZhaParam>([](auto& param, Sample s) {
            param.tips = Localization::GetText("PlayerMovementService.text01", 1);
            param.damagePlayers = {s.Player(), s.Other()};
            param.cause = BaoZhaCause::Crash;
        })},
        {"UIBombAnim", Make<UIBombAnimParam>([](auto& param, Sample s) {
            param.cardType = CardType::DingShiZhaDan;
            param.givePlayer = s.Player();
            param.getPlayer = s.Other();
        })},
        {"UIBombUseAnim", Make<UIBombUseAnimParam>([](auto& param, Sample s) {
            param.animName = s.text.empty() ? "mine_idle" : s.text;
            param.animName2 = "explode";
        })},
        {"UIDanDanYaExplode", Make<UIDanDanYaExplodeParam>([](auto& param, Sample s) {
            param.getRole = s.Player();
            param.giveRole = s.Other();
            param.getCash = param.giveCash = s.count;
        })},
        {"UIBaoHuZhao", Make<BaoHuZhaoData>([](auto& param, Sample s) { param.icon = s.Card()->icon; })},
        {"UIChangeWuGui", Make<ChangeWuGuiData>()},

        // Setup, tutorial and menus.
        {"UIGameLauncher", [](const PanelSample&) {
            Control().SetMainProcedure(GameMainProcedure::BleInit);
            return nullptr;
        }},
        {"UIGameLauncher:ask", [](const PanelSample& s) {
            const std::string offer = "RF 0.9.0.2 → 0.9.0.3\nMAIN 0.9.0.2 → 0.9.0.3";
            CoroutineCaller::Instance()->Call(UpdateAtStart(
                true, s.text.empty() ? offer + ConfigMgr::GetText("UIGameLauncher.extra02") : s.text));
            return nullptr;
        }},
        {"UIGameLauncher:update", [](const PanelSample& s) {
            CoroutineCaller::Instance()->Call(UpdateAtStart(
                false, s.text.empty() ? ConfigMgr::GetText("FirmwareUpgradeMgr.extra12",
                                                           ConfigMgr::GetText("FirmwareUpgradeMgr.extra19"), 62)
                                      : s.text));
            return nullptr;
        }},
        {"UIGameLauncher:failed", [](const PanelSample& s) {
            CoroutineCaller::Instance()->Call(FailAtStart(
                s.text.empty() ? "Cannot read board information. Reconnect and retry." : s.text));
            return nullptr;
        }},
        {"UIGameLauncher:download", [](const PanelSample& s) {
            CoroutineCaller::Instance()->Call(
                DownloadAtStart(s.text.empty() ? "32% - 28.65 MB/89.44 MB" : s.text));
            return nullptr;
        }},
        {"UILoading", Make<UILoadingParams>([](auto& param, Sample) {
            param.loadAction = [] { return 0.6f; };
        })},
        {"UISelectGame", Make<UISelectGameParam>([](auto& param, Sample) { param.canContinue = true; })},
        {"UISelectGame:first", Make<UISelectGameParam>()},
        {"UIBindRole", [](const PanelSample&) {
            Control().GameControlData()->bindOrderDiceTotal = 7;
            return nullptr;
        }},
        {"UIPlaceStart", [](const PanelSample&) {
            Control().SetMainProcedure(GameMainProcedure::BindPiece);
            Control().SwitchBindPieceProcedure(BindPieceProcedure::WaitPlaceStart);
            Control().PlacedStartCount = 0;
            CoroutineCaller::Instance()->Call(ArriveAtStart());
            return nullptr;
        }},
        {"UIErrorTips", [](const PanelSample& s) {
            CoroutineCaller::Instance()->Call(
                SayError(s.text.empty() ? ConfigMgr::GetText("BleConnectMgr.text02") : s.text, false));
            return nullptr;
        }},
        {"UIErrorTips:exit", [](const PanelSample& s) {
            CoroutineCaller::Instance()->Call(
                SayError(s.text.empty() ? ConfigMgr::GetText("BleConnectMgr.text01") : s.text, true));
            return nullptr;
        }},
        {"UIGuideSwitch", Make<UIGuideSwitchParam>()},
        {"UIBindPiece", Make<UIBindPieceParam>([](auto& param, Sample s) { param.firstPlayerData = s.Player(); })},
        {"UIGuide", Make<UIGuideParam>([](auto& param, Sample s) {
            param.config = ConfigMgr::Instance()->GetGuideItem(s.text.empty() ? 1 : s.text[0] - '0');
        })},
        {"UIPassiveActive", Make<UIPassiveActiveParam>([](auto& param, Sample s) {
            param.player = s.Player();
            param.roleId = s.role;
            param.acquiredCardName = s.text;
        })},
        {"UIRoleSkill", Make<UIRoleSkillParam>([](auto& param, Sample s) { param.playerData = s.Player(); })},
        {"UIPlayVideo", Make<UIPlayVideoParam>([](auto& param, Sample s) { param.videoUrl = s.text; })},
        {"UISwipeCardTips", Make<UISwipeCardTipsParam>([](auto& param, Sample s) { param.playerData = s.Player(); })},
        {"UISelectDiceCount", Make<UISelectDiceCountParam>()},
        {"UIDiceChargeTips", Make<UIDiceChargeTipsParam>()},
        {"UIDiceChargeTips:charging", [](const PanelSample&) {
            CoroutineCaller::Instance()->Call(ChargeSoon({Power(1, 1, 100), Power(1, 0, 60)}));
            return std::make_shared<UIDiceChargeTipsParam>();
        }},
        {"UIPieceChargeTips:charging", [](const PanelSample& s) {
            CoroutineCaller::Instance()->Call(ChargeSoon({Power(0, s.role, 60)}));
            auto param = std::make_shared<UIPieceChargeTipsParam>();
            param->roleId = s.role;
            return param;
        }},
        {"UIPieceChargeTips", Make<UIPieceChargeTipsParam>([](auto& param, Sample s) { param.roleId = s.role; })},
        {"UICommonMessage", Make<CommonMessageData>([](auto& param, Sample s) { param.tips1 = param.tips2 = s.Text(); })},
        {"UIRoleJoin", Make<UIRoleJoinParam>([](auto& param, Sample s) { param.role = ConfigMgr::Instance()->GetRoleItem(s.role); })},
        {"UIDisconnectBLE", Make<UIDisconnectBLEParam>([](auto& param, Sample s) {
            param.Tips = s.text.empty() ? ConfigMgr::GetText("BleConnectMgr.text07", 2) : s.text;
        })},
        {"UIDisconnectBLE:exit", Make<UIDisconnectBLEParam>([](auto& param, Sample s) {
            param.Tips = s.text.empty() ? ConfigMgr::GetText("BleConnectMgr.text06") : s.text;
            param.IsExit = true;
        })},
        // clang-format on
    };
    return makers;
}

}  // namespace

bool PanelSample::Set(const std::string& name, const std::string& value) {
    if (name == "text") {
        text = value;
        return true;
    }
    const std::map<std::string, int*> numbers{{"role", &role}, {"other", &other}, {"plot", &plot},
                                              {"card", &card}, {"count", &count}, {"event", &event}};
    const auto found = numbers.find(name);
    return found != numbers.end() &&
           std::from_chars(value.data(), value.data() + value.size(), *found->second).ec == std::errc();
}

std::shared_ptr<PlayerData> PanelSample::Player() const {
    return Control().PlayerMgr().GetPlayerDataByRoleId(role);
}
std::shared_ptr<PlayerData> PanelSample::Other() const {
    return Control().PlayerMgr().GetPlayerDataByRoleId(other);
}
std::shared_ptr<PlotData> PanelSample::Plot() const {
    return Control().PlotMgr().GetPlotData(plot);
}
const CardItem* PanelSample::Card() const {
    return ConfigMgr::Instance()->GetCardItem(card);
}
// Also one that can't be drawn now.
const RandomEvent* PanelSample::Event() const {
    static RandomEvent copy;
    if (const RandomEvent* found = EventEffect::Find(event)) copy = *found;
    copy.weight = 1;
    return &copy;
}
std::string PanelSample::Text() const {
    return text.empty() ? Card()->LocalizedName() : text;
}

void PanelSample::StartGame() const {
    constexpr int Cash[] = {12480, 8350, 3120, 640}, Places[] = {5, 14, 21, 30};
    const auto save = std::make_shared<GameSave>();
    GameSaveMgr::Instance()->gameSave = save;
    GameControlData& state = *save->gameControlData;
    state.Reset();
    state.curRound = 6;
    state.playGameProcedure = PlayGameProcedure::WaitUsePropOrThrowDice;
    state.startPlayerCount = 4;
    state.curPlayerIndex = role - 1;
    Control().SetMainProcedure(GameMainProcedure::PlayGame);
    Control().PlotMgr().ResetPlotData();

    for (int seat = 0; seat < 4; ++seat) {
        auto player = std::make_shared<PlayerData>();
        player->Init(seat);
        player->roleId = seat + 1;
        player->cash = Cash[seat];
        player->curPos = Places[seat];
        player->cards = {{card, 1}, {30, 1}, {25, 1}};
        save->playerDatas.push_back(player);
    }
    // A few squares have an owner and some levels; the one that the sample is about is free.
    for (auto& square : save->plotDatas) {
        if (!square->CanUpOrDownType() || square->id == plot || square->id % 3 == 0) continue;
        square->owner = 1 + square->id % 4;
        square->level = square->id % 5;
    }
    PlayerServiceManager::Instance().Initialize(save->playerDatas);
}

std::shared_ptr<PanelParam> PanelSample::For(const std::string& state) const {
    const auto found = Makers().find(state);
    return found == Makers().end() ? nullptr : found->second(*this);
}

std::vector<std::string> PanelSample::StatesOf(const std::string& panel) {
    std::vector<std::string> states{panel};
    for (auto& [name, maker] : Makers())
        if (name.starts_with(panel + ':')) states.push_back(name);
    return states;
}

}  // namespace Zantor
