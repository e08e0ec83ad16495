// Cards that move the piece, against a plain throw; cards that change squares; and the frame of all others.
#include <algorithm>
#include <numeric>

#include "bots/BotStrategyContext.h"
#include "bots/BotStrategySettings.h"
#include "cards/PlayerCardService.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"

namespace Zantor {
namespace {

// A card that draws squares by chance leaves the last ones out in the first rounds.
constexpr int EarlyRounds = 10, LastEarlySquare = 26;

float Margin() {
    return BotStrategySettings::Current().actionCardMargin;
}

}  // namespace

// --- Moves

float BotStrategy::Context::RouteExpectation() {
    if (!routeExpectation) routeExpectation = BotModel::DiceExpectation(p, {.route = true});
    return *routeExpectation;
}

float BotStrategy::Context::MoveScore(int cardId) {
    if (const auto known = moveScores.find(cardId); known != moveScores.end()) return known->second;
    float value = None;
    {
        const BotModel::Planning spent(cardId);
        value = MoveRouteValue(cardId);
    }
    return moveScores[cardId] = value == None ? Never : value - RouteExpectation() - Margin();
}

float BotStrategy::Context::MoveRouteValue(int cardId) {
    using Mode = BotModel::DiceMode;
    const auto card = static_cast<CardType>(cardId);
    const auto dice = [this](Mode mode) {
        return BotModel::DiceExpectation(p, {.route = true, .mode = mode});
    };
    PlayerCardService& cards = p->CardService();
    switch (card) {
        case CardType::DaChe:
            return BestRoute(cards.GetBotPlotCandidates(card));
        case CardType::WuGui:
            return WalkRoute(1);
        case CardType::Banana:
            return WalkRoute(3);
        case CardType::GuanXing:
            return dice(Mode::Inertia);
        case CardType::SuiXin:
            return dice(Mode::Choose);
        case CardType::StepDouble:
            return dice(Mode::Double);
        case CardType::Sprint:
            return dice(Mode::Sprint);
        case CardType::RandomChuanSong:
            return TeleportValue();
        case CardType::Follow: {
            float best = None;
            for (auto& other : BotModel::Others(p))
                if (other->curPos != p->curPos)
                    best = std::max(best, BotModel::DirectRoute(p, other->curPos));
            return best;
        }
        case CardType::Adventure:
            return AverageRoute(cards.GetBotAdventurePlots());
        case CardType::FateCoin:
            return AverageRoute(cards.GetBotPlotCandidates(card));
        case CardType::TingLiu:
            return BotModel::Route(p, {.square = p->curPos});
        case CardType::AirDropQiangMai: {
            float best = None;
            for (auto& plot : cards.GetBotPlotCandidates(card))
                best = std::max(
                    best, BotModel::DirectRoute(p, plot->id) +
                              std::max(BotModel::ForceBuyScore(p, BotModel::Current(), plot->id), 0.0f));
            return best;
        }
        case CardType::Slingshot:
            return BotModel::DirectRoute(p, PlayerCardService::GetSlingshotDestination(p->curPos));
        default:
            return None;
    }
}

float BotStrategy::Context::WalkRoute(int steps) {
    const bool clockwise = BotModel::Clockwise(p);
    const int walked = BotModel::WayFrom(p, p->curPos, clockwise).Walk(steps);
    return BotModel::Route(p, BotModel::Land(p->curPos, walked, clockwise));
}

float BotStrategy::Context::BestRoute(const Plots& plots) {
    float best = None;
    for (auto& plot : plots) best = std::max(best, BotModel::DirectRoute(p, plot->id));
    return best;
}

float BotStrategy::Context::AverageRoute(const Plots& plots) {
    float sum = 0;
    for (auto& plot : plots) sum += BotModel::DirectRoute(p, plot->id);
    return plots.empty() ? None : sum / static_cast<float>(plots.size());
}

// He chooses among three squares drawn by chance. The wider the values lie apart, the more they may
// disappoint.
float BotStrategy::Context::TeleportValue() {
    const bool early = GameControlMgr::Instance()->GameControlData()->curRound <= EarlyRounds;
    std::vector<float> values;
    for (int square = 0; square < BotModel::Count; ++square) {
        const PlotItem* config = BotModel::Config(square);
        if (config && square != BotModel::Norm(p->curPos) && config->type != PlotType::RandomEvent &&
            !(early && square > LastEarlySquare))
            values.push_back(BotModel::DirectRoute(p, square));
    }
    if (values.empty()) return None;
    std::sort(values.begin(), values.end());
    const float mean =
        std::accumulate(values.begin(), values.end(), 0.0f) / static_cast<float>(values.size());
    const float lowerQuartile = values[(values.size() - 1) / 4];
    return ExpectedMaxOfThree(values) - 0.25f * std::max(mean - lowerQuartile, 0.0f);
}

// --- Squares

float BotStrategy::Context::PropertyScore(int cardId) {
    const auto card = static_cast<CardType>(cardId);
    const Board& board = BotModel::Current();
    const auto& here = BotModel::Plot(p->curPos);
    const BotModel::Squares none;
    const auto& street =
        BotModel::IsStreet(p->curPos) ? BotModel::StreetOf(BotModel::Country(p->curPos)) : none;
    switch (card) {
        case CardType::PlotUp:
            if (!here || here->owner != p->roleId || here->level >= PlotData::MaxLevel) return Never;
            return BotModel::UpgradeGain(p, board, p->curPos) - Margin();
        case CardType::PlotDown:
            if (!here || here->owner < 1 || here->owner == p->roleId) return Never;
            return BotModel::DowngradeGain(p, board, p->curPos) - Margin();
        case CardType::QianFangUp: {
            float gain = 0;
            return BestQianFangUpTarget(p, board, gain) < 0 ? Never : gain - Margin();
        }
        case CardType::QianFangDown: {
            float best = Never;
            for (auto& plot : p->CardService().GetBotPlotCandidates(card))
                best = std::max(best, BotModel::DowngradeGain(p, board, plot->id) - Margin());
            return best;
        }
        case CardType::StreetUp:
        case CardType::StreetDown: {
            if (street.empty()) return Never;
            float gain = 0;  // squares without an owner, and those that can't change, add nothing
            for (const int square : street)
                gain += card == CardType::StreetUp ? BotModel::UpgradeGain(p, board, square)
                                                   : BotModel::DowngradeGain(p, board, square);
            return gain - Margin();
        }
        case CardType::QiangMai:
            return std::max(BotModel::ForceBuyScore(p, board, p->curPos), Never);
        default:
            return Never;
    }
}

// --- All others. A full hand presses: what isn't used blocks what could come.

float BotStrategy::Context::FunctionScore(int cardId) {
    constexpr float Unusable = -5000;
    const float gain = FunctionGain(cardId);
    if (gain <= Unusable) return Never;
    float bonus = BotStrategySettings::Current().handPressurePerCard *
                  static_cast<float>(std::max(0, BotModel::HandCount(p) - 1));
    if (p->roleId == RoleId::HackerRabbit)  // lives by using cards
        bonus += BotModel::ChargeValue(p, 1) + 120 * BotModel::PassiveChance(p);
    return gain + bonus;
}

}  // namespace Zantor
