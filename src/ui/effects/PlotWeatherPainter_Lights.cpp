// Lamps, city lights and glittering water, each at its place in an alternate picture: whoever draws such a
// picture anew moves them with it.
#include <map>

#include "ui/effects/EffectMath.h"
#include "ui/effects/PlotWeatherPainter.h"

namespace Zantor {

using engine::Color;
using engine::Vector2;
using engine::Vector3;
using glm::mix;
using Painter = PlotWeatherPainter;

void Painter::DrawArtworkLights() {
    // x, y and radius of each lamp.
    static const std::map<std::string_view, std::vector<Vector3>> lamps = {
        {"bg_dongjing",
         {{0.03f, 0.42f, 42}, {0.3f, 0.27f, 29}, {0.62f, 0.37f, 30}, {0.68f, 0.49f, 32}, {0.92f, 0.5f, 48}}},
        {"bg_mengmai", {{0.92f, 0.9f, 52}}},
        {"bg_chezhan", {{0.25f, 0.43f, 38}, {0.45f, 0.45f, 40}, {0.67f, 0.35f, 32}}},
        {"bg_jiudian", {{0.27f, 0.48f, 48}, {0.82f, 0.7f, 30}}},
        {"bg_lundun", {{0.73f, 0.73f, 48}, {0.87f, 0.92f, 58}, {0.105f, 0.66f, 24}}},
        {"bg_chengdu", {{0.23f, 0.21f, 42}, {0.36f, 0.24f, 40}, {0.48f, 0.3f, 35}}},
        {"bg_bali", {{0.8f, 0.87f, 48}}},
        {"bg_aomen", {{0.68f, 0.88f, 46}}},
    };
    static const std::map<std::string_view, Vector2> halos = {
        {"bg_bali", {0.57f, 0.41f}},      {"bg_aomen", {0.55f, 0.38f}},  {"bg_caipiao", {0.57f, 0.34f}},
        {"bg_luoshanji", {0.27f, 0.52f}}, {"bg_taibei", {0.43f, 0.35f}}, {"bg_yadian", {0.71f, 0.34f}},
        {"bg_qidian", {0.765f, 0.48f}},   {"bg_luoma", {0.66f, 0.39f}},
    };
    if (const auto found = lamps.find(artwork.name); found != lamps.end())
        for (const Vector3& lamp : found->second) Lamp({lamp.x, lamp.y}, lamp.z * unit);
    if (const auto halo = halos.find(artwork.name); halo != halos.end() && artwork.Has(Settings::Sun))
        SunHalo(halo->second);
}

void Painter::Lamp(Vector2 uv, float radius) {
    const Vector2 place = ArtworkPoint(uv);
    const float bright = (0.86f + 0.14f * std::sin(19 * uv.x + 1.15f * time)) * fade;
    Disc(place, radius * 2.2f, {1, 0.66f, 0.25f, 0.19f * bright});
    Disc(place, radius, {1, 0.84f, 0.44f, 0.38f * bright});
    Disc(place, radius * 0.22f, {1, 0.98f, 0.81f, 0.65f * bright});
}

void Painter::SunHalo(Vector2 uv) {
    const Vector2 sun = ArtworkPoint(uv);
    const float bright = (0.9f + 0.1f * std::sin(0.7f * time)) * fade;
    Disc(sun, 220 * unit, {1, 0.72f, 0.27f, 0.14f * bright});
    Disc(sun, 75 * unit, {1, 0.94f, 0.63f, 0.45f * bright});
    Disc(sun, Vector2(270, 36) * unit, {1, 0.9f, 0.6f, 0.14f * bright});
    for (int k = 0; k < 4; ++k) {
        const auto number = static_cast<float>(k);
        const float angle = 3.45f + 0.3f * number + 0.035f * std::sin(0.2f * time + number);
        Beam(sun, sun + Vector2(std::cos(angle), std::sin(angle)) * (700 * unit), 65 * unit,
             {1, 0.88f, 0.51f, 0.12f * bright});
    }
}

void Painter::DrawDistrict() {
    if (artwork.name == "bg_mangu") DrawTraffic();
    if (artwork.name == "bg_xianggang") DrawHarbourLights();
    if (artwork.name == "bg_chezhan") DrawFloatingLights();
    if (artwork.name == "bg_jiudian") DrawSearchlights();
    if (artwork.name == "bg_guangchang") DrawPoolLights();
    if (artwork.name == "bg_gongchang") DrawFactoryLight();
}

void Painter::DrawTraffic() {
    for (int i = 0; i < 72; ++i) {
        const auto number = static_cast<float>(i);
        const float up = SeededNumber(i + 4100), length = (34 - 20 * up) * unit;
        const float alpha = Twinkle(0.2f, 1.9f * time + 2.1f * number) * fade * 0.85f;
        const Vector2 place =
            ArtworkPoint({0.45f + 0.38f * SeededNumber(i + 4200) + 0.004f * std::sin(0.8f * time + number),
                          0.07f + 0.23f * up});
        Disc(place, {1.7f * length, 9 * unit}, {1, 0.86f, 0.4f, 0.25f * alpha});
        Disc(place, {length, 3.5f * unit}, {1, 0.95f, 0.67f, alpha});
    }
}

void Painter::DrawHarbourLights() {
    for (int i = 0; i < 85; ++i) {
        const auto number = static_cast<float>(i);
        const float up = SeededNumber(i + 3700), y = 0.1f + 0.32f * up;
        const float x = mix(0.015f, 0.06f + 0.47f * up, SeededNumber(i + 3800));
        if (y > 0.3f && x < 0.21f) continue;  // no water there
        const float warm = SeededNumber(i + 3900), length = (30 - 18 * up) * unit;
        const Color color{0.55f + 0.45f * warm, 0.9f - 0.12f * warm, 1 - 0.6f * warm,
                          Twinkle(0.18f, 1.6f * time + 2.3f * number) * fade * 0.82f};
        const Vector2 place = ArtworkPoint({x + 0.003f * std::sin(0.75f * time + number), y});
        Disc(place, {1.8f * length, 9 * unit}, color.WithAlpha(0.25f * color.a));
        Disc(place, {length, 3.5f * unit}, color);
    }
    float number = 0;
    for (const Vector2 window : {Vector2(0.69f, 0.735f), Vector2(0.64f, 0.57f), Vector2(0.684f, 0.553f)})
        Disc(ArtworkPoint(window), 65 * unit,
             {1, 0.79f, 0.38f, (0.22f + 0.08f * std::sin(1.1f * time + number++)) * fade});
}

void Painter::DrawFloatingLights() {
    for (int i = 0; i < 60; ++i) {
        const auto number = static_cast<float>(i);
        const float rise = Repeat(SeededNumber(i + 1800) + (0.035f + 0.025f * SeededNumber(i)) * time);
        const float x = Repeat(SeededNumber(i + 1900) + 0.025f * std::sin(0.8f * time + number));
        const float tone = SeededNumber(i + 2000), size = (4 + 5 * SeededNumber(i + 2100)) * unit;
        const Color color{0.55f + 0.45f * tone, 0.8f - 0.2f * tone, 1 - 0.12f * tone,
                          (0.5f + 0.3f * std::sin(2 * time + number)) * EdgeFade(rise) * fade};
        const Vector2 place = ArtworkPoint({x, rise});
        Disc(place, 2.8f * size, color.WithAlpha(0.25f * color.a));
        Disc(place, size, color);
        if (i % 4 != 0) continue;
        for (const Vector2 arm : {Vector2(0, 2 * size), Vector2(2 * size, 0)})
            Line(place - arm, place + arm, 2 * unit, color);
    }
}

void Painter::DrawSearchlights() {
    for (int k = 0; k < 2; ++k) {
        const auto number = static_cast<float>(k);
        const Vector2 source = ArtworkPoint({0.24f + 0.4f * number, 0.32f});
        const float swing = 0.22f * std::sin(0.42f * time + 2.2f * number);
        Beam(source, ArtworkPoint({0.3f + 0.35f * number + swing, 1.04f}), 120 * unit,
             k == 0 ? Color{1, 0.88f, 0.62f, 0.3f * fade} : Color{0.68f, 0.84f, 1, 0.28f * fade});
        Disc(source, 28 * unit, {1, 0.94f, 0.7f, 0.6f * fade});
    }
}

void Painter::DrawPoolLights() {
    for (int i = 0; i < 100; ++i) {
        const auto number = static_cast<float>(i);
        const float up = SeededNumber(i + 2700), length = (30 - 18 * up) * unit;
        const float x = mix(0.025f, 0.39f + 0.28f * up, SeededNumber(i + 2800));
        const float alpha = Twinkle(0.2f, 1.7f * time + 2.1f * number) * fade * 0.85f;
        const Vector2 place = ArtworkPoint({x + 0.003f * std::sin(0.8f * time + number), 0.06f + 0.29f * up});
        Disc(place, {1.9f * length, 8 * unit}, {0.48f, 0.91f, 1, 0.3f * alpha});
        Disc(place, {length, 3.5f * unit}, {0.84f, 1, 1, alpha});
        if (i % 5 != 0) continue;
        Disc(place, Vector2(2.5f, 13) * unit, {1, 1, 0.9f, alpha});
        Disc(place, 4 * unit, {1, 1, 1, alpha});
    }
    for (int i = 0; i < 18; ++i) {
        const float rise = Repeat(SeededNumber(2200 + i) + (0.055f + 0.035f * SeededNumber(i)) * time);
        const float x = Repeat(SeededNumber(2300 + i) + 0.025f * std::sin(time + static_cast<float>(i)));
        const float size = (16 + 25 * SeededNumber(2400 + i)) * unit;
        const Vector2 place = ArtworkPoint({x, 0.12f + 0.8f * rise});
        const Color color{0.65f, 0.94f, 1, EdgeFade(rise) * fade * 0.85f};
        Disc(place, size, color.WithAlpha(0.22f * color.a));
        BubbleRing(place, size, 3.2f * unit, color);
        Disc(place + Vector2(-0.35f, 0.4f) * size, 0.28f * size, {1, 1, 1, color.a});
    }
}

void Painter::DrawFactoryLight() {
    Beam(ArtworkPoint({0.7f, 0.97f}), ArtworkPoint({0.28f, 0.18f}), 160 * unit,
         {1, 0.85f, 0.5f, 0.25f * fade});
    for (int i = 0; i < 48; ++i) {
        const auto number = static_cast<float>(i);
        const float rise = Repeat(SeededNumber(i + 2500) + 0.018f * time);
        const float x = 0.15f + 0.55f * SeededNumber(i + 2600) + 0.015f * std::sin(0.6f * time + number);
        Disc(ArtworkPoint({x, 0.2f + 0.65f * rise}), (3 + 3 * SeededNumber(i)) * unit,
             {1, 0.81f, 0.39f, (0.4f + 0.25f * std::sin(time + number)) * EdgeFade(rise) * fade});
    }
}

// The water glitters; large waters sparkle, too.
void Painter::DrawWaterSurface() {
    static constexpr Color Warm{1, 0.83f, 0.52f, 1}, Cool{0.74f, 0.95f, 1, 1};  // city lights, the sky
    struct Surface {
        SunnyWater water;
        Color color;
        int glints = 90;
        float alpha = 0.8f;
        bool sparkles = true;
    };
    static const std::map<std::string_view, Surface> surfaces = {
        {"bg_shenzhen", {{0.05f, 0.22f, 0.02f, 0.32f, 0.02f, 0.58f}, Warm}},
        {"bg_xini", {{0.05f, 0.3f, 0.02f, 0.46f, 0.02f, 0.62f}, Cool}},
        {"bg_mengmai", {{0.03f, 0.27f, 0.02f, 0.19f, 0.12f, 0.63f}, Cool}},
        {"bg_dibai", {{0.05f, 0.26f, 0.29f, 0.49f, 0.3f, 0.73f}, Cool}},
        {"bg_jilongpo", {{0.06f, 0.2f, 0.04f, 0.49f, 0.2f, 0.61f}, Warm}},
        {"bg_qidian", {{0.32f, 0.36f, 0.64f, 0.84f, 0.64f, 0.84f}, Cool, 24}},
        {"bg_niuyue", {{0.04f, 0.25f, 0.02f, 0.64f, 0.02f, 0.67f}, Cool}},
        {"bg_xinjiapo", {{0.05f, 0.26f, 0.02f, 0.14f, 0.03f, 0.4f}, Cool}},
        {"bg_chezhan", {{0.05f, 0.27f, 0.02f, 0.48f, 0.03f, 0.58f}, Warm}},
        {"bg_bali", {{0.07f, 0.25f, 0.02f, 0.68f, 0.08f, 0.72f}, Warm}},
        {"bg_daban", {{0.05f, 0.27f, 0.02f, 0.76f, 0.02f, 0.81f}, Cool}},
        {"bg_lundun", {{0.04f, 0.27f, 0.02f, 0.29f, 0.02f, 0.67f}, Warm}},
        {"bg_caipiao", {{0.05f, 0.15f, 0.02f, 0.3f, 0.02f, 0.41f}, Warm, 38, 0.45f, false}},
        {"bg_bolin", {{0.04f, 0.23f, 0.02f, 0.63f, 0.03f, 0.7f}, Cool, 38, 0.45f, false}},
        {"bg_huashengdun", {{0.04f, 0.25f, 0.02f, 0.72f, 0.03f, 0.68f}, Cool, 38, 0.45f, false}},
        {"bg_dongjing", {{0.04f, 0.23f, 0.02f, 0.84f, 0.05f, 0.73f}, Cool, 38, 0.45f, false}},
    };
    const auto found = surfaces.find(artwork.name);
    if (found == surfaces.end()) return;
    const Surface& surface = found->second;
    for (int i = 0; i < surface.glints; ++i) {
        const auto number = static_cast<float>(i);
        const float depth = SeededNumber(i + 5100), length = (30 - 21 * depth) * unit;
        Vector2 uv = surface.water.Point(SeededNumber(i + 5200), depth, 0.008f);
        uv.x += 0.002f * std::sin(0.8f * time + number);
        const Vector2 place = ArtworkPoint(uv);
        const float alpha = surface.alpha * Twinkle(0.18f, 1.6f * time + 2.1f * number) * fade;
        Disc(place, {1.7f * length, 7 * unit}, surface.color.WithAlpha(0.23f * alpha));
        Disc(place, {length, 2.8f * unit}, surface.color.WithAlpha(alpha));
        if (surface.sparkles && i % 7 == 0) Disc(place, Vector2(2, 9) * unit, {1, 1, 0.9f, alpha});
    }
    if (artwork.name != "bg_xinjiapo") return;
    constexpr int Drops = 26;
    for (int i = 0; i < Drops; ++i) {
        const float part = Repeat(0.45f * time + static_cast<float>(i) / Drops);
        Disc(ArtworkPoint(FountainPoint(part)), (2.5f + 2 * part) * unit,
             {0.85f, 0.98f, 1, EdgeFade(part) * fade * 0.8f});
    }
}

// Out of the lion's mouth into the bay.
Vector2 Painter::FountainPoint(float part) {
    constexpr Vector2 Mouth{0.75f, 0.836f}, Bend{0.56f, 0.8f}, Bay{0.429f, 0.27f};
    return mix(mix(Mouth, Bend, part), mix(Bend, Bay, part), part);
}

}  // namespace Zantor
