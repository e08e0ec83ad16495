// The pages among the examples whose widgets need something to show: players and their money, squares, cards.
// It moves the selection on, and presses the buttons.
#pragma once
#include <vector>

#include "foundation/panels/UIPanelBase.h"

namespace engine {
class Button;
}

namespace Zantor {

class GetRoleItem;
class HandCard;
class HotelItem;
class LotteryItem;
class LuckyWheelParent;
class MoneyCounter;
class PlayerWithCash;
class PlotInfoItem;
class RewardItem;
class RoleSpinePlayer;
class SelectDiceCountItem;
class SelectObjectItem;
class SelectPlotItem;
class SelectRoleItem;
class ShoppingPlazaItem;
class UIPlotItem;
class UseCardItem;

class ItemGallery : public UIPanelBase {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override;

private:
    engine::Routine Pay();
    engine::Routine PressButtons();
    engine::Routine ChangeSquares();
    engine::Routine MoveSelection();
    engine::Routine TurnWheels();

    engine::Ref<PlayerWithCash> payer, payee;
    engine::Ref<MoneyCounter> amount;
    engine::Ref<RoleSpinePlayer> figure;
    engine::Ref<GetRoleItem> getter;
    engine::Ref<engine::SceneObject> entering;
    std::vector<engine::Ref<engine::Button>> buttons;
    std::vector<engine::Ref<PlotInfoItem>> changes;
    std::vector<engine::Ref<SelectPlotItem>> squares;
    std::vector<engine::Ref<UseCardItem>> cards;
    std::vector<engine::Ref<HandCard>> hand;
    std::vector<engine::Ref<SelectRoleItem>> roles;
    std::vector<engine::Ref<SelectDiceCountItem>> steps;
    std::vector<engine::Ref<SelectObjectItem>> objects;
    std::vector<engine::Ref<UIPlotItem>> map;
    std::vector<engine::Ref<RewardItem>> rewards;
    std::vector<engine::Ref<LotteryItem>> tickets;
    engine::Ref<HotelItem> hotel;
    engine::Ref<ShoppingPlazaItem> plaza;
    engine::Ref<LuckyWheelParent> penalties, factors;
    engine::Ref<engine::SceneObject> smartDice;  // where the view lies that finds them
};

}  // namespace Zantor
