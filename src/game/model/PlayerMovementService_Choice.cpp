// After the dice: move cards and the frog let the player choose where the move ends.
#include "engine/core/Clock.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlayerServices.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RolePassiveUtil.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UISelectPlotParam.h"

namespace Zantor {

struct PlayerMovementService::DestinationChoice {
    using Squares = const std::vector<int>&;

    Plots plots;
    const CardItem* card = nullptr;
    std::vector<int> passiveWaPlotIds;
    std::map<int, int> passiveWaOffsets;
    std::function<void(Squares candidates, int selected)> light;
    std::function<engine::Routine(Squares candidates, int chosen)> confirmLight;
    bool withoutStepsBefore = false;  // the dice's steps don't count besides the chosen ones
    Action onConfirmed;
};

void PlayerMovementService::ContinueAfterDiceResultMove() {
    if (!_player->CardService().ActivePathTrap()) CheckChongFengOrChooseDistination();
}

void PlayerMovementService::CheckChongFengOrChooseDistination() {
    if (_player->DoubleStepRound > 0)
        DoubelStep();
    else if (_player->GuanXingRound > 0)
        GuanXing();
    else if (_player->ChooseDistinationRound > 0)
        ChooseDistination();
    else if (pendingSprintJumpFrogPassive)
        SprintJumpFrogPassive();
    else if (!jumpFrogPassiveRolledForMoveCard && RolePassiveUtil::TryTriggerJumpFrogPassive(_player))
        JumpFrogPassive();
    else
        GotoWaitPickupPiece();
}

void PlayerMovementService::GotoWaitPickupPiece() {
    engine::LogInfo("[{0:yyyy-MM-dd HH:mm:ss.fff}] [骰子结果] 切换前往状态", engine::Clock::LocalNow());
    ChangeToWaitMovePieceAfterPassCardShop();
}

void PlayerMovementService::ConfirmDestination(engine::Routine lights) {
    destinationLights = CoroutineCaller::Instance()->Call(std::move(lights));
}

bool PlayerMovementService::HasPriorityMoveCardSelection() const {
    return _player->DoubleStepRound > 0 || _player->GuanXingRound > 0 || _player->ChooseDistinationRound > 0;
}

void PlayerMovementService::ClearPendingMoveCardJumpFrogPassive() {
    jumpFrogPassiveRolledForMoveCard = pendingSprintJumpFrogPassive = false;
    pendingSprintJumpFrogAddStep = 0;
}

std::shared_ptr<PlotData> PlayerMovementService::GetCurrentDirectionPlotByStep(int step) const {
    if (ConfigMgr::PlotCount < 1) return nullptr;
    const int steps = std::max(0, step);
    return GameControlMgr::Instance()->PlotMgr().GetPlotData(
        Ring::Step(_player->curPos, steps, TravelsClockwise()));
}

PlayerMovementService::Plots PlayerMovementService::BuildCurrentDirectionPlotsBySteps(
    const std::vector<int>& steps) const {
    Plots plots;
    for (int step : steps)
        if (auto plot = GetCurrentDirectionPlotByStep(step)) engine::AddOnce(plots, plot);
    return plots;
}

std::vector<int> PlayerMovementService::BuildPassiveWaPlotIds(const std::vector<int>& candidateSteps,
                                                              const std::vector<int>& baseSteps) const {
    const Plots base = BuildCurrentDirectionPlotsBySteps(baseSteps);
    std::vector<int> ids;
    for (auto& plot : BuildCurrentDirectionPlotsBySteps(candidateSteps))
        if (!engine::Contains(base, plot)) ids.push_back(plot->id);
    return ids;
}

std::map<int, int> PlayerMovementService::BuildJumpFrogOffsets(int basePlotId) const {
    const bool clockwise = TravelsClockwise();
    return {{Ring::Step(basePlotId, 1, !clockwise), -1}, {Ring::Step(basePlotId, 1, clockwise), 1}};
}

int PlayerMovementService::GetCurrentDirectionStepToPlot(int plotId) const {
    return Ring::Distance(_player->curPos, plotId, TravelsClockwise());
}

bool PlayerMovementService::IsSelectPlotSortClockwise() const {
    return TravelsClockwise();
}

void PlayerMovementService::SortSelectPlotsByMoveDirection(Plots& plots) const {
    UISelectPlotParam::SortPlotsByPhysicalDirection(plots, _player->curPos, IsSelectPlotSortClockwise());
}

// The destination of the dice gives way to another. An undo takes both back.
void PlayerMovementService::ReplaceDestination(int moveStep, bool withoutStepsBefore) {
    const int preliminary = _player->curMoveStep, total = _player->totalMoveStep,
              passStart = _player->passStartMoveStep, passCardShop = _player->passCardShopMoveStep;
    triggerBombDuckDileiWithoutStoppingForCurrentMove = false;
    ClearPendingPathTrapState();
    if (!CheckPath(moveStep)) GoSteps(moveStep, false);
    if (withoutStepsBefore) ReplacePreliminaryMoveStep(*_player, preliminary, total, passStart, passCardShop);
}

void PlayerMovementService::ShowDestinationChoice(DestinationChoice choice) {
    if (choice.plots.empty()) {
        ClearPendingMoveCardJumpFrogPassive();
        GotoWaitPickupPiece();
        return;
    }
    SortSelectPlotsByMoveDirection(choice.plots);
    std::vector<int> candidates;
    for (auto& plot : choice.plots) candidates.push_back(plot->id);

    auto param = std::make_shared<UISelectPlotParam>();
    param->isMovementDestination = true;
    param->cardItem = choice.card;
    param->plots = choice.plots;
    param->currentPlotId = _player->curPos;
    param->sortClockwise = IsSelectPlotSortClockwise();
    param->passiveWaPlotIds = choice.passiveWaPlotIds;
    param->passiveWaOffsets = choice.passiveWaOffsets;
    param->switchSelected = [candidates, light = choice.light](int index) {
        light(candidates, candidates.at(static_cast<std::size_t>(index)));
    };
    param->conformSelected = [this, candidates, choice](int index) {
        const int chosen = candidates.at(static_cast<std::size_t>(index));
        ConfirmDestination(choice.confirmLight(candidates, chosen));
        ReplaceDestination(GetCurrentDirectionStepToPlot(chosen), choice.withoutStepsBefore);
        choice.onConfirmed();
    };
    GameUIMgr::Instance()->ShowPanel("UISelectPlot", param);
}

void PlayerMovementService::DoubelStep() {
    SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/stepdouble.mp3");
    if (RolePassiveUtil::TryTriggerJumpFrogPassive(_player)) {
        StepDoubleJumpFrogPassive();
        return;
    }
    ReplaceDestination(GetDiceMoveStep() * 2, true);
    EnsureCurrentMovePassPlotTriggers();
    engine::LogInfo("步数翻倍");
    GotoWaitPickupPiece();
}

void PlayerMovementService::StepDoubleJumpFrogPassive() {
    ShowJumpFrogMoveStepSelection(GetDiceMoveStep() * 2, [this] {
        EnsureCurrentMovePassPlotTriggers();
        GotoWaitPickupPiece();
    });
}

void PlayerMovementService::SprintJumpFrogPassive() {
    ShowJumpFrogMoveStepSelection(pendingSprintJumpFrogAddStep + GetDiceMoveStep(),
                                  [this] { ResolvePathTrapOrGotoWaitPickupPiece(); });
}

void PlayerMovementService::ShowJumpFrogMoveStepSelection(int baseStep, Action onConfirmAfterSetNextPos) {
    const std::vector<int> steps{baseStep - 1, baseStep, baseStep + 1};
    const CardType card = _player->DoubleStepRound >= 1 ? CardType::StepDouble : CardType::Sprint;
    const int from = _player->curPos;
    const bool clockwise = TravelsClockwise();
    DestinationChoice choice;
    choice.plots = BuildCurrentDirectionPlotsBySteps(steps);
    choice.card = ConfigMgr::Instance()->GetCardItem(static_cast<int>(card));
    choice.passiveWaPlotIds = BuildPassiveWaPlotIds(steps, {baseStep});
    choice.passiveWaOffsets = BuildJumpFrogOffsets(Ring::Step(from, baseStep, clockwise));
    choice.light = LedSequenceRunner::SetSelectPlotCandidateState;
    choice.confirmLight = [from, clockwise](auto& candidates, int chosen) {
        return LedSequenceRunner::SuiXinConfirmTarget(from, candidates, chosen, clockwise);
    };
    choice.withoutStepsBefore = true;
    choice.onConfirmed = [this, onConfirmAfterSetNextPos] {
        ClearPendingMoveCardJumpFrogPassive();
        onConfirmAfterSetNextPos();
    };
    ShowDestinationChoice(std::move(choice));
}

void PlayerMovementService::GuanXing() {
    SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/chongfeng.mp3");
    const int from = _player->curPos, diceTarget = _player->nextPos;
    const bool clockwise = TravelsClockwise();
    const int diceStep = GetCurrentDirectionStepToPlot(diceTarget);
    std::vector<int> steps;
    for (int more = 0; more <= GuanXingExtraRange; ++more) steps.push_back(diceStep + more);

    DestinationChoice choice;
    choice.plots = BuildCurrentDirectionPlotsBySteps(steps);
    choice.card = ConfigMgr::Instance()->GetCardItem(static_cast<int>(CardType::GuanXing));
    choice.light = [diceTarget, clockwise](auto& candidates, int selected) {
        LedSequenceRunner::GuanXingSelectTarget(diceTarget, candidates, selected, clockwise);
    };
    choice.confirmLight = [from, diceTarget, clockwise](auto& candidates, int chosen) {
        return LedSequenceRunner::GuanXingConfirmTarget(from, diceTarget, candidates, chosen, clockwise);
    };
    choice.onConfirmed = [this] { GotoWaitPickupPiece(); };
    ShowDestinationChoice(std::move(choice));
}

// Go by the sum or by either die. The way is looked at only now.
void PlayerMovementService::ChooseDistination() {
    SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/suixin.mp3");
    const int from = _player->curPos;
    const bool clockwise = TravelsClockwise();
    DestinationChoice choice;
    choice.plots =
        BuildCurrentDirectionPlotsBySteps({_player->dice1 + _player->dice2, _player->dice1, _player->dice2});
    choice.card = ConfigMgr::Instance()->GetCardItem(static_cast<int>(CardType::SuiXin));
    choice.light = LedSequenceRunner::SetSelectPlotCandidateState;
    choice.confirmLight = [from, clockwise](auto& candidates, int chosen) {
        return LedSequenceRunner::SuiXinConfirmTarget(from, candidates, chosen, clockwise);
    };
    choice.withoutStepsBefore = true;
    choice.onConfirmed = [this] { ResolvePathTrapOrGotoWaitPickupPiece(); };
    ShowDestinationChoice(std::move(choice));
}

void PlayerMovementService::JumpFrogPassive() {
    const int from = _player->curPos, diceTarget = _player->nextPos;
    const bool clockwise = TravelsClockwise();
    const int diceStep = GetCurrentDirectionStepToPlot(diceTarget);
    DestinationChoice choice;
    choice.plots = BuildCurrentDirectionPlotsBySteps({diceStep - 1, diceStep, diceStep + 1});
    for (auto& plot : choice.plots) choice.passiveWaPlotIds.push_back(plot->id);
    choice.passiveWaOffsets = BuildJumpFrogOffsets(diceTarget);
    choice.light = [diceTarget, clockwise](auto&, int selected) {
        LedSequenceRunner::JumpFrogSelectTarget(diceTarget, selected, clockwise);
    };
    choice.confirmLight = [from, diceTarget, clockwise](auto&, int chosen) {
        return LedSequenceRunner::JumpFrogConfirmTarget(from, diceTarget, chosen, clockwise);
    };
    choice.onConfirmed = [this] { GotoWaitPickupPiece(); };
    ShowDestinationChoice(std::move(choice));
}

}  // namespace Zantor
