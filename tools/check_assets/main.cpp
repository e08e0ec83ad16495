// Loads the game's assets as the app does, prints the board and what each table holds, and proves what
// assets/Configs/README.md promises. Fails when anything is wrong.
#include "engine/scene/Frame.h"
#include "Findings.h"
#include "foundation/config/ConfigMgr.h"

int main() {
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
    std::cout << '\n'
              << findings.Checked() << " checks, " << findings.Wrong() << " wrong, "
              << findings.MissingCount() << " missing\n";
    return findings.Wrong() > 0;
}
