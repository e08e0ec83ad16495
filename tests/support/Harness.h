// Drives the real thing in tests: a stepped clock, a seed, frames until something holds, and the log under
// watch.
//
// A test fails when an error or an exception was logged that it did not announce with ExpectLog or AllowLog.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"

namespace engine {

class EngineTest : public testing::Test {
public:
    static constexpr double FrameTime = 1.0 / 60;

    EngineTest();
    ~EngineTest() override;

    // One frame that lasts so many seconds.
    void Step(double seconds = FrameTime);

    // Steps until the condition holds; false when so many seconds passed before.
    bool StepUntil(double limit, const std::function<bool()>& condition, double frame = FrameTime);
    void StepFor(double seconds, double frame = FrameTime);

    // The test goes on only if a line that contains this text appears before its end, or has appeared.
    void ExpectLog(std::string part) { expected_.push_back(std::move(part)); }
    // It may appear or not.
    void AllowLog(std::string part) { allowed_.push_back(std::move(part)); }
    // Fails now if an error was logged that nobody announced, and forgets all lines: whoever plays for hours
    // can't keep them.
    void CheckAndForgetLog();
    bool HasLogged(std::string_view part) const;
    const std::vector<LogLine>& Logged() const { return lines_; }

    std::shared_ptr<SteppedTime> time;

private:
    std::vector<LogLine> lines_;
    std::vector<std::string> expected_, allowed_;
    int listener_;
};

}  // namespace engine
