// Asks the current player whether to buy a square of the special street, which gives something extra. The
// first time it explains itself.
#pragma once
#include "ui/panels/cards/PresentationSound.h"
#include "ui/panels/property/SpecialPlotOffer.h"

namespace Zantor {

class UIBuySpecialPlot : public SpecialPlotOffer {
public:
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;

private:
    const char* TitleKey() const override {
        return deal.isBuy ? "UIBuySpecialPlot.text01" : "UIBuySpecialPlot.text02";
    }
    engine::Routine Complete() override;

    bool TryStartPurchaseGuide();
    void StartPurchaseGuideAnimation();
    void StopPurchaseGuide();
    void ConfirmTutorial() override;

    bool _purchaseGuideActive = false;
    PresentationSound guideVoice;

    engine::Ref<engine::SceneObject> extraBg, guide_7;
};

}  // namespace Zantor
