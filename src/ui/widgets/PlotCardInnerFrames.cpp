/*
 * Looks up, by a sprite's name, where the window in a card's picture ends, and turns the pixels
 * into shares of the card. The shares hold at whatever size the card is drawn, so they can serve
 * directly as anchors.
 */
#include "ui/widgets/PlotCardInnerFrames.h"

#include "engine/render/Sprite.h"

namespace Zantor {

// The table is built at the first call and lives until the program ends, so references and
// iterators into it stay valid.
const std::map<std::string, PlotCardInnerFrames::Edges>& PlotCardInnerFrames::BottomEdges() {
    static const std::map<std::string, Edges> edges = {
        {"plot_aomen", {75, 906, 1518}},      {"plot_bali", {77, 901, 1512}},
        {"plot_beijing", {74, 906, 1519}},    {"plot_bolin", {75, 903, 1515}},
        {"plot_boshidun", {77, 901, 1512}},   {"plot_caipiao", {76, 903, 1513}},
        {"plot_chengdu", {77, 904, 1523}},    {"plot_chezhan", {74, 909, 1527}},
        {"plot_daban", {69, 907, 1521}},      {"plot_dibai", {70, 909, 1532}},
        {"plot_dongjing", {76, 898, 1507}},   {"plot_gongchang", {77, 902, 1518}},
        {"plot_guangchang", {73, 905, 1517}}, {"plot_huashengdun", {76, 900, 1513}},
        {"plot_jianyu", {76, 901, 1512}},     {"plot_jilongpo", {77, 901, 1512}},
        {"plot_jiudian", {69, 910, 1524}},    {"plot_lundun", {63, 918, 1539}},
        {"plot_luoma", {73, 909, 1521}},      {"plot_luoshanji", {72, 906, 1523}},
        {"plot_maiami", {77, 901, 1512}},     {"plot_mangu", {68, 912, 1531}},
        {"plot_manila", {77, 901, 1512}},     {"plot_mengmai", {65, 915, 1533}},
        {"plot_mosike", {57, 921, 1541}},     {"plot_niuyue", {61, 920, 1533}},
        {"plot_qidian", {75, 905, 1513}},     {"plot_shangdian", {70, 909, 1531}},
        {"plot_shenzhen", {70, 909, 1528}},   {"plot_shijian", {75, 908, 1521}},
        {"plot_shouer", {73, 906, 1515}},     {"plot_taibei", {77, 901, 1512}},
        {"plot_xianggang", {73, 908, 1504}},  {"plot_xini", {73, 904, 1520}},
        {"plot_xinjiapo", {74, 904, 1514}},   {"plot_yadian", {65, 910, 1543}},
    };
    return edges;
}

bool PlotCardInnerFrames::TryGetBottomEdges(const engine::Sprite* sprite, engine::Vector3& edges) {
    // Cleared first, so that a failed search leaves no edges of an earlier card behind.
    edges = engine::Vector3(0);
    // No sprite counts as a name that isn't in the table.
    const auto found = sprite ? BottomEdges().find(sprite->Name()) : BottomEdges().end();
    if (found == BottomEdges().end()) return false;
    const auto& [left, right, bottom] = found->second;
    // For "plot_bali", x is 77 / 981 = 0.078 and y is 901 / 981 = 0.918.
    edges = engine::Vector3(left, right, 0) / static_cast<float>(CardWidth);
    // The table counts pixels from the top but z goes up from below, hence the 1 minus: 1 - 1512 /
    // 1604 = 0.057.
    edges.z = 1 - static_cast<float>(bottom) / CardHeight;
    return true;
}

}  // namespace Zantor
