// Money on the main screen: it is shown on the players' cards, once nothing covers them.
#include "engine/ui/Text.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/main_screen/UICashChangeData.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/widgets/RoleInfoItem.h"

namespace Zantor {
namespace {

class MainScreenMoney : public PanelTest {
protected:
    MainScreenMoney() {
        sample.StartGame();
        player = sample.Player();
        player->cash = player->invest = 1000;
        Panels().ShowPanel("UIMainUI");
        screen = Panels().GetPanel<UIMainUI>();
        StepUntil(5, [&] { return screen->CanPresentCashChanges(); });
    }
    std::string Cash() const {
        return screen->GetRoleItem(player)->Object().FindBelow("bigCash")->Get<engine::Text>()->GetText();
    }

    PanelSample sample;
    UIMainUI* screen;
    std::shared_ptr<PlayerData> player;
};

TEST_F(MainScreenMoney, WaitsForPanelsThatCoverIt) {
    Panels().ShowPanel("HighPanel");
    EXPECT_TRUE(screen->CanPresentCashChanges());
    Panels().ShowPanel("FirstPanel");
    EXPECT_FALSE(screen->CanPresentCashChanges());
    EXPECT_EQ(screen->CashPresentationBlockReason, "covered by FirstPanel");
    screen->PlayCashChangesAnim({{player, 500, false}, {player, 300, true}, {nullptr, 5, false}});
    EXPECT_EQ(std::pair(player->cash, player->invest), std::pair(1500, 1300));
    StepFor(1);
    EXPECT_EQ(Cash(), "1000");
    Panels().ClosePanel("FirstPanel");
    StepFor(0.1);
    EXPECT_EQ(Cash(), "<color=#46E878>+500</color>");
}

TEST_F(MainScreenMoney, ShowsWhatHasMovedAlreadyAndGoesOnAtOnce) {
    int answers = 0;
    player->cash = 990;
    screen->PlaySettledCashChanges({{player, 1000, 980}, {nullptr, 1, 2}, {player, 980, 990}},
                                   [&] { ++answers; });
    EXPECT_EQ(answers, 1);
    StepFor(0.1);
    EXPECT_EQ(Cash(), "<color=#FF5364>-10</color>");
    screen->PlaySkillChargeRewardAnim(sample.Other(), 0, 1, 2, [&] { ++answers; });
    EXPECT_EQ(answers, 2);
}

}  // namespace
}  // namespace Zantor
