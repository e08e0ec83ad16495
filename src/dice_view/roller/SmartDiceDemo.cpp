/*
 * Plays the real die's part: keys, or a timed round with random lengths and a random face, become
 * notifications to a roller. The status line shows what was drawn and, once the roller tells it,
 * the face that settled.
 */
#include "dice_view/roller/SmartDiceDemo.h"

#include "dice_view/roller/SmartDiceRoller.h"
#include "engine/core/Format.h"
#include "engine/core/Random.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Gui.h"
#include "engine/ui/Input.h"

namespace Zantor {

using engine::KeyCode;

namespace {
ZANTOR_CLASS(SmartDiceDemo, "DiceThrow.SmartDiceDemo");
}

void SmartDiceDemo::Bind(engine::Binder& bind) {
    bind.Optional("roller", roller);
    bind("bleLatency", bleLatency);
}

void SmartDiceDemo::OnStarted() {
    if (!roller) roller = Object().GetScene().FindComponent<SmartDiceRoller>(true);
    if (!roller) return;
    // The roller may outlive this component, so the reference is tested when the news comes.
    roller->OnSettled.Add([self = engine::Ref<SmartDiceDemo>(this)](int face) {
        if (self) self->status = engine::Format("落定：{0}", face);
    });
}

void SmartDiceDemo::OnUpdate() {
    if (!roller) return;
    const engine::Input& input = engine::Input::Of(Object().GetScene());
    if (input.KeyPressed(KeyCode::R)) StartRoutine(Round());
    if (input.KeyPressed(KeyCode::M)) roller->NotifyMotion(-1);
    if (input.KeyPressed(KeyCode::T)) roller->NotifyThrown();
    // Relies on the digit keys having consecutive codes.
    for (int face = 1; face <= 6; ++face)
        if (input.KeyPressed(static_cast<KeyCode>(static_cast<int>(KeyCode::Digit0) + face)))
            roller->NotifyResult(face);
}

// Uses the roller without a test; OnUpdate starts it only when there is one.
engine::Routine SmartDiceDemo::Round() {
    const float shake = engine::Random::Range(0.8f, 1.4f), roll = engine::Random::Range(0.6f, 2.5f);
    // The upper end is left out, so this gives 1 to 6.
    const int face = engine::Random::Range(1, 7);
    status = engine::Format("现实：摇 {0:0.0}s，滚 {1:0.0}s，点数 {2}", shake, roll, face);
    roller->NotifyMotion(-1);
    co_await engine::Seconds(shake);
    roller->NotifyThrown();
    // A roll of 1 second with a latency of 0.3 sends the face 1.3 seconds after the throw.
    co_await engine::Seconds(roll + bleLatency);
    roller->NotifyResult(face);
}

void SmartDiceDemo::OnGui() {
    engine::Gui gui(*this);
    gui.SetFontSize(16);
    gui.Label({12, 12, 700, 24}, status);
}

}  // namespace Zantor
