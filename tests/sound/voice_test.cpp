#include "cards/PlayerCardService.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/IdleVoiceReminder.h"
#include "game/flow/InputHolds.h"
#include "sound/SoundTest.h"
#include "ui/panels/cards/PresentationSound.h"

using namespace engine;
using namespace Zantor;
using testing::ElementsAre;
using testing::IsEmpty;

// Voices of one second each, under short names: "systems/a", "guide/b", "roles/c".
class VoiceTest : public SoundTest {
protected:
    static std::string Voice(const std::string& name) {
        const std::string address = "Assets/Sounds/" + name + ".mp3";
        if (!Catalogue::Exists<AudioClip>(address) ||
            Catalogue::Load<AudioClip>(address).Result()->Length() != 1)
            Clip(address, 1);
        return address;
    }
    void Say(const std::string& name, const std::string& note = {}) {
        sound.PlaySound(Voice(name), 1, note.empty() ? SoundMgr::Action() : Note(note));
    }
    // Every clip of these roles lasts a second, too.
    void GiveVoices(std::vector<int> roles) {
        seats = Seat(std::move(roles));
        for (auto& seat : seats) {
            const std::string folder = "roles/" + seat->RoleConfig()->soundName + "/";
            for (const char* clip :
                 {"roundTips", "toll_pay_01", "bankrupt_01", "win_01", "start_01", "cards/dache"})
                Voice(folder + clip);
        }
        for (const char* name :
             {"pleaseUseCard", "pleaseThrowDice1", "goto", "goto2", "robot_goto", "robot_round", "allReadt"})
            Voice(std::string("systems/") + name);
        Voice("plots/aomen");
    }
    const CardItem& Taxi() { return *ConfigMgr::Instance()->GetCardItem(1); }

    std::vector<Player> seats;
};

TEST_F(VoiceTest, TheMostUrgentComesNextThenTheOldest) {
    Say("systems/now");
    Say("roles/first", "first");
    Say("roles/second", "second");
    Say("systems/urgent", "urgent");
    Say("guide/tutorial", "tutorial");
    StepFor(5.5);
    EXPECT_THAT(Heard(), ElementsAre("now.mp3", "tutorial.mp3", "urgent.mp3", "first.mp3", "second.mp3"));
    EXPECT_THAT(notes, ElementsAre("tutorial", "urgent", "first", "second"));
    EXPECT_FALSE(sound.IsPromptAudioPlaying());
}

TEST_F(VoiceTest, APromptLosesItsMoment) {
    struct Case {
        const char* name;
        const char* behind;  // what it waits for: a voice of so many seconds
        bool hasCallback, heard;
        std::function<void()> meanwhile;
    };
    GameUIMgr& panels = *GameUIMgr::Instance();
    Clip("Assets/Sounds/systems/9.mp3", 9);
    Clip("Assets/Sounds/systems/12.mp3", 12);
    const auto nothing = [] {};
    const auto turn = [&] { control.ChangeGameState(PlayGameProcedure::PickUpDices); };
    const auto close = [&] { panels.ClosePanel("UIMainUI"); };
    const auto showAgain = [&] { panels.ShowPanel("UIMainUI"); };
    const auto both = [&] { turn(), close(); };
    for (const Case& test : {Case{"systems/pleaseWait", "9", false, true, nothing},
                             {"systems/pleaseWait", "12", false, false, nothing},
                             {"systems/pleaseWait", "9", false, false, turn},
                             {"systems/pleaseWait", "9", false, false, close},
                             {"systems/pleaseWait", "9", false, false, showAgain},
                             {"systems/pleaseWait", "12", true, true, both},
                             {"systems/mustBeHeard", "12", false, true, both},
                             {"guide/never", "12", false, true, both}}) {
        SCOPED_TRACE(test.name);
        panels.ShowPanel("UIMainUI");
        sound.PlaySound("Assets/Sounds/systems/" + std::string(test.behind) + ".mp3", 1, Note("long"));
        Say(test.name, test.hasCallback ? "heard" : "");
        StepFor(0.1);
        test.meanwhile();
        StepFor(14);
        EXPECT_EQ(Heard().back() != std::string(test.behind) + ".mp3", test.heard);
    }
}

TEST_F(VoiceTest, TheSamePromptIsNotSaidTwice) {
    Say("systems/a");
    Say("systems/a");  // plays already
    Say("systems/b");
    Say("systems/b");  // waits already
    Say("guide/c");
    Say("guide/c");
    Say("systems/b", "b");  // somebody waits for it
    StepFor(7);
    EXPECT_THAT(Heard(), ElementsAre("a.mp3", "c.mp3", "c.mp3", "b.mp3", "b.mp3"));
    EXPECT_THAT(notes, ElementsAre("b"));
}

TEST_F(VoiceTest, AMissingClipHoldsNobodyUp) {
    sound.PlaySound("Assets/Sounds/systems/missing.mp3", 1, Note("missing"));
    sound.PlayShortSound("Assets/Sounds/guide/missing.mp3", 1, Note("guide"));
    EXPECT_THAT(notes, ElementsAre("missing", "guide"));
    Say("systems/a", "a");
    sound.PlaySound("Assets/Sounds/systems/missing.mp3", 1, Note("missing"));
    Say("systems/b", "b");
    notes.clear();
    StepFor(2.2);
    EXPECT_THAT(notes, ElementsAre("a", "missing", "b"));
}

TEST_F(VoiceTest, AThrowingCallbackHoldsNobodyUp) {
    ExpectLog("oh dear");
    sound.PlaySound(Voice("systems/a"), 1, [] { throw std::runtime_error("oh dear"); });
    Say("systems/b", "b");
    StepFor(2.2);
    EXPECT_THAT(notes, ElementsAre("b"));
}

TEST_F(VoiceTest, IsAskedTwiceWhetherItMayStart) {
    GiveVoices({1});
    int asked = 0;
    for (int until : {0, 1, 2}) {
        asked = 0;
        sound.PlaySystemVoice(SystemVoice::Goto, Note("end"), [&] { return asked++ < until; });
        StepFor(1.2);
        EXPECT_EQ(asked, std::min(until + 1, 2));
    }
    EXPECT_THAT(Heard(), ElementsAre("goto.mp3"));
    EXPECT_THAT(notes, ElementsAre("end", "end", "end"));
}

TEST_F(VoiceTest, WhileDevicesAreBoundTheNewestInterruptsAll) {
    GiveVoices({1});
    control.SetMainProcedure(GameMainProcedure::BindPiece);
    sound.PlaySystemVoice(SystemVoice::AllReady, Note("ready"));
    StepFor(0.5);
    Say("systems/new", "new");
    EXPECT_THAT(notes, ElementsAre("ready"));  // it also counts when it is interrupted
    Say("systems/newest", "newest");           // nobody hears of the one before
    StepFor(1.2);
    EXPECT_THAT(notes, ElementsAre("ready", "newest"));
    EXPECT_THAT(Heard(), ElementsAre("allReadt.mp3!", "newest.mp3"));
}

TEST_F(VoiceTest, ACardCutsTheTurnsPromptShort) {
    GiveVoices({1, 2});
    sound.PlayRoundActionVoice(seats[0], true, Note("turn"));
    Say("roles/other");
    StepFor(1.5);
    sound.PlayCardUseVoice(seats[0], &Taxi());
    EXPECT_THAT(notes, ElementsAre("turn"));
    EXPECT_TRUE(seats[0]->CardService().CardUseVoiceRequested);
    StepFor(3);
    EXPECT_THAT(Heard(), ElementsAre("roundTips.mp3", "pleaseUseCard.mp3!", "dache.mp3", "other.mp3"));

    CardItem silent = Taxi();
    silent.useSound = " ";
    sound.PlayCardUseVoice(seats[0], &silent);
    EXPECT_FALSE(seats[0]->CardService().CardUseVoiceRequested);
}

TEST_F(VoiceTest, TheTurnsPromptHasTwoParts) {
    GiveVoices({1});
    sound.PlayRoundActionVoice(seats[0], false, Note("turn"));
    StepFor(1.5);
    EXPECT_THAT(notes, IsEmpty());
    StepFor(1);
    EXPECT_THAT(notes, ElementsAre("turn"));
    sound.PlayRoundActionVoice(nullptr, true, Note("nobody"));
    StepFor(1.2);
    EXPECT_THAT(notes, ElementsAre("turn", "nobody"));
    EXPECT_THAT(Heard(), ElementsAre("roundTips.mp3", "pleaseThrowDice1.mp3", "pleaseUseCard.mp3"));
}

TEST_F(VoiceTest, WhoThrowsIsNotToldToThrow) {
    GiveVoices({1});
    for (const double after : {0.5, 1.5}) {
        control.ChangeGameState(PlayGameProcedure::EnterBank);
        sound.PlayRoundActionVoice(seats[0], false, Note("turn"));
        Say("systems/next");
        StepFor(after);
        control.ChangeGameState(PlayGameProcedure::PickUpDices);
        StepFor(2);
    }
    EXPECT_THAT(notes, ElementsAre("turn", "turn"));
    EXPECT_THAT(Heard(), ElementsAre("roundTips.mp3", "next.mp3", "roundTips.mp3", "pleaseThrowDice1.mp3!",
                                     "next.mp3"));
}

TEST_F(VoiceTest, WhoWaitsLetsARoleAskForItsCard) {
    GiveVoices({1});
    sound.PlayRoundActionVoice(seats[0], false);
    Say("systems/next");
    Say("systems/last");
    StepFor(0.5);
    InputHolds::AwaitRoleCard(true);
    StepFor(2);
    EXPECT_THAT(Heard(), ElementsAre("roundTips.mp3!"));
    InputHolds::AwaitRoleCard(false);
    StepFor(2.2);
    EXPECT_THAT(Heard(), ElementsAre("roundTips.mp3!", "next.mp3", "last.mp3"));
}

TEST_F(VoiceTest, APanelIsHeardWholeWhoeverSpokeBefore) {
    Say("systems/now");
    PresentationSound question;
    question.PlayWhole(Voice("guide/question"));
    StepFor(1.5);
    ASSERT_TRUE(question.IsPlaying());
    question.SetSpeed(1);  // it goes on where it is
    EXPECT_NEAR(question.Playing()->Position(), 0.5, 0.1);
    StepFor(0.7);
    EXPECT_THAT(Heard(), ElementsAre("now.mp3", "question.mp3"));
}

TEST_F(VoiceTest, AQuestionEndsWithItsAnswer) {
    Voice("systems/pleaseAssetAllocation");
    bool isAsked = true;
    sound.PlaySystemVoice(SystemVoice::PleaseAssetAllocation, Note("answered"), [&] { return isAsked; });
    Say("systems/next");
    StepFor(0.5);
    isAsked = false;
    StepFor(1.2);
    EXPECT_THAT(notes, ElementsAre("answered"));
    EXPECT_THAT(Heard(), ElementsAre("pleaseAssetAllocation.mp3!", "next.mp3"));
}

TEST_F(VoiceTest, WhoHasArrivedIsNotSentThere) {
    GiveVoices({1});
    control.ChangeGameState(PlayGameProcedure::WaitMovePiece);
    sound.ResetVoiceRuntimeState();
    Say("systems/now");
    sound.PlayGotoVoice("aomen", false, Note("on his way"));
    control.ChangeGameState(PlayGameProcedure::PickUpPiece);
    StepFor(3.2);
    Say("systems/now");
    sound.PlayGotoVoice("aomen", false, Note("there"));
    sound.PlayGotoVoice("aomen", true);
    control.ChangeGameState(PlayGameProcedure::WaitBuy);
    StepFor(1.2);
    EXPECT_THAT(notes, ElementsAre("on his way", "there"));
    EXPECT_THAT(Heard(), ElementsAre("now.mp3", "goto.mp3", "aomen.mp3", "now.mp3"));
}

TEST_F(VoiceTest, ABotThatHasArrivedIsAnnouncedInShort) {
    GiveVoices({1});
    sound.PlayRobotGotoVoice(seats[0], "aomen");
    control.ChangeGameState(PlayGameProcedure::WaitBuy);
    StepFor(2.2);
    sound.PlayRobotGotoVoice(seats[0], "aomen");
    Say("systems/more");
    control.ChangeGameState(PlayGameProcedure::EnterBank);
    StepFor(2.2);
    EXPECT_THAT(Heard(), ElementsAre("roundTips.mp3", "aomen.mp3", "roundTips.mp3", "more.mp3"));
}

TEST_F(VoiceTest, ABankruptRoleSpeaksOfNoMorePayments) {
    GiveVoices({1, 2});
    Say("systems/now");
    Voice("systems/nocanPass");
    sound.PlaySystemVoice(SystemVoice::NoCanPass);
    sound.PlayRoleVoice(seats[0], RoleVoiceEvent::TollPay, Note("paid"));
    sound.PlayRoleVoice(seats[0], RoleVoiceEvent::Bankruptcy, Note("shared"),
                        2);  // two at once: nobody speaks
    EXPECT_THAT(notes, ElementsAre("shared"));
    sound.PlayRoleVoice(seats[0], RoleVoiceEvent::Bankruptcy, Note("broke"));
    EXPECT_THAT(notes, ElementsAre("shared", "paid"));
    sound.PlayRoleVoice(" TiaoTiaoWa ", RoleVoiceEvent::TollPay, Note("paid again"));
    EXPECT_THAT(notes, ElementsAre("shared", "paid", "paid again"));
    sound.PlayRoleVoice(seats[1], RoleVoiceEvent::TollPay);
    StepFor(3.5);
    EXPECT_THAT(Heard(), ElementsAre("now.mp3", "bankrupt_01.mp3", "toll_pay_01.mp3"));

    sound.ResetVoiceRuntimeState();
    sound.PlayRoleVoice(seats[0], RoleVoiceEvent::TollPay);
    sound.PlaySystemVoice(SystemVoice::NoCanPass);
    sound.PlayRoleVoice(seats[1], RoleVoiceEvent::Victory);
    StepFor(3.5);
    EXPECT_THAT(Heard(), ElementsAre("now.mp3", "bankrupt_01.mp3", "toll_pay_01.mp3", "toll_pay_01.mp3",
                                     "win_01.mp3"));
}

TEST_F(VoiceTest, SaysWhereToGo) {
    GiveVoices({1});
    sound.PlayGotoVoice("aomen", false, Note("there"));
    sound.CancelGotoVoice();  // it has to be heard
    StepFor(2.2);
    sound.PlayGotoVoice("", true, Note("nowhere"));
    StepFor(1.2);
    EXPECT_THAT(notes, ElementsAre("there", "nowhere"));
    sound.PlayRobotGotoVoice(seats[0], " ");
    sound.PlayRobotRoundVoice(nullptr);
    StepFor(3.2);
    EXPECT_THAT(Heard(),
                ElementsAre("goto.mp3", "aomen.mp3", "goto2.mp3", "roundTips.mp3", "robot_goto.mp3"));
}

TEST_F(VoiceTest, AResetTellsNobody) {
    sound.PlayMusic(Voice("bgms/music"));
    StepFor(0.1);
    Say("systems/a", "a");
    Say("systems/b", "b");
    StepFor(0.1);
    sound.ResetVoiceRuntimeState();
    StepFor(0.25);
    EXPECT_FLOAT_EQ(sound.Object().Get<AudioSource>()->Volume(), 0.8f);
    StepFor(3);
    EXPECT_THAT(notes, IsEmpty());
    EXPECT_FALSE(sound.IsPromptAudioPlaying());
}

TEST_F(VoiceTest, LendsTheSourceOfANarration) {
    SoundMgr::Source mine;
    sound.PlaySoundEx(Voice("guide/a"), 0.5f, [&](SoundMgr::Source source) { mine = source; });
    Say("systems/b", "b");
    StepFor(0.5);
    ASSERT_TRUE(mine && mine->IsPlaying());
    EXPECT_FLOAT_EQ(mine->Volume(), 0.5f);
    sound.RecycleAudioSource(mine);  // the next one begins
    StepFor(1.2);
    EXPECT_THAT(notes, ElementsAre("b"));
    EXPECT_THAT(Heard(), ElementsAre("a.mp3!", "b.mp3"));
}

TEST_F(VoiceTest, AsksToHoldOnOnlyEveryFiveSeconds) {
    Voice("systems/pleaseHoldPressed");
    sound.PlaySystemVoice(SystemVoice::PleaseHoldPressed);
    StepFor(4);
    sound.PlaySystemVoice(SystemVoice::PleaseHoldPressed, Note("too soon"));
    EXPECT_THAT(notes, ElementsAre("too soon"));
    StepFor(1.1);
    sound.PlaySystemVoice(SystemVoice::PleaseHoldPressed);
    StepFor(1.2);
    EXPECT_EQ(Heard().size(), 2u);
}

TEST_F(VoiceTest, CountsOutCashRewards) {
    for (auto [cash, voice, known] : {std::tuple(100, SystemVoice::Cash100, true),
                                      {600, SystemVoice::Cash600, true},
                                      {700, SystemVoice::Cash100, false},
                                      {150, SystemVoice::Cash100, false},
                                      {0, SystemVoice::Cash100, false}}) {
        SystemVoice found{};
        EXPECT_EQ(SoundMgr::TryGetCashRewardVoice(cash, found), known) << cash;
        EXPECT_EQ(found, voice) << cash;
    }
}

TEST_F(VoiceTest, TriesTheCardVoicesOfARole) {
    GiveVoices({1});
    sound.PlayRoleCardVoice(seats[0], {"", "missing", "dache"}, Voice("systems/other"), Note("card"));
    StepFor(1.3);
    sound.PlayRoleCardVoice(seats[0], {"missing"}, Voice("systems/other"), Note("other"));
    StepFor(1.3);
    sound.PlayRoleCardVoice(nullptr, {"dache"}, "", Note("none"));
    EXPECT_THAT(notes, ElementsAre("card", "other", "none"));
    EXPECT_THAT(Heard(), ElementsAre("dache.mp3", "other.mp3"));
}

class ReminderTest : public VoiceTest {
protected:
    void Start() {
        reminder.Start(
            &sound, 5, [this] { return valid; }, [this] { return allowed; },
            [this] { times.push_back(Clock::Time() - start); });
        start = Clock::Time();
    }
    bool valid = true, allowed = true;
    double start = 0;
    std::vector<double> times;
    IdleVoiceReminder reminder;
};

TEST_F(ReminderTest, RemindsWheneverNobodyActedForAWhile) {
    using testing::DoubleNear;
    Start();
    StepFor(10.5);
    EXPECT_THAT(times, ElementsAre(DoubleNear(5, 0.1), DoubleNear(10, 0.1)));
    Say("systems/a", "a");
    StepFor(5.9);  // the voice takes the first of them
    EXPECT_EQ(times.size(), 2u);
    StepFor(0.5);
    EXPECT_EQ(times.size(), 3u);
    reminder.ResetDelay();
    StepFor(4);
    allowed = false;
    StepFor(3);
    allowed = true;
    StepFor(4.9);
    EXPECT_EQ(times.size(), 3u);
    StepFor(0.3);
    EXPECT_EQ(times.size(), 4u);
    ThinPanel::StandInForAllBut({"UIDiceChargeTips"});  // a thin one closes by itself
    for (const char* panel : {"UIDisconnectBLE", "UIDiceChargeTips"}) {
        times.clear();
        GameUIMgr::Instance()->ShowPanel(panel);
        StepFor(10);
        GameUIMgr::Instance()->ClosePanel(panel);
        StepFor(4.9);
        EXPECT_EQ(times.size(), 0u) << panel;
        StepFor(0.3);
        EXPECT_EQ(times.size(), 1u) << panel;
    }
    valid = false;
    Step();
    valid = true;
    StepFor(10);
    EXPECT_EQ(times.size(), 1u);
    Start();
    reminder.Stop();
    reminder.Stop();
    StepFor(10);
    EXPECT_EQ(times.size(), 1u);
}
