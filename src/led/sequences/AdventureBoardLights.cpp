#include "led/sequences/AdventureBoardLights.h"

#include <algorithm>
#include <stdexcept>

#include "devices/BleConnectMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/model/Ring.h"
#include "led/engine/LedBoardEffectAdapter.h"
#include "led/engine/LedBoardOwners.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedStateStore.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

constexpr int SquareCount = Ring::Count;
constexpr int LedsPerRequest = 20;

bool Contains(const std::vector<int>& squares, int square) {
    return std::ranges::find(squares, square) != squares.end();
}
std::string GetNativeDiagnostics() {
    return BleConnectMgr::haveInstance() ? BleConnectMgr::Instance()->GetTransportDiagnostics()
                                         : "no-connection";
}
int RequestsFor(int ledCount) {
    return (ledCount + LedsPerRequest - 1) / LedsPerRequest;
}

}  // namespace

AdventureBoardLights::Squares AdventureBoardLights::PrepareCandidates(const Squares& candidates, int target) {
    if (target < 0 || target >= SquareCount) throw std::out_of_range("target");
    Squares prepared;
    for (int square : candidates)
        if (square >= 0 && square < SquareCount && !Contains(prepared, square)) prepared.push_back(square);
    if (!Contains(prepared, target)) prepared.push_back(target);
    return prepared;
}

std::vector<AdventureBoardLights::Step> AdventureBoardLights::CreateSequence(
    const Squares& candidates, int target, engine::RandomGenerator& random) {
    std::vector<Step> steps{{.Delay = 0.2f}};
    const int count = static_cast<int>(candidates.size());
    int before = -1;
    for (int i = 0; i < SwitchCount; ++i) {
        // Never twice the same in a row.
        int next = count > 1 && before >= 0 ? random.Range(0, count - 1) : random.Range(0, count);
        if (count > 1 && before >= 0 && next >= before) ++next;
        before = next;
        steps.push_back(
            {.Square = candidates[next],
             .Delay = 0.28f - 0.23f * static_cast<float>(i) / static_cast<float>(SwitchCount - 1)});
    }
    for (int i = 0; i < BlinkCount; ++i)
        for (bool visible : {true, false}) steps.push_back({target, visible, 0.14f, false});
    steps.push_back({target, true, 0.16f, false});
    return steps;
}

LedColors AdventureBoardLights::BuildFrame(const Squares& candidates, const Step& step,
                                           const Squares& revealedTargets) {
    LedColors frame;
    for (int square = 0; square < SquareCount; ++square) {
        RGBColor color = LedColorPalette::Off;
        if (Contains(candidates, square)) {
            const bool together = !step.ShowCandidates && !revealedTargets.empty();
            const bool isHit = together ? Contains(revealedTargets, square) : square == step.Square;
            if (isHit && step.Visible) color = Green;
            if (!isHit && step.ShowCandidates) color = LedColorPalette::Path::White;
        }
        frame.emplace_back(square, color);
    }
    return frame;
}

LedColors AdventureBoardLights::BuildChanges(const LedColors& desired,
                                             const std::map<int, RGBColor>& previous) {
    LedColors changes;
    for (const auto& [led, color] : desired) {
        const auto known = previous.find(led);
        if (known == previous.end() || known->second != color) changes.emplace_back(led, color);
    }
    return changes;
}

int AdventureBoardLights::EstimateRequestBytes(int ledCount) {
    return ledCount < 1 ? 0 : ledCount * 4 + RequestsFor(ledCount) * 9 + 2;
}

// Without the squares a show runs through its steps all the same, and lights nothing.
bool AdventureBoardLights::TakeSquares() {
    if (owner) owner->Stop();
    if (LedTransport::DiagnosticMode || LedTransport::WinnerWriteBlocked()) return false;
    owner = this;
    LedBoardOwners::AdventureShow.Active = true;
    LedSequenceRunner::ForceStopTurnStartBreath();
    LedSequenceRunner::StopActiveArriveDestinationBreath(false);
    for (int square = 0; square < SquareCount; ++square)
        LedBoardEffectAdapter::Instance().StopActorsAffectingLed(square, false);
    return true;
}

void AdventureBoardLights::SendFrame(const LedColors& frame) {
    if (owner != this) return;
    const LedColors changes = BuildChanges(frame, lastFrame);
    if (changes.empty()) return;
    bool sent = false;
    {
        ++LedBoardOwners::AdventureShow.WriteDepth;
        const engine::Finally outside([] { --LedBoardOwners::AdventureShow.WriteDepth; });
        sent = LedTransport::TrySendBoardPathColorsTogether(changes);
    }
    const int count = static_cast<int>(changes.size());
    ++submittedFrames;
    submittedRequests += RequestsFor(count);
    submittedBytes += EstimateRequestBytes(count);
    failedFrames += !sent;
    lastFrame.clear();
    if (sent) lastFrame.insert(frame.begin(), frame.end());
}

engine::Routine AdventureBoardLights::Play(Squares candidateSquares, int targetSquare,
                                           Squares revealedTargets) {
    const Squares candidates = PrepareCandidates(candidateSquares, targetSquare);
    const std::vector<Step> steps = CreateSequence(candidates, targetSquare, random);
    lastFrame.clear();
    submittedFrames = submittedRequests = submittedBytes = failedFrames = 0;
    fastestStepMs = 0;
    const std::string nativeBefore = GetNativeDiagnostics();
    if (TakeSquares()) SendFrame(BuildFrame({}, {}, {}));

    for (const Step& step : steps) {
        const double sentAt = engine::Clock::RealTime();
        const double next = engine::Clock::Time() + step.Delay;
        SendFrame(BuildFrame(candidates, step, revealedTargets));
        co_await engine::Until([next] { return engine::Clock::Time() >= next; });
        if (step.Delay <= 0.0501f) fastestStepMs = (engine::Clock::RealTime() - sentAt) * 1000;
    }
    LogStatistics(nativeBefore);
}

void AdventureBoardLights::LogStatistics(const std::string& nativeBefore) const {
    engine::LogInfo(
        "[随机选地灯效][发送统计] editor={0}; 提交尝试帧={1}; 失败帧={2}; 灯控请求上限估算={3}; "
        "protobuf字节上限估算={4}; 50ms步骤实际App间隔={5:F1}ms（非棋盘收包间隔）; "
        "原生快照包含连接全部通信; nativeBefore=({6}); nativeAfter=({7})",
        false, submittedFrames, failedFrames, submittedRequests, submittedBytes, fastestStepMs, nativeBefore,
        GetNativeDiagnostics());
}

void AdventureBoardLights::Stop() {
    if (owner != this) return;
    owner = nullptr;
    LedBoardOwners::AdventureShow = {};
    LedColors known;
    for (int square = 0; square < SquareCount; ++square)
        known.emplace_back(square, LedStateStore::Instance().GetColor(square));
    LedTransport::SendBoardPathColorsTogether(known);
    LedSequenceRunner::RefreshAmbientPositionLights();
}

}  // namespace Zantor
