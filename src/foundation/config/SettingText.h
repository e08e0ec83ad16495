// How lists and numbers are written inside the text columns and settings of the tables.
#pragma once
#include <optional>
#include <string_view>
#include <vector>

namespace Zantor {

std::string_view Trimmed(std::string_view text);

// A decimal number with an optional sign and blanks around it.
std::optional<int> ParseInt(std::string_view text);

// The items between any of the separators, which may be full-width characters. Empty items are dropped unless
// they are kept.
enum class EmptyItems { Drop, Keep };
std::vector<std::string_view> Split(std::string_view text, std::string_view separators,
                                    EmptyItems empty = EmptyItems::Drop);

}  // namespace Zantor
