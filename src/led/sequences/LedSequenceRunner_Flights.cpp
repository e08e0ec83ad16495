// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

namespace {

class DarkPresentation : public LedSequenceRunner::LightPresentation {
public:
    void OnAnimationEvent(const std::string&) override {}
    void Dispose() override {}
};

}  // namespace

void LedSequenceRunner::StopMissileFlySound() {}

Routine LedSequenceRunner::MissileCard(int fromSquare, int targetSquare, bool clockwise, int lightWidth,
                                       int flySpeedMs, int flyAccelMs) {
    co_return;
}

Routine LedSequenceRunner::ThrownBombPresentation(engine::Ref<UITouZhiZhaDan> panel, int casterSquare,
                                                  int targetSquare, bool clockwise) {
    co_return;
}

std::unique_ptr<LedSequenceRunner::SlingshotLightPresentation> LedSequenceRunner::StartSlingshotPresentation(
    Player caster, int targetSquare) {
    return std::make_unique<DarkPresentation>();
}

std::unique_ptr<LedSequenceRunner::TornadoLightPresentation> LedSequenceRunner::StartTornadoPresentation(
    Player caster, float playbackSpeed) {
    return std::make_unique<DarkPresentation>();
}

}  // namespace Zantor
