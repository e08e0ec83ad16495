// Plays a short scene of a turn and prints what is heard when: how loud the music is, which voices begin and
// end, and what those who wait for them are told.
//
//     sound_scene [--listen] [--english]
//
// It takes no time, unless somebody wants to listen.
#include <cstdio>
#include <cstring>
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

namespace Zantor {
namespace {

using namespace engine;

constexpr double FrameTime = 1.0 / 60;

void Print(const char* what, const std::string& name) {
    std::printf("%6.2f  %-9s %s\n", Clock::RealTime(), what, name.c_str());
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

// Prints what has changed since the last frame.
class Listener {
public:
    void Listen() {
        const float level = SoundMgr::Instance()->Object().Get<AudioSource>()->Volume();
        if (level != level_) Print("music", std::to_string(level_ = level).substr(0, 4));
        auto& played = Loudspeaker::Played();
        ended_.resize(played.size());
        for (std::size_t i = 0; i < played.size(); ++i) {
            if (i >= begun_) Print("begins", played[i].address);
            if (played[i].end < 0 || ended_[i]) continue;
            ended_[i] = true;
            Print(played[i].cut ? "is cut" : "ends", played[i].address);
        }
        begun_ = played.size();
    }

private:
    float level_ = -1;
    std::size_t begun_ = 0;
    std::vector<bool> ended_;
};

void Run(bool listen, bool english) {
    auto time = std::make_shared<SteppedTime>();
    Clock::Use(time);
    Log::SetConsole(false);
    Device::Settings().filesFolder = Files::MemoryFolder;
    ConfigMgr::Instance()->Load();
    while (!ConfigMgr::Instance()->IsAllConfigLoaded()) Frame::Run();
    if (english) Localization::SetLanguage(TextLanguage::EN);
    if (listen) Loudspeaker::Open();

    auto save = GameSaveMgr::Instance()->gameSave = std::make_shared<GameSave>();
    auto frog = std::make_shared<PlayerData>();
    frog->Init(0);
    frog->roleId = RoleId::JumpFrog;
    save->playerDatas = {frog};
    PlayerServiceManager::Instance().Initialize(save->playerDatas);

    Listener listener;
    auto next = std::chrono::steady_clock::now();
    for (const Step& step : Scene(frog)) {
        while (Clock::RealTime() < step.at) {
            time->Advance(FrameTime);
            Frame::Run();
            listener.Listen();
            if (listen) std::this_thread::sleep_until(next += std::chrono::microseconds(16'667));
        }
        std::printf("%6.2f  -- %s\n", Clock::RealTime(), step.what);
        step.act();
    }
}

}  // namespace
}  // namespace Zantor

int main(int count, char** arguments) {
    bool listen = false, english = false;
    for (int i = 1; i < count; ++i) {
        listen |= std::strcmp(arguments[i], "--listen") == 0;
        english |= std::strcmp(arguments[i], "--english") == 0;
    }
    Zantor::Run(listen, english);
}
