// Plays at the simulated table, without the app's window, and draws what people see there. It also writes
// down what the lights do, second by second.
//
//   table_shot PICTURE.png [--language EN] [--people 2] [--bots 0] [--seconds 4] [--every 1] [COMMAND...]
//
// With bots the app's screens are real, and a second picture, PICTURE_app.png, shows them. Commands for them
// stand in ScreenCommands.h: "20 app circle" opens the log.
//
// The commands are the table's own ("throw 3 5", "move duck 12"), each with its time in seconds if it isn't
// to be done at once. With --every there are many pictures, named after their times; tools/contact_sheet lays
// them out. A whole turn:
//
//   table_shot turn.png --seconds 12 --every 0.5 "1 throw 3 4" "6 lift frog" "7.5 put frog 7"
#include <iostream>

#include "diagnostics/Reporter.h"
#include "diagnostics/RuntimeLedDebugTool.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "HowToUse.h"
#include "ScreenCommands.h"
#include "SeenFrame.h"
#include "TableShot.h"
#include "thin_panels/ThinPanel.h"

using namespace Zantor;

namespace {

struct Options {
    std::string picture, language;
    int people = 2, bots = 0;
    double seconds = 4, every = 0;
    std::vector<std::string> commands;

    bool Read(int count, char** arguments) {
        for (int i = 1; i < count; ++i) {
            const std::string argument = arguments[i];
            if (!argument.starts_with("--")) {
                (picture.empty() ? picture : commands.emplace_back()) = argument;
                continue;
            }
            if (++i == count) return false;
            if (argument == "--language")
                language = arguments[i];
            else if (argument == "--people")
                people = std::clamp(std::atoi(arguments[i]), 0, simulator::PieceCount);
            else if (argument == "--bots")
                bots = std::clamp(std::atoi(arguments[i]), 0, simulator::PieceCount - people);
            else if (argument == "--seconds")
                seconds = std::atof(arguments[i]);
            else if (argument == "--every")
                every = std::atof(arguments[i]);
            else
                return false;
        }
        return !picture.empty();
    }
};

// Two streets that belong to somebody, so that there is something to see.
void Furnish() {
    auto& plots = GameControlMgr::Instance()->PlotMgr();
    int level = 0;
    for (const auto& [square, role] : {std::pair(5, 1), {6, 1}, {8, 1}, {10, 2}, {11, 2}, {12, 2}}) {
        if (const auto plot = plots.GetPlotData(square); plot && plot->CanUpOrDownType()) {
            plot->owner = role;
            plot->level = level++ % (PlotData::MaxLevel + 1);
        }
    }
    plots.RecoverPlotLed();
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    if (!options.Read(count, arguments)) return SayHowToUse();
    ThinPanel::StandInForAll(options.bots == 0);
    engine::Scene::App().Create("Reporter").Add<Reporter>();
    RuntimeLedDebugTool::Install();
    TableShot shot(options.people, options.bots, options.language, options.bots > 0);
    if (options.bots == 0) Furnish();
    std::string script;
    ScreenCommands onScreen;
    for (const std::string& command : options.commands)
        if (!onScreen.Add(command)) script += command + "\n";
    if (const std::string wrong = shot.table.Play(script); !wrong.empty()) {
        std::cerr << wrong;
        return 2;
    }

    const auto save = [&](const std::string& file) {
        return shot.TablePicture().SavePng(file) &&
               (!shot.AppPicture() ||
                shot.AppPicture()->SavePng(file.substr(0, file.rfind(".png")) + "_app.png"));
    };
    const std::string name = options.picture.substr(0, options.picture.rfind(".png"));
    std::string before;
    bool saved = true;
    double nextPicture = 0, nextLine = 0;
    for (double now = 0; now < options.seconds; now += TableShot::Frame) {
        onScreen.DoUntil(now);
        shot.Step();
        if (shot.AppPicture()) SeeFrame((options.every > 0 ? nextPicture : options.seconds) - now);
        if (now >= nextLine) {
            std::string lights = shot.Lights();
            if (lights != before) std::cout << engine::Format("{0,3}s  {1}\n", static_cast<int>(now), lights);
            before = std::move(lights);
            nextLine += 1;
        }
        if (options.every > 0 && now >= nextPicture) {
            saved &= save(engine::Format("{0}_{1:F2}.png", name, nextPicture));
            nextPicture += options.every;
        }
    }
    if (options.every <= 0) saved &= save(options.picture);
    return saved ? 0 : 1;
}
