// What each card brings that neither moves the piece nor changes the value of squares.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "bots/BotStrategyContext.h"
#include "cards/PlayerCardService.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {
namespace {

using Players = BotModel::Players;

constexpr float HitValue = 35;  // of a lost turn, beside the threat that the target is

// The parameter lowest is both the floor and the running maximum, so it is also the result for an
// empty list. Callers pass Never when a card without targets must not be played, and 0 when it is
// merely worthless.
template <class Value>
float Highest(const Players& players, float lowest, Value value) {
    for (auto& player : players) lowest = std::max(lowest, static_cast<float>(value(player)));
    return lowest;
}

// Each value is cast before it is added, so whole amounts such as cash are summed as floats. An
// empty list gives 0.
template <class Value>
float Sum(const Players& players, Value value) {
    return std::accumulate(players.begin(), players.end(), 0.0f,
                           [&](float sum, auto& player) { return sum + static_cast<float>(value(player)); });
}

bool AnyHasCards(const Players& players) {
    return std::any_of(players.begin(), players.end(),
                       [](auto& player) { return BotStrategy::TransferableCount(player) > 0; });
}

}  // namespace

// Estimates a card's worth for p on the present board. Never marks a card that has no use now,
// such as protection that is already running; a negative result means that the card would do harm.
float BotStrategy::Context::FunctionGain(int cardId) {
    const auto card = static_cast<CardType>(cardId);
    const Players others = BotModel::Others(p);
    const auto rent = [this](const Player& to) { return BotModel::ExpectedRentTo(p, to); };
    // Shielded targets count 0, so the deduction for shields inside Threat has no effect here.
    const auto hit = [this](const Player& target) {
        return BotModel::HasShield(target) ? 0 : Threat(p, target) + HitValue;
    };
    switch (card) {
        // Barriers and protection
        case CardType::LuZhang:
            return BlockGain(p, p->curPos);
        case CardType::DiLei:
        case CardType::ZhaYaoBao:
        case CardType::BanDao:
            // Valued like a plain barrier on his own square, plus a flat 40.
            return BlockGain(p, p->curPos) + 40;
        case CardType::Pet:
            return p->hasPetBarrier ? Never : 1.3f * BlockGain(p, p->curPos - 1);
        // Worth the difference between throwing with the nearest barrier ignored and throwing with
        // it in place: 30 without it and -20 with it make 50.
        case CardType::SaoZhang: {
            const int barrier = FirstBarrierAhead(p);
            return barrier < 0 ? Never
                               : BotModel::DiceExpectation(p, {.ignoredBlock = barrier}) -
                                     BotModel::DiceExpectation(p, {});
        }
        case CardType::BaoHuZhao:
            // Compared with FreePass below, this leads while expected rent is low. At a rent of
            // 100 the two give 60 and 50, at 120 both give 68, and beyond that FreePass is ahead.
            return p->BaoHuZhaoRound > 0 ? Never : 0.4f * rent(nullptr) + 20;
        case CardType::FreePass:
            return p->FreePassRound > 0 ? Never : 0.9f * rent(nullptr) - 40;

        // Directions
        case CardType::FanZhuan:
            // Turning himself round is the floor; another player is the better target only if his
            // flip gains more.
            return Highest(others, FlipGain(p, p), [this](auto& other) { return FlipGain(p, other); });
        case CardType::Tornado:
            // Everybody turns at once, so bad flips count too: 20 for himself with 10 and -30 for
            // two others gives 20 + 0.6 * -20 = 8.
            return FlipGain(p, p) + 0.6f * Sum(others, [this](auto& other) { return FlipGain(p, other); });

        // Rents
        case CardType::XieYe:
            // The exact opposite of BaoLi: it pays where the street belongs mostly to others.
            return BotModel::IsStreet(p->curPos) ? -StreetRentGain() : Never;
        case CardType::BaoLi:
            return BotModel::IsStreet(p->curPos) ? StreetRentGain() : Never;
        case CardType::ChaFeng:
            return Highest(others, 0, [&](auto& other) {
                // Four plots and an expected rent of 10 to their owner make 80 + 30 = 110.
                return 20 * static_cast<float>(other->plots.size()) + 3 * rent(other);
            });
        case CardType::RentIncrease:
            return 25 * static_cast<float>(p->plots.size());

        // Money and cards of others
        case CardType::QiangQian:
        case CardType::QiangJie: {
            const float richest = Highest(others, 0, [](auto& other) { return other->cash; });
            // The cap limits the amount to 450: 1000 in cash gives 300, while 5000 gives no more
            // than 1500 does.
            return BotModel::GainValue(p, 0.3f * std::min(richest, 1500.0f));
        }
        case CardType::HeiKe:
            return BotModel::GainValue(p,
                                       0.2f * Highest(others, 0, [](auto& other) { return other->invest; }));
        case CardType::PingFen: {
            const Players& all = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
            // Average cash of all players, himself included, less his own. With 500, 1000 and 1500
            // the poorest gains 500 and the richest gets -500, which is returned as it is. The
            // lower limit of 1 prevents a division by zero.
            const float share = Sum(all, [](auto& player) { return player->cash; }) /
                                    static_cast<float>(std::max<std::size_t>(1, all.size())) -
                                static_cast<float>(p->cash);
            return share <= 0 ? share : BotModel::GainValue(p, share);
        }
        case CardType::QiangKa:
            return AnyHasCards(others) ? 120 : Never;
        case CardType::Silence:
            return AnyHasCards(others) ? 75 : Never;
        case CardType::Devil:
            return DevilGain();

        // Attacks
        case CardType::TouZhiZhaDan:
            // Never replaces the 0 that hit gives for a shield, so the card isn't merely worthless
            // but ruled out when all targets are shielded.
            return Highest(p->CardService().GetBotAttackTargets(), Never,
                           [&](auto& target) { return BotModel::HasShield(target) ? Never : hit(target); });
        case CardType::DaoDan:
            // A target only supplies the centre here: MissileGain adds up everyone whom a missile
            // there would reach.
            return Highest(p->CardService().GetBotAttackTargets(), Never,
                           [this](auto& target) { return MissileGain(p, target->curPos); });
        case CardType::YunShi: {
            float gain = 0;
            // Unowned plots count nothing. A plot of level 3 adds 300 if it is another's and takes
            // off 240 if it is his own.
            for (auto& plot : p->CardService().GetBotYunShiPlots())
                if (plot->owner >= 1)
                    gain += static_cast<float>(plot->level * (plot->owner == p->roleId ? -80 : 100));
            return gain;
        }
        case CardType::Freeze:
            // Players on his own square add nothing. The factor scales a hit so that a target
            // without any threat counts 20 instead of 35.
            return Sum(others,
                       [&](auto& other) { return other->curPos == p->curPos ? 0 : hit(other) * 20 / 35; });
        case CardType::Collision:
            return Sum(others, [&](auto& other) {
                const int ahead = BotModel::ForwardDistance(p->curPos, other->curPos, BotModel::Clockwise(p));
                // The chance is taken to fade with distance: up to 2 squares ahead counts in full,
                // 8 squares ahead 5/11, and 13 or more nothing.
                return hit(other) * std::clamp(static_cast<float>(13 - ahead) / 11, 0.0f, 1.0f);
            });

        case CardType::Lucky:
            return 60;
        case CardType::Treasure:
            return 150;
        default:
            return 40;
    }
}

// Of a turn of high rents on the street where he stands.
float BotStrategy::Context::StreetRentGain() {
    float gain = 0;
    // Squares without an owner are skipped. Two of his own and one of another's make 240 - 120 =
    // 120.
    for (const int square : BotModel::StreetOf(BotModel::Country(p->curPos)))
        if (const int owner = BotModel::Current().owner[static_cast<std::size_t>(square)]; owner >= 1)
            gain += owner == p->roleId ? 120 : -120;
    return gain;
}

// The devil blocks the hand: whoever passes it on can use his cards again, and another one can't.
float BotStrategy::Context::DevilGain() {
    const float cost = static_cast<float>(PlayerCardService::GetBotDevilTransferCost(p));
    // After paying, he must keep at least 60% of his safety line. With a line of 500, a cost of
    // 100 and 380 in cash, 280 is left, below the 300 required.
    if (0.6f * BotModel::SafetyLine(p) > static_cast<float>(p->cash) - cost) return Never;
    Players receivers = BotModel::Others(p);
    // A full hand can't take the card, and if nobody has room the result is Never.
    std::erase_if(receivers, [](auto& other) { return BotModel::FreeSlots(other) < 1; });
    // Cash and hand size weigh as they do in TargetScore, so that this estimate assumes the
    // receiver whom the bot would then pick.
    const int receiver = BestIndex(receivers, [](auto& other) {
        return static_cast<float>(other->cash) + 100 * static_cast<float>(BotModel::HandCount(other));
    });
    if (receiver < 0) return Never;
    float blocked = 0;
    // The devil itself is left out because its keep value is negative and would lower the worth of
    // the blocked cards.
    for (const int card : HandIds(p))
        if (card != static_cast<int>(CardType::Devil)) blocked += KeepValue(p, card);
    // With 370 of blocked keep value, a receiver holding three cards and a cost of 100, this is
    // 200 + 222 + 120 - 80 = 462.
    return 200 + 0.6f * blocked +
           40 * static_cast<float>(BotModel::HandCount(receivers[static_cast<std::size_t>(receiver)])) -
           0.8f * cost;
}

}  // namespace Zantor
