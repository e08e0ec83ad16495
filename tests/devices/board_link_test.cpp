// Finding the board, losing it and finding it again.
#include "DevicesTest.h"

namespace Zantor {
namespace {

using BoardLinkTest = DevicesTest;

TEST_F(BoardLinkTest, Connects) {
    const double start = engine::Clock::RealTime();
    ASSERT_TRUE(ConnectBoard());
    EXPECT_NEAR(engine::Clock::RealTime() - start, 5, 1.5);
}

}  // namespace
}  // namespace Zantor
