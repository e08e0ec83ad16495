// The page Examples/Items: what lists and selectors are made of, with the selection moving on.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Zantor {

class LuckyWheelParent;
class PlotInfoItem;
class RewardItem;
class SelectDiceCountItem;
class SelectObjectItem;
class SelectPlotItem;
class SelectRoleItem;
class UIPlotItem;
class UseCardItem;

class ItemGallery : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override;

private:
    engine::Routine ChangeSquares();
    engine::Routine MoveSelection();
    engine::Routine TurnWheels();

    std::vector<engine::Ref<PlotInfoItem>> changes;
    std::vector<engine::Ref<SelectPlotItem>> squares;
    std::vector<engine::Ref<UseCardItem>> cards;
    std::vector<engine::Ref<SelectRoleItem>> roles;
    std::vector<engine::Ref<SelectDiceCountItem>> steps;
    std::vector<engine::Ref<SelectObjectItem>> objects;
    std::vector<engine::Ref<UIPlotItem>> map;
    std::vector<engine::Ref<RewardItem>> rewards;
    engine::Ref<LuckyWheelParent> penalties, factors;
};

}  // namespace Zantor
