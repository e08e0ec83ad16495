// The pages that show every widget, alive: whatever fails while it moves logs an error.
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

class GalleryTest : public ModelTest {};

TEST_F(GalleryTest, LeafsThroughAllPages) {
    Seat({1, 2, 3, 4});
    auto& canvas = engine::Scene::App().CreateRect("canvas");
    canvas.Add<engine::Canvas>();
    auto* gallery = engine::Catalogue::Instantiate("Assets/Prefabs/Examples/Widgets.prefab", &canvas);
    const auto page = [&] {
        const auto& shown = gallery->Find("page")->Children();
        return shown.size() == 1 ? shown[0]->Name() : "";
    };
    Step();
    const std::string first = page();
    ClickBoardBtn right;
    right.btnId = 4;
    GameEventMgr::BroadcastNow(right);
    StepFor(0.2);
    const std::string second = page();
    EXPECT_NE(second, first);
    std::set<std::string> pages{first, second};
    EXPECT_TRUE(
        StepUntil(100, [&] { return pages.insert(page()), pages.size() > 2 && page() == first; }, 0.05));
    EXPECT_GT(pages.size(), 10u);
}

}  // namespace
}  // namespace Zantor
