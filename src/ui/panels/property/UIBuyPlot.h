// Asks the current player whether to buy the square on which he stands, or to raise his own by a level.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/BuyPlotRules.h"
#include "ui/panels/property/UIBuyPlotParam.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class MoneyCounter;
class RoleSpinePlayer;

class UIBuyPlot : public PanelAbout<UIBuyPlotParam> {
public:
    static constexpr const char *OpenAnimationState = "UIBuyPlot", *SuccessAnimationState = "UIBuyPlot_1",
                                *NoCashAnimationState = "UIBuyPlot_2";

    void OnBuyBtnClick();
    void OnCancelBtnClick();

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Answer(UIBuyPlotParam& last) override;
    void Replaced(UIBuyPlotParam& earlier) override { Answer(earlier); }

private:
    void InitView();
    void ShowLevel(int level, bool withNext);
    void RevealCost();
    engine::Routine PlayNoCashAfterOpenAnimation();

    void BuySuccess();
    void PunchStar(int level);
    bool ShouldShowStreetPurchaseGuide() const;
    engine::Routine CompletePurchase(bool showStreetGuide);
    void BuyOrUpgrade();
    engine::Routine WaitForPassivePresentation();
    engine::Routine WaitForGuide();
    bool TryShowGuide(int guideId);  // it closes the panel with it

    PlotDeal deal;
    PlotDealResult result;
    int buyTimes = 0;       // 1 from his yes on
    bool isBooked = false;  // the money has gone, and the square is his

    engine::Ref<engine::Image> bg, cardPicture, banner;
    engine::Ref<engine::Text> cardName, titleText, yesText, noText;
    engine::Ref<MoneyCounter> costTxet, cash;
    engine::Ref<RoleSpinePlayer> roleSpine;
    engine::Ref<engine::SceneObject> price, scaffold, cardStars, tag_noCash, tag_success, btn_empty,
        levelsParents;
    std::vector<engine::Ref<engine::Image>> levelStars;
    std::shared_ptr<engine::Sprite> ownedStar, nextStar;
};

}  // namespace Zantor
