// The main screen of the game.
#pragma once
#include "game/GameTypes.h"
#include "ui/panels/ThinPanel.h"

namespace Zantor {

struct PlayerData;
struct UIAddCardAnimParam;

class UIMainUI : public ThinPanel {
public:
    using Player = std::shared_ptr<PlayerData>;

    void Refresh() {}
    void PrepareForRoundEntry() {}
    void PrepareRoundTips() {}
    void RequestSwitchBackAnimationOnNextEnterRound() {}

    // Whether a card is being used or shown, or a prompt holds the round: bots wait meanwhile.
    bool BotPresentationBusy() const { return false; }

    // False when it can't be shown: the caller runs the callbacks then.
    bool TryPlayCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId) { return false; }
    bool TryPlayMisfortuneTransfer(const Player& giver, const Player& receiver, Action onComplete) {
        return false;
    }

    void PlaySkillChargeRewardAnim(const Player& player, int from, int to, int limit, Action onComplete) {
        if (onComplete) onComplete();
    }

    void PlayDiceStoppingAnimation(Action onComplete) {
        if (onComplete) onComplete();
    }
    void QuickStopDiceStoppingAnimation(Action onComplete) {
        PlayDiceStoppingAnimation(std::move(onComplete));
    }
    void CancelDiceStoppingAnimation() {}
    void PlayDiceReleasedAnimation() {}
    void ResetDiceAnimationForRetry() {}
    void SetDiceAnimationContext(const std::string& context) {}  // which throw the animations show, for logs
    bool HandlesDiceAnimationAudio() const { return false; }
};

}  // namespace Zantor
