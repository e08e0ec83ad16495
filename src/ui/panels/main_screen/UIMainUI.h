// The main screen of the game: the players, the hand, the dice, and what to do next.
//
// Each topic below has a source file of its own, UIMainUI_<topic>.cpp.
#pragma once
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

    // --- Money that comes or goes, charges, misfortune.
    bool CanPresentCashChanges();  // nothing covers the players' cards
    void PlayCashChangesAnim(const std::vector<UICashChangeData>& changes);  // makes the changes, too
    // Money that has moved already: shows it, and goes on.
    void PlaySettledCashChanges(const std::vector<CashBalanceChange>& changes, Action onComplete);
    void PlaySkillChargeRewardAnim(const Player& player, int from, int to, int limit, Action onComplete);
    bool TryPlayMisfortuneTransfer(const Player& giver, const Player& receiver, Action onComplete);

    // --- The board's buttons, and the use of cards.
    void SyncCardButtonLeds();
    bool CanUseSelectedCardInGuide() const;
    void HandleCardGuideButton(int buttons);
    void PickUpDice();
    bool TryUseBotCard(int cardId);  // true when it is being used now
    // Whether a card is being used or shown, or a prompt holds the round: bots wait meanwhile.
    bool BotPresentationBusy() const;
};

}  // namespace Zantor
