// How many bots play along? Or shall they play alone?
#include "engine/animation/SkeletonGraphic.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "ui/panels/setup/UIGuideSwitchParam.h"
#include "ui/widgets/UIMainCardSelectedMotion.h"
#include "ui/widgets/UISkeletonSweepLight.h"

namespace Zantor {

class UISelectRobot : public PanelAbout<> {
public:
    void OnLeftClick() { Move(-1); }
    void OnRightClick() { Move(1); }
    void SelectRobot(int index) {
        if (!CanInput() || index == curSelected) return;
        curSelected = index;
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
        RefreshSelected();
    }

    void OnSelectDoneClick() {
        if (!CanInput()) return;
        Confirm();
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
        auto question = std::make_shared<UIGuideSwitchParam>();
        question->onSelected = [count = curSelected + 1] { GameControlMgr::Instance()->NewRobotGame(count); };
        CloseSelf();
        GameUIMgr::Instance()->ShowPanel("UIGuideSwitch", question);
    }
    void OnAllAIClick() {
        if (!CanInput()) return;
        Confirm();
        CloseSelf();
        GameControlMgr::Instance()->NewAllBotGame();
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    }

    void OnBack() override {}

    void OnCreated() override {
        for (auto& card : robotCounts) originalScales.push_back(card->GetTransform().LocalScale());
    }

    void Bind(engine::Binder& bind) override {
        bind("btnBuy", btnBuy);
        bind("btnLeft", btnLeft);
        bind("btnRight", btnRight);
        bind("allAI", allAI);
        bind("robotCounts", robotCounts);
        bind("selectedGos", selectedGos);
        bind.Method("OnLeftClick", [this] { OnLeftClick(); });
        bind.Method("OnRightClick", [this] { OnRightClick(); });
        bind.Method("OnSelectDoneClick", [this] { OnSelectDoneClick(); });
        bind.Method("OnAllAIClick", [this] { OnAllAIClick(); });
        bind.Method("SelectRobot", [this](const std::string& index) { SelectRobot(std::stoi(index)); });
    }

protected:
    void Show() override {
        confirmed = false;
        const auto data = GameControlMgr::Instance()->GameControlData();
        curSelected = std::clamp((data ? data->robotCount : OptionCount) - 1, 0, OptionCount - 1);
        RestartRobotAnimations();
        RefreshSelected();
    }
    void Hide() override {
        confirmed = true;
        for (int i = 0; i < OptionCount; ++i) SetSelectionEffects(i, false);
    }

private:
    static constexpr int OptionCount = 3;
    static constexpr float SelectedScale = 1.16f;

    bool CanInput() const { return IsActiveAndEnabled() && !confirmed; }

    void Move(int step) { SelectRobot((curSelected + step + OptionCount) % OptionCount); }

    void Confirm() {
        confirmed = true;
        RefreshSelected();
    }

    void RefreshSelected() {
        for (int i = 0; i < OptionCount; ++i) {
            const bool selected = i == curSelected;
            selectedGos[i]->SetActive(selected);
            robotCounts[i]->GetTransform().SetLocalScale(originalScales[i] * (selected ? SelectedScale : 1));
            SetSelectionEffects(i, selected);
        }
        for (auto& button : {btnBuy, allAI, btnLeft, btnRight}) button->SetInteractable(CanInput());
    }

    void SetSelectionEffects(int index, bool selected) {
        engine::SceneObject& card = *robotCounts[index];
        card.GetOrAdd<UIMainCardSelectedMotion>().SetSelected(selected);
        for (auto* bot : card.GetAllInChildren<engine::SkeletonGraphic>(true)) {
            auto& sweep = bot->Object().GetOrAdd<UISkeletonSweepLight>();
            sweep.sweepSource = card.Find("picture")->Get<engine::Image>();
            sweep.SetSelected(selected);
        }
    }

    // Each a little after the one before, so that a wave runs through them.
    void RestartRobotAnimations() {
        float shift = 0;
        for (auto* bot : Object().GetAllInChildren<engine::SkeletonGraphic>(true)) {
            bot->Initialize(true);
            bot->Tracks().Set(0, "idle_playful", true)->SetTrackTime(shift);
            shift += 0.47f;
        }
    }

    engine::Ref<engine::Button> btnBuy, btnLeft, btnRight, allAI;
    std::vector<engine::Ref<engine::SceneObject>> robotCounts, selectedGos;  // option i: i + 1 bots
    std::vector<engine::Vector3> originalScales;
    int curSelected = 0;
    bool confirmed = false;
};
ZANTOR_CLASS(UISelectRobot, "UISelectRobot");

}  // namespace Zantor
