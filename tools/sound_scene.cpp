// Plays a short scene of a turn and prints what is heard when: how loud the music is, which voices begin and
// end, and what those who wait for them are told.
//
//     sound_scene [--match] [--english] [--listen] [--to FILE]
//
// With --match it is a minute of a match instead. It takes no time, unless somebody wants to listen; --to
// writes what would be heard as a WAV file, and tells how far each voice stands above the music.
#include <cstdio>
#include <string_view>
#include <thread>

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/media/Loudspeaker.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerServiceManager.h"
#include "HowToUse.h"
#include "PrintErrors.h"
#include "SoundRecording.h"

namespace Zantor {
namespace {

using namespace engine;

constexpr double FrameTime = 1.0 / 60;

void Print(const char* what, const std::string& name) {
    std::printf("%7.2f  %-9s %s\n", Clock::RealTime(), what, name.c_str());
}

SoundMgr::Action Told(const std::string& text) {
    return [text] { Print("told", text); };
}

struct Step {
    double at;
    const char* what;
    std::function<void()> act;
};

std::vector<Step> Scene(const std::shared_ptr<PlayerData>& frog) {
    SoundMgr& sound = *SoundMgr::Instance();
    GameControlMgr& control = *GameControlMgr::Instance();
    return {
        {0, "the music begins", [&] { sound.PlayMusic(SoundPath::Bgms::Common); }},
        {2, "the frog's turn; a role's line and a system voice wait",
         [&, frog] {
             sound.PlayRoundActionVoice(frog, true, Told("the turn's prompt is over"));
             sound.PlayRoleVoice("haiketu", RoleVoiceEvent::LandBuy, Told("the rabbit's line is over"));
             sound.PlaySystemVoice(SystemVoice::PriceRateUp, Told("the prices are announced"));
         }},
        {4, "the frog uses a card, which cancels the prompt",
         [&, frog] { sound.PlayCardUseVoice(frog, ConfigMgr::Instance()->GetCardItem(1)); }},
        {11, "a prompt waits while the turn moves on, and is dropped",
         [&] {
             sound.PlaySystemVoice(SystemVoice::PassStart, Told("past the start"));
             sound.PlaySystemVoice(SystemVoice::PleaseChooseCard);
             control.ChangeGameState(PlayGameProcedure::PickUpDices);
         }},
        {15, "the tutorial speaks, and asks for softer music",
         [&] {
             sound.SetGuideMusicDucking(&sound, true);
             sound.PlaySound("Assets/Sounds/guide/guide_1_1.mp3", 1, [&] {
                 Print("told", "the tutorial has spoken");
                 sound.SetGuideMusicDucking(&sound, false);
             });
         }},
        {22, "pieces are bound: each voice interrupts the one before",
         [&] {
             control.SetMainProcedure(GameMainProcedure::BindPiece);
             sound.PlaySystemVoice(SystemVoice::AllReady, Told("all are ready"));
         }},
        {22.7, "another piece comes",
         [&] { sound.PlaySystemVoice(SystemVoice::ChargeSamePiece, Told("the piece is taken")); }},
        {23, "a clip that nobody has",
         [&] { sound.PlaySound("Assets/Sounds/systems/none.mp3", 1, Told("there is no such clip")); }},
        {26, "the end", [] {}},
    };
}

// A minute of a match: the frog and the duck take turns, the narrator leads them, and all sorts of things are
// heard.
std::vector<Step> Match(const std::shared_ptr<PlayerData>& frog, const std::shared_ptr<PlayerData>& duck) {
    SoundMgr& sound = *SoundMgr::Instance();
    std::vector<Step> steps = {{0, "the music begins", [&] { sound.PlayMusic(SoundPath::Bgms::Common); }}};
    const char* squares[] = {"taibei", "shouer", "luoma", "niuyue"};
    for (int turn = 0; turn < 4; ++turn) {
        const double start = 2 + 14.5 * turn;
        const auto player = turn % 2 ? duck : frog;
        steps.insert(
            steps.end(),
            {{start, "a turn begins", [&sound, player] { sound.PlayRoundActionVoice(player, true); }},
             {start + 4, "the dice roll", [&sound] { sound.PlayShortSound(ShortSound::DiceRolling); }},
             {start + 5, "and lie", [&sound] { sound.PlayShortSound(ShortSound::DiceStop); }},
             {start + 5.2, "where to go", [&sound, square = squares[turn]] { sound.PlayGotoVoice(square); }},
             {start + 8, "the piece is there", [&sound] { sound.PlayShortSound(ShortSound::PiecePutDown); }},
             {start + 8.5, "the square is bought",
              [&sound, player] {
                  sound.PlayShortSound(ShortSound::BuySuccess);
                  sound.PlayRoleVoice(player, RoleVoiceEvent::LandBuy);
              }},
             {start + 11.5, "prices rise", [&sound] { sound.PlaySystemVoice(SystemVoice::PriceRateUp); }}});
    }
    steps.push_back({60, "the end", [] {}});
    return steps;
}

bool Run(bool match, bool listen, bool english, const char* file) {
    auto time = std::make_shared<SteppedTime>();
    Clock::Use(time);
    PrintErrors();
    Device::Settings().filesFolder = Files::MemoryFolder;
    ConfigMgr::Instance()->Load();
    while (!ConfigMgr::Instance()->IsAllConfigLoaded()) Frame::Run();
    if (english) Localization::SetLanguage(TextLanguage::EN);
    if (listen) Loudspeaker::Open();

    auto save = GameSaveMgr::Instance()->gameSave = std::make_shared<GameSave>();
    auto frog = std::make_shared<PlayerData>();
    frog->Init(0);
    frog->roleId = RoleId::JumpFrog;
    auto duck = std::make_shared<PlayerData>();
    duck->Init(1);
    duck->roleId = RoleId::BombDuck;
    save->playerDatas = {frog, duck};
    PlayerServiceManager::Instance().Initialize(save->playerDatas);

    SoundRecording recording;
    auto next = std::chrono::steady_clock::now();
    for (const Step& step : match ? Match(frog, duck) : Scene(frog)) {
        while (Clock::RealTime() < step.at) {
            time->Advance(FrameTime);
            Frame::Run();
            recording.Listen();
            if (listen) std::this_thread::sleep_until(next += std::chrono::microseconds(16'667));
        }
        std::printf("%7.2f  -- %s\n", Clock::RealTime(), step.what);
        step.act();
    }
    return !file || recording.Save(file);
}

}  // namespace
}  // namespace Zantor

int main(int count, char** arguments) {
    bool match = false, listen = false, english = false;
    const char* file = nullptr;
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        if (name == "--match")
            match = true;
        else if (name == "--listen")
            listen = true;
        else if (name == "--english")
            english = true;
        else if (name == "--to" && i + 1 < count)
            file = arguments[++i];
        else
            return SayHowToUse();
    }
    return Zantor::Run(match, listen, english, file) ? 0 : 1;
}
