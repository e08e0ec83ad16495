// What a card adds to a whole hand, and from that, cards that bring cards.
#include <algorithm>
#include <numeric>

#include "bots/BotStrategyContext.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "foundation/config/ConfigRecords.h"
#include "game/GameUtil.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PlayerData.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {

// Lists one entry per copy held, without skill cards. At most one copy of removeOne is taken out,
// so scorers can look at the hand as it is once that card is played; a card that isn't there
// changes nothing.
BotStrategy::Hand BotStrategy::HandIds(const Player& player, int removeOne) {
    Hand hand;
    for (const auto& held : player->cards)
        if (held.count > 0 && !RoleChargeUtil::IsRoleSkillCard(held.id))
            hand.insert(hand.end(), static_cast<std::size_t>(held.count), held.id);
    if (const auto one = std::find(hand.begin(), hand.end(), removeOne); one != hand.end()) hand.erase(one);
    return hand;
}

// The best move that the hand offers; further ones are a choice for later turns.
float BotStrategy::ComboValue(const Hand& hand, Context& context) {
    // Holds each move card once, so a second copy earns no further bonus.
    std::vector<int> moves;
    float best = 0;
    for (const int card : hand) {
        if (!IsMoveCard(card)) continue;
        engine::AddOnce(moves, card);
        best = std::max(best, context.MoveScore(card));
    }
    // With a best move of 80 and three different move cards the hand is worth 80 + 36 = 116. Since
    // best starts at 0, a bad move can't lower it, yet its card still counts among the options.
    return best + 12 * static_cast<float>(moves.size());
}

// Measures what the hand gains by the card, not the card alone: a move card that is weaker than
// one already held adds 12, and a further copy adds nothing.
float BotStrategy::CardGain(const Player& player, const Hand& hand, int cardId, Context& context) {
    Hand with = hand;
    with.push_back(cardId);
    float gain = ComboValue(with, context) - ComboValue(hand, context);
    // Other cards leave both combo values equal, so a share of their keep value is all they bring.
    // Wish, kept at 200, gives 70.
    if (!IsMoveCard(cardId) && cardId != static_cast<int>(CardType::Copy))
        gain += 0.35f * KeepValue(player, cardId);
    // Comes on top of the negative share that the devil gets from KeepValue.
    return cardId == static_cast<int>(CardType::Devil) ? gain - 400 : gain;
}

// The reward joins the hand as it stands, so no card is taken out first. A null card gives None.
float BotStrategy::RewardCardScore(const Player& player, const CardItem* card) {
    if (!card) return None;
    Context context(player);
    return CardGain(player, HandIds(player), card->id, context);
}

float BotStrategy::Context::PrepScore(int cardId) {
    switch (static_cast<CardType>(cardId)) {
        case CardType::Magic:
            return MagicScore();
        case CardType::Wish:
            return WishScore();
        case CardType::Copy:
            return CopyScore();
        default:
            return Never;
    }
}

// Two draws by weight: the second one doesn't repeat the first.
float BotStrategy::Context::MagicScore() {
    const int magic = static_cast<int>(CardType::Magic);
    // Magic is spent by playing it, so the drawn cards are valued beside the rest.
    const Hand hand = HandIds(p, magic);
    const auto pool = GameUtil::GetCardPool(GetCardType::Magic);
    // Weighted mean: a gain of 10 with weight 3 and one of 50 with weight 1 give 20. Without any
    // weight the result is Never instead of a division by zero.
    const auto average = [](const auto& weights, const auto& gainOf) {
        float sum = 0, total = 0;
        for (const auto& [card, weight] : weights) sum += gainOf(card) * weight, total += weight;
        return total > 0 ? sum / total : Never;
    };

    const bool hasRoom = BotModel::FreeSlots(p) >= 1;
    const bool drawsTwice = hasRoom && GameUtil::GetCardParam(magic, 2) > 1;
    const auto first = GameUtil::GetRewardCardWeightsForPlayer(pool, p);
    // Goes through each possible first card and adds the mean of the second, which is valued with
    // the first already in the hand. A first card worth 40 whose successors average 30 counts 70.
    const float gain = average(first, [&](const CardItem* card) {
        const float alone = CardGain(p, hand, card->id, *this);
        if (!drawsTwice) return alone;
        Hand with = hand;
        with.push_back(card->id);
        const auto second = GameUtil::GetRewardCardWeightsForPlayer(pool, p, {card});
        // The first card may have been the only one to draw; then it stands alone.
        if (second.empty()) return alone;
        return alone +
               average(second, [&](const CardItem* next) { return CardGain(p, with, next->id, *this); });
    });
    // Never is checked first so that the deduction can't turn it into an ordinary number. The
    // deduction is doubled when the hand has no free slot.
    return gain == Never ? Never : gain - (hasRoom ? 25.0f : 50.0f);
}

float BotStrategy::Context::WishScore() {
    constexpr int Shown = 3;
    const Hand hand = HandIds(p, static_cast<int>(CardType::Wish));
    std::vector<float> gains, weights;
    // Gains and weights are filled in step, since the draw below pairs them by index.
    for (const auto& [card, weight] :
         GameUtil::GetRewardCardWeightsForPlayer(p->CardService().GetBotWishPool(), p)) {
        gains.push_back(CardGain(p, hand, card->id, *this));
        weights.push_back(weight);
    }
    // Expects the best of the cards shown, not their average, and takes off 8 for the card spent.
    return gains.empty() ? Never : WeightedExpectedMaxOfDraws(gains, weights, Shown) - 8;
}

// The candidates are known and the best one counts, so no weights are needed. Without candidates
// the result stays Never.
float BotStrategy::Context::CopyScore() {
    const Hand hand = HandIds(p, static_cast<int>(CardType::Copy));
    float best = Never;
    for (const CardItem* card : p->CardService().GetCopyCardCandidates())
        best = std::max(best, CardGain(p, hand, card->id, *this) - 8);
    return best;
}

}  // namespace Zantor
