// Plays a short scene of a turn and prints what is heard when: how loud the music is, which voices begin and
// end, and what those who wait for them are told.
//
//     sound_scene [--match] [--english] [--listen] [--to FILE]
//
// With --match it is a minute of a match instead. It takes no time, unless somebody wants to listen; --to
// writes what would be heard as a WAV file, and tells how far each voice stands above the music.
#include <sndfile.h>

#include <cmath>
#include <cstdio>
#include <cstring>
#include <thread>

#include "engine/assets/Catalogue.h"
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

// Mixes what was played as the loudspeaker would.
class Recording {
public:
    void Listen() {
        const auto frames = static_cast<std::size_t>(Clock::RealTime() * Rate);
        const float level = SoundMgr::Instance()->Object().Get<AudioSource>()->Volume();
        musicLevels_.resize(std::max(musicLevels_.size(), frames), level);
    }

    void Save(const char* file) {
        const std::size_t length = musicLevels_.size();
        std::vector<float> music(length), all(length);
        for (const PlayedSound& sound : Loudspeaker::Played())
            if (IsMusic(sound)) Mix(sound, music);
        all = music;
        for (const PlayedSound& sound : Loudspeaker::Played()) {
            if (IsMusic(sound)) continue;
            std::vector<float> alone(length);
            const auto [from, to] = Mix(sound, alone);
            for (std::size_t i = from; i < to; ++i) all[i] += alone[i];
            if (!sound.address.starts_with("Assets/Sounds/short/"))
                std::printf("%6.2f  %3.0f dB above the music  %s\n", sound.start,
                            LevelOf(alone, from, to) - LevelOf(music, from, to), sound.address.c_str());
        }
        float peak = 0;
        for (float value : all) peak = std::max(peak, std::abs(value));
        std::printf("The highest peak is %.1f dB below what clips\n", -20 * std::log10(peak));

        SF_INFO info{.samplerate = Rate, .channels = 1, .format = SF_FORMAT_WAV | SF_FORMAT_FLOAT};
        SNDFILE* out = sf_open(file, SFM_WRITE, &info);
        if (!out || sf_write_float(out, all.data(), static_cast<sf_count_t>(length)) !=
                        static_cast<sf_count_t>(length))
            std::printf("%s can't be written\n", file);
        sf_close(out);
    }

private:
    static constexpr int Rate = 44100;

    static bool IsMusic(const PlayedSound& sound) { return sound.address.starts_with("Assets/Sounds/bgms/"); }

    static double LevelOf(const std::vector<float>& values, std::size_t from, std::size_t to) {
        double energy = 1e-12;
        for (std::size_t i = from; i < to; ++i) energy += static_cast<double>(values[i]) * values[i];
        return 10 * std::log10(energy / static_cast<double>(std::max<std::size_t>(1, to - from)));
    }

    // Gives where it lies. A sound that goes on after its end is a loop.
    std::pair<std::size_t, std::size_t> Mix(const PlayedSound& sound, std::vector<float>& out) const {
        SF_INFO info{};
        SNDFILE* in = sf_open(Catalogue::Find(sound.address)->file.c_str(), SFM_READ, &info);
        if (!in) return {};
        std::vector<float> values(static_cast<std::size_t>(info.frames * info.channels));
        sf_readf_float(in, values.data(), info.frames);
        sf_close(in);
        const auto from = std::min(out.size(), static_cast<std::size_t>(sound.start * Rate));
        const auto to =
            sound.end < 0 ? out.size() : std::min(out.size(), static_cast<std::size_t>(sound.end * Rate));
        for (std::size_t i = from; i < to; ++i) {
            const double place = static_cast<double>(i - from) * info.samplerate / Rate;
            const auto frame = static_cast<std::size_t>(place);
            const auto share = static_cast<float>(place - static_cast<double>(frame));
            const auto value = [&](std::size_t at) { return values[at * info.channels % values.size()]; };
            out[i] += (value(frame) * (1 - share) + value(frame + 1) * share) *
                      (IsMusic(sound) ? musicLevels_[i] : sound.volume);
        }
        return {from, to};
    }

    std::vector<float> musicLevels_;  // for each sample
};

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

void Run(bool match, bool listen, bool english, const char* file) {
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
    auto duck = std::make_shared<PlayerData>();
    duck->Init(1);
    duck->roleId = RoleId::BombDuck;
    save->playerDatas = {frog, duck};
    PlayerServiceManager::Instance().Initialize(save->playerDatas);

    Listener listener;
    Recording recording;
    auto next = std::chrono::steady_clock::now();
    for (const Step& step : match ? Match(frog, duck) : Scene(frog)) {
        while (Clock::RealTime() < step.at) {
            time->Advance(FrameTime);
            Frame::Run();
            listener.Listen();
            recording.Listen();
            if (listen) std::this_thread::sleep_until(next += std::chrono::microseconds(16'667));
        }
        std::printf("%6.2f  -- %s\n", Clock::RealTime(), step.what);
        step.act();
    }
    if (file) recording.Save(file);
}

}  // namespace
}  // namespace Zantor

int main(int count, char** arguments) {
    bool match = false, listen = false, english = false;
    const char* file = nullptr;
    for (int i = 1; i < count; ++i) {
        match |= std::strcmp(arguments[i], "--match") == 0;
        listen |= std::strcmp(arguments[i], "--listen") == 0;
        english |= std::strcmp(arguments[i], "--english") == 0;
        if (std::strcmp(arguments[i], "--to") == 0 && i + 1 < count) file = arguments[++i];
    }
    Zantor::Run(match, listen, english, file);
}
