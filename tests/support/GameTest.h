// For tests of the game: its tables are loaded.
#pragma once
#include "foundation/config/ConfigMgr.h"
#include "support/Harness.h"

namespace Zantor {

class GameTest : public engine::EngineTest {
protected:
    GameTest() {
        ConfigMgr::Instance()->Load();
        StepUntil(1, [] { return ConfigMgr::Instance()->IsAllConfigLoaded(); });
    }

    // Changes a setting for this test.
    static void Set(const std::string& name, const std::string& value) {
        auto settings = std::make_shared<MisconfigList>(*ConfigMgr::Instance()->mMisconfigList);
        std::erase_if(settings->Misconfigs, [&](auto& setting) { return setting.name == name; });
        settings->Misconfigs.push_back({name, value});
        ConfigMgr::Instance()->mMisconfigList = settings;
    }
};

}  // namespace Zantor
