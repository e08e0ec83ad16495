// A coin decides on which of two squares a player lands. They blink in turn until it lies, then only one is
// lit.
#include "engine/core/Clock.h"
#include "foundation/panels/PanelFrame.h"
#include "game/model/PlayerData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedEffect.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIFateCoinParam.h"

namespace Zantor {

class UIFateCoin : public PanelAbout<UIFateCoinParam> {
public:
    static constexpr const char* SoundPath = "Assets/Sounds/short/fate_coin.wav";
    static constexpr float FallbackDuration = 4, TargetHoldSeconds = 0.5f;
    static constexpr int BlinkPeriodMs = 200;

    void OnBack() override {}

protected:
    void Show() override {
        const int target = param->targetSquare;
        if (!param->player || (target != First && target != Second)) return CloseSelf();
        float duration = FallbackDuration;
        if (const auto track = figure.Play("fate_coin")) {
            duration = std::max(duration, track->Length());
            track->SetTimeScale(track->Length() / duration);
        } else {
            engine::LogWarning("[命运硬币] 缺少 fate_coin 动画，继续播放音效和棋盘灯效。");
        }
        figure.PlaySound(SoundPath);
        StartRoutine(Toss(duration));
    }
    void Hide() override { figure.Stop(); }

private:
    static constexpr int First = 9, Second = 27;
    using Path = LedColorPalette::Path;

    engine::Routine Toss(float duration) {
        co_await LightSquares(engine::Clock::Time() + duration, param->targetSquare);
        CloseSelf();
    }

    // The squares are as before when it ends, and before anything else goes on.
    static engine::Routine LightSquares(double finish, int target) {
        const engine::Finally restore([] {
            for (const int square : {First, Second}) LedSequenceRunner::RefreshPetBarrierSquare(square);
        });
        for (const int square : {First, Second})
            LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square), false);
        LedEffects blinks = SetLights(Path::SpacePurple, LedColorPalette::Off, true);
        co_await Reached(finish - TargetHoldSeconds);
        blinks.Stop();
        blinks = target == First ? SetLights(Path::White, LedColorPalette::Off, false)
                                 : SetLights(LedColorPalette::Off, Path::White, false);
        co_await Reached(finish);
    }
    static LedEffects SetLights(RGBColor first, RGBColor second, bool alternating) {
        LedTransport::SendColors(
            {{LedAddressing::PathLed(First), first}, {LedAddressing::PathLed(Second), second}});
        LedEffects blinks;
        auto blink = [&](int square, RGBColor color, RGBColor other) {
            blinks.Add(LedBoardEffectAdapter::Instance().StartBlink(
                square, color, alternating ? other : color, BlinkPeriodMs));
        };
        blink(First, first, second);
        blink(Second, second, first);
        return blinks;
    }
    static engine::Wait Reached(double time) {
        return engine::Until([time] { return engine::Clock::Time() >= time; });
    }

    PresentationFigure figure{*this};
};
ZANTOR_CLASS(UIFateCoin, "UIFateCoin");

}  // namespace Zantor
