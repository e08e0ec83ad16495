// The squares of the running game, on the saved game's own list: who owns them, what they cost and what rent
// they bring. A position is a square's id. Unknown squares cost 0 and change nothing.
#pragma once
#include <memory>
#include <vector>

namespace Zantor {

struct PlayerData;
struct PlotData;
class GameControlMgr;

class PlotMgr {
public:
    using Players = std::vector<std::shared_ptr<PlayerData>>;
    using Plots = std::vector<std::shared_ptr<PlotData>>;

    static constexpr int SpecialStreetCountry = 99;

    explicit PlotMgr(GameControlMgr& gameControlMgr) : _gameControlMgr(gameControlMgr) {}

    const Plots& PlotDatas() const;  // the live list; empty without a saved game
    std::shared_ptr<PlotData> GetPlotData(int pos) const;
    int GetPlotLevel(int pos) const;
    int GetPlotOwner(int pos) const;  // a role id; 0 for nobody

    // Streets. A street counts as owned only when it is whole.
    static bool IsStreetPlot(const std::shared_ptr<PlotData>& plot);
    static int GetExpectedStreetPlotCount(const std::shared_ptr<PlotData>& plot);
    Plots GetCityStreetPlots(int pos) const;  // empty for a square of no street
    bool IsCityStreetAllOwner(int pos, int roleId, Plots* street = nullptr) const;

    int GetBuyPrice(int pos) const;
    int GetUpgradeCost(int pos) const;  // of the next level
    int GetUpgradeCostByLevel(int pos, int level) const;
    int GetCityPlotPassExpense(int pos, bool isZhangJia = false) const;   // the rent now, whatever isZhangJia
    int GetRent(const PlotData& plot, int level, int ownerRoleId) const;  // if it were so high, and his
    int GetPlotTotalExpense(int pos) const;                               // what the square has cost

    void ResetPlotData();

    // The buyer's own list of squares is kept by his finance service. Gives the street when this purchase
    // made it whole; its lights are then the caller's business.
    Plots BuyPlot(int roleId, int pos, bool applyRoleProgress, bool playLedEffect = true);
    void UpgradePlot(int pos, bool applyRoleProgress);  // the caller sees to it that there is a next level
    void RecoverPlot(int pos);                          // back to the bank; its level stays

    void ApplyBuyOrUpgradeRoleProgress(const std::shared_ptr<PlotData>& plot, bool applyRoleProgress);
    void ApplyBuyOrUpgradeRoleProgress(const std::shared_ptr<PlayerData>& player,
                                       const std::shared_ptr<PlotData>& plot);

    void PassRound();  // counts the effects on all squares down

    // Where somebody stands is kept by him and by the square: this changes both. Gives the new square.
    std::shared_ptr<PlotData> MovePlayer(PlayerData& player, int square);

    // The squares' owners and the players' positions are what counts; these lists follow them.
    void RebuildPlayerPlotReferences(const Players& players);
    void RebuildPlayerRolesOnPlots(const Players& players);

    void RecoverPlotLed();

private:
    GameControlMgr& _gameControlMgr;
};

}  // namespace Zantor
