// A wheel that is played with a die: a strip of cells, and the die in its middle. While the real die is up, a
// light runs over the cells; whoever opened the wheel says where it stops.
//
//     wheel->InitLeft_Prison(penalties);
//     wheel->PiecePickUpAnim();
//     wheel->PieceStop(face, cell);
#pragma once
#include <vector>

#include "dice_view/views/MainUIQuestionDice3DView.h"
#include "engine/scene/Component.h"

namespace Zantor {

struct LuckyWheelData;
struct PrisonData;
class LuckyWheelDice3DView;
class LuckyWheelItem;

class LuckyWheelParent : public engine::Component {
public:
    // Cells beyond the list keep what they show.
    void InitLeft_Prison(const std::vector<const PrisonData*>& penalties);
    void InitLeft_LuckyWheel(const std::vector<const LuckyWheelData*>& prizes);
    void InitRight(const std::vector<int>& coefficients);  // with the black die
    void InitPrice(const std::vector<int>& prices);
    void InitPropLevels(const std::vector<int>& cardLevels);

    void PiecePickUpAnim();
    void PieceStop(int dice, int stopIndex);
    void StopMoveAnim() { moveCoroutine.Stop(); }

    int HighlightedIndex() const { return highlightedIndex; }
    const std::vector<engine::Ref<LuckyWheelItem>>& Items() const { return luckyWheelItems; }

    void Bind(engine::Binder& bind) override;
    void OnDisabled() override { StopMoveAnim(); }

private:
    template <class Entry, class Show>
    void Fill(const std::vector<Entry>& entries, Show show);
    void SetDiceState(bool showQuestion);
    void EnsureDiceViews();
    engine::Routine MoveHighlight();
    void Highlight(int index);

    engine::Ref<engine::SceneObject> question;  // where the die lies; "?" before the throw
    std::vector<engine::Ref<LuckyWheelItem>> luckyWheelItems;
    std::string dicePrefab;
    MainUIQuestionDice3DView::ModelAssets questionDiceAssets;
    bool blackDice = false;
    float DiceStopDisplayDuration = 0;  // the die has come to rest by then

    engine::Ref<LuckyWheelDice3DView> dice3DView;
    int highlightedIndex = 0;
    engine::RoutineHandle moveCoroutine;
    bool reportedMissingDice = false;
};

}  // namespace Zantor
