// Cards that come: each one rises in the middle of the screen and flies into the hand.
//
// The player has the card already. It is only kept back from the hand until it has landed.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "engine/animation/Tween.h"
#include "engine/scene/SceneObject.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/sound/SoundMgr.h"
#include "foundation/sound/SoundPath.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"
#include "ui/panels/main_screen/HandCard.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

using engine::Ease;
using engine::Tween;

namespace {

constexpr float MiddleScale = 1.2f, FlightSeconds = 0.7f;

}  // namespace

bool UIMainUI::TryPlayCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (!param || !param->cardItem || !IsActiveAndEnabled() || !player || player->roleId != roleId)
        return false;
    _cardGainQueue.push_back({param, roleId});
    RefreshHandForCardGain();
    if (!_cardGainRoutine.IsRunning()) _cardGainRoutine = StartRoutine(PlayCardGainQueue());
    SyncCardButtonLeds();
    return true;
}

void UIMainUI::RefreshHandForCardGain() {
    _refreshingCardGain = true;
    UpdateCards(false);
    _refreshingCardGain = false;
}

engine::Routine UIMainUI::PlayCardGainQueue() {
    co_await engine::NextFrame();
    while (!_cardGainQueue.empty()) {
        co_await engine::Until([this] { return !_waitingCardUseComplete && !_switchBackAnimationPlaying; });
        _activeCardGain = _cardGainQueue.front();
        _cardGainQueue.pop_front();
        co_await PresentCardGain(_activeCardGain);
        if (_cardGainVisual) _cardGainVisual->Object().Destroy();
        const auto param = std::exchange(_activeCardGain, {}).param;
        RefreshHandForCardGain();
        param->Complete();
    }
    SyncCardButtonLeds();
}

engine::Routine UIMainUI::PresentCardGain(CardGain gain) {
    const auto isHis = [gain] {
        const auto player = GameControlMgr::Instance()->CurPlayerData();
        return player && player->roleId == gain.roleId;
    };
    if (!isHis()) co_return;
    // The others make room.
    _selectedCardIndex = -1;
    const int count = static_cast<int>(std::min(_displayedCards.size(), cards.size()));
    for (int i = 0; i < count; ++i) {
        cards[static_cast<std::size_t>(i)]->SetSelected(false);
        PlaceCard(*cards[static_cast<std::size_t>(i)], i, count, false, true);
    }

    HandCard& card = NewCard(Object());
    _cardGainVisual = &card;
    card.Show(gain.param->cardItem);
    engine::Transform& place = card.GetTransform();
    place.SetPosition(cardMiddlePos->GetTransform().Position());
    place.SetLocalScale({0, 0, 1});
    SoundMgr::Instance()->PlayShortSound(SoundPath::Shorts::GuideImageAppear);
    Tween::Scale(place, MiddleScale, 0.28).SetEase(Ease::OutCubic);
    co_await engine::Seconds(0.28);

    card.Sparkle();
    Tween::Scale(place, {MiddleScale * 1.08f, MiddleScale * 0.92f, 1}, 0.1).SetEase(Ease::OutQuad);
    co_await engine::Seconds(0.1);
    Tween::Scale(place, {MiddleScale * 0.96f, MiddleScale * 1.04f, 1}, 0.14).SetEase(Ease::InOutSine);
    co_await engine::Seconds(0.14);
    Tween::Scale(place, MiddleScale, 0.22).SetEase(Ease::OutCubic);
    co_await engine::Seconds(0.22);
    co_await engine::Until([this] { return !_cardGainVisual || !_cardGainVisual->IsSparkling(); });
    if (const Action collected = std::exchange(gain.param->onCardCollected, nullptr)) collected();
    if (_cardGainVisual && isHis()) co_await FlyIntoHand(*_cardGainVisual, gain.param->cardItem->id);
}

engine::Routine UIMainUI::FlyIntoHand(HandCard& card, int cardId) {
    card.EndSparkle();
    const Cards hand = HeldCards(*GameControlMgr::Instance()->CurPlayerData(), true);
    const auto last =
        std::find_if(hand.rbegin(), hand.rend(), [cardId](auto* held) { return held->id == cardId; });
    if (last == hand.rend()) co_return;
    const int count = static_cast<int>(hand.size()),
              incoming = count - 1 - static_cast<int>(last - hand.rbegin());
    const int shown = static_cast<int>(std::min(_displayedCards.size(), cards.size()));
    for (int i = 0; i < shown; ++i)
        PlaceCard(*cards[static_cast<std::size_t>(i)], i < incoming ? i : i + 1, count, false, true);
    state1->SetActive(true);
    state1_cardsParent->SetActive(true);

    // It leans back a little before it flies.
    engine::Transform& place = card.GetTransform();
    const engine::Vector3 middle = place.Position();
    card.Object().SetParent(cardParent.Get(), true);
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const bool isUsable = player->CardService().CheckCardCanUse(cardId);
    PlaceCard(card, incoming, count, isUsable, false);
    const engine::Vector3 target = place.Position(), size = place.LocalScale();
    place.SetPosition(middle);
    place.SetLocalScale({MiddleScale, MiddleScale, 1});
    Tween::Move(place, target, FlightSeconds)
        .SetEase(engine::Curve{{0, 0, 0, 0}, {0.32f, -0.035f, 0, 0}, {0.8f, 0.9f, 1.4f, 1.4f}, {1, 1, 0, 0}});
    Tween::Scale(place, size, FlightSeconds).SetEase(Ease::InOutSine);
    co_await engine::Seconds(FlightSeconds);
    _selectedCardIndex = incoming;
}

// What was to be shown is taken as shown.
void UIMainUI::ClearCardGainPresentation() {
    std::exchange(_cardGainRoutine, {}).Stop();
    if (_cardGainVisual) _cardGainVisual->Object().Destroy();
    std::deque<CardGain> gains = std::exchange(_cardGainQueue, {});
    if (_activeCardGain.param) gains.push_front(std::exchange(_activeCardGain, {}));
    _refreshingCardGain = false;
    for (const CardGain& gain : gains) gain.param->Complete();
}

}  // namespace Zantor
