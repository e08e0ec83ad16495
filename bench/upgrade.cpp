// How well the transfer of new firmware uses the link. "sent per byte" is what the app sends for each byte of
// an image, "idle" the share of the time in which neither a request nor its answer is under way.
#include <benchmark/benchmark.h>

#include "board_link/MessageProcessor.h"
#include "devices/BleConnectMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "foundation/config/ConfigMgr.h"
#include "simulator/Simulator.h"
#include "updates/BundledFirmware.h"
#include "updates/FirmwareCrc32.h"
#include "updates/FirmwareUpgradeMgr.h"

namespace {

using namespace engine;
using namespace Zantor;

constexpr std::size_t ImageBytes = 50'000;

// The link as it stands at one moment.
struct Progress {
    simulator::Phone::Traffic traffic;
    std::size_t arrived = 0;  // of the image that is being written; 0 between two
};

void Transfer(benchmark::State& state) {
    const double frame = 1.0 / static_cast<double>(state.range(0));
    const auto time = std::make_shared<SteppedTime>();
    Log::SetConsole(false);
    Device::Settings().filesFolder = Files::MemoryFolder;
    Clock::Use(time);
    const auto run = [&](const std::function<bool()>& done) {
        while (!done()) {
            time->Advance(frame);
            Frame::Run();
        }
    };
    ConfigMgr::Instance()->Load();
    run([] { return ConfigMgr::Instance()->IsAllConfigLoaded(); });
    simulator::Simulator phone(time);
    BleConnectMgr::Instance()->InitConnectBle();
    run([] { return BleConnectMgr::Instance()->IsConnected(); });

    std::string error;
    auto firmware = std::make_shared<BundledFirmware>(*BundledFirmware::Load(error));
    firmware->Main.resize(ImageBytes);
    firmware->Rf.resize(ImageBytes);

    const auto look = [&phone] {
        Progress now{phone.OnPhone([](simulator::Phone& it) { return it.traffic; })};
        phone.With([&now](simulator::Table& table) {
            for (const auto part : {Protocol::MAIN, Protocol::RFHOST})
                if (const auto& transfer = table.board.Part(part).transfer;
                    transfer.data.size() < transfer.size)
                    now.arrived = transfer.data.size();
        });
        return now;
    };
    double seconds = 0, answering = 0, sent = 0, arrived = 0;
    for (auto _ : state) {
        phone.Do("firmware main 0.9.0.2");
        phone.Do("firmware rf 0.9.0.2");
        FirmwareUpgradeMgr upgrade(FirmwareCrc32::Calculate, nullptr);
        const double began = Clock::RealTime();
        const auto running = MessageProcessor::Instance()->StartRoutine(upgrade.UpgradeBundled(firmware));
        Progress before = look();
        run([&] {
            const Progress now = look();
            if (before.arrived && now.arrived) {
                seconds += frame;
                answering += now.traffic.answering - before.traffic.answering;
                sent += static_cast<double>(now.traffic.bytes - before.traffic.bytes);
                arrived += static_cast<double>(now.arrived - before.arrived);
            }
            before = now;
            return !running.IsRunning();
        });
        if (!upgrade.Succeeded) state.SkipWithError(upgrade.Error.c_str());
        state.SetIterationTime(Clock::RealTime() - began);
    }
    state.counters["sent per byte"] = sent / arrived;
    state.counters["idle"] = 1 - answering / seconds;
    state.counters["KB/s"] = arrived / 1024 / seconds;
}
BENCHMARK(Transfer)
    ->ArgName("frames a second")
    ->Arg(60)
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

}  // namespace

BENCHMARK_MAIN();
