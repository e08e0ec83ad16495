#include "engine/platform/Window.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>

#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "engine/render/Renderer.h"
#include "engine/render/ShownPicture.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Gui.h"
#include "engine/ui/Screen.h"

namespace engine {

struct Window::State {
    Scene* scene;
    SDL_Window* window = nullptr;  // none off-screen
    bool appeared = false;
    Surface surface;
    ShownPicture picture;  // on the surface
    bool lost = true;      // the platform may no longer show it
    bool hasContext = false;
    long long pixelsDrawn = 0;
    Color background{0, 0, 0, 1};
    bool closing = false;
};

namespace {

// One context serves all windows, made with a hidden one. Every scene is drawn into a surface of its own,
// which a visible window then shows.
struct System {
    SDL_Window* hidden = nullptr;
    SDL_GLContext context = nullptr;
    bool display = false;
    std::string problem;  // with the display that the environment names, if it shows nothing
    std::vector<Window*> windows;

    System() {
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // a click from the table over to the app counts
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
        display = Open("x11", std::getenv("DISPLAY")) || Open("wayland", std::getenv("WAYLAND_DISPLAY"));
        if (!display && !Open("offscreen", "off-screen")) Fail(problem);
        Frame::On(Phase::Input, [this] { ReadEvents(); });
        Frame::On(Phase::Draw, [this] {
            if (std::none_of(windows.begin(), windows.end(), std::mem_fn(&Window::IsVisible))) return;
            Canvas::UpdateNow();
            for (Window* window : windows)
                if (window->IsVisible()) window->Draw();
            Renderer::The().SendAhead(0.002);
        });
    }
    bool Open(const char* driver, const char* name) {
        if (!name || !*name) return false;
        SDL_SetHint(SDL_HINT_VIDEODRIVER, driver);
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
            problem = Format("the display {0} doesn't answer", name);
            return false;
        }
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        hidden = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
        if (hidden) context = SDL_GL_CreateContext(hidden);
        if (context) return true;
        problem = Format("the display {0} has no OpenGL ES 3: {1}", name, SDL_GetError());
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        // Most X servers offer it by GLX, some only by EGL.
        const char* egl = SDL_HINT_VIDEO_X11_FORCE_EGL;
        return !SDL_GetHintBoolean(egl, SDL_FALSE) && SDL_SetHint(egl, "1") && Open(driver, name);
    }
    [[noreturn]] static void Fail(const std::string& why) {
        throw std::runtime_error("No window can be opened: " + why);
    }
    void ReadEvents();
};

System& The() {
    static auto* system = new System;
    return *system;
}

// Without a graphics card X copies faster than OpenGL does, and only what it is told to.
void CopyToWindow(SDL_Window* window, const Surface& surface, const std::vector<PixelRect>& areas) {
    SDL_Surface* shown = SDL_GetWindowSurface(window);
    if (!shown) return;
    std::vector<SDL_Rect> places;
    for (const PixelRect& area : areas) {
        SDL_Rect place{area.left, surface.height - area.top, area.right - area.left, area.top - area.low};
        SDL_Surface* part =
            SDL_CreateRGBSurfaceWithFormatFrom(Renderer::The().ReadFromTop(surface, area), place.w, place.h,
                                               32, place.w * 4, SDL_PIXELFORMAT_RGB888);
        SDL_SetSurfaceBlendMode(part, SDL_BLENDMODE_NONE);
        SDL_BlitSurface(part, nullptr, shown, &place);
        SDL_FreeSurface(part);
        places.push_back(place);
    }
    SDL_UpdateWindowSurfaceRects(window, places.data(), static_cast<int>(places.size()));
}

// Apart from the system, which only a first window opens.
std::function<void(Window&, const WindowEvent&)>& Listener() {
    static std::function<void(Window&, const WindowEvent&)> listener;
    return listener;
}

}  // namespace

Window::Window(Scene& scene, std::string title, int width, int height, Kind kind)
    : state_(std::make_unique<State>()) {
    SDL_SetHint(SDL_HINT_APP_NAME, title.c_str());  // desktops tell who keeps the screen awake
    System& system = The();
    state_->scene = &scene;
    if (kind == Kind::Visible && system.display) {
        SDL_GL_MakeCurrent(system.hidden, system.context);
        state_->hasContext =
            !Renderer::The().IsSoftware() || std::string_view(SDL_GetCurrentVideoDriver()) != "x11";
        // It appears when it has its place: a desktop maximises for good what appears as large as the screen.
        const Uint32 flags =
            SDL_WINDOW_HIDDEN | SDL_WINDOW_RESIZABLE | (state_->hasContext ? SDL_WINDOW_OPENGL : 0);
        state_->window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                          width, height, flags);
        if (!state_->window) System::Fail(SDL_GetError());
        SDL_GL_GetDrawableSize(state_->window, &width, &height);
    } else if (kind == Kind::Visible && !system.problem.empty()) {
        System::Fail(system.problem);
    }
    system.windows.push_back(this);
    SetSize(width, height);
}

Window::~Window() {
    System& system = The();
    SDL_GL_MakeCurrent(system.hidden, system.context);
    Renderer::The().FreeSurface(state_->surface);
    Renderer::The().ForgetDrawing(DrawList::Of(*state_->scene).Result());
    std::erase(system.windows, this);
    if (state_->window) SDL_DestroyWindow(state_->window);
}

Scene& Window::GetScene() const {
    return *state_->scene;
}

Vector2 Window::Size() const {
    return {state_->surface.width, state_->surface.height};
}

void Window::SetSize(int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    Surface& surface = state_->surface;
    if (width == surface.width && height == surface.height) return;
    SDL_GL_MakeCurrent(The().hidden, The().context);
    if (surface.frame) Renderer::The().FreeSurface(surface);
    surface = Renderer::The().MakeSurface(width, height);
    state_->picture.Forget();
    state_->lost = true;
    if (state_->window) {
        int shownWidth, shownHeight;
        SDL_GL_GetDrawableSize(state_->window, &shownWidth, &shownHeight);
        if (width != shownWidth || height != shownHeight) SDL_SetWindowSize(state_->window, width, height);
    }
    Screen::Of(*state_->scene).SetSize({width, height});
}

void Window::TakeHalf(Half half) {
    SDL_Rect room;
    if (!state_->window || SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(state_->window), &room) != 0)
        return;
    constexpr int sides = 10, title = 48;  // room for the frame that a desktop draws around the window
    const int width = std::min(room.w / 2 - 2 * sides, (room.h - title) * 16 / 9), height = width * 9 / 16;
    const int middle = room.x + room.w / 2;
    SDL_SetWindowSize(state_->window, width, height);
    SDL_SetWindowPosition(state_->window, half == Half::Left ? middle - sides - width : middle + sides,
                          room.y + (room.h - title - height) / 2);
}

void Window::SetTitle(const std::string& title) {
    if (state_->window) SDL_SetWindowTitle(state_->window, title.c_str());
}

void Window::SetIcon(const Sprite& picture) {
    if (!state_->window) return;
    const int width = static_cast<int>(picture.Size().x), height = static_cast<int>(picture.Size().y);
    std::vector<Color32> pixels;
    for (int y = height - 1; y >= 0; --y)
        for (int x = 0; x < width; ++x) pixels.push_back(picture.PixelAt(x, y));
    picture.GetTexture()->LetGo();
    SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4,
                                                           SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(state_->window, icon);
    SDL_FreeSurface(icon);
}

bool Window::IsVisible() const {
    return state_->window != nullptr;
}
bool Window::WantsToClose() const {
    return state_->closing;
}
void Window::Close() {
    state_->closing = true;
}
void* Window::Handle() const {
    return state_->window;
}
int Window::CardMemory() {
    constexpr int VideoMemory = 0x8187;  // of GLX_MESA_query_renderer
    const auto context = reinterpret_cast<void* (*)()>(SDL_GL_GetProcAddress("glXGetCurrentContext"));
    const auto query = reinterpret_cast<int (*)(int, unsigned*)>(
        SDL_GL_GetProcAddress("glXQueryCurrentRendererIntegerMESA"));
    unsigned megabytes = 0;
    // Other contexts than GLX's answer with nonsense.
    return context && query && context() && query(VideoMemory, &megabytes) ? static_cast<int>(megabytes) : 0;
}
void Window::SetBackground(const Color& color) {
    state_->background = color;
    state_->picture.Forget();
}
long long Window::PixelsDrawn() const {
    return state_->pixelsDrawn;
}
void Window::ShowAgain() {
    state_->lost = true;
}

void Window::Draw() {
    SDL_GL_MakeCurrent(state_->hasContext ? state_->window : The().hidden, The().context);
    static const Drawing nothing;
    const Drawing& scene = DrawList::Of(*state_->scene).Result();
    const Drawing& gui = state_->scene == &Scene::App() ? Gui::Drawn() : nothing;
    Renderer& renderer = Renderer::The();
    const Surface& surface = state_->surface;
    const PixelRect whole{0, 0, surface.width, surface.height};
    const auto areas = state_->picture.Change({&scene, &gui}, whole);
    state_->pixelsDrawn = 0;
    for (const PixelRect& area : areas) state_->pixelsDrawn += area.Area();
    if (!areas.empty()) renderer.Draw(surface, state_->background, {&scene, &gui}, areas);
    if (!state_->window || (areas.empty() && !state_->lost)) return;

    if (!std::exchange(state_->appeared, true)) SDL_ShowWindow(state_->window);
    const bool lost = std::exchange(state_->lost, false);
    if (state_->hasContext)
        ShowByCard();
    else
        CopyToWindow(state_->window, surface, lost ? std::vector{whole} : areas);
}

void Window::ShowByCard() {
    Renderer::The().CopyToScreen(state_->surface);
    // Only one window waits for the display, or each further one would halve the frames. In a Wayland session
    // none does, not even by way of X: a covered one would wait up to a second, and the game with it.
    static const char* const wayland = std::getenv("WAYLAND_DISPLAY");
    auto& windows = The().windows;
    auto first =
        std::find_if(windows.begin(), windows.end(), [](Window* window) { return window->IsVisible(); });
    SDL_GL_SetSwapInterval(*first == this && !(wayland && *wayland) ? 1 : 0);
    SDL_GL_SwapWindow(state_->window);
}

std::shared_ptr<Texture> Window::Pixels() {
    Canvas::UpdateNow();
    Draw();
    return Renderer::The().Read(state_->surface);
}

bool Window::SavePng(const std::string& path) {
    return Pixels()->SavePng(path);
}

void Window::SetListener(std::function<void(Window&, const WindowEvent&)> listener) {
    Listener() = std::move(listener);
}

namespace {

// The keys of the number pad do what the others with the same signs do.
std::string NameOf(SDL_Keycode key) {
    if (key == SDLK_KP_ENTER) key = SDLK_RETURN;
    const std::string name = SDL_GetKeyName(key), pad = "Keypad ";
    return name.starts_with(pad) ? name.substr(pad.size()) : name;
}

void System::ReadEvents() {
    using Type = WindowEvent::Type;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        // The session that showed them has ended. That of X ends the process itself.
        if (event.type == SDL_QUIT) std::ranges::for_each(windows, &Window::Close);
        // Every kind of event that is looked at begins alike up to the window's number.
        SDL_Window* source = SDL_GetWindowFromID(event.window.windowID);
        auto found = std::find_if(windows.begin(), windows.end(), [&](Window* window) {
            return source && window->IsVisible() && window->Handle() == source;
        });
        if (found == windows.end()) continue;
        Window& window = **found;

        int width, height;
        SDL_GetWindowSize(source, &width, &height);
        float scale = window.Size().x / static_cast<float>(std::max(width, 1));
        auto point = [&](int x, int y) {
            return Vector2(static_cast<float>(x), static_cast<float>(height - y)) * scale;
        };
        auto button = [&] {
            return event.button.button == SDL_BUTTON_LEFT    ? 0
                   : event.button.button == SDL_BUTTON_RIGHT ? 1
                                                             : 2;
        };
        auto tell = [&](WindowEvent told) {
            if (Listener()) Guarded("window event", [&] { Listener()(window, told); });
        };
        switch (event.type) {
            case SDL_MOUSEBUTTONDOWN:
                tell({Type::PointerDown, point(event.button.x, event.button.y), button()});
                break;
            case SDL_MOUSEBUTTONUP:
                tell({Type::PointerUp, point(event.button.x, event.button.y), button()});
                break;
            case SDL_MOUSEMOTION:
                tell({Type::PointerMove, point(event.motion.x, event.motion.y)});
                break;
            case SDL_MOUSEWHEEL:
                tell({Type::Wheel, {event.wheel.preciseX, event.wheel.preciseY}});
                break;
            case SDL_KEYDOWN:
                tell({Type::KeyDown, {}, 0, NameOf(event.key.keysym.sym)});
                break;
            case SDL_KEYUP:
                tell({Type::KeyUp, {}, 0, NameOf(event.key.keysym.sym)});
                break;
            case SDL_TEXTINPUT:
                tell({Type::Typed, {}, 0, event.text.text});
                break;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
                    SDL_GL_GetDrawableSize(source, &width, &height);
                    window.SetSize(width, height);
                    tell({Type::Resized});
                } else if (event.window.event == SDL_WINDOWEVENT_EXPOSED) {
                    window.ShowAgain();
                } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
                    tell({Type::Focus});
                } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                    tell({Type::Blur});
                } else if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) {
                    tell({Type::Minimised});
                } else if (event.window.event == SDL_WINDOWEVENT_RESTORED) {
                    tell({Type::Restored});
                } else if (event.window.event == SDL_WINDOWEVENT_CLOSE) {
                    window.Close();
                    tell({Type::Close});
                }
                break;
            default:
                break;
        }
    }
}

}  // namespace
}  // namespace engine
