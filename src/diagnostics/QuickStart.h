// Starts a game without the screens that set one up, for developers and tests: the first roles are seated in
// their order, people before bots, their pieces and the dice count as bound, and the first turn begins.
//
// With nobody but bots there are four of them, in any order.
#pragma once
#include <cstdint>
#include <vector>

namespace Zantor {

void QuickStart(int people, int bots, const std::vector<std::uint32_t>& diceIds);

}  // namespace Zantor
