// The events that the game sends over the bus. Each is made by its sender, used for one broadcast and only
// read by its listeners. Players are named by role id, seats by index, squares by id.
#pragma once
#include "foundation/GameEventMgr.h"
#include "game/GameTypes.h"

namespace Zantor {

// Seat index of the player just added (the current player index when it was added).
struct AddPlayerEvent : GameEvent {
    int index = 0;
};

// Seat index of the player just removed.
struct RemovePlayer : GameEvent {
    int index = 0;
};

// Something was placed on the board's charger and is not yet identified.
struct DevicePlaceChargeEvent : GameEvent {};

// A device left the charger: type 1 = a die, param = its index in the list of registered dice ids (−1 when it
// is not registered); type 0 = a piece, param = its hardware id + 1, which is the role id bound to it; type
// −1 and param −1 = the charger reported an empty, stalled or short-circuited state while no device was
// connected on it.
struct DeviceRemovedChargeEvent : GameEvent {
    int type = 0, param = 0;
};

// A die was placed for binding: its index and the battery level it reported.
struct DicePlaceChargeEvent : GameEvent {
    DicePlaceChargeEvent(int index, int initPower) : index(index), initPower(initPower) {}
    int index = 0, initPower = 0;
};

// A die that is already bound was placed again; its hardware id.
struct DuplicateDiceChargeEvent : GameEvent {
    int deviceId = 0;
};

// The die being charged for binding was taken away before it was full.
struct DiceChargeCanceledEvent : GameEvent {
    int index = 0;
};

// The die being charged for binding is full.
struct DiceChargeDoneEvent : GameEvent {
    DiceChargeDoneEvent() = default;
    explicit DiceChargeDoneEvent(int index) : index(index) {}
    int index = 0;
};

// The piece of the player at this seat index is fully charged.
struct PieceChargeDoneEvent : GameEvent {
    int index = 0;
};

// The pending piece charge of the player at this seat index was cancelled.
struct PieceChargeCanceledEvent : GameEvent {
    int index = 0;
};

// The current player (seat index) was bound to a role through the piece placed on the charger, with the
// piece's battery level.
struct BindRoleEvent : GameEvent {
    BindRoleEvent() = default;
    BindRoleEvent(int index, int roleId, int initPower)
        : index(index), roleId(roleId), initPower(initPower) {}
    int index = 0, roleId = 0, initPower = 0;
};

// A human player's piece was put on the start square during start placement.
struct PiecePlacedStartEvent : GameEvent {
    int roleId = 0;
};

// Every player has a role and a charged piece.
struct AllRoleChargeDoneEvent : GameEvent {};

// A battery report: type 0 = a piece, param = its hardware id + 1 (role id); type 1 = a die, param = its
// index; power = the reported level.
struct BatteryLevelChanged : GameEvent {
    int type = 0, param = 0, power = 0;
};

// The two faces of an accepted roll; nothing in the game sends it.
struct ThrowDiceResult : GameEvent {
    int dice1 = 0, dice2 = 0;
};

// A board button was pressed; btnId is its mask 1, 2 or 4 (Btn1Msk, Btn2Msk, Btn3Msk of
// Zantor.Protocol.ButtonMask).
struct ClickBoardBtn : GameEvent {
    int btnId = 0;
};

// A prop card was swiped on the card reader; nothing in the game sends it.
struct SwipePropCardEvent : GameEvent {
    int cardId = 0;
};

// A role card was swiped on the card reader.
struct SwipeRoleCardEvent : GameEvent {
    int roleId = 0;
};

// This player's cash changed.
struct UpdateCashEvent : GameEvent {
    explicit UpdateCashEvent(int roleId) : roleId(roleId) {}
    int roleId = 0;
};

// This player's investment changed.
struct UpdateInvestEvent : GameEvent {
    explicit UpdateInvestEvent(int roleId) : roleId(roleId) {}
    int roleId = 0;
};

// This player's role charge changed.
struct UpdateRoleChargeEvent : GameEvent {
    explicit UpdateRoleChargeEvent(int roleId) : roleId(roleId) {}
    int roleId = 0;
};

// This player's held cards changed.
struct UpdateCardsEvent : GameEvent {
    explicit UpdateCardsEvent(int roleId) : roleId(roleId) {}
    int roleId = 0;
};

// The effects on this player changed; 0 means every player.
struct PlayerBuffChangedEvent : GameEvent {
    explicit PlayerBuffChangedEvent(int roleId) : roleId(roleId) {}
    int roleId = 0;
};

// The round number changed.
struct UpdateRoundEvent : GameEvent {};

// The rate changed.
struct UpdateRateEvent : GameEvent {};

// A piece was moved; the square it now stands on.
struct PlayerMoveEvent : GameEvent {
    explicit PlayerMoveEvent(int plotId) : plotId(plotId) {}
    int plotId = 0;
};

// The state of this square changed (owner, level, traps, effects).
struct PlotInfoChange : GameEvent {
    explicit PlotInfoChange(int plotId) : plotId(plotId) {}
    int plotId = 0;
};

// A square's LED colour; no part of the system sends it.
struct PlotLedEvent : GameEvent {
    int plotId = 0;
    RGBColor color;
};

}  // namespace Zantor
