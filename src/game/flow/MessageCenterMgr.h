// What people do with the things on the table, turned into input of the game: dice and pieces put on the
// charger bind themselves to the game and its players; buttons, swiped cards and thrown dice reach whoever
// they are for.
//
// The message processor calls it for the board, the main screen for what is on the screen.
#pragma once
#include <memory>
#include <set>
#include <string>

#include "foundation/GameEventMgr.h"
#include "foundation/SingletonMono.h"
#include "game/GameTypes.h"

namespace Zantor {

struct PlayerData;

class MessageCenterMgr : public SingletonMono<MessageCenterMgr> {
public:
    // Hardware ids of pieces: the role that a piece gives is its id + 1.
    static constexpr int FirstPieceId = 0, LastPieceId = 3;

    int Dice1 = 0, Dice2 = 0;  // fixed faces for the dice on the screen; 0: any

    void Init();

    // The charger while the dice are bound. An index is a die's place among the board's two.
    void OnDicePlacedCharge(int index, int deviceId, int power);
    void OnDiceRemovedCharge(int deviceId);
    void OnDiceChargeDone(int index, int deviceId);
    void ResetDiceChargeBinding();
    static bool IsInBindDiceProcedure(BindDiceProcedure targetState);
    bool IsDiceBound(int deviceId) const { return _completedDiceDeviceIds.contains(deviceId); }

    // The charger while the pieces are bound, one for each seat in turn.
    void OnPiecePlacedCharge(int index, int deviceId, int power);
    void OnPieceChargeDone(int deviceId);
    void OnPieceRemovedCharge(int deviceId);
    void OnPiecePlacedStart(int deviceId);
    void ClearPendingPieceCharge();

    // The three buttons, by their bits 1, 2 and 4.
    void OnClickBtn1() { OnClickButton(1); }
    void OnClickBtn2() { OnClickButton(2); }
    void OnClickBtn3() { OnClickButton(4); }
    void OnClickButton(int buttonMask);

    void OnSwipeRoleCard(int roleId);
    void OnDiceResult();  // the dice on the screen were thrown

private:
    template <class Event>
    static void BroadcastEvent(const Event& event) {
        GameEventMgr::BroadcastNow(event);
    }
    static bool TryCompleteActiveGuideBeforeBoardButton(int buttonMask);
    static bool IsPiece(int deviceId);

    std::shared_ptr<PlayerData> TryGetBindableCurrentPlayer(int roleId) const;
    void StartPendingPieceCharge(int index, int deviceId, int power);
    static void BindRoleToPiece(PlayerData& player, int roleId, int power);
    void CancelPendingPieceCharge(const std::string& reason);
    void OpenNextSeat();

    int _pendingPiecePlayerIndex = -1, _pendingPieceDeviceId = -1, _pendingPieceRoleId = 0;
    int _pendingDiceDeviceId = -1, _pendingDiceIndex = -1;
    int _duplicateDiceDeviceId = -1;  // the bound die last reported again: it is told once
    std::set<int> _completedDiceDeviceIds;

public:
    // --- Uncalled: nothing in the game calls these.
    bool BindRoleToPiece(int roleId, int power);  // to the current seat; false when that can't take it
    void OnSwipePropCard(int cardId);
};

}  // namespace Zantor
