// Opens a panel, or any template, and writes a picture of what it looks like after a while, or of how it
// moves.
//
//   panel_shot PANEL PICTURE.png [OPTION...]
//
// PANEL is a panel, UIBuyPlot, one of its states, UIBuyPlot:upgrade, or any template, Examples/Gallery. A
// panel that has no class yet shows its template.
//
//   --language EN        in English; Chinese otherwise
//   --look night         with the squares' other pictures
//   --seconds 0.3        after so long; 2 otherwise
//   --every 0.1          many small pictures on one sheet, so far apart, from the start or --seconds on ...
//   --until 1.5          ... until this second; 2 otherwise
//   --press 3            the board's button 3 is pressed after a second, 3@0.4 after 0.4; any number of times
//   --key F10            a key is pressed after a second, F10@0.4 after 0.4; any number of times
//   --click 300x200      the same with a click, so far from the upper left corner
//   --size 2400x1080     on another screen
//   --over UIMainUI      opened over this one, which has stood for three seconds
//   price=300            with this text in the object "price"; card/price is one below "card"
//
// What the panel is about, in a game of four in its sixth round:
//
//   --role 1 --other 2   who is in turn, and whom it concerns: 1 frog, 2 duck, 3 octopus, 4 rabbit
//   --plot 5 --card 16 --event 29 --count 1200 --text ...
#include <algorithm>
#include <cmath>
#include <functional>
#include <iostream>

#include "diagnostics/RuntimeLedDebugTool.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/EnumName.h"
#include "engine/core/Files.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Input.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Template.h"
#include "engine/ui/Text.h"
#include "foundation/assets/SharedChineseFont.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/GameUtil_Art.h"
#include "HowToUse.h"
#include "samples/PanelSamples.h"
#include "SeenFrame.h"
#include "ui/widgets/ShowText.h"

using namespace engine;
using namespace Zantor;

namespace {

// A panel that has closed is still seen to go.
constexpr double SecondsAfterwards = 0.3;

// What somebody does at a moment.
struct Press {
    std::function<void()> act;
    double time = 1;
};

// "3@0.4": what is done, and when.
Press At(const std::string& value, const std::function<void(std::string)>& act) {
    const auto at = value.find('@');
    return {[act, what = value.substr(0, at)] { act(what); },
            at == std::string::npos ? 1 : std::atof(value.c_str() + at + 1)};
}

void PressButton(const std::string& number) {
    MessageCenterMgr::Instance()->OnClickButton(1 << (std::atoi(number.c_str()) - 1));
}

void PressKey(const std::string& name) {
    const auto key = EnumFromName<KeyCode>(name);
    if (!key) return LogError("There is no key {0}", name);
    Input::App().PressKey(*key);
    Input::App().ReleaseKey(*key);
}

void Click(const std::string& place) {
    Vector2 at(0, 0);
    std::sscanf(place.c_str(), "%fx%f", &at.x, &at.y);
    at.y = Screen::App().Size().y - at.y;
    Input::App().Move(at);
    Input::App().Press(at);
    Input::App().Release();
}

struct Request {
    std::string panel, picture, over;
    TextLanguage language = TextLanguage::CN;
    std::optional<double> seconds;
    double every = 0, until = 2;
    std::vector<Press> presses;
    int width = 1920, height = 1080;
    bool night = false;
    PanelSample sample;
    std::vector<std::pair<std::string, std::string>> texts;
};

bool Read(const std::vector<std::string>& arguments, Request& request) {
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        const auto equals = argument.find('=');
        if (argument.starts_with("--")) {
            if (++i == arguments.size()) return false;
            const std::string& value = arguments[i];
            if (argument == "--language")
                request.language = value == "EN" ? TextLanguage::EN : TextLanguage::CN;
            else if (argument == "--look")
                request.night = value == "night";
            else if (argument == "--seconds")
                request.seconds = std::atof(value.c_str());
            else if (argument == "--over")
                request.over = value;
            else if (argument == "--every")
                request.every = std::atof(value.c_str());
            else if (argument == "--until")
                request.until = std::atof(value.c_str());
            else if (argument == "--press")
                request.presses.push_back(At(value, PressButton));
            else if (argument == "--key")
                request.presses.push_back(At(value, PressKey));
            else if (argument == "--click")
                request.presses.push_back(At(value, Click));
            else if (argument == "--size")
                std::sscanf(value.c_str(), "%dx%d", &request.width, &request.height);
            else if (!request.sample.Set(argument.substr(2), value))
                return false;
        } else if (equals != std::string::npos) {
            request.texts.emplace_back(argument.substr(0, equals), argument.substr(equals + 1));
        } else {
            (request.panel.empty() ? request.panel : request.picture) = argument;
        }
    }
    return !request.picture.empty();
}

constexpr double FrameTime = 1.0 / 60;

// The panel as time passes: its pictures are taken and its buttons pressed when their moment has come.
class Showing {
public:
    Showing(SteppedTime& time, std::vector<Press> presses) : time_(time), presses_(std::move(presses)) {}

    void RunUntil(double second) {
        for (; passed_ < second - FrameTime / 2; passed_ += FrameTime) {
            std::erase_if(presses_, [this](const Press& press) {
                if (press.time > passed_) return false;
                press.act();
                return true;
            });
            time_.Advance(FrameTime);
            Frame::Run();
            SeeFrame();
        }
    }

private:
    SteppedTime& time_;
    std::vector<Press> presses_;
    double passed_ = 0;
};

// Pictures in rows, each with its time.
class Sheet {
public:
    static constexpr int PictureWidth = 640, Columns = 3;

    void Add(std::shared_ptr<Texture> picture, double second) {
        pictures_.emplace_back(std::move(picture), second);
    }
    bool SavePng(const std::string& path) const {
        constexpr float Gap = 4;
        const int count = static_cast<int>(pictures_.size()), columns = std::min(count, Columns);
        const Vector2 size(PictureWidth, pictures_.front().first->Height()), cell = size + Gap;
        const Vector2 whole = cell * Vector2(columns, (count + columns - 1) / columns) - Gap;
        Scene scene("sheet");
        Window window(scene, "sheet", static_cast<int>(whole.x), static_cast<int>(whole.y),
                      Window::Kind::Offscreen);
        window.SetBackground({1, 1, 1, 1});
        SceneObject& canvas = scene.CreateRect("canvas");
        const float unit = 1 / canvas.Add<Canvas>().ScaleFactor();
        auto add = [&](Vector2 corner, Vector2 extent) -> SceneObject& {
            SceneObject& object = scene.CreateRect("picture", &canvas);
            object.GetTransform().SetAnchors({0, 1}, {0, 1});
            object.GetTransform().SetPivot({0, 1});
            object.GetTransform().SetSizeDelta(extent * unit);
            object.GetTransform().SetAnchoredPosition(Vector2(corner.x, -corner.y) * unit);
            return object;
        };
        for (int i = 0; i < count; ++i) {
            const Vector2 corner = cell * Vector2(i % columns, i / columns);
            add(corner, size).Add<RawImage>().SetTexture(pictures_[i].first);
            auto& time = add(corner + Vector2(6, 4), {100, 24}).Add<Text>();
            time.SetText(Format("{0:F2}", pictures_[i].second));
            time.SetFontSize(18 * unit);
            time.SetAlignment(TextAlignment::TopLeft);
            time.SetOutline(2 * unit, {0, 0, 0, 1});
        }
        return window.SavePng(path);
    }

private:
    std::vector<std::pair<std::shared_ptr<Texture>, double>> pictures_;
};

// The panel's object, or none.
SceneObject* Open(const std::string& state, const PanelSample& sample) {
    auto& panels = *GameUIMgr::Instance();
    const std::string name = PanelSample::PanelOf(state);
    const std::vector<std::string> states = PanelSample::StatesOf(name);
    if (name != state && std::ranges::find(states, state) == states.end()) {
        std::cerr << "there is no " << state << " but";
        for (auto& known : states) std::cerr << ' ' << known;
        std::cerr << '\n';
        return nullptr;
    }
    auto& all = *UIPanelMgr::Instance();
    if (const auto* panelClass = FindClass(name); panelClass && !all.GetPanleModuleData(name))
        all.RegisterPanel(name, {name, PanelDepth::Depth_1, panelClass});  // one that the game doesn't open
    const PanelModule* module = all.GetPanleModuleData(name);
    if (module) {
        panels.ShowPanel(name, sample.For(state));
        while (panels.IsLoadingOrActive(name) && !panels.IsActive(name)) Frame::Run();
        UIPanelBase* panel = panels.GetPanel(name);
        return panel ? &panel->Object() : nullptr;
    }
    const std::string address = state.starts_with("Assets/") ? state : "Assets/Prefabs/" + state + ".prefab";
    return Catalogue::Instantiate(address, panels.UIRootNode());
}

void SetText(SceneObject& panel, const std::string& path, const std::string& value) {
    const auto slash = path.find('/');
    SceneObject* object = panel.FindBelow(path.substr(0, slash));
    if (object && slash != std::string::npos) object = object->Find(path.substr(slash + 1));
    Text* text = object ? object->GetInChildren<Text>(true) : nullptr;
    if (!text) {
        LogError("There is no text at {0}", path);
        return;
    }
    if (auto* byKey = text->Object().Get<ShowText>()) byKey->SetTextKey("");
    text->SetText(value);
}

}  // namespace

int main(int count, char** values) {
    Request request;
    if (!Read({values + 1, values + count}, request)) return SayHowToUse();
    bool faultless = true;
    Log::SetConsole(false);
    Log::AddListener([&](const LogLine& line) {
        if (line.type == LogType::Info) return;
        std::cerr << line.text << '\n';
        faultless &= line.type == LogType::Warning;
    });

    auto time = std::make_shared<SteppedTime>();
    Clock::Use(time);
    Device::Settings().filesFolder = Files::MemoryFolder;
    if (request.every > 0) {
        request.height = Sheet::PictureWidth * request.height / request.width;
        request.width = Sheet::PictureWidth;
    }
    Window window(Scene::App(), "panel_shot", request.width, request.height, Window::Kind::Offscreen);
    ConfigMgr::Instance()->Load();
    CoroutineCaller::Instance()->Call(SharedChineseFont::Initialize());
    while (!(ConfigMgr::Instance()->IsAllConfigLoaded() && SharedChineseFont::IsReady())) {
        if (ConfigMgr::Instance()->HasLoadFailed()) return 1;
        time->Advance(FrameTime);
        Frame::Run();
    }
    Localization::SetLanguage(request.language);
    GameUtil::SetAlternatePlotBackground(request.night);
    request.sample.StartGame();
    RuntimeLedDebugTool::Install();

    if (!request.over.empty() && Open(request.over, request.sample)) Showing(*time, {}).RunUntil(3);
    const Ref<SceneObject> panel = Open(request.panel, request.sample);
    if (!panel) return 1;
    for (auto& [path, value] : request.texts) SetText(*panel, path, value);

    Showing showing(*time, request.presses);
    auto isOpen = [&] { return panel && panel->IsActiveInHierarchy(); };
    bool saved;
    if (request.every > 0) {
        Frame::Run();  // the first that is seen: what moves has taken its first pose
        Sheet sheet;
        double second = request.seconds.value_or(0), closed = request.until;
        do {
            showing.RunUntil(second);
            sheet.Add(window.Pixels(), second);
            if (!isOpen()) closed = std::min(closed, second);
            second += request.every;
        } while (second < std::min(request.until, closed + SecondsAfterwards) + FrameTime / 2);
        saved = sheet.SavePng(request.picture);
    } else {
        showing.RunUntil(request.seconds.value_or(2));
        saved = window.SavePng(request.picture);
    }
    if (!isOpen())
        std::cerr << request.panel << " has closed by itself: look at it earlier, with --seconds\n";
    return saved && faultless ? 0 : 1;
}
