#include "ui/panels/property/SpecialPlotOffer.h"

#include "engine/animation/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

void SpecialPlotOffer::Bind(engine::Binder& bind) {
    PlotOffer::Bind(bind);
    bind("cur", cur);
    bind("curPos", curPos);
    bind("extraDesc", extraDesc);
}

void SpecialPlotOffer::InitView() {
    PlotOffer::InitView();
    extraDesc->SetText(SpecialPlotExtraRewardUtil::GetExtraDesc(deal.plot->id));
    SetCurrentPlotIndicator();
}

void SpecialPlotOffer::SetCurrentPlotIndicator() {
    const int index = SpecialPlotExtraRewardUtil::GetSpecialPlotIndex(deal.plot->id);
    const bool isShown = index >= 0 && index < static_cast<int>(curPos.size());
    cur->Object().SetActive(isShown);
    if (!isShown) return;
    SetSpriteSync(engine::Format("Assets/Arts/UI/common/specialPlot_{0}.png", deal.plot->id), cur.Get());
    engine::Transform& marker = cur->GetTransform();
    marker.SetPosition(curPos[static_cast<std::size_t>(index)]->GetTransform().Position());
    Breathe(marker, 1.06f, 0.85);
}

void SpecialPlotOffer::Breathe(engine::Transform& part, float size, double seconds) {
    engine::Tween::Scale(part, part.LocalScale() * size, seconds)
        .SetEase(engine::Ease::InOutSine)
        .SetLoops(-1, engine::Loops::BackAndForth)
        .SetUnscaled();
}

}  // namespace Zantor
