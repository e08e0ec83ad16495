// What fingers reach on the screen.
#include "engine/ui/Button.h"
#include "engine/ui/Pointer.h"
#include "game/model/GuideUtil.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"

namespace Zantor {
namespace {

class Touches : public PanelTest {
protected:
    // Of a grid of points on it, those that a finger would reach.
    static double ReachablePart(const engine::SceneObject& button) {
        constexpr int Points = 9;
        const engine::Rect area = button.GetTransform().LocalRect();
        int reached = 0;
        for (int i = 0; i < Points * Points; ++i) {
            const engine::Vector2 part((i % Points + 0.5f) / Points, (i / Points + 0.5f) / Points);
            const engine::Vector3 place(area.x + part.x * area.width, area.y + part.y * area.height, 0);
            const auto* hit = engine::Pointer::ObjectAt(
                button.GetScene(), engine::Vector2(button.GetTransform().ToWorld(place)));
            reached += hit && hit->IsBelow(button);
        }
        return static_cast<double>(reached) / (Points * Points);
    }
};

// The glow of a chosen card, or a figure's arm, must not take what is meant for the button below.
TEST_F(Touches, ReachEachButtonWhereverItIsSeen) {
    for (auto& [panel, module] : UIPanelMgr::Instance()->Panels())
        for (auto& state : PanelSample::StatesOf(panel)) {
            Panels().UnLoadAll();
            const PanelSample sample;
            sample.StartGame();
            GuideUtil::SetGuideEnabled(false);
            Panels().ShowPanel(panel, sample.For(state));
            StepFor(1.6);
            if (!Panels().IsActive(panel)) continue;
            for (auto* button : Panels().GetPanel(panel)->Object().GetAllInChildren<engine::Button>()) {
                if (!button->Object().IsActiveInHierarchy()) continue;
                const double part = ReachablePart(button->Object());
                EXPECT_TRUE(part == 0 || part > 0.8) << state << ": " << button->Object().Name();
            }
        }
}

}  // namespace
}  // namespace Zantor
