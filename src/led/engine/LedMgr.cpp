#include "led/engine/LedMgr.h"

#include <numeric>

#include "board_link/MessageProcessor.h"
#include "devices/BleConnectMgr.h"
#include "foundation/GameEventMgr.h"
#include "foundation/MainThreadQueueMgr.h"
#include "game/model/GameEvents.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"
#include "protocol/Messages.h"

namespace Zantor {

ZANTOR_CLASS(LedMgr, "Common.LedMgr");

using engine::LogInfo;
using engine::LogWarning;

void LedMgr::OnStarted() {
    GameEventMgr::AddListener(this, &LedMgr::OnPlayerBuffChanged);
    StartEffectQueryPolling();
}

void LedMgr::OnDestroyed() {
    _boardLedController.ResetRuntimeState();
    GameEventMgr::RemoveListener(this, &LedMgr::OnPlayerBuffChanged);
    StopEffectQueryPolling();
}

void LedMgr::OnPlayerBuffChanged(const PlayerBuffChangedEvent&) {
    LedSequenceRunner::RefreshCurrentPlayerPositionBreath(nullptr);
}

// --- Off

void LedMgr::ExtinguishAllLights(bool stopHardwareActors) {
    if (stopHardwareActors) StopAllHardwareActorEffects();
    LedAppEffectRunner::Instance().StopAll();
    _boardLedController.ResetRuntimeState();
    LedTransport::AllOff();
}

void LedMgr::StopAllHardwareActorEffects() {
    std::array<int, LedBoardEffectAdapter::MaxActorCount> all;
    std::iota(all.begin(), all.end(), 0);
    LedTransport::StopEffects(all);
    LedBoardEffectAdapter::Instance().ResetRuntimeState();
    _boardLedController.ResetRuntimeState();
    LogInfo("LedMgr 停止所有灯效演员id,0-9");
}

void LedMgr::ResetGameLighting(bool stopHardwareActors) {
    LedSequenceRunner::ResetRuntimeState();
    ExtinguishAllLights(stopHardwareActors);
    LogInfo("[LedMgr] Game lighting reset.");
}

// --- What the board plays

void LedMgr::StartEffectQueryPolling() {
    if (!_effectQueryCoroutine.IsRunning()) _effectQueryCoroutine = StartRoutine(PollEffects());
}

void LedMgr::StopEffectQueryPolling() {
    std::exchange(_effectQueryCoroutine, {}).Stop();
}

engine::Routine LedMgr::PollEffects() {
    for (;;) {
        engine::Ref<BleConnectMgr> link;
        const bool connected = BleConnectMgr::TryGetExisting(link) && link->IsConnected();
        if (connected) QueryEffects();
        co_await engine::Seconds(connected ? EFFECT_QUERY_INTERVAL_SECONDS
                                           : EFFECT_QUERY_CONNECT_WAIT_SECONDS);
    }
}

void LedMgr::QueryEffects() {
    const bool sent = MessageProcessor::Instance()->RequestEffectQuery(
        [self = engine::Ref<LedMgr>(this)](const Protocol::Response& response) {
            MainThreadQueueMgr::Enqueue([self, response] {
                if (self) self->LogEffectQueryResponse(&response);
            });
        },
        EffectQueryTimeoutMs);
    if (!sent) LogWarning("[LedMgr] 查询当前运行灯效列表请求发送失败");
}

namespace {

// Boards write these fields in more than one way.
std::vector<std::uint32_t> UnknownWords(const Protocol::EffectInfo& effect, int field) {
    const auto& fields = effect.GetReflection()->GetUnknownFields(effect);
    std::vector<std::uint32_t> fixed, varints;
    for (int i = 0; i < fields.field_count(); ++i) {
        const auto& each = fields.field(i);
        if (each.number() != field) continue;
        if (each.type() == google::protobuf::UnknownField::TYPE_FIXED32) fixed.push_back(each.fixed32());
        if (each.type() == google::protobuf::UnknownField::TYPE_VARINT) {
            varints.push_back(static_cast<std::uint32_t>(each.varint()));
        }
    }
    fixed.insert(fixed.end(), varints.begin(), varints.end());
    return fixed;
}

LedRunningEffectInfo ReadEffect(const Protocol::EffectInfo& effect) {
    constexpr int Param1Field = 2, ExtraField = 3;
    std::uint32_t param1 = effect.param1();
    bool hasParam1 = param1 != 0;
    if (const auto words = UnknownWords(effect, Param1Field); !hasParam1 && !words.empty()) {
        param1 = words.front();
        hasParam1 = true;
    }
    return LedRunningEffectInfo::FromProtocol(static_cast<LedTransport::HardwareEffectType>(effect.type()),
                                              param1, hasParam1, UnknownWords(effect, ExtraField));
}

}  // namespace

void LedMgr::LogEffectQueryResponse(const Protocol::Response* response) {
    if (!response) return LogWarning("[LedMgr] 查询当前运行灯效列表响应为空");
    if (response->status() != Protocol::OK) {
        return LogWarning("[LedMgr] 查询当前运行灯效列表失败: Status={0}",
                          Protocol::ValueName(response->status()));
    }
    _runningEffects.clear();
    _runningEffectsByActorId.clear();
    std::string lines;
    for (const auto& reported : response->effect_query().effects()) {
        const auto& effect = _runningEffects.emplace_back(ReadEffect(reported));
        if (effect.HasValidActorId()) _runningEffectsByActorId[effect.ActorId] = _runningEffects.size() - 1;
        lines += engine::Format("\n  {0}. {1}", _runningEffects.size(), effect.ToLogString());
    }
    if (_runningEffects.empty()) return LogInfo("[LedMgr] 当前运行灯效列表: 空");
    LogInfo("[LedMgr] 当前运行灯效列表: {0} 条{1}", _runningEffects.size(), lines);
}

const LedRunningEffectInfo* LedMgr::RunningEffect(int actorId) const {
    const auto found = _runningEffectsByActorId.find(actorId);
    return found == _runningEffectsByActorId.end() ? nullptr : &_runningEffects[found->second];
}

}  // namespace Zantor
