#include "ui/widgets/BoardTwin.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/Palette.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "led/engine/BoardButtonLedController.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

ZANTOR_CLASS(BoardTwin, "BoardTwin");

namespace {

constexpr float SmallestText = 40, LargestText = 48;

std::vector<BoardTwin*> shown;  // the enabled ones that have a side

engine::Color LampColor(const std::string& color) {
    if (color == "red") return {1, 0, 0};
    if (color == "white") return {1, 1, 1};
    return {0, 1, 0};
}

int MaskOf(BoardSide side) {
    return side == BoardSide::None ? 0 : 1 << (static_cast<int>(side) - 1);
}

}  // namespace

void BoardTwin::Press(const UIPanelBase& panel, const ClickBoardBtn& event) {
    for (BoardTwin* twin : panel.Object().GetAllInChildren<BoardTwin>())
        if (twin->IsActiveAndEnabled() && MaskOf(twin->side) == event.btnId && event.btnId != 0)
            return twin->PressButton();
}

void BoardTwin::OnClickBoardBtn(const ClickBoardBtn& event) {
    if (event.btnId == MaskOf(side) && IsOnTop()) PressButton();
}

void BoardTwin::PressButton() {
    UIBoardButtonFeedback::Click(Panel(), button_.Get(), [button = button_] {
        if (button) button->Click();
    });
}

UIPanelBase* BoardTwin::Panel() const {
    return Object().GetInParents<UIPanelBase>();
}
int BoardTwin::Order() const {
    const auto* canvas = Object().GetInParents<engine::Canvas>();
    return canvas ? canvas->SortingOrder() : 0;
}
bool BoardTwin::IsOnTop() const {
    return std::ranges::none_of(shown, [this](auto* other) { return other->Order() > Order(); });
}

void BoardTwin::OnEnabled() {
    button_ = Object().Get<engine::Button>();
    if (side == BoardSide::None) return;
    shown.push_back(this);
    GameEventMgr::AddListener(this, &BoardTwin::OnClickBoardBtn);
}

void BoardTwin::OnUpdate() {
    if (caption && caption->GetText() != measured_) FitCaption();
    ShowDark(button_ && !button_->Interactable());
    answers_ = button_ && button_->TakesClicks();
    if (side != BoardSide::None && lamp) LightLamp(answers_ && IsOnTop());
}

void BoardTwin::OnDisabled() {
    std::erase(shown, this);
    GameEventMgr::RemoveListener(this, &BoardTwin::OnClickBoardBtn);
    ShowDark(false);
    LightLamp(false);
    // Who presses twice has not seen yet what comes after the panel. Where he could not press at all, he may
    // have waited for just that. The last frame tells: the press itself often puts the button out.
    const UIPanelBase* panel = Panel();
    const bool isGone = panel && !panel->IsActiveAndEnabled();
    if (std::exchange(answers_, false) && isGone && GameControlMgr::haveInstance())
        GameControlMgr::Instance()->HoldButtons();
}

void BoardTwin::ShowDark(bool isDark) {
    if (isDark == isDark_ || !face || !dark) return;
    isDark_ = isDark;
    if (isDark) bright_ = face->GetSprite();
    face->SetSprite(isDark ? dark : bright_);
    if (const auto color = engine::Palette::Find(isDark ? "cream" : "ink"); caption && color)
        caption->SetColor(*color);
}

void BoardTwin::FitCaption() {
    measured_ = caption->GetText();
    engine::SceneObject& label = *caption->Object().Parent();
    const float width = std::max(caption->PreferredWidth(), 1.0f);
    const float others = engine::Layout::SizesOf(label, 0).preferred - width;
    const float room = label.GetTransform().Size().x - others;
    fittingSize_ = std::clamp(caption->MaxSize() * room / width, SmallestText, LargestText);

    if (!Object().Parent()) return;
    const auto together = Object().Parent()->GetAllInChildren<BoardTwin>();
    float size = fittingSize_;
    for (auto* twin : together)
        if (twin->fittingSize_ > 0) size = std::min(size, twin->fittingSize_);
    for (auto* twin : together)
        if (twin->caption) twin->caption->SetSizeLimits(SmallestText, size);
}

void BoardTwin::Bind(engine::Binder& bind) {
    bind("side", side);
    bind("color", color);
    bind("lamp", lamp);
    bind.Optional("face", face);
    bind.Optional("caption", caption);
    bind("dark", dark);
}

// The three lamps always belong to one panel: whose twins come to the top takes them all, and takes them back
// from a panel below that has changed its own.
void BoardTwin::LightLamp(bool isLit) {
    UIPanelBase* panel = Panel();
    const bool owns = BoardButtonLedController::CurrentOwner() == panel;
    if (!panel || (isLit == isLit_ && (owns || !isLit))) return;
    if (isLit && !owns) {
        BoardButtonLedController::TurnOffAll();
        for (BoardTwin* twin : shown)
            if (twin->Panel() == panel) twin->isLit_ = false;
    }
    isLit_ = isLit;
    if (isLit || owns)
        BoardButtonLedController::SetLight(static_cast<int>(side) - 1, LampColor(color), isLit, panel);
}

}  // namespace Zantor
