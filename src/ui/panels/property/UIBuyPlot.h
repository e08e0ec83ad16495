// Asks the current player whether to buy the square on which he stands, or to raise his own by a level.
#pragma once
#include "ui/panels/property/PlotOffer.h"

namespace Zantor {

class UIBuyPlot : public PlotOffer {
public:
    void Bind(engine::Binder& bind) override;

private:
    const char* TitleKey() const override { return deal.isBuy ? "UIBuyPlot.text01" : "UIBuyPlot.text02"; }
    void InitView() override;
    void ShowCost() override;
    void BuySuccess() override;
    engine::Routine Complete() override;
    void BuyOrUpgrade() override;
    bool ShouldShowStreetPurchaseGuide() const;
    engine::Routine WaitForPassivePresentation();

    bool showStreetGuide = false;
    engine::Ref<engine::Image> cardPicture;
    engine::Ref<engine::Text> cardName;
    engine::Ref<engine::SceneObject> scaffold, cardStars, levelsParents;
};

}  // namespace Zantor
