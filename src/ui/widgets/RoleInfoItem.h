// One player on the main screen: large in his own turn, small while he waits. The piece of the same name:
//
//     <RoleInfoItem name="player1"/>
//
//     item->Init(player);
//     item->Refresh();                  // after every change of the turn
//
// It follows his cash, charge, cards, squares and effects by itself. A change of cash or charge is not just
// written: it is played. While the main screen is covered it waits, and the card keeps the old amount; what
// changes meanwhile becomes part of the same change. Whoever makes a change never waits for it.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {
class Image;
class Slider;
class Text;
}  // namespace engine

namespace Zantor {

struct PlayerBuffChangedEvent;
struct PlayerData;
struct PlotInfoChange;
struct UpdateCardsEvent;
struct UpdateCashEvent;
struct UpdateRoleChargeEvent;
struct UpdateRoundEvent;
class RoleSpinePlayer;
class UIImageSweepLight;
class UIRoleTurnEffect;

class RoleInfoItem : public engine::Component {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Action = std::function<void()>;

    // The same player again shows what has changed meanwhile; another one drops what was still to be shown.
    void Init(const Player& player);
    void Refresh();
    void RefreshRestState();  // of the small head
    bool IsBoundTo(const Player& player) const;
    const Player& BoundPlayer() const { return playerData; }
    int RoleId() const;                            // 0 without a player
    const engine::Transform& FigurePlace() const;  // of the large one
    // Something lies over half of it: it goes as long as he waits, and comes back with false.
    void GiveWay(bool gone);

    // What the dice won't decide hangs round his neck: a picture, "tag_tips_pause", and a text's key.
    void HangSign(const std::string& icon, const std::string& textKey);

    // --- His misfortune, which the main screen hangs on the card.
    int MisfortuneRemaining() const;
    int MisfortuneTollIncreasePercent() const;
    engine::SceneObject* MisfortuneBuffParent() const;  // none while the card is hidden

    // --- Cash and charge.
    // The cash has changed from this amount already: shows that change.
    void RecordCashReward(int earlierCash);
    void PlayCashChangeAnim(int change);  // makes the change, too
    // These have happened already, and are shown as the card has seen them.
    void PlayCashBalanceAnimation(int fromCash, int toCash, const Action& onComplete);
    void PlaySkillChargeRewardAnim(int from, int to, int limit, const Action& onComplete);

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    // How large a role's figure is, and where its feet stand under the middle of its ring.
    struct Figure {
        float scale = 0.5f, headScale = 0.2f;
        engine::Vector2 headFeet{0, 0};
        void Bind(engine::Binder& bind);
    };
    struct CashPresentation {
        int fromCash, toCash;
    };
    struct SkillChargePresentation {
        int from, fromLimit, to, limit;  // limits are at least 1
        float Start() const;
        float End() const;
    };

    void BindPlayerData(const Player& player);
    void ShowRole();
    bool IsCurrentPlayer() const;
    void RefreshFigures(bool current);
    void RefreshSmallCounts();
    void RefreshSkillDesc();
    void RefreshBuffs();
    void RefreshForceDiceTips();

    void OnCash(const UpdateCashEvent& event);
    void OnRoleCharge(const UpdateRoleChargeEvent& event);
    void OnBuff(const PlayerBuffChangedEvent& event);
    void OnRound(const UpdateRoundEvent& event);
    void OnCards(const UpdateCardsEvent& event);
    void OnPlot(const PlotInfoChange& event);

    // RoleInfoItem_Values.cpp
    void ObserveCash();
    void ObserveSkillCharge();
    void RecordCashChange(int from, int to);
    void RecordSkillChargeChange(int from, int fromLimit, int to, int limit);
    void ResetValuePresentations();
    void SuspendValuePresentations();
    bool CanAdvanceCashPresentation() const;
    void RefreshCashText();
    void AdvanceCashBalance();
    void ShowCash(const std::string& text, float scale);
    void FinishCashPresentation();
    void OutlineCash();
    void RefreshSkillCharge();
    void AdvanceSkillCharge();
    void SetAnimatedSkillCharge(float value, float limit);
    void ShowNewEnergy(float glow, float height);
    void FinishSkillChargeAnimation();

    engine::Ref<engine::Image> smallBg, bigBg, skillIcon, forceDiceImg;
    engine::Ref<engine::SceneObject> bigRobot, smallRobot;
    engine::Ref<engine::SceneObject> quan;  // turns behind the figure
    engine::Ref<RoleSpinePlayer> smallHead, roleSpine;
    engine::Ref<engine::Text> smallCash, bigCash, smallCardCount, smallPlotCount, skillDesc, forceDiceText;
    engine::Ref<engine::Slider> smallSkillSlider, skillSlider;
    engine::Ref<engine::Image> smallNewEnergy, bigNewEnergy;  // the white light on what the sliders fill
    engine::Ref<UIImageSweepLight> sweepLight;
    engine::Ref<UIRoleTurnEffect> turnEffect;
    engine::Ref<engine::SceneObject> forceDiceGo, smallBaohuZhao, baohuZhao, smallFreePass, freepass;
    float quanRotateSpeed = 12;   // degrees a second
    std::vector<Figure> figures;  // by role

    Player playerData;
    int boundRoleId = 0;
    bool _isCur = false;
    bool hasGivenWay = false;

    int observedCash = 0;
    std::optional<CashPresentation> pendingCashChange, playingCashChange;  // a new one joins either
    float cashAnimationElapsed = 0;
    int observedSkillCharge = 0, observedSkillChargeLimit = 1;
    std::optional<SkillChargePresentation> pendingSkillCharge, playingSkillCharge;
    float skillChargeElapsed = 0;
};

}  // namespace Zantor
