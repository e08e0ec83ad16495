// Shows how the payer's money leaves him for the owner of the square, and moves it.
#pragma once
#include <optional>

#include "foundation/panels/PanelFrame.h"
#include "game/model/PanelRecords.h"
#include "ui/panels/property/TollPayment.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class MoneyCounter;
class PlayerWithCash;

class UIPassExpense : public PanelAbout<PassExpenseData> {
public:
    static constexpr float GiveMoneyIntervalSeconds = 0.75f, CashMoveSeconds = 0.3f,
                           GoBrokeDoneDelaySeconds = 0.25f;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Answer(PassExpenseData& last) override;
    void Replaced(PassExpenseData& earlier) override { Answer(earlier); }

private:
    void InitView();
    void ShowNames(std::size_t squares);
    engine::Routine GiveMoney();
    void PlayGiveMoneyAnim(std::size_t step, int amount);
    void GoBrokeAnim();
    void GiveDone();
    void RealGiveMoney(PassExpenseData& data);

    bool goBroke = false;                // he can't pay it all
    int displayTotalCost = 0;            // of the steps shown so far
    std::optional<TollPayment> payment;  // once the money has moved

    engine::Ref<engine::Image> bg;
    engine::Ref<engine::Text> cityNames, tips;
    engine::Ref<MoneyCounter> count;
    engine::Ref<PlayerWithCash> giveRole, getRole;
    engine::Ref<engine::SceneObject> countPlate, tipsPlate, tag_goBroke;
    std::vector<engine::Ref<engine::Image>> cashTags;
};

}  // namespace Zantor
