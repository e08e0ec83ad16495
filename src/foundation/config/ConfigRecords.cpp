#include "foundation/config/ConfigRecords.h"

#include "engine/core/Log.h"
#include "foundation/config/SettingText.h"
#include "foundation/Localization.h"

namespace Zantor {
namespace {

std::vector<int> PositiveNumbers(std::string_view list) {
    std::vector<int> numbers;
    for (auto item : Split(list, ",，;；|/ "))
        if (int number = ParseInt(item).value_or(0); number > 0) numbers.push_back(number);
    return numbers;
}

int Clamped(const std::vector<int>& list, int index) {
    if (list.empty()) return 0;
    return list[static_cast<std::size_t>(std::clamp(index, 0, static_cast<int>(list.size()) - 1))];
}

}  // namespace

const std::string& LocalizedRow::GetLocalized(const std::string& chinese, const std::string& english) {
    return Localization::Language() == TextLanguage::EN && !Trimmed(english).empty() ? english : chinese;
}

std::vector<int> RoleItem::GetDefaultCardIds(int seatIndex) const {
    const std::string* const columns[] = {&defaultCards1, &defaultCards2, &defaultCards3, &defaultCards4};
    std::vector<int> ids;
    if (seatIndex < 0 || seatIndex >= 4) return ids;
    for (auto item : Split(*columns[seatIndex], ",，;；| \t\r\n")) {
        if (int card = ParseInt(item).value_or(0); card > 0)
            ids.push_back(card);
        else
            engine::LogWarning("Role {0} defaultCards{1} has invalid card id: {2}", id, seatIndex + 1, item);
    }
    return ids;
}

std::vector<int> RoleItem::Getpassives() const {
    return PositiveNumbers(passive);
}

int RoleItem::GetPassive(int passiveMissCount) const {
    return Clamped(Getpassives(), passiveMissCount);
}

std::vector<int> RoleItem::GetChargeLimits(int startPlayerCount) const {
    const std::string& column = startPlayerCount == 2 ? charge2 : startPlayerCount == 3 ? charge3 : charge;
    return PositiveNumbers(Trimmed(column).empty() ? charge : column);
}

int RoleItem::GetChargeLimit(int skillUseCount, int startPlayerCount) const {
    return Clamped(GetChargeLimits(startPlayerCount), skillUseCount);
}

}  // namespace Zantor
