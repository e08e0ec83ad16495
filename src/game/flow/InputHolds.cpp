#include "game/flow/InputHolds.h"

#include "engine/core/Clock.h"
#include "engine/core/Reset.h"

namespace Zantor {
namespace {

constexpr std::uint64_t Never = -1;
std::uint64_t introductionEnded = Never;  // the frame
bool isIntroducing = false, isRoleCardAwaited = false;
const bool reset = engine::Reset::Also([] {
    InputHolds::ForgetIntroduction();
    InputHolds::AwaitRoleCard(false);
});

}  // namespace

bool InputHolds::IsIntroducing() {
    return isIntroducing || introductionEnded == engine::Clock::Frame();
}

bool InputHolds::IsRoleCardAwaited() {
    return isRoleCardAwaited;
}

void InputHolds::BeginIntroduction() {
    isIntroducing = true;
}

void InputHolds::EndIntroduction() {
    isIntroducing = false;
    introductionEnded = engine::Clock::Frame();
}

void InputHolds::ForgetIntroduction() {
    isIntroducing = false;
    introductionEnded = Never;
}

void InputHolds::AwaitRoleCard(bool isAwaited) {
    isRoleCardAwaited = isAwaited;
}

}  // namespace Zantor
