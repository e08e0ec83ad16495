#include "engine/scene/Frame.h"

#include <array>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/FrameCallbacks.h"
#include "engine/scene/RoutineRunner.h"
#include "engine/scene/Scene.h"

namespace engine {
namespace {

std::vector<std::function<void()>>& Work(Phase phase) {
    static std::array<std::vector<std::function<void()>>, static_cast<std::size_t>(Phase::End) + 1> work;
    return work[static_cast<std::size_t>(phase)];
}

void Join(Phase phase) {
    for (auto& work : Work(phase)) Guarded("frame", work);
}

template <class Tell>
void TellAll(Tell tell) {
    std::vector<Ref<Component>> all;
    for (Scene* scene : Scene::All())
        for (Component* component : scene->FindComponents<Component>(true)) all.push_back(component);
    for (auto& component : all)
        if (component) Guarded(component->ClassName(), [&] { tell(*component); });
}

}  // namespace

void Frame::On(Phase phase, std::function<void()> work) {
    Work(phase).push_back(std::move(work));
}

void Frame::Run() {
    Clock::BeginFrame();
    Join(Phase::Input);
    FrameCallbacks::Run(FrameCallbacks::Early);
    Join(Phase::Early);
    Join(Phase::Pointer);
    FrameCallbacks::RunStarts();
    FrameCallbacks::Run(FrameCallbacks::Update);
    Join(Phase::Update);
    RoutineRunner::RunFrame();
    Join(Phase::Routines);
    Join(Phase::Tweens);
    Join(Phase::Animators);
    FrameCallbacks::Run(FrameCallbacks::Late);
    Join(Phase::Late);
    Join(Phase::Layout);
    Join(Phase::Draw);
    RoutineRunner::RunFrameEnd();
    Join(Phase::End);
    Scene::FreeDestroyed();
}

void Frame::TellPause(bool paused) {
    TellAll([&](Component& component) { component.OnAppPause(paused); });
}
void Frame::TellFocus(bool focused) {
    TellAll([&](Component& component) { component.OnAppFocus(focused); });
}
void Frame::TellQuit() {
    TellAll([](Component& component) { component.OnAppQuit(); });
}

}  // namespace engine
