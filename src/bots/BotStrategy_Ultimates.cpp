// When a bot uses his ultimate card, and how.
#include <algorithm>

#include "bots/BotStrategyContext.h"
#include "bots/BotStrategySettings.h"
#include "engine/core/Format.h"
#include "engine/core/Lists.h"
#include "foundation/config/ConfigRecords.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {
namespace {

constexpr int Hops = 3;
constexpr float Always = 1000;

int& LevelOf(BotModel::Board& board, int square) {
    return board.level[static_cast<std::size_t>(BotModel::Norm(square))];
}

}  // namespace

float BotStrategy::Context::SkillScore(std::string& reason) {
    const auto& settings = BotStrategySettings::Current();
    reason.clear();
    switch (p->roleId) {
        case RoleId::JumpFrog: {
            if (BotModel::CurrentMode(p) != BotModel::DiceMode::Normal) return Never;
            int steps = 1;
            const float plan = FrogSkillPlan(p, steps), lead = plan - BotModel::DiceExpectation(p, {});
            reason = engine::Format("三连跳{0}格，比掷骰多{1:0.#}分", steps, lead);
            return lead > settings.frogSkillMargin ? plan - RouteExpectation() : Never;
        }
        case RoleId::BombDuck:
            reason = "当前边可布新雷";
            return Always;
        case RoleId::CrazyOctopus: {
            const float value = OctopusSkillValue(p, BotModel::Current());
            reason = engine::Format("八街区升级净收益{0:0.#}", value);
            return value > settings.octopusSkillThreshold ? value : Never;
        }
        case RoleId::HackerRabbit: {
            // A card from everybody who has one, and others in place of players who are missing.
            const auto others = BotModel::Others(p);
            const auto with = static_cast<int>(std::count_if(
                others.begin(), others.end(), [](auto& other) { return TransferableCount(other) > 0; }));
            if (with == 0) return Never;
            const int cards = with + std::max(0, 3 - static_cast<int>(others.size()));
            const int free = BotModel::FreeSlots(p), limit = RoleChargeUtil::GetChargeLimit(p);
            reason = engine::Format("预计来牌{0}张，空位{1}", cards, free);
            if (free >= std::min(cards, 2)) return Always;
            // The next one is half charged already: better few cards than a lost charge.
            if (free >= 1 && limit >= 1 && 2 * std::int64_t{p->roleChargeProgress} >= limit) return Always;
            const bool getsRidOfDevil = p->FinanceService().HasCard(static_cast<int>(CardType::Devil)) &&
                                        std::all_of(others.begin(), others.end(), [](auto& other) {
                                            return BotModel::FreeSlots(other) == 0;
                                        });
            return getsRidOfDevil ? Always : Never;
        }
        default:
            return Never;
    }
}

// Plays the three hops on a board of its own, with the purchases on the way.
float BotStrategy::FrogSkillPlan(const Player& player, int& bestSteps) {
    PlotMgr& plots = GameControlMgr::Instance()->PlotMgr();
    const bool clockwise = BotModel::Clockwise(player);
    const int role = player->roleId;
    float best = None;
    bestSteps = 1;
    for (int steps = 1; steps <= 6; ++steps) {
        Board board = BotModel::Current();
        float cash = static_cast<float>(player->cash), sum = 0;
        int position = player->curPos;
        std::vector<int> visited;
        for (int hop = 0; hop < Hops; ++hop) {
            const BotModel::Way way = BotModel::WayFrom(player, position, clockwise);
            const auto landing = BotModel::Land(position, way.Walk(steps), clockwise);
            const int square = position = landing.square;
            sum += BotModel::Immediate(player, landing, board, cash);
            cash -= static_cast<float>(BotModel::RentToPay(player, board, square)) +
                    BotModel::DuckFee(player, square).average;
            if (cash < 0) break;
            if (!engine::Contains(visited, square)) {
                visited.push_back(square);
                cash += static_cast<float>(BotModel::PublicTreasureCash(square));
            }

            if (BotModel::IsStreet(square)) {
                const int owner = board.owner[static_cast<std::size_t>(square)];
                const int buyPrice = plots.GetBuyPrice(square), upgradeCost = plots.GetUpgradeCost(square);
                if (owner < 1 && BotModel::CanAfford(player, buyPrice,
                                                     BotModel::BuyReserveRatio(board, square, role), cash)) {
                    BotModel::Take(board, square, role);
                    cash -= static_cast<float>(buyPrice);
                } else if (owner == role && LevelOf(board, square) < PlotData::MaxLevel &&
                           BotModel::CanAfford(player, upgradeCost, 1, cash)) {
                    ++LevelOf(board, square);
                    cash -= static_cast<float>(upgradeCost);
                }
            }
            const PlotItem* config = BotModel::Config(square);
            if (way.Stops(steps) ||
                (config && (config->type == PlotType::RandomEvent || config->type == PlotType::Prison)))
                break;
        }
        if (sum > best) best = sum, bestSteps = steps;
    }
    return best;
}

// One square of each street rises by chance: the bot's own, or else one of another player.
float BotStrategy::OctopusSkillValue(const Player& player, const Board& board) {
    float value = 0;
    for (const int country : BotModel::NormalCountries()) {
        std::vector<int> own, others;
        for (const int square : BotModel::StreetOf(country)) {
            const auto i = static_cast<std::size_t>(square);
            if (board.owner[i] >= 1 && board.level[i] < PlotData::MaxLevel)
                (board.owner[i] == player->roleId ? own : others).push_back(square);
        }
        const auto& chosen = own.empty() ? others : own;
        float gain = 0;
        for (const int square : chosen) gain += BotModel::UpgradeGain(player, board, square);
        if (!chosen.empty()) value += gain / static_cast<float>(chosen.size());
    }
    return value;
}

std::optional<BotStrategy::Board> BotStrategy::BoardAfterPropertyCard(const Player& player, int cardId) {
    const int here = BotModel::Norm(player->curPos);
    Board board = BotModel::Current();
    const int owner = board.owner[static_cast<std::size_t>(here)];
    const bool isStreet = BotModel::IsStreet(here);
    switch (static_cast<CardType>(cardId)) {
        case CardType::PlotUp:
            if (!isStreet || owner != player->roleId || LevelOf(board, here) >= PlotData::MaxLevel) return {};
            ++LevelOf(board, here);
            return board;
        case CardType::QianFangUp: {
            float gain = 0;
            const int target = BestQianFangUpTarget(player, board, gain);
            if (target < 0) return {};
            ++LevelOf(board, target);
            return board;
        }
        case CardType::StreetUp:
            if (!isStreet) return {};
            for (const int square : BotModel::StreetOf(BotModel::Country(here)))
                if (board.owner[static_cast<std::size_t>(square)] >= 1 &&
                    LevelOf(board, square) < PlotData::MaxLevel)
                    ++LevelOf(board, square);
            return board;
        case CardType::QiangMai:
            if (!isStreet || owner < 1 || owner == player->roleId) return {};
            BotModel::Take(board, here, player->roleId);
            return board;
        default:
            return {};
    }
}

}  // namespace Zantor
