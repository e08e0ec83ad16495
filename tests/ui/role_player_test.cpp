/*
 * Checks the component that shows a player's role as an animated figure. A player has to be bound
 * first, which loads the figure into the view beside it on the same object; moods are then played
 * on that figure. The tests edit rows of the role table in place to make loading fail or succeed.
 */
#include "engine/animation/SkeletonGraphic.h"
#include "engine/scene/Scene.h"
#include "support/ModelTest.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {
namespace {

class RolePlayerTest : public ModelTest {
protected:
    RolePlayerTest() {
        auto& object = engine::Scene::App().CreateRect("role");
        view = &object.Add<engine::SkeletonGraphic>();
        role = &object.Add<RoleSpinePlayer>();
    }
    engine::SkeletonGraphic* view;
    RoleSpinePlayer* role;
};

TEST_F(RolePlayerTest, ShowsThePlayersRole) {
    auto players = Seat({1, 2});
    EXPECT_EQ(role->Play(RoleSpineAnimation::Idle), nullptr);
    EXPECT_TRUE(HasLogged("[RoleSpinePlayer] Bind a PlayerData before playing."));
    EXPECT_FALSE(role->SetPlayerData(nullptr));

    ASSERT_TRUE(role->SetPlayerData(players[0]));
    const auto frog = view->Data();
    EXPECT_EQ(role->CurrentAnimationName(), "idle");
    EXPECT_TRUE(role->SetPlayerData(players[0], RoleSpineAnimation::Sad));
    // The same player again keeps the loaded figure and changes just the animation.
    EXPECT_EQ(view->Data(), frog);

    Row(&ConfigMgr::mRoleList, 2).icon = "nobody";
    ExpectLog("[RoleSpinePlayer] Failed to load role Spine asset: ");
    // A figure that cannot be loaded leaves everything as it was: the first player stays bound and
    // goes on being sad.
    EXPECT_FALSE(role->SetPlayerData(players[1], RoleSpineAnimation::Idle));
    EXPECT_EQ(role->PlayerData(), players[0]);
    EXPECT_EQ(role->CurrentAnimationName(), "sad");

    Row(&ConfigMgr::mRoleList, 2).icon = "dandanya";
    EXPECT_TRUE(role->SetPlayerData(players[1], RoleSpineAnimation::None));
    EXPECT_NE(view->Data(), frog);
    EXPECT_EQ(role->CurrentAnimationName(), "");
}

TEST_F(RolePlayerTest, PlaysMoods) {
    ASSERT_TRUE(role->SetPlayerData(Seat({1})[0], RoleSpineAnimation::None));
    const std::tuple<RoleSpineAnimation, const char*, bool> moods[] = {
        {RoleSpineAnimation::Idle, "idle", true},    {RoleSpineAnimation::Move, "move", true},
        {RoleSpineAnimation::Happy, "happy", false}, {RoleSpineAnimation::Happy2, "happy2", true},
        {RoleSpineAnimation::Sad, "sad", false},
    };
    for (auto& [mood, name, loops] : moods) {
        view->Object().SetActive(false);
        // A negative speed is held at 0, and playing shows a hidden figure again.
        const auto entry = role->Play(mood, -2.0f);
        ASSERT_TRUE(entry);
        EXPECT_EQ(entry->Name(), name);
        EXPECT_EQ(entry->IsLoop(), loops);
        EXPECT_EQ(entry->TimeScale(), 0);
        EXPECT_TRUE(view->Object().IsActiveSelf());
    }
    EXPECT_EQ(role->Play(RoleSpineAnimation::None), nullptr);
    // An unknown name falls back to idle, where None plays nothing at all.
    EXPECT_EQ(role->Play("dance", true)->Name(), "idle");
    role->StopAll();
    EXPECT_EQ(role->CurrentAnimationName(), "");
}

}  // namespace
}  // namespace Zantor
