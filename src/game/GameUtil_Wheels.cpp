/*
 * Picks the slots that a wheel shows in the current round, and one slot out of such a list. Both
 * lists take the same path: the rows of a config table are filtered by round, shuffled and cut to
 * size. The lucky wheel's slots are then put in order of id, while the prison's stay as drawn. The
 * results are pointers into the tables, not copies, so they must not outlive the loaded config.
 */
#include "game/GameUtil_Wheels.h"

#include <stdexcept>

#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"

namespace Zantor::GameUtil {
namespace {

constexpr std::size_t LuckyWheelSlots = 12, PrisonSlots = 6;

template <class Row>
const Row* AnyOf(const std::vector<const Row*>& list) {
    return list.empty() ? nullptr : list[engine::Random::Range(0, static_cast<int>(list.size()))];
}

// So many rows that are in season, each once, in the order drawn.
template <class Row>
std::vector<const Row*> DrawInSeason(const std::vector<Row>& table, std::size_t count) {
    auto control = GameControlMgr::Instance()->GameControlData();
    if (!control) throw std::logic_error("a wheel needs a running game");
    const int round = control->curRound;
    std::vector<const Row*> inSeason;
    // Both ends count: a row with roundMin 3 and roundMax 5 is in season in rounds 3, 4 and 5.
    for (auto& row : table)
        if (row.roundMin <= round && round <= row.roundMax) inSeason.push_back(&row);
    // The shuffle must come before the cut. With 20 rows in season and 12 slots, 8 random rows
    // drop out; cut first, it would be the last 8 of the table each time.
    engine::Random::Shuffle(inSeason);
    if (inSeason.size() > count) inSeason.resize(count);
    return inSeason;
}

}  // namespace

std::vector<const LuckyWheelData*> GetLuckyWheelList() {
    auto table = ConfigMgr::Instance()->mLuckyWheelConfig;
    if (!table) throw std::logic_error("the lucky wheel's table is not loaded");
    auto slots = DrawInSeason(table->LuckyWheelDatas, LuckyWheelSlots);
    // Sorted only after the draw, so the order of ids has no say in which rows are chosen.
    std::sort(slots.begin(), slots.end(), [](auto* a, auto* b) { return a->id < b->id; });
    return slots;
}

std::vector<const PrisonData*> GetPrisonList() {
    auto table = ConfigMgr::Instance()->mPrisonDataList;
    if (!table) throw std::logic_error("the prison's table is not loaded");
    return DrawInSeason(table->PrisonDatas, PrisonSlots);
}

const LuckyWheelData* SelectLuckyWheelDataRandomly(const std::vector<const LuckyWheelData*>& list) {
    return AnyOf(list);
}
const PrisonData* SelectPrisonDataRandomly(const std::vector<const PrisonData*>& list) {
    return AnyOf(list);
}

}  // namespace Zantor::GameUtil
