// The main screen of the game: the players, the hand, the dice, and what to do next.
//
// Each topic below has a source file of its own, UIMainUI_<topic>.cpp.
#pragma once
#include <string>
#include <vector>

#include "game/GameTypes.h"
#include "ui/panels/ThinPanel.h"

namespace engine {
class TextField;
}

namespace Zantor {

struct CardItem;
struct CashBalanceChange;
struct PlayerData;
struct UIAddCardAnimParam;
struct UICashChangeData;
class RoleInfoItem;

class UIMainUI : public ThinPanel {
public:
    using Player = std::shared_ptr<PlayerData>;

    // --- What the screen shows in each state of the turn. A refresh outside a game does nothing.
    void Refresh();
    void PrepareForRoundEntry();
    void PrepareRoundTips();
    void RequestSwitchBackAnimationOnNextEnterRound();
    RoleInfoItem* GetRoleItem(const Player& player) const;  // none for who isn't shown
    // Where the tutorial points. False without both.
    bool TryGetGuideTargetRects(int guideId, engine::Ref<engine::SceneObject>& frame,
                                engine::Ref<engine::SceneObject>& arrow);
    engine::Ref<engine::SceneObject> GetCardGuideButtonAnchor();
    engine::Ref<engine::SceneObject> GetCardGuideTipsAnchor();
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
    engine::Ref<engine::SceneObject> state1_wenHao1, state1_wenHao2;  // the idle dice

    // --- Cards that come. False when it can't be shown: the caller runs the callbacks then.
    bool TryPlayCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId);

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
    void SyncCardButtonLeds();
    bool CanUseSelectedCardInGuide() const;
    void HandleCardGuideButton(int buttons);
    void PickUpDice();
    bool TryUseBotCard(int cardId);  // true when it is being used now
    // Whether a card is being used or shown, or a prompt holds the round: bots wait meanwhile.
    bool BotPresentationBusy() const;

private:
    bool _switchBackAnimationPlaying = false;  // the ground changes with the round
    double _cashPresentationReadyAt = 0;       // in unscaled seconds
};

}  // namespace Zantor
