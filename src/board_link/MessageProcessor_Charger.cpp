// What lies on the charger: it binds a device while a game is set up, and charges it during play.
//
// The board repeats its report while a device stays there, and each repeat carries the new level. So nothing
// here may count on being called once for a placement.
#include "board_link/MessageProcessor.h"
#include "engine/core/Log.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/GameUtil.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "protocol/Messages.h"
#include "ui/panels/setup/UIBindRole.h"
#include "ui/panels/setup/UIDiceChargeTips.h"
#include "ui/panels/setup/UIPieceChargeTips.h"
#include "ui/panels/setup/UIRoleSkill.h"

namespace Zantor {

using engine::Format;
using engine::LogInfo;
using Protocol::ChargerStatus;

namespace {

enum DeviceKind { NoDevice = -1, PieceDevice = 0, DieDevice = 1 };  // as the game's events have it

void TellBatteryLevel(DeviceKind kind, int param, unsigned power) {
    BatteryLevelChanged event;
    event.type = kind;
    event.param = param;
    event.power = static_cast<int>(power);
    GameEventMgr::BroadcastNow(event);
}

void TellRemoved(DeviceKind kind, int param) {
    DeviceRemovedChargeEvent event;
    event.type = kind;
    event.param = param;
    GameEventMgr::BroadcastNow(event);
}

bool IsFull(unsigned power) {
    return GameUtil::IsBatteryPowerMax(static_cast<int>(power));
}

bool IsBindingPiece() {
    const auto control = GameControlMgr::Instance();
    const auto procedure = control->BindPieceProcedure();
    return control->MainProcedure() == GameMainProcedure::BindPiece &&
           (procedure == BindPieceProcedure::WaitPiecePlacedCharge ||
            procedure == BindPieceProcedure::PieceCharging);
}

bool IsBindingDie() {
    const auto control = GameControlMgr::Instance();
    const auto procedure = control->BindDiceProcedure();
    return control->MainProcedure() == GameMainProcedure::BindDice &&
           (procedure == BindDiceProcedure::WaitDiceCharge || procedure == BindDiceProcedure::DiceCharging);
}

}  // namespace

bool MessageProcessor::IsDeviceOnCharge(Protocol::DeviceType type, std::uint32_t hardwareId) const {
    return _chargerDevice.Is(type, hardwareId);
}

void MessageProcessor::HandleChargerEvent(const ChargerStatus& report, bool replay) {
    const bool isConnected = report.state() == ChargerStatus::CONNECTED;
    const Protocol::DeviceType type = report.dev_type();
    const std::uint32_t id = report.dev_id();
    const unsigned power = report.has_battery_level() ? report.battery_level() : NoPower;
    // Who lies there is not known yet: nothing is decided, and what was decided before still holds.
    const bool isUnnamed = isConnected && !(report.has_dev_type() && report.has_dev_id());

    if (!isUnnamed) ++_chargerReportVersion;
    if (UIRoleSkill::IsBindingInputBlocked()) return isUnnamed ? void() : DeferChargerReport(report);
    if (!isUnnamed) _deferredBindingChargerStatus.reset();
    if (SpecialDiceMgr::IsEnabled()) {
        if (GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::BindDice) return;
        if (type == Protocol::DICE) {
            if (_chargerDevice.IsConnected && _chargerDevice.Type == Protocol::PIECE)
                HandleDeviceChargeDisconnect();
            _chargerDevice = {};
            _holdPressedPromptPlayed = false;
            return;
        }
    }
    LogInfo("充电口信息 state: {0} devId : {1} type : {2}  power : {3}", Protocol::ValueName(report.state()),
            id, Protocol::ValueName(type), power);

    const bool changed =
        isConnected && !isUnnamed && _chargerDevice.IsConnected && !_chargerDevice.Is(type, id);
    if ((report.state() != ChargerStatus::DETECTED && !isConnected) || changed)
        _holdPressedPromptPlayed = false;
    PromptToHoldPressed(report, replay);
    if (isUnnamed) return;

    if (_chargerDevice.IsConnected) {
        if (!isConnected || changed) HandleDeviceChargeDisconnect();
    } else if (!isConnected && report.state() != ChargerStatus::DETECTED &&
               ChargerStatus::State_IsValid(report.state())) {
        Post([] { TellRemoved(NoDevice, -1); });
    }
    if (report.state() == ChargerStatus::STALLED)
        SoundMgr::Instance()->PlaySystemVoice(SystemVoice::ChargeException);
    if (report.state() == ChargerStatus::DETECTED)
        Post([] { GameEventMgr::BroadcastNow(DevicePlaceChargeEvent()); });

    _chargerDevice = {id, type, power, isConnected};
    if (!isConnected) return;
    CacheBatteryLevel(type, id, power);
    RegisterDeviceId(type, id);
    if (type == Protocol::PIECE) ProcessPieceChargePlacement();
    if (type == Protocol::DICE) ProcessDiceChargePlacement();
}

// A role introduces its skill: only the latest report counts afterwards.
void MessageProcessor::DeferChargerReport(const ChargerStatus& report) {
    _deferredBindingChargerStatus = report;
    if (report.state() == ChargerStatus::CONNECTED && _chargerDevice.Is(report.dev_type(), report.dev_id()))
        return;
    _holdPressedPromptPlayed = false;
    _bindingPieceContactDeviceId.reset();
}

// --- The prompt to hold a device pressed, once for each contact and only for a panel that waits for it.

void MessageProcessor::PromptToHoldPressed(const ChargerStatus& report, bool replay) {
    const bool isDetected = report.state() == ChargerStatus::DETECTED;
    if ((!isDetected && report.state() != ChargerStatus::CONNECTED) || _holdPressedPromptPlayed) return;
    std::optional<Protocol::DeviceType> type;
    std::optional<std::uint32_t> id;
    if (report.has_dev_type() && report.dev_type() != Protocol::CHARGER) type = report.dev_type();
    if (report.has_dev_id()) id = report.dev_id();

    UIPanelBase* panel = GetHoldPromptPanel(type, id);
    const bool complete = (isDetected && !SpecialDiceMgr::IsEnabled()) || (type && id);
    _holdPressedPromptPlayed = replay || complete || !panel;
    if (!_holdPressedPromptPlayed) return;
    const int contact = ++_holdPromptContactVersion;
    if (replay || !complete || !panel) return;

    const auto canStart = [self = engine::Ref<MessageProcessor>(this),
                           shown = engine::Ref<UIPanelBase>(panel), version = panel->BotShowVersion(),
                           contact, type, id] {
        if (!self || !self->_holdPressedPromptPlayed || self->_holdPromptContactVersion != contact ||
            !shown || shown->BotShowVersion() != version)
            return false;
        auto typeNow = type;
        auto idNow = id;
        if (const ChargerDevice& device = self->_chargerDevice; device.IsConnected) {
            typeNow = typeNow.value_or(device.Type);
            idNow = idNow.value_or(device.HardwareId);
        }
        return self->GetHoldPromptPanel(typeNow, idNow) == shown.Get();
    };
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseHoldPressed, nullptr, canStart);
}

UIPanelBase* MessageProcessor::GetHoldPromptPanel(std::optional<Protocol::DeviceType> type,
                                                  std::optional<std::uint32_t> id) const {
    if (UIRoleSkill::IsBindingInputBlocked()) return nullptr;
    const auto ui = GameUIMgr::Instance();
    const auto open = [&](const char* name) { return ui->IsActive(name) ? ui->GetPanel(name) : nullptr; };
    if (!type || type == Protocol::PIECE) {
        auto* tips = dynamic_cast<UIPieceChargeTips*>(open("UIPieceChargeTips"));
        if (tips && tips->AcceptsChargePrompt(id)) return tips;
        if (IsBindingPiece()) {
            if (UIPanelBase* panel = open("UIBindRole")) {
                const auto* role = dynamic_cast<UIBindRole*>(panel);
                return role && role->IsRevealing() ? nullptr : panel;
            }
            if (UIPanelBase* panel = open("UIBindPiece")) return panel;
        }
    }
    if (SpecialDiceMgr::IsEnabled() || (type && type != Protocol::DICE)) return nullptr;
    std::optional<int> index;
    if (id) index = GetDiceIndexByHardwareId(*id);
    auto* tips = dynamic_cast<UIDiceChargeTips*>(open("UIDiceChargeTips"));
    if (tips && tips->AcceptsChargePrompt(index)) return tips;
    return IsBindingDie() ? open("UIBindDice") : nullptr;
}

// --- Removal. The record is brought up to date by the report that says so.

void MessageProcessor::HandleDeviceChargeDisconnect() {
    const std::uint32_t id = _chargerDevice.HardwareId;
    const bool isDie = _chargerDevice.Type == Protocol::DICE;
    if (isDie && SpecialDiceMgr::IsEnabled()) return;
    _chargeCompleteEvents.erase(id);
    LogInfo("[Charger] Device disconnected. Type={0}, HardwareId={1}",
            Protocol::ValueName(_chargerDevice.Type), id);
    const int device = static_cast<int>(id);
    if (isDie) {
        PostForBoardDice([=, index = GetDiceIndexByHardwareId(id)] {
            MessageCenterMgr::Instance()->OnDiceRemovedCharge(device);
            TellRemoved(DieDevice, index);
        });
        if (!IsFull(_chargerDevice.Power)) GiveBackDicePlace(id);
        return;
    }
    if (_chargerDevice.Type == Protocol::PIECE) {
        _bindingPieceContactDeviceId.reset();
        _pieceMotionSync.PieceRemovedFromCharger(id);
        Post([=] { MessageCenterMgr::Instance()->OnPieceRemovedCharge(device); });
    }
    Post([=] { TellRemoved(PieceDevice, static_cast<int>(id + 1)); });  // of any kind, with any id
}

// --- Pieces.

void MessageProcessor::ProcessPieceChargePlacement() {
    // Nobody holds it any more, though it doesn't say so itself.
    _pieceStatusDic.erase(GetPieceIndexByHardwareId(_chargerDevice.HardwareId));
    _menuHeldPieces.erase(_chargerDevice.HardwareId);
    if (GameControlMgr::Instance()->MainProcedure() != GameMainProcedure::BindPiece) return OnPieceCharging();
    if (UIRoleSkill::IsBindingInputBlocked()) return;
    Post([this, device = _chargerDevice, version = _chargerReportVersion,
          introduction = UIRoleSkill::introductionVersion] {
        if (version == _chargerReportVersion && introduction == UIRoleSkill::introductionVersion &&
            !UIRoleSkill::IsBindingInputBlocked() && _chargerDevice.Is(Protocol::PIECE, device.HardwareId) &&
            IsBindingPiece())
            HandleBindPieceChargePlacement(GetPieceIndexByHardwareId(device.HardwareId), device.HardwareId,
                                           device.Power);
    });
}

void MessageProcessor::HandleBindPieceChargePlacement(int index, std::uint32_t id, unsigned power) {
    const auto control = GameControlMgr::Instance();
    const auto center = MessageCenterMgr::Instance();
    const int device = static_cast<int>(id), roleId = device + 1;
    const Player current = control->CurPlayerData();
    const Player owner = control->PlayerMgr().GetPlayerDataByRoleId(roleId);
    const bool isSameContact = std::exchange(_bindingPieceContactDeviceId, id) == id;
    if (owner && owner != current) {
        if (power != NoPower) TellBatteryLevel(PieceDevice, roleId, power);
        if (isSameContact) return;
        SoundMgr::Instance()->PlaySystemVoice(SystemVoice::ChargeSamePiece);
        return engine::LogWarning(
            "[BindPiece] Duplicate piece contact. deviceId={0}, boundIndex={1}, currentIndex={2}", id,
            owner->index, control->GameControlData()->curPlayerIndex);
    }
    const auto isCharging = [&] {
        return control->BindPieceProcedure() == BindPieceProcedure::PieceCharging;
    };
    if (!isCharging() || !current || current->roleId != roleId)
        center->OnPiecePlacedCharge(index, device, static_cast<int>(power));
    if (power != NoPower) TellBatteryLevel(PieceDevice, roleId, power);
    if (isCharging() && IsFull(power)) center->OnPieceChargeDone(device);
}

void MessageProcessor::OnPieceCharging() {
    const std::uint32_t id = _chargerDevice.HardwareId;
    const unsigned power = _chargerDevice.Power;
    PlayRuntimeChargeDoneSound();
    if (power == NoPower) return;
    Post([this, id, power, now = _pieceDiagnostics.NowMs()] {
        // The player may take the piece from here straight to its destination.
        const int device = static_cast<int>(id);
        if (IsFull(power) && GameControlMgr::Instance()->IsWaitingForMovePieceCharge(device) &&
            !(_destinationSelectionMove && _destinationSelectionMove->ChargeFullAtMs) &&
            BeginDestinationSelection() != 0) {
            _destinationSelectionMove->ChargeFullAtMs = now;
            _destinationSelectionMove->TargetPlot = _destinationSelectionMove->Player->nextPos;
        }
        TellBatteryLevel(PieceDevice, device + 1, power);
    });
}

// --- Dice.

bool MessageProcessor::IsCurrentBoardDiceSource(int version) const {
    return !SpecialDiceMgr::IsEnabled() && version == _diceInputSourceVersion;
}

void MessageProcessor::PostForBoardDice(Step step) {
    Post([this, step = std::move(step), version = _diceInputSourceVersion] {
        if (IsCurrentBoardDiceSource(version)) step();
    });
}

void MessageProcessor::ProcessDiceChargePlacement() {
    if (SpecialDiceMgr::IsEnabled()) return;
    const std::uint32_t id = _chargerDevice.HardwareId;
    const int index = GetDiceIndexByHardwareId(id);
    if (index < 0) return;
    judge_.ForgetDie(index);  // nobody throws it, and it doesn't say so either
    if (GameControlMgr::Instance()->MainProcedure() != GameMainProcedure::BindDice)
        return OnDiceCharging(index);
    PostForBoardDice([=, this, power = _chargerDevice.Power] { ProcessBindingDiceCharge(index, id, power); });
}

void MessageProcessor::ProcessBindingDiceCharge(int index, std::uint32_t id, unsigned power) {
    if (!IsBindingDie()) return;
    const auto center = MessageCenterMgr::Instance();
    center->OnDicePlacedCharge(index, static_cast<int>(id), static_cast<int>(power));
    if (power != NoPower) TellBatteryLevel(DieDevice, index, power);
    if (IsFull(power)) center->OnDiceChargeDone(index, static_cast<int>(id));
}

void MessageProcessor::OnDiceCharging(int index) {
    if (SpecialDiceMgr::IsEnabled()) return;
    PlayRuntimeChargeDoneSound();
    const unsigned power = _chargerDevice.Power;
    if (power != NoPower) PostForBoardDice([=] { TellBatteryLevel(DieDevice, index, power); });
}

// Once for each placement.
void MessageProcessor::PlayRuntimeChargeDoneSound() {
    if (GameControlMgr::Instance()->MainProcedure() != GameMainProcedure::PlayGame ||
        !IsFull(_chargerDevice.Power) || !_chargeCompleteEvents.insert(_chargerDevice.HardwareId).second)
        return;
    Post([] { SoundMgr::Instance()->PlayShortSound(ShortSound::ChargeDone); });
}

// --- Panels that open later than the device was placed.

void MessageProcessor::ResumePieceChargeBinding() {
    // Whether a piece is awaited doesn't matter: one that left during an introduction must not seem to lie
    // there for ever.
    if (UIRoleSkill::IsBindingInputBlocked() ||
        GameControlMgr::Instance()->MainProcedure() != GameMainProcedure::BindPiece)
        return;
    if (const auto report = std::exchange(_deferredBindingChargerStatus, std::nullopt)) {
        LogInfo("[BindPiece] Resume latest charger report. state={0}, deviceId={1}, type={2}",
                Protocol::ValueName(report->state()), report->dev_id(),
                Protocol::ValueName(report->dev_type()));
        HandleChargerEvent(*report, true);
    } else if (_chargerDevice.IsConnected && _chargerDevice.Type == Protocol::PIECE) {
        ProcessPieceChargePlacement();
    }
}

void MessageProcessor::ResumeDiceChargeBinding() {
    const auto control = GameControlMgr::Instance();
    if (control->MainProcedure() == GameMainProcedure::BindDice &&
        control->BindDiceProcedure() == BindDiceProcedure::WaitDiceCharge && _chargerDevice.IsConnected &&
        _chargerDevice.Type == Protocol::DICE)
        ProcessDiceChargePlacement();
}

void MessageProcessor::ReplayCurrentChargePower() {
    if (!_chargerDevice.IsConnected) return;
    if (_chargerDevice.Type == Protocol::PIECE) OnPieceCharging();
    RegisterDeviceId(_chargerDevice.Type, _chargerDevice.HardwareId);
    if (_chargerDevice.Type == Protocol::DICE)
        OnDiceCharging(GetDiceIndexByHardwareId(_chargerDevice.HardwareId));
}

// --- Batteries.

void MessageProcessor::CacheBatteryLevel(Protocol::DeviceType type, std::uint32_t id, unsigned level) {
    if (level > 100) return;
    if (type == Protocol::PIECE) _latestPieceBatteryLevels[id] = level;
    if (type == Protocol::DICE && !SpecialDiceMgr::IsEnabled()) _latestDiceBatteryLevels[id] = level;
}

void MessageProcessor::CheckDiceBatteryLevel(const Protocol::DiceStatus& report) {
    if (GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame &&
        report.battery_level() <= DiceLowPowerValue && GetDiceIndexByHardwareId(report.id()) >= 0)
        PostForBoardDice([] { GameControlMgr::Instance()->OnDiceBatteryLevelLow(); });
}

void MessageProcessor::CheckPieceBatteryLevel(const Protocol::PieceStatus& report) {
    if (GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame &&
        report.battery_level() <= LowPowerValue && GetPieceIndexByHardwareId(report.id()) >= 0)
        Post([roleId = static_cast<int>(report.id()) + 1] {
            GameControlMgr::Instance()->OnPieceBatteryLevelLow(roleId);
        });
}

std::optional<DiceBattery> MessageProcessor::TryGetLowBatteryDice() const {
    if (SpecialDiceMgr::IsEnabled()) return SpecialDiceMgr::TryGetLowBattery();
    for (std::size_t i = 0; i < _diceIds.size(); ++i) {
        const auto level = _latestDiceBatteryLevels.find(_diceIds[i]);
        if (level != _latestDiceBatteryLevels.end() && level->second <= DiceLowPowerValue)
            return DiceBattery{static_cast<int>(i), level->second};
    }
    return {};
}

std::optional<unsigned> MessageProcessor::TryGetLowBatteryPiece(const Player& player) const {
    if (!player || player->isBot || player->roleId < 1) return {};
    const auto id = static_cast<std::uint32_t>(player->roleId - 1);
    const auto level = _latestPieceBatteryLevels.find(id);
    if (GetPieceIndexByHardwareId(id) < 0 || level == _latestPieceBatteryLevels.end() ||
        level->second > LowPowerValue)
        return {};
    return level->second;
}

std::string MessageProcessor::GetLatestDeviceBatterySummary() const {
    const auto level = [](const std::map<std::uint32_t, unsigned>& levels, std::uint32_t id) {
        const auto found = levels.find(id);
        return found == levels.end() ? std::string("未上报") : Format("{0}%", found->second);
    };
    std::string text;
    for (std::uint32_t id = 0; id <= MessageCenterMgr::LastPieceId; ++id)
        text += Format("棋子{0}（硬件ID={1}）：{2}\n", id + 1, id, level(_latestPieceBatteryLevels, id));
    for (int index = 0; index < DiceRollJudge::DICE_COUNT; ++index) {
        if (index > 0) text += "\n";
        if (SpecialDiceMgr::IsEnabled()) {
            const auto battery = SpecialDiceMgr::TryGetBattery(index);
            text += Format("蓝牙骰子 {0}：{1}", SpecialDiceMgr::GetDiceLabel(index),
                           battery ? Format("{0}%", *battery) : "未连接或未上报");
        } else if (index < static_cast<int>(_diceIds.size())) {
            const std::uint32_t id = _diceIds[static_cast<std::size_t>(index)];
            text += Format("骰子{0}（硬件ID={1}）：{2}", index + 1, id, level(_latestDiceBatteryLevels, id));
        } else {
            text += Format("骰子{0}：未绑定，电量未知", index + 1);
        }
    }
    return text;
}

}  // namespace Zantor
