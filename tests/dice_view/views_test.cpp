#include "dice_view/roller/DiceRemap.h"
#include "dice_view/roller/UIDiceMotionBlur.h"
#include "dice_view/roller/UIIdleDiceMotion.h"
#include "dice_view/views/LuckyWheelDice3DView.h"
#include "dice_view/views/MainUIQuestionDice3DView.h"
#include "dice_view/views/TestDiceItem.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Template.h"
#include "game/model/GameEvents.h"
#include "support/GameTest.h"

namespace Zantor {
namespace {

using engine::SceneObject;
using Phase = SmartDiceRoller::Phase;

constexpr const char* WhiteDie = "Assets/Prefabs/Dice/WhiteDie.prefab";

class DiceViews : public GameTest {
protected:
    SceneObject& Make(const std::string& xml) {
        return *engine::Template::Parse("<Canvas>" + xml + "</Canvas>", "Test")
                    ->Instantiate(engine::Scene::App());
    }
    static SceneObject* Find(const char* name) { return engine::Scene::App().Find(name, true); }
};

// --- One die.

TEST_F(DiceViews, StopOneDieOnItsFace) {
    SceneObject& screen = Make(
        R"(<Image name="slot" center="500 300" size="100 100"/><Node name="other" center="200 100" size="10 10"/>)");
    auto& view = screen.Add<LuckyWheelDice3DView>();
    view.StartRolling();  // not there yet
    view.Initialize(WhiteDie, screen.FindBelow("slot"));
    auto* die = Find("Lucky Wheel Dice Render Rig")->GetInChildren<SmartDiceRoller>(true);
    ASSERT_TRUE(die);
    const SceneObject* image = Find("Wheel Dice 3D");
    EXPECT_FALSE(image->IsActiveSelf());
    view.StartRolling();
    StepFor(0.5);
    EXPECT_TRUE(image->IsActiveSelf());
    const struct {
        float display, stop;
    } cases[] = {{0, 0.78f}, {0.25f, 0.2f}, {0.5f, 0.4f}, {2, 0.78f}};
    for (auto& c : cases) {
        view.StopAt(7, c.display);
        view.StartRolling();  // a stopping die isn't started again
        StepFor(c.stop - 0.05);
        view.StopAt(6, c.display);
        EXPECT_FALSE(view.IsSettled()) << c.display;
        StepFor(0.1);
        EXPECT_TRUE(view.IsSettled()) << c.display;
        EXPECT_EQ(Dice::TopFace(*die->body, die->faceAnchors, {0, 1, 0}), 6);
        view.ShowQuestion();
        EXPECT_FALSE(image->IsActiveSelf());
        view.StartRolling();
        StepFor(0.2);
    }
    auto placeOf = [&](const char* name) { return screen.FindBelow(name)->GetTransform().Position(); };
    EXPECT_EQ(image->GetTransform().Position(), placeOf("slot"));
    view.SetPositionReference(screen.FindBelow("other"), -40, 10);
    Step();
    EXPECT_EQ(image->GetTransform().Position(), placeOf("other") + engine::Vector3(-40, 10, 0));
}

// --- Dice that ask.

constexpr const char* Questions = R"(
    <Image name="white" at="100 100" size="132 132"/>
    <Image name="black" at="300 100" size="132 132"/>)";

class QuestionDice : public DiceViews {
protected:
    QuestionDice() {
        using engine::Catalogue;
        assets.whiteModelPath = "Assets/Prefabs/Dice/QuestionWhite.prefab";
        assets.blackModelPath = "Assets/Prefabs/Dice/QuestionBlack.prefab";
        assets.bodyShader = "Dice/Question";
        assets.outlineShader = "Dice/Outline";
        assets.whiteTexture =
            Catalogue::Load<engine::Texture>("Assets/Arts/UI/dice/question_white.png").Result();
        assets.blackTexture =
            Catalogue::Load<engine::Texture>("Assets/Arts/UI/dice/question_black.png").Result();
    }
    bool IsFlat(const char* name) { return screen.FindBelow(name)->Get<engine::Image>()->IsEnabled(); }
    bool IsSolid(const char* name) {
        return screen.FindBelow(name)->GetInChildren<engine::RawImage>() != nullptr;
    }

    SceneObject& screen = Make(Questions);
    MainUIQuestionDice3DView& view = screen.Add<MainUIQuestionDice3DView>();
    MainUIQuestionDice3DView::ModelAssets assets;
};

TEST_F(QuestionDice, TakeThePlaceOfFlatOnes) {
    view.Initialize(assets, screen.FindBelow("white"), screen.FindBelow("black"), 0);
    EXPECT_TRUE(IsFlat("white"));
    ASSERT_TRUE(StepUntil(1, [&] { return IsSolid("white"); }));
    EXPECT_FALSE(IsFlat("white") || IsFlat("black"));
    EXPECT_EQ(screen.FindBelow("black")->Children()[0]->GetTransform().LocalScale().x, 0.01f);
    // A question mark on top, an edge towards the viewer, two units across.
    const SceneObject* die = Find("Black Question Die");
    const engine::Vector3 middle = die->GetTransform().Position();
    const engine::Vector3 top = die->FindBelow("Face1")->GetTransform().Position() - middle;
    const engine::Vector3 front = die->FindBelow("Face2")->GetTransform().Position() - middle;
    EXPECT_NEAR(top.y, 1, 0.001f);
    EXPECT_NEAR(front.z, -std::sqrt(0.5f), 0.001f);
    EXPECT_NEAR(std::abs(front.x), std::sqrt(0.5f), 0.001f);
    view.Destroy();
    EXPECT_TRUE(IsFlat("white") && IsFlat("black"));
    EXPECT_FALSE(IsSolid("white"));
}

TEST_F(QuestionDice, BeginAgainWhenTheyWereHiddenWhileLoading) {
    view.InitializeSingle(assets, screen.FindBelow("black"), true);
    Step();
    screen.SetActive(false);
    StepFor(0.5);
    EXPECT_FALSE(Find("Black Question Die"));
    screen.SetActive(true);
    EXPECT_TRUE(StepUntil(1, [&] { return IsSolid("black"); }));
    EXPECT_TRUE(Find("Black Question Die"));
    EXPECT_FALSE(Find("White Question Die"));
    EXPECT_TRUE(IsFlat("white"));
}

TEST_F(QuestionDice, StayFlatWhenSomethingIsMissing) {
    ExpectLog(
        "[QuestionDice] Missing setup: Textures/Question_White_RGBA.png (Texture2D), firstImage=true, "
        "secondImage=false");
    ExpectLog("[QuestionDice] Model load failed: Assets/Prefabs/Dice/None.prefab");
    ExpectLog("[问号骰子] 初始化失败：Question die is missing face orientation markers: ");
    ExpectLog("Assets/Prefabs/Dice/None.prefab");
    auto broken = assets;
    broken.whiteTexture = nullptr;
    view.Initialize(broken, screen.FindBelow("white"), &screen);
    broken = assets;
    broken.whiteModelPath = "Assets/Prefabs/Dice/None.prefab";
    view.Initialize(broken, screen.FindBelow("white"), screen.FindBelow("black"));
    StepFor(0.5);
    broken.whiteModelPath = WhiteDie;
    view.Initialize(broken, screen.FindBelow("white"), screen.FindBelow("black"));
    StepFor(0.5);
    EXPECT_TRUE(IsFlat("white") && IsFlat("black"));
    EXPECT_FALSE(IsSolid("white") || IsSolid("black"));
}

// --- Dice on the charger.

constexpr const char* ChargingSlot = R"(
    <TestDiceItem name="item" center="600 500" size="300 400" diePrefab="Assets/Prefabs/Dice/WhiteDie.prefab">
        <Node name="baseGo"/>
        <Image name="dice" size="186 186"/>
        <Node name="gou"/>
        <Slider name="fill" size="200 20"><Image name="fill" fill="0"/><Node name="handle"/></Slider>
    </TestDiceItem>)";

class ChargingDice : public DiceViews {
protected:
    TestDiceItem& item = *Make(ChargingSlot).GetInChildren<TestDiceItem>();

    float Report(int power) {
        BatteryLevelChanged event;
        event.type = 1;
        event.param = 4;
        event.power = power;
        GameEventMgr::BroadcastNow(event);
        return item.fill->Value();
    }
};

TEST_F(ChargingDice, FillTheirBarAsTheChargerReports) {
    EXPECT_FALSE(item.gou->IsActiveSelf());  // before anything is known of the die
    item.ShowState1();
    EXPECT_FALSE(item.fill->Object().IsActiveSelf());
    StepFor(0.5);
    EXPECT_LT(item.dice->GetTransform().AnchoredPosition().y, 86);
    item.BindChargingDice(4, 45);
    StepFor(1.1);
    EXPECT_LT(item.fill->Value(), 0.5f);
    StepFor(0.1);
    EXPECT_NEAR(item.fill->Value(), 0.5f, 0.001f);
    Report(30);  // never back
    Report(255);
    StepFor(1);
    EXPECT_NEAR(item.fill->Value(), 0.5f, 0.001f);
    std::string done;
    item.CompleteCharging([&] { done += "a"; });
    item.CompleteCharging([&] { done += "b"; });
    StepFor(0.45);
    EXPECT_EQ(done, "");
    StepFor(0.1);
    EXPECT_EQ(done, "a");
    item.CompleteCharging([&] { done += "c"; });
    EXPECT_EQ(done, "ac");
    EXPECT_TRUE(item.gou->IsActiveSelf());
    item.ShowState2(1, 40, 0);  // the other slot charges now
    EXPECT_TRUE(item.isChargeMax);
}

// The bar takes a little longer than the reports are apart, as far as that is known.
TEST_F(ChargingDice, KeepThePaceOfTheReports) {
    const struct {
        double apart;
        float expected;
    } cases[] = {{1, 1.15f}, {0.4, 0.85f}, {3, 1.15f}};
    for (auto& c : cases) {
        item.ShowState1();
        item.BindChargingDice(4, 9);
        StepFor(c.apart);
        const float before = Report(81);
        StepFor(c.expected / 2);
        EXPECT_NEAR(item.fill->Value(), (before + 0.9f) / 2, 0.03f) << c.apart;
        StepFor(c.expected / 2 + 0.05);
        EXPECT_NEAR(item.fill->Value(), 0.9f, 0.001f) << c.apart;
    }
}

// --- The idle dice come and go.

TEST_F(DiceViews, LetIdleDiceSpringInAndShrinkAway) {
    SceneObject& image = *Make(R"(<Image.UIIdleDiceMotion scale="0.5" active="false"/>)").Children()[0];
    auto& motion = *image.Get<UIIdleDiceMotion>();
    auto scale = [&] { return image.GetTransform().LocalScale().x; };
    motion.SetVisible(false, true);
    EXPECT_FALSE(image.IsActiveSelf());
    motion.SetVisible(true, true);
    EXPECT_NEAR(scale(), 0.3f, 0.001f);
    StepFor(0.1);
    const float middle = scale();
    EXPECT_GT(middle, 0.3f);
    motion.SetVisible(true, true);
    motion.SetVisible(false, true);
    StepFor(0.15);
    EXPECT_TRUE(image.IsActiveSelf());
    motion.SetVisible(true, true);  // goes on from there
    EXPECT_GT(scale(), 0.3f);
    engine::Clock::SetScale(0);
    StepFor(0.3);
    EXPECT_NEAR(scale(), 0.5f, 0.001f);
    motion.SetVisible(false, true);
    StepFor(0.3);
    EXPECT_FALSE(image.IsActiveSelf());
    EXPECT_NEAR(scale(), 0.5f, 0.001f);
    engine::Clock::SetScale(1);
}

// A fast die leaves copies of itself behind, weaker with their age; a slow or hidden one leaves none.
TEST_F(DiceViews, LeaveAShortTrail) {
    SceneObject& screen = Make(R"(
        <Skeleton name="die" size="200 200" animation="idle" loop="true"
            data="Assets/Arts/Animation/Spine/Role/tiaotiaowa/spineAnim.asset"/>
        <UIDiceMotionBlur name="trail"/>)");
    auto& source = *screen.FindBelow("die")->Get<engine::SkeletonGraphic>();
    auto& trail = *screen.FindBelow("trail")->Get<UIDiceMotionBlur>();
    trail.BindSource(source);
    StepFor(0.3);
    const engine::Mesh& mesh = trail.DrawnMesh();
    const std::size_t one = source.DrawnMesh().vertices.size();
    ASSERT_GT(one, 0u);
    ASSERT_EQ(mesh.vertices.size() % one, 0u);
    EXPECT_GE(mesh.vertices.size() / one, 3u);
    EXPECT_LT(mesh.vertices.front().color.a, mesh.vertices.back().color.a);
    EXPECT_LE(mesh.vertices.back().color.a, 82);  // 0.32
    source.SetTimeScale(0.2f);
    StepFor(0.2);
    EXPECT_TRUE(trail.DrawnMesh().IsEmpty());
}

}  // namespace
}  // namespace Zantor
