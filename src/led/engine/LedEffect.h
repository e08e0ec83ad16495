// One effect on the board, as its owner holds it. Slots are handed out again, so a late stop must not reach
// the effect that has the slot by now: it does nothing then.
#pragma once
#include <vector>

#include "led/engine/LedBoardEffectAdapter.h"

namespace Zantor {

class LedEffect {
public:
    LedEffect() = default;
    // What a start gave just now. -1 is none.
    LedEffect(int actorId)
        : actorId_(actorId), generation_(LedBoardEffectAdapter::Instance().GetActorGeneration(actorId)) {}

    // Whether one was started. The board may have lost it since, with its slot.
    explicit operator bool() const { return actorId_ >= 0; }
    bool IsCurrent() const { return LedBoardEffectAdapter::Instance().IsCurrentActor(actorId_, generation_); }
    int ActorId() const { return actorId_; }
    bool operator==(const LedEffect&) const = default;

    void Stop(bool restoreKnownColors = false) const {
        if (IsCurrent()) LedBoardEffectAdapter::Instance().Stop(actorId_, restoreKnownColors);
    }

private:
    int actorId_ = -1;
    std::int64_t generation_ = -1;
};

// The effects of one presentation, which end with it, however it ends.
class LedEffects {
public:
    LedEffects() = default;
    explicit LedEffects(LedEffect effect) { Add(effect); }
    LedEffects(LedEffects&& other) noexcept : effects_(std::exchange(other.effects_, {})) {}
    LedEffects& operator=(LedEffects&& other) noexcept {
        Stop();
        effects_ = std::exchange(other.effects_, {});
        return *this;
    }
    ~LedEffects() { Stop(); }

    void Add(LedEffect effect) { effects_.push_back(effect); }
    void Stop(bool restoreKnownColors = false) {
        for (const LedEffect& effect : std::exchange(effects_, {})) effect.Stop(restoreKnownColors);
    }

private:
    std::vector<LedEffect> effects_;
};

}  // namespace Zantor
