// Cards that send the piece to one square. Once the destination is set, the turn belongs to the move.
#include "board_link/MessageProcessor.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UICardSpinePresentationParam.h"
#include "ui/panels/cards/UIDanGongParam.h"
#include "ui/panels/cards/UIFateCoinParam.h"
#include "ui/panels/cards/UISelectPlotParam.h"

namespace Zantor {
namespace {

using engine::LogInfo;

constexpr std::size_t TaxiCandidateCount = 3, RandomTeleportCandidateCount = 3;

void Show(const char* panel, std::shared_ptr<PanelParam> param) {
    GameUIMgr::Instance()->ShowPanel(panel, std::move(param));
}

PlotMgr& Board() {
    return GameControlMgr::Instance()->PlotMgr();
}

}  // namespace

// Sets the destination but does not start the move; StartMove must follow. Follow and Slingshot
// have marked the round before they come here, so the marking has to bear a second call.
void PlayerCardService::MoveByCard(int square) {
    MarkMoveCardUsedThisRound();
    _player->MovementService().SetCardDestinationByShortestPath(square);
    _player->ForceCurrentPlotSettlement = _player->curPos == square;  // without a step, nothing else would
}

void PlayerCardService::StartMove() {
    // The move is set waiting before the callback runs, so whoever is told that the card is done
    // already finds the turn in that state. Cards that move nobody end with UseCardDone instead.
    _player->MovementService().ChangeToWaitMovePieceAfterPassCardShop();
    NotifyUseCardDoneCallback();
}

// --- Lists of squares.

PlayerCardService::Plots PlayerCardService::GetSixPlots() const {
    // What the lookup returns is added untested, so entry 0 is one step ahead and entry 5 is six.
    // Nulls keep their place; a caller who drops them loses this link between index and step.
    Plots ahead;
    for (int step = 1; step <= 6; ++step)
        ahead.push_back(_player->MovementService().GetCurrentDirectionPlotByStep(step));
    return ahead;
}

// Null entries are left out, so the positions match those in the plots only if the list had no
// nulls.
PlayerCardService::Squares PlayerCardService::GetPlotIds(const Plots& plots) {
    Squares ids;
    for (auto& plot : plots)
        if (plot) ids.push_back(plot->id);
    return ids;
}

// A bad index gives false and sets plotId to -1, so no id from an earlier call is left behind.
bool PlayerCardService::TryGetPlotIdAtIndex(const Plots& plots, int index, int& plotId) {
    Plot plot;
    const bool found = TryGetPlotAtIndex(plots, index, plot);
    plotId = found ? plot->id : -1;
    return found;
}

std::string PlayerCardService::FormatPlotIds(const Squares& plotIds) {
    std::string text;
    for (int id : plotIds) text += (text.empty() ? "" : ",") + std::to_string(id);
    return text;
}

std::shared_ptr<UISelectPlotParam> PlayerCardService::MakePlotChoice(CardType card,
                                                                     const Plots& plots) const {
    auto param = std::make_shared<UISelectPlotParam>();
    param->cardItem = ConfigMgr::Instance()->GetCardItem(static_cast<int>(card));
    param->plots = plots;
    param->currentPlotId = _player->curPos;
    param->sortClockwise = IsSelectPlotSortClockwise();
    return param;
}

std::shared_ptr<UISelectPlotParam> PlayerCardService::MakeDestinationChoice(CardType card,
                                                                            const Plots& plots) const {
    auto param = MakePlotChoice(card, plots);
    param->isMovementDestination = true;
    return param;
}

// --- The taxi stops at one of the next squares.

void PlayerCardService::ShowTaxiPanel() {
    Plots plots = GetSixPlots();
    // Cut to three before the nulls are removed. The other way round, a missing square would let
    // the fourth one in and the taxi would go too far; this way there is one choice fewer.
    plots.resize(TaxiCandidateCount);
    std::erase(plots, nullptr);
    if (plots.empty()) return UseCardDone();
    // Sorted before the list is copied into the callbacks, because the panel answers with an index
    // into this order.
    SortSelectPlotsByMoveDirection(plots);

    const std::string candidates = FormatPlotIds(GetPlotIds(plots));
    const int start = _player->curPos;
    // Both a choice and the panel's close end the lights.
    const auto stop = [plots, start, stopped = std::make_shared<bool>(false)] {
        // The callbacks hold copies of this lambda, but they share one flag through the pointer.
        // The first to run cancels the lights and the others do nothing.
        if (!std::exchange(*stopped, true)) LedSequenceRunner::CancelTaxiSelection(start, plots);
    };
    auto param = MakeDestinationChoice(CardType::DaChe, plots);
    param->onClose = stop;
    param->switchSelected = [plots, candidates](int index) {
        int target = 0;
        if (!TryGetPlotIdAtIndex(plots, index, target)) return;
        LogInfo("[Taxi] Select target={0}, selectedIndex={1}, candidates={2}", target, index, candidates);
        LedSequenceRunner::TaxiSelectDestination(plots, index);
    };
    param->conformSelected = [this, plots, candidates, start, stop](int index) {
        // The lights of the choice end first, even for an index that turns out to be bad. Such an
        // index ends the card without a move.
        stop();
        int target = 0;
        if (!TryGetPlotIdAtIndex(plots, index, target)) return UseCardDone();
        // Comes before the log line, which reads the step count and the next square that this
        // sets.
        MoveByCard(target);
        LogInfo(
            "[Taxi] Confirm target={0}, selectedIndex={1}, step={2}, start={3}, cur={4}, next={5}, "
            "passedStart={6}, candidates={7}",
            target, index, _player->curMoveStep, start, _player->curPos, _player->nextPos,
            _player->IsPassedStart, candidates);
        EndWith(CardType::DaChe, [this] { StartMove(); });
    };
    Show("UISelectPlot", param);
}

// --- The teleport goes to one of three squares that chance has chosen: at most one of them is special.

PlayerCardService::Plots PlayerCardService::GetRandomSixPlots() const {
    // Gives three squares at most, whatever the name says. One special square is always among them
    // if any is left after the filters; the rest come from the shuffled pool.
    Plots pool = Board().PlotDatas(), special;
    // Everything below reads the id and the config without a test, so nulls and squares without a
    // config row must go first.
    std::erase_if(pool, [this](auto& plot) {
        return !plot || plot->id == _player->curPos || !plot->Config() ||
               plot->Config()->type == PlotType::RandomEvent;
    });
    // Done before the special squares are set apart, so that early on a bank or prison in the dear
    // area is kept out as well.
    pool = GetEarlyRoundDestinationPool(pool);
    // The test also collects what it removes. That works because erase_if asks once for each
    // element; the plot must be stored before it is dropped from the pool.
    std::erase_if(pool, [&](auto& plot) {
        const PlotType type = plot->Config()->type;
        const bool isSpecial = type == PlotType::CardShop || type == PlotType::Bank ||
                               type == PlotType::Lottery || type == PlotType::Prison;
        if (isSpecial) special.push_back(plot);
        return isSpecial;
    });
    // Drawn even if there is no special square, but used only when there is one.
    const int pick = engine::Random::Range(0, static_cast<int>(special.size()));
    // The shuffle has to come before the priority. Then chance decides within each group and the
    // preferred squares still lead; a later shuffle would mix them up again.
    engine::Random::Shuffle(pool);
    ApplyManyEmptyPlotPriority(pool);
    // Put in front after all the sorting, so it survives the cut: a pool of 12, 5, 30 and the
    // special square 9 end as 9, 12, 5.
    if (!special.empty()) pool.insert(pool.begin(), special[static_cast<std::size_t>(pick)]);
    // The smaller size is taken because resize would otherwise fill a short list with nulls.
    pool.resize(std::min(pool.size(), RandomTeleportCandidateCount));
    return pool;
}

void PlayerCardService::RandomChuanSong() {
    Plots plots = GetRandomSixPlots();
    if (plots.empty()) return UseCardDone();
    // Orders the squares by the way the piece travels, so the special one no longer stands in
    // front. The same sorted list goes to the presentation and then to the choice, so both show
    // the same squares.
    SortSelectPlotsByMoveDirection(plots);
    auto param = std::make_shared<UICardSpinePresentationParam>();
    param->cardType = CardType::RandomChuanSong;
    param->teleportCandidateSquares = GetPlotIds(plots);
    param->onClose = [this, plots] { ShowTeleportChoice(plots); };
    Show("UICardSpinePresentation", param);
}

void PlayerCardService::ShowTeleportChoice(const Plots& plots) {
    const Squares squares = GetPlotIds(plots);
    auto param = MakeDestinationChoice(CardType::RandomChuanSong, plots);
    param->switchSelected = [plots, squares](int index) {
        int target = 0;
        if (TryGetPlotIdAtIndex(plots, index, target))
            LedSequenceRunner::ChuanSongSelectTarget(squares, target);
    };
    param->conformSelected = [this, plots, squares](int index) {
        int target = 0;
        if (!TryGetPlotIdAtIndex(plots, index, target)) return UseCardDone();
        // The lights are built from the current square and handed over before MoveByCard sets the
        // destination. StartMove runs last, from EndWith.
        _player->MovementService().ConfirmDestination(
            LedSequenceRunner::ChuanSongConfirmTarget(_player->curPos, squares, target));
        MoveByCard(target);
        EndWith(CardType::RandomChuanSong, [this] { StartMove(); });
    };
    Show("UISelectPlot", param);
}

// --- To another player, where he stood when he was chosen.

void PlayerCardService::Follow() {
    Players others = GetOtherPlayers();
    // Players on the same square are no target, since following them would lead nowhere.
    std::erase_if(others, [this](auto& player) { return player->curPos == _player->curPos; });
    ShowRoleCardSelect(CardType::Follow, others, [this](const PlayerPtr& target) {
        // Marked as soon as somebody is chosen, not when the presentation closes, so the card
        // counts for this round while it is still being shown.
        MarkMoveCardUsedThisRound();
        MessageProcessor::Instance()->BeginCardDestinationPresentation();
        auto chase = std::make_shared<UICardSpinePresentationParam>();
        chase->cardType = CardType::Follow;
        chase->chasingRoleId = _player->roleId;
        chase->chasedRoleId = target->roleId;
        chase->onClose = [this, square = target->curPos] {
            MoveByCard(square);
            StartMove();
        };
        Show("UICardSpinePresentation", chase);
    });
}

// --- Across the board.

// The square opposite, seen in the mirror of the board's side; from a corner, the corner across.
int PlayerCardService::GetSlingshotDestination(int square) {
    // Brought onto the ring first, as the side is found by division.
    square = NormalizePlotPos(square);
    // A corner belongs to two sides and the mirror would miss: with nine squares to a side, 0
    // would go to 27 and not to 18, the corner across.
    if (Ring::IsCorner(square)) return Ring::Step(square, Ring::Count / 2, true);
    // The sides are counted from 0, and the even ones face each other, as do the odd ones. With
    // nine squares to a side, 4 goes to 27 - 4 = 23 and 23 back to 4; 12 goes to 45 - 12 = 33.
    // Used twice, it leads back to the start.
    const bool upright = square / Ring::SideLength % 2 == 0;
    return (upright ? 3 : 5) * Ring::SideLength - square;
}

void PlayerCardService::Slingshot() {
    const int target = GetSlingshotDestination(_player->curPos);
    // Tested before the round is marked, so a card without a target does not count as a move.
    if (!Board().GetPlotData(target)) return UseCardDone();
    MarkMoveCardUsedThisRound();
    LogInfo("[卡片][弹弓] 角色{0}：{1}→{2}", _player->roleId, _player->curPos, target);
    auto param = std::make_shared<UIDanGongParam>();
    param->player = _player;
    param->targetSquare = target;
    param->onClose = [this, target] {
        MoveByCard(target);
        StartMove();
    };
    Show("UIDanGong", param);
}

// --- To the wheel or to prison.

PlayerCardService::Plots PlayerCardService::GetFateCoinDestinations() const {
    Plots plots = Board().PlotDatas();
    std::erase_if(plots, [](auto& plot) {
        // The place and the type must both fit, so a square whose config has been changed to
        // something else is left out. Null plots give no config and go too.
        const PlotItem* config =
            plot && (plot->id == Ring::LuckyWheel || plot->id == Ring::Prison) ? plot->Config() : nullptr;
        return !config || (config->type != PlotType::Lottery && config->type != PlotType::Prison);
    });
    return plots;
}

void PlayerCardService::FateCoin() {
    const Plots destinations = GetFateCoinDestinations();
    if (destinations.empty()) {
        engine::LogWarning("[卡片][命运硬币] 未找到幸运转盘或倒霉小屋，结束使用。");
        return UseCardDone();
    }
    // Decided before the panel opens, which only shows the result. With both squares found either
    // may come; with one it is always that. The player's own square is not excluded: MoveByCard
    // then has it settled without a step.
    const int drawn = engine::Random::Range(0, static_cast<int>(destinations.size()));
    const int target = destinations[static_cast<std::size_t>(drawn)]->id;
    LogInfo("[卡片][命运硬币] 角色{0}，{1}→{2}", _player->roleId, _player->curPos, target);
    auto param = std::make_shared<UIFateCoinParam>();
    param->player = _player;
    param->targetSquare = target;
    param->onClose = [this, target] {
        MoveByCard(target);
        StartMove();
    };
    Show("UIFateCoin", param);
}

}  // namespace Zantor
