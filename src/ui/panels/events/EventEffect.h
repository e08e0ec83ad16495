// What a random event does to the game, without anything that is seen of it.
//
//     const auto effect = EventEffect::Begin(*EventEffect::Choose(nullptr));
//     effect->Finish();
//
// Owners, cards, rests and the way to go change as it begins. Then come its results, each a panel that opens
// and closes again: there squares rise and fall, and cards change hands. At last money moves and the turn
// goes on.
//
// Whoever shows the event opens the results at his own pace and finishes when he closes. Wherever that was,
// Finish sees to all that is still to come: what has been decided happens, and once.
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "foundation/config/ConfigRecords.h"
#include "game/model/PanelRecords.h"
#include "ui/panels/events/RandomEventType.h"
#include "ui/panels/main_screen/UICashChangeData.h"
#include "ui/panels/main_screen/UIPlotChangeType.h"

namespace Zantor {

struct UIPlotChangeParam;

class EventEffect : public std::enable_shared_from_this<EventEffect> {
public:
    using Action = std::function<void()>;
    using Player = std::shared_ptr<PlayerData>;
    using Players = std::vector<Player>;
    using Plot = std::shared_ptr<PlotData>;
    using Plots = std::vector<Plot>;
    using CashChanges = std::vector<UICashChangeData>;

    static const RandomEvent* Find(int id);  // none for an unknown one
    // The wanted event, or a drawn one where there is none, or it can't be. None when no event can happen.
    static const RandomEvent* Choose(const RandomEvent* wanted);
    // For the current player.
    static std::shared_ptr<EventEffect> Begin(const RandomEvent& event);

    const RandomEvent& Event() const { return event; }
    RandomEventType Type() const { return static_cast<RandomEventType>(event.id); }
    const Player& Who() const { return player; }

    // What the board can show of it.
    const Plots& TargetPlots() const { return targetPlots; }
    const std::vector<int>& TargetSquares() const { return targetSquares; }
    bool MovesPiece() const { return movesPiece; }

    bool HasResult() const { return isShowing || !results.empty(); }
    bool IsShowingResult() const { return isShowing; }
    void ShowResult(Action closed = nullptr);  // the next one
    void Finish();

private:
    using Result = std::function<void(Action onClose)>;

    explicit EventEffect(const RandomEvent& event);
    void HandleEvent();
    void ShowCashChanges(const CashChanges& changes);
    void FlushPendingCashChanges();

    // --- Money, rates and rounds
    CashChanges SingleCashChange(int change) const { return {{player, change, false}}; }
    CashChanges SingleInvestChange(int change) const { return {{player, change, true}}; }
    CashChanges GetCollectCashFromOthersChanges(int count) const;
    CashChanges GiveCashToPoorestOtherPlayers(int count) const;
    CashChanges GetGiveCashToEachOtherPlayerChanges(int count) const;
    CashChanges GetEachPlayerCashLossChanges(int count) const;
    CashChanges GetAntiMoneyLaunderingCashChanges() const;
    CashChanges GetInvestReduceAllChanges(float ratio) const;
    CashChanges GetAllPlayersLoseAllCashChanges() const;
    void Rest(int rounds);
    void ChangeRate(int rate);
    void Inflation();
    void FundsFreeze();
    void Misfortune();
    void ShowBadTips(std::string tips);
    static int ShareOf(int amount, float ratio);  // rounded up, and never more than there is

    // --- Squares
    Plots PlotsWhere(const std::function<bool(const PlotData&)>& test) const;
    Plots UpgradablePlotsOf(const Player& owner) const;
    Plot GetNearestPlot(const Plots& plots) const;
    Plots GivePlot(const Player& receiver, const Plot& plot,
                   bool playLedEffect);  // the street, if it is whole now
    void GiveRandomCurrentStreetPlot();
    void AllOwnPlotUp();
    void NearestPlotDown();
    void RecoverNearestPlot();
    void TourismSeason();
    void TourismOffSeason();
    void MiracleBuilding();
    void PublicTreasure();
    Plot GiveRandomNoOwnerPlot(const Player& receiver);
    void AllPlayersGetRandomPlot();
    void AllPlayersRandomPlotUp();
    void CityCard();
    void StreetRevival();
    void ConstructionBoom();
    void PreparePlotUpgradesWithoutPanel(const Plots& plots);
    std::shared_ptr<UIPlotChangeParam> NewPlotChange(const Plots& plots, UIPlotChangeType type,
                                                     const std::string& tips);
    void ShowPlotResult(const Plot& plot, UIPlotChangeType type, const char* tips);
    void ShowPlotResults(const Plots& plots, UIPlotChangeType type, const char* tips,
                         std::optional<int> levels = {});
    void ShowStreetCompletionUpgrade();

    // --- The way to go, and what stands in it
    void MoveForward();
    void TransmitRandomPlot();
    void TransmitRandomSpecialPlot();
    void MoveBackToPreviousPlot();
    void StopMove(int rounds);
    void PlaceRandomRoadblocks(int count);
    void MoveTo(const char* how);

    // --- Cards and charges
    Player GetNearestPlayer() const;
    void GiveRandomCard(const Player& receiver, int level);
    void GiveCurrentStreetPlayersCard(int level);
    void TransferRandomCard(const Player& from, const Player& to, const char* title);
    CashChanges ConvertCardsToCash();
    void RemoveRandomCard();
    void RefreshRandomCards();

    const RandomEvent event;
    const Player player;
    const Players players;  // all of them, in the order of their seats

    Plots targetPlots;
    std::vector<int> targetSquares;
    bool movesPiece = false;

    std::deque<Result> results;
    std::vector<RewardData> rewardDatas;
    Plots completedStreets;  // whole since this event: they rise as the last result
    std::vector<engine::RoutineHandle> completionLights;
    CashChanges pendingCashChanges;
    bool isShowing = false, isLeft = false;
};

}  // namespace Zantor
