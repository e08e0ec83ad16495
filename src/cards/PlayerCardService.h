// A player's cards in use: what they do, and the traps that others left for him.
//
// Each topic below has a source file of its own, PlayerCardService_<topic>.cpp. This class draws nothing: it
// opens panels, waits for their close, changes the game and starts the board's lights.
//
// Every use of a card ends once, in one of two ways: UseCardDone gives the turn back to the player,
// NotifyUseCardDoneCallback says that the card has moved the turn on by itself.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "game/GameTypes.h"

namespace Zantor {

struct CardItem;
struct PlayerData;
struct PlotData;
struct UseCardParam;

class PlayerCardService {
public:
    using Action = std::function<void()>;
    using Cards = std::vector<const CardItem*>;
    using Players = std::vector<std::shared_ptr<PlayerData>>;
    using Plot = std::shared_ptr<PlotData>;
    using Plots = std::vector<Plot>;

    explicit PlayerCardService(std::shared_ptr<PlayerData> player) : _player(std::move(player)) {}
    PlayerCardService(const PlayerCardService&) = delete;

    const std::shared_ptr<PlayerData>& Player() const { return _player; }

    // --- A use, from the main screen to its end. The card has left the hand before.
    void UseCardFromMainUI(const CardItem* card, Action onUseDone);
    void UseCardDone();
    void NotifyUseCardDoneCallback();
    // Ends the use first; the lights go on until the turn does.
    void FinishCardUseWithAfterEffect(engine::Routine afterEffect);
    bool CardUseVoiceRequested = false;
    bool HasResolvingCardVoice() const { return _isResolvingCard && CardUseVoiceRequested; }
    static bool ShouldSkipUseCardPresentation(int cardId);
    static void PreloadRoleSkillVideos() {}

    // --- Rules: what could be used now, and what bots may choose from. These only read, and may be asked in
    // every frame.
    bool CheckCardCanUse(int cardId) const;
    bool HasUsableRoundAction() const;  // a held card that could be used now
    Plots GetBotPlotCandidates(CardType card) const;
    Plots GetBotAdventurePlots() const;
    Plots GetBotYunShiPlots() const;
    Cards GetBotWishPool() const;
    Players GetBotAttackTargets() const;
    static int GetBotDevilTransferCost(const std::shared_ptr<PlayerData>& payer);
    // Without a card to lose, the continuation runs at once.
    void ShowLoseRandomNormalCard(const std::shared_ptr<PlayerData>& target, Action onClose);

    // --- Texts, as a player reads them: with the price he would pay now.
    static std::string GetHandCardDescription(const CardItem* card);  // for the current player
    static std::string GetCardDescription(const CardItem* card, const std::shared_ptr<PlayerData>& player);

    // --- Cards that move the piece.
    void StartSelfForcedMove(CardType card);
    // The end of nearly every card: what a use does at its start, its lights, and what follows.
    static void RunUseCardPanelCallbacks(const std::shared_ptr<UseCardParam>& param);
    static int GetSlingshotDestination(int square);

    // --- Cards that bring cards.
    static bool IsCopyableCard(const CardItem* card);
    Cards GetCopyCardCandidates() const;

    // --- Squares that change hands by force.
    static int CalculateQiangMaiPrice(int totalExpense);
    bool TryGetCurrentQiangMaiPrice(int& price) const;  // of the square he stands on
    void ClearPendingAirDropQiangMaiIfDestinationMismatch(int plotId) {}
    bool TryHandlePendingAirDropQiangMaiAfterRent(int plotId, Action onComplete) { return false; }

    // --- Traps on the way. The first one armed is presented, and the piece goes on to be moved.
    bool ActivePathTrap();
    bool ConsumePendingZhaYaoBaoAfterPutdown() { return std::exchange(pendingZhaYaoBao_, false); }
    bool ConsumePendingBanDaoAfterPutdown() { return std::exchange(pendingBanDao_, false); }
    // Whether the next go-to prompt follows a trap on the way; asked once.
    bool ConsumePendingPathTrapGotoVoice() { return false; }
    void ShowBaoZha(Action onClose, int explosiveSquare = -1);
    void ShowBanDao(Action onClose);
    engine::Routine SettleTimeBombOnTurnEnd() { co_return; }

    // --- Explosions on a square, with everybody on it; the first pair of lists takes the direct hits.
    void ActiveDilei(const Plot& plot, Players& damaged, Players& shielded);
    void ActiveDilei(const Plot& plot, Players& damaged, Players& shielded, Players& detonationDamaged,
                     Players& detonationShielded);
    void ActiveZhaYaoBao(const Plot& plot, Players& damaged, Players& shielded);
    void ActiveZhaYaoBao(const Plot& plot, Players& damaged, Players& shielded, Players& detonationDamaged,
                         Players& detonationShielded);

    // --- The duck's mines, and what they cost.
    bool ActiveBombDuckDilei(const Plot& plot, Action onClose, bool showTips);
    static std::vector<int> GetBombDuckLineSquares(int square);  // the side of the board, without its corners
    static void GetBombDuckTrapFeeRange(int skillUseCount, int& minimum, int& maximum);

private:
    std::shared_ptr<PlayerData> _player;
    Action _pendingUseCardDoneCallback;
    bool _isResolvingCard = false;
    bool pendingZhaYaoBao_ = false, pendingBanDao_ = false;
};

}  // namespace Zantor
