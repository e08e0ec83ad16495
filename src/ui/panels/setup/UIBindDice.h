// The first step of a new game: both dice are charged, one after the other, or paired when they are smart
// ones. Then they are thrown once, and the sum says who begins.
//
// How far that is stands in GameControlMgr::BindDiceProcedure. The message centre and the board's processor
// move it on, too, and tell this panel of each throw.
#pragma once
#include "dice_view/views/MainUIQuestionDice3DView.h"
#include "foundation/panels/PanelFrame.h"

namespace engine {
class SkeletonGraphic;
class Text;
}  // namespace engine

namespace Zantor {

struct BatteryLevelChanged;
struct DeviceRemovedChargeEvent;
struct DevicePlaceChargeEvent;
struct DiceChargeCanceledEvent;
struct DiceChargeDoneEvent;
struct DicePlaceChargeEvent;
struct DuplicateDiceChargeEvent;
class LuckyWheelDice3DView;
class SpecialDiceSelectionView;
class TestDiceItem;

class UIBindDice : public PanelAbout<> {
public:
    // Which dice have been seen moving; one may have come to rest too soon.
    void ShowBindingMotionProgress(bool firstRolling, bool secondRolling, bool stoppedEarly);
    void CheckTwoDiceRolling() { PleaseThrowOutDice(); }
    void OnThrowDiceResult(int dice1, int dice2);

    // Who begins when the dice show so much.
    static std::string GetActionOrderTips(int diceTotal);

    void OnBack() override {}
    void OnLateUpdate() override;
    void OnCreated() override;
    void OnDestroyed() override;
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;

private:
    using Node = engine::Ref<engine::SceneObject>;
    static constexpr int DiceCount = 2;

    void Begin();
    void ResetBindDiceView();
    void UpdateTips(const std::string& tips);
    void AskForDie();
    void PointTo(int slot);
    void SetDiceStateLayout(int die, Node slot);

    void OnDevicePlaced(const DevicePlaceChargeEvent& event);
    void OnBatteryLevel(const BatteryLevelChanged& event);
    void OnDicePlaced(const DicePlaceChargeEvent& event);
    void OnDiceDone(const DiceChargeDoneEvent& event);
    void OnDiceCanceled(const DiceChargeCanceledEvent& event);
    void OnDeviceRemoved(const DeviceRemovedChargeEvent& event);
    void OnDuplicate(const DuplicateDiceChargeEvent& event);
    bool TakesDice() const;
    void ContinueAfterChargePresentation();
    void ResetChargingSlot();

    engine::Routine WaitForSpecialDice();
    void OnSpecialDiceChanged();

    void PleasePickUpDice();
    void PleaseThrowOutDice();
    void StopBobbing();
    engine::Routine BindDone();

    void BindTrial(engine::Binder& bind);
    void StartTrialGame();

    std::vector<engine::Ref<TestDiceItem>> diceItems;
    engine::Ref<engine::Text> chargingtips;
    std::vector<Node> arrows, lights;  // of the slot whose turn it is
    std::vector<engine::Ref<engine::SkeletonGraphic>> crowd;
    Node state1, state2, state3, views;
    Node state1_dice1, state1_dice2, dice1_rolling, dice2_rolling, state3_dice1, state3_dice2;
    std::string whiteDie, blackDie;
    MainUIQuestionDice3DView::ModelAssets questionDiceAssets;

    engine::Ref<LuckyWheelDice3DView> dice3DViews[DiceCount];
    engine::Vector2 basePositions[DiceCount];
    int placeDiceIndex = 0;       // the slot that takes the next die; 2: both are done
    int _chargingDiceIndex = -1;  // among the board's dice
    bool isSensed_ = false;       // something lies on the charger, and isn't known yet
    bool _chargeCompletionPending = false, resultPresentationPending = false;
    bool _usingSpecialDice = false;
    engine::Ref<SpecialDiceSelectionView> _specialDiceSelection;
    int statusListener_ = -1;
    int trialIndex = 0, trialId = 4;  // the next die of a developer's trial
};

}  // namespace Zantor
