// A card in the shop, or the way out of it. The piece of the same name:
//
//     item->Init(player, card, index, selectedIndex);      // without a card: the way out
//     item->Refresh(selectedIndex);                        // whenever another one is selected
#pragma once
#include <memory>
#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

struct CardItem;
struct PlayerData;

class BuyCardItem : public engine::Component {
public:
    static constexpr const char* ExitIconPath = "Assets/Arts/UI/common/icon_exit.png";

    void Init(const std::shared_ptr<PlayerData>& buyer, const CardItem* card, int itemIndex,
              int selectedIndex);
    void Refresh(int selectedIndex);
    bool IsExit() const { return !config; }
    bool IsCanBuy() const { return isCanBuy; }
    const CardItem* Config() const { return config; }

    void Bind(engine::Binder& bind) override;
    void OnDisabled() override { Select(false); }

private:
    void Select(bool selected);

    engine::Ref<engine::Image> cardIcon;
    engine::Ref<engine::Text> nameText, priceText;
    engine::Ref<engine::SceneObject> maskGo, price;
    std::vector<engine::Ref<engine::SceneObject>> selectedMarks;

    const CardItem* config = nullptr;
    int index = 0;
    bool isCanBuy = true;
};

}  // namespace Zantor
