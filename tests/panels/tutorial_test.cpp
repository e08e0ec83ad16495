// The tutorial in the first turn of a game at the simulated table, and the window it cuts into the dark.
#include "board_link/TableTest.h"
#include "engine/core/Lists.h"
#include "engine/render/Sprite.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GuideUtil.h"
#include "support/Rounds.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/setup/UIGuide.h"
#include "ui/widgets/UIGuideHoleMask.h"

namespace Zantor {
namespace {

class Tutorial : public TableTest {
protected:
    Tutorial() {
        ThinPanel::StandInForAll(false);
        GuideUtil::SetGuideEnabled(true);
        Connect();
    }
    static bool IsOpen() { return GameUIMgr::Instance()->IsActive("UIGuide"); }
    bool AwaitStep(int step) {
        return StepUntil(60, [&] { return IsOpen() && Data().curGuideId == step; });
    }
    bool HasDone(int step) const { return engine::Contains(Data().completedGuides, step); }
};

TEST_F(Tutorial, LeadsThroughTheFirstTurn) {
    QuickStart(2, 0, {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
    for (int seat = 0; seat < 2; ++seat) Do("stand " + Piece(seat) + " 0");
    ASSERT_TRUE(AwaitStep(1));
    Do("throw 1 2");  // too early
    Do("button 2");
    ASSERT_TRUE(AwaitStep(2));
    EXPECT_TRUE(HasDone(1));
    ASSERT_TRUE(StepUntil(60, [] { return !IsOpen(); }));
    EXPECT_TRUE(HasDone(2));
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
    const int chosen = Played("leftRight");
    Do("button 3");
    StepFor(0.2);
    EXPECT_EQ(Played("leftRight"), chosen + 1) << "he has waited long enough";
    StepFor(3);

    Do("throw 2 3");
    StepFor(5);
    if (Now() != State::WaitMovePiece) Do("button 2");  // the frog may ask where to jump
    ASSERT_TRUE(AwaitStep(3));
    MoveCurrentPiece();
    ASSERT_TRUE(StepUntil(20, [this] { return HasDone(3); }));

    ASSERT_TRUE(StepUntil(20, [] { return GameUIMgr::Instance()->IsActive("UIBuyPlot"); }));
    StepFor(2);
    Do("button 1");
    ASSERT_TRUE(AwaitStep(4));
    Do("button 1");  // still speaking
    StepFor(1);
    EXPECT_TRUE(IsOpen());
    ASSERT_TRUE(StepUntil(90, [&] {
        Do("button 3");
        StepFor(1);
        return HasDone(4);
    }));
    EXPECT_TRUE(StepUntil(30, [&] { return Data().curPlayerIndex == 1; }));
}

TEST_F(Tutorial, LeavesBotsAlone) {
    QuickStart(0, 4, {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
    for (int i = 0; i < 60; ++i) {
        StepFor(1);
        ASSERT_FALSE(IsOpen());
    }
}

TEST_F(Tutorial, ShowsAnyOtherStepAsItsRecordSays) {
    Begin(2);
    GameUIMgr::Instance()->ClosePanel("UIGuide");  // the first turn has begun with one
    StepFor(0.1);
    GuideItem record;
    record.id = 7;
    const auto show = [&](const char* sound, float seconds, GuideCompletedType way) {
        record.sound = sound;
        record.duration = seconds;
        record.completedWay = way;
        Data().completedGuides.clear();
        UIPanelMgr::ShowGuide(&record, nullptr);
    };
    using enum GuideCompletedType;
    const auto lasts = [&](double from, double to) {
        StepFor(from);
        EXPECT_TRUE(IsOpen()) << from;
        StepFor(to - from);
        EXPECT_FALSE(IsOpen()) << to;
        EXPECT_TRUE(HasDone(7));
    };
    show("", 0, SoundCompleted);
    lasts(1.8, 2.2);
    show("", 4, SoundCompleted);
    lasts(3.8, 4.2);
    show("Assets/Sounds/guide/guide_5", 0.1f, SoundCompleted);
    lasts(2, 12);

    show("guide_4_1_1.mp3", 0, ClickBtn2);  // waits for what is done, and going back leaves it
    StepFor(12);
    ASSERT_TRUE(IsOpen());
    EXPECT_TRUE(GuideUtil::TryCompleteCurrentGuide(7));
    EXPECT_TRUE(HasDone(7));
    show("", 0, ClickBtn2);
    GameUIMgr::Instance()->GetPanel("UIGuide")->OnBack();
    StepFor(1);
    EXPECT_FALSE(IsOpen());
    EXPECT_FALSE(HasDone(7));
}

// What each step says, and how it ends.
struct Lesson {
    std::vector<std::string> voices;
    enum { WithItsVoice, WithThePiece, WithAButton } ends;
};
const std::vector<Lesson> Lessons = {
    {},
    {{"guide_1_1"}, Lesson::WithItsVoice},
    {{"guide_2_1", "guide_2_2", "guide_2_3"}, Lesson::WithItsVoice},
    {{}, Lesson::WithThePiece},
    {{"guide_4_1", "guide_4_1_1", "guide_4_2", "guide_4_3"}, Lesson::WithAButton},
    {{"guide_5"}, Lesson::WithAButton},
    {{"guide_6"}, Lesson::WithAButton},
};

class LongTutorial : public Tutorial {
protected:
    static constexpr double Frame = 0.05;

    bool HasHeardAll() const {
        std::size_t heard = 0;
        const auto& voices = Lessons[step].voices;
        for (auto& sound : engine::Loudspeaker::Played()) {
            if (sound.start < since || sound.address.find("/guide/") == std::string::npos) continue;
            if (heard == voices.size()) break;  // the next step speaks already
            EXPECT_NE(sound.address.find("/" + voices[heard] + "."), std::string::npos)
                << "step " << step << " says " << sound.address;
            heard += sound.end >= 0 && !sound.cut;
        }
        return heard == voices.size();
    }
    void BeginStep(int number) {
        step = number;
        since = engine::Clock::RealTime();
        isPressed = false;
    }
    void EndStep(bool isComplete) {
        if (isComplete) engine::AddOnce(done, step);
        step = 0;
        ++answers;
    }
    void Live(double seconds) {
        int disagreement = 0;
        for (; seconds > 0 && !HasFailure(); seconds -= Frame) {
            Step(Frame);
            const auto ends = Lessons[step].ends;
            if (step != 0 && step != 3 && HasHeardAll() && (ends == Lesson::WithItsVoice || isPressed)) {
                const bool goesOn = step == 1 && !engine::Contains(done, 2);
                EndStep(true);
                if (goesOn) {  // the opener of the first step waits for both
                    --answers;
                    BeginStep(2);
                    since -= Frame;
                }
            }
            const bool agrees = step == (IsOpen() ? Data().curGuideId : 0) && answers == told &&
                                done == Data().completedGuides;
            disagreement = agrees ? 0 : disagreement + 1;
            EXPECT_LT(disagreement, 12) << "step " << step << " is due, " << Data().curGuideId << " shows, "
                                        << answers << " answers are due, " << told << " came";
        }
    }

    int step = 0, answers = 0, told = 0;
    double since = 0;
    bool isPressed = false;  // after all was said
    std::vector<int> done;
};

// Among people who ask for any step at any time, press buttons while it speaks, and close it.
TEST_F(LongTutorial, KeepsToItsSteps) {
    Begin(2);
    GameUIMgr::Instance()->ClosePanel("UIGuide");  // the first turn has begun with one
    StepFor(0.1);
    engine::RandomGenerator chance(3);
    for (int deeds = Rounds(2000); deeds > 0 && !HasFailure(); --deeds) {
        const int number = chance.Range(0, 8), deed = chance.Range(0, 8);
        if (deed == 0) {
            if (step) EndStep(false);
            GameUIMgr::Instance()->ClosePanel("UIGuide");
        } else if (deed <= 2) {
            const bool again = chance.Range(0, 3) == 0;
            const bool due =
                step == 0 && number >= 1 && number <= 6 && (again || !engine::Contains(done, number));
            EXPECT_EQ(GuideUtil::TryShowGuide(number, [this] { ++told; }, again), due);
            if (due) BeginStep(number);
        } else if (deed == 3) {
            const bool due = step == 3 && number == 3;  // the piece was put down
            EXPECT_EQ(GuideUtil::TryCompleteCurrentGuide(number), due);
            if (due) EndStep(true);
        } else if (deed == 4 && done.size() > 4) {
            done.clear();
            Data().completedGuides.clear();
        } else if (step != 0 && step != 3) {  // else it is a move in the game
            MessageCenterMgr::Instance()->OnClickButton(1 << chance.Range(0, 3));
            isPressed |= Lessons[step].ends == Lesson::WithAButton && HasHeardAll();
        }
        Live(chance.Range(0.0f, 8.0f));
    }
}

// A frame of 100 pixels, clear from 10 to 89, with round corners of 12.
TEST(GuideHoleMask, FindsTheClearMiddleOfAFrame) {
    std::vector<std::uint8_t> pixels(100 * 100 * 4, 255);
    for (int y = 10; y < 90; ++y)
        for (int x = 10; x < 90; ++x) {
            const int inX = std::min(x - 10, 89 - x), inY = std::min(y - 10, 89 - y);
            if (inX + inY >= 12) pixels[(y * 100 + x) * 4 + 3] = 0;
        }
    const auto frame = engine::Sprite::FromTexture(engine::Texture::FromPixels(100, 100, pixels));
    const auto middle = UIGuideHoleMask::MiddleOf(*frame);
    ASSERT_TRUE(middle);
    EXPECT_NEAR(glm::distance(middle->rect.Center(), engine::Vector2(0.5f)), 0, 1e-5);
    EXPECT_NEAR(glm::distance(middle->rect.Size(), engine::Vector2(0.8f)), 0, 1e-5);
    EXPECT_EQ(middle->radius, engine::Vector2(0.12f));

    const std::vector<std::uint8_t> full(100 * 100 * 4, 255);
    EXPECT_FALSE(
        UIGuideHoleMask::MiddleOf(*engine::Sprite::FromTexture(engine::Texture::FromPixels(100, 100, full))));
}

}  // namespace
}  // namespace Zantor
