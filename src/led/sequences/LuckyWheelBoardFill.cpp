#include "led/sequences/LuckyWheelBoardFill.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "foundation/RuntimeShutdown.h"
#include "game/flow/GameControlMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedBoardEffectAdapter.h"
#include "led/engine/LedStateStore.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

constexpr int SquareCount = LedAddressing::SquareCount;
constexpr RGBColor Green = {82, 214, 164}, Gold = {255, 204, 80}, Purple = {168, 96, 242};
constexpr RGBColor Blue = {73, 178, 247}, Pink = {255, 105, 127};
constexpr std::array Sectors = {Green, Gold,   Purple, Blue,  Purple, Green,
                                Gold,  Purple, Blue,   Green, Blue,   Pink};
constexpr std::array<RGBColor, 6> PrisonSlots = {
    {{28, 211, 219}, {249, 117, 62}, {108, 114, 255}, {176, 223, 58}, {239, 69, 168}, {79, 165, 255}}};
constexpr int PrisonSlotCount = static_cast<int>(PrisonSlots.size());

}  // namespace

RGBColor LuckyWheelBoardFill::GetPrisonSlotColor(int slot) {
    return PrisonSlots[static_cast<std::size_t>((slot % PrisonSlotCount + PrisonSlotCount) %
                                                PrisonSlotCount)];
}

// A square takes ten degrees, and changes when the wheel is half way through it.
int LuckyWheelBoardFill::GetOffset(float clockwiseDegrees) {
    float turned = clockwiseDegrees + 5;
    turned = std::clamp(turned - std::floor(turned / 360) * 360, 0.0f, 360.0f);
    return static_cast<int>(turned / 10);
}

LedColors LuckyWheelBoardFill::BuildFrame(float clockwiseDegrees) {
    const int offset = GetOffset(clockwiseDegrees);
    LedColors frame;
    for (int square = 0; square < SquareCount; ++square) {
        const int onWheel = LedAddressing::NormalizeSquare(square - offset);
        frame.emplace_back(LedAddressing::PathLed(square), Sectors[static_cast<std::size_t>(onWheel / 3)]);
    }
    return frame;
}

void LuckyWheelBoardFill::Start() {
    if (owner && owner != this) owner->Stop();
    if (LedTransport::DiagnosticMode || LedTransport::WinnerWriteBlocked()) return;
    awaitingClose = nullptr;
    owner = this;
    LedBoardOwners::WheelFill.Active = true;
    nextFrameTime = 0;
    lastFrameKey = -1;
    LedSequenceRunner::ForceStopTurnStartBreath();
    LedSequenceRunner::StopActiveArriveDestinationBreath(false);
    for (int square = 0; square < SquareCount; ++square) {
        LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square));
    }
}

bool LuckyWheelBoardFill::ShouldSendFrame(int frameKey, double now, bool force) {
    if (owner != this) return false;
    if (!force && (now < nextFrameTime || frameKey == lastFrameKey)) return false;
    lastFrameKey = frameKey;
    nextFrameTime = now + FrameInterval;
    return true;
}

void LuckyWheelBoardFill::SetAngle(float clockwiseDegrees, double now, bool force) {
    if (ShouldSendFrame(GetOffset(clockwiseDegrees), now, force)) SendFrame(BuildFrame(clockwiseDegrees));
}

void LuckyWheelBoardFill::SetPrisonHighlights(int left, int right, double now, bool force) {
    if (!ShouldSendFrame(left * PrisonSlotCount + right, now, force)) return;
    constexpr int Half = SquareCount / 2, DimmedBy = 6;
    LedColors frame;
    for (int square = 0; square < SquareCount; ++square) {
        const int slot = square % Half * PrisonSlotCount / Half;
        RGBColor color = GetPrisonSlotColor(slot);
        if (slot != (square < Half ? left : right)) {
            color = {color.R / DimmedBy, color.G / DimmedBy, color.B / DimmedBy};
        }
        frame.emplace_back(LedAddressing::PathLed(square), color);
    }
    SendFrame(frame);
}

void LuckyWheelBoardFill::SendFrame(const LedColors& frame) {
    ++LedBoardOwners::WheelFill.WriteDepth;
    const engine::Finally outside([] { --LedBoardOwners::WheelFill.WriteDepth; });
    LedTransport::SendBoardPathColorsTogether(frame);
}

void LuckyWheelBoardFill::FinishSpin() {
    if (owner != this) return;
    Release();
    awaitingClose = this;
    RestoreBoard();
}

void LuckyWheelBoardFill::Stop() {
    if (owner != this && awaitingClose != this) return;
    Release();
    RestoreBoard();
}

void LuckyWheelBoardFill::Release() {
    owner = awaitingClose = nullptr;
    LedBoardOwners::WheelFill = {};
}

void LuckyWheelBoardFill::RestoreBoard() {
    if (RuntimeShutdown::IsStopping() || LedTransport::WinnerWriteBlocked() || LedTransport::DiagnosticMode) {
        return;
    }
    // While a move is shown, its path is among the known colours.
    const bool showsGame =
        GameControlMgr::haveInstance() && !LedSequenceRunner::AmbientPositionLightsSuppressed();
    auto& known = LedStateStore::Instance();
    LedColors colors;
    for (int square = 0; square < SquareCount; ++square) {
        const int led = LedAddressing::PathLed(square);
        if (LedBoardEffectAdapter::Instance().IsLedAnimated(led)) continue;
        colors.emplace_back(led, showsGame ? LedSequenceRunner::GetPlotRoundEffectColor(
                                                 LedSequenceRunner::GetPlotDataBySquare(square))
                                           : known.GetColor(led));
    }
    if (showsGame) known.SetColors(colors);
    LedTransport::SendBoardPathColorsTogether(colors);
    LedSequenceRunner::RefreshAmbientPositionLights();
}

}  // namespace Zantor
