// The one sender of requests to the board, and receiver of what it reports.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "devices/SpecialDiceMgr.h"
#include "foundation/SingletonMono.h"
#include "game/GameTypes.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {

struct PlayerData;

class MessageProcessor : public SingletonMono<MessageProcessor> {
public:
    bool diceResultHandled = false;  // a result of the current roll has been taken

    // The dice reports of the current roll no longer count: a card is used instead.
    void CancelDiceForMainCardUse() {}

    void ResetButtonState() {}  // no button is held

    void Reset() {}
    void ResetDeviceIds() {}
    void ResetDice() {}
    void LoadDeviceIdsFromSaveData() {}
    void StopPieceMovement() {}
    void BeginPieceMoveWindow() {}
    bool HasCompletedDestinationSelectionMove() const { return false; }
    void ClearPieceMoveObservationsForCharge() {}

    // The first device that needs charging, as far as its last report tells.
    std::optional<DiceBattery> TryGetLowBatteryDice() const { return std::nullopt; }
    std::optional<unsigned> TryGetLowBatteryPiece(const std::shared_ptr<PlayerData>& player) const {
        return std::nullopt;
    }
    std::string GetLatestDeviceBatterySummary() const { return ""; }

    static bool IsDiceInputAllowed(GameMainProcedure mainProcedure, BindDiceProcedure bindDiceProcedure,
                                   PlayGameProcedure state);

    // False when it can't be sent. The callback gets none when the board did not answer in time.
    using ResponseCallback = std::function<void(const Protocol::Response* response)>;
    bool RequestDeviceInfo(Protocol::DeviceType type, ResponseCallback callback, int timeoutMilliseconds) {
        return false;
    }

    // From the smart dice: the index is 0 or 1. Tests of the dice listen here.
    virtual void HandleSpecialDiceReport(int index, const Protocol::DiceStatus& report) {}
    void OnDiceInputModeChanged() {}  // the throws come from other dice from now on
    void ResetDiceInputSource() {}
};

}  // namespace Zantor
