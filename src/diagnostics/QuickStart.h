// Starts a game without the screens that set one up, for developers and tests: the first roles are seated in
// their order, their pieces and the dice count as bound, and the first turn begins.
#pragma once
#include <cstdint>
#include <vector>

namespace Zantor {

void QuickStart(int people, const std::vector<std::uint32_t>& diceIds);

}  // namespace Zantor
