// Fixed numbers and colours of the game. Lists by player are indexed by role id - 1.
#pragma once
#include <array>
#include <stdexcept>
#include <string_view>

#include "engine/core/Vectors.h"
#include "game/GameTypes.h"

namespace Zantor::GameConst {

inline constexpr int LuckyWheelPrice = 120;
inline constexpr int MaxConytryCount = 8;

// "#42D12C", with any number of # or none.
constexpr engine::Color HexToColor(std::string_view hex) {
    while (hex.starts_with('#')) hex.remove_prefix(1);
    if (hex.size() < 6) throw std::invalid_argument("a colour has six digits");
    auto digit = [](char c) {
        if (c >= '0' && c <= '9') return c - '0';
        if (c >= 'a' && c <= 'f') return c - 'a' + 10;
        if (c >= 'A' && c <= 'F') return c - 'A' + 10;
        throw std::invalid_argument("a colour has hexadecimal digits");
    };
    auto channel = [&](int at) { return static_cast<float>(digit(hex[at]) * 16 + digit(hex[at + 1])) / 255; };
    return {channel(0), channel(2), channel(4), 1};
}

// The colour in which panels write a square's name: its owner's.
engine::Color GetPlotColor(int pos);

// After so many seconds some panels close themselves.
int CommonWaitTime();

using PlayerColors = std::array<engine::Color, 4>;
inline constexpr PlayerColors PlayerTexColors = {HexToColor("#42D12C"), HexToColor("#FDD003"),
                                                 HexToColor("#FC75A6"), HexToColor("#008DFB")};
inline constexpr PlayerColors PlayerTexColors2 = {HexToColor("#A9FF94"), HexToColor("#FFD65F"),
                                                  HexToColor("#FFA3D0"), HexToColor("#7FCBFF")};
inline constexpr PlayerColors PlayerBgColors = {HexToColor("#618000"), HexToColor("#D79700"),
                                                HexToColor("#CD45C4"), HexToColor("#4575CD")};
inline constexpr PlayerColors PlayerBg2Colors = {HexToColor("#577200"), HexToColor("#B47E00"),
                                                 HexToColor("#B42EAC"), HexToColor("#3061BA")};
inline constexpr engine::Color WhiteColor = {1, 1, 1, 1};

// Of the board's lights.
inline constexpr std::array<RGBColor, 4> PlayerLEDRGBColors = {
    {{51, 218, 0}, {255, 187, 0}, {255, 112, 169}, {13, 157, 219}}};
inline constexpr RGBColor Color_White = {255, 255, 255};
inline constexpr RGBColor Color_RecoveredPlot = {180, 180, 180};
inline constexpr RGBColor Color_Gold = {255, 215, 0};
inline constexpr RGBColor Color_Red = {255, 0, 0};
inline constexpr RGBColor Color_Black = {0, 0, 0};

}  // namespace Zantor::GameConst
