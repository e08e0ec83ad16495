// Runs the app from its first screen on, with the simulated board, and draws what its screen shows. Time
// passes as fast as this machine can.
//
//   app_shot PICTURE.png [--language EN] [--seconds 60] [--every 5] [--files FOLDER] [--log]
//            [--sound FILE.wav] [--voices] [--play SEED [--people 2] [--bots]] [COMMAND...]
//
// The commands are the table's own, each with its time in seconds, and those of ScreenCommands.h. With
// --every there are many pictures, named after their times; tools/contact_sheet lays them out. One that falls
// into the 0.3 s in which a panel comes shows two screens at once, as the app does. A new game up to the
// first die:
//
//   app_shot start.png --seconds 30 --every 2 "14 button 2" "17 button 3" "20 charge die1 60"
//
// --sound writes what would be heard, and prints which sounds begin and end when. With --voices there is a
// picture for each voice, half a second after it began. With --log all that the app logs stands between them.
//
// --play lets people play who answer as screen and board ask them; what they do follows from the seed.
//
// What the app stores is forgotten, unless it gets a folder. There the next run finds its saved game.
#include <iostream>

#include "devices/SpecialDiceMgr.h"
#include "diagnostics/Reporter.h"
#include "diagnostics/RuntimeLedDebugTool.h"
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
#include "HowToUse.h"
#include "matches/People.h"
#include "PrintErrors.h"
#include "ScreenCommands.h"
#include "SeenFrame.h"
#include "simulator/Simulator.h"
#include "SoundRecording.h"

using namespace Zantor;

int main(int count, char** arguments) {
    std::string picture, script, sound;
    double seconds = 60, every = 0;
    bool isLogged = false, showsVoices = false, wantBots = false;
    int seed = -1, people = 2;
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
        else if (argument == "--voices")
            showsVoices = true;
        else if (argument == "--play" && i + 1 < count)
            seed = std::atoi(arguments[++i]);
        else if (argument == "--people" && i + 1 < count)
            people = std::atoi(arguments[++i]);
        else if (argument == "--bots")
            wantBots = true;
        else if (argument.starts_with("--")) {
            picture.clear();
            break;
        } else if (picture.empty())
            picture = argument;
        else if (!onScreen.Add(argument))
            script += argument + "\n";
    }
    if (picture.empty()) return SayHowToUse();
    auto time = std::make_shared<engine::SteppedTime>();
    engine::Clock::Use(time);
    engine::Random::Seed(seed >= 0 ? static_cast<std::uint64_t>(seed) : 1);
    PrintErrors();
    if (isLogged)
        engine::Log::AddListener([](const engine::LogLine& line) {
            std::printf("%7.2f            %s\n", engine::Clock::RealTime(), line.text.c_str());
        });
    SpecialDiceMgr::ResetModeOnStartup();
    engine::Scene::App().Create("Reporter").Add<Reporter>();
    simulator::Simulator table(time);
    engine::Window window(engine::Scene::App(), "Zantor", 1920, 1080, engine::Window::Kind::Offscreen);
    RuntimeLedDebugTool::Install();
    engine::Scene::App().Create("GameLauncher").Add<GameLauncher>();
    if (const std::string wrong = table.Play(script); !wrong.empty()) {
        std::cerr << wrong;
        return 2;
    }
    People players(table, static_cast<std::uint64_t>(seed));
    players.seats = people;
    players.wantBots = wantBots;
    players.troublePercent = 0;

    constexpr double Frame = 1.0 / 60, IntoVoice = 0.5;
    const std::string name = picture.substr(0, picture.rfind(".png"));
    SoundRecording heard;
    bool saved = true;
    double next = every > 0 ? every : seconds;
    std::size_t shown = 0;
    const auto nextPicture = [&] {
        double time = next;
        for (std::size_t i = shown; showsVoices && i < heard.heard.size(); ++i)
            if (heard.heard[i].kind == SoundRecording::Voice)
                time = std::min(time, heard.heard[i].start + IntoVoice);
        return time;
    };
    for (double now = 0; now < seconds; now += Frame) {
        onScreen.DoUntil(now);
        time->Advance(Frame);
        engine::Frame::Run();
        SeeFrame(nextPicture() - now);
        if (seed >= 0) players.OnFrame();
        if (!sound.empty() || showsVoices) heard.Listen();
        for (; showsVoices && shown < heard.heard.size() && heard.heard[shown].start + IntoVoice < now;
             ++shown) {
            const auto& voice = heard.heard[shown];
            const std::string file = voice.address.substr(voice.address.rfind('/') + 1);
            if (voice.kind == SoundRecording::Voice)
                saved &= window.SavePng(engine::Format("{0}_{1:000.0}_{2}.png", name, voice.start, file));
        }
        if (every <= 0 || now < next) continue;
        const char* pattern = every < 1 ? "{0}_{1:000.00}.png" : "{0}_{1:000}.png";
        saved &= window.SavePng(engine::Format(pattern, name, next));
        next += every;
    }
    if (every <= 0) saved &= window.SavePng(picture);
    if (!sound.empty()) saved &= heard.Save(sound);
    return saved ? 0 : 1;
}
