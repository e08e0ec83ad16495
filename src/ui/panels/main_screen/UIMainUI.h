// The main screen of the game: the players, the hand, the dice, and what to do next.
//
// Each topic below has a source file of its own, UIMainUI_<topic>.cpp.
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "dice_view/views/MainUIQuestionDice3DView.h"
#include "engine/animation/Tween.h"
#include "foundation/panels/UIPanelBase.h"
#include "foundation/sound/IdleVoiceReminder.h"
#include "game/GameTypes.h"

namespace engine {
class Animator;
class Button;
class Image;
class Material;
class SkeletonGraphic;
class Text;
class TextField;
class VerticalLayoutGroup;
}  // namespace engine

namespace Zantor {

struct CardItem;
struct CashBalanceChange;
struct ClickBoardBtn;
struct PlayerData;
struct SwipeRoleCardEvent;
struct UIAddCardAnimParam;
struct UICashChangeData;
struct UpdateCardsEvent;
struct UpdateRoundEvent;
class DiceTrails;
class HandCard;
class MainUIDice3DView;
class RoleInfoItem;
class RoleSpinePlayer;

class UIMainUI : public UIPanelBase {
public:
    using Player = std::shared_ptr<PlayerData>;

    // --- What the screen shows in each state of the turn. A refresh outside a game does nothing.
    void Refresh();
    void UpdateView();  // without the banner and the ground's change
    void PrepareForRoundEntry();
    void PrepareRoundTips();  // a new turn: its banner has not been shown yet
    void TryShowEnterRoundTips();
    // The banner, a reminder, the menu or the lost board: nobody would see what comes now.
    bool IsBehindNotices() const;
    const UIPanelBase* FindCover() const;  // the panel of the turn that lies over it, or none
    void RequestSwitchBackAnimationOnNextEnterRound() { _forceSwitchBackAnimationOnNextEnterRound = true; }
    RoleInfoItem* GetRoleItem(const Player& player) const;  // none for who isn't shown
    const std::vector<engine::Ref<RoleInfoItem>>& RoleItems() const { return roleItems; }
    // Where the tutorial points. False without both.
    bool TryGetGuideTargetRects(int guideId, engine::Ref<engine::SceneObject>& frame,
                                engine::Ref<engine::SceneObject>& arrow);
    engine::Ref<engine::SceneObject> GetCardGuideButtonAnchor() { return Object().FindBelow("guide_2_btn"); }
    engine::Ref<engine::SceneObject> GetCardGuideTipsAnchor() { return Object().FindBelow("guide_2_tips"); }
    void OnSettingClick();                         // opens the menu
    void OnClickSetting();                         // opens the developers' settings
    engine::Ref<engine::TextField> randomEventId;  // developers choose the next event here

    // --- The dice.
    void SetDiceAnimationContext(const std::string& context);  // which throw the animations show, for logs
    void PlayDiceReleasedAnimation();
    void PlayDiceStoppingAnimation(Action onComplete);
    void QuickStopDiceStoppingAnimation(Action onComplete);
    void CancelDiceStoppingAnimation();
    void ResetDiceAnimationForRetry();
    bool HandlesDiceAnimationAudio() const;
    void ShowMainUiDiceTestRolling();  // as while the dice are in the hand, whatever the turn is at
    engine::Ref<engine::SceneObject> state1_wenHao1, state1_wenHao2;  // the idle dice

    // --- Cards that come. False when it can't be shown: the caller runs the callbacks then.
    bool TryPlayCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId);
    bool IsCardGainPlaying() const { return _activeCardGain.param || !_cardGainQueue.empty(); }

    // --- Money that comes or goes, charges, misfortune. The players' cards show it when nothing covers them.
    bool CanPresentCashChanges();
    std::string CashPresentationBlockReason;                                 // why not, at the last time
    void PlayCashChangesAnim(const std::vector<UICashChangeData>& changes);  // makes the changes, too
    void PlayCashChangeAnim(const Player& player, int change);
    // Money that has moved already: shows it, and goes on.
    void PlaySettledCashChanges(const std::vector<CashBalanceChange>& changes, Action onComplete);
    void RecordCashReward(const Player& player, int fromCash);
    void PlaySkillChargeRewardAnim(const Player& player, int from, int to, int limit, Action onComplete);
    // The players' cards stay on the screen as long as it flies.
    bool TryPlayMisfortuneTransfer(const Player& giver, const Player& receiver, Action onComplete);
    bool IsTransferringMisfortune() const;

    // --- The board's buttons, and the use of cards.
    bool CanControlMainCards() const;
    void SyncCardButtonLeds();
    bool CanUseSelectedCardInGuide() const { return CanUseSelectedCard(); }
    void HandleCardGuideButton(int buttons);
    void PickUpDice();
    // What people do at the table, for controls of the template.
    void ThrowDice();
    void MovePiece();
    void RevertLastDiceResult();  // the throw is taken back, as long as nobody has moved
    void UseCard();               // swipes the current player's own
    // What the screen does by itself, for the same controls.
    void UpdateState2_PickUpDices();  // the turn, with the dice in the hand
    void LoadRoleSpine();             // of who goes to the next square
    void StopPendingRoundSound();

    bool TryUseBotCard(int cardId);  // true when it is being used now
    // Whether a card is being used or shown, or a prompt holds the round: bots wait meanwhile.
    bool BotPresentationBusy() const;

    // --- Nothing in the game calls these.
    void ShowMainUiDiceTestResult();  // of the player's last throw, whatever the turn is at
    void ShowMainUiDiceTestReady();   // what the turn is at
    void ClearCardItems(
        const std::vector<engine::Ref<engine::SceneObject>>& objects);  // they are gone, and deaf

    void OnShow(std::shared_ptr<PanelParam> uiParams) override;
    void OnBack() override {}
    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    using Node = engine::Ref<engine::SceneObject>;
    using Cards = std::vector<const CardItem*>;
    struct CardGain {
        std::shared_ptr<UIAddCardAnimParam> param;
        int roleId = 0;
    };

    // --- The views.
    struct View {
        const void* ground = nullptr;
        bool players = false, goal = false, arena = false;
        bool operator==(const View&) const = default;
    };
    void OnUpdateRound(const UpdateRoundEvent& event);
    void UpdateRound();
    void UpdateRight();
    void ShowGroups(PlayGameProcedure state);
    void FadeOldView();
    void ShowTurn(bool visible, bool fades);
    void ShowSquareName();
    void UpdateState_EnterRound();
    void UpdateState4_WaitPlacePiece();
    void StepOntoSquare();
    void UpdateRoles(bool isFirst);
    void UpdateRoleListScale();
    void TryPlaySwitchBackAnimationOnEnterRound(PlayGameProcedure previous);
    engine::Routine PlaySwitchBackAnimation();
    void StopSwitchBackAnimation();
    bool ShouldWaitForOpeningGuide() const;

    Node state1, state2, state3, state4, state4_step, rolesParents, settings;
    engine::Ref<engine::Image> bg;
    engine::Ref<engine::Text> round, priceRate, state1_startName;
    Node state1_getFreeTips, state1_prisonTips;
    engine::Ref<engine::VerticalLayoutGroup> layout;
    std::vector<engine::Ref<RoleInfoItem>> roleItems;
    engine::Ref<engine::Animator> switchBackAnimator;
    std::string switchBackAnimationState = "UIMain_bg";
    View _view;  // in the last frame
    PlayGameProcedure _lastRefreshProcedure = PlayGameProcedure::None;
    int _lastSwitchBackRoleId = -1;
    engine::RoutineHandle _switchBackAnimationCoroutine;
    bool _forceSwitchBackAnimationOnNextEnterRound = false;
    bool _switchBackAnimationPlaying = false;  // the ground changes with the round
    double _cashPresentationReadyAt = 0;       // in unscaled seconds
    bool _roundTipsShown = false;
    int _roundTipsTurnVersion = 0;

    engine::Ref<engine::Image> state4_endImg;
    std::vector<engine::Ref<engine::Image>> state4_lights;
    engine::Ref<engine::Text> state4_gotoTips, randomTips;
    engine::Ref<engine::Animator> state4_hero;
    engine::Ref<RoleSpinePlayer> state4_roleFly;
    std::vector<Node> state4_forPeople, state4_forBots;

    // --- Hand: one card for each copy that he holds.
    void OnUpdateCards(const UpdateCardsEvent& event);
    bool UpdateCards(bool animate);
    // With the card that is just coming, or without; never with those that come after it.
    Cards HeldCards(const PlayerData& player, bool withTheComing) const;
    void RefreshCardSelection(bool animateLayout, int previous = -1);
    bool IsCardSelectable(int index) const;
    int SelectableCards() const;
    void SelectRelativeCard(int direction);
    void SelectCard(int index);
    void PlaceCard(HandCard& card, int index, int count, bool isSelected, bool animate);
    engine::Transform* CardAnchor(int index, int count) const;
    HandCard& NewCard(engine::SceneObject& parent);
    void GreyUnavailableCards();
    bool IsHandHeld() const {
        return _waitingCardUseComplete || (IsCardGainPlaying() && !_refreshingCardGain);
    }

    bool SharesTheMiddle() const;
    void GiveTheMiddleTo(bool dice, bool animate);

    Node mainUICardItemPrefab, cardParent, state1_cardsParent, state1_cardPrent4, state1_cardPrent5;
    Node cardPlaces, handInTheMiddle, handAside, cardButtons;
    bool handIsAside = false;
    float selectedCardYOffset = 40, cardScale = 0.81f;
    // What is left of the colour of cards that he can't use now, from 0 to 1; it may change at any time. The
    // material takes it as _Saturation.
    float unavailableCardSaturation = 0.5f;
    std::shared_ptr<engine::Material> unavailableCardMaterial;
    std::shared_ptr<engine::Material> greyedCards;  // this screen's own copy of it
    std::vector<engine::Ref<HandCard>> cards;       // the first of them show the displayed cards
    Cards _displayedCards;
    int _selectedCardIndex = -1, _selectedCardPlayerRoleId = -1;
    int _displayedCardPlayerRoleId = -1;

    // --- Dice: where they lie, and the round's prompt.
    void SetUpDice();
    void SetIdleDiceVisible(bool visible, bool animate);
    void ShowCallToThrow(bool animate);
    void SendDice(bool toTheArena, bool animate);
    void ShowArena(bool visible, bool animate);
    void UpdateState3_DiceResult();
    bool IsRoundSoundSuppressed() const;
    void PlayRoundSound();
    engine::Routine SayRoundSound(int version, PlayGameProcedure state);
    void OnRoundSoundEnded(int version);

    std::string mainDicePrefab, mainBlackDicePrefab;
    MainUIQuestionDice3DView::ModelAssets questionDiceAssets;
    engine::Ref<MainUIDice3DView> dice3DView;
    Node diceGroup, tray, shaking, arena, usherWaits, usherReady, callToThrow;
    engine::Ref<DiceTrails> diceTrails;
    bool diceAreOut = false, diceAreIdle = false;
    engine::Vector2 diceHome{0, 0};
    engine::Ref<engine::SkeletonGraphic> state3_dice1, state3_dice2;
    engine::Ref<engine::Text> state3_diceCount, state3_GoodText, state3_BadText;
    Node state3_tagGood, state3_tagBad;
    IdleVoiceReminder roundReminder;
    bool _roundVoiceInProgress = false;
    Player _roundVoicePlayer;
    PlayGameProcedure _roundVoiceProcedure = PlayGameProcedure::None;
    int _roundSoundVersion = 0;
    engine::RoutineHandle _roundSoundCoroutine;

    // --- CardGain.
    void RefreshHandForCardGain();
    engine::Routine PlayCardGainQueue();
    engine::Routine PresentCardGain(CardGain gain);
    engine::Routine FlyIntoHand(HandCard& card, int cardId);
    void MakeRoomFor(int incoming, const Cards& hand);
    void ClearCardGainPresentation();

    std::deque<CardGain> _cardGainQueue;
    CardGain _activeCardGain;
    engine::RoutineHandle _cardGainRoutine;
    engine::Ref<HandCard> _cardGainVisual;
    bool _refreshingCardGain = false;

    // --- CardUse.
    void OnClickBoardBtn(const ClickBoardBtn& event);
    void OnClickBtn1();
    void OnClickBtn2();
    void OnClickBtn3();
    bool CanUseSelectedCard() const;
    void UseSelectedCard();
    void ExecuteSelectedCard(const CardItem& card);
    void PlayCardUse();
    void CompleteCardUsePresentation();
    void HideDiceForCardUse();
    void OnSelectedCardUseComplete(int sequence);
    void OnSwipeRoleCard(const SwipeRoleCardEvent& event);

    Node cardMiddlePos;
    engine::Ref<engine::Button> btn1, btn2, btn3;
    bool _handHasChanged = false;
    bool _hadControl = false;  // of the hand, in the last frame
    bool _waitingCardUseComplete = false;
    int _cardUseSequence = 0;
    Action _pendingPresentedCardUse;
    engine::Ref<HandCard> _cardUseVisual;
    engine::Tween _cardUsePresentation;
};

}  // namespace Zantor
