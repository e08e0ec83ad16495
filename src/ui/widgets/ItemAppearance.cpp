#include "ui/widgets/ItemAppearance.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

namespace Zantor::ItemAppearance {
namespace {

engine::Animator* Begin(engine::SceneObject& cell, const char* state) {
    auto* animator = cell.Get<engine::Animator>();
    if (!animator || !animator->HasState(state)) return nullptr;
    animator->SetUnscaled(true);
    animator->SetEnabled(true);
    animator->Play(state);
    animator->Advance(0);
    return animator;
}

}  // namespace

void Prepare(engine::SceneObject& cell, const char* state) {
    if (auto* animator = Begin(cell, state)) animator->SetEnabled(false);
}

bool Play(engine::Component& cell, const char* state) {
    if (Begin(cell.Object(), state)) return true;
    if (cell.Object().Get<engine::Animator>())
        engine::LogWarning("[{0}] Animator state '{1}' is missing.", cell.ClassName(), state);
    return false;
}

void Stop(engine::SceneObject& cell) {
    if (auto* animator = cell.Get<engine::Animator>()) animator->SetEnabled(false);
}

bool IsPlaying(const engine::SceneObject& cell, const char* state) {
    const auto* animator = cell.Get<engine::Animator>();
    return animator && animator->IsPlaying(state);
}

}  // namespace Zantor::ItemAppearance
