// Draws one of several squares on the board: they are lit, a green light jumps between them, faster and
// faster, and stays on the target.
//
// One show at a time has the squares, from its start until Stop or its own end of life; what others write to
// them meanwhile is remembered and comes back then.
#pragma once
#include <map>
#include <vector>

#include "engine/core/Random.h"
#include "engine/scene/Routine.h"
#include "led/engine/LedTransport.h"

namespace Zantor {

class AdventureBoardLights {
public:
    static constexpr RGBColor Green = {0, 255, 0};
    static constexpr int SwitchCount = 12, BlinkCount = 3;

    struct Step {
        int Square = -1;  // the selected one; -1 for none
        bool Visible = true;
        float Delay = 0;
        bool ShowCandidates = true;
    };
    using Squares = std::vector<int>;

    AdventureBoardLights() = default;
    AdventureBoardLights(const AdventureBoardLights&) = delete;
    ~AdventureBoardLights() { Stop(); }

    // Ends when the light has found the target, which stays lit until Stop. Revealed targets blink with it.
    // Throws std::out_of_range for a target that is no square.
    engine::Routine Play(Squares candidateSquares, int targetSquare, Squares revealedTargets = {});
    void Stop();
    static bool Active() { return owner != nullptr; }

    // Squares only, each once, the target among them.
    static Squares PrepareCandidates(const Squares& candidates, int target);
    static std::vector<Step> CreateSequence(const Squares& candidates, int target,
                                            engine::RandomGenerator& random);
    // All 36 squares.
    static LedColors BuildFrame(const Squares& candidates, const Step& step, const Squares& revealedTargets);
    // What is not on the board yet.
    static LedColors BuildChanges(const LedColors& desired, const std::map<int, RGBColor>& previous);
    static int EstimateRequestBytes(int ledCount);

private:
    bool TakeSquares();
    void SendFrame(const LedColors& frame);
    void LogStatistics(const std::string& nativeBefore) const;

    static inline AdventureBoardLights* owner = nullptr;

    std::map<int, RGBColor> lastFrame;  // what the board shows of this show; empty when that isn't known
    int submittedFrames = 0, submittedRequests = 0, submittedBytes = 0, failedFrames = 0;
    double fastestStepMs = 0;
    engine::RandomGenerator random{static_cast<std::uint64_t>(engine::Random::Range(0, 1 << 30))};
};

}  // namespace Zantor
