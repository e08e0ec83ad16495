// Asks the current player whether to raise his own square of the special street by a level.
#pragma once
#include "ui/panels/property/SpecialPlotOffer.h"

namespace Zantor {

class UIUpSpecailPlot : public SpecialPlotOffer {
public:
    void Bind(engine::Binder& bind) override;

private:
    const char* TitleKey() const override { return "UIUpSpecailPlot.text01"; }
    void InitView() override;
    void BuySuccess() override;
    engine::Routine Complete() override;
};

}  // namespace Zantor
