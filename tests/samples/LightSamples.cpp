#include "samples/LightSamples.h"

#include "cards/PlayerCardService.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIBaoFengParam.h"
#include "ui/panels/cards/UIBaoZangParam.h"
#include "ui/panels/cards/UICompassParam.h"
#include "ui/panels/cards/UIDanGongParam.h"
#include "ui/panels/cards/UIDaoDanAnimParam.h"
#include "ui/panels/cards/UIFateCoinParam.h"
#include "ui/panels/cards/UILongJuanFengParam.h"
#include "ui/panels/cards/UITouZhiZhaDanParam.h"

namespace Zantor {
namespace {

using engine::Routine;
using Runner = LedSequenceRunner;

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}
PlotData& At(int square) {
    return *Control().PlotMgr().GetPlotData(square);
}
Runner::Plots Plots(const Runner::Squares& squares) {
    Runner::Plots plots;
    for (const int square : squares) plots.push_back(Control().PlotMgr().GetPlotData(square));
    return plots;
}
Runner::Player Seat(std::size_t seat) {
    return Control().PlayerMgr().PlayerDatas().at(seat);
}

Runner::Players Seats(const std::vector<std::size_t>& seats) {
    Runner::Players players;
    for (const std::size_t seat : seats) players.push_back(Seat(seat));
    return players;
}

// The card first, then a breath of what lasts.
Routine Seal() {
    const engine::Finally free([] {
        Seat(1)->chaFengRound = 0;
        Runner::RefreshChaFengActors(*Seat(1));
    });
    Seat(1)->chaFengRound = 2;
    co_await Runner::ChaFengUseCard(Seat(0), Seat(1));
    co_await engine::Seconds(2.2);
}

// Openings leave the squares lit for whoever chooses then.
Routine Open(Routine lights, Runner::Squares lit) {
    const engine::Finally restore([lit] {
        Runner::StopSelectPlotCandidateBlink(false);
        Runner::ClearPathSquares(lit);
    });
    co_await std::move(lights);
    co_await engine::Seconds(0.5);
}

// Some leave a breath to whoever is told of it.
Routine StopAura(int square, std::function<Routine(Runner::EffectAction onStarted)> lights) {
    const auto aura = std::make_shared<LedEffects>();
    const engine::Finally restore([aura, square] {
        aura->Stop();
        Runner::RestorePathSquare(square);
    });
    co_await lights([aura](LedEffect started) { aura->Add(started); });
    co_await engine::Seconds(2);
}

Routine Slow(std::size_t seat) {
    return StopAura(Seat(seat)->curPos,
                    [seat](auto onStarted) { return Runner::UseWuGuiCard(Seat(0), Seat(seat), onStarted); });
}

Routine Breathe(LedEffect (*start)(int square)) {
    const engine::Finally restore([] { Runner::RestorePathSquare(LightSample::Places[1]); });
    const LedEffects breath(start(LightSample::Places[1]));
    co_await engine::Seconds(2.2);
}

Routine Shield(int rounds) {
    Seat(0)->BaoHuZhaoRound = rounds;
    return Runner::BaoHuZhaoTurnState(Seat(0));
}

Routine Reverse(std::size_t seat, int rounds) {
    Seat(seat)->FanZhuanRound = rounds;
    return Runner::UseFanZhuanCard(Seat(0), Seat(seat));
}

// The choice goes from square to square.
Routine Choose(Runner::Squares squares, std::function<void(int square)> select) {
    const engine::Finally restore([squares] {
        Runner::StopSelectPlotCandidateBlink(false);
        Runner::ClearPathSquares(squares);
    });
    for (const int square : squares) {
        select(square);
        co_await engine::Seconds(1);
    }
}

// Its way shines, it is lifted, and it is put down.
Routine MovePiece() {
    const engine::Finally restore([] { Runner::CancelPickUpPiece(true, true); });
    co_await Runner::GotoDestination(5, 9, true, 0, 4);
    co_await engine::Seconds(1);
    Runner::PickUpPiece(5, 9, true, 4);
    co_await engine::Seconds(1);
    Seat(0)->curPos = 9;
    co_await Runner::ArriveDestination(5, 9, true, 4);
}

// Three squares that have the effect.
Runner::Plots Street(int PlotData::* rounds) {
    const Runner::Plots street = Plots({19, 20, 21});
    for (const auto& plot : street) (*plot).*rounds = 2;
    Runner::RefreshPlotRoundEffects(street);
    return street;
}

Routine Storm() {
    const engine::Finally end(Runner::StartTornado(Seat(0)));
    co_await engine::Seconds(1);
}

Routine ChooseTaxi() {
    const auto squares = Plots({6, 7, 8});
    const engine::Finally cancel([squares] { Runner::CancelTaxiSelection(5, squares); });
    for (int index = 0; index < 3; ++index) {
        Runner::TaxiSelectDestination(squares, index);
        co_await engine::Seconds(1);
    }
}
void Lay(int square, bool PlotData::* trap) {
    const auto plot = Control().PlotMgr().GetPlotData(square);
    (*plot).*trap = true;
    LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
}
void PutPet(int square) {
    Seat(0)->hasPetBarrier = true;
    Seat(0)->petBarrierPos = square;
}

// Lights that follow a panel last as long as it does.
Routine OnPanel(std::string panel, std::shared_ptr<PanelParam> param) {
    const engine::Finally close([panel] { GameUIMgr::Instance()->ClosePanel(panel); });
    GameUIMgr::Instance()->ShowPanel(panel, param);
    co_await engine::Until([panel] { return !GameUIMgr::Instance()->IsLoadingOrActive(panel); });
}
template <class Param>
Routine OnPanel(const char* panel, void (*fill)(Param&)) {
    const auto param = std::make_shared<Param>();
    fill(*param);
    return OnPanel(std::string(panel), param);
}

}  // namespace

const std::vector<std::string>& LightSample::Panels() {
    static const std::vector<std::string> panels = {"UIDaoDanAnim",   "UITouZhiZhaDan", "UIDanGong",
                                                    "UILongJuanFeng", "UIBaoFeng",      "UIBaoZang",
                                                    "UIFateCoin",     "UICompass"};
    return panels;
}

const std::vector<LightSample>& LightSample::All() {
    static const std::vector<LightSample> all = {
        {"move", MovePiece},

        // --- Properties
        {"bought",
         [] {
             At(8).owner = RoleId::JumpFrog;
             return Runner::PropertyBuyOrUpgrade(8, RoleId::JumpFrog, 0, false);
         }},
        {"built",
         [] {
             At(1).level = 3;
             return Runner::PropertyBuyOrUpgrade(1, RoleId::JumpFrog, 3, false);
         }},
        {"built_at_once",
         [] {
             At(6).level = 2;
             return Runner::PropertyUpgradeLevelsTogether(6, RoleId::JumpFrog, 0, 2);
         }},
        {"torn_down",
         [] {
             At(1).level = 1;
             return Runner::PropertyDowngrade(1, RoleId::JumpFrog, 2);
         }},
        {"toll", [] { return Runner::PropertySingleRevenue(1, RoleId::JumpFrog, 2); }},
        {"forced_sale",
         [] {
             At(5).owner = RoleId::JumpFrog;
             At(5).level = 2;
             return Runner::QiangMaiUseCard(5, RoleId::BombDuck, RoleId::JumpFrog, 2);
         }},
        {"street_complete", [] { return Runner::PropertyStreetTerritory(Plots({10, 11, 12})); }},
        {"street_toll",
         [] { return Runner::PropertyStreetRevenue(RoleId::CrazyOctopus, {{10, 1}, {11, 4}, {12, 2}}); }},
        {"street_built", [] { return Runner::PropertyStreetUpgrade(Plots({10, 11, 12}), nullptr, false); }},
        {"street_torn_down", [] { return Runner::PropertyStreetDowngrade(Plots({10, 11, 12})); }},

        // --- Buffs
        {"shield",
         [] {
             Seat(0)->BaoHuZhaoRound = 1;
             return Runner::UseBaoHuZhaoCard(Seat(0));
         }},
        {"seal", Seal},
        {"seal_trigger", [] { return Runner::ChaFengTrigger(3); }},
        {"shield_many_rounds", [] { return Shield(3); }},
        {"shield_two_rounds", [] { return Shield(2); }},
        {"shield_last_round", [] { return Shield(1); }},
        {"shield_resonance", [] { return Runner::BaoHuZhaoResonance(Seat(0)); }},
        {"shield_of_a_square",
         [] { return StopAura(9, [](auto onStarted) { return Runner::BaoHuZhaoCard(9, onStarted); }); }},
        {"shield_of_a_square_by_rounds",
         [] {
             return StopAura(9, [](auto onStarted) { return Runner::BaoHuZhaoTurnState(9, 2, onStarted); });
         }},
        {"shield_of_a_square_resonance",
         [] { return StopAura(9, [](auto onStarted) { return Runner::BaoHuZhaoResonance(9, onStarted); }); }},
        {"slow_walk", [] { return Slow(1); }},
        {"slow_walk_of_oneself", [] { return Slow(0); }},
        {"rest", [] { return Breathe(Runner::StartRestRoundBreath); }},
        {"freeze", [] { return Breathe(Runner::StartFreezeBreath); }},
        {"passive", [] { return Runner::RolePassiveTriggerBlink(5, RoleId::JumpFrog); }},

        // --- Traps
        {"pet_hit",
         [] {
             PutPet(9);
             return Runner::PetBarrierHit(9);
         }},
        {"pet_follow",
         [] {
             PutPet(13);
             return Runner::PetBarrierFollow(4, 13, true, 9);
         }},
        {"roadblock_lay",
         [] {
             Lay(5, &PlotData::isHasLuZhang);
             return Runner::UseLuZhangCard(Seat(0));
         }},
        {"roadblock_trigger", [] { return Runner::LuZhangTrigger(5, 11, true, nullptr); }},
        {"return_wall", [] { return Runner::ReturnWallUseCard(5); }},
        {"return_wall_trigger", [] { return Runner::ReturnWallTrigger(5, 11, 7, true, nullptr); }, {7}},

        // --- Mines
        {"mine_bury",
         [] {
             Lay(5, &PlotData::isHasDilei);
             return Runner::DileiBury(5);
         }},
        {"mine_trigger", [] { return Runner::DileiTrigger(5); }},
        {"duck_mine",
         [] {
             At(8).bombDuckDileiOwnerRoleId = RoleId::BombDuck;
             return Runner::BombDuckPassiveMineBury(8);
         }},
        {"duck_mine_line",
         [] {
             const auto line = Plots({1, 2, 3, 4, 5, 6, 7, 8});
             for (const auto& plot : line) plot->bombDuckDileiOwnerRoleId = RoleId::BombDuck;
             return Runner::BombDuckLineMineBury(5, line);
         }},

        // --- ExplosivePack
        {"pack_deploy",
         [] {
             Lay(5, &PlotData::isHasZhaYaoBao);
             return Runner::DeployZhaYaoBao(5);
         }},
        {"pack_path",
         [] {
             Lay(10, &PlotData::isHasZhaYaoBao);
             return Runner::TriggerZhaYaoBaoPath(10, 5, 14, true, nullptr);
         }},
        {"pack_explosion", [] { return Runner::TriggerZhaYaoBao(5, -1, -1, true, nullptr); }},

        // --- Sweep
        {"sweep", [] { return Runner::SaoZhangUseCard(5, Plots({6, 7, 8, 9, 10, 11}), true, {{11}}); }},
        {"sweep_scan", [] { return Runner::SaoZhangClearScan({6, 7, 8, 9, 10, 11}, {8, 11}); }},
        {"sweep_remove", [] { return Runner::SaoZhangClearRemove({8, 11}); }},
        {"sweep_detect", [] { return Runner::SaoZhangObstacleDetect(8); }},
        {"sweep_vanish", [] { return Open(Runner::SaoZhangTrapVanish(8), {8}); }},
        {"sweep_nothing", [] { return Runner::SaoZhangNoTarget({6, 7, 8, 9, 10, 11}); }},
        {"sweep_some",
         [] { return Runner::SaoZhangDemo37NormalTrap(5, {6, 7, 8, 9, 10, 11}, {8, 11}, true); }},
        {"sweep_many",
         [] {
             return Runner::SaoZhangDemo37DenseTrap(5, {6, 7, 8, 9, 10, 11, 12}, {6, 8, 9, 11, 12}, true);
         }},

        // --- RoundEffects
        {"street_closed", [] { return Runner::XieYeUseCard(Street(&PlotData::xieYeRound)); }},
        {"street_closed_trigger",
         [] { return Runner::XieYeTrigger(Street(&PlotData::xieYeRound).front()->id); }},
        {"street_double", [] { return Runner::StreetDoubleUseCard(Street(&PlotData::streetDoubleRound)); }},
        {"street_double_trigger",
         [] { return Runner::StreetDoubleTrigger(Street(&PlotData::streetDoubleRound)); }},
        {"season", [] { return Runner::TourismSeasonUse(Street(&PlotData::tourismSeasonRound)); }},
        {"season_trigger",
         [] { return Runner::TourismSeasonTrigger(Street(&PlotData::tourismSeasonRound)); }},
        {"off_season", [] { return Runner::TourismOffSeasonUse(Street(&PlotData::tourismOffSeasonRound)); }},
        {"off_season_trigger",
         [] { return Runner::TourismOffSeasonTrigger(Street(&PlotData::tourismOffSeasonRound)); }},

        // --- Choices
        {"rob_cash",
         [] {
             Seat(1)->curPos = 9;
             return Runner::ForwardRoleTargetConfirmRole(17, 5, Plots({6, 7, 8, 9, 10, 11}), Seats({1}),
                                                         Seat(1), true);
         }},
        {"hacker",
         [] {
             Seat(1)->curPos = 2;
             Seat(2)->curPos = 1;
             return Runner::ForwardRoleTargetConfirmRole(19, 5, Plots({4, 3, 2, 1, 0, 35}), Seats({1, 2}),
                                                         Seat(1), false);
         }},
        {"lower_ahead", [] { return Runner::ForwardDowngradeConfirmTarget(5, 11, true); }},

        {"raise_ahead", [] { return Runner::ForwardUpgradeConfirmTarget(5, 11, true); }},
        {"raise_ahead_opening",
         [] { return Open(Runner::ForwardUpgradeUseCard(5, true), {6, 7, 8, 9, 10, 11}); }},
        {"lower_ahead_opening",
         [] { return Open(Runner::ForwardDowngradeUseCard(5, false), {4, 3, 2, 1, 0, 35}); }},
        {"rob_cash_opening",
         [] {
             return Open(Runner::ForwardRoleTargetUseCard(17, 5, Plots({6, 7, 8, 9, 10, 11})),
                         {6, 7, 8, 9, 10, 11});
         }},
        {"rob_cash_choice",
         [] {
             return Open(Runner::ForwardRoleTargetSelectRole(17, Seats({1, 2}), Seat(2)),
                         {Places[1], Places[2]});
         }},

        // --- Destinations
        {"taxi", ChooseTaxi},
        {"teleport", [] { return Runner::ChuanSongConfirmTarget(5, {12, 20, 36}, 0); }},
        {"free_move", [] { return Runner::SuiXinConfirmTarget(5, {12, 8, 9}, 9, true); }},
        {"free_move_choice",
         [] {
             return Choose({12, 8, 9}, [](int square) { Runner::SuiXinSelectTarget({12, 8, 9}, square); });
         }},
        {"dash_choice",
         [] {
             return Choose({12, 13, 14},
                           [](int square) { Runner::GuanXingSelectTarget(12, {}, square, true); });
         }},
        {"frog_dash_choice",
         [] {
             return Choose({11, 12, 13}, [](int square) { Runner::JumpFrogSelectTarget(12, square, true); });
         }},
        {"dash", [] { return Runner::GuanXingConfirmTarget(5, 12, {}, 14, true); }},
        {"frog_dash", [] { return Runner::JumpFrogConfirmTarget(5, 12, 11, true); }},

        // --- Openings
        {"taxi_opening", [] { return Open(Runner::TaxiUseCard(5, Plots({6, 7, 8}), 0, true), {6, 7, 8}); }},
        {"teleport_opening",
         [] { return Open(Runner::ChuanSongUseCard(5, {3, 8, 14, 20, 27, 33}), {3, 8, 14, 20, 27, 33}); }},
        {"free_move_opening",
         [] {
             return Open(Runner::SuiXinUseCard(5, {12, 8, 9}, true), Runner::GetPathSquares(5, 12, true));
         }},
        {"dash_opening",
         [] { return Open(Runner::GuanXingUseCard(5, 12, {}, true), Runner::GetPathSquares(5, 14, true)); }},
        {"teleport_opening_and_choice",
         [] {
             const Runner::Squares squares = {3, 8, 14, 20, 27, 33};
             return Open(PlayerCardService::PlayChuanSongUseThenSelect(5, squares, [] { return 20; }),
                         squares);
         }},
        {"free_move_opening_and_choice",
         [] {
             return Open(PlayerMovementService::PlaySuiXinUseThenSelect(
                             5, {12, 8, 9}, [] { return 8; }, true),
                         Runner::GetPathSquares(5, 12, true));
         }},
        {"dash_opening_and_choice",
         [] {
             return Open(PlayerMovementService::PlayGuanXingUseThenSelect(
                             5, 12, {}, [] { return 13; }, true),
                         Runner::GetPathSquares(5, 14, true));
         }},
        {"frog_dash_opening",
         [] {
             return Open(Runner::JumpFrogPassiveUseCard(5, 12, true), Runner::GetPathSquares(5, 13, true));
         }},

        // --- CardEffects
        {"raise", [] { return Runner::PlotUpgradeUseCard(6, RoleId::JumpFrog, 0); }},
        {"lower", [] { return Runner::PlotDowngradeUseCard(11, RoleId::CrazyOctopus, 4); }},
        {"reversal", [] { return Reverse(1, 1); }, {Places[1]}},
        {"reversal_of_oneself", [] { return Reverse(0, 1); }, {Places[0]}},
        {"reversal_back", [] { return Reverse(1, 0); }},
        {"share_equally", [] { return Runner::PingFenCard(5, Seats({0, 1, 2, 3}), 0); }},
        {"devil", [] { return Runner::DevilTransfer(Seat(0), Seat(3), nullptr); }},
        {"treasure", [] { return Runner::TreasureReveal(Seat(0), 13, 5); }},

        // --- Flights
        {"missile",
         [] {
             return OnPanel<UIDaoDanAnimParam>("UIDaoDanAnim", [](auto& param) {
                 param.sourceSquare = Places[0];
                 param.target = Seat(1);
             });
         }},
        {"thrown_bomb",
         [] {
             return OnPanel<UITouZhiZhaDanParam>("UITouZhiZhaDan", [](auto& param) {
                 param.casterSquare = Places[0];
                 param.targetSquare = Places[1];
             });
         }},
        {"thrown_bomb_on_the_spot",
         [] {
             return OnPanel<UITouZhiZhaDanParam>(
                 "UITouZhiZhaDan", [](auto& param) { param.casterSquare = param.targetSquare = Places[0]; });
         }},
        {"slingshot",
         [] {
             return OnPanel<UIDanGongParam>("UIDanGong", [](auto& param) {
                 param.player = Seat(0);
                 param.targetSquare = 13;
             });
         }},
        {"tornado",
         [] {
             return OnPanel<UILongJuanFengParam>("UILongJuanFeng",
                                                 [](auto& param) { param.player = Seat(0); });
         }},
        {"blizzard",
         [] {
             return OnPanel<UIBaoFengParam>("UIBaoFeng", [](auto& param) {
                 param.player = Seat(0);
                 param.squares = {1, 4, 8, 13, 14, 17, 20, 22, 25, 27, 30, 31, 34};
             });
         }},
        {"treasure_map",
         [] {
             return OnPanel<UIBaoZangParam>("UIBaoZang", [](auto& param) {
                 param.player = Seat(0);
                 param.targetSquare = 13;
             });
         }},
        {"fate_coin",
         [] {
             return OnPanel<UIFateCoinParam>("UIFateCoin", [](auto& param) {
                 param.player = Seat(0);
                 param.targetSquare = 27;
             });
         }},
        {"compass",
         [] {
             return OnPanel<UICompassParam>("UICompass", [](auto& param) {
                 param.player = Seat(0);
                 param.targetSquare = 20;
                 param.candidateSquares = {2, 8, 13, 20, 29};
             });
         }},
        {"thrown_bomb_alone", [] { return Runner::BombThrowCard(Places[0], Places[1], true); }},
        {"slingshot_alone", [] { return Runner::SlingshotTransfer(Seat(0), 13); }},
        {"tornado_alone", Storm},
    };
    return all;
}

void LightSample::LayBoard() {
    auto& plots = Control().PlotMgr();
    plots.ResetPlotData();
    for (std::size_t seat = 0; seat < std::size(Places); ++seat) {
        Seat(seat)->curPos = Places[seat];
        Seat(seat)->hasPetBarrier = false;
        Seat(seat)->petBarrierPos = -1;
        Seat(seat)->BaoHuZhaoRound = Seat(seat)->FanZhuanRound = 0;
    }
    static constexpr int owned[][3] = {{1, 1, 2},  {3, 2, 1},  {6, 1, 0},  {10, 3, 1}, {11, 3, 4},
                                       {12, 3, 2}, {15, 2, 2}, {20, 4, 1}, {24, 3, 3}};
    for (const auto& [square, role, level] : owned) {
        At(square).owner = role;
        At(square).level = level;
    }
    plots.RebuildPlayerPlotReferences(Control().PlayerMgr().PlayerDatas());
    At(17).isHasLuZhang = true;
    At(28).tourismSeasonRound = 2;
    plots.RecoverPlotLed();
    CoroutineCaller::Instance()->Call(Runner::EnterRound(Places[0]));
}

}  // namespace Zantor
