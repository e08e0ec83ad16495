#include "diagnostics/RuntimeLedDebugTool.h"

#include <algorithm>
#include <stdexcept>

#include "diagnostics/RuntimeCardDebugTool.h"
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Gui.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedStateStore.h"

namespace Zantor {

using engine::Gui;

namespace {

constexpr int InFront = -30000;
constexpr float Corner = 0.88f;  // of the screen, to the right and up
constexpr int TapsToOpen = 5;
constexpr double TapSeconds = 2;

// Also on one that is covered: the first tap on the gear opens the menu above it.
bool IsOnButton(engine::Vector2 position) {
    const auto graphics = engine::Canvas::GraphicsAt(engine::Scene::App(), position);
    return std::ranges::any_of(graphics, [](const engine::Graphic* graphic) {
        return graphic->Object().GetInParents<engine::Button>() != nullptr;
    });
}

}  // namespace

void RuntimeLedDebugTool::Install() {
    engine::Scene& scene = engine::Scene::App();
    if (scene.FindComponent<RuntimeLedDebugTool>(true)) return;
    engine::SceneObject& object = scene.Create("RuntimeLedDebugTool");
    scene.KeepAlways(object);
    object.Add<RuntimeLedDebugTool>();
}

// The winner's lights give way, too, though nobody else may write over them.
void RuntimeLedDebugTool::Write(const LedTransport::Action& action) {
    LedTransport::DiagnosticWrite([&] { LedTransport::WriteWinner(action); });
}

// --- Opening and closing

void RuntimeLedDebugTool::OnUpdate() {
    const engine::Input& input = engine::Input::App();
    if (input.KeyBegan(engine::KeyCode::F10)) return Toggle();
    if (visible || input.Touches().empty()) return;
    const engine::Touch& touch = input.Touches().front();
    if (touch.phase != engine::TouchPhase::Began || touch.button != 0) return;

    const engine::Vector2 corner = engine::Screen::App().Size() * Corner;
    const double now = engine::Clock::UnscaledTime();
    if (touch.position.x < corner.x || touch.position.y < corner.y || IsOnButton(touch.position)) {
        taps = 0;
    } else if (taps == 0 || now - firstTap > TapSeconds) {
        firstTap = now;
        taps = 1;
    } else if (++taps == TapsToOpen) {
        Toggle();
    }
}

void RuntimeLedDebugTool::Toggle() {
    taps = 0;
    if (visible)
        Close();
    else if (!RuntimeCardDebugTool::IsOpen())
        Open();
}

// The two panels exclude each other.
void RuntimeLedDebugTool::Open() {
    if (visible) return;
    if (RuntimeCardDebugTool::IsOpen()) throw std::logic_error("请先关闭卡片调试面板");
    previousTimeScale = engine::Clock::Scale();
    engine::Clock::SetScale(0);
    visible = true;
    inputBlocker.Set(*this, true);
    LedTransport::DiagnosticMode = true;
    Write([] { LedBoardEffectAdapter::Instance().StopAll(); });
    message = "已暂停游戏并接管灯光；关闭后恢复静态灯色。";
}

void RuntimeLedDebugTool::Close() {
    if (!visible) return;
    const engine::Finally giveBack([this] {
        LedTransport::DiagnosticMode = false;
        engine::Clock::SetScale(previousTimeScale);
        visible = false;
        inputBlocker.Set(*this, false);
    });
    StopTest();
    std::vector<int> all;
    for (int led = 0; led < LedAddressing::All; ++led)
        if (LedAddressing::GetKind(led) != LedLightKind::Unknown) all.push_back(led);
    Write([&] { LedTransport::SendColors(LedStateStore::Instance().CaptureColors(all)); });
}

// --- Stopping

void RuntimeLedDebugTool::StopTest() {
    StopVictory();
    StopBasic();
    for (int ring = 0; ring < RingCount; ++ring) StopRing(ring);
}

void RuntimeLedDebugTool::StopVictory() {
    Write([this] {
        for (const LedEffect& effect : std::exchange(victoryActors, {})) effect.Stop(true);
    });
}

void RuntimeLedDebugTool::StopBasic() {
    std::exchange(routine, {}).Stop();
    lastLed = -1;
    Write([this] {
        LedTransport::StopEffects(std::array{TestActor});
        for (const int led : std::exchange(touched, {}))
            LedTransport::SetLed(led, LedStateStore::Instance().GetColor(led));
    });
}

void RuntimeLedDebugTool::StopRing(int ring) {
    if (!std::exchange(ringActive.at(static_cast<std::size_t>(ring)), false)) return;
    Write([ring] {
        LedTransport::StopEffects(std::array{GlobalActorStart + ring});
        LedTransport::SendColors(LedStateStore::Instance().CaptureColors(GetGlobalRingLedIds(ring)));
    });
}

// --- The frame of all pages

void RuntimeLedDebugTool::OnGui() {
    if (!visible) return;
    Gui gui(*this, InFront, {900, 680});
    gui.SetFontSize(23);
    gui.Box({0, 0, 900, 680});
    gui.Label({20, 12, 650, 40}, "棋盘灯效测试（F10 / 右上角点五次）");
    if (gui.Button({710, 10, 170, 45}, "关闭并恢复")) return Close();

    constexpr const char* Pages[] = {"基础灯效", "单格多色循环", "全局三圈灯效", "胜利组合灯效"};
    for (int i = 0; i < 4; ++i) {
        const std::string name = (i == page ? "✓ " : "") + std::string(Pages[i]);
        if (gui.Button({20 + 218.0f * i, 65, 210, 38}, name, {.active = i == page})) page = i;
    }
    using Draw = void (RuntimeLedDebugTool::*)(Gui&);
    constexpr Draw Contents[] = {&RuntimeLedDebugTool::DrawBasic, &RuntimeLedDebugTool::DrawTimeline,
                                 &RuntimeLedDebugTool::DrawRings, &RuntimeLedDebugTool::DrawVictory};
    (this->*Contents[page])(gui);
}

void RuntimeLedDebugTool::Attempt(const std::string& failure, const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& error) {
        message = failure + error.what();
    }
}

}  // namespace Zantor
