// Whom a card should hit, which square to choose, and where to go: what bots answer to panels, and what the
// same effects are worth beforehand.
#include <algorithm>
#include <cmath>

#include "bots/BotStrategy.h"
#include "cards/PlayerCardService.h"
#include "foundation/config/ConfigRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/Ring.h"
#include "ui/panels/cards/UISelectPlotParam.h"

namespace Zantor {

// --- Players

float BotStrategy::TargetScore(const Player& bot, const Player& target, const CardItem* card) {
    if (!target) return None;
    const auto cardType = static_cast<CardType>(card ? card->id : 0);
    const bool isBot = target == bot;
    switch (cardType) {
        case CardType::FanZhuan:
            return FlipGain(bot, target);
        case CardType::BaoHuZhao:
        case CardType::FreePass:
        case CardType::StepDouble:
        case CardType::Sprint:
        case CardType::Lucky:
            // The wide gap keeps these helpful cards on the bot, whatever the others are like.
            return isBot ? 1000 : -1000;
        case CardType::Follow:
            // The test for the same square also rules out the bot himself.
            return target->curPos == bot->curPos ? Never : BotModel::DirectRoute(bot, target->curPos);
        case CardType::TingLiu:
            // Compares staying where he is with an ordinary throw: 40 for staying and -10 for
            // throwing make 50.
            return isBot ? BotModel::Route(bot, {.square = bot->curPos}) -
                               BotModel::DiceExpectation(bot, {.route = true})
                         : Never;
        default:
            break;
    }
    if (isBot) return Never;
    const float cash = static_cast<float>(target->cash);
    switch (cardType) {
        case CardType::QiangQian:
        case CardType::QiangJie:
            // Cash weighs twice, since Threat already holds a small part of it: 1000 in cash adds
            // 500 here and 25 there.
            return Threat(bot, target) + 0.5f * cash;
        case CardType::HeiKe:
            return Threat(bot, target) + 0.5f * static_cast<float>(target->invest);
        case CardType::QiangKa:
        case CardType::Magic:
        case CardType::Silence:
            return AverageTransferableKeep(target);
        case CardType::DaoDan:
            return MissileGain(bot, target->curPos);
        case CardType::ChaFeng:
            return 20 * static_cast<float>(target->plots.size()) + 3 * BotModel::ExpectedRentTo(bot, target);
        case CardType::Devil:
            // The large bonus puts players with a free slot first. With room, one card and 500 in
            // cash a player scores 10600; with a full hand of five and 3000 in cash, 3500.
            return 100 * static_cast<float>(BotModel::HandCount(target)) + cash +
                   (BotModel::FreeSlots(target) > 0 ? 10000.0f : 0.0f);
        default:
            return Threat(bot, target);
    }
}

// How much a rival matters: the rent expected to go to him, his cash and his plots. A rent of 50,
// 1000 in cash and 4 plots give 50 + 25 + 60 = 135, or 35 behind a shield.
float BotStrategy::Threat(const Player& bot, const Player& target) {
    if (!target || target == bot) return None;
    return BotModel::ExpectedRentTo(bot, target) + 0.025f * static_cast<float>(target->cash) +
           15 * static_cast<float>(target->plots.size()) - (BotModel::HasShield(target) ? 100.0f : 0.0f);
}

// Compares the target's throw in both directions. If turning raises it from 20 to 50, that is
// worth 30 for the bot himself but -15 when it happens to a rival, whose changes count half.
float BotStrategy::FlipGain(const Player& bot, const Player& target) {
    const float now = BotModel::DiceExpectation(target, {});
    const float turned = BotModel::DiceExpectation(target, {.clockwise = !BotModel::Clockwise(target)});
    return target == bot ? turned - now : 0.5f * (now - turned);
}

// A missile reaches whole sides of the ring. Everyone but the bot counts if he shares a side with
// the centre and has no shield.
float BotStrategy::MissileGain(const Player& bot, int centre) {
    const auto hit = SidesOf(centre);
    float gain = 0;
    for (auto& other : BotModel::Others(bot)) {
        const auto sides = SidesOf(other->curPos);
        if (!BotModel::HasShield(other) &&
            std::find_first_of(sides.begin(), sides.end(), hit.begin(), hit.end()) != sides.end())
            gain += Threat(bot, other) + 35;
    }
    return gain;
}

std::vector<int> BotStrategy::SidesOf(int square) {
    const int side = Ring::Wrap(square) / Ring::SideLength;
    if (!Ring::IsCorner(square)) return {side};
    // A corner belongs to two sides, its own and the one before. Adding 3 instead of taking off 1
    // keeps side 0 from going negative: it gives 3.
    return {side, (side + 3) % 4};
}

// --- Squares

float BotStrategy::PlotScore(const Player& bot, const Plot& plot, const UISelectPlotParam& request) {
    if (!plot) return None;
    const Board& board = BotModel::Current();
    const auto card = static_cast<CardType>(request.cardItem ? request.cardItem->id : 0);
    if (request.isMovementDestination) return LandingScore(bot, plot);
    if (card == CardType::QianFangUp || request.isQianFangUp) {
        // The card service has the say on which plots qualify, so others are refused even if an
        // upgrade there would gain something.
        const auto candidates = bot->CardService().GetBotPlotCandidates(CardType::QianFangUp);
        const bool isCandidate = std::any_of(candidates.begin(), candidates.end(),
                                             [&](auto& candidate) { return candidate->id == plot->id; });
        return isCandidate ? BotModel::UpgradeGain(bot, board, plot->id) : Never;
    }
    if (card == CardType::PlotUp || card == CardType::StreetUp)
        return plot->owner < 1 || plot->level >= PlotData::MaxLevel
                   ? Never
                   : BotModel::UpgradeGain(bot, board, plot->id);
    if (request.isQianFangDown || card == CardType::PlotDown || card == CardType::StreetDown)
        return plot->owner < 1 || plot->level < 1 ? Never : BotModel::DowngradeGain(bot, board, plot->id);
    // Never is the floor, so that no square scores below one that is ruled out.
    if (card == CardType::QiangMai || card == CardType::AirDropQiangMai)
        return std::max(BotModel::ForceBuyScore(bot, board, plot->id), Never);
    return BlockGain(bot, plot->id);
}

// Goes to the square by walking, so Land is given the steps in his present direction.
// TeleportScore asks for the direct route instead.
float BotStrategy::LandingScore(const Player& bot, const Plot& plot) {
    if (!plot) return Never;
    const bool clockwise = BotModel::Clockwise(bot);
    const int steps = BotModel::ForwardDistance(bot->curPos, plot->id, clockwise);
    return BotModel::Route(bot, BotModel::Land(bot->curPos, steps, clockwise));
}

float BotStrategy::TeleportScore(const Player& bot, const Plot& plot) {
    return plot ? BotModel::DirectRoute(bot, plot->id) : Never;
}

// What the others lose by stopping there instead of going on.
float BotStrategy::BlockGain(const Player& bot, int square) {
    float gain = 0;
    for (auto& other : BotModel::Others(bot)) {
        const bool clockwise = BotModel::Clockwise(other);
        const int distance = BotModel::ForwardDistance(other->curPos, square, clockwise);
        // Somebody resting or already on the square isn't stopped by a barrier there.
        if (BotModel::IsResting(other) || distance == 0) continue;
        const BotModel::Way way = BotModel::WayFrom(other, other->curPos, clockwise);
        // Filled at the first throw that reaches the square and reused, since stopping there is
        // worth the same for all the later ones.
        std::optional<float> stop;
        for (int sum = 2; sum <= 12; ++sum) {
            const int walked = way.Walk(sum);
            // Walk allows for barriers already in the way, so a long throw may still end short of
            // this square and then doesn't count.
            if (walked < distance) continue;
            if (!stop)
                stop = BotModel::Immediate(
                    other, {.square = BotModel::Norm(square), .forwardSteps = clockwise ? distance : 0});
            const float goOn = BotModel::Immediate(other, BotModel::Land(other->curPos, walked, clockwise));
            // Number of ways in which two dice give the sum, out of 36: one for 2, six for 7.
            const int throws = 6 - std::abs(sum - 7);
            // If going on is worth 40 and stopping -60, a sum of 7 adds 100 * 0.5 * 6 / 36, about
            // 8.3. The result turns negative where stopping would suit the others better.
            gain += (goOn - *stop) * 0.5f * static_cast<float>(throws) / 36;
        }
    }
    const auto& plot = BotModel::Plot(square);
    // For this role a square that already holds his own mine loses 60, which favours other
    // squares.
    const bool isOwnMine =
        bot->roleId == RoleId::BombDuck && plot && plot->bombDuckDileiOwnerRoleId == RoleId::BombDuck;
    return isOwnMine ? gain - 60 : gain;
}

// Among equals the highest square.
int BotStrategy::BestQianFangUpTarget(const Player& bot, const Board& board, float& gain) {
    constexpr float Equal = 0.000001f;
    gain = None;
    int best = -1;
    for (auto& plot : bot->CardService().GetBotPlotCandidates(CardType::QianFangUp)) {
        const float candidate = BotModel::UpgradeGain(bot, board, plot->id);
        // The tolerance treats tiny rounding differences as a tie. Squares 5 and 9 with the same
        // gain give 9 in whichever order they come.
        if (candidate > gain + Equal || (std::abs(candidate - gain) <= Equal && plot->id > best))
            gain = candidate, best = plot->id;
    }
    return best;
}

}  // namespace Zantor
