#include "engine/platform/Window.h"

#include <unistd.h>

#include "engine/scene/Scene.h"
#include "support/Harness.h"

namespace engine {
namespace {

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

}  // namespace
}  // namespace engine
