// The menu at the simulated table: the board's buttons alone lead through all of it.
#include "board_link/TableTest.h"
#include "diagnostics/Reporter.h"
#include "engine/core/Preferences.h"
#include "engine/ui/Input.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "foundation/Localization.h"
#include "foundation/PrefsName.h"
#include "foundation/sound/SoundMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerFinanceService.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/setup/UIMenu.h"

namespace Zantor {
namespace {

class Menu : public TableTest {
protected:
    Menu() {
        Connect();
        engine::GamePreferences::SetBool(PrefsName::guideCheck, false);
        ThinPanel::StandInForAll(false);
        Begin(2);
        StepFor(3);
    }

    static bool IsOpen() { return GameUIMgr::Instance()->IsActive("UIMenu"); }
    void Press(const std::string& buttons) {
        Do("button " + buttons);
        StepFor(0.5);
    }
    void Open() {
        Press("1 3");
        ASSERT_TRUE(IsOpen());
    }
    // Opens the page of this card, counted from the first.
    void OpenPage(int card) {
        Open();
        for (int i = 0; i < card; ++i) Press("3");
        Press("2");
    }
    static engine::SceneObject& Find(const char* name) {
        return *GameUIMgr::Instance()->GetPanel("UIMenu")->Object().FindBelow(name);
    }
    static std::string Words(const char* name) { return Find(name).Get<engine::Text>()->GetText(); }
};

struct SlowReporter : Reporter {
    std::vector<std::function<void(bool)>> waiting;
    void RequestLogUpload(std::function<void(bool)> onDone) override { waiting.push_back(std::move(onDone)); }
};

TEST_F(Menu, SetsTheVolume) {
    SoundMgr::Instance()->ChangeMusicVolume(0.5f);
    SoundMgr::Instance()->ChangeSoundVolume(0.875f);
    OpenPage(1);
    EXPECT_EQ(Words("voiceValue"), "88");  // halves go to the even neighbour
    Press("3");
    Press("3");
    EXPECT_EQ(Words("voiceValue"), "100");
    EXPECT_EQ(SoundMgr::Instance()->GetMusicVolume(), 1);
    const int before = Played("leftRight");
    Press("3");
    EXPECT_EQ(Played("leftRight"), before) << "there is no louder";
    Press("1");
    EXPECT_FLOAT_EQ(SoundMgr::Instance()->GetSoundVolume(), 0.9f);
    Press("2");
    EXPECT_TRUE(Find("main").IsActiveSelf());
    Press("1");
    Press("2");
    EXPECT_FALSE(IsOpen());
    EXPECT_EQ(Now(), State::WaitUsePropOrThrowDice);
}

// It would use a card, begin a new game in place of the one that was left, or close what was to be seen.
TEST_F(Menu, ASecondPressDoesNothingMore) {
    const auto pressTwice = [this](const std::function<void()>& press) {
        press();
        StepFor(0.3);
        press();
        StepFor(0.6);
    };
    const auto onBoard = [this] { Do("button 2"); };
    const auto onScreen = [] {
        const engine::Rect button(776, 52, 368, 128);  // the middle one, in all of them
        engine::Input::App().Press(button.Center());
        engine::Input::App().Release();
    };
    const int cards = Current().FinanceService().GetNormalCardCount();
    for (const std::function<void()>& press : {std::function<void()>(onBoard), {onScreen}}) {
        Open();
        pressTwice(press);
        EXPECT_FALSE(IsOpen());
        EXPECT_EQ(Current().FinanceService().GetNormalCardCount(), cards);
        EXPECT_EQ(Now(), State::WaitUsePropOrThrowDice);
    }
    Open();
    Press("1");
    pressTwice(onBoard);
    EXPECT_TRUE(GameUIMgr::Instance()->IsActive("UISelectGame"));
    Press("1");
    for (const std::function<void()>& press : {std::function<void()>(onBoard), {onScreen}}) {
        pressTwice(press);
        EXPECT_TRUE(IsOpen());
        Press("2");
    }
}

TEST_F(Menu, ChangesLanguageAndLook) {
    const TextLanguage language = Localization::Language();
    OpenPage(4);
    const std::string value = Words("languageValue");
    Press("1");
    EXPECT_NE(Localization::Language(), language);
    EXPECT_NE(Words("languageValue"), value);
    Press("2");

    const bool look = GameUtil::UseAlternatePlotBackground();
    Press("3");
    Press("2");
    Press("3");
    EXPECT_NE(GameUtil::UseAlternatePlotBackground(), look);
    const auto& settings = GameUIMgr::Instance()->GetPanel("UISetting")->Object();
    EXPECT_NE(settings.FindBelow("uiStyleToggle")->Get<engine::Toggle>()->IsOn(), look);
}

TEST_F(Menu, SurvivesAFailedUpload) {
    OpenPage(2);
    const std::string instruction = Words("errorTips");
    Press("2");  // does nothing here
    Press("1");
    const std::string failed = Words("errorTips");
    EXPECT_NE(failed, instruction);

    auto& reporter = engine::Scene::App().Create("reporter").Add<SlowReporter>();
    Press("1");
    EXPECT_NE(Words("errorTips"), failed);
    Press("1");
    ASSERT_EQ(reporter.waiting.size(), 1u) << "one is on its way";
    Press("3");  // nobody waits for it any more
    Press("2");
    ASSERT_TRUE(Find("report").IsActiveSelf());
    reporter.waiting[0](true);
    EXPECT_TRUE(Find("report").IsActiveSelf());
    Press("1");
    ASSERT_EQ(reporter.waiting.size(), 2u);
    reporter.waiting[1](true);
    EXPECT_TRUE(Find("main").IsActiveSelf());
}

TEST_F(Menu, GivesTheTurnBackAsItWasBeforeTheDiceWereTakenUp) {
    struct Case {
        State before, after;
        const char* over;
    };
    for (auto& c : {Case{State::PickUpDices, State::WaitUsePropOrThrowDice, nullptr},
                    {State::PickUpDices, State::PickUpDices, "UIPrison"},
                    {State::PickUpPiece, State::WaitMovePiece, nullptr}}) {
        if (c.over) GameUIMgr::Instance()->ShowPanel(c.over);
        control.ChangeGameState(c.before);
        ASSERT_EQ(Now(), c.before);
        GameUIMgr::Instance()->ShowPanel("UIMenu");
        GameUIMgr::Instance()->ClosePanel("UIMenu");
        EXPECT_EQ(Now(), c.after);
    }
}

// It leads one step back, and cuts nothing short that a turn waits for.
TEST_F(Menu, HearsTheBackKeyAlone) {
    const auto goBack = [this] {
        engine::Input::App().PressKey(engine::KeyCode::Escape);
        engine::Input::App().ReleaseKey(engine::KeyCode::Escape);
        StepFor(0.5);
    };
    auto& panels = *GameUIMgr::Instance();
    panels.ShowPanel("UIPlotChange");
    OpenPage(1);
    goBack();
    EXPECT_TRUE(Find("main").IsActiveSelf());
    EXPECT_TRUE(panels.HasOpenedAnyUI());
    goBack();
    EXPECT_FALSE(IsOpen());
    EXPECT_FALSE(panels.HasOpenedAnyUI());
    const auto open = panels.GetAllActivePanel();
    goBack();
    EXPECT_EQ(panels.GetAllActivePanel(), open);
}

TEST_F(Menu, LeadsBackToTheChoiceOfGames) {
    Open();
    Press("1");  // the last card is one to the left of the first
    Press("2");
    EXPECT_TRUE(StepUntil(5, [] { return GameUIMgr::Instance()->IsActive("UISelectGame"); }));
    EXPECT_FALSE(IsOpen());
}

}  // namespace
}  // namespace Zantor
