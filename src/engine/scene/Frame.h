// One frame, in this order:
//
//   Input       clocks, input, loading of assets, audio
//   Early       early updates: films go on, and what the last frame only drew is undone
//   Pointer     clicks and touches
//   Update      OnStarted, then OnUpdate: by UpdateOrder, then by age
//   Routines
//   Tweens
//   Animators   also skeletons
//   Late        late updates
//   Layout
//   Draw        the GUI pass, hooks before drawing, meshes, drawing
//   End         waits for the frame's end; memory of destroyed objects is freed
//
// Other parts of the engine join in with Frame::On.
#pragma once
#include <functional>

namespace engine {

enum class Phase { Input, Early, Pointer, Update, Routines, Tweens, Animators, Late, Layout, Draw, End };

class Frame {
public:
    static void Run();

    // Runs in every frame, in the order of adding, after the scene's own work of that phase. Lasts for the
    // process.
    static void On(Phase phase, std::function<void()> work);

    // The app goes to the background and comes back, wins and loses the focus, is about to quit.
    static void TellPause(bool paused);
    static void TellFocus(bool focused);
    static void TellQuit();
};

}  // namespace engine
