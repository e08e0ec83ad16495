#include "support/Harness.h"

#include <mutex>

#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "engine/core/Reset.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

namespace engine {
namespace {
// Lines come from any thread.
std::mutex linesMutex;
}  // namespace

EngineTest::EngineTest() : time(std::make_shared<SteppedTime>()) {
    Clock::Use(time);
    Random::Seed(1);
    Device::Settings().filesFolder = Files::MemoryFolder;
    Log::SetConsole(false);
    listener_ = Log::AddListener([this](const LogLine& line) {
        std::lock_guard lock(linesMutex);
        lines_.push_back(line);
    });
}

EngineTest::~EngineTest() {
    Scene::App().DestroyEverything();
    Scene::FreeDestroyed();
    Reset::Run();
    Log::RemoveListener(listener_);

    for (auto& part : expected_) EXPECT_TRUE(HasLogged(part)) << "no log line contains: " << part;
    CheckAndForgetLog();
}

void EngineTest::CheckAndForgetLog() {
    std::lock_guard lock(linesMutex);
    for (auto& line : lines_) {
        if (line.type != LogType::Error && line.type != LogType::Exception) continue;
        bool announced = false;
        for (auto* parts : {&expected_, &allowed_})
            for (auto& part : *parts) announced |= line.text.find(part) != std::string::npos;
        EXPECT_TRUE(announced) << "logged: " << line.text << " (" << line.stack << ")";
    }
    lines_.clear();
}

void EngineTest::Step(double seconds) {
    time->Advance(seconds);
    Frame::Run();
}

bool EngineTest::StepUntil(double limit, const std::function<bool()>& condition, double frame) {
    for (double passed = 0; passed <= limit; passed += frame) {
        if (condition()) return true;
        Step(frame);
    }
    return condition();
}

void EngineTest::StepFor(double seconds, double frame) {
    StepUntil(seconds, [] { return false; }, frame);
}

bool EngineTest::HasLogged(std::string_view part) const {
    std::lock_guard lock(linesMutex);
    for (auto& line : lines_)
        if (line.text.find(part) != std::string::npos) return true;
    return false;
}

}  // namespace engine
