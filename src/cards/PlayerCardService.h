// A player's cards in use: what they do, and the traps that others left for him.
//
// Each topic below has a source file of its own, PlayerCardService_<topic>.cpp. This class draws nothing: it
// opens panels, waits for their close, changes the game and starts the board's lights.
//
// Every use of a card ends once, in one of two ways: UseCardDone gives the turn back to the player,
// NotifyUseCardDoneCallback says that the card has moved the turn on by itself. From the moment a card leaves
// the hand until then nothing goes into the saved game, so a card may change the game and save as it likes.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "game/GameTypes.h"

namespace engine {
class VideoClip;
}

namespace Zantor {

struct CardItem;
struct PlayerData;
struct PlotData;
struct UISelectPlotParam;
struct UseCardParam;
class LedEffect;
enum class UIPlotChangeType;

class PlayerCardService {
public:
    using Action = std::function<void()>;
    using Cards = std::vector<const CardItem*>;
    using PlayerPtr = std::shared_ptr<PlayerData>;
    using Players = std::vector<PlayerPtr>;
    using Plot = std::shared_ptr<PlotData>;
    using Plots = std::vector<Plot>;
    using Squares = std::vector<int>;
    using Routine = engine::Routine;

    static constexpr int SkillParachuteOwnedPlotCardId = 1001, SkillNextMoveMineCardId = 1002,
                         SkillCrazyOctopusTentaclesCardId = 1003, SkillStealAllCardId = 1004;

    explicit PlayerCardService(PlayerPtr player) : _player(std::move(player)) {}
    PlayerCardService(const PlayerCardService&) = delete;

    const PlayerPtr& Player() const { return _player; }

    // --- A use, from the main screen to its end. The card has left the hand before, and the turn's state is
    // UseCardDone. Refused before its effect has begun, it comes back to the hand.
    void UseCardFromMainUI(const CardItem* card, Action onUseDone);
    void UseCard(const CardItem* card, Action onUseDone);  // the same, behind the panel that shows the card
    void UseCardDone();
    void NotifyUseCardDoneCallback();
    bool HasPendingUseCardDoneCallback() const { return _pendingUseCardDoneCallback != nullptr; }
    // Ends the use first; the lights go on until the turn does.
    void FinishCardUseWithAfterEffect(Routine afterEffect);
    bool CardUseVoiceRequested = false;
    bool HasResolvingCardVoice() const { return _isResolvingCard && CardUseVoiceRequested; }
    static bool ShouldSkipUseCardPresentation(int cardId);

    // Who holds the devil can use nothing else, but for his ultimate card.
    bool IsBlockedByDevil(int cardId) const;
    bool ShouldBlockMoveCardUse(CardType card) const;

    // --- Rules: what could be used now, and what bots may choose from. These only read, and may be asked in
    // every frame.
    bool CheckCardCanUse(int cardId) const;
    bool HasUsableRoundAction() const;  // a held card that could be used now
    Players GetSelectablePlayers(bool includeSelf) const;
    static bool HasOwnedPlot(const PlayerPtr& player);
    static bool HasUsableCard(const PlayerPtr& player);  // one that may leave the hand
    bool CanRedistributeCash() const;
    Plots GetBotPlotCandidates(CardType card) const;
    Plots GetBotAdventurePlots() const { return GetAdventureCandidatePlots(); }
    Plots GetBotYunShiPlots() const { return GetYunShiStreetPlots(); }
    Cards GetBotWishPool() const { return GetWishCardPool(); }
    Players GetBotAttackTargets() const { return GetSelectablePlayers(false); }
    static int GetBotDevilTransferCost(const PlayerPtr& payer) { return GetDevilTransferCost(payer); }
    static int GetRandomTransferableCardId(const PlayerPtr& player);  // 0 for none
    static bool TryRemoveRandomNormalCard(const PlayerPtr& target, int& cardId);
    // Without a card to lose, the continuation runs at once.
    void ShowLoseRandomNormalCard(const PlayerPtr& target, Action onClose);

    // --- Texts, as a player reads them: with the price he would pay now. What a card's number means.
    static std::string GetHandCardDescription(const CardItem* card);  // for the current player
    static std::string GetCardDescription(const CardItem* card, const PlayerPtr& player);
    static std::string FormatCardPriceDescription(const std::string& text, std::optional<int> price);
    static std::string FormatDevilPercent(const std::string& text, int percent);
    std::string GetDevilTransferTitle() const;
    static int GetCardEffectParam(CardType card, int defaultValue);
    static int GetOtherPlayerEffectRound(CardType card, int defaultRounds);  // it outlasts his next turn
    static float GetCardPercent(CardType card, int defaultPercent);          // 0.3 for 30
    static int GetExplosionRestRound(CardType card);
    static int GetDevilTransferCost(const PlayerPtr& payer);
    static int CalculateDevilTransferCost(int cash, int completedTransfers);
    static int CalculateDevilTransferPercent(int completedTransfers) { return 15; }
    static int GetDevilTransferCount();

    // --- Moves: one card a turn may move the piece. Four of them do it at once, without dice.
    static bool IsMoveCard(CardType card);
    static bool IsForcedMoveCard(CardType card);
    static bool HasForcedMoveCardBuff(const PlayerPtr& player);
    bool IsCasterForcedMoveCardBlocked() const;
    static void ApplyPendingForcedMoveCardBuff(const PlayerPtr& target, CardType card, int round);
    // The end of nearly every card: what a use does at its start, its lights, and what follows.
    static void RunUseCardPanelCallbacks(const std::shared_ptr<UseCardParam>& param);
    // The same for most cards, whose lights run on by themselves.
    static void EndWith(CardType card, Action onClose);

    // --- Modifiers: cards that change the coming move, or the direction of travel.
    Players GetFanZhuanTargetPlayers() const { return GetSelectablePlayers(true); }
    static int GetTornadoReverseRounds(int currentRounds, bool isCaster, int effectRounds);

    // --- Adventure, and the squares that chance may choose from.
    Plots GetAdventureCandidatePlots() const;
    static Plots GetEarlyRoundDestinationPool(const Plots& eligiblePlots);
    static Plots GetPreferredEmptyPlotPool(const Plots& plots);  // empty when nothing is preferred
    static void ApplyManyEmptyPlotPriority(Plots& plots);
    static bool IsEmptyAcquirablePlot(const Plot& plot);
    static bool IsPreferredEmptyPlot(const Plot& plot);

    // --- Destinations: cards that send the piece to one square.
    Plots GetSixPlots() const;  // the next six in the direction of travel
    Plots GetRandomSixPlots() const;
    static int GetSlingshotDestination(int square);
    Plots GetFateCoinDestinations() const;

    // --- Barriers: roadblock, sweeper, shield, free pass, pet.
    Plots GetSaoZhangForwardPlots(bool clockwise) const;  // up to the first that can be swept
    static bool IsSaoZhangTarget(const Plot& plot);
    static bool TryConsumeBaoHuZhao(const PlayerPtr& player);

    // --- Gains: cards that bring cards.
    static bool IsCopyableCard(const CardItem* card);
    Cards GetCopyCardCandidates() const;
    Cards GetWishCardPool() const;
    bool CanReceiveNormalCard(const PlayerPtr& player) const;  // another player with room in his hand

    // --- Targets: cards that take from another player.
    using PlayerTest = std::function<bool(const PlayerPtr&)>;
    Players GetForwardSixPlotPlayers(const Plots& plots, const PlayerTest& test) const;

    // --- Levels: cards that raise and lower squares.
    Plots GetQianFangUpCandidatePlots() const;
    bool IsSelectPlotSortClockwise() const;

    // --- Purchases: squares that change hands by force.
    static int CalculateQiangMaiPrice(int totalExpense);
    bool TryGetCurrentQiangMaiPrice(int& price) const;  // of the square he stands on
    bool CanZhengShouCurrentPlot(const Plot& plot) const;
    bool IsOtherNormalOwnedPlot(const Plot& plot) const;
    int GetAirDropQiangMaiOwnedStreetPlotCount(const Plot& plot) const;
    Plots GetAirDropQiangMaiCandidatePlots() const;
    Plots GetAirdropPlots() const;
    void ClearPendingAirDropQiangMaiIfDestinationMismatch(int plotId);
    bool TryHandlePendingAirDropQiangMaiAfterRent(int plotId, Action onComplete);

    // --- Explosions on a square, with everybody on it; the first pair of lists takes the direct hits.
    void ActiveDilei(const Plot& plot, Players& damaged, Players& shielded);
    void ActiveDilei(const Plot& plot, Players& damaged, Players& shielded, Players& detonationDamaged,
                     Players& detonationShielded);
    void ActiveZhaYaoBao(const Plot& plot, Players& damaged, Players& shielded);
    void ActiveZhaYaoBao(const Plot& plot, Players& damaged, Players& shielded, Players& detonationDamaged,
                         Players& detonationShielded);
    void ActiveDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded);
    void ActiveDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded,
                             Players& detonationDamaged, Players& detonationShielded);
    // For showing them: everybody once, and who was hit doesn't count as shielded.
    static void MergeDetonation(Players& damaged, Players& shielded, const Players& detonationDamaged,
                                const Players& detonationShielded);
    static int NormalizePlotPos(int pos);

    // --- Explosive cards.
    Squares GetDaoDanLineSquares(int targetSquare) const;
    Plots GetYunShiStreetPlots() const;  // the street that a meteor would hit

    // --- PathTraps: the first one armed is presented, and the piece goes on to be moved. Time bombs.
    bool ActivePathTrap();
    bool ConsumePendingZhaYaoBaoAfterPutdown() { return std::exchange(pendingZhaYaoBao_, false); }
    bool ConsumePendingBanDaoAfterPutdown() { return std::exchange(pendingBanDao_, false); }
    // Whether the next go-to prompt follows a trap on the way; asked once.
    bool ConsumePendingPathTrapGotoVoice() { return std::exchange(pendingPathTrapGotoVoice_, false); }
    void ShowBaoZha(Action onClose, int explosiveSquare = -1);
    void ShowBanDao(Action onClose);
    Routine SettleTimeBombOnTurnEnd();
    int GetCurrentDirectionStepToPlot(int square) const;

    // --- BombDuck: the duck's mines, and what they cost.
    bool ActiveBombDuckDilei(const Plot& plot, Action onClose, bool showTips);  // showTips has no effect
    static int CalculateBombDuckTrapFee(int skillUseCount);
    static int TransferBombDuckTrapFee(const PlayerPtr& payer, const PlayerPtr& owner, int fee);
    static void GetBombDuckTrapBaseFeeRange(int& minimum, int& maximum);
    static void GetBombDuckTrapFeeRange(int skillUseCount, int& minimum, int& maximum);

    // --- Ultimates: the four cards that only their role has.
    static void PreloadRoleSkillVideos();
    bool CheckRoleSkillCardCanUse(int cardId) const;
    static bool TryGetRoleSkillVideoPath(int cardId, std::string& path);
    static Squares GetBombDuckLineSquares(int square);  // the side of the board, without its corners
    Plots GetBombDuckLineMinePlots(int square) const;   // those that can be mined
    static bool CanPlaceBombDuckLineMine(const Plot& plot);
    static bool HasBombDuckMinesOnBothLines(int square, const Plots& minePlots);
    Plots GetCrazyOctopusTentaclePlots() const;  // drawn anew at every call, one a street
    int GetCrazyOctopusTentacleStartStreetCountry() const;
    static int GetSpecialPlotStreetCountry(int plotId);  // of the city street before it; 0 for none
    void AddUseUpgradeCardCharge(const Plots& plots);

private:
    using Clip = std::shared_ptr<engine::VideoClip>;
    struct RoleSkillStealTarget {
        PlayerPtr Player;
        int CardId = 0;
    };
    using StealTargets = std::vector<RoleSkillStealTarget>;

    bool CheckCardCanUse(CardType card, const PlotData& plot) const;

    // --- A use
    void UseCardAfterPanel(int cardId);
    void UseCardAfterPanel(CardType card);
    void StartEffect(CardType card);
    void SettleUseCardChargeAndPassive(CardType card);
    Routine WaitForMenuBeforeCardEffect(int cardId);
    static Routine WaitUseCardLedThenClose(engine::RoutineHandle lights, Action onClose);
    void GiveCardBack(int cardId);
    void RefuseUse(int cardId);
    void StartXieYe();
    void StartBaoLi();
    void ShowMagic();
    void ShowPet();
    void BuryTreasure();

    // --- Moves
    void WuGui() { SelectedWuGui(_player); }
    void ReturnWall();
    void Banana() { SelectedBanana(_player); }
    void TingLiu() { SelectedTingLiu(_player); }
    void SelectedWuGui(const PlayerPtr& target);
    void SelectedBanana(const PlayerPtr& target);
    void SelectedTingLiu(const PlayerPtr& target);
    void ApplyEnterRoundForcedMoveCard(const PlayerPtr& target, CardType card, int activeRound);
    void StartSelfForcedMove(CardType card);
    void MarkMoveCardUsedThisRound();

    // --- Modifiers
    void ModifyMove(CardType card, int& counter, int defaultValue);
    void GuanXingChongFeng();
    void ChooseDestination();
    void StepDouble();
    void Sprint();
    void Collision();
    void FanZhuan();
    void SelectedFanZhuan(const PlayerPtr& target);
    void Tornado();

    // --- Adventure
    void Adventure();
    void LogAdventureDraw(const std::string& drawId, const Plots& candidates, int randomIndex) const;

    // --- Destinations
    void ChuZuChe() { ShowTaxiPanel(); }
    void ShowTaxiPanel();
    void RandomChuanSong();
    void ShowTeleportChoice(const Plots& plots);
    void Follow();
    void Slingshot();
    void FateCoin();
    std::shared_ptr<UISelectPlotParam> MakePlotChoice(CardType card, const Plots& plots) const;
    std::shared_ptr<UISelectPlotParam> MakeDestinationChoice(CardType card, const Plots& plots) const;
    void MoveByCard(int square);  // sets the destination, and hands the turn to the move
    void StartMove();             // the turn goes on with the move that is set up, and the use ends
    static Squares GetPlotIds(const Plots& plots);
    static bool TryGetPlotIdAtIndex(const Plots& plots, int index, int& plotId);
    static std::string FormatPlotIds(const Squares& plotIds);

    // --- Barriers
    Plot LayTrap(bool PlotData::* trap);  // where he stands, in the place of a mine of the duck
    void LuZhang();
    void SaoZhang();
    void CleanSaoZhangTrap(const Plot& trapPlot);
    void BaoHuZhao();
    void FreePass();
    void DeployPet();

    // --- Gains
    void Magic();
    void Lucky();
    void Wish();
    void CopyCard();
    void ShowCardSelect(CardType card, const Cards& candidates, bool copyFromHand);

    // --- Targets
    void QiangQian();
    void QiangJie();
    void HeiKe();
    void QiangKa();
    void QiangCard(const PlayerPtr& target);
    void Devil();
    void PassDevilTo(const PlayerPtr& target);
    void Silence();
    using PlayerAction = std::function<void(const PlayerPtr&)>;
    // Without anybody to choose from, the use ends.
    void ShowRoleCardSelect(CardType card, Players candidates, PlayerAction onChoose,
                            bool showCardCount = false, const std::string& title = "");
    void ShowForwardRoleCardSelect(CardType card, const PlayerTest& test, PlayerAction onConfirm);
    void StopForwardRoleEffects();
    void ShowGiveMoney(const PlayerPtr& target, int count, const char* title, const char* endTips);

    // --- Hail: it freezes whoever it hits
    void Freeze();
    void FreezePlayers();
    void PlayFreezeHail(const Squares& squares, int freezeRound);

    // --- Levels
    void PlotUp();
    void PlotDown();
    void QianFangUp();
    void QianFangDown();
    void StreetUp();
    void StreetDown();
    void HighlightQianFangUpSelectedPlot(const Plots& plots, int selectedIndex);
    void ClearQianFangUpSelectedPlotHighlight();
    void PrepareForwardPlotSelection();
    bool CanConfirmForwardPlotSelection() const {
        return _isForwardPlotOpeningEffectReady && !_isForwardPlotConfirming;
    }
    void StartForwardPlotSelectionEffect(Routine effect);
    void StartForwardPlotConfirmEffect(Routine effect, Action onComplete);
    Routine PlayAfterForwardPlotOpening(Routine effect);
    Routine PlayForwardPlotConfirm(Routine effect, Action onComplete);
    static void RestoreTrapColor(int square);
    void RaisePlot(CardType card, const Plot& plot);
    Action CreateUpgradeCardCompletion(const Plot& plot);
    // The levels rise after the lights, which are the street's own unless some are given.
    void ShowStreetCompletionUpgradePanel(const Plots& plots, Action onClose,
                                          engine::RoutineHandle lights = {});

    // --- Purchases
    void QiangMai();
    void AirDropQiangMai();
    void ZhengShou();
    static bool TryGetPlotAtIndex(const Plots& plots, int index, Plot& plot);
    static void ClearSelectPlotCandidateHighlight(const Plots& plots);
    // The seller is paid, and the square keeps its level. Gives the street that it has made whole, too.
    bool TryTransferOwnedPlot(const Plot& plot, int cost, PlayerPtr& oldOwner, Plots& streetCompletionPlots);

    // --- Streets: rents and cash
    Routine XieYe();
    Routine BaoLi();
    void ShowStreetEffect(int PlotData::* counter, int rounds, UIPlotChangeType type, const char* tips);
    void PingFen();
    void ChaFeng();
    void ChaFeng(const PlayerPtr& target);
    void RentIncrease();
    void BanDao();

    // --- Explosions. The pair of chained lists may be none.
    void ApplyDamageOnPlot(CardType card, int square, Players& damaged, Players& shielded,
                           Players* detonationDamaged, Players* detonationShielded,
                           const std::string& damageSource);
    void ApplyDetonationDamage(CardType card, const PlayerPtr& player, Players& damaged,
                               const std::string& damageSource);
    void CheckPlotDetonations(int square, Players& damaged, Players& shielded);
    void CheckDetonated(CardType card, int square, Players& damaged, Players& shielded, int ignoredRoleId);
    void ApplyExplosionOnCurrentPlot(CardType card, const Plot& plot, int ignoredRoleId, Players& damaged,
                                     Players& shielded, Players& detonationDamaged,
                                     Players& detonationShielded);
    void ApplyAttachedDingShiZhaDanOnCurrentPlot(const Plot& plot, Players& damaged, Players& shielded,
                                                 Players& detonationDamaged, Players& detonationShielded);
    static std::string GetCardDamageName(CardType card);
    static std::string GetExplosionRestTips(CardType card);
    static void TakeTrap(const Plot& plot, bool PlotData::* trap);
    // A shield takes the hit, or the player loses so many rounds. The lists are those of UIBaoZha.
    static void Hit(const PlayerPtr& target, int PlayerData::* counter, int rounds, Players& damaged,
                    Players& shielded);

    // --- Explosive cards
    void TouZhiZhaDan();
    void ShowTouZhiZhaDanResult(const PlayerPtr& target);
    void DiLei();
    void DingShiZhaDan();
    void DaoDan();
    void DaoDan(const PlayerPtr& target);
    void YunShi();
    int GetYunShiStreetCountry() const;  // 0 for none
    void ShowYunShiPlotChange();
    void YunShiAttack();
    void ZhaYaoBao();

    // --- PathTraps
    Routine PlayRoadblockTrigger(int startSquare, int targetSquare, bool clockwise);
    // Though the lights fail, the game goes on.
    static Routine CompleteAfterFailure(engine::RoutineHandle lights, Action onComplete);
    bool CheckAttachedDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded,
                                    Players& detonationDamaged, Players& detonationShielded);
    Routine SettleAttachedTimeBombCountdown(std::string reason);

    // --- BombDuck
    int ApplyBombDuckTrapFee(int ownerRoleId, CardType trapType, int& requiredFee, bool& goBroke);

    // --- Ultimates
    bool UseRoleSkillCard(int cardId);
    void PlayRoleSkillVideoThenUse(int cardId, const std::string& videoPath, const Clip& clip,
                                   Action onVideoReadyToShow);
    void ShowRoleSkillUseCardPanel(const CardItem* card, const std::string& videoPath);
    LedEffect StartRoleSkillVideoLed() const;
    RGBColor GetRoleSkillVideoLedColor() const;
    void ExecuteRoleSkillCard(int cardId);
    void RoleSkillSkipThreeRound();
    void RoleSkillPlaceLineDilei();
    void RoleSkillCrazyOctopusTentacles();
    struct Tentacles;
    static Plots GetStreetPlots(int street);
    Plots GetCurrentStreetPlots() const;
    void RaiseByTentacle(const Plot& plot, Tentacles& tentacles);
    void ShowTentacles(const std::shared_ptr<Tentacles>& tentacles);
    Routine PlayTentacles(std::shared_ptr<Tentacles> tentacles);
    Routine EndTentacles(std::shared_ptr<Tentacles> tentacles);
    void RoleSkillStealAllPlayers();
    void ShowRoleSkillCollectCardPanel(const StealTargets& targets);
    void GrantHackerRabbitMissingPlayerCards(int count);
    void SortSelectPlotsByMoveDirection(Plots& plots) const;
    Players GetOtherPlayers() const { return GetSelectablePlayers(false); }

    PlayerPtr _player;
    Action _pendingUseCardDoneCallback;
    bool _isResolvingCard = false;
    int _adventurePlayerUseCount = 0;

    Squares _qianFangUpHighlightedPlotIds;
    engine::RoutineHandle _forwardPlotOpeningLedCoroutine, _forwardPlotSelectionLedCoroutine;
    engine::RoutineHandle _forwardRoleOpeningLedCoroutine, _forwardRoleSelectionLedCoroutine;
    bool _isForwardPlotOpeningEffectReady = true, _isForwardPlotConfirming = false;

    int _pendingAirDropQiangMaiPlotId = -1;
    int _ignoredExplosionRoleId = 0;  // whom the mines, missiles and packs that now explode spare

    bool pendingZhaYaoBao_ = false, pendingBanDao_ = false, pendingPathTrapGotoVoice_ = false;
    bool showsRoadblock_ = false;  // the move to it begins afterwards

public:
    // --- Uncalled: nothing in the game calls these. Those that share their steps with a living one stand
    // beside it.
    Players GetForcedMoveCardTargets(bool includeSelf) const;
    bool CanReceiveForcedMoveCard(const PlayerPtr& target) const;
    int GetAvailableMoveTargetCount() const;
    bool HasTransferableCard(const PlayerPtr& player) const { return HasUsableCard(player); }
    static int GetDevilCardFullCost();  // for the current player
    Routine SettleTimeBombOnHolderTransfer();
    Plots GetOwnedSkillTeleportPlots() const;

    // Whom a meteor would hit there, in the order of the squares.
    static Players GetYunShiDamageablePlayers(const Plots& plots);

    // The teleport is cast, and then the choice is lit.
    static Routine PlayChuanSongUseThenSelect(int startSquare, Squares candidates,
                                              std::function<int()> getSelectedTarget);

    // Lights for the time in which a target is chosen.
    void StartForwardRoleOpeningEffect(Routine opening, Routine selection);  // one after the other
    void StartForwardRoleSelectionEffect(Routine effect);
    void StopForwardRoleEffectsAndRestore(const Plots& forwardPlots, const Players& candidates);

    // An opening light, for which the choice of a square ahead waits.
    void StartForwardPlotOpeningEffect(Routine effect);

private:
    Routine PlayForwardRoleOpening(Routine opening, Routine selection);
    Routine PlayForwardPlotOpening(Routine effect);
    void StealRoleSkillCardAtIndex(const StealTargets& targets, std::size_t index);
};

}  // namespace Zantor
