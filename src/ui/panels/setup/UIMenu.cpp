#include "ui/panels/setup/UIMenu.h"

#include <cmath>
#include <numbers>

#include "board_link/MessageProcessor.h"
#include "diagnostics/Reporter.h"
#include "engine/animation/Animator.h"
#include "engine/animation/UiTweens.h"
#include "engine/core/Clock.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "foundation/panels/Farewell.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameEvents.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/setup/UISetting.h"
#include "ui/widgets/BoardTwin.h"
#include "ui/widgets/LookAt.h"
#include "ui/widgets/ShowText.h"
#include "ui/widgets/UIBoardButtonFeedback.h"
#include "ui/widgets/UIImageSweepLight.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIMenu, "UIMenu");

enum Item { Continue, Volume, Report, Guide, Language, Style, Leave };

constexpr float Waiting = 0.78f, SelectedItemScale = 1.12f, SelectedLabelScale = 1.18f;
constexpr float CardWidth = 300, Gap = 24;
constexpr float SelectedFloatHeight = 8, SelectedFloatPeriod = 1.6f;
constexpr float Near = 300;  // so close to the chosen card the line moves whoever sits on it
constexpr int RightButton = 4;

void Place(engine::SceneObject& object, float x, float seconds) {
    engine::Transform& place = object.GetTransform();
    if (seconds > 0)
        engine::Tween::MoveAnchoredX(place, x, seconds).SetEase(engine::Ease::OutCubic).SetUnscaled();
    else
        place.SetAnchoredPosition({x, place.AnchoredPosition().y});
}

void SetHeight(engine::SceneObject& object, float y) {
    engine::Transform& place = object.GetTransform();
    place.SetAnchoredPosition({place.AnchoredPosition().x, y});
}

}  // namespace

void UIMenu::OnCreated() {
    voiceSlider->SetLimits(0, 100);
    voiceSlider->SetWholeNumbers(true);
    voiceSlider->AddListener([this](float value) { OnVolumeChanged(value); });
    for (auto& item : menuItems) {
        heights_.push_back(item->GetTransform().AnchoredPosition().y);
        auto& sweep = item->FindBelow("card")->GetOrAdd<UIImageSweepLight>();
        sweep.SetPlayOnEnable(false);
        sweep.ConfigureAppearance({254 / 255.0f, 248 / 255.0f, 176 / 255.0f, 80 / 255.0f}, 0.18f, 1, -135, 2,
                                  2);
        sweep.StopSweep();
    }
    for (auto& one : neighbours) heights_.push_back(one->GetTransform().AnchoredPosition().y);
    lineHeight_ = line->GetTransform().AnchoredPosition().y;
}

void UIMenu::Show() {
    _blockedGameplayInput = GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame;
    if (_blockedGameplayInput) {
        MessageProcessor::Instance()->ResetGameplayInputForMenu();
        if (auto* main = GameUIMgr::Instance()->GetPanel("UIMainUI")) UIBoardButtonFeedback::Cancel(main);
    }
    languageListener_ = Localization::AddLanguageChanged([this] { RefreshSettingValues(); });
    _selectedIndex = 0;
    ShowPanel(nullptr);
}

void UIMenu::Hide() {
    Localization::RemoveLanguageChanged(languageListener_);
    ResetErrorUploadUi();
    for (auto& item : menuItems) item->FindBelow("card")->Get<UIImageSweepLight>()->StopSweep();
    ResumeGameplayInput();
}

// What the dice or a piece did while the menu was open doesn't count: the turn waits for them again.
void UIMenu::ResumeGameplayInput() {
    if (!std::exchange(_blockedGameplayInput, false)) return;
    MessageProcessor::Instance()->ResetGameplayInputForMenu();
    auto& control = *GameControlMgr::Instance();
    if (control.MainProcedure() == GameMainProcedure::PlayGame) {
        using enum PlayGameProcedure;
        const PlayGameProcedure state = control.GetCurrentState();
        // In prison the dice are thrown for its wheels, which count a new throw as it is.
        if ((state == PickUpDices || state == DiceStopping) && !GameUIMgr::Instance()->IsActive("UIPrison"))
            control.ChangeGameState(WaitUsePropOrThrowDice);
        if (state == PickUpPiece) control.ChangeGameState(WaitMovePiece);
    }
    if (auto* main = GameUIMgr::Instance()->GetPanel<UIMainUI>()) main->Refresh();
}

void UIMenu::ShowPanel(Node page) {
    ResetErrorUploadUi();
    _guideIndex = 0;
    _activeSubPanel = page;
    Farewell::ShowView(Object());
    mainPanel->SetActive(!page);
    for (auto& each : {voicePanel, erroerPanel, gudiePanel, languagePanel, uiStylePanel})
        each->SetActive(each == page);
    if (page == erroerPanel) ShowUpload("UIMenu.instruction");
    if (page == gudiePanel) RefreshGuideImages();
    if (!page) RefreshSelection(0);
    if (page == voicePanel)
        _volume = engine::RoundToInt(std::clamp(SoundMgr::Instance()->GetSoundVolume(), 0.0f, 1.0f) * 100);
    RefreshSettingValues();
}

// --- The three buttons.

void UIMenu::OnClickBoardBtn(const ClickBoardBtn& event) {
    if (!_errorUploadBusy || event.btnId == RightButton) BoardTwin::Press(*this, event);
}

void UIMenu::OnClickBtn1() {
    Move(-1);
}

void UIMenu::OnClickBtn3() {
    if (_activeSubPanel != erroerPanel) return Move(1);
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    ShowPanel(nullptr);
}

void UIMenu::OnClickBtn2() {
    if (_activeSubPanel == erroerPanel) return;
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    if (_activeSubPanel) return ShowPanel(nullptr);
    switch (_selectedIndex) {
        case Continue:
            return CloseSelf();
        case Volume:
            return ShowPanel(voicePanel);
        case Report:
            return ShowPanel(erroerPanel);
        case Guide:
            return ShowPanel(gudiePanel);
        case Language:
            return ShowPanel(languagePanel);
        case Style:
            return ShowPanel(uiStylePanel);
        case Leave:
            return QuitGame();
        default:
            return;
    }
}

void UIMenu::QuitGame() {
    GameControlMgr::Instance()->ReturnToGameSelection();
}

void UIMenu::OnClickMenuItem(int index) {
    if (_activeSubPanel) return;
    _selectedIndex = index;
    RefreshSelection(0);
    OnClickBtn2();
}

void UIMenu::OnBack() {
    _activeSubPanel ? ShowPanel(nullptr) : CloseSelf();
}

bool UIMenu::CanMove(int direction) const {
    if (_activeSubPanel == voicePanel) return direction < 0 ? _volume > 0 : _volume < 100;
    if (_activeSubPanel == gudiePanel) return guideImages.size() > 1;
    return _activeSubPanel != erroerPanel || direction > 0 || !_errorUploadBusy;
}

void UIMenu::Move(int direction) {
    if (!CanMove(direction)) return;
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    MoveSelection(direction);
}

void UIMenu::MoveSelection(int direction) {
    if (!_activeSubPanel) {
        const int count = static_cast<int>(menuItems.size());
        _selectedIndex = (_selectedIndex + direction + count) % count;
        return RefreshSelection(0.18f);
    }
    if (_activeSubPanel == voicePanel)
        return OnVolumeChanged(std::clamp(static_cast<float>(_volume + 10 * direction), 0.0f, 100.0f));
    if (_activeSubPanel == languagePanel)
        Localization::SetLanguage(Localization::Language() == TextLanguage::CN ? TextLanguage::EN
                                                                               : TextLanguage::CN);
    if (_activeSubPanel == uiStylePanel) {
        GameUtil::SetAlternatePlotBackground(!GameUtil::UseAlternatePlotBackground());
        if (auto* settings = GameUIMgr::Instance()->GetPanel<UISetting>()) settings->RefreshSwitches();
    }
    if (_activeSubPanel == gudiePanel) {
        const int count = static_cast<int>(guideImages.size());
        ShowGuide((_guideIndex + direction + count) % count, direction);
    }
    RefreshSettingValues();
}

// --- The cards on the line.

void UIMenu::RefreshSelection(float seconds) {
    _selectedMotionTime = 0;
    const float count = static_cast<float>(menuItems.size());
    const float all = CardWidth * Waiting * (count - 1 + SelectedItemScale) + Gap * (count - 1);
    float left = -all / 2;
    for (int i = 0; i < static_cast<int>(menuItems.size()); ++i) {
        engine::SceneObject& item = *menuItems[i];
        const bool chosen = i == _selectedIndex;
        const float scale = Waiting * (chosen ? SelectedItemScale : 1);
        const float width = CardWidth * scale;
        engine::Transform& visual = item.FindBelow("visual")->GetTransform();
        engine::Tween::KillOn(item);
        engine::Tween::KillOn(visual.Object());
        SetHeight(item, heights_[i]);
        Place(item, left + width / 2, seconds);
        if (seconds > 0)
            engine::Tween::Scale(visual, scale, seconds).SetEase(engine::Ease::OutBack).SetUnscaled();
        else
            visual.SetLocalScale(engine::Vector3(scale));
        item.FindBelow("selected")->SetActive(chosen);
        item.FindBelow("name")->GetTransform().SetLocalScale(
            engine::Vector3(chosen ? SelectedLabelScale : 1));
        item.FindBelow("card")->Get<UIImageSweepLight>()->SetSweepActive(chosen);
        left += width + Gap;
    }
    menuItems[_selectedIndex]->SetAsLastSibling();  // its glow lies below no other card
}

// The chosen card floats, and draws the line along with whoever sits near.
void UIMenu::OnLateUpdate() {
    if (!param || _activeSubPanel) return;
    _selectedMotionTime += engine::Clock::UnscaledDelta();
    const float wave = std::sin(2 * std::numbers::pi_v<float> * _selectedMotionTime / SelectedFloatPeriod);
    engine::SceneObject& chosen = *menuItems[_selectedIndex];
    SetHeight(chosen, heights_[_selectedIndex] + SelectedFloatHeight * wave);
    SetHeight(*line, lineHeight_ + SelectedFloatHeight / 2 * wave);
    for (std::size_t i = 0; i < neighbours.size(); ++i) {
        const float away = neighbours[i]->GetTransform().Position().x - chosen.GetTransform().Position().x;
        const float give = std::abs(away) < Near ? SelectedFloatHeight / 2 * wave : 0;
        SetHeight(*neighbours[i], heights_[menuItems.size() + i] + give);
        LookAt(*neighbours[i], chosen.GetTransform().Position());
    }
}

// --- The pages.

void UIMenu::ShowGuide(int index, int direction) {
    constexpr float Way = 80, Seconds = 0.25f;
    for (int i = 0; i < static_cast<int>(guideImages.size()); ++i) {
        engine::SceneObject& page = *guideImages[i];
        auto& veil = *page.Get<engine::CanvasGroup>();
        const bool comes = i == index, goes = direction != 0 && i == _guideIndex && !comes;
        engine::Tween::KillOn(page);
        engine::Tween::KillOn(veil);
        page.SetActive(comes || goes);
        if (!comes && !goes) continue;
        const float side = Way * static_cast<float>(direction);
        Place(page, comes ? side : 0, 0);
        veil.SetAlpha(comes && direction != 0 ? 0 : 1);
        if (direction == 0) continue;
        Place(page, comes ? 0 : -side, Seconds);
        engine::Fade(veil, comes ? 1 : 0, Seconds).SetUnscaled();
    }
    _guideIndex = index;
}

void UIMenu::OnVolumeChanged(float value) {
    _volume = std::clamp(engine::RoundToInt(value), 0, 100);
    const float volume = static_cast<float>(_volume) / 100;
    SoundMgr::Instance()->ChangeMusicVolume(volume, true);
    SoundMgr::Instance()->ChangeSoundVolume(volume);
    RefreshSettingValues();
}

void UIMenu::RefreshSettingValues() {
    if (_activeSubPanel == voicePanel) ShowVolume();
    if (_activeSubPanel == languagePanel) ShowLanguage();
    if (_activeSubPanel == uiStylePanel) ShowStyle();
    for (auto& button : leftButtons) button->SetActive(CanMove(-1));
    for (auto& button : rightButtons) button->SetActive(CanMove(1));
}

void UIMenu::ShowVolume() {
    voiceSlider->SetValueSilently(static_cast<float>(_volume));
    voiceValue->SetText(std::to_string(_volume));
    const int waveCount = _volume == 0 ? 0 : _volume <= 30 ? 1 : _volume <= 70 ? 2 : 3;
    for (int i = 0; i < static_cast<int>(waves.size()); ++i) waves[i]->SetActive(i < waveCount);
    const int listener = _volume == 0 ? 0 : _volume <= 30 ? 1 : _volume < 100 ? 2 : 3;
    for (int i = 0; i < static_cast<int>(listeners.size()); ++i) listeners[i]->SetActive(i == listener);
}

void UIMenu::ShowLanguage() {
    const bool isEnglish = Localization::Language() == TextLanguage::EN;
    languageValue->SetText(Localization::GetText(isEnglish ? "UIMenu.text02" : "UIMenu.text01"));
    english->SetActive(isEnglish);
    chinese->SetActive(!isEnglish);
}

// The same square in both looks, the valid one in front.
void UIMenu::ShowStyle() {
    constexpr int Rome = 24;
    const bool isNew = GameUtil::UseAlternatePlotBackground();
    styleValue->SetText(Localization::GetText(isNew ? "UIMenu.text03" : "UIMenu.text04"));
    const PlotItem* square = ConfigMgr::Instance()->GetPlotItem(Rome);
    if (!square) return;
    for (auto& [card, look] :
         {std::pair(front, isNew ? "plots2" : "plots"), {back, isNew ? "plots" : "plots2"}}) {
        SetSpriteSync(engine::Format("Assets/Arts/UI/{0}/plot_{1}.png", look, square->icon),
                      card->FindBelow("picture")->Get<engine::Image>());
        card->FindBelow("caption")->Get<engine::Text>()->SetText(square->LocalizedName());
    }
}

// --- The log.

void UIMenu::UploadErrorLogs() {
    if (_activeSubPanel != erroerPanel || _errorUploadBusy) return;
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    _errorUploadBusy = true;
    const int version = ++_errorUploadVersion;
    ShowUpload("UIMenu.uploading");
    auto* reporter = engine::Scene::App().FindComponent<Reporter>();
    if (!reporter) return OnErrorLogsUploaded(version, false);
    reporter->RequestLogUpload(
        WhileShown([this, version](bool success) { OnErrorLogsUploaded(version, success); }));
}

void UIMenu::ResetErrorUploadUi() {
    _errorUploadBusy = false;
    ++_errorUploadVersion;
}

void UIMenu::OnErrorLogsUploaded(int version, bool success) {
    if (version != _errorUploadVersion) return;
    if (success) return ShowPanel(nullptr);
    _errorUploadBusy = false;
    ShowUpload("UIMenu.uploadFailed");
}

void UIMenu::ShowUpload(const std::string& key) {
    errorTips->Object().GetOrAdd<ShowText>().SetTextKey(key);
    letter->Object().SetActive(_errorUploadBusy);
    resting->SetActive(!_errorUploadBusy);
    RefreshSettingValues();
}

void UIMenu::Bind(engine::Binder& bind) {
    bind("mainPanel", mainPanel);
    bind("voicePanel", voicePanel);
    bind("erroerPanel", erroerPanel);
    bind("gudiePanel", gudiePanel);
    bind("languagePanel", languagePanel);
    bind("uiStylePanel", uiStylePanel);
    bind("menuItems", menuItems);
    bind("neighbours", neighbours);
    bind("line", line);
    bind("leftButtons", leftButtons);
    bind("rightButtons", rightButtons);
    bind("voiceSlider", voiceSlider);
    bind("voiceValue", voiceValue);
    bind("languageValue", languageValue);
    bind("styleValue", styleValue);
    bind("errorTips", errorTips);
    bind("waves", waves);
    bind("listeners", listeners);
    bind("chinese", chinese);
    bind("english", english);
    bind("front", front);
    bind("back", back);
    bind("guideImages", guideImages);
    bind("letter", letter);
    bind("resting", resting);
    bind.Method("OnClickBtn1", [this] { OnClickBtn1(); });
    bind.Method("OnClickBtn2", [this] { OnClickBtn2(); });
    bind.Method("OnClickBtn3", [this] { OnClickBtn3(); });
    bind.Method("UploadErrorLogs", [this] { UploadErrorLogs(); });
    bind.Method("OnClickMenuItem", [this](const std::string& index) { OnClickMenuItem(std::stoi(index)); });
}

}  // namespace Zantor
