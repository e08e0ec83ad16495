// The main screen's dice in a match at the simulated table.
#include "board_link/TableTest.h"
#include "dice_view/roller/DiceRemap.h"
#include "dice_view/roller/SmartDiceRoller.h"
#include "engine/scene/Scene.h"
#include "support/Rounds.h"
#include "thin_panels/ThinPanel.h"

namespace Zantor {
namespace {

class LongScreenDice : public TableTest {
protected:
    LongScreenDice() { ThinPanel::StandInForAll(false); }

    // What lies on the screen; empty while a die still moves.
    static std::string Faces() {
        std::string faces;
        auto* rig = engine::Scene::App().Find("Main UI Dice Render Rig", true);
        if (!rig) return "";
        for (engine::SceneObject* child : rig->Children()) {
            auto* die = child->Get<SmartDiceRoller>();
            if (die->State() != SmartDiceRoller::Phase::Result) return "";
            faces += std::to_string(Dice::TopFace(*die->body, die->faceAnchors, {0, 1, 0}));
        }
        return faces;
    }
};

TEST_F(LongScreenDice, LieAsThoseOfTheTable) {
    Connect();
    Begin(2);
    engine::RandomGenerator draws(3);
    for (int i = 0; i < Rounds(500); ++i) {
        for (auto& player : control.PlayerMgr().PlayerDatas()) player->cash = 1000000;  // nobody leaves
        const int first = draws.Range(1, 7), second = first % 6 + 1;
        Do("throw " + std::to_string(first) + " " + std::to_string(second));
        ASSERT_TRUE(StepUntil(20, [] { return !Faces().empty(); })) << i;
        EXPECT_EQ(Faces(), std::to_string(first * 10 + second)) << i;
        // The frog may ask where to jump.
        StepUntil(20, [&] {
            return Now() == State::WaitMovePiece || GameUIMgr::Instance()->IsActive("UISelectPlot");
        });
        StepFor(1);
        if (Now() != State::WaitMovePiece) Do("button 2");
        ASSERT_TRUE(StepUntilState(State::WaitMovePiece)) << i;
        StepFor(1);
        MoveCurrentPiece();
        StepFor(3);
        // Whatever the square asks is answered. In the shop, the left button goes to the way out; the news
        // may send the piece on.
        for (int k = 0; k < 20 && Now() != State::WaitUsePropOrThrowDice; ++k) {
            if (Now() == State::WaitMovePiece) MoveCurrentPiece();
            if (Now() == State::EnterPrisonPlot) Do("throw");
            Do(k % 2 == 0 ? "button 1" : "button 2");
            StepFor(2);
        }
        ASSERT_EQ(Now(), State::WaitUsePropOrThrowDice) << i;
        StepFor(3);
    }
}

}  // namespace
}  // namespace Zantor
