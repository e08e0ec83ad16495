// The log viewer's screen. It is on the viewer's object exactly while it shows.
//
// Above lies the tool bar, below it the lines, and in the lower quarter the one that was chosen. Only the
// rows in view are drawn, however many there are. A finger scrolls what it first touched.
#pragma once
#include <map>
#include <memory>
#include <string>

#include "diagnostics/LogBook.h"
#include "engine/scene/Component.h"
#include "engine/ui/Gui.h"

namespace Zantor {

class Reporter;

class ReporterGUI : public engine::Component {
public:
    void OnCreated() override;
    void OnGui() override;

private:
    // A picture of the viewer's own, and what it is for.
    struct Content {
        const char* picture;
        const char* tooltip;
    };
    static const Content ClearContent, CollapseContent, ClearOnNewSceneContent, ShowTimeContent,
        ShowSceneContent, ShowMemoryContent, SoftwareContent, DateContent, ShowFpsContent, InfoContent,
        SaveLogsContent, SearchContent, CopyContent, CopyAllContent, CloseContent, UserContent,
        BuildFromContent, SystemInfoContent, GraphicsInfoContent, BackContent, LogContent, WarningContent,
        ErrorContent;
    static const Content& ContentOf(engine::LogType type);
    const std::shared_ptr<engine::Sprite>& Picture(const char* name);

    void FollowTouch(float unitsPerPixel);
    engine::Vector2 DragIn(const engine::Rect& area) const;

    void DrawToolBar(engine::Gui& gui);
    bool TextButton(engine::Gui& gui, const engine::Rect& place, const std::string& text,
                    const std::string& tooltip, bool active);
    void CopyAll();
    void DrawCount(engine::Gui& gui, const engine::Rect& place, const Content& content, int count,
                   bool& option);
    void DrawLogs(engine::Gui& gui);
    void DrawRow(engine::Gui& gui, const LogBook::Entry& entry, int row, float width);
    void DrawStack(engine::Gui& gui);
    void DrawInfo(engine::Gui& gui);
    void DrawButtonChoice(engine::Gui& gui, float y);
    void DrawGraph(engine::Gui& gui);
    void DrawSample(engine::Gui& gui, const LogBook::Sample& sample, const std::string& when);

    bool Button(engine::Gui& gui, const engine::Rect& place, const Content& content, bool active = false,
                const std::string& over = {});
    void Switch(engine::Gui& gui, const engine::Rect& place, const Content& content, bool& option,
                const std::string& over = {});
    float Value(engine::Gui& gui, float x, float y, const Content& content, const std::string& text);
    void Filter();

    Reporter* reporter = nullptr;
    std::map<std::string, std::shared_ptr<engine::Sprite>> pictures_;
    float s = 32, width_ = 0, height_ = 0;

    engine::Vector2 press_{0, 0}, drag_{0, 0};  // from the upper left corner
    bool isDragged_ = false;                    // too far to count as a tap
    engine::Vector2 toolbarScroll_{0, 0}, stackScroll_{0, 0}, infoScroll_{0, 0}, graphScroll_{0, 0};
    int graphSelected_ = -1;  // the line whose numbers are shown
};

}  // namespace Zantor
