// The wheels of the prison square, played with the dice: the first chooses a penalty, the other its factor.
#pragma once
#include <optional>
#include <vector>

#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/IdleVoiceReminder.h"
#include "led/sequences/LuckyWheelBoardFill.h"
#include "ui/panels/events/PrisonRules.h"

namespace Zantor {

class LuckyWheelItem;
class LuckyWheelParent;
class RoleSpinePlayer;
class UIPrisonWheelFx;

class UIPrison : public PanelAbout<> {
public:
    // Again before the result: the wheels begin anew. Once there is a result, neither does anything.
    void OnDicePickedUp();
    void OnDiceResult(int dice1, int dice2);

    void OnBack() override {}  // the turn waits for the dice
    void BotStep(const std::shared_ptr<PlayerData>& bot) override;
    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;
    void OnLateUpdate() override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(PanelParam& last) override;

private:
    bool CanRoll() const { return param && player && !sentence; }
    void MoveEntrance(float to);  // 0: begins, 1: all is in its place
    void ShowFace(const char* eyes, const char* mouth);
    engine::Routine ShowSelected(PrisonRules::Sentence result);
    void SlideIn(LuckyWheelItem& cell, const LuckyWheelItem& from);
    void Announce(const PrisonRules::Sentence& result);
    void Tell(bool good, const std::string& text);

    std::vector<engine::Ref<LuckyWheelParent>> luckyWheelParents;  // penalties, factors
    std::vector<engine::Ref<UIPrisonWheelFx>> lights;              // round the cells of each
    engine::Ref<LuckyWheelItem> leftSelectedItem, rightSelectedItem;
    engine::Ref<engine::SceneObject> selectedLucky, fists;
    engine::Ref<RoleSpinePlayer> role;

    std::shared_ptr<PlayerData> player;
    std::vector<PrisonData> penalties;
    std::vector<int> coefficients;
    std::optional<PrisonRules::Sentence> sentence;  // once the dice lie
    std::vector<int> lostCards;
    std::size_t chosen[2] = {};
    bool trackingWheelLights = false;
    std::optional<double> botThrewAt;
    LuckyWheelBoardFill boardFill;
    IdleVoiceReminder idleReminder;
};

}  // namespace Zantor
