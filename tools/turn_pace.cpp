// Plays matches at the simulated table with all panels as people see them, and says how long turns take: the
// median of each kind of turn, for people and for bots. A turn lasts until the next one begins.
//
//   turn_pace [--matches 16] [--from 0] [--jobs 4] [--people 2] [--bots 2] [--language EN] [--show KIND]
//
// People here answer as soon as they can, so that what is left is what the game makes them wait for. --show
// prints one turn of that kind, the one of median length, as a timeline: states, panels and sounds.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>

#include "engine/core/EnumName.h"
#include "engine/media/Loudspeaker.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "HowToUse.h"
#include "TableShot.h"

using namespace Zantor;

namespace {

struct Options {
    int matches = 16, from = 0, jobs = 4, people = 2, bots = 2;
    std::string language = "EN", show;

    bool Read(int count, char** arguments) {
        for (int i = 1; i + 1 < count; i += 2) {
            const std::string name = arguments[i];
            if (name == "--language")
                language = arguments[i + 1];
            else if (name == "--show")
                show = arguments[i + 1];
            else if (int* value = name == "--matches"  ? &matches
                                  : name == "--from"   ? &from
                                  : name == "--jobs"   ? &jobs
                                  : name == "--people" ? &people
                                  : name == "--bots"   ? &bots
                                                       : nullptr)
                *value = std::atoi(arguments[i + 1]);
            else
                return false;
        }
        return count % 2 == 1 && matches > 0 && jobs > 0 && people + bots > 1 && people + bots <= 4;
    }
};

struct Turn {
    std::string kind, player;
    double seconds = 0;
    std::string timeline;  // a line for each change
};

class Match {
public:
    Match(const Options& options, int number, std::ostream& out)
        : shot_(options.people, options.bots, options.language, false), chance_(number), out_(out) {
        engine::Random::Seed(static_cast<std::uint64_t>(number));
    }

    void Play() {
        constexpr double Longest = 3600;
        const double began = engine::Clock::Time();
        while (Control().MainProcedure() == GameMainProcedure::PlayGame &&
               engine::Clock::Time() < began + Longest) {
            shot_.Step();
            Watch();
            if (!BotTurnRunner::IsBotTurn()) Answer();
        }
    }

private:
    using State = PlayGameProcedure;
    static GameControlMgr& Control() { return *GameControlMgr::Instance(); }

    // Without those that are always there.
    static std::vector<std::string> Panels() {
        std::vector<std::string> names;
        for (const UIPanelBase* panel : GameUIMgr::Instance()->GetAllActivePanel())
            if (const std::string& name = panel->Object().Name(); name != "UIMainUI" && name != "UISetting")
                names.push_back(name);
        return names;
    }

    static int Houses() {
        int all = 0;
        for (int square = 0; square < 36; ++square)
            if (const auto plot = Control().PlotMgr().GetPlotData(square))
                all += (plot->owner > 0 ? 1 : 0) + plot->level;
        return all;
    }

    void Watch() {
        const State state = Control().GetCurrentState();
        const int turn =
            Control().GameControlData()->curRound * 10 + Control().GameControlData()->curPlayerIndex;
        if (turn != turn_) {
            if (turn_ >= 0) EndTurn();
            turn_ = turn;
            began_ = engine::Clock::Time();
            houses_ = Houses();
            seen_.clear();
            now_ = {};
            lastState_ = State::None;
            lastPanels_.clear();
            now_.player = Control().CurPlayerData()->isBot ? "bot" : "person";
            hasTriedCard_ = chance_.Range(0, 3) > 0;
        }
        if (turn_ < 0) return;
        if (std::exchange(lastState_, state) != state) {
            Note("state " + std::string(engine::EnumName(state)));
            seen_.insert(std::string(engine::EnumName(state)));
        }
        auto panels = Panels();
        for (auto& name : panels)
            if (std::ranges::find(lastPanels_, name) == lastPanels_.end()) {
                Note("opens " + name);
                seen_.insert(name);
            }
        for (auto& name : lastPanels_)
            if (std::ranges::find(panels, name) == panels.end()) Note("closes " + name);
        lastPanels_ = std::move(panels);
        const auto& played = engine::Loudspeaker::Played();
        for (auto sound = played.rbegin(); sound != played.rend() && sound->start > heardUntil_; ++sound)
            Note("  sound " + sound->address.substr(sound->address.rfind("Sounds/") + 7));
        heardUntil_ = engine::Clock::RealTime();
        for (auto& sound : played)
            if (sound.end > heardEndsUntil_ && IsVoice(sound.address))
                Note((sound.cut ? "  cut " : "  end ") +
                     sound.address.substr(sound.address.rfind("Sounds/") + 7));
        heardEndsUntil_ = engine::Clock::RealTime();
    }

    static bool IsVoice(const std::string& address) {
        return std::ranges::any_of(std::array{"systems/", "roles/", "plots/"},
                                   [&](const char* part) { return address.find(part) != std::string::npos; });
    }

    void Note(const std::string& what) {
        now_.timeline += engine::Format("{0:F2} {1}\x1f", engine::Clock::Time() - began_, what);
    }

    void EndTurn() {
        now_.seconds = engine::Clock::Time() - began_;
        now_.kind = Kind();
        out_ << now_.kind << '\t' << now_.player << '\t' << now_.seconds << '\t' << now_.timeline << '\n';
    }

    std::string Kind() const {
        static const std::pair<const char*, const char*> signs[] = {
            {"UIPrison", "prison"},       {"UILuckyWheel", "wheel"}, {"UIEventGenerate", "event"},
            {"UISpecialExpense", "tour"}, {"UIPassExpense", "rent"}, {"UICardShop", "shop"},
            {"RestRound", "rest"}};
        std::string kind;
        for (const auto& [sign, name] : signs)
            if (kind.empty() && seen_.contains(sign)) kind = name;
        const bool isOffered = seen_.contains("UIBuyPlot") || seen_.contains("UIBuySpecialPlot") ||
                               seen_.contains("UIUpSpecailPlot");
        if (kind.empty()) kind = !isOffered ? "other" : Houses() > houses_ ? "buy" : "pass";
        if (seen_.contains("UIPassStart")) kind = "start+" + kind;
        return seen_.contains("UseCardDone") ? "card+" + kind : kind;
    }

    // --- A person who needs no time to think.

    void Do(const std::string& command, double pause) {
        shot_.table.Do(command);
        nextAt_ = engine::Clock::Time() + pause;
    }

    void Answer() {
        if (engine::Clock::Time() < nextAt_) return;
        const auto player = Control().CurPlayerData();
        if (!player) return;
        static constexpr const char* pieces[] = {"frog", "duck", "octopus", "rabbit"};
        const std::string piece = pieces[player->roleId - 1];
        const State state = Control().GetCurrentState();
        const auto panels = Panels();
        if (std::ranges::find(panels, "UIPrison") != panels.end()) return Do("throw", 4);
        if (std::ranges::find(panels, "UISwipeCardTips") != panels.end()) return Do("swipe " + piece, 1);
        if (panels == std::vector<std::string>{"UIEnterRoundTips"}) return;
        if (!panels.empty()) return Do("button " + std::to_string(chance_.Range(1, 4)), 0.4);
        if (state == State::WaitMovePiece)
            return Do(engine::Format("move {0} {1}", piece, player->nextPos), 1);
        if (state != State::WaitUsePropOrThrowDice && state != State::InPrison) return;
        if (!std::exchange(hasTriedCard_, true)) return Do("button 2", 1);
        Do("throw", 4);
    }

    TableShot shot_;
    engine::RandomGenerator chance_;
    std::ostream& out_;
    Turn now_;
    int turn_ = -1, houses_ = 0;
    double began_ = 0, nextAt_ = 0, heardUntil_ = 0, heardEndsUntil_ = 0;
    bool hasTriedCard_ = false;
    State lastState_ = State::None;
    std::vector<std::string> lastPanels_;
    std::set<std::string> seen_;
};

// Each match is a process of its own: the game has one of everything.
std::vector<Turn> PlayAll(const Options& options) {
    const std::string folder =
        std::filesystem::temp_directory_path() / ("turn_pace" + std::to_string(getpid()));
    int running = 0;
    for (int i = 0; i < options.matches; ++i) {
        if (running == options.jobs) wait(nullptr), --running;
        ++running;
        if (fork() != 0) continue;
        std::ofstream out(folder + "." + std::to_string(i));
        Match(options, options.from + i, out).Play();
        out.close();
        _exit(0);
    }
    while (wait(nullptr) > 0) {
    }
    std::vector<Turn> turns;
    for (int i = 0; i < options.matches; ++i) {
        const std::string file = folder + "." + std::to_string(i);
        std::ifstream in(file);
        Turn turn;
        for (std::string seconds; std::getline(in, turn.kind, '\t') && std::getline(in, turn.player, '\t') &&
                                  std::getline(in, seconds, '\t') && std::getline(in, turn.timeline);) {
            turn.seconds = std::stod(seconds);
            turns.push_back(turn);
        }
        std::filesystem::remove(file);
    }
    return turns;
}

void Print(const std::vector<Turn>& turns, const Options& options) {
    std::map<std::string, std::map<std::string, std::vector<const Turn*>>> kinds;
    for (const Turn& turn : turns) kinds[turn.kind][turn.player].push_back(&turn);
    std::printf("%zu turns; median seconds (a tenth below, nine tenths below; how many)\n", turns.size());
    for (auto& [kind, players] : kinds) {
        std::size_t count = 0;
        for (auto& [player, all] : players) count += all.size();
        if (count < 10 && kind != options.show) continue;
        std::printf("%-18s", kind.c_str());
        for (auto& [player, all] : players) {
            std::ranges::sort(all, {}, &Turn::seconds);
            std::printf("  %s %5.1f (%.1f, %.1f; %zu)", player.c_str(), all[all.size() / 2]->seconds,
                        all[all.size() / 10]->seconds, all[all.size() * 9 / 10]->seconds, all.size());
        }
        std::printf("\n");
    }
    for (auto& [player, all] : kinds[options.show]) {
        std::string timeline = all[all.size() / 2]->timeline;
        std::ranges::replace(timeline, '\x1f', '\n');
        std::printf("\n%s, %s\n%s%.2f next turn\n", options.show.c_str(), player.c_str(), timeline.c_str(),
                    all[all.size() / 2]->seconds);
    }
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    if (!options.Read(count, arguments)) return SayHowToUse();
    Print(PlayAll(options), options);
    return 0;
}
