#include "engine/platform/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "foundation/panels/Arrival.h"
#include "foundation/panels/Farewell.h"
#include "PanelTest.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(FirstPanel, "FirstPanel");
ZANTOR_CLASS(SecondPanel, "SecondPanel");
ZANTOR_CLASS(HighPanel, "HighPanel");

using Calls = std::vector<std::string>;

class PanelManager : public PanelTest {};

TEST_F(PanelManager, ShowsAtOnceAndAgain) {
    auto first = std::make_shared<PanelParam>(), second = std::make_shared<PanelParam>();
    Panels().ShowPanel("FirstPanel", first);
    TestPanel& panel = Panel("FirstPanel");
    EXPECT_TRUE(Panels().IsActive("FirstPanel"));
    EXPECT_EQ(panel.BotParameters(), first);
    EXPECT_EQ(panel.Object().Parent(), Panels().UIRootNode());
    EXPECT_EQ(panel.GetTransform().Size(), engine::Vector2(1920, 1080));

    StepFor(1);
    Panels().ShowPanel("FirstPanel", second);
    EXPECT_EQ(panel.BotParameters(), second);
    EXPECT_EQ(panel.BotShowVersion(), 2);
    EXPECT_NEAR(panel.BotShownAt(), engine::Clock::Time(), 1e-3);

    Panels().ClosePanel("FirstPanel");
    Panels().ClosePanel("FirstPanel");
    EXPECT_FALSE(Panels().IsActive("FirstPanel"));
    EXPECT_EQ(Panels().GetPanel("FirstPanel"), &panel);
    EXPECT_EQ(panel.BotParameters(), nullptr);
    EXPECT_EQ(panel.BotShowVersion(), 3);

    Panels().ShowPanel("FirstPanel");
    EXPECT_EQ(panel.calls, (Calls{"show", "show", "close", "show"}));
}

TEST_F(PanelManager, StacksBandsAndWithinThem) {
    Panels().ShowPanel("HighPanel");
    Panels().ShowPanel("FirstPanel");
    Panels().ShowPanel("SecondPanel");
    EXPECT_EQ(Order("FirstPanel"), 5001);
    EXPECT_EQ(Order("SecondPanel"), 5002);
    EXPECT_EQ(Order("HighPanel"), 10001);

    Panels().ShowPanel("FirstPanel");
    EXPECT_EQ(Order("FirstPanel"), 5003);
}

TEST_F(PanelManager, ShowingAgainLiftsNothing) {
    AddTemplate("FirstPanel", R"(<Canvas>
        <Canvas name="above" overrideSorting="true" sortingOrder="3"/>
        <Canvas name="hidden" active="false" overrideSorting="true" sortingOrder="1"/></Canvas>)");
    auto distance = [&](const char* name) {
        return Panel("FirstPanel").Object().Find(name)->Get<engine::Canvas>()->SortingOrder() -
               Order("FirstPanel");
    };
    for (int i = 0; i < 3; ++i) {
        Panels().ShowPanel("FirstPanel");
        EXPECT_EQ(Order("FirstPanel"), 5001);
        EXPECT_EQ(distance("above"), 3);
        EXPECT_EQ(distance("hidden"), 1);
    }
}

// Two panels that are shown in turn climb over each other, but never out of their band.
TEST_F(PanelManager, StaysInItsBand) {
    AddTemplate("SecondPanel",
                R"(<Canvas><Canvas name="above" overrideSorting="true" sortingOrder="7"/></Canvas>)");
    for (int i = 0; i < 400; ++i) {
        Panels().ShowPanel("FirstPanel");
        ASSERT_GT(Order("FirstPanel"), i ? Order("SecondPanel") + 7 : 5000) << i;
        Panels().ShowPanel("SecondPanel");
        ASSERT_GT(Order("SecondPanel"), Order("FirstPanel")) << i;
        ASSERT_LT(Order("SecondPanel") + 7, 6000) << i;
    }
}

TEST_F(PanelManager, SweepsWhatStayedClosed) {
    for (const char* name : {"FirstPanel", "SecondPanel"}) Panels().ShowPanel(name);
    Panels().ClosePanel("FirstPanel");
    engine::Ref<UIPanelBase> first = Panels().GetPanel("FirstPanel");

    // While the game clock stands still nothing is swept, however long it takes.
    engine::Clock::SetScale(0);
    StepFor(60, 1);
    EXPECT_TRUE(first);

    engine::Clock::SetScale(1);
    Panels().ShowPanel("FirstPanel");
    Panels().ClosePanel("FirstPanel");
    Panels().RegisterUnManagedPanel("SecondPanel");
    Panels().ClosePanel("SecondPanel");
    StepFor(9.5, 0.5);
    EXPECT_TRUE(first);
    StepFor(11, 0.5);
    EXPECT_FALSE(first);
    EXPECT_EQ(Panels().GetPanel("FirstPanel"), nullptr);
    EXPECT_NE(Panels().GetPanel("SecondPanel"), nullptr);
}

TEST_F(PanelManager, ListsPanelsAsTheyWereLoaded) {
    for (const char* name : {"SecondPanel", "HighPanel", "FirstPanel"}) Panels().ShowPanel(name);
    Panels().ClosePanel("HighPanel");
    Panels().ShowPanel("SecondPanel");
    std::vector<std::string> names;
    for (auto* module : Panels().GetAllActivePanelModuleInfos()) names.push_back(module->panelName);
    EXPECT_EQ(names, (Calls{"SecondPanel", "FirstPanel"}));

    Panels().UnLoadAll({"SecondPanel"});
    EXPECT_EQ(Panels().GetAllActivePanel().size(), 1u);
    EXPECT_EQ(Panels().GetPanel("HighPanel"), nullptr);
}

// Whatever goes wrong, the opener goes on, nothing stays behind, and the panel can be opened once it is
// mended.
TEST_F(PanelManager, GoesOnWithoutAPanelThatFails) {
    for (const char* text : {"could not be loaded", "not register UI --> Unknown", "[Assets]", "loader fail"})
        ExpectLog(text);
    AddTemplate("Unknown", "<Canvas/>");
    engine::Catalogue::Add<engine::Template>(GameUIMgr::TemplateAddress("FirstPanel"), nullptr);
    const auto objects = Panels().UIRootNode()->Children().size() + engine::Scene::App().Roots().size();
    int answers = 0;
    for (int i = 1; i <= 2; ++i) {
        Panels().ShowPanel("FirstPanel", Counting(answers));
        Panels().ShowPanel("Unknown", Counting(answers));
        Step();
        EXPECT_EQ(answers, 2 * i);
        EXPECT_FALSE(Panels().IsLoadingOrActive("FirstPanel"));
    }
    EXPECT_EQ(Panels().UIRootNode()->Children().size() + engine::Scene::App().Roots().size(), objects);

    AddTemplate("FirstPanel", "<Canvas/>");
    Panels().ShowPanel("FirstPanel");
    EXPECT_TRUE(Panels().IsActive("FirstPanel"));

    // Destroyed by somebody else, it is loaded anew.
    Panel("FirstPanel").Object().Destroy();
    Panels().ShowPanel("FirstPanel");
    EXPECT_TRUE(Panels().IsActive("FirstPanel"));
}

TEST_F(PanelManager, OpensAPanelAnewWhileItIsRemoved) {
    auto again = std::make_shared<ClosingParam>();
    again->onClose = [] { Panels().ShowPanel("FirstPanel"); };
    Panels().ShowPanel("FirstPanel", again);
    Panels().RemovePanel("FirstPanel");
    EXPECT_TRUE(Panels().IsActive("FirstPanel"));
}

TEST_F(PanelManager, DropsWhatIsStillLoading) {
    const char* name = "UICardSpinePresentation";  // loads over several frames
    AddTemplate(name, "<Canvas/>");
    int answers = 0;
    Panels().ShowPanel(name, Counting(answers));
    EXPECT_TRUE(Panels().IsLoadingOrActive(name));
    Panels().DropOpening();
    Panels().ShowPanel(name);
    EXPECT_TRUE(StepUntil(1, [&] { return Panels().GetPanel(name); }));
    StepFor(0.2);
    EXPECT_EQ(answers, 0);
    for (auto* root : engine::Scene::App().Roots()) EXPECT_NE(root->Name(), name) << "left behind";
}

class PanelClosing : public PanelTest {};

// What people see of it: in a small window with one colour for each panel.
class PanelsSeen : public PanelTest {
protected:
    void SetUp() override {
        PanelTest::SetUp();
        AddTemplate("FirstPanel", R"(<Canvas><Image name="ground" fill="0" color="#00FF00"/>
                                         <Image at="-99 540" size="200 200" color="#00FF00"/></Canvas>)");
        AddTemplate("SecondPanel", R"(<Canvas><Image fill="0" color="#0000FF"/>
                                          <Image at="480 270" size="960 540" color="#FF0000"/></Canvas>)");
        AddTemplate("HighPanel", R"(<Canvas><Image name="backdrop" fill="0" color="#FF0000"/></Canvas>)");
        Panels().ShowPanel("FirstPanel");
        StepFor(0.4);
        objects = engine::Scene::App().Roots().size();
    }
    // All that was seen lay behind it.
    engine::SceneObject& SeeOnlyTheHighOne() {
        Panels().ShowPanel("HighPanel");
        At(0, 0);
        StepFor(0.4);
        At(0, 0);
        return Panels().GetPanel("HighPanel")->Object();
    }
    engine::Color32 At(int x, int y) { return window.Pixels()->PixelAt(x, y); }
    void Expect(int x, int y, engine::Color32 color) {
        const engine::Color32 seen = At(x, y);
        EXPECT_NEAR(seen.r, color.r, 6);
        EXPECT_NEAR(seen.g, color.g, 6);
        EXPECT_NEAR(seen.b, color.b, 6);
    }

    engine::Window window{engine::Scene::App(), "test", 480, 270, engine::Window::Kind::Offscreen};
    std::size_t objects = 0;
};

// A panel that closes is gone for the game. For the eye it fades and shrinks on its ground, under all that
// opens.
TEST_F(PanelsSeen, Go) {
    Panels().ShowPanel("SecondPanel");
    StepFor(0.4);
    Expect(122, 135, {255, 0, 0, 255});
    Panels().ClosePanel("SecondPanel");
    StepFor(0.16);  // ten frames of twelve
    Expect(240, 135, {42, 213, 0, 255});
    Expect(122, 135, {0, 213, 42, 255});
    Expect(1, 1, {0, 213, 42, 255});
    EXPECT_EQ(engine::Canvas::GraphicsAt(engine::Scene::App(), {240, 135}).size(), 1u);
    StepFor(0.1);
    Expect(240, 135, {0, 255, 0, 255});
    EXPECT_EQ(engine::Scene::App().Roots().size(), objects);

    Panels().ShowPanel("SecondPanel");  // nobody has seen this one
    Panels().ClosePanel("SecondPanel");
    Expect(240, 135, {0, 255, 0, 255});
    EXPECT_EQ(engine::Scene::App().Roots().size(), objects);
}

// One takes over from the other without a cut, and nobody sees through both.
TEST_F(PanelsSeen, FollowEachOther) {
    Panels().ShowPanel("SecondPanel");
    StepFor(0.4);
    At(0, 0);
    Panels().ClosePanel("SecondPanel");
    Panels().ShowPanel("HighPanel");
    int last = 0;
    for (int frame = 0; frame < 24; ++frame) {
        const engine::Color32 seen = At(1, 1);
        EXPECT_LT(seen.g, 8) << frame;
        EXPECT_LT(seen.r - last, 40) << frame;
        last = seen.r;
        Step();
    }
    EXPECT_EQ(last, 255);
}

TEST_F(PanelsSeen, FollowAHigherOne) {
    AddTemplate("SecondPanel", R"(<Canvas><Image name="backdrop" fill="0" color="#0000FF"/></Canvas>)");
    SeeOnlyTheHighOne();
    Panels().ClosePanel("HighPanel");
    Panels().ShowPanel("SecondPanel");
    for (int frame = 0; frame < 20; ++frame) {
        const engine::Color32 seen = At(1, 1);
        EXPECT_NEAR(seen.r + seen.b, 255, 6) << frame;
        Step();
    }
}

// A notice comes over whatever has gone for the eye, even if that closes only afterwards.
TEST_F(PanelsSeen, ComeOverAHigherOneThatGoes) {
    engine::SceneObject& high = SeeOnlyTheHighOne();
    Farewell::Show(high);
    high.Get<Arrival>()->SetAlpha(0);
    Panels().ShowPanel("SecondPanel");
    Panels().GetPanel("SecondPanel")->Object().Get<Arrival>()->Come(true);
    Panels().ClosePanel("HighPanel");
    Expect(1, 1, {0, 0, 255, 255});
}

// One without a backdrop is a notice, and fades in itself.
TEST_F(PanelsSeen, GoOnBeneathANotice) {
    At(0, 0);
    Panels().ShowPanel("SecondPanel");
    Panels()
        .GetPanel("FirstPanel")
        ->Object()
        .FindBelow("ground")
        ->Get<engine::Image>()
        ->SetColor({1, 0, 0, 1});
    Expect(1, 1, {255, 0, 0, 255});
    StepFor(0.4);
    Expect(1, 1, {0, 0, 255, 255});
}

// The old view fades over the new one.
TEST_F(PanelsSeen, ChangeTheirView) {
    At(0, 0);
    const auto& panel = Panels().GetPanel("FirstPanel")->Object();
    Farewell::ShowView(panel);
    panel.FindBelow("ground")->Get<engine::Image>()->SetColor({0, 0, 1, 1});
    Expect(1, 1, {0, 255, 0, 255});
    StepFor(0.1);  // seven frames of twelve
    Expect(1, 1, {0, 106, 149, 255});
    StepFor(0.15);
    Expect(1, 1, {0, 0, 255, 255});
    EXPECT_EQ(engine::Scene::App().Roots().size(), objects);

    panel.FindBelow("ground")->Get<engine::Image>()->SetColor({1, 0, 0, 1});
    Panels().ShowPanel("FirstPanel");  // anew
    Expect(1, 1, {0, 0, 255, 255});
    StepFor(0.4);
    Expect(1, 1, {255, 0, 0, 255});
}

// Nobody has seen the old view of what lay behind a panel that closes.
TEST_F(PanelsSeen, ComeBackWithAnotherView) {
    Panels().ShowPanel("SecondPanel");
    StepFor(0.4);
    At(0, 0);
    Panels().ClosePanel("SecondPanel");
    Farewell::ShowView(Panels().GetPanel("FirstPanel")->Object());
    for (int frame = 0; frame < 14; ++frame) {
        const engine::Color32 seen = At(1, 1);
        EXPECT_NEAR(seen.g + seen.b, 255, 6) << frame;
        Step();
    }
}

TEST_F(PanelClosing, WaitsInGameTime) {
    int closed = 0;
    Panels().ShowPanel("FirstPanel", Counting(closed));
    Panel("FirstPanel").CloseWithDelay(1.5f);
    engine::Clock::SetScale(0);
    StepFor(5, 0.1);
    EXPECT_EQ(closed, 0);
    engine::Clock::SetScale(1);
    StepFor(1.4, 0.1);
    EXPECT_EQ(closed, 0);
    StepFor(0.3, 0.1);
    EXPECT_EQ(closed, 1);

    Panels().ShowPanel("FirstPanel", Counting(closed));
    Panel("FirstPanel").CloseWithDelay(0);
    EXPECT_EQ(closed, 2);
}

TEST_F(PanelClosing, LeavesALaterShowingAlone) {
    int first = 0, second = 0;
    Panels().ShowPanel("FirstPanel", Counting(first));
    Panel("FirstPanel").CloseWithDelay(2);
    StepFor(1, 0.1);
    Panels().ClosePanel("FirstPanel");
    Panels().ShowPanel("FirstPanel", Counting(second));
    Panel("FirstPanel").CloseWithDelay(2);
    StepFor(1.5, 0.1);
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 0);
    StepFor(0.7, 0.1);
    EXPECT_EQ(second, 1);
}

TEST_F(PanelClosing, LetsAMaskFinishTheFrame) {
    AddTemplate("SecondPanel", R"(<Canvas><Node name="Anchor"><Node name="mask"/></Node></Canvas>)");
    for (const char* name : {"FirstPanel", "SecondPanel"}) {
        Panels().ShowPanel(name);
        Panel(name).OnBack();
    }
    EXPECT_FALSE(Panels().IsActive("FirstPanel"));
    EXPECT_TRUE(Panels().IsActive("SecondPanel"));
    Step();
    EXPECT_FALSE(Panels().IsActive("SecondPanel"));
}

}  // namespace
}  // namespace Zantor
