#include "ui/effects/PlotWeatherSettings.h"

#include <algorithm>
#include <map>

namespace Zantor {
namespace {

using Settings = PlotWeatherSettings;
using enum PlotWeatherSettings::Weather;
using enum PlotWeatherSettings::SunnyWaterKind;
using Table = std::map<std::string_view, Settings>;

const Table& SunnyPictures() {
    static const Table pictures = {
        {"bg_caipiao", {.weather = Dust | Sun, .sunUV = {0.7f, 0.81f}, .sunlight = 0.5f}},
        {"bg_wutai", {.weather = Dust | Sun, .sunlight = 0.35f}},
        {"bg_zhangjia", {.weather = Dust | Sun}},
        {"bg_dongjing", {.weather = Dust | Sun}},
        {"bg_qidian2", {.weather = Dust | Sun}},
        {"bg_jiudian", {.weather = Dust | Sun}},
        {"bg_gongchang", {.weather = Dust | Sun, .sunlight = 0.5f}},
        {"bg_yadian", {.weather = Dust | Sun, .sunlight = 0.95f}},
        {"bg_jianyu",
         {.weather = Dust | Sun, .sunUV = {0.16f, 0.88f}, .sunlight = 0.48f, .sunnyInterior = true}},
        {"bg_shijian", {.weather = Dust | Sun, .sunUV = {0.67f, 0.77f}, .sunlight = 0.48f}},
        {"bg_beijing", {.weather = Dust | Leaves | Sun}},
        {"bg_shangdian", {.weather = Dust | Leaves | Sun}},
        {"bg_luoma", {.weather = Dust | Leaves | Sun}},
        {"bg_chengdu", {.weather = Dust | Leaves | Sun}},
        {"bg_luoshanji", {.weather = Dust | Leaves | Sun, .sunUV = {0.25f, 1.05f}}},
        {"bg_huashengdun", {.weather = Dust | Leaves | Sun, .sunnyFoliageCount = 14}},
        {"bg_shouer",
         {.weather = Dust | Leaves | Sun, .sunnyFoliageCount = 34, .sunnyLeafColor = {1, 0.64f, 0.16f, 1}}},
        {"bg_manila",
         {.weather = Dust | Leaves | Sun,
          .sunUV = {0.35f, 1.05f},
          .sunlight = 0.86f,
          .sunnyFoliageCount = 28,
          .sunnyFoliageDrift = 0.65f,
          .sunnyLeafColor = {0.42f, 0.73f, 0.26f, 1}}},
        {"bg_taibei",
         {.weather = Dust | Leaves | Sun,
          .sunUV = {0.57f, 1.02f},
          .sunlight = 0.82f,
          .sunnyFoliageCount = 30,
          .sunnyFoliageDrift = 0.6f,
          .sunnyLeafColor = {0.42f, 0.74f, 0.36f, 1}}},
        {"bg_daban", {.weather = Dust | Petals | Water | Sun, .sunnyFoliageCount = 54}},
        {"bg_bali",
         {.weather = Dust | Petals | Water | Sun,
          .sunUV = {0.57f, 0.4f},
          .sunlight = 0.75f,
          .sunnyVisibleSun = true,
          .sunnyFoliageCount = 42}},
        {"bg_shenzhen", {.weather = Dust | Water | Sun, .sunnyWaterKind = Harbour}},
        {"bg_mengmai", {.weather = Dust | Water | Sun, .sunnyWaterKind = Harbour}},
        {"bg_chezhan", {.weather = Dust | Water | Sun, .sunUV = {0.55f, 0.72f}}},
        {"bg_guangchang", {.weather = Dust | Water | Sun, .sunnyWaterKind = Pool}},
        {"bg_dibai",
         {.weather = Dust | Water | Sun,
          .sunlight = 1,
          .sunnyWaterKind = Harbour,
          .sunnyDryHeat = true,
          .sunnyLightColor = {1, 0.89f, 0.57f, 1}}},
        {"bg_lundun",
         {.weather = Dust | Water | Sun, .sunnyRiverMist = true, .sunnyLightColor = {0.95f, 0.97f, 1, 1}}},
        {"bg_niuyue", {.weather = Dust | Water | Wind | Sun, .sunnyWaterKind = Harbour}},
        {"bg_xini", {.weather = Dust | Water | Wind | Sun, .sunnyWaterKind = Harbour}},
        {"bg_xianggang",
         {.weather = Dust | Water | Wind | Sun,
          .sunUV = {0.51f, 0.68f},
          .sunlight = 0.5f,
          .sunnyWaterKind = Harbour}},
        {"bg_mangu",
         {.weather = Dust | Leaves | Water | Sun,
          .sunnyFoliageCount = 18,
          .sunnyFoliageDrift = 0.55f,
          .sunnyLeafColor = {0.4f, 0.73f, 0.35f, 1}}},
        {"bg_jilongpo",
         {.weather = Dust | Leaves | Water | Sun,
          .sunnyWaterKind = Pool,
          .sunnyFoliageCount = 16,
          .sunnyFoliageDrift = 0.55f,
          .sunnyLeafColor = {0.36f, 0.7f, 0.35f, 1}}},
        {"bg_xinjiapo",
         {.weather = Dust | Leaves | Water | Sun,
          .sunnyWaterKind = Harbour,
          .sunnyFoliageCount = 14,
          .sunnyFoliageDrift = 0.55f,
          .sunnyLeafColor = {0.37f, 0.73f, 0.38f, 1}}},
        {"bg_boshidun",
         {.weather = Dust | Leaves | Water | Sun,
          .sunUV = {0.76f, 1.04f},
          .sunlight = 0.78f,
          .sunnyWaterKind = Harbour,
          .sunnyFoliageCount = 38,
          .sunnyLeafColor = {0.95f, 0.49f, 0.16f, 1}}},
        {"bg_maiami",
         {.weather = Dust | Leaves | Water | Sun,
          .sunUV = {0.72f, 1.06f},
          .sunlight = 0.95f,
          .sunnyWaterKind = Distant,
          .sunnyFoliageCount = 18,
          .sunnyFoliageDrift = 1.05f,
          .sunnyLightColor = {1, 0.95f, 0.78f, 1},
          .sunnyLeafColor = {0.39f, 0.69f, 0.28f, 1}}},
        {"bg_aomen",
         {.weather = Dust | Leaves | Water | Sun,
          .sunUV = {0.548f, 0.397f},
          .sunnyWaterKind = Distant,
          .sunnyVisibleSun = true,
          .sunnyFoliageCount = 16}},
        {"bg_qidian",
         {.weather = Dust | Leaves | Water | Sun,
          .sunUV = {0.777f, 0.466f},
          .sunnyWaterKind = Distant,
          .sunnyVisibleSun = true,
          .sunnyFoliageCount = 16}},
        {"bg_bolin", {.weather = Snow | Sun, .sunlight = 0.58f, .sunnyLightColor = {0.9f, 0.96f, 1, 1}}},
        {"bg_mosike",
         {.weather = Snow | Sun,
          .sunUV = {0.65f, 0.78f},
          .sunlight = 0.55f,
          .sunnyLightColor = {0.97f, 0.95f, 1, 1}}},
    };
    return pictures;
}

struct Night {
    int weather;
    engine::Vector2 sunUV{0.75f, 0.7f};
    float sunlight = 0.55f;
};
const std::map<std::string_view, Night>& AlternatePictures() {
    static const std::map<std::string_view, Night> pictures = {
        {"bg_caipiao", {Dust | Sun, {0.7f, 0.43f}}},
        {"bg_qidian2", {Dust | Sun}},
        {"bg_jiudian", {Dust | Sun}},
        {"bg_gongchang", {Dust | Sun}},
        {"bg_luoshanji", {Dust | Sun, {0.28f, 0.55f}}},
        {"bg_yadian", {Dust | Sun, {0.8f, 0.4f}}},
        {"bg_chengdu", {Dust | Sun, {0.85f, 0.48f}}},
        {"bg_jianyu", {Dust | Sun, {0.15f, 0.78f}, 0.28f}},
        {"bg_jianyu2", {Dust | Sun, {0.15f, 0.78f}, 0.28f}},
        {"bg_beijing", {Wind | Sun}},
        {"bg_shangdian", {Wind | Sun}},
        {"bg_aomen", {Wind | Sun, {0.56f, 0.31f}}},
        {"bg_luoma", {Wind | Sun, {0.64f, 0.45f}}},
        {"bg_bolin", {Wind | Snow}},
        {"bg_mosike", {Fog | Snow}},
        {"bg_dongjing", {Cloud | Rain}},
        {"bg_shouer", {Leaves | Wind}},
        {"bg_shijian", {Storm | Cloud | Wind}},
        {"bg_guangchang", {Water | Sun}},
        {"bg_niuyue", {Water | Wind}},
        {"bg_xianggang", {Water | Wind}},
        {"bg_huashengdun", {Water | Wind}},
        {"bg_mangu", {Water | Wind | Sun, {0.64f, 0.82f}, 0.65f}},
        {"bg_xini", {Water | Wind | Sun}},
        {"bg_dibai", {Water | Wind | Sun}},
        {"bg_qidian", {Water | Wind | Sun, {0.765f, 0.48f}, 1}},
        {"bg_chezhan", {Water | Fog}},
        {"bg_jilongpo", {Water | Fog | Rain}},
        {"bg_xinjiapo", {Water | Fog | Sun}},
        {"bg_shenzhen", {Water | Fog | Wind}},
        {"bg_lundun", {Water | Cloud | Fog | Wind}},
        {"bg_mengmai", {Water | Storm | Cloud | Fog | Rain}},
        {"bg_bali", {Petals | Water | Sun, {0.56f, 0.4f}, 0.95f}},
        {"bg_daban", {Petals | Water | Wind}},
    };
    return pictures;
}

}  // namespace

Settings Settings::Of(std::string_view artwork, bool alternate) {
    Settings settings = alternate ? Configure(artwork) : ConfigureSunny(artwork);
    if (!IsFeaturedSunlight(artwork, alternate)) settings.weather &= ~Sun;
    return settings;
}

Settings Settings::ConfigureSunny(std::string_view name) {
    const auto found = SunnyPictures().find(name);
    return found == SunnyPictures().end() ? Settings{} : found->second;
}

Settings Settings::Configure(std::string_view name) {
    if (HasRegionalAlternate(name)) return ConfigureRegionalAlternate(name);
    const auto found = AlternatePictures().find(name);
    const Night night = found == AlternatePictures().end() ? Night{None} : found->second;
    return {.weather = night.weather, .sunUV = night.sunUV, .sunlight = night.sunlight};
}

bool Settings::HasRegionalAlternate(std::string_view name) {
    return name == "bg_manila" || name == "bg_taibei" || name == "bg_boshidun" || name == "bg_maiami";
}

Settings Settings::ConfigureRegionalAlternate(std::string_view name) {
    Settings settings = ConfigureSunny(name);
    settings.weather = None;
    if (name == "bg_manila") {
        settings.weather = Dust | Leaves | Water | Cloud | Sun;
        settings.sunnyWaterKind = Distant;
        settings.sunnyVisibleSun = true;
        settings.sunUV = {0.776f, 0.427f};
        settings.sunlight = 0.78f;
        settings.sunnyFoliageCount = 14;
        settings.sunnyFoliageDrift = 0.45f;
        settings.sunnyLightColor = {1, 0.7f, 0.43f, 1};
    } else if (name == "bg_taibei") {
        settings.weather = Dust | Leaves | Cloud | Sun;
        settings.sunUV = {0.362f, 0.57f};
        settings.sunlight = 0.68f;
        settings.sunnyLightColor = {1, 0.94f, 0.74f, 1};
        settings.sunnyFoliageCount = 18;
    } else if (name == "bg_boshidun") {
        settings.weather = Leaves | Cloud | Fog | Rain;
        settings.sunnyLeafColor = {0.86f, 0.25f, 0.09f, 1};
        settings.sunnyFoliageCount = 42;
        settings.sunnyFoliageDrift = 1.1f;
    } else if (name == "bg_maiami") {
        settings.weather = Dust | Leaves | Water | Sun;
        settings.sunnyWaterKind = Harbour;
        settings.sunUV = {0.78f, 1.06f};
        settings.sunlight = 0.78f;
        settings.sunnyFoliageCount = 16;
    }
    return settings;
}

bool Settings::IsFeaturedSunlight(std::string_view name, bool alternate) {
    if (name == "bg_bali") return true;
    if (alternate) return name == "bg_manila" || name == "bg_taibei" || name == "bg_yadian";
    return name == "bg_dibai" || name == "bg_maiami" || name == "bg_jianyu";
}

}  // namespace Zantor
