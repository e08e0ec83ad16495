// Cards that raise and lower squares. The panel that shows the squares changes their levels.
#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/SpecialPlotExtraRewardUtil.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UISelectPlotParam.h"
#include "ui/panels/property/UIPlotChangeParam.h"

namespace Zantor {
namespace {

constexpr std::size_t QianFangUpCandidateCount = 3;

PlotMgr& Board() {
    return GameControlMgr::Instance()->PlotMgr();
}

std::shared_ptr<UIPlotChangeParam> Change(UIPlotChangeType type, const char* tips,
                                          PlayerCardService::Plots plots, PlayerCardService::Action onClose) {
    auto param = std::make_shared<UIPlotChangeParam>();
    param->changeType = type;
    param->tips = Localization::GetText(tips);
    param->plots = std::move(plots);
    param->onClose = std::move(onClose);
    return param;
}

// The card's own lights show the change, and the panel's would run into them.
void Light(UIPlotChangeParam& change, engine::Routine lights) {
    change.playLevelLedEffect = false;
    change.levelLights = CoroutineCaller::Instance()->Call(std::move(lights));
}

}  // namespace

bool PlayerCardService::IsSelectPlotSortClockwise() const {
    return _player->FanZhuanRound < 1;
}

// --- One square. Lights start from the level before the change, so they start first.

void PlayerCardService::RaisePlot(CardType card, const Plot& plot) {
    const auto change =
        Change(UIPlotChangeType::Up, "PlayerCardService.text20", {plot}, CreateUpgradeCardCompletion(plot));
    Light(*change, LedSequenceRunner::PlotUpgradeUseCard(plot->id, plot->owner, plot->level));
    EndWith(card, [this, change] {
        AddUseUpgradeCardCharge(change->plots);
        UIPanelMgr::ShowPlotsChangePanel(change);
    });
}

void PlayerCardService::PlotUp() {
    RaisePlot(CardType::PlotUp, Board().GetPlotData(_player->curPos));
}

void PlayerCardService::PlotDown() {
    const Plot plot = Board().GetPlotData(_player->curPos);
    const auto change =
        Change(UIPlotChangeType::Down, "PlayerCardService.text21", {plot}, [this] { UseCardDone(); });
    Light(*change, LedSequenceRunner::PlotDowngradeUseCard(plot->id, plot->owner, plot->level));
    EndWith(CardType::PlotDown, [change] { UIPanelMgr::ShowPlotsChangePanel(change); });
}

// A special square gives its extra when it has risen.
PlayerCardService::Action PlayerCardService::CreateUpgradeCardCompletion(const Plot& plot) {
    const auto done = std::make_shared<bool>(false);
    return [this, plot, before = plot->level, done] {
        if (std::exchange(*done, true)) return;
        if (plot->owner != _player->roleId || plot->level <= before ||
            !SpecialPlotExtraRewardUtil::IsSpecialPlotId(plot->id))
            return UseCardDone();
        const auto reward = SpecialPlotExtraRewardUtil::ApplyExtraEffect(_player, plot->id, "UpgradeCard");
        SpecialPlotExtraRewardUtil::ShowResultPanels(reward, [this] { UseCardDone(); });
    };
}

// --- A street, whoever owns its squares.

void PlayerCardService::StreetUp() {
    Plots plots = GetCurrentStreetPlots();
    std::erase_if(plots, [](auto& plot) { return plot->owner < 1 || plot->level >= PlotData::MaxLevel; });
    if (plots.empty()) return UseCardDone();
    const auto change =
        Change(UIPlotChangeType::Up, "PlayerCardService.text19", plots, [this] { UseCardDone(); });
    Light(*change, LedSequenceRunner::PropertyStreetUpgrade(plots, nullptr, false));
    EndWith(CardType::StreetUp, [this, change] {
        AddUseUpgradeCardCharge(change->plots);
        UIPanelMgr::ShowPlotsChangePanel(change);
    });
}

void PlayerCardService::StreetDown() {
    Plots plots = GetCurrentStreetPlots();
    std::erase_if(plots, [](auto& plot) { return plot->level < 1; });
    if (plots.empty()) return UseCardDone();
    const auto change =
        Change(UIPlotChangeType::Down, "PlayerCardService.text18", plots, [this] { UseCardDone(); });
    Light(*change, LedSequenceRunner::PropertyStreetDowngrade(plots));
    EndWith(CardType::StreetDown, [change] { UIPanelMgr::ShowPlotsChangePanel(change); });
}

// Whoever has made a street whole gets a level on each of its squares.
void PlayerCardService::ShowStreetCompletionUpgradePanel(const Plots& plots, Action onClose,
                                                         engine::RoutineHandle lights) {
    if (plots.empty()) {
        if (onClose) onClose();
        return;
    }
    const auto change = Change(UIPlotChangeType::Up, "PlayerCardService.text17", plots, std::move(onClose));
    change->playLevelLedEffect = false;
    change->refreshLevelLedWhenEffectDisabled = false;
    change->playStreetCompletionLedEffect = true;
    change->streetCompletionLedCoroutines = {lights};
    UIPanelMgr::ShowPlotsChangePanel(change);
}

// --- One of the player's own squares: the highest, and of those the special ones first.

PlayerCardService::Plots PlayerCardService::GetQianFangUpCandidatePlots() const {
    Plots plots = Board().PlotDatas();
    std::erase_if(plots, [this](auto& plot) {
        return !plot || !plot->CanUpOrDownType() || plot->owner != _player->roleId ||
               plot->level >= PlotData::MaxLevel;
    });
    const auto rank = [](const Plot& plot) {
        return std::tuple(-plot->level, plot->Config()->contry != PlotMgr::SpecialStreetCountry, plot->id);
    };
    std::sort(plots.begin(), plots.end(), [&](auto& a, auto& b) { return rank(a) < rank(b); });
    plots.resize(std::min(plots.size(), QianFangUpCandidateCount));
    return plots;
}

void PlayerCardService::QianFangUp() {
    const Plots plots = GetQianFangUpCandidatePlots();  // the panel keeps their order
    if (plots.empty()) return UseCardDone();
    HighlightQianFangUpSelectedPlot(plots, 0);
    const auto param = MakePlotChoice(CardType::QianFangUp, plots);
    param->isQianFangUp = true;
    param->onClose = [this] { ClearQianFangUpSelectedPlotHighlight(); };
    param->switchSelected = [this, plots](int index) { HighlightQianFangUpSelectedPlot(plots, index); };
    param->conformSelected = [this, plots](int index) {
        ClearQianFangUpSelectedPlotHighlight();
        Plot plot;
        if (!TryGetPlotAtIndex(plots, index, plot)) return UseCardDone();
        RaisePlot(CardType::QianFangUp, plot);
    };
    GameUIMgr::Instance()->ShowPanel("UISelectPlot", param);
}

void PlayerCardService::HighlightQianFangUpSelectedPlot(const Plots& plots, int selectedIndex) {
    Plot selected;
    if (!TryGetPlotAtIndex(plots, selectedIndex, selected)) return ClearQianFangUpSelectedPlotHighlight();
    const Squares squares = GetPlotIds(plots);
    for (int square : _qianFangUpHighlightedPlotIds)
        if (!engine::Contains(squares, square)) RestoreTrapColor(square);
    _qianFangUpHighlightedPlotIds = squares;
    LedSequenceRunner::SetSelectPlotCandidateState(squares, selected->id);
}

void PlayerCardService::ClearQianFangUpSelectedPlotHighlight() {
    const Squares squares = std::exchange(_qianFangUpHighlightedPlotIds, {});
    if (squares.empty()) return;
    LedSequenceRunner::StopSelectPlotCandidateBlink(false);
    for (int square : squares) RestoreTrapColor(square);
}

void PlayerCardService::RestoreTrapColor(int square) {
    auto& lights = LedMgr::Instance()->BoardLedController();
    lights.StopPlotAnim(square);
    lights.SetPlotTrapColor(Board().GetPlotData(square));
}

// --- One of the squares ahead. The light of the choice moves with it, and the last one ends before the
// square falls.

void PlayerCardService::QianFangDown() {
    Plots plots = GetSixPlots();
    std::erase(plots, nullptr);
    SortSelectPlotsByMoveDirection(plots);
    if (GetBotPlotCandidates(CardType::QianFangDown).empty()) return UseCardDone();
    PrepareForwardPlotSelection();
    const auto param = MakePlotChoice(CardType::QianFangDown, plots);
    param->isQianFangDown = true;
    param->canConfirm = [this] { return CanConfirmForwardPlotSelection(); };
    param->switchSelected = [this, plots](int index) {
        Plot plot;
        if (TryGetPlotAtIndex(plots, index, plot))
            StartForwardPlotSelectionEffect(LedSequenceRunner::ForwardDowngradeSelectTarget(
                _player->curPos, plot->id, IsSelectPlotSortClockwise()));
    };
    param->conformSelected = [this, plots](int index) {
        Plot plot;
        if (!TryGetPlotAtIndex(plots, index, plot)) return UseCardDone();
        const auto change =
            Change(UIPlotChangeType::Down, "PlayerCardService.text21", {plot}, [this] { UseCardDone(); });
        StartForwardPlotConfirmEffect(LedSequenceRunner::ForwardDowngradeConfirmTarget(
                                          _player->curPos, plot->id, IsSelectPlotSortClockwise()),
                                      [change] {
                                          EndWith(CardType::QianFangDown,
                                                  [change] { UIPanelMgr::ShowPlotsChangePanel(change); });
                                      });
    };
    GameUIMgr::Instance()->ShowPanel("UISelectPlot", param);
}

void PlayerCardService::PrepareForwardPlotSelection() {
    std::exchange(_forwardPlotOpeningLedCoroutine, {}).Stop();
    std::exchange(_forwardPlotSelectionLedCoroutine, {}).Stop();
    _isForwardPlotOpeningEffectReady = true;
    _isForwardPlotConfirming = false;
}

void PlayerCardService::StartForwardPlotSelectionEffect(Routine effect) {
    if (_isForwardPlotConfirming) return;
    _forwardPlotSelectionLedCoroutine.Stop();
    _forwardPlotSelectionLedCoroutine =
        CoroutineCaller::Instance()->Call(PlayAfterForwardPlotOpening(std::move(effect)));
}

engine::Routine PlayerCardService::PlayAfterForwardPlotOpening(Routine effect) {
    co_await _forwardPlotOpeningLedCoroutine;
    co_await std::move(effect);
}

void PlayerCardService::StartForwardPlotConfirmEffect(Routine effect, Action onComplete) {
    _isForwardPlotConfirming = true;
    CoroutineCaller::Instance()->Call(PlayForwardPlotConfirm(std::move(effect), std::move(onComplete)));
}

engine::Routine PlayerCardService::PlayForwardPlotConfirm(Routine effect, Action onComplete) {
    co_await engine::NextFrame();
    std::exchange(_forwardPlotSelectionLedCoroutine, {}).Stop();
    co_await PlayAfterForwardPlotOpening(std::move(effect));
    onComplete();
}

}  // namespace Zantor
