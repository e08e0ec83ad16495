#include "bots/BotPositionLights.h"

#include <array>
#include <cmath>

#include "bots/BotLog.h"
#include "bots/BotStrategySettings.h"
#include "devices/FirmwareCompatibility.h"
#include "engine/core/Clock.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/TreasureCardService.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedStateStore.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

constexpr int TreasureColorIntervalMs = 100;
constexpr double TreasureStep = TreasureColorIntervalMs / 1000.0, RetrySeconds = 1;
constexpr int Beats = 120;  // a number that two to six colours divide, each with its dark beat
constexpr int EffectBit = 1 << 8;

constexpr std::array<LedTransport::Keyframe, 8> TreasureFrames = {{
    {0, {255, 187, 0}},
    {32, {144, 217, 59}},
    {64, {60, 255, 0}},
    {96, {124, 239, 69}},
    {128, {251, 222, 0}},
    {160, {253, 147, 77}},
    {192, {255, 58, 169}},
    {224, {254, 125, 82}},
}};

bool IsAnimated(int led, int exceptActor = -1) {
    return LedBoardEffectAdapter::Instance().IsLedAnimatedExcept(led, exceptActor);
}

bool IsInUse(int square, int exceptActor = -1) {
    return IsAnimated(LedAddressing::PathLed(square), exceptActor) ||
           LedSequenceRunner::AreAmbientLightsHidden(square);
}

}  // namespace

void BotPositionLights::Tick(bool visible, const Players& players, const Player& movingPlayer,
                             int movingSquare) {
    if (LedSequenceRunner::IsBoardPresentationActive() || LedSequenceRunner::IsLightShowActive())
        return StandAside();
    LedSequenceRunner::RefreshAmbientPositionLights();
    if (!visible || LedSequenceRunner::AmbientPositionLightsSuppressed()) return Clear();
    AdvanceClocks();

    const Player turnPlayer = GameControlMgr::Instance()->CurPlayerData();
    desired.clear();
    ReleaseTreasureActors(turnPlayer, movingSquare);
    for (int square = 0; square < ConfigMgr::PlotCount; ++square) {
        const Square seen = Look(square, players, movingPlayer, turnPlayer);
        if (square != movingSquare && (seen.isTreasure || !seen.colors.empty())) Show(seen);
    }
    for (const int led : displayed) {
        if (desired.contains(led)) continue;
        if (led != movingSquare) Restore(led);
        lastColors.erase(led);
    }
    displayed = desired;
}

// Whoever has the board now gives it back as it should be.
void BotPositionLights::StandAside() {
    StopTreasureActors();
    displayed.clear();
    lastColors.clear();
    nextFrame = nextTreasureFrame = 0;
    treasurePhase = -1;
}

void BotPositionLights::Clear() {
    StopTreasureActors();
    for (const int led : displayed) Restore(led);
    displayed.clear();
    lastColors.clear();
    sharedRoles.clear();
    nextFrame = nextTreasureFrame = 0;
    phase = treasurePhase = -1;
}

void BotPositionLights::AdvanceClocks() {
    const double now = engine::Clock::UnscaledTime();
    beatIsDue = now >= nextFrame;
    if (beatIsDue) {
        nextFrame = now + std::max(0.2f, BotStrategySettings::Current().positionColorInterval) * 0.5;
        phase = (phase + 1) % Beats;
    }
    // Frames that come late skip colours, so that all treasures keep one pace.
    treasureIsDue = now >= nextTreasureFrame;
    if (treasureIsDue) {
        if (treasurePhase < 0) nextTreasureFrame = now;
        const int steps = static_cast<int>((now - nextTreasureFrame) / TreasureStep) + 1;
        nextTreasureFrame += steps * TreasureStep;
        treasurePhase = (treasurePhase + steps) % static_cast<int>(TreasureFrames.size());
    }
    retryIsDue = now >= nextTreasureRetry;
    if (retryIsDue) nextTreasureRetry = now + RetrySeconds;
}

// --- Who shares a square

BotPositionLights::Square BotPositionLights::Look(int square, const Players& players,
                                                  const Player& movingPlayer, const Player& turnPlayer) {
    Square seen{square, LedAddressing::PathLed(square),
                TreasureCardService::GetHintOffset(turnPlayer, square) >= 0};
    Player bot;
    int people = 0, roles = 0;
    for (const Player& player : players) {
        if (!player || player == movingPlayer || player->roleId < 1 ||
            LedAddressing::NormalizeSquare(player->curPos) != square)
            continue;
        ++people;
        roles |= 1 << player->roleId;
        seen.colors.push_back(LedColorPalette::Player::ByRoleId(player->roleId));
        if (player->isBot && !bot) bot = player;
    }
    if (!bot) {
        seen.colors.clear();
        sharedRoles.erase(square);
        return seen;
    }
    const auto plot = LedSequenceRunner::GetPlotDataBySquare(square);
    const bool hasEffect = plot && plot->HasBoardEffect();
    if (hasEffect) {
        const RGBColor color = LedSequenceRunner::GetPlotRoundEffectColor(plot);
        if (color != LedColorPalette::Off) seen.colors.push_back(color);
        roles |= EffectBit;
    }
    LogSharing(square, bot, people, roles, hasEffect);
    return seen;
}

void BotPositionLights::LogSharing(int square, const Player& bot, int people, int roles, bool hasEffect) {
    if (people < 2 && !hasEffect) {
        sharedRoles.erase(square);
        return;
    }
    if (std::exchange(sharedRoles[square], roles) != roles &&
        BotStrategySettings::Current().logPositionLights)
        BotLog::Write(bot, engine::Format("地块{0}：{1}名玩家{2}交替闪烁", square, people,
                                          hasEffect ? "及地块效果" : ""));
}

// --- What the square shows

void BotPositionLights::Show(const Square& square) {
    const int led = square.led;
    LedSequenceRunner::YieldPositionBreathToBot(square.square);
    if (treasureActors.contains(square.square)) {
        desired.insert(led);
        return;
    }
    if (IsInUse(square.square)) return;
    desired.insert(led);
    if (square.isTreasure && StartTreasureFill(square)) return;

    RGBColor color = LedColorPalette::Off;
    if (square.isTreasure)
        color = TreasureFrames[static_cast<std::size_t>(treasurePhase)].color;
    else if (phase % 2 == 0)
        color = square.colors[static_cast<std::size_t>(phase) / 2 % square.colors.size()];
    const auto last = lastColors.find(led);
    const bool isDue = square.isTreasure ? treasureIsDue : beatIsDue;
    if (!isDue && last != lastColors.end() && last->second == color) return;
    LedTransport::SetLed(led, color);
    lastColors[led] = color;
}

// The board does it by itself if it can and has a slot to spare.
bool BotPositionLights::StartTreasureFill(const Square& square) {
    if (!FirmwareCompatibility::SupportsFill() || (!retryIsDue && lastColors.contains(square.led)))
        return false;
    const LedEffect fill(LedBoardEffectAdapter::Instance().StartFill(
        square.square, 1, LedTransport::HardwareLedType::Square,
        TreasureColorIntervalMs * static_cast<int>(TreasureFrames.size()), TreasureFrames, true, true));
    if (!fill) return false;
    treasureActors[square.square] = fill;
    lastColors.erase(square.led);
    return true;
}

void BotPositionLights::ReleaseTreasureActors(const Player& turnPlayer, int movingSquare) {
    std::erase_if(treasureActors, [&](const auto& entry) {
        const auto& [square, fill] = entry;
        const int led = LedAddressing::PathLed(square);
        if (square != movingSquare && fill.IsCurrent() && FirmwareCompatibility::SupportsFill() &&
            TreasureCardService::GetHintOffset(turnPlayer, square) >= 0 && !IsInUse(square, fill.ActorId()))
            return false;
        fill.Stop();
        lastColors.erase(led);
        return true;
    });
}

void BotPositionLights::StopTreasureActors() {
    for (const auto& [square, fill] : std::exchange(treasureActors, {})) fill.Stop();
    nextTreasureRetry = 0;
}

RGBColor BotPositionLights::BackgroundColor(int led) {
    // The menu's board is dark, and its squares are those of the saved game.
    const bool isPlaying = GameControlMgr::haveInstance() &&
                           GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame;
    if (isPlaying && LedAddressing::GetKind(led) == LedLightKind::Path &&
        !LedSequenceRunner::AmbientPositionLightsSuppressed() &&
        !LedSequenceRunner::AreAmbientLightsHidden(led))
        if (const auto plot = LedSequenceRunner::GetPlotDataBySquare(led); plot && plot->HasBoardEffect())
            return LedSequenceRunner::GetPlotRoundEffectColor(plot);
    return LedStateStore::Instance().GetColor(led);
}

void BotPositionLights::Restore(int led) {
    if (!IsAnimated(led)) LedTransport::SetLed(led, BackgroundColor(led));
}

}  // namespace Zantor
