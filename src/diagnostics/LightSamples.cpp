/*
 * Offers a fixed table of light effects that can be started one by one on a prepared board.
 * LayBoard puts players and squares into a known state; a sample then changes what its effect
 * needs and returns a routine. Some routines come straight from the sequence runner, the others
 * open a game panel and last until it is gone. All of them work on the live game data, so the
 * game's managers must exist by then.
 */
#include "diagnostics/LightSamples.h"

#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIDanGongParam.h"
#include "ui/panels/cards/UIDaoDanAnimParam.h"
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
// Throws std::out_of_range when the game has fewer players than the seat asks for.
Runner::Player Seat(std::size_t seat) {
    return Control().PlayerMgr().PlayerDatas().at(seat);
}

// Lights that follow a panel last as long as it does.
Routine OnPanel(std::string panel, std::shared_ptr<PanelParam> param) {
    // Declared before the panel is shown, so the panel is closed even when the routine is
    // destroyed while it still waits. The name is taken by value because a coroutine keeps its own
    // copy, which outlives the caller's.
    const engine::Finally close([panel] { GameUIMgr::Instance()->ClosePanel(panel); });
    GameUIMgr::Instance()->ShowPanel(panel, param);
    // A panel that is still loading counts as open; otherwise the wait could end before it
    // appeared.
    co_await engine::Until([panel] { return !GameUIMgr::Instance()->IsLoadingOrActive(panel); });
}
template <class Param>
Routine OnPanel(const char* panel, void (*fill)(Param&)) {
    // Not a coroutine itself: the param is made and filled at once, and only the waiting is left
    // to the routine. Since fill is a plain function pointer, the lambdas given here can't capture
    // anything.
    const auto param = std::make_shared<Param>();
    fill(*param);
    return OnPanel(std::string(panel), param);
}

}  // namespace

const std::vector<std::string>& LightSample::Panels() {
    // The same four names that the samples below open; a sample with a new panel needs its name
    // here too.
    static const std::vector<std::string> panels = {"UIDaoDanAnim", "UITouZhiZhaDan", "UIDanGong",
                                                    "UILongJuanFeng"};
    return panels;
}

const std::vector<LightSample>& LightSample::All() {
    // Building the table runs none of the samples, so the game needn't be there yet; players and
    // squares are looked up when one is started.
    static const std::vector<LightSample> all = {
        // --- Traps
        {"mine_bury",
         [] {
             At(5).isHasDilei = true;
             return Runner::DileiBury(5);
         }},
        {"mine_trigger", [] { return Runner::DileiTrigger(5); }},

        // --- RoundEffects
        {"street_double",
         [] {
             const auto street = Plots({19, 20, 21});
             // The plots are shared with the board, so this marks squares 19, 20 and 21 themselves
             // before the effect gets them.
             for (const auto& plot : street) plot->streetDoubleRound = 2;
             return Runner::StreetDoubleUseCard(street);
         }},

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
    };
    return all;
}

void LightSample::LayBoard() {
    auto& plots = Control().PlotMgr();
    // Comes first, as it would otherwise undo the owners, levels and marks set below.
    plots.ResetPlotData();
    for (std::size_t seat = 0; seat < std::size(Places); ++seat) {
        Seat(seat)->curPos = Places[seat];
        Seat(seat)->hasPetBarrier = false;
        Seat(seat)->petBarrierPos = -1;
    }
    // Square, owner, level: {11, 3, 4} gives square 11 to owner 3 at level 4.
    for (const auto& [square, role, level] :
         {std::tuple{1, 1, 2}, {3, 2, 1}, {6, 1, 0}, {11, 3, 4}, {15, 2, 2}, {20, 4, 1}, {24, 3, 3}}) {
        At(square).owner = role;
        At(square).level = level;
    }
    At(17).isHasLuZhang = true;
    At(28).tourismSeasonRound = 2;
    // Only after all squares are filled, so that it works from the finished board.
    plots.RecoverPlotLed();
    CoroutineCaller::Instance()->Call(Runner::EnterRound(Places[0]));
}

}  // namespace Zantor
