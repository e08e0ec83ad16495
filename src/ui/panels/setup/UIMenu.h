// The menu, in the game and before it. Seven cards hang on a line; five of them open a page.
//
// Whatever is changed holds at once and is saved. Opened in play, the menu takes the board's input away from
// the turn, and gives the turn back as it is before the dice or the piece are taken up.
#pragma once
#include "foundation/panels/PanelFrame.h"

namespace engine {
class Animator;
class Slider;
class Text;
}  // namespace engine

namespace Zantor {

struct ClickBoardBtn;

class UIMenu : public PanelAbout<> {
public:
    // While it is open the presses come here, and to nobody else.
    void OnClickBoardBtn(const ClickBoardBtn& event);

    void OnBack() override;
    void OnCreated() override;
    void OnLateUpdate() override;
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;

private:
    using Node = engine::Ref<engine::SceneObject>;

    void OnClickBtn1();
    void OnClickBtn2();
    void OnClickBtn3();
    void OnClickMenuItem(int index);
    void ShowPanel(Node page);  // none: the line of cards
    static void QuitGame();

    bool CanMove(int direction) const;
    void Move(int direction);
    void MoveSelection(int direction);
    void RefreshSelection(float seconds);
    void ShowGuide(int index, int direction);
    void RefreshGuideImages() { ShowGuide(_guideIndex, 0); }
    void OnVolumeChanged(float value);
    void RefreshSettingValues();
    void ShowVolume();
    void ShowLanguage();
    void ShowStyle();

    void UploadErrorLogs();
    void ResetErrorUploadUi();
    void OnErrorLogsUploaded(int version, bool success);
    void ShowUpload(const std::string& key);
    void ResumeGameplayInput();

    Node mainPanel, voicePanel, erroerPanel, gudiePanel, languagePanel, uiStylePanel;
    std::vector<Node> menuItems, neighbours;  // the cards; what lives on the line
    Node line;
    std::vector<Node> leftButtons, rightButtons;
    engine::Ref<engine::Slider> voiceSlider;
    engine::Ref<engine::Text> voiceValue, languageValue, styleValue, errorTips;
    std::vector<Node> waves, listeners;  // of the horn, and who hears it at which volume
    Node chinese, english;               // who speaks
    Node front, back;                    // the same square in both looks
    std::vector<Node> guideImages;
    engine::Ref<engine::Animator> letter;  // flies while it is sent
    Node resting;                          // the letter before

    int _selectedIndex = 0, _guideIndex = 0;
    Node _activeSubPanel;
    int _volume = 0;  // percent
    float _selectedMotionTime = 0;
    bool _errorUploadBusy = false;
    int _errorUploadVersion = 0;  // an upload that nobody waits for any more has an earlier one
    bool _blockedGameplayInput = false;
    int languageListener_ = 0;
    std::vector<float> heights_;  // of the cards, as drawn
    float lineHeight_ = 0;
};

}  // namespace Zantor
