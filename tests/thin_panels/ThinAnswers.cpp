#include "thin_panels/ThinAnswers.h"

#include <map>

#include "board_link/MessageProcessor.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "ui/panels/cards/CollectCardRules.h"
#include "ui/panels/cards/GiveCardRules.h"
#include "ui/panels/cards/SelectCardRules.h"
#include "ui/panels/events/EventEffect.h"
#include "ui/panels/events/LuckyWheelRules.h"
#include "ui/panels/events/PrisonRules.h"
#include "ui/panels/events/UIEventGenerateParam.h"
#include "ui/panels/events/UIWinParam.h"
#include "ui/panels/property/BuyPlotRules.h"
#include "ui/panels/property/CollectMoneyRules.h"
#include "ui/panels/property/GiveMoneyRules.h"
#include "ui/panels/property/NewWeekRules.h"
#include "ui/panels/property/PassExpenseRules.h"
#include "ui/panels/property/PassStartRules.h"
#include "ui/panels/property/PlotChangeRules.h"
#include "ui/panels/property/QiangMaiPlotRules.h"
#include "ui/panels/property/SpecialExpenseRules.h"
#include "ui/panels/property/UIAssetAllocatParam.h"
#include "ui/panels/property/UIBuyPlotParam.h"
#include "ui/panels/property/UIPassStartParams.h"
#include "ui/panels/setup/UIGuideParam.h"

namespace Zantor {
namespace {

void Buy(UIBuyPlotParam& param) {
    if (!param.plotData) return param.Complete();
    const PlotDeal deal = BuyPlotRules::Offer(param.plotData);
    BuyPlotRules::ShowResult(deal.isEnough ? BuyPlotRules::BuyOrUpgrade(deal) : PlotDealResult(),
                             param.onClose);
}

void PayToll(PassExpenseData& param) {
    const TollPayment payment = PassExpenseRules::RealGiveMoney(param);
    param.InvokePaySuccessWithAmount(payment.amount);
    if (param.OnPaySuccess) param.OnPaySuccess();
    payment.GoOn(param.OnClose, param.OnPaySuccessWithAmountAndContinue, nullptr);
}

void PaySpecialStreet(UISpecialExpenseParam& param) {
    if (!param.GiveRole) return param.Complete();
    const TollPayment payment = SpecialExpenseRules::RealGiveMoney(
        param.GiveRole, SpecialExpenseRules::BuildSpecialPlotEntries(param));
    SpecialExpenseRules::TellOpener(param, payment);
    SpecialExpenseRules::Close(param, payment);
}

void ChangePlots(UIPlotChangeParam& param) {
    PlotChangeRules::PrepareParam(param);
    PlotChangeRules::RefreshItems(param);
    param.Complete();
}

void GetSalary(UIPassStartParams& param) {
    if (auto player = GameControlMgr::Instance()->CurPlayerData())
        PassStartRules::GiveReward(player, param.passStartRewardCount);
    param.Complete();
}

void Invest(UIAssetAllocatParam& param) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const auto config = ConfigMgr::Instance()->GetPassStartInvestConfig(param.passStartRewardCount);
    if (player && PassStartRules::CanInvest(*player, config)) PassStartRules::Invest(player, config);
    param.Complete();
}

void CollectCards(UICollectCardParam& param) {
    for (auto& target : param.targets) CollectCardRules::Take(target, param.GetRole);
    param.Complete();
}

void GiveCard(UIGiveCardParam& param) {
    GiveCardRules::Give(param);
    param.Complete();
}

// The first that he can have.
void SelectCard(UISelectCardParam& param) {
    const CardItem* awarded = nullptr;
    for (const CardItem* card : SelectCardRules::GetCandidates(param))
        if (!awarded) awarded = SelectCardRules::Take(param, card);
    SelectCardRules::Close(param, awarded);
}

void GiveMoney(UIGiveMoneyParam& param) {
    const GiveMoneyRules::Payment payment = GiveMoneyRules::RealGiveMoney(param);
    if (param.OnPaySuccessWithAmount) param.OnPaySuccessWithAmount(payment.amount);
    GiveMoneyRules::Close(param, payment);
}

void CollectMoney(UICollectMoneyParam& param) {
    MoneyCollection(param).Close(param);
}

void BuyForcibly(UIQiangMaiPlotParam& param) {
    QiangMaiPlotRules::Pay(param);
    param.Complete();
}

void PayInterest(ClosingParam& param) {
    NewWeekRules::PrepareInvestSettlementData();
    param.Complete();
}

void RankAssets(ClosingParam& param) {
    NewWeekRules::RewardRanks(param.onClose);
}

// What people do on the table belongs to the game again, or no longer.
void ResetBoardInput() {
    if (GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame)
        MessageProcessor::Instance()->ResetGameplayInputForMenu();
}

// Closed without being completed, the step of the tutorial is no longer current.
void LeaveGuide(const UIGuideParam* param) {
    const auto data = GameControlMgr::Instance()->GameControlData();
    if (param && param->config && data && data->curGuideId == param->config->id) data->curGuideId = 0;
}

void MeetEvent(UIEventGenerateParam& param) {
    if (const RandomEvent* event = EventEffect::Choose(param.randomEvent))
        EventEffect::Begin(*event)->Finish();
    else
        param.Complete();
}

void TurnWheel(const std::shared_ptr<PlayerData>& player) {
    const auto sectors = LuckyWheelRules::GetSectors();
    const int drawn = LuckyWheelRules::SelectLuckyWheelDataIndexByWeight(sectors);
    if (drawn >= 0)
        LuckyWheelRules::Give(LuckyWheelRules::GetPrize(sectors[static_cast<std::size_t>(drawn)], player),
                              player);
    GameControlMgr::Instance()->NextPlayer();
}

void ThrowForPenalty(const std::shared_ptr<PlayerData>& player) {
    constexpr std::size_t Faces = 6;
    const auto face = [] {
        return static_cast<std::size_t>(engine::Random::Range(0, static_cast<int>(Faces)));
    };
    const PrisonRules::Sentence sentence{PrisonRules::GetPenalties(Faces)[face()],
                                         PrisonRules::GetCoefficients(Faces)[face()]};
    PrisonRules::Serve(sentence, player, PrisonRules::ChooseCards(player, sentence.coefficient));
}

void NameWinner(UIWinParam& param) {
    if (param.winPlayer) engine::LogInfo("[游戏结束] {0} 获胜", param.winPlayer->LogName());
    param.Complete();
}

using Answer = std::function<bool(PanelParam&)>;

template <class Param>
Answer By(void (*answer)(Param&)) {
    return [answer](PanelParam& param) {
        auto* own = dynamic_cast<Param*>(&param);
        if (own) answer(*own);
        return own != nullptr;
    };
}

}  // namespace

bool AnswerByRules(const std::string& panel, const std::shared_ptr<PanelParam>& param) {
    static const std::map<std::string, Answer> answers{
        {"UIBuyPlot", By(Buy)},
        {"UIBuySpecialPlot", By(Buy)},
        {"UIUpSpecailPlot", By(Buy)},
        {"UIPassExpense", By(PayToll)},
        {"UISpecialExpense", By(PaySpecialStreet)},
        {"UIPlotChange", By(ChangePlots)},
        {"UIPassStart", By(GetSalary)},
        {"UIAssetAllocation", By(Invest)},
        {"UICollectCard", By(CollectCards)},
        {"UIGiveCard", By(GiveCard)},
        {"UISelectCard", By(SelectCard)},
        {"UIGiveMoney", By(GiveMoney)},
        {"UICollectMoney", By(CollectMoney)},
        {"UIQiangMaiPlot", By(BuyForcibly)},
        {"UIInvestSettment", By(PayInterest)},
        {"UIAssetRank", By(RankAssets)},
        {"UIEventGenerate", By(MeetEvent)},
        {"UIWin", By(NameWinner)},
    };
    const auto found = answers.find(panel);
    return param && found != answers.end() && found->second(*param);
}

void EndTurnByRules(const std::string& panel) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (!player) return;
    if (panel == "UILuckyWheel") TurnWheel(player);
    if (panel == "UIPrison") ThrowForPenalty(player);
}

void OpenForOthers(const std::string& panel) {
    if (panel == "UIMenu") ResetBoardInput();
}

void CloseForOthers(const std::string& panel, const PanelParam* param) {
    if (panel == "UIMenu") ResetBoardInput();
    if (panel == "UIGuide") LeaveGuide(dynamic_cast<const UIGuideParam*>(param));
}

}  // namespace Zantor
