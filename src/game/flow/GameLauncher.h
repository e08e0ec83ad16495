// Brings the app up, one step after the other: assets, tables, font, texts, sound, the first panel, updates,
// the board, what its devices say of themselves, and then the choice of a game. A step that fails ends it
// with a message.
#pragma once
#include <map>
#include <memory>
#include <string>

#include "engine/scene/Scene.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {

class StartupLoadingScreen;

class GameLauncher : public engine::Component {
public:
    static constexpr int UpdateOrder = -200;

    bool firmwareSpeedTestMode = false;

    void OnCreated() override;
    void OnStarted() override { StartRoutine(Launch()); }
    void OnUpdate() override;

    engine::Routine RequestDeviceInfo(Protocol::DeviceType type);

    static void LogDeviceVersions(Protocol::DeviceType requested, const Protocol::Response& response);
    static std::string GetDeviceTypeName(Protocol::DeviceType type);
    static std::string FormatVersion(const Protocol::Version* version);

private:
    engine::Routine Launch();
    // Nothing is published yet, and the board is taken as it is.
    engine::Routine CheckReleasedApp() { co_return; }
    engine::Routine CheckReleasedFirmware();
    engine::Routine RunFirmwareSpeedTest() { co_return; }

    engine::Ref<StartupLoadingScreen> startupScreen;
    engine::Ref<engine::SceneObject> effectCam, effectRoot;
    std::map<Protocol::DeviceType, Protocol::Response> _boardInfoResponses;  // of the two controllers
    bool _releaseFlowBlocked = false;                                        // an update has taken over
};

}  // namespace Zantor
