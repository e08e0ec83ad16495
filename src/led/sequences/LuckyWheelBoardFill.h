// The ring of squares shows the wheels that spin on the screen: the lucky wheel goes round the whole board,
// the prison's two wheels have half of it each.
//
// One wheel at a time has the squares, from Start until FinishSpin, Stop or its own end of life. Times are
// seconds of the unscaled clock. A frame goes out at most ten times a second, and only when it differs.
#pragma once
#include "led/engine/LedTransport.h"

namespace Zantor {

class LuckyWheelBoardFill {
public:
    static constexpr double FrameInterval = 0.1;

    LuckyWheelBoardFill() = default;
    LuckyWheelBoardFill(const LuckyWheelBoardFill&) = delete;
    ~LuckyWheelBoardFill() { Stop(); }
    static bool Active() { return owner != nullptr; }

    void Start();  // draws nothing yet
    void SetAngle(float clockwiseDegrees, double now, bool force);
    void SetPrisonHighlights(int left, int right, double now, bool force);  // one slot of six on each wheel
    void FinishSpin();  // the board is the game's again, and once more at Stop: the result changes it
    void Stop();

    static RGBColor GetPrisonSlotColor(int slot);
    static int GetOffset(float clockwiseDegrees);  // in squares
    static LedColors BuildFrame(float clockwiseDegrees);

private:
    bool ShouldSendFrame(int frameKey, double now, bool force);
    static void SendFrame(const LedColors& frame);
    static void Release();
    static void RestoreBoard();

    static inline LuckyWheelBoardFill* owner = nullptr;
    static inline LuckyWheelBoardFill* awaitingClose = nullptr;

    double nextFrameTime = 0;
    int lastFrameKey = -1;
};

}  // namespace Zantor
