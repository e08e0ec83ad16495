#include "ui/panels/setup/UISetting.h"

#include <cmath>

#include "devices/SpecialDiceMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Preferences.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/PrefsName.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "ui/widgets/UIPlotItem.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UISetting, "UISetting");

constexpr float OutOfSight = 30000;  // also above an upright window, whose layout is very high
constexpr float FpsUpdateInterval = 0.5f;

void Store(engine::Toggle& toggle, const char* preference) {
    toggle.AddListener([preference](bool on) { engine::GamePreferences::SetBool(preference, on); });
}

// Those who stand on one square stand side by side.
engine::Vector2 LocalPosOffet(const PlotData& plot, int roleId) {
    constexpr float Aside = 15;
    const auto& roles = plot.playerRoles;
    const auto place = std::ranges::find(roles, roleId) - roles.begin();
    if (roles.size() < 2) return {0, 0};
    const float x = place % 2 == 0 ? -Aside : Aside;
    return {x, roles.size() == 2 ? 0 : place < 2 ? Aside : -Aside};
}

}  // namespace

void UISetting::OnCreated() {
    Store(*diceExactStateCheckToggle, PrefsName::diceExactStateCheck);
    Store(*passoOpenCardShopToggle, PrefsName::passoOpenCardShop);
    guideCheckToggle->AddListener([](bool on) { GuideUtil::SetGuideEnabled(on); });
    uiStyleToggle->AddListener([](bool on) { GameUtil::SetAlternatePlotBackground(on); });
    languageToggle->AddListener(
        [](bool on) { Localization::SetLanguage(on ? TextLanguage::CN : TextLanguage::EN); });
    specailDiceToggle->AddListener([this](bool on) {
        SpecialDiceMgr::SetEnabled(on);
        RefreshSpecialDiceStatus();
    });
}

void UISetting::OnEnabled() {
    GameEventMgr::AddListener(this, &UISetting::OnPlayerMove);
    languageListener_ = Localization::AddLanguageChanged([this] {
        RefreshSwitches();
        InitPlots();
    });
    diceListener_ = SpecialDiceMgr::StatusChanged.Add([this] { RefreshSpecialDiceStatus(); });
}

void UISetting::OnDisabled() {
    GameEventMgr::RemoveListener(this, &UISetting::OnPlayerMove);
    Localization::RemoveLanguageChanged(languageListener_);
    SpecialDiceMgr::StatusChanged.Remove(diceListener_);
    StopDaZhaoLedTest();
}

void UISetting::OnShow(std::shared_ptr<PanelParam> uiParams) {
    UIPanelBase::OnShow(std::move(uiParams));
    InitPlots();
    InitPlayers();
    RefreshSwitches();
    _fpsTimer = 0;
    _frameCount = 0;
}

void UISetting::Show() {
    RefreshSwitches();
    GetTransform().SetLocalPosition({0, 0, 0});
}
void UISetting::Hide() {
    GetTransform().SetLocalPosition({0, OutOfSight, 0});
}
bool UISetting::IsVisible() const {
    return IsActiveAndEnabled() && std::abs(GetTransform().LocalPosition().y) < 1000;
}

void UISetting::OnUpdate() {
    ++_frameCount;
    _fpsTimer += engine::Clock::UnscaledDelta();
    if (_fpsTimer < FpsUpdateInterval) return;
    fps->SetText(engine::Format("{0:F0} FPS", static_cast<float>(_frameCount) / _fpsTimer));
    _fpsTimer = 0;
    _frameCount = 0;
}

// What is shown is never written, except that these two are on from their first showing on.
void UISetting::RefreshSwitches() {
    using engine::GamePreferences;
    for (const char* rule : {PrefsName::passoOpenCardShop, PrefsName::guideCheck})
        if (!GamePreferences::HasBool(rule)) GamePreferences::SetBool(rule, true);
    diceExactStateCheckToggle->SetOnSilently(GamePreferences::GetBool(PrefsName::diceExactStateCheck));
    passoOpenCardShopToggle->SetOnSilently(GamePreferences::GetBool(PrefsName::passoOpenCardShop, true));
    guideCheckToggle->SetOnSilently(GuideUtil::IsGuideEnabled());
    uiStyleToggle->SetOnSilently(GameUtil::UseAlternatePlotBackground());
    languageToggle->SetOnSilently(Localization::Language() == TextLanguage::CN);
    specailDiceToggle->SetOnSilently(SpecialDiceMgr::IsEnabled());
    if (SpecialDiceMgr::IsEnabled()) SpecialDiceMgr::EnsureStarted();
    RefreshSpecialDiceStatus();
}

void UISetting::RefreshSpecialDiceStatus() {
    specialDiceStatus->SetText(SpecialDiceMgr::IsEnabled() ? SpecialDiceMgr::ConnectionStatus() : "");
}

// --- The map.

void UISetting::InitPlots() {
    const auto& plots = GameControlMgr::Instance()->PlotMgr().PlotDatas();
    for (std::size_t i = 0; i < std::min(plots.size(), mPlotItems.size()); ++i) mPlotItems[i]->Init(plots[i]);
}

void UISetting::InitPlayers() {
    auto& control = *GameControlMgr::Instance();
    for (std::size_t i = 0; i < players.size(); ++i) {
        const auto player = control.PlayerMgr().GetPlayerDataByRoleId(static_cast<int>(i) + 1);
        const auto plot = player ? control.PlotMgr().GetPlotData(player->curPos) : nullptr;
        players[i]->SetActive(plot != nullptr);
        if (!plot) continue;
        engine::Transform& token = players[i]->GetTransform();
        token.SetPosition(mPlotItems.at(static_cast<std::size_t>(player->curPos))->GetTransform().Position());
        token.SetLocalPosition(token.LocalPosition() +
                               engine::Vector3(LocalPosOffet(*plot, player->roleId), 0));
    }
}

void UISetting::Bind(engine::Binder& bind) {
    bind("mPlotItems", mPlotItems);
    bind("players", players);
    bind("fps", fps);
    bind("specialDiceStatus", specialDiceStatus);
    bind("uiStyleToggle", uiStyleToggle);
    bind("diceExactStateCheckToggle", diceExactStateCheckToggle);
    bind("passoOpenCardShopToggle", passoOpenCardShopToggle);
    bind("guideCheckToggle", guideCheckToggle);
    bind("languageToggle", languageToggle);
    bind("specailDiceToggle", specailDiceToggle);
    bind("propterLed1", propterLed1);
    bind("propterLed2", propterLed2);
    bind.Method("Hide", [this] { Hide(); });
    bind.Method("TestPropertyLed", [this] { TestPropertyLed(); });
    bind.Method("SetLevelColor", [this] { SetLevelColor(); });
    bind.Method("SetPlotColor", [this] { SetPlotColor(); });
    bind.Method("SetBreathColor", [this] { SetBreathColor(); });
    bind.Method("FenDaZhao", [this] { StartDaZhaoLedTest(ShowOctopus()); });
    bind.Method("LanDaoZhao", [this] { StartDaZhaoLedTest(ShowRabbit()); });
    bind.Method("StopDaZhaoLedTest", [this] { StopDaZhaoLedTest(); });
}

}  // namespace Zantor
