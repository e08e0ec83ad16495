#include "ui/panels/events/LuckyWheelRules.h"

#include <algorithm>
#include <cstdint>
#include <exception>

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/GameUtil_Wheels.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor::LuckyWheelRules {
namespace {

std::int64_t EffectiveWeight(const LuckyWheelData& sector) {
    return std::max(1, sector.weight);
}

}  // namespace

Sectors GetSectors() {
    Sectors sectors;
    try {
        for (const LuckyWheelData* row : GameUtil::GetLuckyWheelList()) sectors.push_back(*row);
    } catch (const std::exception& error) {
        engine::LogError("[UILuckyWheel] Get lucky wheel config failed: {0}", error.what());
    }
    if (!sectors.empty()) {
        LuckyWheelData empty{};
        empty.weight = 1;
        sectors.resize(SlotCount, empty);
    }
    return sectors;
}

int SelectLuckyWheelDataIndexByWeight(const Sectors& sectors) {
    if (sectors.empty()) return -1;
    std::int64_t total = 0;
    for (auto& sector : sectors) total += EffectiveWeight(sector);
    // A table's weights are small; a sum beyond an int would only shift the chances.
    std::int64_t left = engine::Random::Range(0, static_cast<int>(std::min<std::int64_t>(total, INT32_MAX)));
    std::size_t index = 0;
    while (index + 1 < sectors.size() && left >= EffectiveWeight(sectors[index]))
        left -= EffectiveWeight(sectors[index++]);
    engine::LogInfo("[UILuckyWheel] Selected index={0}, id={1}, weight={2}/{3}.", index, sectors[index].id,
                    EffectiveWeight(sectors[index]), total);
    return static_cast<int>(index);
}

bool HoldsPrize(const LuckyWheelData& sector) {
    return (sector.itemId == Cash || sector.itemId == Card) && sector.count > 0;
}

Prize GetPrize(const LuckyWheelData& sector, const Player& player) {
    if (sector.itemId == NoReward || sector.count <= 0) return {.refusal = "UILuckyWheel.text05"};
    if (sector.itemId == Cash) return {.cash = sector.count};
    if (sector.itemId != Card) {
        engine::LogWarning("[UILuckyWheel] Unsupported reward type: {0}", sector.itemId);
        return {.refusal = "UILuckyWheel.text05"};
    }
    if (RewardData::IsCardFullBeforeAdd(player, 0)) return {.refusal = "UILuckyWheel.text08"};
    const CardItem* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::Event, player, sector.count);
    if (!card) return {.refusal = "UILuckyWheel.text09"};
    return {.card = card};
}

void Give(const Prize& prize, const Player& player) {
    if (prize.cash > 0) {
        const int before = player->cash;
        player->FinanceService().AddCash(prize.cash);
        if (auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>())
            screen->RecordCashReward(player, before);
    }
    if (prize.card && !RewardData::IsCardFullBeforeAdd(player, 0))
        player->FinanceService().UpdateCard(prize.card->id, 1, false);
}

}  // namespace Zantor::LuckyWheelRules
