// How a panel goes, for the eye: it fades, and shrinks a little on its ground. The panel itself has closed at
// once; this is only a picture of what it last looked like, at the depth where it lay. It takes no touches,
// and nobody waits for it.
#pragma once

namespace engine {
class SceneObject;
}

namespace Zantor {

class Farewell {
public:
    // Of a panel that is about to close. Nothing happens without a window.
    static void Show(const engine::SceneObject& panel);
    // A panel opens: what is left of others lies behind it, but for those that lay in higher bands, from this
    // order on. Nothing is left of itself.
    static void StepBehind(const engine::SceneObject& panel, int higher);
};

}  // namespace Zantor
