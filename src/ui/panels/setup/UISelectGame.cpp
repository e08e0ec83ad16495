// The start screen: a new game, one with bots, the saved one if there is one, or the settings. The cards go
// round in a ring past the place of the chosen one; the last of them stands at its left.
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "ui/effects/UISelectGameArtworkFx.h"
#include "ui/panels/setup/UIGuideSwitchParam.h"
#include "ui/panels/setup/UISelectGameParam.h"
#include "ui/widgets/UIImageSweepLight.h"

namespace Zantor {
namespace {

constexpr double AnimTime = 0.3;
constexpr float Waiting = 0.8f;  // the scale of those that are not chosen
// With a saved game the row is smaller, so that all four cards are seen, and the cards fill it better.
constexpr float FourRow = 0.62f, FourCards = 1.19f;
constexpr engine::Vector2 FourPlace(0, -70);
constexpr const char* Music = "Assets/Sounds/bgms/bgm_common.mp3";

}  // namespace

class UISelectGame : public PanelAbout<UISelectGameParam> {
public:
    void OnClickBtn1() { Switch(-1); }
    void OnClickBtn3() { Switch(1); }
    void OnClickBtn2() {
        if (!canSwitch || IsBusy()) return;
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
        if (cards[selectIndex] == newGame) return NewGame();
        if (cards[selectIndex] == robot) return RobotModel();
        cards[selectIndex] == continueGame ? LoadOldGame() : OnSettingClick();
    }

    void NewGame() {
        if (std::exchange(_startingNewGame, true)) return;
        CloseSelf();
        auto question = std::make_shared<UIGuideSwitchParam>();
        question->onSelected = [] { GameControlMgr::Instance()->NewGame(); };
        GameUIMgr::Instance()->ShowPanel("UIGuideSwitch", question);
    }
    void RobotModel() {
        if (std::exchange(_startingNewGame, true)) return;
        CloseSelf();
        GameControlMgr::Instance()->SwitchBindPieceProcedure(BindPieceProcedure::SelectRobot);
    }
    // The screen stays until the game is there.
    void LoadOldGame() {
        if (std::exchange(_startingNewGame, true)) return;
        StopSelectedBreath();
        SetButtonsInteractable(false);  // it may lie below the charging for minutes
        GameControlMgr::Instance()->LoadOldGame();
    }
    void OnSettingClick() {
        if (_startingNewGame || std::exchange(_menuOpen, true)) return;
        StartRoutine(ShowMenu());
    }

    void OnBack() override {}  // there is nowhere to go back to

    // Nothing in the game calls this.
    static std::string SettingsTitle() { return Localization::GetText("UISelectGame.text04"); }

    void OnCreated() override {
        selectionCenterX = newGame->GetTransform().AnchoredPosition().x;
        TweenPos = std::max(1.0f, robot->GetTransform().AnchoredPosition().x - selectionCenterX);
    }
    void OnLateUpdate() override {
        RefreshSelectedSweep();
        RefreshSelectedBreath();
    }

    void Bind(engine::Binder& bind) override {
        bind("row", row);
        bind("three", three);
        bind("four", four);
        bind("newGame", newGame);
        bind("robot", robot);
        bind("continueGame", continueGame);
        bind("setting", setting);
        bind("selectGameAnimationState", selectGameAnimationState);
        bind("selectedBreathScale", selectedBreathScale);
        bind("selectedBreathHalfDuration", selectedBreathHalfDuration);
        bind.Method("OnClickBtn1", [this] { OnClickBtn1(); });
        bind.Method("OnClickBtn2", [this] { OnClickBtn2(); });
        bind.Method("OnClickBtn3", [this] { OnClickBtn3(); });
    }

protected:
    std::shared_ptr<UISelectGameParam> Otherwise() override { return std::make_shared<UISelectGameParam>(); }

    void Show() override {
        canSwitch = true;
        _startingNewGame = _menuOpen = false;
        SetButtonsInteractable(true);
        selectIndex = 0;
        cards = {newGame, robot, continueGame, setting};
        if (!param->canContinue) std::erase(cards, continueGame);
        continueGame->SetActive(param->canContinue);
        three->SetActive(!param->canContinue);
        four->SetActive(param->canContinue);
        chosenScale = param->canContinue ? FourCards : 1;
        if (param->canContinue) {
            row->GetTransform().SetLocalScale(engine::Vector3(FourRow));
            row->GetTransform().SetAnchoredPosition(FourPlace);
        }
        ResetSelectionLayout();
        int index = 0;
        for (auto& card : {newGame, robot, continueGame, setting})
            UISelectGameArtworkFx::Attach(*card, index++);
        PlayState(selectGameAnimationState);
        SoundMgr::Instance()->PlayMusic(Music);
    }
    void Hide() override {
        StopSelectedBreath();
        StopSelectedSweep();
        for (auto& tween : _activeTweens) tween.Kill();
        _activeTweens.clear();
    }

private:
    using Card = engine::Ref<engine::SceneObject>;

    bool IsBusy() const { return _menuOpen || _startingNewGame || GameUIMgr::Instance()->IsActive("UIMenu"); }
    void SetButtonsInteractable(bool interactable) {
        for (auto* button : Object().GetAllInChildren<engine::Button>())
            button->SetInteractable(interactable);
    }
    int Count() const { return static_cast<int>(cards.size()); }

    // How far from the middle a card stands; the last one stands at the left.
    float SlotX(int index) const {
        const int slot = (index + Count() - selectIndex) % Count();
        return selectionCenterX + TweenPos * static_cast<float>(slot == Count() - 1 ? -1 : slot);
    }
    float ScaleOf(bool chosen) const { return chosenScale * (chosen ? 1 : Waiting); }
    static void SetX(engine::SceneObject& card, float x) {
        card.GetTransform().SetAnchoredPosition({x, card.GetTransform().AnchoredPosition().y});
    }

    void ResetSelectionLayout() {
        for (int i = 0; i < Count(); ++i) {
            SetX(*cards[i], SlotX(i));
            cards[i]->GetTransform().SetLocalScale(engine::Vector3(ScaleOf(i == selectIndex)));
        }
        ShowFrame();
    }
    void ShowFrame() {
        for (int i = 0; i < Count(); ++i)
            if (auto* frame = cards[i]->Find("frame")) frame->SetActive(i == selectIndex);
        cards[selectIndex]->SetAsLastSibling();  // before the others
    }

    void Switch(int step) {
        if (IsBusy()) return;
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
        if (!std::exchange(canSwitch, false)) return;
        const int last = std::exchange(selectIndex, (selectIndex + step + Count()) % Count());
        MoveSelection(step, last);
    }

    void MoveSelection(int step, int last) {
        StopSelectedBreath();
        StopSelectedSweep();
        if (auto* intro = Object().Get<engine::Animator>();
            intro && intro->IsPlaying(selectGameAnimationState)) {
            intro->Play(selectGameAnimationState, 1);
            intro->Advance(0);
        }
        for (auto& tween : _activeTweens) tween.Kill();
        _activeTweens.clear();
        for (int i = 0; i < Count(); ++i) {
            engine::Transform& place = cards[i]->GetTransform();
            place.SetLocalScale(engine::Vector3(ScaleOf(i == last)));
            if (i == last || i == selectIndex)
                _activeTweens.push_back(engine::Tween::Scale(place, ScaleOf(i == selectIndex), AnimTime));
            SetX(*cards[i], SlotX(i) + TweenPos * static_cast<float>(step));
            _activeTweens.push_back(
                engine::Tween::MoveAnchoredX(place, SlotX(i), AnimTime).OnComplete([this] {
                    canSwitch = true;
                }));
        }
        ShowFrame();
    }

    engine::Routine ShowMenu() {
        StopSelectedBreath();
        GameUIMgr::Instance()->ShowPanel("UIMenu");
        GameControlMgr::Instance()->HoldButtons();  // who presses twice would leave it again
        co_await engine::Until([] { return !GameUIMgr::Instance()->IsActive("UIMenu"); });
        _menuOpen = false;
    }

    void RefreshSelectedSweep() {
        if (cards.empty()) return;
        engine::SceneObject* picture = cards[selectIndex]->Find("picture");
        auto& sweep = picture->GetOrAdd<UIImageSweepLight>();
        if (_menuOpen || _startingNewGame) return StopSelectedSweep();
        if (_selectedSweep == &sweep && sweep.IsSweepActive()) return;
        StopSelectedSweep();
        _selectedSweep = &sweep;
        sweep.SetPlayOnEnable(false);
        sweep.ConfigureAppearance({254 / 255.0f, 248 / 255.0f, 176 / 255.0f, 80 / 255.0f}, 0.18f, 1, -135, 2,
                                  2);
        sweep.SetEnabled(true);
        sweep.PlaySweep();
    }
    void StopSelectedSweep() {
        if (!_selectedSweep) return;
        _selectedSweep->StopSweep();
        _selectedSweep->SetEnabled(false);
        _selectedSweep = nullptr;
    }

    void RefreshSelectedBreath() {
        const auto* intro = Object().Get<engine::Animator>();
        if (cards.empty() || _menuOpen || !canSwitch || _startingNewGame ||
            (intro && intro->IsPlaying(selectGameAnimationState)))
            return;
        const Card& card = cards[selectIndex];
        if (_breathingItem == card && _selectedBreathTween.IsActive()) return;
        StopSelectedBreath();
        _breathingItem = card;
        card->GetTransform().SetLocalScale(engine::Vector3(chosenScale));
        _selectedBreathTween = engine::Tween::Scale(card->GetTransform(), chosenScale * selectedBreathScale,
                                                    selectedBreathHalfDuration)
                                   .SetEase(engine::Ease::InOutSine)
                                   .SetLoops(-1, engine::Loops::BackAndForth)
                                   .SetUnscaled();
    }
    void StopSelectedBreath() {
        _selectedBreathTween.Kill();
        if (_breathingItem) _breathingItem->GetTransform().SetLocalScale(engine::Vector3(chosenScale));
        _breathingItem = nullptr;
    }

    engine::Ref<engine::SceneObject> row;          // all cards
    engine::Ref<engine::SceneObject> three, four;  // who looks over so many cards
    Card newGame, robot, continueGame, setting;
    std::vector<Card> cards;                                // those that can be chosen, in their order
    std::string selectGameAnimationState = "UISelectGame";  // its entrance
    float selectedBreathScale = 1.04f, selectedBreathHalfDuration = 0.75f;
    float selectionCenterX = 0, TweenPos = 1, chosenScale = 1;

    int selectIndex = 0;
    bool canSwitch = true;          // false while the cards move
    bool _startingNewGame = false;  // a choice is being carried out
    bool _menuOpen = false;
    std::vector<engine::Tween> _activeTweens;
    engine::Tween _selectedBreathTween;
    Card _breathingItem;
    engine::Ref<UIImageSweepLight> _selectedSweep;
};
ZANTOR_CLASS(UISelectGame, "UISelectGame");

}  // namespace Zantor
