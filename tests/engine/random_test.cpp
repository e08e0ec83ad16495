#include "engine/core/Random.h"

#include "engine/core/Json.h"
#include "engine/core/Rounding.h"

namespace engine {
namespace {

TEST(RandomTest, RangesAreFilledEvenly) {
    RandomGenerator random(5);
    std::array<int, 4> counts{};
    double inside = 0;
    for (int i = 0; i < 40000; ++i) {
        ++counts.at(static_cast<std::size_t>(random.Range(-1, 3)) + 1);
        const float value = random.Range(2.0f, 3.0f);
        ASSERT_TRUE(value >= 2 && value <= 3);
        const Vector2 point = random.InsideUnitCircle();
        ASSERT_LE(point.x * point.x + point.y * point.y, 1);
        inside += point.x * point.x + point.y * point.y < 0.25f;
    }
    for (int count : counts) EXPECT_NEAR(count, 10000, 400);
    EXPECT_NEAR(inside, 10000, 400);
    EXPECT_EQ(random.Range(4, 4), 4);
    EXPECT_GE(random.Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()),
              std::numeric_limits<int>::min());
}

TEST(RandomTest, TheStateBringsTheSameNumbersBack) {
    Random::Seed(3);
    const int first = Random::Range(0, 1000000);
    const std::string state = Random::State();
    const int second = Random::Range(0, 1000000);
    NewGuid();
    Random::SetState(state);
    EXPECT_EQ(Random::Range(0, 1000000), second);
    Random::Seed(3);
    EXPECT_EQ(Random::Range(0, 1000000), first);
    EXPECT_THROW(Random::SetState(R"({"s0":0,"s1":0,"s2":0,"s3":0})"), JsonError);
    EXPECT_THROW(Random::SetState("{}"), JsonError);
}

TEST(RandomTest, GuidsDiffer) {
    const std::string guid = NewGuid();
    EXPECT_THAT(guid, testing::MatchesRegex("[0-9a-f]+"));
    EXPECT_EQ(guid.size(), 32u);
    EXPECT_NE(guid, NewGuid());
}

TEST(RoundingTest, HalvesGoToTheEvenNeighbour) {
    struct Case {
        double value;
        int expected;
    } const cases[] = {{0.5, 0},   {1.5, 2},  {2.5, 2},           {-0.5, 0},
                       {-1.5, -2}, {2.51, 3}, {1e20, 2147483647}, {NAN, 0}};
    for (auto& test : cases) EXPECT_EQ(RoundToInt(test.value), test.expected) << test.value;
    // One step above a half in double precision, a half in single.
    EXPECT_EQ(RoundToInt(0.5000000001), 1);
    EXPECT_EQ(RoundToInt(0.5000000001f), 0);
}

}  // namespace
}  // namespace engine
