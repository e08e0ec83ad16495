// The slots that the lucky wheel and the prison offer in the current round.
#pragma once
#include <vector>

namespace Zantor {

struct LuckyWheelData;
struct PrisonData;

namespace GameUtil {

// Both throw without a game or their table.
std::vector<const LuckyWheelData*> GetLuckyWheelList();  // up to 12, by id
std::vector<const PrisonData*> GetPrisonList();          // up to 6, as drawn

// Any of them; none from an empty list.
const LuckyWheelData* SelectLuckyWheelDataRandomly(const std::vector<const LuckyWheelData*>& list);
const PrisonData* SelectPrisonDataRandomly(const std::vector<const PrisonData*>& list);

}  // namespace GameUtil
}  // namespace Zantor
