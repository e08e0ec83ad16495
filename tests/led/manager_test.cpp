// The squares' older layer, the twinkle while pieces are bound, what the board says it plays, and the lights
// of a used card.
#include "cards/CardUseAfterEffect.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/model/PlotData.h"
#include "led/engine/LedMgr.h"
#include "led/LedTest.h"

namespace Zantor {
namespace {

class BoardLightsTest : public LedTest {
protected:
    // Effects of this type that were started since the last question.
    int Started(Protocol::EffectSpec::EffectType type) {
        int count = 0;
        for (const auto& request : Sent()) {
            for (const auto& spec : request.effect_start().effects()) count += spec.type() == type;
        }
        return count;
    }

    LedMgr& manager = *LedMgr::Instance();
    BoardLedController& squares = manager.BoardLedController();
};

TEST_F(BoardLightsTest, TwinkleWhileSomethingIsBound) {
    squares.SetLightColor(5, Path::Gold, true);
    control.SetMainProcedure(GameMainProcedure::BindPiece);
    squares.PlayBoardTwinkle_FourColor(0.01f);
    for (const auto& request : Sent()) {
        if (request.has_effect_start()) EXPECT_EQ(request.effect_start().effects(0).extra(0), 33u);
    }
    squares.PlayBoardTwinkle_FourColor(0.5f);
    StepFor(0.2);
    EXPECT_EQ(Started(Protocol::EffectSpec::TWINKLE), 0) << "one runs already";

    control.SetMainProcedure(GameMainProcedure::PlayGame);
    Step();
    const auto words = Words();
    ASSERT_EQ(words.size(), 36u) << "the squares go back to their colours";
    EXPECT_EQ(words[5], 0x05FFD24Au);
    EXPECT_FALSE(effects.IsLedAnimated(0));

    ExpectLog("[LedMgr] Ignored binding board twinkle outside binding procedures.");
    squares.PlayBoardTwinkle_FourColor(0.5f);
    EXPECT_TRUE(Sent().empty());
}

TEST_F(BoardLightsTest, TheTwinkleLeavesAloneWhoHasItsSlot) {
    control.SetMainProcedure(GameMainProcedure::BindDice);
    squares.PlayBoardTwinkle_FourColor(0.5f);
    effects.ResetRuntimeState();
    const LedEffect other(effects.StartBlink(3, Path::Red, Off, 500));
    EXPECT_EQ(other.ActorId(), 0);
    Sent();
    StepFor(0.2);
    squares.StopGlobalAnimation();
    EXPECT_TRUE(other.IsCurrent());
    EXPECT_TRUE(Sent().empty());
}

TEST_F(BoardLightsTest, ASquareIsAnimatedAndGoesBack) {
    squares.SetLightColor(0, Path::Gold, true);
    squares.PlayPlotTwinkle_FourColor(0, 0.2f);
    Sent();
    StepFor(0.45);
    EXPECT_EQ(Words(), (std::vector<std::uint32_t>{0x000D9DDB, 0x00FF70A9}));
    squares.StopPlotAnim(0);
    EXPECT_EQ(Words(), std::vector<std::uint32_t>{0x00FFD24A});
    StepFor(0.5);
    EXPECT_TRUE(Sent().empty());

    ExpectLog("Invalid plot index: 36");
    squares.SetLightColor(36, Path::Gold, false);
    EXPECT_TRUE(Sent().empty());
}

TEST_F(BoardLightsTest, ATrapIsShownAndTold) {
    const Heard<PlotInfoChange> heard;
    const auto plot = plots.GetPlotData(4);
    plot->isHasDilei = true;
    squares.SetPlotTrapColor(plot);
    EXPECT_EQ(LedStateStore::Instance().GetColor(4), LedSequenceRunner::TrapHintOrangeRed);
    EXPECT_EQ(heard.Count(), 1u);
}

TEST_F(BoardLightsTest, KnowWhatTheBoardPlays) {
    Protocol::Response answer;
    auto& typed = *answer.mutable_effect_query()->add_effects();
    typed.set_type(Protocol::EffectSpec::BLINK);
    typed.set_param1(0x30800045);
    auto& untyped = *answer.mutable_effect_query()->add_effects();
    auto& fields = *untyped.GetReflection()->MutableUnknownFields(&untyped);
    fields.AddVarint(2, 0x1234);
    fields.AddVarint(3, 7);
    fields.AddFixed32(3, 5);
    fields.AddFixed32(3, 6);
    manager.LogEffectQueryResponse(&answer);
    EXPECT_TRUE(HasLogged("[LedMgr] 当前运行灯效列表: 2 条\n  1. ActorId=3, Type=Blink"));
    ASSERT_NE(manager.RunningEffect(3), nullptr);
    EXPECT_EQ(manager.RunningEffects()[1].Param1, 0x1234u);
    EXPECT_EQ(manager.RunningEffects()[1].Extra, (std::vector<std::uint32_t>{5, 6, 7}));

    Protocol::Response failed;
    failed.set_status(Protocol::ERROR_FAIL);
    manager.LogEffectQueryResponse(&failed);
    manager.LogEffectQueryResponse(nullptr);
    EXPECT_EQ(manager.RunningEffects().size(), 2u);
    manager.LogEffectQueryResponse(&(failed = {}));
    EXPECT_TRUE(manager.RunningEffects().empty());
}

// --- What a used card still shows

engine::Routine ShowInner(std::shared_ptr<std::string> log) {
    const engine::Finally end([log] { *log += "inner "; });
    *log += "shown ";
    co_await engine::Seconds(5);
}

engine::Routine Show(std::shared_ptr<std::string> log) {
    const engine::Finally end([log] { *log += "outer "; });
    co_await ShowInner(log);
}

engine::Routine ShowThatEndsTheState(std::shared_ptr<std::string> log) {
    const engine::Finally end([log] { *log += "ended "; });
    CardUseAfterEffect::StopAll();
    *log += "went on to its wait ";
    co_await engine::Seconds(5);
    *log += "never ";
}

TEST_F(BoardLightsTest, ACardsLightsEndWithTheState) {
    const auto log = std::make_shared<std::string>();
    CardUseAfterEffect::Play(Show(log));
    EXPECT_EQ(*log, "shown ");
    control.ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
    EXPECT_EQ(*log, "shown inner outer ");
    CardUseAfterEffect::StopAll();

    log->clear();
    CardUseAfterEffect::Play(ShowThatEndsTheState(log));
    Step();
    EXPECT_EQ(*log, "went on to its wait ended ");
}

}  // namespace
}  // namespace Zantor
