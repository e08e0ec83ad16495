#include "ui/panels/events/PrisonRules.h"

#include <algorithm>
#include <cstdint>

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor::PrisonRules {

std::vector<PrisonData> GetPenalties(std::size_t cells) {
    std::vector<PrisonData> penalties;
    const auto table = ConfigMgr::Instance()->mPrisonDataList;
    const auto control = GameControlMgr::Instance()->GameControlData();
    if (table && control) {
        for (auto& row : table->PrisonDatas)
            if (row.roundMin <= control->curRound && control->curRound <= row.roundMax)
                penalties.push_back(row);
    } else {
        engine::LogError("[UIPrison] Get prison config failed: {0}", table ? "no game" : "no table");
    }
    PrisonData empty{};
    empty.weight = 1;
    penalties.resize(std::max<std::size_t>(1, cells), empty);
    return penalties;
}

std::vector<int> GetCoefficients(std::size_t cells) {
    std::vector<int> coefficients = ConfigMgr::Instance()->prisonDataConfig;
    coefficients.resize(std::max<std::size_t>(1, cells));
    return coefficients;
}

int Sentence::GetPunishAmount(const Player& player) const {
    if (penalty.itemId == Rest) return coefficient;
    const auto factor = [](int value) { return static_cast<std::int64_t>(std::max(0, value)); };
    if (penalty.itemId != Cash)
        return static_cast<int>(std::clamp<std::int64_t>(
            static_cast<std::int64_t>(penalty.count) * coefficient, INT32_MIN, INT32_MAX));
    // Cut off where any cash would give the largest amount, so that no product is out of range.
    const std::int64_t percent =
        std::min(factor(penalty.count) * factor(coefficient), INT32_MAX * std::int64_t{100});
    const std::int64_t cash = factor(player->cash);
    return static_cast<int>(
        std::min<std::int64_t>(INT32_MAX, cash / 100 * percent + cash % 100 * percent / 100));
}

bool Sentence::IsPunished(const Player& player) const {
    if (coefficient <= 0 || penalty.itemId == NoPunish) return false;
    return (penalty.itemId != Cash && penalty.itemId != Rest) || GetPunishAmount(player) >= 1;
}

std::vector<int> ChooseCards(const Player& player, int count) {
    std::vector<int> held;
    for (auto& card : player->cards)
        if (RoleChargeUtil::CanCardLeavePlayer(player, card.id))
            held.insert(held.end(), static_cast<std::size_t>(std::max(0, card.count)), card.id);
    engine::Random::Shuffle(held);
    held.resize(std::min(held.size(), static_cast<std::size_t>(std::max(0, count))));
    return held;
}

bool GetPunish(const Sentence& sentence, const Player& player, const std::vector<int>& cards) {
    if (!sentence.IsPunished(player)) return false;
    if (sentence.penalty.itemId == Rest) player->restRoundByEvent += sentence.coefficient;
    if (sentence.penalty.itemId == Cards)
        for (const int card : cards) player->FinanceService().UpdateCard(card, -1, false);
    return sentence.penalty.itemId == Cash &&
           player->FinanceService().SubCashAndCheckGoBroke(sentence.GetPunishAmount(player));
}

void Serve(const Sentence& sentence, const Player& player, const std::vector<int>& cards) {
    if (GetPunish(sentence, player, cards))
        GameControlMgr::Instance()->BeginBankruptcy(player);
    else
        GameControlMgr::Instance()->NextPlayer();
}

int SelectLuckyWheelDataIndexByWeight(const std::vector<PrisonData>& penalties) {
    if (penalties.empty()) {
        engine::LogWarning("[幸运转盘权重] 选择失败：数据为空。");
        return -1;
    }
    const auto weightOf = [](const PrisonData& penalty) { return std::max(1, penalty.weight); };
    int total = 0, sum = 0;
    for (auto& penalty : penalties) total += weightOf(penalty);
    const int drawn = engine::Random::Range(0, total);
    std::string log =
        engine::Format("[幸运转盘权重] 总权重={0}, 随机值={1}, 奖项数量={2}", total, drawn, penalties.size());
    std::string hit;
    int chosen = static_cast<int>(penalties.size()) - 1;
    for (int i = 0; i < static_cast<int>(penalties.size()); ++i) {
        const PrisonData& penalty = penalties[static_cast<std::size_t>(i)];
        const int weight = weightOf(penalty), start = std::exchange(sum, sum + weight);
        log += engine::Format(
            "\n  index={0}, id={1}, 奖励类型={2}, 数量={3}, 配置权重={4}, 生效权重={5}, 命中区间=[{6}, {7}), "
            "概率={8:P2}",
            i, penalty.id, penalty.itemId, penalty.count, penalty.weight, weight, start, sum,
            static_cast<double>(weight) / total);
        if (drawn < start || drawn >= sum) continue;
        chosen = i;
        hit = engine::Format("\n  最终选中 index={0}, id={1}, 随机值={2}, 命中区间=[{3}, {4})", i, penalty.id,
                             drawn, start, sum);
    }
    if (hit.empty())
        engine::LogWarning(
            "[幸运转盘权重] 随机选择未命中任何区间。总权重={0}, 随机值={1}, 当前累计权重={2}, "
            "兜底index={3}",
            total, drawn, sum, chosen);
    else
        engine::LogInfo(log + hit);
    return chosen;
}

}  // namespace Zantor::PrisonRules
