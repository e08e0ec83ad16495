// The log viewer. It lives as long as the app, keeps every line that any thread writes, and sends them to
// those who look after the app. A circle drawn on the screen with one finger shows it (ReporterGUI).
//
// Of two only the first stays. There are at most one upload of the log and one of the saved game at a time.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "diagnostics/CircleGesture.h"
#include "diagnostics/LogBook.h"
#include "diagnostics/ReporterOptions.h"
#include "engine/scene/Component.h"
#include "ui/widgets/InputBlocker.h"
#include "updates/UpdateServers.h"

namespace Zantor {

class Reporter : public engine::Component {
public:
    ReporterOptions options;
    LogBook logs{options};
    std::string serversFile;               // where uploads go; empty: what the app ships with
    std::optional<UpdateServers> servers;  // read from there when first needed

    // What the information page shows.
    std::string buildDate, logDate, userData;
    LogBook::Sample now;

    // Where its list stands, also when it is shown again.
    engine::Vector2 listScroll{0, 0};
    bool isAtEnd = true;  // the list follows what is written

    bool IsShown() const;
    void DoShow();
    void Hide();

    // Everybody who asks while a log is on its way hears of that one.
    virtual void RequestLogUpload(std::function<void(bool success)> onDone);
    void UploadLogsToServer();
    void UploadGameSaveToServer();
    void SaveLogsToDevice();
    bool IsUploadingLogs() const { return isUploadingLogs_; }
    bool IsUploadingGameSave() const { return isUploadingGameSave_; }

    // Nothing in the game calls this: lines come from the log. Main thread only.
    void CaptureLog(const std::string& condition, const std::string& stacktrace, engine::LogType type);

    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;
    void OnAppQuit() override;

private:
    struct Capture;

    void AddCaptured();
    void AddLog(const engine::LogLine& line);
    void Measure();
    engine::Routine UploadLogs();
    engine::Routine UploadGameSave();
    void CompleteLogUpload(bool success);
    const UpdateServers& Servers();

    std::shared_ptr<Capture> capture_;
    CircleGesture gesture_;
    InputBlocker inputBlocker_{"ReporterInputBlocker"};
    int frames_ = 0;
    double lastUpdate_ = 0;

    bool isUploadingLogs_ = false, isUploadingGameSave_ = false;
    std::vector<std::function<void(bool)>> logUploadCompleted_;
};

// Hears of the viewer, when it was added to its object before.
class ReporterMessageReceiver : public engine::Component {
public:
    virtual void OnPreStart(Reporter& reporter);
    virtual void OnShowReporter() {}
    virtual void OnHideReporter() {}
    virtual void OnLog(const LogBook::Entry& entry) {}
};

}  // namespace Zantor
