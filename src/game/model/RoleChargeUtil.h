// Every role charges its ultimate card by one kind of action. A full charge becomes the card in its owner's
// turn, before he throws, and the card never leaves him other than by use. The charge is kept in PlayerData.
#pragma once
#include <memory>
#include <vector>

namespace Zantor {

struct HasCardData;
struct PlayerData;

enum class RoleChargeSource {
    Move = 1,             // the frog's
    UseCard = 2,          // the rabbit's
    BuyOrUpgrade = 3,     // the octopus's
    RentTransaction = 4,  // the duck's, as are those below
    BombDuckSpecialTrapTrigger = 5,
    ForcedPurchase = 6
};

class RoleChargeUtil {
public:
    using Player = std::shared_ptr<PlayerData>;

    // Called for everybody; only the role that lives by the action gains.
    static void AddMoveCharge(const Player& player, int moveStep, bool isForward);
    static void AddUseCardCharge(const Player& player, int cardId);
    static void AddBuyOrUpgradeCharge(const Player& player);  // in his own turn only
    static void AddCashTransactionCharge(const Player& player);
    static void AddRentCharge(const Player& player) { AddCashTransactionCharge(player); }
    static void AddForcedPurchaseCharge(const Player& buyer, const Player& seller);
    static void AddBombDuckSpecialTrapTriggerCharge(int ownerRoleId);
    static void AddChargePercent(const Player& player, float percent);  // 0.2 is a fifth; for any role

    static int GetChargeLimit(const Player& player);  // 0 when none can be earned
    static bool IsChargeReady(const Player& player);
    static bool TryConvertPendingChargeForCurrentPlayer();

    static bool IsRoleSkillCard(int cardId);
    static bool IsOwnRoleSkillCard(const Player& player, int cardId);
    static bool CanPlayerOwnRoleSkillCard(const Player& player, int cardId);
    static bool CanConsumeCardForUse(const Player& player, int cardId) {
        return CanPlayerOwnRoleSkillCard(player, cardId);
    }
    static bool CanCardLeavePlayer(const Player& player, int cardId) { return !IsRoleSkillCard(cardId); }
    static std::vector<HasCardData> GetCardsThatCanLeave(const Player& player);

private:
    static void AddCharge(const Player& player, RoleChargeSource source, int amount);
    static void Gain(const Player& player, int amount);
    static bool TryConvert(const Player& player);
};

}  // namespace Zantor
