// Plays whole matches of bots, as fast as it can, and says how they went: how long they last, who wins, how
// often the lead changes, and which cards and squares decide. Each match follows from its number.
//
//   bot_matches [--matches 100] [--from 0] [--jobs 8] [--players 4] [--people 0] [--random] [--real] [--calm]
//               [--log]
//
// --people makes so many of the players middling ones, who press whatever they feel like in one turn of
// three; with --random one bot plays against a person who always does. --real shows all panels but
// the films, which takes longer, else only those that ask something. With --calm films are shown, too, and
// the bots take the time that people need to follow them. --log prints what the bots write, for a single
// match.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <map>
#include <vector>

#include "bots/BotStrategySettings.h"
#include "bots/BotTurnRunner.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotMgr.h"
#include "HowToUse.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/setup/UISwipeCardTips.h"

using namespace Zantor;

namespace {

struct Options {
    int matches = 100, from = 0, jobs = 8, players = 4, people = 0;
    bool random = false, real = false, calm = false, log = false;

    bool Read(int count, char** arguments) {
        for (int i = 1; i < count; ++i) {
            const std::string name = arguments[i];
            if (name == "--random")
                random = real = true;
            else if (name == "--real")
                real = true;
            else if (name == "--calm")
                real = calm = true;
            else if (name == "--log")
                log = true;
            else if (int* value = name == "--matches"   ? &matches
                                  : name == "--from"    ? &from
                                  : name == "--jobs"    ? &jobs
                                  : name == "--players" ? &players
                                  : name == "--people"  ? &people
                                                        : nullptr;
                     value && ++i < count)
                *value = std::atoi(arguments[i]);
            else
                return false;
        }
        if (random) players = 2;
        return matches > 0 && jobs > 0 && players >= 2 && players <= 4 && people >= 0 && people <= players;
    }
};

// One match, as a worker tells it to the one who counts.
struct Report {
    double minutes = 0;  // of game time
    int number = 0, rounds = 0, winnerRole = 0, winnerSeat = 0;
    int leadChanges = 0, firstOut = 0;  // the last round that all of them began
    std::array<bool, 5> takesPart{};    // by role
    bool hasWinner = false, botWon = false;
    std::array<int, 64> usedByWinner{}, usedByOthers{};  // by card; the last four are ultimates
    std::array<bool, 36> owned{};                        // by the winner, at the end
    std::array<int, 36> lastStops{};                     // of those who lost
};

std::size_t PlaceOf(int card) {
    return static_cast<std::size_t>(card > 1000 ? card - 1001 + 60 : std::clamp(card, 0, 59));
}

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}

class Worker {
public:
    explicit Worker(const Options& options) : options_(options) {
        engine::Clock::Use(time_);
        engine::Log::SetConsole(false);
        engine::Log::AddListener([this](const engine::LogLine& line) { Hear(line.text); });
        engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;
        if (!options.real)
            ThinPanel::StandInWhereNothingIsAsked();
        else if (!options.calm)
            ThinPanel::StandInForFilms();
        ConfigMgr::Instance()->Load();
        while (!ConfigMgr::Instance()->IsAllConfigLoaded()) Step();
        GameSaveMgr::Instance()->LoadGameData();
        GuideUtil::SetGuideEnabled(false);
        BotTurnRunner::Install();
        if (options.calm) return;
        auto& settings = BotStrategySettings::Current();
        for (float* delay :
             {&settings.stateThinkSeconds, &settings.actionIntervalSeconds, &settings.panelReadSeconds,
              &settings.diceRollSeconds, &settings.moveStartDelaySeconds, &settings.moveExpandStepSeconds,
              &settings.moveArrivalHoldSeconds})
            *delay = 0;
    }

    Report Play(int number) {
        Report report{.number = number};
        engine::Random::Seed(number);
        chance_ = engine::RandomGenerator(number);
        uses_.clear();
        GameUIMgr::Instance()->ClosePanel("UISelectGame");
        if (options_.random)
            BeginAgainstPerson(1 + number % 4);
        else if (options_.players < GameControlData::AllBotSeatCount)
            BeginAmongFewer();
        else
            Control().NewAllBotGame();
        while (Control().MainProcedure() != GameMainProcedure::PlayGame) Step();
        const auto seats = Control().PlayerMgr().PlayerDatas();

        for (const auto& player : seats) report.takesPart[static_cast<std::size_t>(player->roleId)] = true;
        auto people = seats;
        while (static_cast<int>(people.size()) > options_.people)
            people.erase(people.begin() + chance_.Range(0, static_cast<int>(people.size())));

        const double began = engine::Clock::Time(), latest = began + 200'000;
        int round = 0;
        std::shared_ptr<PlayerData> inTurn, leader;
        while (Control().MainProcedure() == GameMainProcedure::PlayGame && engine::Clock::Time() < latest) {
            const int now = Control().GameControlData()->curRound;
            const bool isNewRound = std::exchange(round, now) != now;
            if (isNewRound) {
                const auto last = std::exchange(leader, Richest());
                report.leadChanges += last && last != leader;
                if (Control().PlayerMgr().PlayerDatas().size() == seats.size()) report.firstOut = now;
            }
            const auto player = Control().CurPlayerData();
            if ((std::exchange(inTurn, player) != player || isNewRound) && engine::Contains(people, player))
                player->isBot = chance_.Range(0, 3) > 0;
            if (!BotTurnRunner::IsBotTurn()) PressAnything();
            Step();
        }
        report.minutes = (engine::Clock::Time() - began) / 60;
        Count(seats, report);
        Control().ReturnToGameSelection();
        return report;
    }

private:
    void Step() {
        time_->Advance(0.1);
        engine::Frame::Run();
    }

    void BeginAgainstPerson(int role) {
        Control().NewGame();
        GameUIMgr::Instance()->ClosePanel("UIBindDice");
        Control().SetMainProcedure(GameMainProcedure::BindPiece);
        const auto data = Control().GameControlData();
        data->robotCount = 1;
        data->curPlayerIndex = 0;
        Control().PlayerMgr().AddPlayer();
        Control().CurPlayerData()->roleId = role;
        Control().PrepareStartingPlayers();
        Control().PlayerMgr().GiveDefaultCards();
        Control().SwitchBindPieceProcedure(BindPieceProcedure::StartGame);
    }

    // Bots in any roles. The game lets only four of them play alone, so it is told that they are four.
    void BeginAmongFewer() {
        Control().NewGame();
        GameUIMgr::Instance()->ClosePanel("UIBindDice");
        Control().SetMainProcedure(GameMainProcedure::BindPiece);
        const auto data = Control().GameControlData();
        std::vector<int> roles{1, 2, 3, 4};
        for (int seat = 0; seat < options_.players; ++seat) {
            data->curPlayerIndex = seat;
            Control().PlayerMgr().AddPlayer();
            const auto role = roles.begin() + engine::Random::Range(0, static_cast<int>(roles.size()));
            Control().CurPlayerData()->roleId = *role;
            Control().CurPlayerData()->isBot = true;
            roles.erase(role);
        }
        data->robotCount = options_.players;
        Control().PrepareStartingPlayers();
        Control().PlayerMgr().GiveDefaultCards();
        data->robotCount = GameControlData::AllBotSeatCount;
        Control().SwitchBindPieceProcedure(BindPieceProcedure::StartGame);
    }

    // Whose cash and squares are worth most.
    static std::shared_ptr<PlayerData> Richest() {
        return *std::ranges::max_element(Control().PlayerMgr().PlayerDatas(), {}, [](const auto& player) {
            int worth = player->cash;
            for (const int square : player->plots) worth += Control().PlotMgr().GetPlotTotalExpense(square);
            return worth;
        });
    }

    void PressAnything() {
        using enum PlayGameProcedure;
        const auto player = Control().CurPlayerData();
        if (player && UISwipeCardTips::TryConsumeRoleCard(player->roleId)) return;  // he was asked for it
        if (chance_.Range(0, 5) == 0) MessageCenterMgr::Instance()->OnClickButton(1 << chance_.Range(0, 3));
        const auto state = Control().GetCurrentState();
        if ((state == WaitUsePropOrThrowDice || state == InPrison ||
             GameUIMgr::Instance()->IsActive("UIPrison")) &&
            chance_.Range(0, 20) == 0) {
            const int dice1 = engine::Random::Range(1, 7), dice2 = engine::Random::Range(1, 7);
            Control().MainProcedureDiceResult(dice1, dice2);
        } else if (state == WaitMovePiece) {
            Control().ChangeGameState(PickUpPiece);
            Control().CurMovementService()->PutdownPiece();
        }
    }

    // "[机器人][跳跳蛙] 使用打车卡(1)"
    void Hear(const std::string& text) {
        if (!text.starts_with("[机器人]")) return;
        if (options_.log) std::printf("%s\n", text.c_str());
        static const std::string use = "] 使用";
        const std::size_t card = text.rfind('(');
        if (text.find(use) != std::string::npos && card != std::string::npos && Control().CurPlayerData())
            ++uses_[{Control().CurPlayerData()->roleId, std::atoi(text.c_str() + card + 1)}];
    }

    void Count(const std::vector<std::shared_ptr<PlayerData>>& seats, Report& report) {
        const auto& left = Control().PlayerMgr().PlayerDatas();
        report.rounds = Control().GameControlData()->curRound;
        report.hasWinner = left.size() == 1;
        if (!report.hasWinner) return;
        const auto winner = left.front();
        report.winnerRole = winner->roleId;
        report.winnerSeat = 1 + static_cast<int>(std::ranges::find(seats, winner) - seats.begin());
        report.botWon = winner->isBot;
        for (const auto& [use, count] : uses_)
            (use.first == winner->roleId ? report.usedByWinner : report.usedByOthers)[PlaceOf(use.second)] +=
                count;
        for (const int square : winner->plots) report.owned[static_cast<std::size_t>(square)] = true;
        for (const auto& player : seats)
            if (player != winner) ++report.lastStops[static_cast<std::size_t>(player->curPos)];
    }

    const Options& options_;
    std::shared_ptr<engine::SteppedTime> time_ = std::make_shared<engine::SteppedTime>();
    engine::RandomGenerator chance_{0};
    std::map<std::pair<int, int>, int> uses_;  // by role and card
};

// Each worker is a process of its own: the game has one of everything.
std::vector<Report> PlayAll(const Options& options) {
    int ends[2];
    if (pipe(ends) != 0) return {};
    for (int job = 0; job < options.jobs; ++job) {
        if (fork() != 0) continue;
        close(ends[0]);
        Worker worker(options);
        for (int i = job; i < options.matches; i += options.jobs) {
            const Report report = worker.Play(options.from + i);
            if (write(ends[1], &report, sizeof report) != sizeof report) break;
        }
        std::fflush(stdout);
        _exit(0);
    }
    close(ends[1]);
    std::vector<Report> reports;
    for (Report report; read(ends[0], &report, sizeof report) == sizeof report;) reports.push_back(report);
    while (wait(nullptr) > 0) {
    }
    return reports;
}

struct Share {
    int wins = 0, matches = 0;
};

void PrintSpread(const char* title, std::vector<double> values) {
    std::ranges::sort(values);
    const auto at = [&](double part) { return values[static_cast<std::size_t>(part * values.size())]; };
    std::printf(
        "%s: least %.0f, a tenth below %.0f, a quarter %.0f, half %.0f, three quarters %.0f, "
        "nine tenths %.0f, most %.0f\n",
        title, values.front(), at(0.1), at(0.25), at(0.5), at(0.75), at(0.9), values.back());
}

void PrintShares(const char* title, const std::map<std::string, Share>& shares) {
    std::printf("%s\n", title);
    for (const auto& [name, share] : shares)
        std::printf("  %-14s %5d  %4.1f %%\n", name.c_str(), share.wins, 100.0 * share.wins / share.matches);
}

void Print(std::vector<Report> reports, const Options& options) {
    const std::size_t played = reports.size();
    for (const Report& report : reports)
        if (!report.hasWinner) std::printf("match %d has no winner\n", report.number);
    std::erase_if(reports, [](auto& report) { return !report.hasWinner; });
    std::printf("%d matches, %zu played to their end, %zu with a winner\n", options.matches, played,
                reports.size());
    if (reports.empty()) return;
    const std::size_t all = reports.size();

    const auto each = [&](auto number) {
        std::vector<double> values;
        for (const Report& report : reports) values.push_back(std::invoke(number, report));
        return values;
    };
    PrintSpread("rounds", each(&Report::rounds));
    PrintSpread("changes of the lead", each(&Report::leadChanges));
    if (options.calm) PrintSpread("minutes", each(&Report::minutes));
    const auto early = std::ranges::count_if(
        reports, [](const Report& report) { return 3 * report.firstOut < report.rounds; });
    std::printf("somebody is out before a third of the match: %.1f %%\n",
                100.0 * static_cast<double>(early) / static_cast<double>(all));
    if (options.random)
        std::printf("the bot won %.1f %%\n",
                    100.0 * static_cast<double>(std::ranges::count(reports, true, &Report::botWon)) /
                        static_cast<double>(all));

    std::map<std::string, Share> roles, seats;
    for (const Report& report : reports) {
        for (int role = 1; role <= 4; ++role) {
            if (!report.takesPart[static_cast<std::size_t>(role)]) continue;
            Share& share = roles[ConfigMgr::Instance()->GetRoleItem(role)->name2];
            ++share.matches;
            share.wins += report.winnerRole == role;
        }
        for (int seat = 1; seat <= options.players; ++seat) {
            Share& share = seats["seat " + std::to_string(seat)];
            ++share.matches;
            share.wins += report.winnerSeat == seat;
        }
    }
    PrintShares("wins by role, of the matches it takes part in", roles);
    PrintShares("wins by seat", seats);

    struct Line {
        std::string name;
        double winner, others;
    };
    std::vector<Line> cards;
    const double losers = options.players - 1;
    for (const auto& card : ConfigMgr::Instance()->mCardList->Cards) {
        Line line{card.name2, 0, 0};
        for (const Report& report : reports) {
            line.winner += report.usedByWinner[PlaceOf(card.id)];
            line.others += report.usedByOthers[PlaceOf(card.id)] / losers;
        }
        if (line.winner + line.others > 0) cards.push_back(line);
    }
    std::ranges::sort(cards, std::greater(), &Line::winner);
    std::printf("uses in a match: by the winner, by each of the others\n");
    for (const Line& line : cards)
        std::printf("  %-24s %6.2f %6.2f\n", line.name.c_str(), line.winner / static_cast<double>(all),
                    line.others / static_cast<double>(all));

    std::printf("squares: the winner has it at the end, somebody goes broke there\n");
    for (std::size_t square = 0; square < 36; ++square) {
        double owned = 0, stops = 0;
        for (const Report& report : reports) owned += report.owned[square], stops += report.lastStops[square];
        std::printf("  %2zu %-14s %5.1f %% %6.2f\n", square,
                    ConfigMgr::Instance()->GetPlotItem(static_cast<int>(square))->name2.c_str(),
                    100 * owned / static_cast<double>(all), stops / static_cast<double>(all));
    }
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    if (!options.Read(count, arguments)) return SayHowToUse();
    const auto reports = PlayAll(options);
    const bool whole = static_cast<int>(reports.size()) == options.matches &&
                       std::ranges::all_of(reports, &Report::hasWinner);
    if (options.log) return whole ? 0 : 1;
    engine::Log::SetConsole(false);
    ConfigMgr::Instance()->Load();
    while (!ConfigMgr::Instance()->IsAllConfigLoaded()) engine::Frame::Run();
    Print(reports, options);
    return whole ? 0 : 1;
}
