#include "ui/panels/property/UIPlotChange.h"

#include <algorithm>

#include "engine/animation/Tween.h"
#include "engine/core/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedColorPalette.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/property/PlotChangeRules.h"
#include "ui/widgets/PlotInfoItem.h"

namespace Zantor {

ZANTOR_CLASS(UIPlotChange, "UIPlotChange");

using engine::Routine;
using engine::Tween;

namespace {

constexpr std::size_t StaticVisibleCount = 4;  // more than these, and the row moves
constexpr float VisiblePadding = 8;            // from the newest card to the row's end

int ClampedLevel(const PlotData& plot) {
    return std::clamp(plot.level, 0, PlotData::MaxLevel);
}

}  // namespace

void UIPlotChange::Bind(engine::Binder& bind) {
    bind("plotItemStartDelay", plotItemStartDelay);
    bind("plotItemAnimationInterval", plotItemAnimationInterval);
    bind("bgIcon", bgIcon);
    bind("tips", tips);
    bind("PlotItemPrefab", PlotItemPrefab);
    bind("PlotItemParent", PlotItemParent);
}

void UIPlotChange::OnCreated() {
    PlotItemPrefab->SetActive(false);
}

void UIPlotChange::Show() {
    shown = 0;
    pending.clear();
    pendingManualRefreshes = 0;
    isReadyToClose = false;
    revealReadyAt = engine::Clock::RealTime() + std::max(plotItemStartDelay, 0.f);
    batchLevelLights = PlotChangeRules::IsLevelChangeType(param->changeType) &&
                       (param->batchLightLevelTwo || param->batchLevelLightChanges);
    std::erase(param->plots, nullptr);
    due = param->manualPlotReveal ? Plots() : param->plots;
    PlotChangeRules::PrepareParam(*param);

    for (auto& card : cards) card->Object().SetActive(false);
    tips->SetText(param->tips);
    if (param->sequentialUpgradeReveal) {
        main = StartRoutine(RevealOneByOne());
    } else if (!param->manualPlotReveal) {
        for (auto& plot : param->plots)
            AddCard(plot, PlotChangeRules::GetChangeLevel(plot, *param), param->showOwnerAvatar, nullptr);
        main = StartRoutine(Update());
    }
    if (param->onShow) param->onShow();
    ShowNews();
}

void UIPlotChange::ShowNews() {
    const auto type = param->changeType;
    isGood =
        param->isPositiveEvent.value_or(type == UIPlotChangeType::Up || type == UIPlotChangeType::Obtain ||
                                        type == UIPlotChangeType::AllGetPlot);
    SoundMgr::Instance()->PlaySystemVoice(isGood ? SystemVoice::Success : SystemVoice::Failed);
    SetSpriteSync(isGood ? "Assets/Arts/UI/common/bg_good.png" : "Assets/Arts/UI/common/bg_bad.png",
                  bgIcon.Get());
}

// --- The cards come in

UIPlotChange::Card UIPlotChange::AddCard(const std::shared_ptr<PlotData>& plot,
                                         std::optional<int> levelChange, bool showOwner,
                                         const Action& onAppear) {
    if (!levelChange && param->upgradeOneLevelAtATime) levelChange = 1;
    if (!levelChange && param->hasLevelChangeOverride) levelChange = param->levelChangeOverride;
    if (shown == cards.size())
        cards.push_back(
            Object().GetScene().Clone(*PlotItemPrefab, &PlotItemParent->Object()).Get<PlotInfoItem>());
    const Card card = cards[shown++];
    card->Object().SetActive(true);
    card->Init(plot, *param, levelChange);
    if (showOwner) card->ShowOwnerAvatar();
    pending.emplace_back(card, onAppear);
    if (!appearing.IsRunning()) appearing = StartRoutine(PlayPlotItemAnimations());
    return card;
}

// In real time, one after the other.
Routine UIPlotChange::PlayPlotItemAnimations() {
    co_await engine::NextFrame();
    co_await engine::Until([this] { return engine::Clock::RealTime() >= revealReadyAt; });
    while (!pending.empty()) {
        const auto [card, onAppear] = pending.front();
        pending.pop_front();
        KeepInView(*card);
        card->PlayAnim();
        if (onAppear) onAppear();
        SoundMgr::Instance()->PlayShortSound(ShortSound::GetCard);
        if (plotItemAnimationInterval > 0) co_await engine::RealSeconds(plotItemAnimationInterval);
    }
}

// Up to four stand in the middle. With more the row moves, so that the newest one is seen.
void UIPlotChange::KeepInView(const PlotInfoItem& card) {
    engine::Layout::RebuildNow(PlotItemParent->Object());
    if (shown <= StaticVisibleCount) return;
    engine::Transform& row = PlotItemParent->GetTransform();
    const engine::Transform& place = card.GetTransform();
    const float half = place.Size().x / 2, middle = place.LocalPosition().x;
    const float room = row.Size().x / 2 - VisiblePadding;
    float shift = 0;
    if (middle + half > room) shift = room - middle - half;
    if (middle - half < -room) shift = -room - middle + half;
    Tween::MoveAnchoredX(row, shift, 0.15).SetUnscaled();
}

bool UIPlotChange::AreItemsAppearing() const {
    return !pending.empty() || std::any_of(cards.begin(), cards.begin() + static_cast<std::ptrdiff_t>(shown),
                                           [](auto& card) { return !card->IsAppearanceComplete(); });
}

// --- The levels change

Routine UIPlotChange::Update() {
    const bool street = param->playStreetCompletionLedEffect;
    co_await engine::Seconds(street ? StreetCompletionBeforeRefreshDelay : ShowBeforeRefreshDelay);
    co_await engine::Until([this] { return !AreItemsAppearing(); });
    if (!PlotChangeRules::IsLevelChangeType(param->changeType)) {
        if (param->changeType == UIPlotChangeType::AllGetPlot) co_await engine::Seconds(1);
    } else {
        if (street || param->playStreetUpgradeLedEffect)
            co_await RefreshStreet();
        else
            RefreshItems();
        co_await engine::Seconds(street ? StreetCompletionAfterRefreshDelay : ShowAfterRefreshDelay);
    }
    co_await CloseWhenAllowed();
}

// The board shows whose street it is, then that it rises; the levels change in the middle of that.
Routine UIPlotChange::RefreshStreet() {
    if (param->playStreetCompletionLedEffect) {
        bool waited = false;
        for (const auto& light : param->streetCompletionLedCoroutines) {
            if (!light) continue;
            waited = true;
            co_await light;
        }
        if (!waited) co_await LedSequenceRunner::PropertyStreetTerritory(param->plots);
    }
    if (!batchLevelLights) {
        co_await LedSequenceRunner::PropertyStreetUpgrade(param->plots, [this] { RefreshItems(); }, true);
        LedSequenceRunner::RefreshPlotAndPropertyStates(param->plots);
    }
    // Where no light was to be shown, nobody has asked for the levels yet.
    RefreshItems();
}

void UIPlotChange::RefreshItems() {
    if (std::exchange(due, {}).empty()) return;
    std::vector<int> before;
    for (auto& plot : param->plots) before.push_back(ClampedLevel(*plot));
    for (std::size_t i = 0; i < shown; ++i) cards[i]->Refresh();
    if (batchLevelLights) LightChangedLevels(before);
    Celebrate();
}

void UIPlotChange::LightChangedLevels(const std::vector<int>& before) {
    LedColors colors;
    for (std::size_t i = 0; i < before.size(); ++i) {
        const PlotData& plot = *param->plots[i];
        const int now = ClampedLevel(plot);
        const RGBColor color =
            plot.owner >= 1 ? LedColorPalette::Player::ByRoleId(plot.owner) : LedColorPalette::Path::White;
        for (int level = std::min(before[i], now) + 1; level <= std::max(before[i], now); ++level)
            colors.emplace_back(LedAddressing::PropertyLevelLed(plot.id, level),
                                now > before[i] ? color : LedColorPalette::Off);
    }
    if (!colors.empty()) LedAppEffectRunner::Instance().SetMany(colors);
}

// Good news lets the cards hop, one after the other; bad news shakes the row.
void UIPlotChange::Celebrate() {
    if (!isGood) {
        engine::Transform& row = PlotItemParent->GetTransform();
        Tween::MoveAnchoredX(row, row.AnchoredPosition().x + 10, 0.05)
            .SetLoops(6, engine::Loops::BackAndForth);
        return;
    }
    for (std::size_t i = 0; i < shown; ++i) Hop(*cards[i], 0.06 * static_cast<double>(i));
}

void UIPlotChange::Hop(const PlotInfoItem& item, double delay) {
    engine::Transform& card = item.Object().FindBelow("card")->GetTransform();
    Tween::MoveAnchoredY(card, card.AnchoredPosition().y + 40, 0.15)
        .SetEase(engine::Ease::OutQuad)
        .SetDelay(delay)
        .SetLoops(2, engine::Loops::BackAndForth);
}

// --- One card after the other

Routine UIPlotChange::RevealOneByOne() {
    co_await engine::Seconds(ManualRevealRefreshDelay);
    for (const auto& plot : Plots(param->plots)) {
        const Card card = AddCard(plot, {}, true, nullptr);
        co_await engine::Until([card] { return card->IsAppearanceComplete(); });
        std::erase(due, plot);
        co_await RaiseStepByStep(card);
        if (!param->fastSequentialReveal) co_await engine::Seconds(0.12);
    }
    co_await engine::Seconds(param->fastSequentialReveal ? 0.5 : 1);
    co_await CloseWhenAllowed();
}

Routine UIPlotChange::RaiseStepByStep(Card card) {
    const auto plot = card->Plot();
    const int steps = param->upgradeOneLevelAtATime ? std::clamp(param->levelChangeOverride, 0,
                                                                 PlotData::MaxLevel - ClampedLevel(*plot))
                                                    : 1;
    for (int step = 0; step < steps; ++step) {
        const int before = plot->level;
        card->Refresh();
        const bool hasRisen = plot->owner >= 1 && plot->level > before;
        if (hasRisen && isGood) Hop(*card);
        if (!hasRisen && param->changeType != UIPlotChangeType::AllGetPlot) continue;
        if (param->upgradeLevelsTogether)
            co_await LedSequenceRunner::PropertyUpgradeLevelsTogether(plot->id, plot->owner, before,
                                                                      plot->level);
        else
            co_await LedSequenceRunner::PropertyBuyOrUpgrade(plot->id, plot->owner, plot->level,
                                                             param->fastSequentialReveal);
    }
}

void UIPlotChange::AddManualPlotItem(const std::shared_ptr<PlotData>& plot, bool showOwnerAvatar,
                                     std::optional<int> levelChange, const Action& onAppear) {
    if (!plot || !param || !IsActiveAndEnabled()) return;
    StartRoutine(RefreshWhenItHasCome(
        AddCard(plot, levelChange, showOwnerAvatar || param->showOwnerAvatar, onAppear)));
}

Routine UIPlotChange::RefreshWhenItHasCome(Card card) {
    ++pendingManualRefreshes;
    co_await engine::Until([card] { return card->IsAppearanceComplete(); });
    card->Refresh();
    if (isGood) Hop(*card);
    --pendingManualRefreshes;
}

void UIPlotChange::CompleteManualPlotReveal() {
    if (!param) return;
    main.Stop();
    main = StartRoutine(CompleteReveal());
}

Routine UIPlotChange::CompleteReveal() {
    co_await engine::Until([this] { return !AreItemsAppearing() && pendingManualRefreshes == 0; });
    co_await engine::Seconds(1);
    co_await CloseWhenAllowed();
}

// --- The end

bool UIPlotChange::CanAutoClose() const {
    return isReadyToClose && !AreItemsAppearing() && pendingManualRefreshes == 0 &&
           (!param || !param->canAutoClose || param->canAutoClose());
}

Routine UIPlotChange::CloseWhenAllowed() {
    isReadyToClose = true;
    co_await StateEnd("UIPlotChange");
    co_await engine::Until([this] { return CanAutoClose(); });
    if (param->extraDisplaySeconds > 0) {
        co_await engine::RealSeconds(param->extraDisplaySeconds);
        co_await engine::Until([this] { return CanAutoClose(); });
    }
    CloseSelf();
}

void UIPlotChange::OnBack() {
    if (CanAutoClose()) UIPanelBase::OnBack();
}

void UIPlotChange::Hide() {
    for (std::size_t i = 0; i < shown; ++i) cards[i]->OnClose();
}

// What was announced happens, also when nobody has seen it.
void UIPlotChange::Answer(UIPlotChangeParam& last) {
    PlotChangeRules::RefreshItems(last, std::exchange(due, {}));
    last.Complete();
}

}  // namespace Zantor
