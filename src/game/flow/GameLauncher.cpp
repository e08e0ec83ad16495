#include "game/flow/GameLauncher.h"

#include "board_link/MessageProcessor.h"
#include "bots/BotTurnRunner.h"
#include "devices/BleConnectMgr.h"
#include "devices/DeviceText.h"
#include "devices/FirmwareCompatibility.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/platform/Device.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/assets/SharedChineseFont.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/PrefsName.h"
#include "foundation/sound/SoundMgr.h"
#include "foundation/StartupLoadingScreen.h"
#include "game/flow/GameControlMgr.h"
#include "led/engine/LedMgr.h"
#include "protocol/Messages.h"

namespace Zantor {

using engine::Clock;
using engine::LogInfo;
using engine::LogWarning;

ZANTOR_CLASS(GameLauncher, "GameLauncher");

void GameLauncher::OnCreated() {
    using engine::Device;
    using engine::GamePreferences;
    LogInfo("[Startup] Launcher created t={0:F3}s", Clock::RealTime());
    ShowStartupScreen();
    Device::SetVerticalSync(false);
    Device::SetMultiTouch(false);
    Device::SetKeepAwake(true);
    GameUIMgr::Instance()->AdjustUICamera();
    BotTurnRunner::Install();
    // The default, once for each installation; afterwards the players' choice stands.
    if (!GamePreferences::GetBool(PrefsName::diceAntiCheatDefaultOffApplied, false)) {
        GamePreferences::SetBool(PrefsName::diceExactStateCheck, false);
        GamePreferences::SetBool(PrefsName::diceAntiCheatDefaultOffApplied, true);
    }
    effectCam = Object().GetScene().Find("EffectCamera", true);
    effectRoot = Object().GetScene().Find("EffectRoot", true);
}

void GameLauncher::ShowStartupScreen() {
    const auto picture =
        ResourceMgr::Instance()->GetTextureSync("Assets/Arts/UI/kit/bg_startup.png", &Object());
    startupScreen = &StartupLoadingScreen::Show(picture);
}

void GameLauncher::OnUpdate() {
    GameEventMgr::OnUpdate();
    if (effectCam && effectRoot) effectCam->SetActive(!effectRoot->Children().empty());
    if (city) city->SetActive(GameUIMgr::Instance()->GetAllActivePanelInfo().empty());
}

engine::Routine GameLauncher::Launch() {
    auto& control = *GameControlMgr::Instance();
    auto config = ConfigMgr::Instance();
    auto ui = GameUIMgr::Instance();

    co_await engine::NextFrame();  // the loading screen has been drawn
    LogInfo("[Startup] First loading frame submitted t={0:F3}s", Clock::RealTime());
    double began = Clock::RealTime();
    const bool catalogueReady = engine::Catalogue::Initialize();
    LogInfo("[Startup] Asset catalogue ready={0}, elapsed={1:F3}s", catalogueReady,
            Clock::RealTime() - began);
    if (!catalogueReady) {
        startupScreen->ShowFailure();
        co_return;
    }

    began = Clock::RealTime();
    config->Load();
    co_await SharedChineseFont::Initialize();
    LogInfo("[Startup] Font ready={0}, elapsed={1:F3}s", SharedChineseFont::IsReady(),
            Clock::RealTime() - began);
    if (SharedChineseFont::IsReady())
        co_await engine::Until([config] { return Localization::IsInitialized() || config->HasLoadFailed(); });
    if (!SharedChineseFont::IsReady() || config->HasLoadFailed()) {
        startupScreen->ShowFailure();
        co_return;
    }
    LogInfo("[Startup] Localization ready t={0:F3}s", Clock::RealTime());
    SoundMgr::Instance()->Init();
    control.SwitchMainProcedure(GameMainProcedure::LoadConfig);

    while (!ui->IsActive("UIGameLauncher") && ui->IsLoadingOrActive("UIGameLauncher"))
        co_await engine::NextFrame();
    if (!ui->IsActive("UIGameLauncher")) {
        startupScreen->ShowFailure();
        co_return;
    }
    startupScreen->Dismiss();
    city = &engine::Scene::App().CreateRect("City", ui->UIRootNode());
    ResourceMgr::Instance()->SetSpriteSync("Assets/Arts/UI/kit/bg_dusk.png", &city->Add<engine::Image>(),
                                           city.Get());
    city->Add<engine::AspectFitter>();
    LogInfo("[Startup] Launcher UI ready t={0:F3}s", Clock::RealTime());

    co_await engine::Until([config] { return config->IsAllConfigLoaded() || config->HasLoadFailed(); });
    if (config->HasLoadFailed()) {
        ShowStartupScreen();
        startupScreen->ShowFailure();
        co_return;
    }
    LogInfo("[Startup] All configs ready t={0:F3}s", Clock::RealTime());
    servers = UpdateServers::Load(serversFile);

    if (!firmwareSpeedTestMode) {
        control.SwitchMainProcedure(GameMainProcedure::CheckAppUpdate);
        co_await CheckReleasedApp();
        if (_releaseFlowBlocked) co_return;
    }
    control.SwitchMainProcedure(GameMainProcedure::BleInit);
    BleConnectMgr::Instance()->InitConnectBle();
    co_await engine::Until([] { return BleConnectMgr::Instance()->IsConnected(); });

    _boardInfoResponses.clear();
    FirmwareCompatibility::SetConnectedVersions("", "");
    co_await RequestDeviceInfo(Protocol::RFHOST);
    co_await RequestDeviceInfo(Protocol::MAIN);
    if (firmwareSpeedTestMode)
        co_await RunFirmwareSpeedTest();
    else
        co_await CheckReleasedFirmware();
    if (_releaseFlowBlocked) co_return;
    co_await RequestDeviceInfo(Protocol::DICE);
    co_await RequestDeviceInfo(Protocol::PIECE);

    LedMgr::Instance()->ExtinguishAllLights(true);  // the choice of games lights its buttons
    control.SwitchMainProcedure(GameMainProcedure::CheckGameSave);
}

// --- What the board's devices say of themselves.

engine::Routine GameLauncher::RequestDeviceInfo(Protocol::DeviceType type) {
    struct Query {
        bool responseReceived = false, acceptingResponse = true;
    };
    const auto query = std::make_shared<Query>();
    const std::string name = GetDeviceTypeName(type);
    LogInfo("[设备信息] 开始查询{0}，类型={1}", name, Protocol::ValueName(type));
    const bool sent = MessageProcessor::Instance()->RequestDeviceInfo(
        type,
        [query, type, self = engine::Ref<GameLauncher>(this)](const Protocol::Response& response) {
            if (!query->acceptingResponse || !self) return;
            if (type == Protocol::RFHOST || type == Protocol::MAIN)
                self->_boardInfoResponses[type] = response;
            query->responseReceived = true;
            LogDeviceVersions(type, response);
        },
        3000);
    if (!sent) {
        query->acceptingResponse = false;
        LogWarning("[设备信息] {0}信息请求发送失败", name);
        co_return;
    }
    const double deadline = Clock::RealTime() + 4;
    co_await engine::Until(
        [query, deadline] { return query->responseReceived || Clock::RealTime() >= deadline; });
    query->acceptingResponse = false;
    if (!query->responseReceived) LogWarning("[设备信息] {0}信息请求超时", name);
}

void GameLauncher::LogDeviceVersions(Protocol::DeviceType requested, const Protocol::Response& response) {
    const std::string name = GetDeviceTypeName(requested);
    if (response.status() != Protocol::OK)
        return LogWarning("[设备信息] {0}信息请求失败，状态={1}", name,
                          Protocol::ValueName(response.status()));
    if (response.device_info().devices().empty()) return LogWarning("[设备信息] 未返回{0}信息", name);
    for (const auto& device : response.device_info().devices())
        LogInfo("[设备信息] {0} ID={1}, 类型={2}, MAC={3}, 固件版本={4}, Bootloader版本={5}", name,
                device.id(), GetDeviceTypeName(device.type()), Printable(device.mac()),
                FormatVersion(device.has_firmware_version() ? &device.firmware_version() : nullptr),
                FormatVersion(device.has_bootloader_version() ? &device.bootloader_version() : nullptr));
}

std::string GameLauncher::GetDeviceTypeName(Protocol::DeviceType type) {
    switch (type) {
        case Protocol::DICE:
            return "骰子";
        case Protocol::PIECE:
            return "棋子";
        case Protocol::RFHOST:
            return "RF通信板";
        case Protocol::MAIN:
            return "棋盘主板";
        default:
            return std::string(Protocol::ValueName(type));
    }
}

std::string GameLauncher::FormatVersion(const Protocol::Version* version) {
    if (!version) return "未知";
    return engine::Format("{0}.{1}.{2}.{3}", version->major(), version->minor(), version->patch(),
                          version->build());
}

}  // namespace Zantor
