// The app: its window, the simulated table beside it, and the frames until somebody quits. The table takes
// commands from a script and from standard input (simulator/Commands.h).
#include <malloc.h>

#include <chrono>
#include <cstdio>
#include <thread>

#include "app/Options.h"
#include "app/PlayTable.h"
#include "devices/SpecialDiceMgr.h"
#include "diagnostics/Reporter.h"
#include "diagnostics/RuntimeLedDebugTool.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/Preferences.h"
#include "engine/media/Loudspeaker.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "foundation/assets/SharedChineseFont.h"
#include "foundation/Localization.h"
#include "foundation/RuntimeShutdown.h"
#include "foundation/StartupLoadingScreen.h"
#include "game/flow/GameLauncher.h"

namespace Zantor {
namespace {

using namespace engine;

void Place(Window& window, Window::Half half) {
    if (!window.IsVisible()) return;
    window.TakeHalf(half);
    if (const auto icon = Catalogue::Load<Sprite>("Assets/Arts/UI/kit/app_icon.png").Result())
        window.SetIcon(*icon);
}

int Run(const Options& options) {
    RuntimeShutdown::Reset();
    SharedChineseFont::ResetForPlay();
    SpecialDiceMgr::ResetModeOnStartup();
    if (options.android) Device::Settings().platform = "Android";
    Device::Settings().developer = options.developer;
    SceneObject& reporter = Scene::App().Create("Reporter");  // before all that may log
    reporter.Add<ReporterMessageReceiver>();
    reporter.Add<Reporter>().serversFile = options.servers;
    simulator::Simulator simulator;
    PlayTable table(simulator);
    if (options.android) table.UseInstaller();
    if (!options.board.empty() && !table.SetFirmware(options.board)) {
        std::fprintf(stderr, "%s is no version of a board\n", options.board.c_str());
        return 2;
    }
    const auto kind = options.offscreen ? Window::Kind::Offscreen : Window::Kind::Visible;
    Window window(Scene::App(), "Zantor", 1920, 1080, kind);
    Place(window, Window::Half::Left);
    StartupLoadingScreen::LogEngineReady();
    if (!options.language.empty()) {
        Preferences::SetText(Localization::LanguagePreference, options.language);
        Preferences::Save();
    }
    RuntimeLedDebugTool::Install();
    auto& launcher = Scene::App().Create("GameLauncher").Add<GameLauncher>();
    launcher.serversFile = options.servers;
    launcher.firmwareSpeedTestMode = options.speedTest;
    Frame::Run();
    if (!options.offscreen) Loudspeaker::Open();
    LogInfo("[Startup] First picture t={0:F3}s", Clock::RealTime());
    if (const std::string wrong = options.script.empty() ? "" : table.Play(options.script); !wrong.empty()) {
        std::fputs(wrong.c_str(), stderr);
        return 2;
    }

    // A visible window also waits for the screen; an off-screen one has nothing else to slow it down.
    auto next = std::chrono::steady_clock::now();
    while (!Device::IsQuitting()) {
        Frame::Run();
        table.ReadCommands();
        table.SetOutSavedGame();
        if (options.players + options.bots > 0) table.KeepPlaying(options.players, options.bots);
        const bool seen = window.IsVisible() || !options.tablePicture.empty();
        if (seen && !table.GetWindow() && Localization::IsInitialized() && SharedChineseFont::IsReady()) {
            table.Open(kind);
            Place(*table.GetWindow(), Window::Half::Right);
        }
        const bool closed = window.WantsToClose() || (table.GetWindow() && table.GetWindow()->WantsToClose());
        if (closed || Clock::RealTime() >= options.seconds) Device::Quit();
        next = std::max(next + std::chrono::microseconds(996'000 / std::max(Device::FrameRate(), 1)),
                        std::chrono::steady_clock::now());
        std::this_thread::sleep_until(next);
    }
    bool saved = options.picture.empty() || window.SavePng(options.picture);
    if (!options.tablePicture.empty())
        saved &= table.GetWindow() && table.GetWindow()->SavePng(options.tablePicture);
    return saved ? 0 : 1;
}

}  // namespace
}  // namespace Zantor

int main(int count, char** arguments) {
    // Pictures come and go. In memory of their own they leave none behind that nobody can use.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    const Zantor::Options options = Zantor::ReadOptions(count, arguments);
    try {
        return Zantor::Run(options);
    } catch (const std::exception& problem) {
        std::fprintf(stderr, "%s\n", problem.what());
        return 1;
    }
}
