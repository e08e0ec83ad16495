#include "ui/panels/main_screen/MisfortuneMarkers.h"

#include <algorithm>

#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/PlayerData.h"
#include "ui/effects/EffectMath.h"
#include "ui/widgets/RoleInfoItem.h"

namespace Zantor {

ZANTOR_CLASS(MisfortuneMarkers, "MisfortuneMarkers");

namespace {

constexpr const char* BadgeAddress = "Assets/Prefabs/Pieces/BadLuckBadge.prefab";

void HangOn(engine::SceneObject& badge, engine::SceneObject& place) {
    badge.SetParent(&place, false);
    badge.GetTransform().SetAnchoredPosition({0, 0});
    badge.GetTransform().SetLocalScale({1, 1, 1});  // as large as the cards, which shrink on narrow screens
}

}  // namespace

void MisfortuneMarkers::OnStarted() {
    for (RoleInfoItem* card : Object().GetAllInChildren<RoleInfoItem>(true)) cards.emplace_back(card);
}

RoleInfoItem* MisfortuneMarkers::CardOf(const Player& player) const {
    const auto found = std::ranges::find_if(
        cards, [&](const auto& card) { return card && player && card->RoleId() == player->roleId; });
    return found == cards.end() ? nullptr : found->Get();
}

MisfortuneMarkers::Marker* MisfortuneMarkers::Find(int roleId) {
    const auto found = std::ranges::find(markers, roleId, &Marker::roleId);
    return found == markers.end() ? nullptr : &*found;
}

MisfortuneMarkers::Marker& MisfortuneMarkers::Hang(RoleInfoItem& card) {
    engine::SceneObject* badge = engine::Catalogue::Instantiate(BadgeAddress, card.MisfortuneBuffParent());
    return markers.emplace_back(&card, card.RoleId(), badge);
}

// The cards tell who has bad luck; nobody has to say that it came or went.
void MisfortuneMarkers::Refresh() {
    std::erase_if(markers, [](const Marker& marker) {
        if (marker.flies) return false;
        const bool holds = marker.badge && marker.card && marker.card->Object().IsActiveSelf() &&
                           marker.card->RoleId() == marker.roleId && marker.card->MisfortuneRemaining() > 0;
        if (!holds && marker.badge) marker.badge->Destroy();
        return !holds;
    });
    for (auto& card : cards) {
        engine::SceneObject* place = card ? card->MisfortuneBuffParent() : nullptr;
        if (!place || !card->Object().IsActiveSelf() || card->MisfortuneRemaining() <= 0) continue;
        Marker* marker = Find(card->RoleId());
        if (!marker) marker = &Hang(*card);
        if (marker->flies || !marker->badge) continue;
        if (marker->badge->Parent() != place) HangOn(*marker->badge, *place);
        marker->badge->GetInChildren<engine::Text>(true)->SetText(
            std::to_string(card->MisfortuneTollIncreasePercent()) + "%");
    }
}

bool MisfortuneMarkers::TryPlayTransfer(const Player& giver, const Player& receiver, Action onComplete) {
    RoleInfoItem* from = CardOf(giver);
    RoleInfoItem* to = CardOf(receiver);
    if (!IsActiveAndEnabled() || transferring || !from || !to || from == to ||
        !from->MisfortuneBuffParent() || !to->MisfortuneBuffParent() || Find(receiver->roleId))
        return false;
    Marker* marker = Find(giver->roleId);
    if (!marker) marker = &Hang(*from);
    if (!marker->badge) return false;

    marker->card = to;
    marker->roleId = receiver->roleId;
    marker->flies = transferring = true;
    marker->badge->SetParent(&Object());
    marker->badge->SetAsLastSibling();
    onTransferComplete = std::move(onComplete);
    SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/dingshizhadan3.mp3");
    StartRoutine(Fly(to, marker->badge));
    return true;
}

engine::Routine MisfortuneMarkers::Fly(engine::Ref<RoleInfoItem> receiver,
                                       engine::Ref<engine::SceneObject> badge) {
    const engine::Vector3 start = badge->GetTransform().Position();
    for (float elapsed = 0; elapsed < FlightSeconds && badge && receiver;) {
        elapsed += engine::Clock::UnscaledDelta();
        if (const auto* place = receiver->MisfortuneBuffParent()) {
            const engine::Vector3 way = place->GetTransform().Position() - start;
            badge->GetTransform().SetPosition(start + way * SmoothStep(elapsed / FlightSeconds));
        }
        co_await engine::NextFrame();
    }
    EndTransfer();
}

void MisfortuneMarkers::EndTransfer() {
    transferring = false;
    for (Marker& marker : markers) marker.flies = false;
    if (const Action complete = std::exchange(onTransferComplete, nullptr);
        complete && !engine::Device::IsQuitting())
        complete();
}

void MisfortuneMarkers::OnDisabled() {
    for (const Marker& marker : markers)
        if (marker.badge) marker.badge->Destroy();
    markers.clear();
    EndTransfer();
}

}  // namespace Zantor
