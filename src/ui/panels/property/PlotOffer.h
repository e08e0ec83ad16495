// What the three panels have in common that offer the current player a square: "UIBuyPlot" for ordinary ones,
// "UIBuySpecialPlot" and "UIUpSpecailPlot" for those of the special street.
//
// He decides; the money goes 0.5 s later, and at the latest when the panel closes. Who can't pay is told so,
// and the panel goes by itself.
#pragma once
#include <optional>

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

class PlotOffer : public PanelAbout<UIBuyPlotParam> {
public:
    static constexpr const char *OpenAnimationState = "UIBuyPlot", *SuccessAnimationState = "UIBuyPlot_1",
                                *NoCashAnimationState = "UIBuyPlot_2";

    void OnBuyBtnClick();
    void OnCancelBtnClick();
    void OnBack() override {}  // a question is answered with its buttons

    void BotStep(const std::shared_ptr<PlayerData>& bot) override;

    void Bind(engine::Binder& bind) override;

protected:
    static constexpr float CashSeconds = 0.5f;

    void Show() override;
    void Answer(UIBuyPlotParam& last) override;
    void Replaced(UIBuyPlotParam& earlier) override { Answer(earlier); }

    virtual const char* TitleKey() const = 0;
    virtual void InitView();
    virtual void ShowCost();
    virtual void BuySuccess();               // he has said yes
    virtual engine::Routine Complete() = 0;  // from there on
    virtual void BuyOrUpgrade();
    // A press while a tutorial explains the panel.
    virtual void ConfirmTutorial() {}

    // The stars that he has, and the one that he would get, which breathes.
    void ShowLevel(int level, bool withNext);
    void PunchStar(int level);  // the last star of this level lands
    engine::Routine PlayNoCashAfterOpenAnimation();
    engine::Routine SayThatItIsHis();
    engine::Routine WaitForGuide();  // one step of the tutorial at a time
    bool TryShowGuide(int guideId);  // it closes the panel with it
    engine::Routine ShowPurchaseGuideAndClose();

    PlotDeal deal;
    PlotDealResult result;
    int buyTimes = 0;             // 1 from his yes on
    bool isBooked = false;        // the money has gone, and the square is his
    std::optional<bool> botBuys;  // what a bot has decided

    engine::Ref<engine::Image> bg, banner;
    engine::Ref<engine::Text> titleText, yesText, noText;
    engine::Ref<MoneyCounter> costTxet, cash;
    engine::Ref<RoleSpinePlayer> roleSpine;
    engine::Ref<engine::SceneObject> price, tag_noCash, tag_success, btn_empty;
    std::vector<engine::Ref<engine::Image>> levelStars;
    std::shared_ptr<engine::Sprite> ownedStar, nextStar;
};

}  // namespace Zantor
