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

}  // namespace Zantor::PrisonRules
