// Cards that raise and lower squares. Until they have their effects, they are used up for nothing.
#include "cards/PlayerCardService.h"
#include "game/model/PlayerData.h"

namespace Zantor {

PlayerCardService::Plots PlayerCardService::GetQianFangUpCandidatePlots() const {
    return {};
}
bool PlayerCardService::IsSelectPlotSortClockwise() const {
    return _player->FanZhuanRound < 1;
}

void PlayerCardService::HighlightQianFangUpSelectedPlot(const Plots& plots, int selectedIndex) {}
void PlayerCardService::ClearQianFangUpSelectedPlotHighlight() {}
void PlayerCardService::PrepareForwardPlotSelection() {}
bool PlayerCardService::CanConfirmForwardPlotSelection() const {
    return _isForwardPlotOpeningEffectReady;
}
void PlayerCardService::StartForwardPlotOpeningEffect(Routine effect) {}
void PlayerCardService::StartForwardPlotSelectionEffect(Routine effect) {}
void PlayerCardService::StartForwardPlotConfirmEffect(Routine effect, Action onComplete) {
    if (onComplete) onComplete();
}
PlayerCardService::Action PlayerCardService::CreateUpgradeCardCompletion(const Plot& plot) {
    return [this] { UseCardDone(); };
}
void PlayerCardService::ShowStreetCompletionUpgradePanel(const Plots& plots, Action onClose) {
    if (onClose) onClose();
}

void PlayerCardService::PlotUp() {
    UseCardDone();
}
void PlayerCardService::PlotDown() {
    UseCardDone();
}
void PlayerCardService::QianFangUp() {
    UseCardDone();
}
void PlayerCardService::QianFangDown() {
    UseCardDone();
}
void PlayerCardService::StreetUp() {
    UseCardDone();
}
void PlayerCardService::StreetDown() {
    UseCardDone();
}

}  // namespace Zantor
