// A player's head and what he gets. Money flies to it from anywhere, and the amount counts up meanwhile. The
// piece of the same name; nothing in the game shows it yet.
#pragma once
#include <memory>

#include "engine/animation/Tween.h"
#include "engine/scene/Component.h"

namespace engine {
class Image;
}

namespace Zantor {

class MoneyCounter;
struct PlayerData;

class GetRoleItem : public engine::Component {
public:
    void Init(const std::shared_ptr<PlayerData>& player, int value);
    // From a place in the world. Gives back the coin's way, none without a coin.
    engine::Tween PlayCashIn(engine::Vector3 from, int amount, float seconds);

    void Bind(engine::Binder& bind) override;

private:
    void ShowValue(int value);

    engine::Ref<engine::Image> roleIcon, cashIcon;
    engine::Ref<MoneyCounter> count;
    int value_ = 0;
};

}  // namespace Zantor
