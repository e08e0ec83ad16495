#include "ui/widgets/PlotOverlayLayout.h"

#include <algorithm>
#include <cctype>
#include <string_view>
#include <unordered_map>

#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"

namespace Zantor {
namespace {

// In pixels of the whole picture, the bottom from above.
constexpr float PictureWidth = 981, PictureHeight = 1604;
struct Frame {
    float left, right, bottom;
};
const std::unordered_map<std::string_view, Frame> BottomEdges = {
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

}  // namespace

PlotOverlayLayout::PlotOverlayLayout(engine::Vector2 anchor, engine::Vector2 pivot,
                                     engine::Vector2 sizeInCardWidths, bool heightRelativeToCardHeight)
    : anchor(anchor),
      pivot(pivot),
      sizeInCardWidths(sizeInCardWidths),
      heightRelativeToCardHeight(heightRelativeToCardHeight) {}

bool PlotOverlayLayout::IsPlotsPath(std::string path) {
    std::ranges::transform(path, path.begin(),
                           [](unsigned char c) { return c == '\\' ? '/' : std::tolower(c); });
    return path.starts_with("assets/arts/ui/plots/");
}

void PlotOverlayLayout::Apply(engine::SceneObject* target, bool usePlots) {
    if (!target) return;
    engine::Transform& place = target->GetTransform();
    if (target != _target.Get()) {
        _target = target;
        _own = {place.AnchorMin(), place.AnchorMax(), place.Pivot(), place.AnchoredPosition(),
                place.SizeDelta()};
        _usingPlots = false;
    }
    const engine::SceneObject* card = target->Parent();
    if (usePlots && card && card->GetTransform().HasRect()) {
        const engine::Vector2 size = card->GetTransform().Size();
        place.SetAnchors(anchor, anchor);
        place.SetPivot(pivot);
        place.SetAnchoredPosition({0, 0});
        place.SetSizeDelta(sizeInCardWidths *
                           engine::Vector2(size.x, heightRelativeToCardHeight ? size.y : size.x));
    } else if (_usingPlots) {
        place.SetAnchors(_own.anchorMin, _own.anchorMax);
        place.SetPivot(_own.pivot);
        place.SetAnchoredPosition(_own.position);
        place.SetSizeDelta(_own.size);
    }
    _usingPlots = usePlots;
}

std::optional<PlotCardInnerFrames::Edges> PlotCardInnerFrames::TryGetBottomEdges(
    const engine::Sprite* picture) {
    if (!picture) return std::nullopt;
    const auto found = BottomEdges.find(picture->Name());
    if (found == BottomEdges.end()) return std::nullopt;
    const Frame& frame = found->second;
    return Edges{frame.left / PictureWidth, frame.right / PictureWidth, 1 - frame.bottom / PictureHeight};
}

}  // namespace Zantor
