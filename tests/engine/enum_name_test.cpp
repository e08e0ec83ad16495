#include "engine/core/EnumName.h"

namespace {
enum class Hidden { One = 1, Two2 };
}
namespace engine {
namespace {

enum class Card : std::uint8_t { None, Banana = 60 };

TEST(EnumNameTest, FindsNamesAndValues) {
    EXPECT_EQ(EnumName(Card::Banana), "Banana");
    EXPECT_EQ(EnumName(Card(7)), "");
    EXPECT_EQ(EnumName(Card(200)), "");
    EXPECT_EQ(EnumName(Hidden::Two2), "Two2");
    EXPECT_EQ(EnumName(Hidden(0)), "");
    EXPECT_EQ(EnumFromName<Card>("Banana"), Card::Banana);
    EXPECT_EQ(EnumFromName<Card>("banana"), std::nullopt);
    EXPECT_EQ(EnumFromName<Card>(""), std::nullopt);
}

}  // namespace
}  // namespace engine
