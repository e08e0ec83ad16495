// One player's money is drawn to another by a magnet, and would rather stay.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/GiveMoneyRules.h"

namespace Zantor {

class MoneySign;
class PlayerWithCash;

class UIGiveMoney : public PanelAbout<UIGiveMoneyParam> {
public:
    static constexpr float AngryVoiceFallbackSeconds = 6;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Answer(UIGiveMoneyParam& last) override;
    void Replaced(UIGiveMoneyParam& earlier) override { Answer(earlier); }

private:
    engine::Routine PlayGiveMoneyAnim();
    engine::Routine GiveMoney();
    void RealGiveMoney(const UIGiveMoneyParam& about);

    bool goBroke = false;  // he can't pay it all
    int realCount = 0;     // what he can pay
    GiveMoneyRules::Payment payment;
    bool isPaid = false;

    engine::Ref<MoneySign> sign;
    engine::Ref<PlayerWithCash> giveRole, getRole;
    engine::Ref<engine::SceneObject> cashTag, pull;
};

}  // namespace Zantor
