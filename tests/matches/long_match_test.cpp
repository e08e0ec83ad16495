// Whole matches with everything real: panels, cards, events, lights and the simulated board.
//
// Each follows from its seed. MATCHES=250-499 plays these, in place of the few that every run plays.
#include <malloc.h>

#include <cstdio>
#include <cstdlib>

#include "board_link/TableTest.h"
#include "bots/BotStrategySettings.h"
#include "bots/BotTurnRunner.h"
#include "devices/SpecialDiceMgr.h"
#include "dice_view/views/MainUIDice3DView.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/EnumName.h"
#include "engine/media/AudioClip.h"
#include "engine/ui/Text.h"
#include "flow/Books.h"
#include "game/model/TreasureCardService.h"
#include "led/LightsProbe.h"
#include "matches/People.h"
#include "matches/Remains.h"
#include "support/Rounds.h"
#include "support/ShortFilm.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/widgets/RoleInfoItem.h"

namespace Zantor {
namespace {

constexpr std::size_t Noise = 4 << 20;  // of pictures, letters and the allocator

// A table, an app, and people to play at it.
class Match : public TableTest {
public:
    static constexpr double Frame = 0.05;
    static constexpr double LongestTurn = 600, LongestCalm = 10;  // seconds

    Match() {
        ThinPanel::StandInForAll(false);
        BotTurnRunner::Install();
        // Real films take longer than all the rest of a match.
        const auto film = ShortFilm(4, 1);
        for (const std::string& address : engine::Catalogue::Addresses())
            if (engine::Catalogue::Find(address)->kind == engine::AssetKind::Video)
                engine::Catalogue::Add(address, film);
        AllowLog("本次投骰数据无效");  // one die was thrown alone
        AllowLog("本轮投骰结果无效");  // one fell silent
        AllowLog("[Dice][Diagnostics]");
        AllowLog("BLE connection wrapper is null");  // the phone's Bluetooth is off
        Connect();
    }

    void TestBody() override {}

    // To its end, or until something is wrong.
    void Play(int seed) {
        static constexpr std::pair<int, int> Makes[] = {{2, 0}, {3, 0}, {4, 0}, {1, 1},
                                                        {1, 3}, {2, 2}, {0, 4}};
        const auto [humans, bots] = Makes[seed % std::size(Makes)];
        engine::Random::Seed(seed);
        people = std::make_unique<People>(table, seed);
        ForgetTurns();
        people->seats = humans;
        people->wantBots = bots > 0;
        people->hasSmartDice = seed % 4 == 3;
        if (people->hasSmartDice) {
            SpecialDiceMgr::SetEnabled(true);
            StepUntil(20, [] { return SpecialDiceMgr::IsReady(); });
        }
        const double began = turnBegan = engine::Clock::Time();
        if (seed % 3 == 0 && humans > 0)
            control.ReturnToGameSelection();  // they set the game up themselves
        else
            BeginAtOnce(humans, bots);

        int turns = 0;
        for (int turn = -1; control.MainProcedure() != GameMainProcedure::GameEnded;) {
            const int now = Data().curRound * 10 + Data().curPlayerIndex;
            if (control.MainProcedure() == GameMainProcedure::PlayGame && std::exchange(turn, now) != now) {
                ++turns;
                BeginTurn();
            }
            people->OnFrame();
            Step(Frame);
            WatchForCalm();
            WatchDice();
            ExpectTurnsInOrder();
            if (engine::Clock::Time() - turnBegan < LongestTurn) continue;
            TellStory();
            FAIL() << "round " << Data().curRound << " hangs in " << engine::EnumName(Now()) << " behind "
                   << OpenPanels();
        }
        const auto minutes = (engine::Clock::Time() - began) / 60;
        std::printf("%d: %d people, %d of %d left, %d rounds, %d turns, %.0f minutes, %zu KiB\n", seed,
                    humans, control.PlayerMgr().PlayerCount(), Data().startPlayerCount, Data().curRound,
                    turns, minutes, mallinfo2().uordblks / 1024);
        std::fflush(stdout);
        StepFor(3, Frame);
    }

    // The app goes on.
    void Leave() {
        control.ReturnToGameSelection();
        SpecialDiceMgr::SetEnabled(false);
        StepFor(40, Frame);  // closed panels have been destroyed
        CheckAndForgetLog();
    }

private:
    void BeginAtOnce(int humans, int bots) {
        GameUIMgr::Instance()->ClosePanel("UISelectGame");
        QuickStart(humans, bots,
                   {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
        for (int seat = 0; seat < humans; ++seat) Do("stand " + Piece(seat) + " 0");
    }

    void BeginTurn() {
        turnBegan = engine::Clock::Time();
        ExpectBooksBalance();
        // In some turns everybody waits until nothing moves any more.
        isCalmWanted = engine::Random::Range(0, 3) == 0;
        calmSince = 0;
        BotStrategySettings::Current().stateThinkSeconds = isCalmWanted ? LongestCalm + 1 : botThinks;
    }

    void ForgetTurns() {
        seats.clear();
        linesRead = Logged().size();
        hasPlayed = false;
    }

    // Nobody is passed over, and nobody's turn ends before it was played, as it would by an answer given
    // twice.
    void ExpectTurnsInOrder() {
        const auto seated = [this](int role) { return control.PlayerMgr().GetPlayerDataByRoleId(role); };
        if (control.MainProcedure() != GameMainProcedure::PlayGame) return ForgetTurns();  // they begin anew
        if (seats.empty()) {
            for (auto& player : control.PlayerMgr().PlayerDatas()) seats.push_back(player->roleId);
            inTurn = static_cast<std::size_t>(Data().curPlayerIndex);
        }
        for (const auto& log = Logged(); linesRead < log.size(); ++linesRead) {
            const std::string& line = log[linesRead].text;
            if (line.starts_with("主界面") && !BotTurnRunner::IsBotTurn() && people->DiceTellAll())
                ExpectFacesOnTable(line);
            for (const char* step : {"-> WaitMovePieceState", "-> RestRoundState", "-> DiceOutPrisonState"})
                hasPlayed |= line.ends_with(step);
            if (!line.starts_with("切换玩家")) continue;
            hasPlayed |= !seated(seats[inTurn]);
            do inTurn = (inTurn + 1) % seats.size();
            while (!seated(seats[inTurn]));
            const bool isNext = line.ends_with(seated(seats[inTurn])->LogName());
            if (std::exchange(hasPlayed, false) && isNext) continue;
            ADD_FAILURE() << "out of turn: " << line;
            TellStory();
        }
    }

    // What counts is what lies there.
    void ExpectFacesOnTable(const std::string& line) {
        const auto dice = table.View().dice;
        const std::string first = std::to_string(dice[0].face), second = std::to_string(dice[1].face);
        if (line.ends_with(first + ", " + second) || line.ends_with(second + ", " + first)) return;
        ADD_FAILURE() << line << ", and on the table are " << first << " and " << second;
        TellStory();
    }

    void WatchForCalm() {
        if (!isCalmWanted || Now() != State::WaitUsePropOrThrowDice ||
            OpenPanels() != "UIMainUI UISetting ") {
            calmSince = 0;
            return;
        }
        const double now = engine::Clock::Time();
        if (calmSince == 0) {
            calmSince = now;
            people->HoldStill(LongestCalm + 0.5);
        }
        const std::string remains = Remains();
        if (!remains.empty() && now < calmSince + LongestCalm) return;
        isCalmWanted = false;
        people->GoOn();
        EXPECT_TRUE(remains.empty()) << remains << "in round " << Data().curRound << ", " << now - turnBegan
                                     << " s into the turn of " << CurrentPiece() << ", at " << now;
        if (!remains.empty() && std::getenv("STORY")) TellStory();
    }

    // Dice that have long lain still roll neither on the screen nor in the ears, and don't shine.
    void WatchDice() {
        const double now = engine::Clock::Time();
        const bool isAsked = Now() == State::WaitUsePropOrThrowDice || Now() == State::PickUpDices ||
                             Now() == State::DiceStopping;
        if (!isAsked || BotTurnRunner::IsBotTurn()) {
            diceLieSince = now;
            return;
        }
        const auto dice = table.View().dice;
        const bool move = std::ranges::any_of(
            dice, [](auto& die) { return die.rolling || die.place == simulator::Place::Hand; });
        if (move || OpenPanels() != "UIMainUI UISetting ") diceLieSince = now;
        if (now - diceLieSince < LongestCalm) return;
        diceLieSince = now;
        const auto* screen = GameUIMgr::Instance()->GetPanel("UIMainUI")->Object().Get<MainUIDice3DView>();
        const bool roll = screen->PictureOf(0) || screen->PictureOf(1);
        const bool sound = WhatGoesOn().contains("sound Assets/Sounds/short/diceRolling.mp3");
        const bool shine = std::ranges::any_of(dice, [](auto& die) { return die.light != simulator::Rgb{}; });
        if (!roll && !sound && !shine) return;
        ADD_FAILURE() << "the dice still" << (roll ? " roll" : "") << (sound ? " sound" : "")
                      << (shine ? " shine" : "") << " in " << engine::EnumName(Now()) << " at " << now;
        TellStory();
    }

    // What is left over of the turn before.
    std::string Remains() {
        std::string remains = LightsProbe::DifferenceFromRest(table.View(), MovingLights());
        for (const int slot : LightsProbe::LostSlots())
            remains += engine::Format("nobody holds slot {0}\n", slot);
        auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
        for (auto& player : control.PlayerMgr().PlayerDatas()) {
            const auto* card = screen->GetRoleItem(player);
            if (!card) {
                remains += engine::Format("role {0} has no card\n", player->roleId);
                continue;
            }
            const char* text = player == control.CurPlayerData() ? "bigCash" : "smallCash";
            const std::string shown = card->Object().FindBelow(text)->Get<engine::Text>()->GetText();
            if (shown != std::to_string(player->cash))
                remains += engine::Format("role {0} has {1}, and {2} is shown\n", player->roleId,
                                          player->cash, shown);
        }
        return remains;
    }
    // Of bots, treasures and sealed properties, which never rest, and of those who were reversed: they keep
    // its colour.
    std::vector<int> MovingLights() const {
        std::vector<int> lights;
        for (auto& player : control.PlayerMgr().PlayerDatas())
            if (player->chaFengRound > 0)
                for (const int led : LedSequenceRunner::GetAllPropertyLeds(*player)) lights.push_back(led);
        for (int square = 0; square < ConfigMgr::PlotCount; ++square) {
            bool isTheirs = TreasureCardService::GetHintOffset(control.CurPlayerData(), square) >= 0;
            for (auto& player : control.PlayerMgr().PlayerDatas())
                isTheirs |= player->curPos == square && (player->isBot || player->FanZhuanRound > 0);
            if (isTheirs) lights.push_back(LedAddressing::PathLed(square));
        }
        return lights;
    }

    // What led to a failure.
    void TellStory() const {
        std::vector<std::string> story;
        for (auto& line : Logged())
            if (!line.text.starts_with("[PieceMotion]") && !line.text.starts_with("[BLE]"))
                story.push_back(line.text.substr(0, 200));
        for (std::size_t i = story.size() - std::min<std::size_t>(story.size(), 60); i < story.size(); ++i)
            std::cout << story[i] << "\n";
        for (auto& player : control.PlayerMgr().PlayerDatas())
            std::cout << "role " << player->roleId << " has " << player->cash << " on " << player->curPos
                      << "\n";
        for (auto& deed : people->Deeds()) std::cout << deed << "\n";
    }
    static std::string OpenPanels() {
        std::string names;
        for (auto* panel : GameUIMgr::Instance()->GetAllActivePanel()) names += panel->Object().Name() + " ";
        return names;
    }

    std::unique_ptr<People> people;
    const float botThinks = BotStrategySettings::Current().stateThinkSeconds;
    std::vector<int> seats;  // role ids, also of those who are out
    std::size_t inTurn = 0, linesRead = 0;
    bool hasPlayed = false;
    double turnBegan = 0, calmSince = 0, diceLieSince = 0;
    bool isCalmWanted = false;
};

// The first and the last one, from "250-499" in the environment.
std::pair<int, int> Seeds(int count) {
    std::pair<int, int> seeds(0, count - 1);
    if (const char* range = std::getenv("MATCHES")) std::sscanf(range, "%d-%d", &seeds.first, &seeds.second);
    return seeds;
}

// Each in an app of its own, so that any one can be played again.
TEST(LongMatches, ComeToTheirEnd) {
    const auto [first, last] = Seeds(Rounds(8));
    for (int seed = first; seed <= last; ++seed) {
        SCOPED_TRACE(engine::Format("match {0}", seed));
        Match().Play(seed);
    }
}

// Nothing is drawn here. So a figure still has the pixels that would have gone to the graphics card, unless
// somebody else has read the same picture since and let go of it.
void ForgetPixelsOfFigures() {
    for (const auto* figure : engine::Scene::App().FindComponents<engine::SkeletonGraphic>(true))
        if (figure->Data()) figure->Data()->GetTexture()->LetGo();
}

// One match after the other in the same app. What goes on at the menu, and the memory that is in use there,
// are after the last one what they were after the second. Sounds are kept once they were heard: all are
// loaded before.
TEST(LongEvening, LeavesNothingBehind) {
    if (Rounds(10) < 10) GTEST_SKIP() << "it takes several matches, and is for the release build";
    const auto [first, last] = Seeds(4);
    Match match;
    SpecialDiceMgr::SetEnabled(true);  // who looks for smart dice stays, once there were any
    SpecialDiceMgr::SetEnabled(false);
    std::vector<engine::AssetHandle<engine::AudioClip>> sounds;
    for (const std::string& address : engine::Catalogue::Addresses())
        if (engine::Catalogue::Find(address)->kind == engine::AssetKind::Sound)
            sounds.push_back(engine::Catalogue::Load<engine::AudioClip>(address));
    std::map<std::string, int> before;
    std::size_t memory = 0;
    for (int seed = first; seed <= last && !testing::Test::HasFatalFailure(); ++seed) {
        SCOPED_TRACE(engine::Format("match {0}", seed));
        match.Play(seed);
        match.Leave();
        // Questions to the board come and go.
        if (seed > first) match.StepUntil(10, [&] { return WhatGoesOn() == before; });
        auto now = WhatGoesOn();
        if (seed > first) EXPECT_EQ(now, before);
        before = std::move(now);
        engine::Catalogue::UnloadUnused();  // what is kept for next time
        ForgetPixelsOfFigures();
        const std::size_t used = mallinfo2().uordblks;
        std::printf("   %zu KiB at the menu\n", used / 1024);
        if (seed == first + 1) memory = used;
        if (seed > first + 1) EXPECT_LT(used, memory + Noise);
    }
}

}  // namespace
}  // namespace Zantor
