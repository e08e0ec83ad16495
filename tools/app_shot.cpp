// Runs the app from its first screen on, with the simulated board, and draws what its screen shows. Time
// passes as fast as this machine can.
//
//   app_shot PICTURE.png [--language EN] [--seconds 60] [--every 5] [--files FOLDER] [--log] [--sound
//   FILE.wav]
//            [COMMAND...]
//
// The commands are the table's own, each with its time in seconds, and those of ScreenCommands.h. With
// --every there are many pictures, named after their times; tools/contact_sheet lays them out. A new game up
// to the first die:
//
//   app_shot start.png --seconds 30 --every 2 "14 button 2" "17 button 3" "20 charge die1 60"
//
// --sound writes what would be heard, and prints which sounds begin and end when.
//
// What the app stores is forgotten, unless it gets a folder. There the next run finds its saved game.
#include <iostream>

#include "devices/SpecialDiceMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "foundation/Localization.h"
#include "game/flow/GameLauncher.h"
#include "ScreenCommands.h"
#include "simulator/Simulator.h"
#include "SoundRecording.h"

using namespace Zantor;

int main(int count, char** arguments) {
    std::string picture, script, sound;
    double seconds = 60, every = 0;
    bool isLogged = false;
    ScreenCommands onScreen;
    engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "--language" && i + 1 < count)
            engine::Preferences::SetText(Localization::LanguagePreference, arguments[++i]);
        else if (argument == "--seconds" && i + 1 < count)
            seconds = std::atof(arguments[++i]);
        else if (argument == "--every" && i + 1 < count)
            every = std::atof(arguments[++i]);
        else if (argument == "--files" && i + 1 < count)
            engine::Device::Settings().filesFolder = arguments[++i];
        else if (argument == "--sound" && i + 1 < count)
            sound = arguments[++i];
        else if (argument == "--log")
            isLogged = true;
        else if (picture.empty())
            picture = argument;
        else if (!onScreen.Add(argument))
            script += argument + "\n";
    }
    if (picture.empty()) {
        std::cerr << "app_shot PICTURE.png [--language EN] [--seconds 60] [--every 5] [--files FOLDER] "
                     "[--log] [--sound FILE.wav] [COMMAND...]\n";
        return 2;
    }
    auto time = std::make_shared<engine::SteppedTime>();
    engine::Clock::Use(time);
    engine::Random::Seed(1);
    engine::Log::SetConsole(isLogged);
    SpecialDiceMgr::ResetModeOnStartup();
    simulator::Simulator table(time);
    engine::Window window(engine::Scene::App(), "Zantor", 1920, 1080, engine::Window::Kind::Offscreen);
    engine::Scene::App().Create("GameLauncher").Add<GameLauncher>();
    table.Play(script);

    constexpr double Frame = 1.0 / 60;
    const std::string name = picture.substr(0, picture.rfind(".png"));
    SoundRecording heard;
    bool saved = true;
    double next = every;
    for (double now = 0; now < seconds; now += Frame) {
        onScreen.DoUntil(now);
        time->Advance(Frame);
        engine::Frame::Run();
        if (!sound.empty()) heard.Listen();
        if (every <= 0 || now < next) continue;
        saved &= window.SavePng(engine::Format("{0}_{1:000}.png", name, next));
        next += every;
    }
    if (every <= 0) saved &= window.SavePng(picture);
    if (!sound.empty()) saved &= heard.Save(sound);
    return saved ? 0 : 1;
}
