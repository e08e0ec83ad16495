/*
 * Lets someone try a roller from the keyboard and shows on screen what came of it. A key leads to
 * Roll, which picks the recording; once the die settles, the listener added in OnStarted writes
 * the requested face beside the one really on top, so that a mismatch can be seen.
 */
#include "dice_view/recorded_throw/DiceRollerDemo.h"

#include "dice_view/recorded_throw/DiceRoller.h"
#include "engine/core/Format.h"
#include "engine/core/Random.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Gui.h"
#include "engine/ui/Input.h"

namespace Zantor {

using engine::KeyCode;

namespace {
ZANTOR_CLASS(DiceRollerDemo, "DiceThrow.DiceRollerDemo");
}

void DiceRollerDemo::Bind(engine::Binder& bind) {
    bind.Optional("roller", roller);
    bind("cycleClips", cycleClips);
}

void DiceRollerDemo::OnStarted() {
    if (!roller) roller = Object().GetScene().FindComponent<DiceRoller>(true);
    if (!roller) return;
    // The roller may outlive this component, so the listener holds a Ref and does nothing once it
    // is empty.
    roller->OnSettled.Add([self = engine::Ref<DiceRollerDemo>(this)](int result) {
        if (!self) return;
        self->status = engine::Format("clip {0}  requested {1}  on top {2}", self->roller->LastClip(), result,
                                      self->roller->CurrentTopFace());
    });
}

void DiceRollerDemo::Roll(int result) {
    // clip starts at -1, so the first throw plays recording 0.
    if (cycleClips && roller->ClipCount() > 0) clip = (clip + 1) % roller->ClipCount();
    roller->Roll(result, cycleClips ? clip : -1);
}

void DiceRollerDemo::OnUpdate() {
    if (!roller) return;
    const engine::Input& input = engine::Input::Of(Object().GetScene());
    for (int face = 1; face <= 6; ++face)
        if (input.KeyPressed(static_cast<KeyCode>(static_cast<int>(KeyCode::Digit0) + face))) Roll(face);
    // The upper bound is not included: this gives 1 to 6.
    if (input.KeyPressed(KeyCode::Space)) Roll(engine::Random::Range(1, 7));
    if (input.KeyPressed(KeyCode::C)) cycleClips = !cycleClips;
}

void DiceRollerDemo::OnGui() {
    engine::Gui gui(*this);
    gui.SetFontSize(16);
    gui.Label({12, 12, 600, 24}, status + (cycleClips ? "   [cycling clips]" : ""));
}

}  // namespace Zantor
