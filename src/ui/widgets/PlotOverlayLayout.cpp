#include "ui/widgets/PlotOverlayLayout.h"

#include <algorithm>
#include <cctype>

#include "engine/scene/SceneObject.h"

namespace Zantor {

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
        place.SetAnchors(anchor, anchor);
        place.SetPivot(pivot);
        place.SetAnchoredPosition({0, 0});
        place.SetSizeDelta(sizeInCardWidths * card->GetTransform().Size().x);
    } else if (_usingPlots) {
        place.SetAnchors(_own.anchorMin, _own.anchorMax);
        place.SetPivot(_own.pivot);
        place.SetAnchoredPosition(_own.position);
        place.SetSizeDelta(_own.size);
    }
    _usingPlots = usePlots;
}

}  // namespace Zantor
