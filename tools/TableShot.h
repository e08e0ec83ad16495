// A game at the simulated table, without a window, that the tools play and draw.
#pragma once
#include <memory>
#include <string>

#include "bots/BotTurnRunner.h"
#include "devices/BleConnectMgr.h"
#include "diagnostics/QuickStart.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Format.h"
#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "foundation/assets/SharedChineseFont.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/Localization.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/model/GuideUtil.h"
#include "PrintErrors.h"
#include "simulator/Simulator.h"
#include "simulator/window/TableWindow.h"

namespace Zantor {

class TableShot {
public:
    static constexpr double Frame = 1.0 / 60;

    // Panels are drawn only with the app's screen; ThinPanel may stand in for them.
    TableShot(int people, int bots, const std::string& language, bool withApp)
        : time_(StartTime()), table(time_), pictures_(table, language == "EN", Offscreen) {
        if (withApp)
            app_ = std::make_unique<engine::Window>(engine::Scene::App(), "app", 1920, 1080, Offscreen);
        ConfigMgr::Instance()->Load();
        CoroutineCaller::Instance()->Call(SharedChineseFont::Initialize());
        StepUntil([] { return ConfigMgr::Instance()->IsAllConfigLoaded() && SharedChineseFont::IsReady(); });
        if (language == "EN") Localization::SetLanguage(TextLanguage::EN);
        GameSaveMgr::Instance()->LoadGameData();
        BleConnectMgr::Instance()->InitConnectBle();
        StepUntil([] { return BleConnectMgr::Instance()->IsConnected(); });
        BotTurnRunner::Install();
        GuideUtil::SetGuideEnabled(false);
        QuickStart(people, bots,
                   {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
        for (int seat = 0; seat < people; ++seat) Stand(seat, 0);
    }

    void Stand(int seat, int square) {
        static constexpr const char* pieces[] = {"frog", "duck", "octopus", "rabbit"};
        table.Do(engine::Format("stand {0} {1}", pieces[seat], square));
    }

    void Step() {
        time_->Advance(Frame);
        engine::Frame::Run();
    }
    template <class Condition>
    void StepUntil(Condition condition) {
        for (int frame = 0; frame < 3600 && !condition(); ++frame) Step();
    }

    std::string Lights() {
        return table.With([](simulator::Table& each) { return each.board.DescribeLights(); });
    }

    engine::Window& TablePicture() { return pictures_.GetWindow(); }
    engine::Window* AppPicture() { return app_.get(); }

private:
    static constexpr auto Offscreen = engine::Window::Kind::Offscreen;

    static std::shared_ptr<engine::SteppedTime> StartTime() {
        auto time = std::make_shared<engine::SteppedTime>();
        engine::Clock::Use(time);
        engine::Random::Seed(1);
        PrintErrors();
        engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;
        return time;
    }

    std::shared_ptr<engine::SteppedTime> time_;

public:
    simulator::Simulator table;

private:
    std::unique_ptr<engine::Window> app_;
    simulator::TableWindow pictures_;
};

}  // namespace Zantor
