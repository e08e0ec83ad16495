// Draws the weather over a square's picture as it is at one moment. Nothing is kept from frame to frame: all
// that moves is computed from the time and from seeded numbers.
//
// Places are parts of the area, At(0.5f, 1), or parts of the picture, ArtworkPoint({0.5f, 1}), which is cut
// to cover the area. Sizes are those of an area 1080 high; `unit` scales them.
#pragma once
#include <functional>
#include <string>

#include "ui/effects/EffectMesh.h"
#include "ui/effects/PlotWeatherSettings.h"

namespace Zantor {

class UIPlotWaterMask;

// A stretch of water, seen from its shore: its lower edge is near, its upper one far.
struct SunnyWater {
    float low = 0, high = 0, leftNear = 0, rightNear = 0, leftFar = 0, rightFar = 0;

    // Both from 0 to 1; so far from either bank.
    engine::Vector2 Point(float across, float depth, float margin = 0) const;
};

class PlotWeatherPainter {
public:
    struct Artwork {
        std::string name;
        bool alternate = false;
        PlotWeatherSettings settings;
        const UIPlotWaterMask* water = nullptr;  // none: no water moves

        engine::Vector2 size{16, 9};
        engine::Rect uv{0, 0, 1, 1};  // its part of the texture
        engine::Color color;

        bool Has(int weather) const { return settings.Has(weather); }
        // Whether it is lit and moves like a picture of the day.
        bool UsesRegionalLayers() const {
            return !alternate || PlotWeatherSettings::HasRegionalAlternate(name);
        }
    };

    // `time` in seconds since the picture is shown; in the first half second the weather fades in.
    PlotWeatherPainter(engine::Mesh& mesh, const engine::Rect& area, const Artwork& artwork, float time);

    void DrawWeather();
    void DrawSunnyLight();  // belongs to a layer of its own, which is blended in another way

    engine::Vector2 ArtworkPoint(engine::Vector2 uv) const;

    static float EdgeFade(float part);  // there, but not quite at 0 and 1
    static float MoscowGust(float time);
    static float MoscowGustDistance(float time);  // how far all gusts until now have blown
    static float MoscowEdge(float part);

private:
    using Vector2 = engine::Vector2;
    using Color = engine::Color;
    using Settings = PlotWeatherSettings;

    Vector2 At(float x, float y) const { return {area.x + area.width * x, area.y + area.height * y}; }

    // Soft to their rims.
    void Disc(Vector2 center, Vector2 radius, const Color& color, int corners = 24);
    void Disc(Vector2 center, float radius, const Color& color, int corners = 24) {
        Disc(center, Vector2(radius), color, corners);
    }
    void SunnyDisc(Vector2 center, Vector2 radius, const Color& color) { Disc(center, radius, color, 12); }
    void OrientedDisc(Vector2 center, Vector2 axis, float along, float across, const Color& color);
    void Line(Vector2 from, Vector2 to, float width, const Color& color) {
        draw.SoftLine(from, to, width, color, 0.2f);
    }
    void Cross(Vector2 center, Vector2 reach, float width, const Color& color);
    void Beam(Vector2 source, Vector2 end, float width, const Color& color);
    void BubbleRing(Vector2 center, float radius, float width, const Color& color);
    // A band along the places from 0 to 1, brightest in its middle. It thins out to its ends, the later the
    // lower the power.
    void Ribbon(int sections, float reach, float power, const Color& color,
                const std::function<Vector2(float)>& place);
    // Mostly dark, now and then bright: from `least` to 1.
    static float Twinkle(float least, float phase);

    // Lights and water at fixed places of the alternate pictures.
    void DrawArtworkLights();
    void Lamp(Vector2 uv, float radius);
    void SunHalo(Vector2 uv);
    void DrawDistrict();
    void DrawTraffic();
    void DrawHarbourLights();
    void DrawFloatingLights();
    void DrawSearchlights();
    void DrawPoolLights();
    void DrawFactoryLight();
    void DrawWaterSurface();
    static Vector2 FountainPoint(float part);

    // The weather of the alternate pictures.
    void DrawAtmosphere();
    void DrawClouds();
    void DrawFog();
    void DrawWindStreaks();
    void DrawDrifting();
    void DrawLightning();
    void DrawRain();
    void DrawSnow();
    void DrawSun();

    // The weather of the sunny pictures.
    void DrawSunny();
    void DrawSunnyGusts();
    void DrawSunnyMotes();
    void DrawSunnySnow();
    void DrawSunnyRiverMist();
    void DrawSunnyFoliage();
    void DrawSunnyFountain();
    void SunnyPetal(Vector2 center, float size, float flip, float rotation, const Color& color, bool petal);
    void DrawSunnyBubbles();

    void DrawMoscowSnow();
    void DrawMoscowAir(float gust, float gustDistance);
    void DrawMoscowGroundGlints();
    void DrawMoscowFarSnow(float gustDistance);
    void DrawMoscowCrystals(float gust, float gustDistance);
    void DrawMoscowSpindrift(float gust, float gustDistance);
    void DrawMoscowBokeh(float gust, float gustDistance);

    void DrawSunnyWater();
    void DrawSunnyHeatWarp();
    void DrawSunnyRipples();
    void DrawSunnyGlints();
    // Draws a stretch of the picture again, for the shader to move.
    void AddWarp(int columns, float mode, const std::function<Vector2(float, float)>& place);
    // From here on in the mesh, shapes lie on the water: they are seen only where it is.
    void MarkSunnyWaterVertices(int start);
    Vector2 TextureUv(Vector2 place) const;

    engine::Mesh& mesh;
    EffectMesh draw;
    const engine::Rect area;
    const Artwork& artwork;
    const PlotWeatherSettings& settings;
    const SunnyWater sunnyWater;
    const float time, unit;
    float fade;
};

}  // namespace Zantor
