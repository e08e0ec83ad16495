#include "ui/panels/events/EventEffect.h"

#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/events/EventTargets.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {
namespace {

constexpr float SkillSurgeShare = 0.2f, InvestReduction = 0.1f;

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}

}  // namespace

const RandomEvent* EventEffect::Find(int id) {
    const auto table = ConfigMgr::Instance()->mRandomEventList;
    if (!table) return nullptr;
    const auto found = std::ranges::find(table->RandomEvents, id, &RandomEvent::id);
    return found == table->RandomEvents.end() ? nullptr : &*found;
}

const RandomEvent* EventEffect::Choose(const RandomEvent* wanted) {
    const char* obstacle = nullptr;
    if (wanted && !wanted->HasEnabledWeight())
        obstacle = "[RandomEvent] 事件 {0} 三个阶段权重均为0，已停用，改从可用池抽取。";
    else if (wanted && !Control().GameControlData()->CanTriggerRandomEvent(wanted))
        obstacle = "[RandomEvent] 事件 {0} 本局已出现且 noRepeat 非零，改从可用池抽取。";
    else if (wanted && wanted->id == static_cast<int>(RandomEventType::AllPlayersGetRandomPlot) &&
             !Control().CanTriggerSkyDeed())
        obstacle = "[RandomEvent] 天降地契需要至少4块可分配无主地块，改从可用池抽取。";
    if (obstacle) engine::LogWarning(obstacle, wanted->id);
    return wanted && !obstacle ? wanted : Control().GetRandomEvent();
}

std::shared_ptr<EventEffect> EventEffect::Begin(const RandomEvent& event) {
    Control().RecordRandomEventOccurrence(&event);
    engine::LogInfo("生成随机事件: id : {0}  程度 : {1}  性质 : {2}  ", event.id, event.degree,
                    event.beneficial);
    std::shared_ptr<EventEffect> effect(new EventEffect(event));
    effect->HandleEvent();
    if (!effect->rewardDatas.empty())
        effect->results = {[rewards = effect->rewardDatas](Action onClose) {
            UIPanelMgr::ShowRewardPanle(rewards, std::move(onClose));
        }};
    if (!effect->completedStreets.empty()) effect->ShowStreetCompletionUpgrade();
    return effect;
}

EventEffect::EventEffect(const RandomEvent& event)
    : event(event), player(Control().CurPlayerData()), players(Control().PlayerMgr().PlayerDatas()) {}

void EventEffect::HandleEvent() {
    engine::LogInfo("onclose NextPlayer");
    using Id = RandomEventType;
    const auto loss = [this](int count) { return SingleCashChange(-std::min(count, player->cash)); };
    const auto data = Control().GameControlData();
    switch (Type()) {
        case Id::IllegalFundraising:
            return ShowCashChanges(GetCollectCashFromOthersChanges(200));
        case Id::ShiJinBuMei:
        case Id::RabbitReward:
            return ShowCashChanges(SingleCashChange(event.param));
        case Id::BankRebates:
            return ShowCashChanges(SingleInvestChange(ShareOf(player->invest, 0.2f)));
        case Id::GoldMineTrip:
            Rest(1);
            return ShowCashChanges(SingleCashChange(event.param));
        case Id::CharityDonation:
            return ShowCashChanges(GiveCashToPoorestOtherPlayers(event.param));
        case Id::BankBadDebt:
            return ShowCashChanges(SingleInvestChange(-ShareOf(player->invest, 0.15f)));
        case Id::RedPacket:
            return ShowCashChanges(GetGiveCashToEachOtherPlayerChanges(200));
        case Id::RateZero:
            return ChangeRate(0);
        case Id::IncomeTax:
            return ShowCashChanges(GetEachPlayerCashLossChanges(200));
        case Id::AntiMoneyLaundering:
            return ShowCashChanges(GetAntiMoneyLaunderingCashChanges());
        case Id::UpRate:
            return ChangeRate(data->curRate + 10);
        case Id::InvestReduceAll:
            return ShowCashChanges(GetInvestReduceAllChanges(InvestReduction));
        case Id::Inflation:
            return Inflation();
        case Id::DuckFine:
            return ShowCashChanges(loss(100));
        case Id::FrogFine:
            return ShowCashChanges(loss(200));
        case Id::RabbitFine:
            return ShowCashChanges(loss(300));
        case Id::EstateTax:
        case Id::OctopusFine:
            return ShowCashChanges(loss(400));
        case Id::FrogReward:
            return ShowCashChanges(SingleCashChange(600));
        case Id::DuckReward:
            return ShowCashChanges(SingleCashChange(500));
        case Id::OctopusReward:
            return ShowCashChanges(SingleCashChange(400));
        case Id::FinalDuel:
            return ShowCashChanges(GetAllPlayersLoseAllCashChanges());
        case Id::FundsFreeze:
            return FundsFreeze();
        case Id::Misfortune:
            return Misfortune();
        case Id::PlotAppreciation:
            player->plotAppreciationRound = 5;
            return;
        case Id::OwnPlotStopRent:
            player->ownPlotStopRentRound = 1;
            return;
        case Id::HousePriceBubble:
            data->housePriceBubbleRound = 3;
            return;

        case Id::GetPlot:
            return GiveRandomCurrentStreetPlot();
        case Id::AllOwnPlotUp:
            return AllOwnPlotUp();
        case Id::NearestPlotDown:
            return NearestPlotDown();
        case Id::RecoverNearestPlot:
            return RecoverNearestPlot();
        case Id::TourismSeason:
            return TourismSeason();
        case Id::TourismOffSeason:
            return TourismOffSeason();
        case Id::MiracleBuilding:
            return MiracleBuilding();
        case Id::PublicTreasure:
            return PublicTreasure();
        case Id::AllPlayersGetRandomPlot:
            return AllPlayersGetRandomPlot();
        case Id::AllPlayersRandomPlotUp:
            return AllPlayersRandomPlotUp();
        case Id::CityCard:
            return CityCard();
        case Id::StreetRevival:
            return StreetRevival();
        case Id::ConstructionBoom:
            return ConstructionBoom();
        case Id::EstateCensus:
            return PreparePlotUpgradesWithoutPanel(PlotsWhere(
                [](auto& plot) { return plot.owner > 0 && plot.CanUpOrDownType() && plot.level == 1; }));
        case Id::EndgameDevelopment:
            return PreparePlotUpgradesWithoutPanel(
                PlotsWhere([](auto& plot) { return plot.owner > 0 && EventTargets::CanRise(plot); }));

        case Id::Forward12:
        case Id::Forward6:
            return MoveForward();
        case Id::RandomTransmit:
            return TransmitRandomPlot();
        case Id::ForcedConsumption:
            return TransmitRandomSpecialPlot();
        case Id::TimeRewind:
            return MoveBackToPreviousPlot();
        case Id::StopMoveOneDay:
            return StopMove(1);
        case Id::StopMoveTwoDays:
            return StopMove(2);
        case Id::HardToMove:
            return PlaceRandomRoadblocks(2);

        case Id::GetOneCard:
            return GiveRandomCard(player, 0);
        case Id::GetTwoSrCards:
            for (int i = 0; i < 2; ++i) GiveRandomCard(player, 3);
            return;
        case Id::AllGetSrCard:
            for (auto& each : players) GiveRandomCard(each, 3);
            return;
        case Id::AllGetRandomCard:
            for (auto& each : players) GiveRandomCard(each, 0);
            return;
        case Id::StreetPlayersGetNCard:
            return GiveCurrentStreetPlayersCard(1);
        case Id::BirthdayGift:
            return TransferRandomCard(GetNearestPlayer(), player, "UIEventGenerate.text02");
        case Id::GiveNearestCard:
            return TransferRandomCard(player, GetNearestPlayer(), "UIEventGenerate.text03");
        case Id::CardsToCash:
            return ShowCashChanges(ConvertCardsToCash());
        case Id::LoseOneCard:
            return RemoveRandomCard();
        case Id::RefreshRandomCards:
            return RefreshRandomCards();
        case Id::SkillCharge40Percent:
            return RoleChargeUtil::AddChargePercent(player, static_cast<float>(event.param) / 100);
        case Id::SkillSurge:
            for (auto& each : players) RoleChargeUtil::AddChargePercent(each, SkillSurgeShare);
            return;
    }
}

void EventEffect::ShowResult(Action closed) {
    const Result result = std::move(results.front());
    results.pop_front();
    isShowing = true;
    result([self = shared_from_this(), closed = std::move(closed)] {
        self->isShowing = false;
        if (closed) closed();
        if (self->isLeft) self->Finish();
    });
}

void EventEffect::Finish() {
    isLeft = true;
    if (isShowing) return;  // goes on when that has closed
    if (!results.empty()) return ShowResult();
    FlushPendingCashChanges();
    if (movesPiece)
        Control().ChangeGameState(PlayGameProcedure::WaitMovePiece);
    else
        Control().NextPlayer();
}

void EventEffect::ShowCashChanges(const CashChanges& changes) {
    pendingCashChanges.insert(pendingCashChanges.end(), changes.begin(), changes.end());
}

void EventEffect::FlushPendingCashChanges() {
    const CashChanges changes = std::exchange(pendingCashChanges, {});
    if (changes.empty()) return;
    UIPanelMgr::RefreshMainUI();
    if (auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>())
        return screen->PlayCashChangesAnim(changes);
    for (const UICashChangeData& change : changes) {
        if (!change.playerData || change.change == 0) continue;
        auto& finance = change.playerData->FinanceService();
        change.isInvest ? finance.UpdateInvest(change.change) : finance.UpdateCash(change.change);
    }
}

}  // namespace Zantor
