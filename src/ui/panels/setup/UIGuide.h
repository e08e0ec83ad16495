// The tutorial, over the screen that it explains: the light goes out, and the robot has a torch. It teaches a
// person his first throw, his cards, his first move, and what it means to own something. Never a bot.
//
// - Steps 1 and 2 belong together and end with their voices; meanwhile dice, cards and buttons rest.
// - Step 3 ends when the piece is put down. Nothing rests.
// - Steps 4 to 6 show pictures, and end with any of the board's buttons once all has been said.
//
// Any other step, and the game has none, does what its record says.
//
// A step that was closed before its end may come again. The opener goes on in any case, after the frame.
#pragma once
#include "engine/animation/Tween.h"
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/setup/UIGuideParam.h"

namespace engine {
class Button;
class CanvasGroup;
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class UIGuideHoleMask;
class UIMainUI;

class UIGuide : public PanelAbout<UIGuideParam> {
public:
    // Both are always false: steps 1 and 2 only explain.
    bool IsWaitingForFirstDiceThrow() const { return _waitingForFirstDiceThrow && Step() == 1; }
    bool IsWaitingForFirstCardUse() const { return _waitingForFirstCardUse && Step() == 2; }
    void RefreshCardGuideButtons();  // the hand has changed, or whether it can be used
    void HandleCardGuideButton(int buttonMask);

    // False when the step is not the one that is waited for.
    bool TryCompleteGuide(int guideId);
    // Before the game hears of a press: true when it is none of its business.
    bool TryCompleteAndConsumeBoardButton(int buttonMask);
    bool TryCompleteByBoardButton(int buttonMask);

    // The file that a record's name means: in this folder, unless it is a whole path.
    static std::string BuildAssetPath(std::string name, std::string_view format, std::string_view extension);

    void OnBack() override;
    void Bind(engine::Binder& bind) override;

    // Nothing in the game calls these.
    void SetBoardButtonsReady();
    static void SetRectCenter(engine::Transform& rect, engine::Vector2 center);
    static void SetRectCenterAndSize(engine::Transform& rect, engine::Vector2 center, engine::Vector2 size);

protected:
    void Show() override;
    void Hide() override;
    void Answer(UIGuideParam& last) override;

private:
    using Node = engine::Ref<engine::SceneObject>;

    int Step() const;  // 0 between two showings
    static UIMainUI* MainScreen();

    void Speak();
    void Say(const std::string& voice, Action next);
    void OnFirstThrowExplained();
    void ExplainCards(int part);
    void ExplainPurchase(int part);
    void ExplainPicture(const std::string& name);
    void ExplainByRecord();
    engine::Routine CompleteAfterDelay(float seconds);
    float GetConfiguredDuration() const;
    std::string GetGuideSoundPath() const;
    static std::string GetGuideIconPath(const std::string& icon);
    void AwaitButton();
    void CompleteCurrentGuide();
    void BindShortcuts(engine::Binder& bind);
    void Press(int buttonMask);

    void SetPicture(const std::string& name);
    void LoadPicture();
    void RefreshGuideDescription(int part);
    void SetGuideTips(const std::string& content);
    void RefreshGuideTargets();
    bool ApplyUiGuideTargets();  // whether the frame has found its place
    void PlayHighlightEntrance();
    void ApplyHighlightScale();
    engine::Routine PlayOpenAnimation();

    engine::Ref<UIGuideHoleMask> maskGo;
    engine::Ref<engine::Image> guideImage;
    engine::Ref<engine::Text> guideDesc, guideTips;
    Node picture, tips, arrowRect, kuangRect, btns, btns2;
    engine::Ref<engine::Button> gotIt, btns2_1, btns2_2, btns2_3;

    bool _isCompleted = false;
    bool _waitingForFirstDiceThrow = false, _waitingForFirstCardUse = false;
    bool _ready = false;  // all has been said: any button ends it
    float _frameEntranceFactor = 1;
    std::string _guideImagePath;
    int pictures_ = 0, imageRequest_ = 0;  // so many were shown, and loaded
    int languageListener_ = -1;
};

}  // namespace Zantor
