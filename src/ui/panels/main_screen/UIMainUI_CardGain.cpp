// Cards that come: each one rises in the middle of the screen and flies into the hand.
//
// The player has the card already. It is only kept back from the hand until it has landed.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "engine/animation/Tween.h"
#include "engine/scene/SceneObject.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/RuntimeShutdown.h"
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

// From the throw until the piece stands on its square the hand has gone.
bool DiceAreThrown() {
    using enum PlayGameProcedure;
    const PlayGameProcedure state = GameControlMgr::Instance()->GetCurrentState();
    return state == DiceStopping || state == DiceGetFree || state == DiceResult || state == WaitMovePiece ||
           state == PickUpPiece;
}

}  // namespace

bool UIMainUI::TryPlayCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (!param || !param->cardItem || !IsActiveAndEnabled() || !player || player->roleId != roleId)
        return false;
    const bool isFirst = !IsCardGainPlaying();
    _cardGainQueue.push_back({param, roleId});
    if (isFirst) RefreshHandForCardGain();  // which may show the card already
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
        co_await engine::Until([this] {
            return !_waitingCardUseComplete && !_switchBackAnimationPlaying && !IsBehindNotices();
        });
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
    // The others make room, and so do the dice for a card that he may use.
    if (SharesTheMiddle() &&
        GameControlMgr::Instance()->CurPlayerData()->CardService().CheckCardCanUse(gain.param->cardItem->id))
        GiveTheMiddleTo(false, true);
    _selectedCardIndex = -1;
    const int count = static_cast<int>(std::min(_displayedCards.size(), cards.size()));
    for (int i = 0; i < count; ++i) {
        cards[static_cast<std::size_t>(i)]->SetSelected(false);
        PlaceCard(*cards[static_cast<std::size_t>(i)], i, count, false, true);
    }

    HandCard& card = NewCard(Object());
    _cardGainVisual = &card;
    card.Show(gain.param->cardItem, gain.param->cardIconPath);
    engine::Transform& place = card.GetTransform();
    place.SetPosition(cardMiddlePos->GetTransform().Position());
    place.SetLocalAngle(cardMiddlePos->GetTransform().LocalAngle());
    place.SetLocalScale({0, 0, 1});
    SoundMgr::Instance()->PlayShortSound(SoundPath::Shorts::GuideImageAppear);
    co_await Tween::Scale(place, MiddleScale, 0.28).SetEase(Ease::OutCubic).Done();

    card.Sparkle();
    engine::Sequence bounce;
    bounce.Append(
        Tween::Scale(place, {MiddleScale * 1.08f, MiddleScale * 0.92f, 1}, 0.1).SetEase(Ease::OutQuad));
    bounce.Append(
        Tween::Scale(place, {MiddleScale * 0.96f, MiddleScale * 1.04f, 1}, 0.14).SetEase(Ease::InOutSine));
    bounce.Append(Tween::Scale(place, MiddleScale, 0.22).SetEase(Ease::OutCubic));
    co_await bounce.Done();
    co_await engine::Until([this] { return !_cardGainVisual || !_cardGainVisual->IsSparkling(); });
    if (const Action collected = std::exchange(gain.param->onCardCollected, nullptr)) collected();
    if (!_cardGainVisual || !isHis()) co_return;
    if (DiceAreThrown())
        std::exchange(_cardGainVisual, nullptr)->Leave();
    else
        co_await FlyIntoHand(*_cardGainVisual, gain.param->cardItem->id);
}

// Those that he still has move to where they will stand. What he has used meanwhile leaves no gap.
void UIMainUI::MakeRoomFor(int incoming, const Cards& hand) {
    const int count = static_cast<int>(hand.size());
    std::vector<bool> isTaken(hand.size());
    isTaken[static_cast<std::size_t>(incoming)] = true;
    const std::size_t shown = std::min(_displayedCards.size(), cards.size());
    for (std::size_t i = 0; i < shown; ++i) {
        HandCard& card = *cards[i];
        if (!card.Object().IsActiveSelf()) continue;
        std::size_t at = 0;
        while (at < hand.size() && (isTaken[at] || hand[at] != card.Card())) ++at;
        card.Object().SetActive(at < hand.size());
        if (at == hand.size()) continue;
        isTaken[at] = true;
        PlaceCard(card, static_cast<int>(at), count, false, true);
    }
}

engine::Routine UIMainUI::FlyIntoHand(HandCard& card, int cardId) {
    card.EndSparkle();
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const Cards hand = HeldCards(*player, true);
    const auto last =
        std::find_if(hand.rbegin(), hand.rend(), [cardId](auto* held) { return held->id == cardId; });
    if (last == hand.rend()) co_return;
    const int count = static_cast<int>(hand.size()),
              incoming = count - 1 - static_cast<int>(last - hand.rbegin());
    MakeRoomFor(incoming, hand);
    ShowTurn(true, false);
    state1_cardsParent->SetActive(true);

    engine::Transform& place = card.GetTransform();
    card.Object().SetParent(cardParent.Get(), true);
    const engine::Vector3 middle = place.Position(), size = place.LocalScale();
    const float angle = place.LocalAngle();
    PlaceCard(card, incoming, count, player->CardService().CheckCardCanUse(cardId), false);
    const engine::Vector3 target = place.Position(), landed = place.LocalScale();
    place.SetPosition(middle);
    place.SetLocalAngle(angle);
    place.SetLocalScale(size);

    // It leans back a little before it flies.
    Tween::Move(place, target, FlightSeconds)
        .SetEase(engine::Curve{{0, 0, 0, 0}, {0.32f, -0.035f, 0, 0}, {0.8f, 0.9f, 1.4f, 1.4f}, {1, 1, 0, 0}});
    Tween::Rotate(place, 0.f, FlightSeconds).SetEase(Ease::InOutSine);
    engine::Sequence stretch;
    const auto grow = [&](engine::Vector3 from, float x, float y, double seconds) {
        stretch.Append(Tween::Scale(place, {from.x * x, from.y * y, 1}, seconds).SetEase(Ease::InOutSine));
    };
    grow(size, 1.035f, 0.975f, 0.19);
    grow(size, 0.96f, 1.1f, 0.16);
    grow(landed, 1.03f, 0.96f, 0.25);
    grow(landed, 1, 1, 0.1);
    co_await stretch.Done();
    _selectedCardIndex = incoming;
    _selectedCardPlayerRoleId = player->roleId;
}

// What was to be shown is taken as shown.
void UIMainUI::ClearCardGainPresentation() {
    std::exchange(_cardGainRoutine, {}).Stop();
    if (_cardGainVisual) _cardGainVisual->Object().Destroy();
    std::deque<CardGain> gains = std::exchange(_cardGainQueue, {});
    if (_activeCardGain.param) gains.push_front(std::exchange(_activeCardGain, {}));
    _refreshingCardGain = false;
    if (RuntimeShutdown::IsStopping()) return;
    for (const CardGain& gain : gains) gain.param->Complete();
}

}  // namespace Zantor
