// Everybody pays: the money flies into a piggy bank, on which the one who collects it rides.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/CollectMoneyRules.h"

namespace engine {
class Image;
}

namespace Zantor {

class MoneySign;
class PlayerWithCash;
class RoleSpinePlayer;

class UICollectMoney : public PanelAbout<UICollectMoneyParam> {
public:
    static constexpr float WaitBeforeStartSeconds = 0.5f, CashMoveSeconds = 0.45f, PayIntervalSeconds = 0.35f;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Answer(UICollectMoneyParam& last) override;
    void Replaced(UICollectMoneyParam& earlier) override { Answer(earlier); }

private:
    void InitView();
    engine::Routine PlayCollectMoneyAnim();
    engine::Routine PlayCollectMoneyAtIndex(std::size_t index);

    MoneyCollection collection;

    engine::Ref<MoneySign> sign;
    engine::Ref<engine::Image> bg, cash;
    engine::Ref<PlayerWithCash> getRole;
    engine::Ref<engine::SceneObject> pig, mouth;
    std::vector<engine::Ref<RoleSpinePlayer>> giveRoleSpines;
};

}  // namespace Zantor
