#include "engine/platform/Window.h"

#include <SDL.h>
#include <unistd.h>

#include "engine/scene/Scene.h"
#include "support/Harness.h"

namespace engine {
namespace {

using WindowTest = EngineTest;

// A process opens its display once, so it has one of its own.
TEST(WindowDeathTest, OnlyWhoWantsToSeeAWindowNeedsTheDisplayToAnswer) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto open = [] {
        unsetenv("WAYLAND_DISPLAY");
        setenv("DISPLAY", ":9999", 1);
        const Window hidden(Scene::App(), "hidden", 16, 9, Window::Kind::Offscreen);
        try {
            const Window seen(Scene::App(), "seen", 16, 9, Window::Kind::Visible);
        } catch (const std::exception& problem) {
            std::fputs(problem.what(), stderr);
            _exit(1);
        }
        _exit(0);
    };
    EXPECT_EXIT(open(), testing::ExitedWithCode(1), "display :9999 doesn't answer");
}

// Else the app would play on where nobody sees it.
TEST_F(WindowTest, ClosesWithItsSession) {
    const Window window(Scene::App(), "window", 16, 9, Window::Kind::Offscreen);
    Step();
    EXPECT_FALSE(window.WantsToClose());
    SDL_Event ended{.type = SDL_QUIT};
    SDL_PushEvent(&ended);
    Step();
    EXPECT_TRUE(window.WantsToClose());
}

}  // namespace
}  // namespace engine
