/*
 * Checks how layout groups, size fitters and aspect fitters place and size their children. Each
 * test builds a small tree from a template, lets the layout run through Layout::RebuildNow, Step
 * or Canvas::UpdateNow, and compares rectangles measured by PlaceOf. Positions must not be read
 * before one of these has run after a change.
 */
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Template.h"
#include "engine/ui/Text.h"
#include "support/Harness.h"

namespace engine {
namespace {

class LayoutTest : public EngineTest {
public:
    LayoutTest() { canvas.Add<Canvas>(); }

    SceneObject& Make(const std::string& xml) {
        return *Template::Parse(xml, "Assets/Test.prefab")->Instantiate(scene, &canvas);
    }
    // From the group's upper left corner, y down.
    static Rect PlaceOf(const SceneObject& group, const std::string& child) {
        // Corners run from the lower left by the upper left to the upper right. The distance is
        // taken from the group's upper left corner, and y is subtracted the other way round to
        // make it grow downwards.
        const auto corners = group.Find(child)->GetTransform().WorldCorners();
        const Vector3 corner = group.GetTransform().WorldCorners()[1];
        return {corners[1].x - corner.x, corner.y - corners[1].y, corners[2].x - corners[0].x,
                corners[2].y - corners[0].y};
    }

    Scene& scene = Scene::App();
    SceneObject& canvas = scene.CreateRect("CanvasRoot");
};

TEST_F(LayoutTest, PlacesChildrenInARow) {
    // The children need 300 of the 500 in width. Centred with spacing they take 310, so the row
    // begins at (500 - 310) / 2 = 95. With expand the spare 200 is halved: the cells are 200 and
    // 300 wide, and b begins at 200. Only with control do the children also take the size of their
    // cells.
    struct {
        const char* attributes;
        Rect a, b;
    } cases[] = {
        {"", {0, 0, 100, 50}, {100, 0, 200, 80}},
        {"spacing='10' padding='5 6 7 8'", {5, 6, 100, 50}, {115, 6, 200, 80}},
        {"spacing='10' align='Center'", {95, 25, 100, 50}, {205, 10, 200, 80}},
        {"align='BottomRight'", {200, 50, 100, 50}, {300, 20, 200, 80}},
        // Every child has its cell of the spare room, and stands in it as the alignment says.
        {"expand='x'", {0, 0, 100, 50}, {200, 0, 200, 80}},
        {"expand='both' control='both'", {0, 0, 200, 100}, {200, 0, 300, 100}},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.attributes);
        // The inactive child and the one that ignores the layout stand among the others to show
        // that they take neither room nor spacing. Were "off" counted, its 900 would push both a
        // and b away.
        SceneObject& made =
            Make("<HorizontalLayoutGroup size='500 100' " + std::string(test.attributes) + R"(>
                <Node name="off" size="900 900" active="false"/>
                <Node name="a" size="100 50"/>
                <Node.LayoutElement name="free" at="1 2" size="3 4" ignoreLayout="true"/>
                <Node name="b" size="200 80"/>
            </HorizontalLayoutGroup>)");
        Layout::RebuildNow(made);
        EXPECT_EQ(PlaceOf(made, "a"), test.a);
        EXPECT_EQ(PlaceOf(made, "b"), test.b);
        EXPECT_EQ(PlaceOf(made, "free"), (Rect{1, 2, 3, 4}));
    }
}

TEST_F(LayoutTest, SharesTooLittleRoomAndTooMuch) {
    // The wishes add up to 200 of 300, and the spare 100 is shared 3 to 1 by flexible height: b
    // gets 100 + 75, c gets 25. In width only c is flexible, so it alone fills the 100.
    SceneObject& made = Make(R"(
        <VerticalLayoutGroup size="100 300" control="both">
            <Node.LayoutElement name="a" min="0 40" preferred="10 100"/>
            <Node.LayoutElement name="b" preferred="20 100" flexible="0 3"/>
            <Node.LayoutElement name="c" preferred="30 0" flexible="1 1"/>
        </VerticalLayoutGroup>)");
    Layout::RebuildNow(made);
    EXPECT_EQ(PlaceOf(made, "a"), (Rect{0, 0, 10, 100}));
    EXPECT_EQ(PlaceOf(made, "b"), (Rect{0, 100, 20, 175}));
    EXPECT_EQ(PlaceOf(made, "c"), (Rect{0, 275, 100, 25}));
    // Now 120 must do for wishes of 200 with a minimum of 40. The 80 above the minimum are half of
    // the 160 wished for beyond it, so a gets 40 + 30 = 70, b gets 50 and c nothing.
    made.GetTransform().SetSize({100, 120});
    Step();
    EXPECT_EQ(PlaceOf(made, "a"), (Rect{0, 0, 10, 70}));
    EXPECT_EQ(PlaceOf(made, "b"), (Rect{0, 70, 20, 50}));
}

// Groups follow without being told: children come and go, change their size, order and scale.
TEST_F(LayoutTest, FollowsChanges) {
    SceneObject& made = Make(R"(
        <HorizontalLayoutGroup.SizeFitter useScale="x" spacing="10">
            <Node name="a" size="100 50"/>
            <Node name="b" size="100 50"/>
        </HorizontalLayoutGroup.SizeFitter>)");
    Step();
    // The fitter gives the group the size of its contents: 100 + 10 + 100 in width.
    EXPECT_EQ(made.GetTransform().Size(), Vector2(210, 50));
    made.Find("a")->GetTransform().SetLocalScale({0.5f, 0.5f, 1});
    Step();
    // useScale="x" counts the halved scale in width, so b begins at 50 + 10.
    EXPECT_EQ(PlaceOf(made, "b").x, 60);
    made.Find("b")->SetAsFirstSibling();
    Step();
    // Now b comes first with its full 100, and the spacing of 10 follows.
    EXPECT_EQ(PlaceOf(made, "a").x, 110);
    made.Find("b")->SetActive(false);
    Step();
    EXPECT_EQ(PlaceOf(made, "a").x, 0);
    // Width is scaled, height is not, since useScale names only x; the spacing goes with the
    // hidden child.
    EXPECT_EQ(made.GetTransform().Size(), Vector2(50, 50));
}

TEST_F(LayoutTest, TextsAreAsWideAsTheirWords) {
    SceneObject& made = Make(R"(
        <HorizontalLayoutGroup.SizeFitter padding="36 0" control="both">
            <Text name="text" text="1200" wrap="false"/>
        </HorizontalLayoutGroup.SizeFitter>)");
    Step();
    auto& text = *made.Find("text")->Get<Text>();
    // The padding of 36 lies on both sides, which makes 72.
    EXPECT_NEAR(made.GetTransform().Size().x, text.PreferredWidth() + 72, 0.01);
    text.SetText("a much longer text");
    // Updating the canvas is enough for the new width to reach the group; no frame has to pass.
    Canvas::UpdateNow();
    EXPECT_NEAR(made.GetTransform().Size().x, text.PreferredWidth() + 72, 0.01);
}

// In a group that asks for wishes, a size that stands in the template is one, and a fitted row has its own.
TEST_F(LayoutTest, TemplateSizesAreWishes) {
    SceneObject& made = Make(R"(
        <HorizontalLayoutGroup size="900 100" control="x">
            <Image name="a" size="70 60"/>
            <HorizontalLayoutGroup.SizeFitter name="row" size="10 50"><Node size="200 50"/></HorizontalLayoutGroup.SizeFitter>
            <Image name="b" size="30 60"/>
        </HorizontalLayoutGroup>)");
    Step();
    EXPECT_EQ(PlaceOf(made, "a"), (Rect{0, 0, 70, 60}));
    // The row is 200 wide like its contents, not 10 as its own size says, and so b begins at 70 +
    // 200. Heights stay as written because the group controls only x.
    EXPECT_EQ(PlaceOf(made, "row"), (Rect{70, 0, 200, 50}));
    EXPECT_EQ(PlaceOf(made, "b"), (Rect{270, 0, 30, 60}));
}

TEST_F(LayoutTest, AspectFittersCoverOrFit) {
    SceneObject& made = Make(R"(
        <Node size="400 100">
            <Image.AspectFitter name="cover" ratio="2"/>
            <Image.AspectFitter name="inside" ratio="2" mode="Inside"/>
        </Node>)");
    Step();
    // Covering takes the full width of 400, which at ratio 2 needs a height of 200 and stands out
    // by 50 above and below. Inside takes the height of 100 and is 200 wide, with 100 left free on
    // either side.
    EXPECT_EQ(PlaceOf(made, "cover"), (Rect{0, -50, 400, 200}));
    EXPECT_EQ(PlaceOf(made, "inside"), (Rect{100, 0, 200, 100}));
    made.GetTransform().SetSize({100, 100});
    Step();
    // In a square it is the height that decides: 200 wide, 50 beyond each side.
    EXPECT_EQ(PlaceOf(made, "cover"), (Rect{-50, 0, 200, 100}));
}

}  // namespace
}  // namespace engine
