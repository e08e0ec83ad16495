#include "cards/CardUseAfterEffect.h"

#include "engine/core/Reset.h"
#include "foundation/CoroutineCaller.h"

namespace Zantor {

void CardUseAfterEffect::Play(engine::Routine effect) {
    [[maybe_unused]] static const bool reset = engine::Reset::Also(Reset);
    const auto& host = CoroutineCaller::Instance();
    if (!host) return;

    std::erase_if(active, [](const auto& running) { return !running.IsRunning(); });
    const int stopsBefore = stops_;
    const engine::RoutineHandle running = host->Call(std::move(effect));
    // Its first step may have moved the turn on, which stops all of them, this one too.
    if (stops_ != stopsBefore) running.Stop();
    if (running.IsRunning()) active.push_back(running);
}

void CardUseAfterEffect::StopAll() {
    ++stops_;
    for (const auto& running : std::exchange(active, {})) running.Stop();
}

}  // namespace Zantor
