// Short forms for the board's lights. SetLedColor, SendRequestLedCtrl and the twinkles are an older way
// there, which stays in use beside LedTransport: it asks fewer owners, remembers no colours, and dims words
// by itself. What else writes does so through LedAppEffectRunner.
#pragma once
#include "engine/scene/Routine.h"
#include "led/engine/LedTransport.h"

namespace Zantor {

class LedTool {
public:
    static std::uint32_t PackLedData(int led, RGBColor color);  // undimmed
    static void SetLedColor(int led, RGBColor color);
    static void SendRequestLedCtrl(LedTransport::Words words);

    static void SetPcdLight(RGBColor color);             // the card reader's
    static constexpr RGBColor ChargeHere{13, 157, 219};  // its colour while something is to be put on it
    static void SetPlotColor(int square, RGBColor color);
    static void SetPropertyPlotColor(int square, RGBColor color);
    static void TestAllPropertyLeds();
    static void TestAllPropertyLeds(int ownerBrightnessDivisor, int levelBrightnessDivisor);

    // They go on until they are stopped, and leave the light as it is then.
    static engine::Routine TwinkleAnim_TwoColor(int led, RGBColor color1, RGBColor color2, float interval);
    static engine::Routine TwinkleAnim_FourColor(int led, float interval);
    static engine::Routine BoardTwinkleAnim(float interval);
    static engine::Routine BoardTwinkleAnim(float interval, RGBColor color1, RGBColor color2);

private:
    static LedColors CreatePropertyPlotColors(int square, RGBColor color);
    static LedColors CreateAllPropertyLedTestColors();
};

}  // namespace Zantor
