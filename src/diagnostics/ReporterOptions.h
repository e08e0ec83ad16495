// What the log viewer remembers between runs of the app.
#pragma once
#include <string>

namespace Zantor {

enum class ReportView { None, Logs, Info, Snapshot };

struct ReporterOptions {
    ReportView currentView = ReportView::Logs;
    bool collapse = false, clearOnNewSceneLoaded = false;
    bool showTime = false, showScene = false, showMemory = false, showFps = false, showGraph = false;
    bool showLog = true, showWarning = true, showError = true;
    std::string filterText;
    float size = 32;  // of a line in pixels; all else follows it

    // Which buttons the tool bar has.
    bool showClearOnNewSceneLoadedButton = true, showTimeButton = true, showSceneButton = true;
    bool showMemButton = true, showFpsButton = true, showSearchText = true;
    bool showCopyButton = true, showCopyAllButton = true, showSaveButton = true;

    static ReporterOptions Load();
    void Save(bool isShown) const;
};

}  // namespace Zantor
