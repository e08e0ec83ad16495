/*
 * Draws a small group of coloured cubes through a Stage and checks single pixels of the result.
 * The stage renders the group into its picture, a RawImage shows the used part of that picture
 * across an offscreen window, and the window's pixels are read back. A change to the cubes
 * therefore shows up in At only after another Draw.
 */
#include "engine/render/Stage.h"
#include "engine/platform/Window.h"
#include "engine/render/Solid.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"
#include "support/Harness.h"

namespace engine {
namespace {

// None is opaque black, which is what the window shows where no cube is drawn.
const Color White{1, 1, 1, 1}, Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, None{0, 0, 0, 1};

// Cubes two apart, one along each axis from a white one in the middle, seen in a window of 5 by 5 units.
class StageTest : public EngineTest {
protected:
    StageTest() {
        Shader::Add("Test/Plain", R"(
            uniform vec4 _Color;
            uniform float _Blend;
            vec4 Paint() { return _Color; }
        )");
        SceneObject& canvas = Scene::App().CreateRect("canvas");
        canvas.Add<Canvas>();
        SceneObject& object = Scene::App().CreateRect("image", &canvas);
        object.GetTransform().Stretch();
        image = &object.Add<RawImage>();
        image->SetTexture(stage.Picture());
        rig.GetTransform().SetLocalPosition({10000, 10000, 10000});
        // The group is drawn although it is inactive and far from the origin: cubes are seen
        // relative to the rig. A cube's own inactive state does count, as FollowsWhatChanges
        // shows.
        rig.SetActive(false);
        AddCube({0, 0, 0}, White);
        right = &AddCube({2, 0, 0}, Red);
        AddCube({0, 2, 0}, Blue);
        AddCube({0, 0, 2}, Green);
    }
    // Gives each cube a material of its own, so recolouring one leaves the others alone.
    Solid& AddCube(Vector3 place, const Color& color) {
        SceneObject& object = Scene::App().Create("cube", &rig);
        object.GetTransform().SetLocalPosition(place);
        auto& solid = object.Add<Solid>();
        solid.SetCube(0.1f);
        solid.SetMaterial(Material::Create("Test/Plain"));
        solid.Material()->SetColor("_Color", color);
        return solid;
    }
    void Draw(float pitch) {
        // 5 units at a density of 20 make 100 pixels, the size of the window. The picture is 128
        // wide, so the image must show just the rectangle that Draw returns.
        image->SetTextureRect(stage.Draw(rig, {.pitch = pitch, .part = {-2.5f, -2.5f, 5, 5}, .density = 20}));
        shown = window.Pixels();
    }
    // Turns units into pixels: At(2, 0) reads (2 + 2.5) * 20 = 90 across and 50 up or down.
    Color At(float x, float y) {
        return shown->PixelAt(static_cast<int>((x + 2.5f) * 20), static_cast<int>((y + 2.5f) * 20));
    }

    Window window{Scene::App(), "test", 100, 100, Window::Kind::Offscreen};
    Stage stage{128, 128};
    SceneObject& rig = Scene::App().Create("rig");
    RawImage* image;
    Solid* right;
    std::shared_ptr<Texture> shown;
};

TEST_F(StageTest, ShowsRightUpAndAwayAndTheNearestBody) {
    Draw(0);
    EXPECT_EQ(At(2, 0), Red);
    EXPECT_EQ(At(0, 2), Blue);
    // The green cube at z = 2 lies behind the white one here. At a pitch of 90 the view is from
    // above, so blue at y = 2 hides white and green moves to the upper place.
    EXPECT_EQ(At(0, 0), White);
    EXPECT_EQ(At(-2, 0), None);
    Draw(90);
    EXPECT_EQ(At(2, 0), Red);
    EXPECT_EQ(At(0, 2), Green);
    EXPECT_EQ(At(0, 0), Blue);
}

TEST_F(StageTest, FollowsWhatChanges) {
    Draw(0);
    right->Object().GetTransform().SetLocalPosition({-2, 0, 0});
    Draw(0);
    EXPECT_EQ(At(2, 0), None);
    EXPECT_EQ(At(-2, 0), Red);
    right->Material()->SetColor("_Color", Green);
    Draw(0);
    EXPECT_EQ(At(-2, 0), Green);
    right->Object().SetActive(false);
    Draw(0);
    EXPECT_EQ(At(-2, 0), None);
    stage.Clear();
    // Reads the window without Draw, which would fill the picture again.
    shown = window.Pixels();
    EXPECT_EQ(At(0, 0), None);
}

// A body that one sees through covers what is behind it, also when it comes first, and the window's ground.
TEST_F(StageTest, MixesWhatIsSeenThrough) {
    right->Material()->SetColor("_Color", {1, 0, 0, 0.5f});
    right->Material()->SetFloat("_Blend", 1);
    // Added after the red cube but lying behind it, so half of each colour must remain.
    AddCube({2, 0, 2}, Green);
    Draw(0);
    EXPECT_NEAR(At(2, 0).r, 0.5f, 0.01f);
    EXPECT_NEAR(At(2, 0).g, 0.5f, 0.01f);
    right->Object().GetTransform().SetLocalPosition({-2, 0, 0});
    Draw(0);
    EXPECT_NEAR(At(-2, 0).r, 0.5f, 0.01f);
}

}  // namespace
}  // namespace engine
