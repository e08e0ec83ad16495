// For tests of what goes out to the board's lights: every request is heard, and taken or lost.
#pragma once
#include "board_link/MessageProcessor.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedBoardOwners.h"
#include "led/engine/LedStateStore.h"
#include "led/sequences/LedSequenceRunner.h"
#include "support/ModelTest.h"

namespace Zantor {

class HearingProcessor : public MessageProcessor {
public:
    std::vector<Protocol::Request> heard;
    bool takes = true;

protected:
    bool Transmit(const std::string& bytes) override {
        if (!takes) return false;
        EXPECT_TRUE(heard.emplace_back().ParseFromString(bytes));
        return true;
    }
};
ZANTOR_CLASS(HearingProcessor, "HearingProcessor");

class LedTest : public ModelTest {
protected:
    using Path = LedColorPalette::Path;
    static constexpr RGBColor Off = LedColorPalette::Off;

    // What was sent since the last question.
    std::vector<Protocol::Request> Sent() { return std::exchange(board.heard, {}); }

    // The words of all writes since then, in their order.
    std::vector<std::uint32_t> Words() {
        std::vector<std::uint32_t> words;
        for (const auto& request : Sent()) {
            for (const std::uint32_t word : request.led_ctrl().leds()) words.push_back(word);
        }
        return words;
    }

    LedAppEffectRunner& lights = LedAppEffectRunner::Instance();
    LedBoardEffectAdapter& effects = LedBoardEffectAdapter::Instance();
    HearingProcessor& board = static_cast<HearingProcessor&>(*MessageProcessor::Instance<HearingProcessor>());
};

}  // namespace Zantor
