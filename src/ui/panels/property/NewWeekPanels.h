// A new week: "UIInvestSettment" shows what everybody's investment has brought him, "UIAssetRank" who has
// most and who has least, and what both get for it. They ask nothing and close by themselves.
#pragma once
#include "foundation/panels/PanelFrame.h"

namespace engine {
class Image;
}

namespace Zantor {

class AssetsRankItem;
class InvestSeetmentItem;
struct RewardData;

class UIInvestSettment : public PanelAbout<ClosingParam> {
public:
    static constexpr const char* AnimationState = "UINewWeek";
    static constexpr float CloseDelay = 3;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    std::shared_ptr<ClosingParam> Otherwise() override { return std::make_shared<ClosingParam>(); }
    void Replaced(ClosingParam& earlier) override { Answer(earlier); }

private:
    std::vector<engine::Ref<InvestSeetmentItem>> investItems;
};

class UIAssetRank : public PanelAbout<ClosingParam> {
public:
    static constexpr const char* AnimationState = "UINewWeek";

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    std::shared_ptr<ClosingParam> Otherwise() override { return std::make_shared<ClosingParam>(); }
    void Answer(ClosingParam& last) override;
    void Replaced(ClosingParam& earlier) override { Answer(earlier); }

private:
    engine::Routine ShowAsset();

    int growing = 0;  // bars that have not reached their length
    float showRewardsDelayAfterAssetSpine = 4;

    engine::Ref<engine::Image> bg, rays;
    std::vector<engine::Ref<AssetsRankItem>> rankItems;
};

}  // namespace Zantor
