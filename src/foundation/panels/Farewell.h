// How the picture changes, for the eye: what has been there fades. It is only a picture of what was last
// seen; the panel itself has closed, or shows something else, at once. It takes no touches, and nobody waits
// for it.
#pragma once

namespace engine {
class SceneObject;
}

namespace Zantor {

class Farewell {
public:
    // Of a panel that is about to close: it shrinks a little on its ground, at the depth where it lay.
    // Nothing happens without a window.
    static void Show(const engine::SceneObject& panel);
    // Of a panel that shows another view since the last picture. The old one fades over it, so that whatever
    // is the same in both stays.
    static void ShowView(const engine::SceneObject& panel);
    // A panel opens, in a band of depths that ends before this one. One that covers the screen, or was open
    // already, is there at once, and all that was seen until now fades over it: then nothing beneath has to
    // be drawn. That answers true. Any other lies over what is left of closed ones, and comes by itself.
    static bool MakeWay(const engine::SceneObject& panel, int higher, bool wasOpen);
};

}  // namespace Zantor
