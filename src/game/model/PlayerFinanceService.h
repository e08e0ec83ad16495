// How a player's cash, investment, cards and list of squares change: within the rules, announced and logged.
// Cash never falls below 0; who can't pay is told by the panels that take the payment.
#pragma once
#include <memory>
#include <vector>

namespace Zantor {

struct PlayerData;

class PlayerFinanceService {
public:
    explicit PlayerFinanceService(std::shared_ptr<PlayerData> player) : _player(std::move(player)) {}
    PlayerFinanceService(const PlayerFinanceService&) = delete;

    const std::shared_ptr<PlayerData>& Player() const { return _player; }

    void AddCash(int count);
    void SubCash(int count);
    bool SubCashAndCheckGoBroke(int count);  // true when there was less than that
    void UpdateCash(int count);              // of either sign
    void UpdateInvest(int count);

    // Gains or loses cards. A gain is refused or cut short when the hand is full, when somebody holds the one
    // devil card and when the card comes only once; whoever must know compares the counts.
    void UpdateCard(int cardId, int count, bool isTransfer);
    bool ConsumeCardForUse(int cardId, int count);

    bool HasCard(int cardId) const;
    int GetCardCount(int cardId) const;
    int GetCardCount() const;        // of all cards
    int GetNormalCardCount() const;  // without the role's ultimate card: what the hand limit counts

    void EnsureRoleSkillCard(int cardId);
    void EnsureRoleSkillCardWithAnimation(int cardId);

    void BuyPlot(int pos);  // PlotMgr sets the owner
    bool StreetAllOwner(int pos, std::vector<int>& ownerPlots) const;

    // While one lives, a display of the player's cash may wait.
    class DeferredCashPresentation {
    public:
        explicit DeferredCashPresentation(PlayerFinanceService& owner) : owner_(&owner) {
            ++owner.deferredCashPresentationDepth;
        }
        DeferredCashPresentation(DeferredCashPresentation&& other) noexcept
            : owner_(std::exchange(other.owner_, nullptr)) {}
        ~DeferredCashPresentation() { Dispose(); }
        void Dispose() {
            if (auto owner = std::exchange(owner_, nullptr)) --owner->deferredCashPresentationDepth;
        }

    private:
        PlayerFinanceService* owner_;
    };
    DeferredCashPresentation DeferCashPresentation() { return DeferredCashPresentation(*this); }
    bool IsCashPresentationDeferred() const { return deferredCashPresentationDepth > 0; }

private:
    void ApplyCardCount(int cardId, int change);
    bool EnsureRoleSkillCardCore(int cardId);  // whether the hand changed

    std::shared_ptr<PlayerData> _player;
    int deferredCashPresentationDepth = 0;
};

}  // namespace Zantor
