// A window that shows a scene, or a surface off-screen that does the same. Each has its own scene and size,
// and tells its events under its own name.
//
//     Window window(Scene::App(), "Zantor", 1920, 1080);
//     while (!window.WantsToClose()) Frame::Run();
//
// Visible windows appear with their first picture. They are drawn in the frame's drawing phase, and all read
// their events in its input phase. Each keeps its picture, and draws only where something looks different
// than before. Without a display every window is off-screen: it is drawn when somebody asks for its pixels.
// But if the environment names a display that shows nothing, opening a visible window throws
// std::runtime_error.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/core/Vectors.h"
#include "engine/render/Texture.h"

namespace engine {

class Scene;
class Sprite;
class Window;

struct WindowEvent {
    enum class Type {
        PointerDown,
        PointerMove,
        PointerUp,
        Wheel,
        KeyDown,
        KeyUp,
        Typed,
        Resized,
        Focus,
        Blur,
        Minimised,
        Restored,
        Close
    };
    Type type;
    Vector2 position{0, 0};  // of the pointer in pixels, y up; of the wheel how far it turned
    int button = 0;          // 0 left, 1 right, 2 middle
    std::string text;        // the key's name: "Escape", "F5", "A", "Return", "Left"; or what was typed
};

class Window {
public:
    enum class Kind { Visible, Offscreen };

    Window(Scene& scene, std::string title, int width, int height, Kind kind = Kind::Visible);
    ~Window();
    Window(const Window&) = delete;

    Scene& GetScene() const;
    Vector2 Size() const;  // in pixels
    void SetSize(int width, int height);
    // What the desktop shows of a window; nothing happens to one off-screen. Two share the screen side by
    // side, each 16:9.
    enum class Half { Left, Right };
    void TakeHalf(Half half);
    void SetTitle(const std::string& title);
    void SetIcon(const Sprite& picture);
    bool IsVisible() const;  // false off-screen
    bool WantsToClose() const;
    void Close();          // asks for it, as the user's click does
    void* Handle() const;  // the platform's own, none off-screen

    // Draws what changed since it was last drawn, and shows it. The frame does it for visible windows.
    void Draw();
    long long PixelsDrawn() const;  // by the last call
    // The next frame shows the picture even when nothing changed: the platform may have lost it.
    void ShowAgain();
    // The scene as it is now, layout included.
    std::shared_ptr<Texture> Pixels();
    bool SavePng(const std::string& path);

    void SetBackground(const Color& color);

    // Of the graphics card alone, in MB; 0 when it has none or nobody says.
    static int CardMemory();

    // Who hears the events of all windows: the user interface's input.
    static void SetListener(std::function<void(Window&, const WindowEvent&)> listener);

private:
    struct State;
    void ShowByCard();

    std::unique_ptr<State> state_;
};

}  // namespace engine
