// Loads the game's assets as the app does, prints the board and what each table holds, and proves what
// assets/Configs/README.md promises. Fails when anything is wrong.
#include <atomic>
#include <filesystem>

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "Findings.h"
#include "foundation/config/ConfigMgr.h"

int main() {
    if (!std::filesystem::is_directory("src") || !std::filesystem::is_directory("assets")) {
        std::cerr << "check_assets reads src/ and assets/: start it in the project's root\n";
        return 2;
    }
    engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;  // whoever's settings don't count
    // What the engine warns of while all is loaded is wrong, too, such as a figure that lacks a picture.
    static std::atomic<int> warnings = 0;
    engine::Log::AddListener([](auto& line) { warnings += line.type != engine::LogType::Info; });

    auto& config = *Zantor::ConfigMgr::Instance();
    config.Load();
    while (!config.IsAllConfigLoaded() && !config.HasLoadFailed()) engine::Frame::Run();
    if (config.HasLoadFailed()) return 1;

    PrintTables();
    Findings findings;
    CheckTableForms(findings);
    CheckTables(findings);
    CheckTextKeys(findings);
    CheckAddresses(findings);
    CheckSounds(findings);
    CheckBakedSounds(findings);
    CheckTemplates(findings);
    CheckFigures(findings);
    CheckGrounds(findings);
    findings.Check(warnings == 0, "the engine has warned, see above");
    std::cout << '\n' << findings.Checked() << " checks, " << findings.Wrong() << " wrong\n";
    return findings.Wrong() > 0;
}
