// The overlay that lets the players find their smart dice.
#include "devices/SpecialDiceMgr.h"
#include "DevicesTest.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "ui/widgets/SpecialDiceSelectionView.h"

namespace Zantor {
namespace {

TEST_F(DevicesTest, SelectionShowsTheDiceUntilTheyAreConfirmed) {
    ConnectBoard();
    SpecialDiceMgr::SetEnabled(true);
    Localization::SetLanguage(TextLanguage::EN);
    engine::SceneObject& canvas = engine::Scene::App().CreateRect("canvas");
    canvas.Add<engine::Canvas>();
    auto& view = SpecialDiceSelectionView::Create(canvas, nullptr);
    view.Show();
    const auto text = [&](const char* name) {
        return view.Object().FindBelow(name)->Get<engine::Text>()->GetText();
    };
    const auto* button = view.Object().GetInChildren<engine::Button>();

    Step();
    EXPECT_EQ(text("Title"), "Connecting nearby dice · 0/2");
    EXPECT_EQ(text("Devices"), "Scanning for the strongest signals…");
    EXPECT_FALSE(button->Interactable());
    ASSERT_TRUE(StepUntil(10, [&] { return button->Interactable(); }));
    EXPECT_EQ(text("Title"), "Connecting nearby dice · 2/2");
    for (const DiscoveredDice& dice : SpecialDiceMgr::GetDiscoveredDice()) {
        const std::string end = dice.Address.substr(dice.Address.size() - 8);
        const std::string state = dice.Message.empty() ? "Connected · light on" : dice.Message;
        EXPECT_THAT(text("Devices"), testing::HasSubstr(dice.Name + " · " + end + "\n" + state));
    }

    EXPECT_TRUE(engine::Pointer::Click(engine::Scene::App(), "SpecialDiceConfirmation/Continue"));
    Step();
    EXPECT_EQ(text("Hint"), "Clearing confirmation lights…");
    ASSERT_TRUE(StepUntil(2, [] { return SpecialDiceMgr::IsSelectionConfirmed(); }));
    view.Object().SetActive(false);
    EXPECT_FALSE(SpecialDiceMgr::CanContinueSelection());
}

}  // namespace
}  // namespace Zantor
