// The toll of the special street as a tour: the payer drives from house to house, and at each he pays its
// owner or learns why nothing is due. The board shows the way. All the money moves at the end, at once.
#pragma once
#include <set>

#include "engine/animation/Tween.h"
#include "foundation/panels/PanelFrame.h"
#include "led/engine/LedEffect.h"
#include "ui/panels/property/SpecialExpenseRules.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class MoneyCounter;
class PlayerWithCash;
class RoleSpinePlayer;
class SpecailPlotItem;
class UIRentHouseGlow;

class UISpecialExpense : public PanelAbout<UISpecialExpenseParam> {
public:
    static constexpr float OpenRoadMoveSeconds = 0.2f, RoadStartOffsetY = -250, WaitBeforePaySeconds = 0.2f,
                           CashMoveToCenterSeconds = 0.22f, CashMoveToReceiverSeconds = 0.22f,
                           PlotIntervalSeconds = 0.02f, GoBrokeDelaySeconds = 0.5f,
                           SettlementCompleteDelaySeconds = 0.15f, CloseDelaySeconds = 0.2f,
                           TipDisplaySeconds = 0.8f;

    // The squares between two stops, clockwise.
    static std::vector<int> GetExpenseTravelPath(int from, int to);
    // How fast the light runs along a way of so many squares, and the car with it.
    static int GetTravelMsPerSquare(int hop);
    static int GetNoteCount(int amount);

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(UISpecialExpenseParam& last) override;
    void Replaced(UISpecialExpenseParam& earlier) override { Answer(earlier); }

private:
    using Entry = SpecialPlotExpenseEntry;

    void InitView();
    void InitGetRoleSpines();
    RoleSpinePlayer* FigureOf(const std::shared_ptr<PlayerData>& owner) const;

    // The tour.
    engine::Routine ProcessExpenses();
    engine::Routine ShowGuide();
    engine::Routine DriveTo(std::size_t stop);
    engine::Routine MoveCarToPlot(std::size_t stop, double seconds);
    void Pay(const UISpecialExpenseParam& about);

    // What happens at a stop.
    engine::Routine PlaySingleExpenseAnim(std::size_t stop);
    engine::Routine PlayInsufficientCashAnim(int amount);
    engine::Sequence FlyCash(SpecailPlotItem& house, int amount);
    void PlayReceiverPulse(const std::shared_ptr<PlayerData>& owner);
    void RestReceivers();
    void ShowReason(const std::string& reason);
    void PlayOpenRoadTween();

    // The board's lights.
    void SetStreetLights();
    void StartExpenseBlink(const PlotData& plot);
    RGBColor GetExpenseSquareColor(int square, RGBColor otherwise) const;
    void FillPath(const std::vector<int>& squares, int speedMs);
    void KeepExpensePathFilled(const std::vector<int>& squares);
    engine::Routine ExtinguishExpensePath(std::vector<int> squares, double stepSeconds);
    void StopExpenseLights();

    SpecialExpenseRules::Entries expenseEntries;  // the stops, in the order of the tour
    std::vector<std::shared_ptr<PlotData>> street;
    int totalPaid = 0;  // what the stops have charged so far
    TollPayment payment;
    bool isPaid = false;

    LedEffect expenseLightActor, expenseFillActor;
    std::set<int> expenseTouchedSquares;  // in the payer's colour, which is not theirs
    bool expenseLightsStarted = false;

    engine::Tween receiverPulse;
    engine::Ref<engine::SceneObject> countPlate, tipsPlate, road;
    engine::Ref<engine::Image> bg, podium, roleCar, cashIcon;
    engine::Ref<engine::Text> cityName, tips;
    engine::Ref<MoneyCounter> count;
    engine::Ref<PlayerWithCash> giveRole;
    engine::Ref<UIRentHouseGlow> rentHouseGlow;
    std::vector<engine::Ref<engine::Image>> podiums, notes;
    std::vector<engine::Ref<RoleSpinePlayer>> getRoleSpines;
    std::vector<engine::Ref<SpecailPlotItem>> specailPlotItems;
};

}  // namespace Zantor
