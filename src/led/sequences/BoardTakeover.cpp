#include "led/sequences/BoardTakeover.h"

#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedMgr.h"
#include "led/engine/LedStateStore.h"

namespace Zantor {
namespace {

LedSequenceRunner::Squares AllSquares() {
    return LedSequenceRunner::GetPathSquares(0, LedAddressing::SquareCount - 1, true);
}

}  // namespace

LedColors BoardTakeover::Board(RGBColor color) {
    LedColors frame;
    for (const int square : AllSquares()) frame.emplace_back(LedAddressing::PathLed(square), color);
    return frame;
}

void BoardTakeover::AddProperties(LedColors& frame, RGBColor color) {
    for (int led = LedAddressing::PropertyBegin; led < LedAddressing::PropertyEnd; ++led) {
        frame.emplace_back(led, color);
    }
}

BoardTakeover::BoardTakeover(Runner::Player who, Terms how)
    : player(std::move(who)),
      terms(std::move(how)),
      paused(Runner::PauseCurrentPositionBreathForEffect(player->curPos)) {
    engine::Ref<GameControlMgr> control;
    const bool hasGame = GameControlMgr::TryGetExisting(control);
    if (hasGame) players = control->PlayerMgr().PlayerDatas();
    std::erase(players, nullptr);
    SetOwned(true);
    terms.squares.empty() ? QuietBoard() : QuietSquares();
    if (hasGame && terms.squares.empty() && !terms.takesProperties) {
        Runner::RefreshEventPropertyStatesTogether(control->PlotMgr().PlotDatas());
    }
}

void BoardTakeover::SetOwned(bool owned) const {
    using Owners = LedBoardOwners;
    switch (terms.owner) {
        case Owner::ChargeConvergence: {
            const auto squares = terms.squares.empty() ? AllSquares() : terms.squares;
            Owners::ChargeConvergenceSquares.clear();
            if (owned) Owners::ChargeConvergenceSquares.insert(squares.begin(), squares.end());
            Owners::ChargeConvergenceIncludesProperties = owned && terms.takesProperties;
            Owners::ChargeConvergenceActive = owned;
            break;
        }
        case Owner::MysteryConsortium:
            Owners::MysteryConsortiumUpgradeSquares.clear();
            Owners::MysteryConsortiumKeepPropertyLights = owned && !terms.takesProperties;
            Owners::MysteryConsortiumActive = owned;
            break;
        case Owner::SkyDeed:
            Owners::SkyDeedActive = owned;
            break;
        case Owner::FreezeHail:
            Owners::FreezeHailActive = owned;
            break;
        case Owner::AlienAbduction:
            Owners::AlienAbductionActive = owned;
            break;
        case Owner::Tornado:
            Owners::TornadoActive = owned;
    }
}

void BoardTakeover::QuietBoard() const {
    engine::Ref<LedMgr> lights;
    const bool hasLights = LedMgr::TryGetExisting(lights);
    if (hasLights) lights->BoardLedController().StopGlobalAnimation();
    for (const auto& each : players) {
        Runner::StopPersistentBuffActor(*each, false);
        Runner::StopChaFengBreath(*each);
    }
    LedBoardEffectAdapter::Instance().StopAll(false);
    for (const int square : AllSquares()) {
        if (hasLights) lights->BoardLedController().StopPlotAnim(square);
    }
}

void BoardTakeover::QuietSquares() const {
    const auto owns = [this](int square) {
        return std::ranges::find(terms.squares, square) != terms.squares.end();
    };
    // The breath has stopped half way.
    if (!owns(paused.Square)) Runner::RestorePathSquare(paused.Square);
    for (const auto& each : players) {
        if (!owns(LedAddressing::NormalizeSquare(each->curPos))) continue;
        Runner::StopPersistentBuffActor(*each, false);
        if (terms.stopsSeals) Runner::StopChaFengBreath(*each);
    }
    engine::Ref<LedMgr> lights;
    const bool hasLights = LedMgr::TryGetExisting(lights);
    for (const int square : terms.squares) {
        if (hasLights) lights->BoardLedController().StopPlotAnim(square);
        LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square), false);
    }
}

void BoardTakeover::Show(const LedColors& frame) const {
    const auto send = [&frame] { LedTransport::SendBoardColorsTogether(frame); };
    switch (terms.owner) {
        case Owner::ChargeConvergence:
            return LedTransport::WriteChargeConvergence(send);
        case Owner::SkyDeed:
            return LedTransport::WriteSkyDeed(send);
        case Owner::FreezeHail:
            return LedTransport::WriteFreezeHailFrame(frame);
        case Owner::MysteryConsortium:
            return LedTransport::WriteMysteryConsortiumFrame(frame);
        case Owner::AlienAbduction:
            return LedTransport::WriteAlienAbduction(send);
        case Owner::Tornado:
            return send();
    }
}

void BoardTakeover::Play(const std::function<int()>& start) {
    const auto keep = [&] { effects.Add(LedEffect(start())); };
    if (terms.owner == Owner::ChargeConvergence) LedTransport::WriteChargeConvergence(keep);
    if (terms.owner == Owner::SkyDeed) LedTransport::WriteSkyDeed(keep);
    if (terms.owner == Owner::Tornado) keep();
}

// Breaths don't start while somebody owns the board, so the owner goes first.
void BoardTakeover::Restore() {
    effects.Stop();
    SetOwned(false);
    if (terms.restoresProperties) {
        Runner::RestoreEventBoardStateTogether(terms.squares);
    } else {
        LedColors colors;
        for (const int square : AllSquares()) Runner::AddRestoredPathColor(colors, square);
        LedStateStore::Instance().SetColors(colors);
        LedTransport::SendBoardPathColorsTogether(colors);
    }
    Runner::RefreshAllWuGuiActors(players);
    if (terms.stopsSeals) Runner::RefreshAllChaFengActors(players);
    Runner::CompleteCurrentPositionEffect(player, paused, {}, terms.stage);
    if (!terms.endLog.empty()) engine::LogInfo("{0}", terms.endLog);
}

}  // namespace Zantor
