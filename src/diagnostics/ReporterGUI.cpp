#include "diagnostics/ReporterGUI.h"

#include <unistd.h>

#include <algorithm>
#include <cmath>

#include "diagnostics/Reporter.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"

namespace Zantor {

using namespace engine;

const ReporterGUI::Content ReporterGUI::ClearContent{"clearImage", "Clear logs"},
    ReporterGUI::CollapseContent{"collapseImage", "Collapse logs"},
    ReporterGUI::ClearOnNewSceneContent{"clearOnNewSceneImage", "Clear logs on new scene loaded"},
    ReporterGUI::ShowTimeContent{"showTimeImage", "Show Hide Time"},
    ReporterGUI::ShowSceneContent{"showSceneImage", "Show Hide Scene"},
    ReporterGUI::ShowMemoryContent{"showMemoryImage", "Show Hide Memory"},
    ReporterGUI::SoftwareContent{"softwareImage", "Software"}, ReporterGUI::DateContent{"dateImage", "Date"},
    ReporterGUI::ShowFpsContent{"showFpsImage", "Show Hide fps"},
    ReporterGUI::InfoContent{"infoImage", "Information about application"},
    ReporterGUI::SaveLogsContent{"saveLogsImage", "Save logs to device"},
    ReporterGUI::SearchContent{"searchImage", "Search for logs"},
    ReporterGUI::CopyContent{"copyImage", "Copy log to clipboard"},
    ReporterGUI::CopyAllContent{"copyAllImage", "Copy all logs to clipboard"},
    ReporterGUI::CloseContent{"closeImage", "Hide logs"}, ReporterGUI::UserContent{"userImage", "User"},
    ReporterGUI::BuildFromContent{"buildFromImage", "Build From"},
    ReporterGUI::SystemInfoContent{"systemInfoImage", "System Info"},
    ReporterGUI::GraphicsInfoContent{"graphicsInfoImage", "Graphics Info"},
    ReporterGUI::BackContent{"backImage", "Back"}, ReporterGUI::LogContent{"logImage", "show or hide logs"},
    ReporterGUI::WarningContent{"warningImage", "show or hide warnings"},
    ReporterGUI::ErrorContent{"errorImage", "show or hide errors"};

namespace {

constexpr float NarrowestScreen = 1312;  // with all buttons of the tool bar; what is smaller shrinks it
constexpr Vector2 Middle{0.5f, 0.5f}, MiddleLeft{0, 0.5f}, LowerLeft{0, 1};

std::string Decimals(float value) {
    return Format("{0:F3}", value);
}

// What fits on a row; a text of many lines would take long to lay out.
std::string FirstLine(std::string_view text) {
    constexpr std::size_t Most = 400;
    text = text.substr(0, text.find('\n'));
    std::size_t end = std::min(text.size(), Most);
    while (end > 0 && end < text.size() && (text[end] & 0xC0) == 0x80) --end;  // no half characters
    return std::string(text.substr(0, end));
}

}  // namespace

void ReporterGUI::OnCreated() {
    reporter = Object().Get<Reporter>();
}

const ReporterGUI::Content& ReporterGUI::ContentOf(LogType type) {
    return type == LogType::Info ? LogContent : type == LogType::Warning ? WarningContent : ErrorContent;
}

const std::shared_ptr<Sprite>& ReporterGUI::Picture(const char* name) {
    auto& picture = pictures_[name];
    if (!picture) picture = Catalogue::Load<Sprite>(Format("Assets/Arts/UI/log/{0}.png", name)).Result();
    return picture;
}

void ReporterGUI::OnGui() {
    const Vector2 screen = Screen::App().Size();
    Gui gui(*this, -1000, {std::max(screen.x, NarrowestScreen), screen.y});
    s = reporter->options.size;
    width_ = gui.ScreenSize().x;
    height_ = gui.ScreenSize().y;
    gui.SetFontSize(std::floor(s / 2));
    FollowTouch(width_ / screen.x);
    if (reporter->options.currentView == ReportView::Info) {
        DrawInfo(gui);
    } else {
        gui.Picture({0, 0, width_, height_}, Picture("even_logImage"));
        DrawToolBar(gui);  // first, so that no row's coming or going takes a press from its buttons
        DrawLogs(gui);
        reporter->options.showGraph ? DrawGraph(gui) : DrawStack(gui);
    }
}

// --- Touches.

void ReporterGUI::FollowTouch(float unitsPerPixel) {
    drag_ = {0, 0};
    const auto& touches = Input::App().Touches();
    if (touches.empty()) return;
    const Touch& touch = touches[0];
    const Vector2 place(touch.position.x * unitsPerPixel, height_ - touch.position.y * unitsPerPixel);
    if (touch.phase == TouchPhase::Began) {
        press_ = place;
        isDragged_ = false;
    } else {
        drag_ = Vector2(touch.delta.x, -touch.delta.y) * unitsPerPixel;
        isDragged_ = isDragged_ || glm::length(place - press_) > 10;
    }
}

Vector2 ReporterGUI::DragIn(const Rect& area) const {
    return area.Contains(press_) ? drag_ : Vector2(0, 0);
}

// --- Controls.

bool ReporterGUI::Button(Gui& gui, const Rect& place, const Content& content, bool active,
                         const std::string& over) {
    gui.Picture(place, Picture(active ? "button_activeImage" : "barImage"));
    const float side = std::min(place.width, place.height) * 0.7f;
    const float above = over.empty() ? (place.height - side) / 2 : place.height * 0.05f;
    gui.Picture({place.x + (place.width - side) / 2, place.y + above, side, side}, Picture(content.picture));
    if (!over.empty()) gui.Label({place.x + 4, place.y, place.width - 4, place.height}, over, LowerLeft);
    const bool tapped = gui.Tap(place);
    gui.Tooltip(content.tooltip);
    return tapped && !isDragged_;
}

void ReporterGUI::Switch(Gui& gui, const Rect& place, const Content& content, bool& option,
                         const std::string& over) {
    if (Button(gui, place, content, option, over)) option = !option;
}

float ReporterGUI::Value(Gui& gui, float x, float y, const Content& content, const std::string& text) {
    gui.Picture({x, y, s, s}, Picture(content.picture));
    const float width = gui.TextSize(text).x;
    gui.Label({x + s * 1.2f, y, width + 1, s}, text, MiddleLeft);
    return x + s * 1.7f + width;
}

void ReporterGUI::Filter() {
    reporter->logs.Filter();
    const int row = reporter->logs.RowOfSelected();
    if (row < 0) return;
    reporter->listScroll.y = static_cast<float>(row) * s;
    reporter->isAtEnd = false;
}

// --- The tool bar.

void ReporterGUI::DrawToolBar(Gui& gui) {
    ReporterOptions& options = reporter->options;
    LogBook& logs = reporter->logs;
    const float side = 2 * s, searchWidth = 4 * s, countWidth = 3 * s;
    const Rect area{0, 0, width_, side};
    auto shown = [&](bool option) { return option ? 1 : 0; };
    const int buttons = 6 + shown(options.showClearOnNewSceneLoadedButton) + shown(options.showTimeButton) +
                        shown(options.showSceneButton) + shown(options.showMemButton) +
                        shown(options.showFpsButton) + shown(options.showCopyButton) +
                        shown(options.showCopyAllButton) + shown(options.showSaveButton);
    const float content = static_cast<float>(buttons) * side + 3 * countWidth +
                          static_cast<float>(shown(options.showSearchText)) * searchWidth;
    const float wide = std::max(content, width_);

    gui.Picture(area, Picture("barImage"));
    toolbarScroll_.x -= DragIn(area).x;
    toolbarScroll_ = gui.BeginScroll(area, {wide, side}, toolbarScroll_, 0);
    float x = 0;
    auto next = [&](float width) { return Rect{std::exchange(x, x + width), 0, width, side}; };

    if (Button(gui, next(side), ClearContent)) logs.Clear();
    if (Button(gui, next(side), CollapseContent, options.collapse)) {
        options.collapse = !options.collapse;
        Filter();
    }
    if (options.showClearOnNewSceneLoadedButton)
        Switch(gui, next(side), ClearOnNewSceneContent, options.clearOnNewSceneLoaded);
    if (options.showTimeButton)
        Switch(gui, next(side), ShowTimeContent, options.showTime, Format("{0:F1}", Clock::RealTime()));
    if (options.showSceneButton)
        Switch(gui, next(side), ShowSceneContent, options.showScene, Object().GetScene().Name());
    if (options.showMemButton)
        Switch(gui, next(side), ShowMemoryContent, options.showMemory,
               Format("{0:F1}", reporter->now.memory));
    if (options.showFpsButton)
        Switch(gui, next(side), ShowFpsContent, options.showFps, Decimals(reporter->now.fps));
    if (options.showSearchText) {
        const Rect place = next(searchWidth);
        gui.Picture({place.x + 4, s * 0.6f, s * 0.8f, s * 0.8f}, Picture(SearchContent.picture));
        const std::string text =
            gui.TextField({place.x + s, s * 0.5f, place.width - s - 4, s}, options.filterText);
        if (std::exchange(options.filterText, text) != text) Filter();
    }
    if (options.showCopyButton && Button(gui, next(side), CopyContent))
        Gui::SetClipboard(logs.selected
                              ? Format("{0}\n\n{1}", logs.selected->condition, logs.selected->stacktrace)
                              : "No log selected");
    if (options.showCopyAllButton && Button(gui, next(side), CopyAllContent)) CopyAll();
    if (options.showSaveButton && Button(gui, next(side), SaveLogsContent)) reporter->SaveLogsToDevice();
    if (TextButton(gui, next(side), "Upload", "Upload logs to server", reporter->IsUploadingLogs()))
        reporter->UploadLogsToServer();
    if (TextButton(gui, next(side), "SaveUp", "Upload game save to server", reporter->IsUploadingGameSave()))
        reporter->UploadGameSaveToServer();
    if (Button(gui, next(side), InfoContent)) options.currentView = ReportView::Info;

    const LogBook::Counts& counts = options.collapse ? logs.Collapsed() : logs.Total();
    x = wide - side - 3 * countWidth;
    DrawCount(gui, next(countWidth), LogContent, counts.logs, options.showLog);
    DrawCount(gui, next(countWidth), WarningContent, counts.warnings, options.showWarning);
    DrawCount(gui, next(countWidth), ErrorContent, counts.errors, options.showError);
    const bool closes = Button(gui, next(side), CloseContent);
    gui.EndScroll();
    if (closes) reporter->Hide();
}

bool ReporterGUI::TextButton(Gui& gui, const Rect& place, const std::string& text, const std::string& tooltip,
                             bool active) {
    gui.Picture(place, Picture(active ? "button_activeImage" : "barImage"));
    gui.Label(place, text, Middle);
    const bool tapped = gui.Tap(place);
    gui.Tooltip(tooltip);
    return tapped && !isDragged_;
}

void ReporterGUI::DrawCount(Gui& gui, const Rect& place, const Content& content, int count, bool& option) {
    gui.Picture(place, Picture(option ? "button_activeImage" : "barImage"));
    gui.Picture({place.x + s * 0.2f, s * 0.4f, s * 1.2f, s * 1.2f}, Picture(content.picture));
    gui.Label({place.x + s * 1.6f, 0, place.width - s * 1.6f, place.height}, std::to_string(count),
              MiddleLeft);
    const bool tapped = gui.Tap(place);
    gui.Tooltip(content.tooltip);
    if (!tapped || isDragged_) return;
    option = !option;
    Filter();
}

void ReporterGUI::CopyAll() {
    std::string text;
    for (const LogBook::Entry& entry : reporter->logs.All())
        text.append(entry.condition).append("\n\n").append(entry.stacktrace);
    Gui::SetClipboard(text.find_first_not_of(" \n") == std::string::npos ? "No log selected" : text);
}

// --- The lines.

void ReporterGUI::DrawLogs(Gui& gui) {
    const auto& rows = reporter->logs.Shown();
    const Rect area{0, 2 * s, width_, height_ * 0.75f - 2 * s};
    const float bar = 2 * s, content = static_cast<float>(rows.size()) * s;

    const float end = std::max(content - area.height, 0.0f);
    if (reporter->isAtEnd) reporter->listScroll.y = end;
    reporter->listScroll.y -= DragIn({area.x, area.y, area.width - bar, area.height}).y;
    reporter->listScroll = gui.BeginScroll(area, {width_ - bar, content}, reporter->listScroll, bar);
    reporter->isAtEnd = reporter->listScroll.y >= end - 1;

    const int count = static_cast<int>(rows.size());
    const int first = std::clamp(static_cast<int>(reporter->listScroll.y / s), 0, count);
    const int last = std::min(first + static_cast<int>(std::ceil(area.height / s)) + 1, count);
    for (int row = first; row < last; ++row)
        DrawRow(gui, *rows[row], row, content > area.height ? width_ - bar : width_);
    gui.EndScroll();
}

void ReporterGUI::DrawRow(Gui& gui, const LogBook::Entry& entry, int row, float width) {
    const ReporterOptions& options = reporter->options;
    const float y = static_cast<float>(row) * s;
    const char* background = &entry == reporter->logs.selected ? "selectedImage"
                             : row % 2                         ? "odd_logImage"
                                                               : "even_logImage";
    gui.Picture({0, y, width, s}, Picture(background));

    float right = width;
    if (options.collapse) {
        const std::string count = std::to_string(entry.count);
        const float wide = gui.TextSize(count).x + s * 0.4f;
        right -= wide;
        gui.Picture({right, y, wide, s}, Picture("barImage"));
        gui.Label({right, y, wide, s}, count, Middle);
    }
    auto column = [&](bool isShown, const Content& content, const std::string& text) {
        if (!isShown) return;
        right -= gui.TextSize(text).x + s * 1.7f;
        Value(gui, right, y, content, text);
    };
    column(options.showFps, ShowFpsContent, Decimals(entry.sample.fps));
    column(options.showMemory, ShowMemoryContent, Decimals(entry.sample.memory) + " mb");
    column(options.showScene, ShowSceneContent, Object().GetScene().Name());
    column(options.showTime, ShowTimeContent, Decimals(entry.sample.time));

    gui.Picture({s * 0.1f, y + s * 0.1f, s * 0.8f, s * 0.8f}, Picture(ContentOf(entry.type).picture));
    const float lineHeight = std::floor(s / 2) * 1.1f;  // the rest of a long text is in the lower part
    gui.Label({s * 1.2f, y + (s - lineHeight) / 2, right - s * 1.4f, lineHeight}, FirstLine(entry.condition));
    if (gui.Tap({0, y, width, s}) && !isDragged_) reporter->logs.selected = &entry;
}

void ReporterGUI::DrawStack(Gui& gui) {
    const Rect area{0, height_ * 0.75f, width_, height_ * 0.25f - s};
    gui.Picture(area, Picture("barImage"));
    gui.Picture({0, height_ - s, width_, s}, Picture("barImage"));
    const LogBook::Entry* entry = reporter->logs.selected;
    if (!entry) return;

    const float inner = width_ - s * 0.4f, bar = 0;
    const std::string condition(entry->condition), stacktrace(entry->stacktrace);
    const float upper = gui.TextSize(condition, inner).y, lower = gui.TextSize(stacktrace, inner).y;
    stackScroll_.y -= DragIn(area).y;
    stackScroll_ = gui.BeginScroll(area, {width_, upper + lower + s * 1.65f}, stackScroll_, bar);
    gui.Label({s * 0.2f, s * 0.2f, inner, upper}, condition);
    gui.Label({s * 0.2f, upper + s * 0.45f, inner, lower}, stacktrace);
    gui.EndScroll();
    DrawSample(gui, entry->sample, Decimals(entry->sample.time));
}

// The numbers of the lines in view, four pixels for each, and those of the touched one.
void ReporterGUI::DrawGraph(Gui& gui) {
    constexpr float PerLine = 4;
    const auto& lines = reporter->logs.All();
    const Rect area{0, height_ * 0.75f, width_, height_ * 0.25f - s};
    const float bar = 2 * s, end = static_cast<float>(lines.size()) * PerLine - width_;
    gui.Picture({0, area.y, width_, height_ * 0.25f}, Picture("barImage"));
    if (graphScroll_.x >= end) graphScroll_.x += PerLine;
    graphScroll_.x = std::max(graphScroll_.x - DragIn({0, area.y, width_, area.height - bar}).x, 0.0f);
    graphScroll_ = gui.BeginScroll(area, {end + width_, area.height - bar}, graphScroll_, bar);
    gui.EndScroll();

    const std::size_t first = std::min(static_cast<std::size_t>(graphScroll_.x / PerLine), lines.size());
    const std::size_t last = std::min(first + static_cast<std::size_t>(width_ / PerLine), lines.size());
    LogBook::Sample most, least{0, 100000, 100000};
    for (std::size_t line = first; line < last; ++line) {
        const LogBook::Sample& sample = lines[line].sample;
        most = {0, std::max(most.memory, sample.memory), std::max(most.fps, sample.fps)};
        least = {0, std::min(least.memory, sample.memory), std::min(least.fps, sample.fps)};
    }
    auto numbers = [&](const LogBook::Sample& sample, float y) {
        const float x = Value(gui, 0, y, ShowMemoryContent, Decimals(sample.memory));
        Value(gui, x, y, ShowFpsContent, Decimals(sample.fps));
    };
    if (first < last) {
        numbers(most, area.y);
        numbers(least, area.y + area.height - bar - s);
    }
    if (area.Contains(press_))
        graphSelected_ = static_cast<int>(first) + static_cast<int>(press_.x / PerLine);
    if (graphSelected_ >= 0 && graphSelected_ < static_cast<int>(lines.size()))
        DrawSample(gui, lines[graphSelected_].sample, Format("{0:F1}", lines[graphSelected_].sample.time));
}

void ReporterGUI::DrawSample(Gui& gui, const LogBook::Sample& sample, const std::string& when) {
    const float y = height_ - s;
    float x = Value(gui, 0, y, ShowTimeContent, when);
    x = Value(gui, x, y, ShowSceneContent, Object().GetScene().Name());
    x = Value(gui, x, y, ShowMemoryContent, Decimals(sample.memory));
    Value(gui, x, y, ShowFpsContent, Decimals(sample.fps));
}

// --- The information page.

void ReporterGUI::DrawInfo(Gui& gui) {
    const double megabytes =
        static_cast<double>(sysconf(_SC_PHYS_PAGES)) * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1048576;
    const bool isHandheld = Device::Settings().platform != "Linux";
    const int cardMemory = Window::CardMemory();
    const Vector2 screen = Screen::App().Size();
    const std::string today = FormatDate("yyyy-MM-dd HH:mm:ss", Clock::LocalNow());
    const std::pair<const Content*, std::string> rows[] = {
        {&BuildFromContent, reporter->buildDate},
        {&SystemInfoContent,
         Format("{0}   {1}   {2}", Device::Model(), isHandheld ? "Handheld" : "Desktop", Device::Name())},
        {&GraphicsInfoContent, Format("{0}   {1}   Largest Texture {2}", Renderer::The().CardName(),
                                      cardMemory ? Format("{0} mb", cardMemory) : "no memory of its own",
                                      Renderer::LargestTexture())},
        {nullptr, Format("Screen Width {0}   Screen Height {1}", screen.x, screen.y)},
        {&ShowMemoryContent, Format("{0:F0} mb   Mem Usage Of Logs {1:F3} mb   GC Memory {2:F3} mb",
                                    megabytes, reporter->logs.MemoryUsage(), reporter->now.memory)},
        {&SoftwareContent, Device::System()},
        {&DateContent, today + " - Application Started At " + reporter->logDate},
        {&ShowTimeContent, Format("{0:000}", Clock::RealTime())},
        {&ShowFpsContent, Decimals(reporter->now.fps)},
        {&UserContent, reporter->userData},
        {&ShowSceneContent, Object().GetScene().Name() + "   Zantor " + Device::VersionName()},
        {nullptr, "Hide or Show tool bar buttons"},
    };
    const Rect area{0, 0, width_, height_};
    gui.Picture(area, Picture("even_logImage"));
    infoScroll_ -= DragIn(area);
    infoScroll_ = gui.BeginScroll(area, {width_, (std::size(rows) * 1.25f + 7) * s}, infoScroll_, 0);
    float y = s * 0.25f;
    for (auto& [content, text] : rows) {
        if (content) gui.Picture({s * 0.25f, y, s, s}, Picture(content->picture));
        gui.Label({s * 1.6f, y, width_ - s * 2, s}, text, MiddleLeft);
        y += s * 1.25f;
    }
    DrawButtonChoice(gui, y);
    y += s * 2.5f;
    gui.Label({s * 0.25f, y, s * 5, s}, Format("Size = {0:F1}", reporter->options.size), MiddleLeft);
    reporter->options.size = gui.Slider({s * 5, y, width_ / 2, s}, reporter->options.size, 16, 64);
    if (Button(gui, {s * 0.25f, y + s * 1.5f, 2 * s, 2 * s}, BackContent))
        reporter->options.currentView = ReportView::Logs;
    gui.EndScroll();
}

void ReporterGUI::DrawButtonChoice(Gui& gui, float y) {
    ReporterOptions& options = reporter->options;
    float x = s * 0.25f;
    auto choice = [&](const Content& content, bool& option, const std::string& over = {}) {
        Switch(gui, {std::exchange(x, x + 2 * s), y, 2 * s, 2 * s}, content, option, over);
    };
    choice(ClearOnNewSceneContent, options.showClearOnNewSceneLoadedButton);
    choice(ShowTimeContent, options.showTimeButton, Format("{0:F1}", Clock::RealTime()));
    choice(ShowSceneContent, options.showSceneButton, Object().GetScene().Name());
    choice(ShowMemoryContent, options.showMemButton, Format("{0:F1}", reporter->now.memory));
    choice(ShowFpsContent, options.showFpsButton, Decimals(reporter->now.fps));
    choice(SearchContent, options.showSearchText, options.filterText);
    choice(CopyContent, options.showCopyButton);
    choice(CopyAllContent, options.showCopyAllButton);
    choice(SaveLogsContent, options.showSaveButton);
}

}  // namespace Zantor
