// Asks the player at the start whether to invest: some money now, more of it on his next lap.
#pragma once
#include <optional>

#include "foundation/config/ConfigRecords.h"
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIAssetAllocatParam.h"

namespace engine {
class Image;
}

namespace Zantor {

class MoneyCounter;
class PlayerWithCash;

class UIAssetAllocation : public PanelAbout<UIAssetAllocatParam> {
public:
    void Bind(engine::Binder& bind) override;

    void OnLeftBtnClick();   // invest
    void OnRightBtnClick();  // keep the cash
    void BotStep(const std::shared_ptr<PlayerData>& bot) override;

protected:
    void Show() override;
    void Replaced(UIAssetAllocatParam& earlier) override { Answer(earlier); }

private:
    PassStartInvestConfig currentInvestConfig;
    std::optional<bool> botInvests;     // what a bot has decided
    engine::Ref<engine::Image> banner;  // in his colour
    engine::Ref<PlayerWithCash> payer;
    engine::Ref<MoneyCounter> leftCount, rightCount;
};

}  // namespace Zantor
