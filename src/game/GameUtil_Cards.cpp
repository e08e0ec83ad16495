/*
 * Decides which cards a player may be given at random and draws one by weight. GetCardPool
 * collects a source's cards from the table, FilterRandomCardPoolForPlayer drops those the player
 * can't receive, and RandomGetOneCardForPlayerReward picks among the rest, weighing each by the
 * game's phase and by the copies the player has. The pending list carries cards already chosen but
 * not yet in the hand, so that limits and weights count them. Nothing here puts a card into a
 * hand; RecordAcquiredCard just notes it in the lists that CanAcquireCard reads.
 */
#include "game/GameUtil_Cards.h"

#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor::GameUtil {
namespace {

constexpr int TimeBomb = static_cast<int>(CardType::DingShiZhaDan);
constexpr int Devil = static_cast<int>(CardType::Devil);
constexpr int Adventure = static_cast<int>(CardType::Adventure);
constexpr int AdventureNeedsFreePlots = 3;
// Values of a card's getlimit; any other value means no limit.
enum GetLimit { OncePerGame = 1, OncePerPlayer = 2 };

// The column that marks a source's cards. Sources without one give nothing.
int CardItem::* PoolFlag(GetCardType source) {
    switch (source) {
        case GetCardType::StartGame:
            return &CardItem::startGamePool;
        case GetCardType::PassStart:
            return &CardItem::passStartPool;
        case GetCardType::CardShop:
            return &CardItem::cardShopPool;
        case GetCardType::RandomEvent:
        // Both kinds of event share one column, and it is the only one that GetCardPool splits by
        // level.
        case GetCardType::Event:
            return &CardItem::eventPool;
        case GetCardType::PlotReward:
            return &CardItem::plotRewardPool;
        case GetCardType::Magic:
            return &CardItem::magicPool;
        case GetCardType::Wish:
            return &CardItem::wishPool;
        case GetCardType::Haiketu:
            return &CardItem::haiketuPool;
        default:
            // AssetsSettment lands here too, but GetCardPool lets it through and takes its cards
            // without looking at a column.
            return nullptr;
    }
}

std::shared_ptr<GameControlData> ControlData() {
    return GameControlMgr::haveInstance() ? GameControlMgr::Instance()->GameControlData() : nullptr;
}

int CountOf(int cardId, const CardItems& cards) {
    return static_cast<int>(
        std::count_if(cards.begin(), cards.end(), [&](auto* card) { return card && card->id == cardId; }));
}

int HeldCount(const PlayerData& player, int cardId) {
    for (auto& held : player.cards)
        if (held.id == cardId) return std::max(0, held.count);
    return 0;
}

}  // namespace

CardItems GetCardPool(GetCardType source, int level) {
    CardItems pool;
    auto flag = PoolFlag(source);
    auto table = ConfigMgr::Instance()->mCardList;
    if (!table || (!flag && source != GetCardType::AssetsSettment)) return pool;
    // A level below 1 means all levels, and for sources with another column the level is ignored.
    const bool byLevel = level >= 1 && flag == &CardItem::eventPool;
    // The pool points at the table's own cards instead of copying them, so it mustn't outlive
    // them.
    for (auto& card : table->Cards) {
        if (card.level <= 0 || card.id == TimeBomb) continue;
        if ((!flag || card.*flag > 0) && (!byLevel || card.level == level)) pool.push_back(&card);
    }
    return pool;
}

CardItems GetDefaultCardPool() {
    CardItems pool;
    // A card that the table lacks leaves a null in the pool; the filter and the draw skip nulls.
    for (CardType card : {CardType::SaoZhang, CardType::FanZhuan, CardType::PlotDown, CardType::PlotUp,
                          CardType::QianFangUp, CardType::QianFangDown, CardType::WuGui})
        pool.push_back(ConfigMgr::Instance()->GetCardItem(static_cast<int>(card)));
    return pool;
}

CardItems FilterRandomCardPoolForPlayer(const CardItems& pool, const Player& player,
                                        const CardItems& pending) {
    CardItems allowed;
    for (auto* card : pool)
        if (CanPlayerReceiveRandomCard(player, card, pending)) allowed.push_back(card);
    return allowed;
}

const CardItem* RandomGetOneCardForPlayer(GetCardType source, const Player& player, int level,
                                          const CardItems& pending) {
    return RandomGetOneCardForPlayer(GetCardPool(source, level), player, pending);
}

const CardItem* RandomGetOneCardForPlayer(const CardItems& pool, const Player& player,
                                          const CardItems& pending) {
    return RandomGetOneCardForPlayerReward(FilterRandomCardPoolForPlayer(pool, player, pending), player,
                                           pending);
}

// Draws from the pool as given, checking neither the limits nor the Devil and Adventure rules, so
// the caller filters first, as the overloads above do. Gives null when no card is left or none has
// any weight.
const CardItem* RandomGetOneCardForPlayerReward(const CardItems& pool, const Player& player,
                                                const CardItems& pending) {
    struct Candidate {
        const CardItem* card;
        float weight;
    };
    std::vector<Candidate> candidates;
    const int phase = GetCardWeightPhase();
    float total = 0;
    for (auto* card : pool) {
        if (!card || card->level <= 0) continue;
        candidates.push_back({card, GetRewardDynamicCardWeight(*card, phase, player, pending)});
        total += candidates.back().weight;
    }
    if (candidates.empty()) return nullptr;
    // Returning here also makes sure that the search for the last weighted card below finds one
    // before its result is dereferenced.
    if (total <= 0) {
        engine::LogWarning("[RandomRewardCardWeight] total weight is 0. phase={0}, poolCount={1}",
                           GetCardWeightPhaseName(phase), candidates.size());
        return nullptr;
    }

    // The last card with a weight also takes the draw that falls on the total itself.
    const float random = engine::Random::Range(0.0f, total);
    const auto last = std::find_if(candidates.rbegin(), candidates.rend(), [](auto& candidate) {
                          return candidate.weight > 0;
                      })->card;
    auto control = ControlData();
    // The whole draw goes into one text that is written at the hit, so its lines stay together in
    // the log.
    std::string log = engine::Format(
        "[RandomRewardCardWeight] round={0}, phase={1}, poolCount={2}, totalWeight={3:0.###}, "
        "random={4:0.###}",
        control ? control->curRound : 0, GetCardWeightPhaseName(phase), candidates.size(), total, random);
    float start = 0;
    // Weights of 50, 30, 0 and 20 make a total of 100 and the ranges [0, 50), [50, 80), [80, 80)
    // and [80, 100). A draw of 80 isn't below the second or third end and hits the fourth card;
    // the third, with its empty range, can't be hit.
    for (auto& [card, weight] : candidates) {
        const float end = start + weight;
        const int handCount = GetPlayerPendingCardCount(player, card->id, pending);
        log += engine::Format(
            "\n  id={0}, 名称={1}, 配置权重=({2}/{3}/{4}), 生效权重={5}, 区间=[{6}, {7}), 概率={8:P2}",
            card->id, card->LocalizedName(), card->weight, card->weight1, card->weight2, weight, start, end,
            weight / total);
        log += engine::Format(", handCount={0}, handFactor={1:0.##}", handCount,
                              GetPlayerHandCardFactor(handCount));
        if (random < end || card == last) {
            log += engine::Format(
                "\n[RandomRewardCardWeight] hit id={0}, name={1}, range=[{2:0.###}, {3:0.###})", card->id,
                card->LocalizedName(), start, end);
            engine::Log::Write(engine::LogType::Info, std::move(log));
            return card;
        }
        start = end;
    }
    return nullptr;
}

CardItems RandomGetCardsWithoutRepeatForPlayer(const CardItems& pool, int count, const Player& player) {
    CardItems drawn;
    // Filtering once is enough: pending cards matter only to cards of the same id, and those leave
    // the list after each draw.
    CardItems left = FilterRandomCardPoolForPlayer(pool, player);
    while (static_cast<int>(drawn.size()) < count) {
        auto* card = RandomGetOneCardForPlayerReward(left, player, drawn);
        // Ends with fewer cards than count when the list is empty or what is left weighs nothing.
        if (!card) break;
        drawn.push_back(card);
        // Compares ids, so a pool that lists a card twice can't give it twice.
        std::erase_if(left, [&](auto* other) { return other->id == card->id; });
    }
    return drawn;
}

// Uses the same filter, phase and weights as a draw, without drawing: a card's chance is its
// weight divided by the sum of those returned. Cards without weight are left out.
std::vector<std::pair<const CardItem*, float>> GetRewardCardWeightsForPlayer(const CardItems& pool,
                                                                             const Player& player,
                                                                             const CardItems& pending) {
    std::vector<std::pair<const CardItem*, float>> weights;
    const int phase = GetCardWeightPhase();
    for (auto* card : FilterRandomCardPoolForPlayer(pool, player, pending))
        if (float weight = GetRewardDynamicCardWeight(*card, phase, player, pending); weight > 0)
            weights.emplace_back(card, weight);
    return weights;
}

int GetCardWeightPhase() {
    // Asked before the rounds, so it brings on the last phase however early the round is.
    if (GameControlMgr::haveInstance() && GameControlMgr::Instance()->IsAfterTwoPlayersEliminated()) return 2;
    auto control = ControlData();
    const int round = control ? control->curRound : 0;
    // Both limits are inclusive: if they were 10 and 20, round 10 would be phase 0, rounds 11 to
    // 20 phase 1 and round 21 phase 2. Without control data the round counts as 0.
    if (round <= ConfigMgr::Instance()->GetMisconfigIntValue("cardWeightRound1")) return 0;
    return round <= ConfigMgr::Instance()->GetMisconfigIntValue("cardWeightRound2") ? 1 : 2;
}

std::string GetCardWeightPhaseName(int phase) {
    switch (phase) {
        case 0:
            return "前期(weight)";
        case 1:
            return "中期(weight1)";
        case 2:
            return "后期(weight2)";
        default:
            return engine::Format("未知阶段({0})", phase);
    }
}

int GetCardWeight(const CardItem& card, int phase) {
    // Negative entries count as 0, which keeps them from shrinking the total of a draw. A phase
    // other than 1 or 2 uses the first column.
    return std::max(0, phase == 2 ? card.weight2 : phase == 1 ? card.weight1 : card.weight);
}

float GetRewardDynamicCardWeight(const CardItem& card, int phase, const Player& player,
                                 const CardItems& pending) {
    return GetPlayerHandCardFactor(GetPlayerPendingCardCount(player, card.id, pending)) *
           static_cast<float>(GetCardWeight(card, phase));
}

int GetPlayerPendingCardCount(const Player& player, int cardId, const CardItems& pending) {
    // A null player holds nothing, but the pending cards still count. Two copies held and one
    // pending make 3.
    return (player ? HeldCount(*player, cardId) : 0) + CountOf(cardId, pending);
}

float GetPlayerHandCardFactor(int count) {
    if (count <= 0) return PlayerCardCountZeroFactor;
    if (count == 1) return PlayerCardCountOneFactor;
    return count == 2 ? PlayerCardCountTwoFactor : PlayerCardCountThreePlusFactor;
}

bool CanAcquireCard(const Player& player, const CardItem* card, const CardItems& pending) {
    if (!card || card->id == TimeBomb) return false;
    // Cards without a limit pass here even if a copy is pending; the tests below are for limited
    // ones.
    if (card->getlimit != OncePerGame && card->getlimit != OncePerPlayer) return true;
    // Pending cards may not be recorded yet, so without this a limited card could be promised
    // twice in one go.
    if (CountOf(card->id, pending) > 0) return false;
    // Without a player this limit refuses the card, whereas the limit per game lets it pass when
    // there is no control data to ask.
    if (card->getlimit == OncePerPlayer)
        return player && !engine::Contains(player->acquiredCardIds, card->id);
    auto control = ControlData();
    return !control || !engine::Contains(control->acquiredCardIds, card->id);
}

// The limits in CanAcquireCard rest on these two lists, so a card that was handed over has to be
// reported here. Both lists are filled whatever the card's limit; ids below 1 and role skill cards
// are ignored.
void RecordAcquiredCard(const Player& player, int cardId) {
    if (!player || cardId < 1 || RoleChargeUtil::IsRoleSkillCard(cardId)) return;
    engine::AddOnce(player->acquiredCardIds, cardId);
    if (auto control = ControlData()) engine::AddOnce(control->acquiredCardIds, cardId);
}

bool CanPlayerReceiveRandomCard(const Player& player, const CardItem* card, const CardItems& pending) {
    // A level below 1 keeps a card out of random draws even where CanAcquireCard would allow it.
    if (!card || card->level < 1 || !CanAcquireCard(player, card, pending)) return false;
    if (card->id == Devil) return !IsDevilCardUnavailableForRandomReward(player, pending);
    // With no game manager to ask about free properties, the card is allowed.
    if (card->id == Adventure)
        return !GameControlMgr::haveInstance() ||
               GameControlMgr::Instance()->HasAtLeastUnownedProperties(AdventureNeedsFreePlots);
    return true;
}

bool IsDevilCardUnavailableForRandomReward(const Player& player, const CardItems& pending) {
    // This test sees the pending cards and works without a game manager; the search below sees
    // only what the players already hold.
    if (GetPlayerPendingCardCount(player, Devil, pending) > 0) return true;
    if (!GameControlMgr::haveInstance()) return false;
    auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    return std::any_of(players.begin(), players.end(),
                       [](auto& other) { return HeldCount(*other, Devil) > 0; });
}

}  // namespace Zantor::GameUtil
