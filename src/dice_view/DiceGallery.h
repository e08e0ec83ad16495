// Every way in which dice are shown, on one page that moves by itself: to look at, and to see how each view
// is set up. tools/panel_shot Examples/DiceGallery dice.png --every 0.1
#pragma once
#include "dice_view/views/MainUIDice3DView.h"
#include "dice_view/views/MainUIQuestionDice3DView.h"

namespace Zantor {

class LuckyWheelDice3DView;
class TestDiceItem;

class DiceGallery : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override;

private:
    engine::Routine ThrowAgainAndAgain();
    engine::Routine StopAgainAndAgain();

    std::string mainDicePrefab, mainBlackDicePrefab;
    MainUIQuestionDice3DView::ModelAssets questionDiceAssets;
    using Node = engine::Ref<engine::SceneObject>;
    Node rollingState, question1, question2, slot;
    engine::Ref<engine::SkeletonGraphic> result1, result2;
    std::vector<engine::Ref<TestDiceItem>> charging;
    engine::Ref<MainUIDice3DView> mainDice;
    engine::Ref<LuckyWheelDice3DView> oneDie;
};

}  // namespace Zantor
