// The current player's hand: one card for each copy that he holds, one of them chosen.
#include <algorithm>
#include <array>

#include "cards/PlayerCardService.h"
#include "engine/animation/Tween.h"
#include "engine/render/Material.h"
#include "engine/ui/Button.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"
#include "ui/panels/main_screen/HandCard.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {
namespace {

constexpr float SelectedScale = 1.1f;

std::size_t MostShown() {
    return static_cast<std::size_t>(
               std::max(ConfigMgr::Instance()->GetMisconfigIntValue("maxCardCount"), 0)) +
           1;
}

}  // namespace

UIMainUI::Cards UIMainUI::HeldCards(const PlayerData& player, bool withTheComing) const {
    Cards held;
    for (const HasCardData& entry : player.cards)
        if (const CardItem* card = ConfigMgr::Instance()->GetCardItem(entry.id))
            held.insert(held.end(), static_cast<std::size_t>(std::max(entry.count, 0)), card);
    std::deque<CardGain> coming = _cardGainQueue;
    if (_activeCardGain.param && !withTheComing) coming.push_front(_activeCardGain);
    for (const CardGain& gain : coming) {
        if (gain.roleId != player.roleId) continue;
        const auto last = std::find(held.rbegin(), held.rend(), gain.param->cardItem);
        if (last != held.rend()) held.erase(std::next(last).base());
    }
    if (held.size() > MostShown()) held.resize(MostShown());
    return held;
}

HandCard& UIMainUI::NewCard(engine::SceneObject& parent) {
    engine::SceneObject& made = Object().GetScene().Clone(*mainUICardItemPrefab, &parent);
    made.SetActive(true);
    return *made.Get<HandCard>();
}

// Whoever wins a card has it before it is presented: by the end of the frame it is known which ones are to
// wait.
void UIMainUI::OnUpdateCards(const UpdateCardsEvent& event) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    _handHasChanged = _handHasChanged || (player && player->roleId == event.roleId);
}

bool UIMainUI::UpdateCards(bool animate) {
    if (IsHandHeld()) return !_displayedCards.empty();
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (!player) {
        _displayedCards.clear();
        _selectedCardIndex = -1;
        state1_cardsParent->SetActive(false);
        RefreshCardSelection(false);
        return false;
    }
    const bool isSamePlayer = _displayedCardPlayerRoleId == player->roleId;
    if (!isSamePlayer)
        for (auto& card : cards) engine::Tween::KillOn(card->GetTransform());
    const Cards before = std::exchange(_displayedCards, HeldCards(*player, false));
    const int count = static_cast<int>(_displayedCards.size());
    if (_selectedCardPlayerRoleId != player->roleId) _selectedCardIndex = -1;
    _selectedCardPlayerRoleId = player->roleId;

    // After a loss each card object goes on showing its card, and only moves.
    if (isSamePlayer && _displayedCards.size() < before.size()) {
        auto free = cards;
        std::vector<engine::Ref<HandCard>> ordered;
        for (const CardItem* card : _displayedCards) {
            const auto same = std::ranges::find_if(free, [card](auto& shown) {
                return shown->Object().IsActiveSelf() && shown->Card() == card;
            });
            if (same == free.end()) continue;
            ordered.push_back(*same);
            free.erase(same);
        }
        ordered.insert(ordered.end(), free.begin(), free.end());
        cards = ordered;
    }

    // His ultimate card is chosen as soon as he has it.
    const auto own = std::ranges::find_if(
        _displayedCards, [&](auto* card) { return RoleChargeUtil::IsOwnRoleSkillCard(player, card->id); });
    const bool isNew =
        own != _displayedCards.end() && isSamePlayer && std::ranges::find(before, *own) == before.end();
    if (count == 0)
        _selectedCardIndex = -1;
    else if (own != _displayedCards.end() && (isNew || _selectedCardIndex < 0))
        _selectedCardIndex = static_cast<int>(own - _displayedCards.begin());
    else
        _selectedCardIndex = _selectedCardIndex < 0 ? count / 2 : std::min(_selectedCardIndex, count - 1);

    while (static_cast<int>(cards.size()) < count) {
        cards.emplace_back(&NewCard(*cardParent));
        cards.back()->button->AddListener([this, card = cards.back()] {
            const auto at = std::ranges::find(cards, card);
            SelectCard(static_cast<int>(at - cards.begin()));
        });
    }
    for (int i = 0; i < static_cast<int>(cards.size()); ++i) {
        HandCard& card = *cards[static_cast<std::size_t>(i)];
        card.Object().SetActive(i < count);
        if (i < count) card.Show(_displayedCards[static_cast<std::size_t>(i)]);
    }
    _displayedCardPlayerRoleId = player->roleId;
    const PlayGameProcedure state = GameControlMgr::Instance()->GetCurrentState();
    state1_cardsParent->SetActive(count > 0 && player->needStayPrisonRound <= 0 &&
                                  state != PlayGameProcedure::InPrison &&
                                  state != PlayGameProcedure::RestRound);
    RefreshCardSelection(animate && isSamePlayer && before.size() != _displayedCards.size());
    return count > 0;
}

void UIMainUI::GreyUnavailableCards() {
    const float saturation = std::clamp(unavailableCardSaturation, 0.0f, 1.0f);
    if (greyedCards->GetFloat("_Saturation") == saturation) return;
    greyedCards->SetFloat("_Saturation", saturation);
    for (std::size_t i = 0; i < std::min(_displayedCards.size(), cards.size()); ++i)
        cards[i]->SetAvailable(IsCardSelectable(static_cast<int>(i)), greyedCards);
}

bool UIMainUI::IsCardSelectable(int index) const {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    return player && index >= 0 && index < static_cast<int>(_displayedCards.size()) &&
           player->CardService().CheckCardCanUse(_displayedCards[static_cast<std::size_t>(index)]->id);
}

int UIMainUI::SelectableCards() const {
    int count = 0;
    for (int i = 0; i < static_cast<int>(_displayedCards.size()); ++i) count += IsCardSelectable(i);
    return count;
}

void UIMainUI::RefreshCardSelection(bool animateLayout, int previous) {
    if (!IsHandHeld()) {
        const int count = static_cast<int>(std::min(_displayedCards.size(), cards.size()));
        if (!IsCardSelectable(_selectedCardIndex)) {
            const int first = _selectedCardIndex >= 0 ? _selectedCardIndex : count / 2;
            _selectedCardIndex = previous = -1;
            for (int i = 0; i < count && _selectedCardIndex < 0; ++i)
                if (IsCardSelectable((first + i) % count)) _selectedCardIndex = (first + i) % count;
        }
        // The tutorial shows both where they usually are.
        if (SharesTheMiddle() && !GameControlMgr::Instance()->IsGameplayInputBlocked())
            GiveTheMiddleTo(_selectedCardIndex < 0 && !ShouldWaitForOpeningGuide(), animateLayout);
        for (int i = 0; i < count; ++i) {
            HandCard& card = *cards[static_cast<std::size_t>(i)];
            card.SetAvailable(IsCardSelectable(i), greyedCards);
            if (previous >= 0 && i != previous && i != _selectedCardIndex) continue;
            // Above the dice there is no room for what a card says.
            const bool isSelected = i == _selectedCardIndex && !handIsAside;
            card.SetSelected(isSelected);
            PlaceCard(card, i, count, isSelected, animateLayout);
        }
        // The chosen one lies on top, the others the lower the further away they are.
        std::vector<int> order;
        for (int i = 0; i < count; ++i) order.push_back(i);
        std::ranges::sort(order, {},
                          [this](int i) { return std::pair(-std::abs(i - _selectedCardIndex), i); });
        if (_selectedCardIndex >= 0)
            for (int i = 0; i < count; ++i)
                cards[static_cast<std::size_t>(order[static_cast<std::size_t>(i)])]->Object().SetSiblingIndex(
                    i);
    }
    SyncCardButtonLeds();
}

// In his turn, unless he sleeps through it.
bool UIMainUI::SharesTheMiddle() const {
    using enum PlayGameProcedure;
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const PlayGameProcedure state = GameControlMgr::Instance()->GetCurrentState();
    return player && player->needStayPrisonRound <= 0 &&
           (state == EnterRound || state == WaitUsePropOrThrowDice || state == PickUpDices);
}

// What he can do lies large in the middle: his hand, or the dice when he may use no card. The other gives
// way.
void UIMainUI::GiveTheMiddleTo(bool dice, bool animate) {
    // Dice that somebody shakes, or has thrown, stay where they are.
    if (GameControlMgr::Instance()->GetCurrentState() == PlayGameProcedure::PickUpDices) return;
    handIsAside = dice;
    const engine::Transform& hand = (dice ? handAside : handInTheMiddle)->GetTransform();
    cardPlaces->GetTransform().SetAnchoredPosition(hand.AnchoredPosition());
    cardPlaces->GetTransform().SetLocalScale(hand.LocalScale());
    cardButtons->SetActive(!dice);
    if (diceAreOut != dice) SendDice(dice, animate);
}

void UIMainUI::SelectRelativeCard(int direction) {
    const int count = static_cast<int>(_displayedCards.size());
    if (!CanControlMainCards() || count == 0) return;
    int next = _selectedCardIndex >= 0 ? _selectedCardIndex : direction > 0 ? -1 : count;
    for (int tries = 0; tries < count; ++tries) {
        next = (next + direction + count) % count;
        if (IsCardSelectable(next)) return SelectCard(next);
    }
    RefreshCardSelection(false);
}

void UIMainUI::SelectCard(int index) {
    if (!CanControlMainCards() || !IsCardSelectable(index)) return;
    roundReminder.ResetDelay();
    if (index == _selectedCardIndex) return;
    const int previous = std::exchange(_selectedCardIndex, index);
    RefreshCardSelection(true, previous);
}

// Odd hands stand on five places, even ones on four. A larger hand spreads between the outer ones.
engine::Transform* UIMainUI::CardAnchor(int index, int count) const {
    if (index < 0 || index >= count || count > 5) return nullptr;
    const Node& places = count % 2 == 0 ? state1_cardPrent4 : state1_cardPrent5;
    const int first = (count % 2 == 0 ? 4 - count : 5 - count) / 2, place = first + index;
    return &places->Children().at(static_cast<std::size_t>(place))->GetTransform();
}

void UIMainUI::PlaceCard(HandCard& card, int index, int count, bool isSelected, bool animate) {
    const engine::Transform& parent = card.Object().Parent()->GetTransform();
    engine::Vector3 place;
    if (const engine::Transform* anchor = CardAnchor(index, count)) {
        place = parent.ToLocal(anchor->Position());
    } else {
        const engine::Vector3 first =
            parent.ToLocal(state1_cardPrent5->Children().front()->GetTransform().Position());
        const engine::Vector3 last =
            parent.ToLocal(state1_cardPrent5->Children().back()->GetTransform().Position());
        place =
            first + (last - first) * (static_cast<float>(index) / static_cast<float>(std::max(count - 1, 1)));
    }
    if (isSelected) place.y += selectedCardYOffset;
    const float scale = cardScale * cardPlaces->GetTransform().LocalScale().x;
    card.MoveTo(place, isSelected ? scale * SelectedScale : scale, animate);
}

// --- Nothing in the game calls this.

void UIMainUI::ClearCardItems(const std::vector<Node>& objects) {
    for (const Node& object : objects) {
        if (!object) continue;
        object->SetActive(false);
        if (auto* button = object->Get<engine::Button>()) button->ClearListeners();
    }
}

}  // namespace Zantor
