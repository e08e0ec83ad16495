// Opens a panel, or any template, and writes a picture of what it looks like after a while.
#include <iostream>

#include "diagnostics/PanelSamples.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Template.h"
#include "engine/ui/Text.h"
#include "foundation/assets/SharedChineseFont.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "foundation/panels/UIPanelMgr.h"
#include "ui/panels/ThinPanel.h"
#include "ui/widgets/ShowText.h"

using namespace engine;
using namespace Zantor;

namespace {

constexpr const char* Help = R"(panel_shot PANEL PICTURE.png [OPTION...]

PANEL is a panel, UIBuyPlot, or any template, Examples/Gallery. A panel that has no class yet shows its template.

  --language EN        in English; Chinese otherwise
  --seconds 0.3        after so long; 2 otherwise
  --size 2400x1080     on another screen
  price=300            with this text in the object "price"; card/price is one below "card"

What the panel is about, in a game of four in its sixth round:
  --role 1 --other 2   who is in turn, and whom it concerns: 1 frog, 2 duck, 3 octopus, 4 rabbit
  --plot 5 --card 16 --count 1200 --text ...
)";

struct Request {
    std::string panel, picture;
    TextLanguage language = TextLanguage::CN;
    double seconds = 2;
    int width = 1920, height = 1080;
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
            else if (argument == "--seconds")
                request.seconds = std::atof(value.c_str());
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

void Step(SteppedTime& time, double seconds) {
    constexpr double FrameTime = 1.0 / 60;
    for (double passed = 0; passed < seconds; passed += FrameTime) {
        time.Advance(FrameTime);
        Frame::Run();
    }
}

// The panel's object, or none.
SceneObject* Open(const Request& request) {
    auto& panels = *GameUIMgr::Instance();
    const PanelModule* module = UIPanelMgr::Instance()->GetPanleModuleData(request.panel);
    if (module && module->component != &ClassOf<ThinPanel>()) {
        panels.ShowPanel(request.panel, request.sample.For(request.panel));
        while (panels.IsLoadingOrActive(request.panel) && !panels.IsActive(request.panel)) Frame::Run();
        UIPanelBase* panel = panels.GetPanel(request.panel);
        return panel ? &panel->Object() : nullptr;
    }
    const std::string address = module ? GameUIMgr::TemplateAddress(request.panel)
                                : request.panel.starts_with("Assets/")
                                    ? request.panel
                                    : "Assets/Prefabs/" + request.panel + ".prefab";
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
    if (!Read({values + 1, values + count}, request)) {
        std::cerr << Help;
        return 2;
    }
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
    Window window(Scene::App(), "panel_shot", request.width, request.height, Window::Kind::Offscreen);
    ConfigMgr::Instance()->Load();
    CoroutineCaller::Instance()->Call(SharedChineseFont::Initialize());
    while (!(ConfigMgr::Instance()->IsAllConfigLoaded() && SharedChineseFont::IsReady())) {
        if (ConfigMgr::Instance()->HasLoadFailed()) return 1;
        Step(*time, 0.01);
    }
    Localization::SetLanguage(request.language);
    request.sample.StartGame();

    const Ref<SceneObject> panel = Open(request);
    if (!panel) return 1;
    for (auto& [path, value] : request.texts) SetText(*panel, path, value);
    Step(*time, request.seconds);
    if (!panel || !panel->IsActiveInHierarchy())
        std::cerr << request.panel << " has closed by itself: look at it earlier, with --seconds\n";
    return window.SavePng(request.picture) && faultless ? 0 : 1;
}
