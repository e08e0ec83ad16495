// A storm runs round the whole board, as fast as the panel's animation says, and thunder lights it up.
#include <cmath>
#include <optional>

#include "foundation/CoroutineCaller.h"
#include "game/model/PlayerData.h"
#include "led/sequences/BoardTakeover.h"

namespace Zantor {

using Path = LedColorPalette::Path;
using Runner = LedSequenceRunner;

namespace {

struct Phase {
    const char* name;
    int speedMs;  // for one square, at the animation's own speed
};
constexpr Phase Phases[] = {{"tornado_start", 140},
                            {"funnel_descend", 110},
                            {"funnel_touch", 90},
                            {"surge", 65},
                            {"funnel_lift", 160}};

class Tornado : public Runner::LightPresentation {
public:
    Tornado(const Runner::Player& caster, float playbackSpeed)
        : playbackSpeed_(std::max(0.01f, playbackSpeed)) {
        if (!caster || LedBoardOwners::TornadoActive) return;
        board_.emplace(caster, BoardTakeover::Terms{.owner = BoardTakeover::Owner::Tornado,
                                                    .stage = "Tornado",
                                                    .endLog = "[灯效][龙卷风] 停止，恢复棋盘提示"});
        board_->Show(BoardTakeover::Board(LedColorPalette::Off));
    }
    ~Tornado() override { Dispose(); }

    void OnAnimationEvent(const std::string& name) override {
        if (!board_) return;
        if (name == "storm_end") return Dispose();
        if (name == "thunder") return Thunder();
        for (const Phase& phase : Phases) {
            if (name != phase.name || phase_ == name) continue;
            phase_ = name;
            speedMs_ = phase.speedMs;
            thunder_.Stop();
            Blow(Path::Blue);
            engine::LogInfo("[灯效][龙卷风] 动画事件={0}，速度={1}ms/格，宽度={2}", name, speedMs_, Width);
        }
    }

    void Dispose() override {
        thunder_.Stop();
        board_.reset();
    }

private:
    static constexpr int Width = 9;

    void Thunder() {
        if (thunder_.IsRunning())
            thunder_.Stop();
        else
            Blow(Path::PurpleWhite);
        thunder_ = CoroutineCaller::Instance()->Call(CalmDown());
    }
    // It ends with this object.
    engine::Routine CalmDown() {
        co_await engine::Seconds(0.16 / playbackSpeed_);
        Blow(Path::Blue);
    }

    // Four lights that cover the board together.
    void Blow(RGBColor color) {
        if (!board_) return;
        const int speedMs =
            std::max(20, static_cast<int>(std::nearbyint(static_cast<float>(speedMs_) / playbackSpeed_)));
        board_->StopEffects();
        for (const int start : {9, 18, 27, 0}) {
            board_->Play([=] {
                return LedBoardEffectAdapter::Instance().StartMarqueePath(start, Width, color, speedMs, 0,
                                                                          Width, false, 0);
            });
        }
    }

    float playbackSpeed_;
    std::optional<BoardTakeover> board_;
    std::string phase_;
    int speedMs_ = 140;
    engine::RoutineHandle thunder_;
};

}  // namespace

std::unique_ptr<Runner::TornadoLightPresentation> LedSequenceRunner::StartTornadoPresentation(
    Player caster, float playbackSpeed) {
    return std::make_unique<Tornado>(caster, playbackSpeed);
}

}  // namespace Zantor
