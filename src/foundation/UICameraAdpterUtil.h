// How the shape of the device's screen compares with the one that the panels are drawn for.
#pragma once

namespace Zantor {

class UICameraAdpterUtil {
public:
    static float GetDeviceAspect();  // height / width
    static float GetStandardAspect();
    static bool IsLargerThenStandard() { return GetDeviceAspect() > GetStandardAspect(); }
    static float GetPadScale();
    static float GetFullScale();
    static float GetRealWidthPx();
};

}  // namespace Zantor
