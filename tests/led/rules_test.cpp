// The rules by which the board is shared, told a second time in the plainest way, and both played at random
// against each other.
#include <random>

#include "foundation/CoroutineCaller.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/LedTest.h"
#include "led/LightsProbe.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

using Owners = LedBoardOwners;
using Requests =
    std::vector<std::pair<std::vector<std::uint32_t>, bool>>;  // the words, and whether they show

class RulesTest : public LedTest {
protected:
    int Below(int end) { return std::uniform_int_distribution(0, end - 1)(random); }
    bool Rarely() { return Below(6) == 0; }

    void ChangeOwners() {
        Owners::WheelFill.Active = Rarely();
        Owners::WheelFill.WriteDepth = Below(2);
        Owners::AdventureShow.Active = Rarely();
        Owners::AdventureShow.WriteDepth = Below(2);
        Owners::FreezeHailActive = Rarely();
        Owners::MysteryConsortiumActive = Rarely();
        Owners::MysteryConsortiumKeepPropertyLights = Rarely();
        Owners::MysteryConsortiumUpgradeSquares = {Below(36), Below(36)};
        Owners::AlienAbductionActive = Rarely();
        Owners::SkyDeedActive = Rarely();
        Owners::ChargeConvergenceActive = Rarely();
        Owners::ChargeConvergenceSquares = {Below(36), Below(36), Below(36)};
        Owners::ChargeConvergenceIncludesProperties = Rarely();
        LedTransport::WinnerDisplayActive = Rarely();
        LedTransport::DiagnosticMode = Rarely();
    }

    // Runs it inside some of the owners' scopes, which are noted while it runs.
    void InSomeScopes(const std::function<void()>& action) {
        std::function<void()> inner = action;
        using Scope = void (*)(const LedTransport::Action&);
        const std::pair<Scope, bool RulesTest::*> all[] = {
            {&LedTransport::WriteWinner, &RulesTest::winner},
            {&LedTransport::DiagnosticWrite, &RulesTest::diagnostic},
            {&LedTransport::WriteAlienAbduction, &RulesTest::alien},
            {&LedTransport::WriteSkyDeed, &RulesTest::sky},
            {&LedTransport::WriteChargeConvergence, &RulesTest::charge}};
        for (const auto& [scope, inside] : all) {
            this->*inside = Below(3) == 0;
            if (this->*inside) inner = [scope = scope, inner] { scope(inner); };
        }
        inner();
    }

    bool MayPass(int led) const {
        const bool square = led < 36, all = led == 255, property = led >= 64 && led < 244;
        const bool squareOrAll = square || all;
        if (LedTransport::WinnerDisplayActive && !winner && (squareOrAll || property)) return false;
        if (Owners::WheelFill.Active && Owners::WheelFill.WriteDepth == 0 && squareOrAll) return false;
        if (Owners::AdventureShow.Active && Owners::AdventureShow.WriteDepth == 0 && squareOrAll)
            return false;
        if (Owners::FreezeHailActive && squareOrAll) return false;
        if (Owners::MysteryConsortiumActive) {
            if (squareOrAll) return false;
            const bool upgraded = Owners::MysteryConsortiumUpgradeSquares.contains((led - 64) / 5);
            if (property && !upgraded && !Owners::MysteryConsortiumKeepPropertyLights) return false;
        }
        if (Owners::AlienAbductionActive && !alien && squareOrAll) return false;
        if (Owners::SkyDeedActive && !sky && squareOrAll) return false;
        if (Owners::ChargeConvergenceActive && !charge) {
            if (all || (square && Owners::ChargeConvergenceSquares.contains(led))) return false;
            if (property && Owners::ChargeConvergenceIncludesProperties) return false;
        }
        return true;
    }

    Requests Expected(const LedTransport::Words& words, bool refresh) {
        Requests expected;
        if (LedTransport::DiagnosticMode && !diagnostic) return expected;
        for (std::size_t first = 0; first < words.size(); first += 20) {
            std::vector<std::uint32_t> chunk;
            for (std::size_t i = first; i < std::min(first + 20, words.size()); ++i) {
                const int led = static_cast<int>(words[i] >> 24);
                if (!MayPass(led)) continue;
                if (led == 255) buttons.clear();
                if (led >= 250 && led <= 252) {
                    if (refresh && buttons.contains(led) && buttons[led] == words[i]) continue;
                    if (!refresh) buttons.erase(led);
                }
                chunk.push_back(words[i]);
            }
            if (chunk.empty()) continue;
            if (board.takes) expected.emplace_back(chunk, refresh);
            for (const std::uint32_t word : chunk) {
                const int led = static_cast<int>(word >> 24);
                if (!board.takes || !refresh) continue;
                if (led == 255) buttons.clear();
                if (led >= 250 && led <= 252) buttons[led] = word;
            }
        }
        return expected;
    }

    Requests Heard() {
        Requests heard;
        for (const auto& request : Sent()) {
            const auto& leds = request.led_ctrl().leds();
            if (request.cmd() != Protocol::LED_CTRL) continue;
            heard.emplace_back(std::vector<std::uint32_t>(leds.begin(), leds.end()),
                               request.led_ctrl().refresh());
        }
        return heard;
    }

    std::mt19937 random{17};
    bool winner = false, diagnostic = false, alien = false, sky = false, charge = false;
    std::map<int, std::uint32_t> buttons;
};

TEST_F(RulesTest, WordsPassTheGatesInOrder) {
    std::size_t sent = 0;
    for (int round = 0; round < 3000; ++round) {
        ChangeOwners();
        board.takes = !Rarely();
        LedTransport::Words words;
        for (int left = Below(50); left > 0; --left) {
            const int led = Rarely() ? 250 + Below(6) : Below(250);
            words.push_back(static_cast<std::uint32_t>(led) << 24 | static_cast<std::uint32_t>(Below(2)));
        }
        const bool refresh = Below(3) > 0;
        InSomeScopes([&] {
            const Requests expected = Expected(words, refresh);
            LedTransport::SendPacked(words, refresh);
            ASSERT_EQ(Heard(), expected) << "round " << round;
            sent += expected.size();
        });
    }
    EXPECT_GT(sent, 1000u);
}

TEST_F(RulesTest, SlotsAreHandedOutInTurn) {
    struct Slot {
        bool used = false;
        std::int64_t generation = 0;
        std::set<int> leds;
    } slots[10];
    int next = 0, started = 0, refused = 0;

    for (int round = 0; round < 5000; ++round) {
        if (Rarely()) ChangeOwners();
        InSomeScopes([&] {
            const bool winnerHolds = LedTransport::WinnerDisplayActive && !winner;
            const int what = Below(10), square = Below(80) - 20, count = 1 + Below(36);
            if (what < 6) {
                const bool clockwise = Below(2) == 0, property = Below(2) == 0;
                const int actor =
                    property
                        ? effects.StartBlinkByType(square, count, LedTransport::HardwareLedType::Property,
                                                   Path::Gold, Off, 300, 50, 0, false)
                        : effects.StartExpandPath(square, count, Path::Gold, 90, clockwise);
                const bool refuses =
                    winnerHolds || Owners::FreezeHailActive || Owners::MysteryConsortiumActive ||
                    (Owners::AlienAbductionActive && !alien) || (Owners::SkyDeedActive && !sky) ||
                    (Owners::ChargeConvergenceActive && !charge);
                int expected = -1;
                for (int i = 0; i < 10 && !refuses && expected < 0; ++i) {
                    if (!slots[(next + i) % 10].used) expected = (next + i) % 10;
                }
                if (expected >= 0) {
                    next = (expected + 1) % 10;
                    const bool held =
                        (LedTransport::DiagnosticMode && !diagnostic) ||
                        (!property && (Owners::WheelFill.Active || Owners::AdventureShow.Active));
                    if (held) expected = -1;
                }
                ASSERT_EQ(actor, expected) << "round " << round;
                ++(actor < 0 ? refused : started);
                if (actor < 0) return;
                Slot& slot = slots[actor];
                const std::int64_t generation = effects.GetActorGeneration(actor);
                ASSERT_GT(generation, slot.generation) << "holders tell their effects apart by it";
                slot.generation = generation;
                slot.used = true;
                slot.leds.clear();
                for (int i = 0; i < count; ++i) {
                    const int on = ((square + (property || clockwise ? i : -i)) % 36 + 36) % 36;
                    if (!property) slot.leds.insert(on);
                    for (int led = 0; property && led < 5; ++led) slot.leds.insert(64 + 5 * on + led);
                }
            } else if (what < 9) {
                const int actor = Below(10);
                effects.Stop(actor, Below(2) == 0);
                if (!winnerHolds) slots[actor] = {.generation = slots[actor].generation};
            } else if (Rarely()) {
                const bool forget = Below(2) == 0;
                forget ? effects.ResetRuntimeState() : effects.StopAll();
                if (winnerHolds) return;
                for (Slot& slot : slots) slot = {.generation = slot.generation};
                if (forget) next = 0;
            }
        });
        if (HasFatalFailure()) return;
        const int led = Below(244);
        bool animated = false;
        for (int i = 0; i < 10; ++i) {
            ASSERT_EQ(effects.GetActorGeneration(i), slots[i].used ? slots[i].generation : -1)
                << "slot " << i << " in round " << round;
            animated |= slots[i].leds.contains(led);
        }
        ASSERT_EQ(effects.IsLedAnimated(led), animated) << "light " << led << " in round " << round;
    }
    EXPECT_GT(started, 500);
    EXPECT_GT(refused, 500);
}

TEST_F(RulesTest, ASquareRestsInTheColourOfItsGravestEffect) {
    Seat({RoleId::JumpFrog, RoleId::BombDuck});
    std::set<std::string> seen;
    for (int round = 0; round < 20000; ++round) {
        const auto plot = std::make_shared<PlotData>();
        PlotData& p = *plot;
        p.id = 1 + Below(2);
        p.isHasZhaYaoBao = Below(12) == 0;
        p.isHasLuZhang = Below(12) == 0;
        p.isHasBanDao = Below(12) == 0;
        p.isHasDilei = Below(12) == 0;
        p.isHasZhaDanMaiRu = Below(12) == 0;
        p.isHasTeamDrunkFogBomb = Rarely();
        p.bombDuckDileiOwnerRoleId = Below(3) == 0 ? RoleId::BombDuck : 0;
        for (int PlotData::* counter :
             {&PlotData::teamMineRound, &PlotData::teamFogRound, &PlotData::teamGuidedBombTargetRoleId,
              &PlotData::teamGuidedFogTargetRoleId, &PlotData::xieYeRound, &PlotData::streetDoubleRound,
              &PlotData::tourismSeasonRound, &PlotData::tourismOffSeasonRound}) {
            p.*counter = Rarely() ? 1 + Below(2) : 0;
        }
        save->playerDatas[1]->hasPetBarrier = Rarely();
        save->playerDatas[1]->petBarrierPos = 1;
        const bool suppressed = Owners::PetBarrierFollowActive = Below(2) == 0;

        const bool duck = p.bombDuckDileiOwnerRoleId > 0;
        const bool team = p.teamMineRound > 0 || p.teamGuidedBombTargetRoleId > 0 || p.isHasTeamDrunkFogBomb;
        RGBColor expected = Off;
        if (save->playerDatas[1]->hasPetBarrier && p.id == 1)
            expected = {255, 30, 30};
        else if (p.isHasZhaYaoBao || p.isHasLuZhang || p.isHasBanDao)
            expected = {255, 0, 0};
        else if (p.isHasDilei || (duck && !suppressed) || p.isHasZhaDanMaiRu)
            expected = {255, 55, 0};
        else if (p.teamFogRound > 0 || p.teamGuidedFogTargetRoleId > 0)
            expected = {59, 49, 148};
        else if (p.xieYeRound > 0)
            expected = {33, 66, 86};
        else if (p.streetDoubleRound > 0)
            expected = {140, 97, 0};
        else if (p.tourismSeasonRound > 0)
            expected = {122, 41, 16};
        else if (p.tourismOffSeasonRound > 0)
            expected = {46, 92, 115};
        else if (team)
            expected = {48, 0, 0};
        ASSERT_EQ(LedSequenceRunner::GetPlotRoundEffectColor(plot), expected) << "round " << round;
        seen.insert(expected.ToString());
    }
    EXPECT_EQ(seen.size(), 10u);
}

// Whatever overlaps, and whenever it is stopped: in the end the board shows what the game says.
TEST_F(RulesTest, TheBoardComesToRestAfterAnything) {
    using Runner = LedSequenceRunner;
    Seat({RoleId::JumpFrog, RoleId::BombDuck});
    for (int seed = 0; seed < Rounds(400); ++seed) {
        random.seed(static_cast<unsigned>(seed));
        std::vector<engine::RoutineHandle> running;
        std::string story = engine::Format("seed {0}:", seed);
        const auto run = [&](const char* name, engine::Routine routine) {
            story += engine::Format(" {0}", name);
            running.push_back(CoroutineCaller::Instance()->Call(std::move(routine)));
        };
        for (int step = 0; step < 12; ++step) {
            const int from = Below(36), moved = Below(13), target = (from + moved) % 36;
            const auto plot = plots.GetPlotData(Below(36));
            const int square = plot->id;
            PlayerData& current = *control.CurPlayerData();
            switch (Below(20)) {
                case 0:
                    run("EnterRound", Runner::EnterRound(current.curPos));
                    break;
                case 1:
                case 2:
                    run("GotoDestination", Runner::GotoDestination(from, target, true, Below(2), moved));
                    break;
                case 3:
                    story += " PickUpPiece";
                    Runner::PickUpPiece(from, target, true, moved);
                    break;
                case 4:
                    current.curPos = target;
                    run("ArriveDestination", Runner::ArriveDestination(from, target, true, moved));
                    break;
                case 5:
                    story += " trap";
                    plot->isHasLuZhang = Below(2) == 0;
                    plot->bombDuckDileiOwnerRoleId = Below(2) == 0 ? RoleId::BombDuck : 0;
                    LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
                    break;
                case 6:
                    story += " selection";
                    Runner::PauseCurrentPlayerPositionBreathForSelection();
                    Runner::SetSelectPlotCandidateState({from, target, square}, target);
                    StepFor(0.3);
                    Runner::StopSelectPlotCandidateBlink(false);
                    Runner::ClearPathSquares({from, target, square});
                    Runner::ResumeCurrentPlayerPositionBreathAfterSelection();
                    break;
                case 7: {
                    story += " presentation";
                    const auto paused = Runner::PauseCurrentPositionBreathForEffect(current.curPos);
                    StepFor(0.3);
                    Runner::CompleteCurrentPositionEffect(control.CurPlayerData(), paused, {}, "test");
                    break;
                }
                case 8:
                    plot->owner = 1 + Below(2);
                    plot->level = Below(5);
                    run("PropertyBuyOrUpgrade",
                        Runner::PropertyBuyOrUpgrade(square, plot->owner, plot->level, false));
                    break;
                case 9:
                    run("PropertyStreetUpgrade",
                        Runner::PropertyStreetUpgrade({plots.GetPlotData(1), plots.GetPlotData(2)}, nullptr,
                                                      Below(2) == 0));
                    break;
                case 10:
                    run("PropertyStreetDowngrade",
                        Runner::PropertyStreetDowngrade({plots.GetPlotData(1), plots.GetPlotData(2), plot}));
                    break;
                case 11:
                    run("PropertySingleRevenue", Runner::PropertySingleRevenue(square, 1, 2));
                    break;
                case 12:
                    run("PlayRoundEffectTrigger",
                        Runner::PlayRoundEffectTrigger({plot}, Path::Gold, Path::Red, Path::White));
                    break;
                case 13:
                    story += " next player";
                    Runner::ForceStopTurnStartBreath();
                    Runner::StopActiveArriveDestinationBreath(false);
                    state.curPlayerIndex = 1 - state.curPlayerIndex;
                    break;
                case 15:
                    story += " reconnect";
                    LedMgr::Instance()->ExtinguishAllLights(true);
                    plots.RecoverPlotLed();
                    Runner::RefreshAllWuGuiActors(save->playerDatas);
                    break;
                case 16:
                    run("PropertyStreetTerritory", Runner::PropertyStreetTerritory({plots.GetPlotData(1)}));
                    break;
                case 17:
                    story += " toll";
                    Runner::SetSpecialStreetExpenseLights({plot});
                    run("SpecialStreetExpenseBlinkCurrent", Runner::SpecialStreetExpenseBlinkCurrent(plot));
                    StepFor(0.3);
                    Runner::StopSpecialStreetExpenseLights({plot});
                    break;
                case 14:
                    story += " refresh";
                    Runner::RefreshCurrentPlayerPositionBreath(nullptr);
                    break;
                default:
                    if (running.empty()) break;
                    story += " stop";
                    running[static_cast<std::size_t>(Below(static_cast<int>(running.size())))].Stop();
            }
            if (Below(2) == 0) StepFor(Below(20) * 0.05);
        }
        Runner::CancelPickUpPiece(true, true);
        StepFor(8, 0.05);
        Runner::CancelPickUpPiece(true, true);
        Runner::RefreshAmbientPositionLights();
        ASSERT_EQ(LightsProbe::DifferenceFromRest(), "") << story;
        ASSERT_EQ(LightsProbe::LostSlots(), std::vector<int>()) << story;
    }
}

}  // namespace
}  // namespace Zantor
