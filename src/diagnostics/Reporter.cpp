#include "diagnostics/Reporter.h"

#include <malloc.h>

#include <future>
#include <mutex>
#include <utility>

#include "diagnostics/LogArchive.h"
#include "diagnostics/LogUpload.h"
#include "diagnostics/ReporterGUI.h"
#include "engine/assets/AssetIndex.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/platform/Device.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "foundation/save/GameSaveMgr.h"

namespace Zantor {

using namespace engine;

// A thread may still be writing a line when the viewer goes: whoever writes owns the list, too.
struct Reporter::Capture {
    std::mutex mutex;
    std::vector<LogLine> threadedLogs;
    int listener = 0;
};

namespace {

template <class Hook, class... Arguments>
void Tell(const Component& reporter, Hook hook, Arguments&... arguments) {
    if (auto* receiver = reporter.Object().Get<ReporterMessageReceiver>())
        Guarded("a receiver of the log viewer", [&] { (receiver->*hook)(arguments...); });
}

std::string ReadBuildInfo() {
    const std::string index = FindAssetIndex();
    try {
        return index.empty() ? "" : Files::Read(JoinPath(index.substr(0, index.rfind('/')), "build_info"));
    } catch (const FileError& problem) {
        LogError(problem.what());
        return "";
    }
}

}  // namespace

void ReporterMessageReceiver::OnPreStart(Reporter& reporter) {
    reporter.userData = "Put user date here like his account to know which user is playing on this device";
}

void Reporter::OnCreated() {
    for (const Reporter* other : Object().GetScene().FindComponents<Reporter>(true)) {
        if (other == this) continue;
        LogWarning("tow manager is exists delete the second");
        return Object().Destroy();
    }
    Tell(*this, &ReporterMessageReceiver::OnPreStart, *this);
    Object().GetScene().KeepAlways(Object());
    capture_ = std::make_shared<Capture>();
    capture_->listener = Log::AddListener([capture = capture_](const LogLine& line) {
        std::lock_guard lock(capture->mutex);
        capture->threadedLogs.push_back(line);
    });
    options = ReporterOptions::Load();
    logDate = FormatDate("yyyy-MM-dd HH:mm:ss", Clock::LocalNow());
    buildDate = ReadBuildInfo();
    lastUpdate_ = Clock::RealTime();
}

void Reporter::OnDestroyed() {
    if (capture_) Log::RemoveListener(capture_->listener);
}

void Reporter::OnAppQuit() {
    options.Save(IsShown());
}

void Reporter::OnUpdate() {
    Measure();
    if (!IsShown() && gesture_.Update(Input::App(), Screen::App().Size())) DoShow();
    AddCaptured();
}

void Reporter::AddCaptured() {
    std::vector<LogLine> lines;  // what is logged meanwhile comes in the next frame
    {
        std::lock_guard lock(capture_->mutex);
        lines.swap(capture_->threadedLogs);
    }
    now.time = static_cast<float>(Clock::RealTime());
    for (const LogLine& line : lines) AddLog(line);
}

void Reporter::AddLog(const LogLine& line) {
    if (const LogBook::Entry* entry = logs.Add(line, now))
        Tell(*this, &ReporterMessageReceiver::OnLog, *entry);
    else
        LogInfo("Memory Usage Reach{0} mb So It is Cleared", LogBook::MaxSize);
}

void Reporter::CaptureLog(const std::string& condition, const std::string& stacktrace, LogType type) {
    AddLog({type, condition, stacktrace});
}

// The heap's size is counted, which takes too long for every frame.
void Reporter::Measure() {
    const double time = Clock::RealTime();
    ++frames_;
    if (time - lastUpdate_ <= 0.25 || frames_ <= 10) return;
    now.fps = static_cast<float>(frames_ / (time - lastUpdate_));
    const auto heap = mallinfo2();
    now.memory = static_cast<float>(static_cast<double>(heap.uordblks + heap.hblkhd) / 1048576);
    frames_ = 0;
    lastUpdate_ = time;
}

bool Reporter::IsShown() const {
    return Object().Get<ReporterGUI>() != nullptr;
}

void Reporter::DoShow() {
    if (IsShown()) return;
    options.currentView = ReportView::Logs;
    Object().Add<ReporterGUI>();
    inputBlocker_.Set(*this, true);
    Tell(*this, &ReporterMessageReceiver::OnShowReporter);
}

void Reporter::Hide() {
    if (auto* gui = Object().Get<ReporterGUI>()) gui->Destroy();
    inputBlocker_.Set(*this, false);
    Tell(*this, &ReporterMessageReceiver::OnHideReporter);
}

// --- Uploads.

const UpdateServers& Reporter::Servers() {
    if (!servers) servers = UpdateServers::Load(serversFile);
    return *servers;
}

void Reporter::RequestLogUpload(std::function<void(bool success)> onDone) {
    if (!IsActiveAndEnabled()) return onDone(false);
    logUploadCompleted_.push_back(std::move(onDone));
    UploadLogsToServer();
}

void Reporter::UploadLogsToServer() {
    if (!isUploadingLogs_) StartRoutine(UploadLogs());
}

void Reporter::CompleteLogUpload(bool success) {
    isUploadingLogs_ = false;
    for (auto& completed : std::exchange(logUploadCompleted_, {}))
        Guarded("after a log upload", [&] { completed(success); });
}

Routine Reporter::UploadLogs() {
    isUploadingLogs_ = true;
    bool success = false;
    Finally complete([&] { CompleteLogUpload(success); });
    const std::string name = CreateFileName(), archiveName = name + ".zip";
    if (BuildUploadRequest(Servers(), {}).url.empty()) {
        LogError("Upload logs failed: no log upload target configured");
        co_return;
    }
    std::string text = BuildLogsText(logs);
    const std::size_t length = text.size();
    std::future<std::string> packing = std::async(
        std::launch::async, [text = std::move(text), name] { return CompressLogFile(text, name + ".txt"); });
    co_await Until([&] { return packing.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    std::string archive;
    try {
        archive = packing.get();
    } catch (const std::exception& problem) {
        LogError("Compress logs failed: {0}", problem.what());
        co_return;
    }
    LogInfo("Log upload compressed: {0} -> {1} bytes, file={2}", length, archive.size(), archiveName);
    LogUpload upload{"logs", archiveName, "application/zip", std::move(archive)};
    co_await UploadFileToUrl(Servers(), std::move(upload), &success);
    if (!success) LogError("Upload compressed logs failed: all upload targets failed");
}

void Reporter::UploadGameSaveToServer() {
    if (!isUploadingGameSave_) StartRoutine(UploadGameSave());
}

Routine Reporter::UploadGameSave() {
    isUploadingGameSave_ = true;
    Finally complete([this] { isUploadingGameSave_ = false; });
    const std::string path = GameSaveMgr::GetPath();
    if (!Files::Exists(path)) {
        LogError("Upload game save failed: file not found {0}", path);
        co_return;
    }
    LogUpload upload{"game save", CreateFileName("Zantor_gamesave_") + ".json",
                     "application/json; charset=utf-8", Files::Read(path), "gamesaves"};
    if (BuildUploadRequest(Servers(), {}).url.empty()) {
        LogError("Upload game save failed: no upload target configured");
        co_return;
    }
    bool success = false;
    co_await UploadFileToUrl(Servers(), std::move(upload), &success);
    if (!success) LogError("Upload game save failed: all upload targets failed");
}

void Reporter::SaveLogsToDevice() {
    const std::string path = JoinPath(Device::DataFolder(), CreateFileName() + ".txt");
    LogInfo("Saving logs to {0}", path);
    Files::Write(path, BuildLogsText(logs));
}

}  // namespace Zantor
