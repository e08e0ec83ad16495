#include "diagnostics/ReporterOptions.h"

#include <algorithm>

#include "engine/core/Preferences.h"

namespace Zantor {
namespace {

using engine::Preferences;

constexpr std::pair<const char*, bool ReporterOptions::*> Switches[] = {
    {"Reporter_collapse", &ReporterOptions::collapse},
    {"Reporter_clearOnNewSceneLoaded", &ReporterOptions::clearOnNewSceneLoaded},
    {"Reporter_showTime", &ReporterOptions::showTime},
    {"Reporter_showScene", &ReporterOptions::showScene},
    {"Reporter_showMemory", &ReporterOptions::showMemory},
    {"Reporter_showFps", &ReporterOptions::showFps},
    {"Reporter_showGraph", &ReporterOptions::showGraph},
    {"Reporter_showLog", &ReporterOptions::showLog},
    {"Reporter_showWarning", &ReporterOptions::showWarning},
    {"Reporter_showError", &ReporterOptions::showError},
    {"Reporter_showClearOnNewSceneLoadedButton", &ReporterOptions::showClearOnNewSceneLoadedButton},
    {"Reporter_showTimeButton", &ReporterOptions::showTimeButton},
    {"Reporter_showSceneButton", &ReporterOptions::showSceneButton},
    {"Reporter_showMemButton", &ReporterOptions::showMemButton},
    {"Reporter_showFpsButton", &ReporterOptions::showFpsButton},
    {"Reporter_showSearchText", &ReporterOptions::showSearchText},
    {"Reporter_showCopyButton", &ReporterOptions::showCopyButton},
    {"Reporter_showCopyAllButton", &ReporterOptions::showCopyAllButton},
    {"Reporter_showSaveButton", &ReporterOptions::showSaveButton},
};

}  // namespace

ReporterOptions ReporterOptions::Load() {
    ReporterOptions options;
    options.currentView = static_cast<ReportView>(
        std::clamp(Preferences::GetInt("Reporter_currentView", static_cast<int>(options.currentView)), 0, 3));
    for (auto& [key, option] : Switches) options.*option = Preferences::GetInt(key, options.*option) == 1;
    options.filterText = Preferences::GetText("Reporter_filterText");
    options.size = std::clamp(Preferences::GetFloat("Reporter_size", options.size), 16.0f, 64.0f);
    return options;
}

void ReporterOptions::Save(bool isShown) const {
    Preferences::SetInt("Reporter_currentView", static_cast<int>(currentView));
    Preferences::SetInt("Reporter_show", isShown);
    for (auto& [key, option] : Switches) Preferences::SetInt(key, this->*option);
    Preferences::SetText("Reporter_filterText", filterText);
    Preferences::SetFloat("Reporter_size", size);
    Preferences::Save();
}

}  // namespace Zantor
