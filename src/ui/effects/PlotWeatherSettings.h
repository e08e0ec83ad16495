// What the weather over each square's picture is made of. Pictures are known by the names of their sprites,
// "bg_bali"; each is drawn in two looks, the standard one by day and the alternate one by night.
#pragma once
#include <string_view>

#include "engine/core/Vectors.h"

namespace Zantor {

struct PlotWeatherSettings {
    enum Weather : int {
        None = 0,
        Snow = 1,
        Rain = 2,
        Sun = 4,
        Wind = 8,
        Fog = 16,
        Cloud = 32,
        Storm = 64,
        Water = 128,
        Petals = 256,
        Leaves = 512,
        Dust = 1024,
    };
    // How the water of a sunny picture moves.
    enum class SunnyWaterKind { River, Harbour, Pool, Distant };

    int weather = None;  // flags
    engine::Vector2 sunUV{0.88f, 1.06f};
    float sunlight = 0.65f;

    // Only for sunny pictures.
    SunnyWaterKind sunnyWaterKind = SunnyWaterKind::River;
    bool sunnyInterior = false;    // the light falls through a window
    bool sunnyVisibleSun = false;  // the sun itself is in the picture
    bool sunnyDryHeat = false;     // the air shimmers
    bool sunnyRiverMist = false;
    int sunnyFoliageCount = 24;  // petals or leaves
    float sunnyFoliageDrift = 0.85f;
    engine::Color sunnyLightColor{1, 0.94f, 0.72f, 1};
    engine::Color sunnyLeafColor{0.72f, 0.8f, 0.32f, 1};

    bool Has(int flags) const { return (weather & flags) != 0; }

    // Of a picture in one of its looks. The sun shines only where it is featured.
    static PlotWeatherSettings Of(std::string_view artwork, bool alternate);

    static PlotWeatherSettings ConfigureSunny(std::string_view name);
    static PlotWeatherSettings Configure(std::string_view name);
    // Some pictures are sunny in their alternate look, too, with a weather of their own over it.
    static bool HasRegionalAlternate(std::string_view name);
    static PlotWeatherSettings ConfigureRegionalAlternate(std::string_view name);
    static bool IsFeaturedSunlight(std::string_view name, bool alternate);
};

}  // namespace Zantor
