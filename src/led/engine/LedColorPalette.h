// The colours of the board's lights.
#pragma once
#include "game/GameTypes.h"

namespace Zantor {

class LedColorPalette {
public:
    static constexpr RGBColor Off = {0, 0, 0};

    struct Path {
        static constexpr RGBColor White = {255, 255, 255};
        static constexpr RGBColor WarmWhite = {255, 242, 176};
        static constexpr RGBColor SilverWhiteValue = {220, 220, 255};
        static constexpr RGBColor Gold = {255, 210, 74};
        static constexpr RGBColor DeepGoldValue = {200, 138, 0};
        static constexpr RGBColor BuildGold = {255, 239, 160};
        static constexpr RGBColor Red = {255, 30, 30};
        static constexpr RGBColor DarkRed = {170, 16, 32};
        static constexpr RGBColor MineDarkRedValue = {138, 0, 0};
        static constexpr RGBColor OrangeRed = {255, 85, 34};
        static constexpr RGBColor GrayBlue = {111, 129, 150};
        static constexpr RGBColor Gray = {128, 128, 128};
        static constexpr RGBColor GrayWhite = {184, 184, 184};
        static constexpr RGBColor DarkGrayValue = {32, 32, 32};
        static constexpr RGBColor IceBlueValue = {102, 204, 255};
        static constexpr RGBColor IceWhiteValue = {239, 255, 255};
        static constexpr RGBColor DeepIceBlueValue = {26, 92, 136};
        static constexpr RGBColor CyanWhite = {204, 255, 255};
        static constexpr RGBColor CyanGreen = {51, 230, 184};
        static constexpr RGBColor Magenta = {216, 76, 255};
        static constexpr RGBColor Pink = {255, 105, 180};
        static constexpr RGBColor PurpleWhiteValue = {216, 183, 255};
        static constexpr RGBColor PurpleBlack = {36, 16, 48};
        static constexpr RGBColor Purple = {122, 53, 255};
        static constexpr RGBColor Cyan = {0, 216, 255};
        static constexpr RGBColor BluePurple = {102, 85, 255};
        static constexpr RGBColor CyanBlue = {51, 204, 255};
        static constexpr RGBColor ElectronicBlueValue = {0, 168, 255};
        static constexpr RGBColor ElectronicBluePurpleValue = {74, 77, 255};
        static constexpr RGBColor Blue = {51, 102, 255};

        // By the part that a colour plays.
        static constexpr RGBColor Move = White;
        static constexpr RGBColor MoveConfirm = WarmWhite;
        static constexpr RGBColor Wealth = Gold;
        static constexpr RGBColor WealthConfirm = WarmWhite;
        static constexpr RGBColor DeepGold = DeepGoldValue;
        static constexpr RGBColor BuildGoldWhite = BuildGold;
        static constexpr RGBColor DamageDarkRed = DarkRed;
        static constexpr RGBColor MineIdleDarkRed = {48, 0, 0};  // MineDarkRedValue at 0.35
        static constexpr RGBColor MineRestDarkRed = MineDarkRedValue;
        static constexpr RGBColor ExplosionOrangeRed = OrangeRed;
        static constexpr RGBColor WarningRed = Red;
        static constexpr RGBColor DisabledGrayBlue = {53, 106, 138};
        static constexpr RGBColor InvalidGray = Gray;
        static constexpr RGBColor RuinGrayWhite = GrayWhite;
        static constexpr RGBColor DarkGray = DarkGrayValue;
        static constexpr RGBColor IceBlue = IceBlueValue;
        static constexpr RGBColor IceWhite = IceWhiteValue;
        static constexpr RGBColor DeepIceBlue = DeepIceBlueValue;
        static constexpr RGBColor ShieldCyanWhite = CyanWhite;
        static constexpr RGBColor CleanCyanGreen = CyanGreen;
        static constexpr RGBColor SilverWhite = SilverWhiteValue;
        static constexpr RGBColor MagicMagenta = Magenta;
        static constexpr RGBColor PurpleWhite = PurpleWhiteValue;
        static constexpr RGBColor StealPurpleBlack = PurpleBlack;
        static constexpr RGBColor SpacePurple = Purple;
        static constexpr RGBColor WormholeCyan = Cyan;
        static constexpr RGBColor BarrierBluePurple = BluePurple;
        static constexpr RGBColor RippleCyanBlue = CyanBlue;
        static constexpr RGBColor ElectronicBlue = ElectronicBlueValue;
        static constexpr RGBColor ElectronicBluePurple = ElectronicBluePurpleValue;
        static constexpr RGBColor ItemBlue = Blue;
        static constexpr RGBColor CurrentPositionBreath = ElectronicBluePurple;
    };

    struct Player {
        static const RGBColor& ByRoleId(int roleId);  // a neutral one for a role that doesn't exist
    };

    static constexpr RGBColor FromHex(std::uint32_t hex) {  // 0xRRGGBB
        return {hex >> 16 & 0xFF, hex >> 8 & 0xFF, hex & 0xFF};
    }

    // In single precision, halves to the even neighbour; the factor counts from 0 to 1.
    static RGBColor Scale(RGBColor color, float intensity);
    static RGBColor Lerp(RGBColor from, RGBColor to, float t);
};

}  // namespace Zantor
