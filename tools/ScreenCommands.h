// What a hand does on the app's own screen, in words as the table's commands have them, each with its time in
// seconds. Places are in pixels from the upper left corner:
//
//   "31 app tap 960 540"   "31 app drag 200 500 200 100"   "31 app circle"   "31 app key F10"
//
// A panel's method is called by its name, also those that are there only for developers: UIBindDice.StartGame
// begins a game of four at once.
//
//   "31 app call UIBindDice StartGame"
#pragma once
#include <cmath>
#include <functional>
#include <map>
#include <sstream>
#include <string>

#include "engine/core/EnumName.h"
#include "engine/core/Log.h"
#include "engine/ui/Button.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"

namespace Zantor {

class ScreenCommands {
public:
    // False when the command is for somebody else, or names no key.
    bool Add(const std::string& command) {
        std::istringstream words(command);
        double time = 0;
        std::string target, name;
        if (!(words >> time >> target) || target != "app") return false;
        words >> name;
        if (name == "key") {
            words >> name;
            const auto key = engine::EnumFromName<engine::KeyCode>(name);
            if (!key) return false;
            At(time, [key = *key] { engine::Input::App().PressKey(key); });
            At(time + Step, [key = *key] { engine::Input::App().ReleaseKey(key); });
        } else if (name == "circle") {
            Draw(time, [](float part) {
                const float angle = part * 6.28f;
                return engine::Vector2(960 + 300 * std::cos(angle), 540 + 300 * std::sin(angle));
            });
        } else if (name == "call") {
            std::string panel, method;
            words >> panel >> method;
            At(time, [=] { Call(panel, method); });
        } else {
            engine::Vector2 from(0, 0);
            words >> from.x >> from.y;
            engine::Vector2 to = from;
            if (name == "drag") words >> to.x >> to.y;
            Draw(time, [=](float part) { return from + (to - from) * part; });
        }
        return true;
    }

    static void Call(const std::string& panel, const std::string& method) {
        engine::ClickBinding call;
        call.target = GameUIMgr::Instance()->GetPanel(panel);
        call.method = method;
        call.target ? call.Call() : engine::LogError("There is no panel {0}", panel);
    }

    void DoUntil(double now) {
        for (; !waiting_.empty() && waiting_.begin()->first <= now; waiting_.erase(waiting_.begin()))
            waiting_.begin()->second();
    }

private:
    static constexpr double Step = 0.02;

    void At(double time, std::function<void()> action) { waiting_.emplace(time, std::move(action)); }

    // Half a second with the finger on the screen.
    void Draw(double time, const std::function<engine::Vector2(float part)>& place) {
        constexpr int Steps = 25;
        for (int step = 0; step <= Steps; ++step) {
            const engine::Vector2 at = place(static_cast<float>(step) / Steps);
            At(time + step * Step, [at, step] {
                const engine::Vector2 pixel(at.x, engine::Screen::App().Size().y - at.y);
                step ? engine::Input::App().Move(pixel) : engine::Input::App().Press(pixel);
            });
        }
        At(time + (Steps + 1) * Step, [] { engine::Input::App().Release(); });
    }

    std::multimap<double, std::function<void()>> waiting_;
};

}  // namespace Zantor
