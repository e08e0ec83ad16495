// The roles introduce themselves, and ask for their cards.
#include "board_link/TableTest.h"
#include "engine/core/Preferences.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "foundation/PrefsName.h"
#include "support/ShortFilm.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/setup/UIPassiveActiveParam.h"
#include "ui/panels/setup/UIPlayVideo.h"
#include "ui/panels/setup/UIRoleSkill.h"
#include "ui/panels/setup/UISelectDiceCountParam.h"
#include "ui/panels/setup/UISwipeCardTips.h"

namespace Zantor {
namespace {

class Introductions : public TableTest {
protected:
    Introductions() {
        engine::GamePreferences::SetBool(PrefsName::guideCheck, false);
        Connect();
        ThinPanel::StandInForAll(false);
        Begin(2);
        StepFor(3);
    }

    static bool Shows(const char* panel) { return GameUIMgr::Instance()->IsActive(panel); }
    static double Seconds() {
        const auto* film = GameUIMgr::Instance()->GetPanel<UIPlayVideo>();
        return film ? film->PlaybackTime() : 0;
    }
    static std::shared_ptr<UIPlayVideoParam> Film(int& closed) {
        auto film = std::make_shared<UIPlayVideoParam>();
        film->videoClip = ShortFilm();
        film->onClose = [&closed] { ++closed; };
        return film;
    }
};

TEST_F(Introductions, HoldTheRoundUntilTheyAreSkipped) {
    Do("swipe duck");  // it is the frog's turn
    StepFor(0.5);
    EXPECT_FALSE(UIRoleSkill::IsShowing());
    const std::string lamps = ButtonLamps();
    EXPECT_NE(lamps, "---");
    Do("swipe frog");
    ASSERT_TRUE(StepUntil(5, [] { return Seconds() > 0; }));
    EXPECT_TRUE(UIRoleSkill::IsRoundInputBlocked());
    EXPECT_FALSE(UIRoleSkill::IsBindingInputBlocked());
    Do("throw 3 5");
    Do("button 2");
    StepFor(0.5);
    EXPECT_TRUE(UIRoleSkill::IsShowing()) << "nobody skips what he hasn't seen";
    EXPECT_EQ(ButtonLamps(), "---");
    ASSERT_TRUE(StepUntil(5, [] { return Seconds() > 2.2; }));
    EXPECT_EQ(ButtonLamps(), "-o-");
    Do("button 2");
    ASSERT_TRUE(StepUntil(1, [] { return !UIRoleSkill::IsShowing(); }));
    EXPECT_TRUE(UIRoleSkill::IsRoundInputBlocked()) << "for the rest of the frame";
    EXPECT_FALSE(Shows("UIPlayVideo"));
    StepFor(0.1);
    EXPECT_FALSE(UIRoleSkill::IsRoundInputBlocked());
    EXPECT_TRUE(engine::Pointer::Click(engine::Scene::App(), "cardButtons/btn2"));
    StepFor(0.5);
    EXPECT_EQ(Now(), State::WaitUsePropOrThrowDice) << "who presses twice uses no card";
    EXPECT_EQ(ButtonLamps(), lamps);
}

TEST_F(Introductions, TakeNoMoreMemoryInANarrowStripOfAWindow) {
    int closed = 0;
    engine::Screen::App().SetSize({20, 1500});
    GameUIMgr::Instance()->ShowPanel("UIPlayVideo", Film(closed));
    ASSERT_TRUE(StepUntil(5, [] { return Seconds() > 0; }));
    const auto* film = GameUIMgr::Instance()->GetPanel<UIPlayVideo>()->Object().FindBelow("videoImage");
    const auto& texture = film->Get<engine::RawImage>()->GetTexture();
    EXPECT_LE(texture->Height(), 8192);
    EXPECT_LT(texture->Width(), texture->Height());
}

TEST_F(Introductions, AnswerOnceWhateverHappens) {
    int over = 0;
    auto param = std::make_shared<UIRoleSkillParam>();
    param->onClose = [&] { ++over; };
    UIRoleSkill::ShowIntroduction(param);
    EXPECT_EQ(over, 1) << "at once without the tutorial";

    param->manualRequest = true;
    UIRoleSkill::ShowIntroduction(param);
    EXPECT_EQ(over, 1);
    UIRoleSkill::ShowIntroduction(param);
    EXPECT_EQ(over, 2) << "one shows already";
    StepFor(0.5);
    GameUIMgr::Instance()->ClosePanel("UIRoleSkill");
    EXPECT_EQ(over, 3);
    StepFor(0.5);
    EXPECT_FALSE(Shows("UIPlayVideo"));
    EXPECT_EQ(over, 3);
}

TEST_F(Introductions, AFilmAnswersAlsoWhenItIsReplacedOrMissing) {
    int first = 0, second = 0, missing = 0;
    GameUIMgr::Instance()->ShowPanel("UIPlayVideo", Film(first));
    StepFor(0.2);
    GameUIMgr::Instance()->ShowPanel("UIPlayVideo", Film(second));
    EXPECT_EQ(first, 1);
    EXPECT_TRUE(StepUntil(2, [&] { return second == 1; })) << "it closes at its end";

    ExpectLog("Load addressable video failed: Assets/none.mp4");
    ExpectLog("Assets/none.mp4");
    const auto none = Film(missing);
    none->videoClip = nullptr;
    none->videoUrl = "Assets/none.mp4";
    GameUIMgr::Instance()->ShowPanel("UIPlayVideo", none);
    EXPECT_TRUE(StepUntil(2, [&] { return missing == 1; }));
    EXPECT_EQ(first + second, 2);
}

TEST_F(Introductions, AnUltimateWaitsForTheRightCard) {
    bool isValid = true;
    std::string answer;
    auto param = std::make_shared<UISwipeCardTipsParam>();
    param->playerData = control.CurPlayerData();
    param->isValid = [&] { return isValid; };
    param->onConfirmed = [&] { answer += "yes "; };
    param->onClose = [&] { answer += "no "; };
    GameUIMgr::Instance()->ShowPanel("UISwipeCardTips", param);
    StepFor(0.5);
    Do("swipe duck");
    Do("swipe 16");
    StepFor(0.5);
    EXPECT_TRUE(UISwipeCardTips::IsWaitingForRoleCard());
    Do("swipe frog");
    ASSERT_TRUE(StepUntil(1, [&] { return !answer.empty(); }));
    EXPECT_EQ(answer, "yes ");
    StepFor(0.5);
    EXPECT_FALSE(UIRoleSkill::IsShowing()) << "the card was no request for an introduction";

    GameUIMgr::Instance()->ShowPanel("UISwipeCardTips", param);
    StepFor(0.2);
    isValid = false;  // the turn went on
    StepFor(0.1);
    EXPECT_FALSE(UISwipeCardTips::IsWaitingForRoleCard());
    EXPECT_EQ(answer, "yes no ");
}

TEST_F(Introductions, TheFrogChoosesHowFarItJumps) {
    std::vector<int> shown;
    int chosen = -1;
    auto param = std::make_shared<UISelectDiceCountParam>();
    param->switchSelected = [&](int index) { shown.push_back(index); };
    param->conformSelected = [&](int index) { chosen = index; };
    GameUIMgr::Instance()->ShowPanel("UISelectDiceCount", param);
    for (const char* button : {"1", "3", "3", "2"}) {
        StepFor(0.5);
        Do(std::string("button ") + button);
    }
    ASSERT_TRUE(StepUntil(1, [&] { return chosen >= 0; }));
    EXPECT_EQ(shown, (std::vector{0, 5, 0, 1}));
    EXPECT_EQ(chosen, 1);
}

TEST_F(Introductions, APassiveSkillIsTold) {
    auto param = std::make_shared<UIPassiveActiveParam>();
    param->player = control.CurPlayerData();
    param->acquiredCardName = "Taxi";
    GameUIMgr::Instance()->ShowPanel("UIPassiveActive", param);
    EXPECT_EQ(GameUIMgr::Instance()
                  ->GetPanel("UIPassiveActive")
                  ->Object()
                  .FindBelow("tipsText")
                  ->Get<engine::Text>()
                  ->GetText(),
              Localization::GetText("UIPassiveActive.text01", "Taxi"));
    StepFor(2.8);
    EXPECT_TRUE(Shows("UIPassiveActive"));
    StepFor(0.4);
    EXPECT_FALSE(Shows("UIPassiveActive"));
}

}  // namespace
}  // namespace Zantor
