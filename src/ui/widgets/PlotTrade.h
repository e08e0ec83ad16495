// A square between two players, its new owner at the left: what "UIQiangMaiPlot" and "UITransforPlot" show.
// The piece of the same name.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class Image;
class Sprite;
class Text;
}  // namespace engine

namespace Zantor {

class MoneyCounter;
struct PlayerData;
class PlayerWithCash;
struct PlotData;

class PlotTrade : public engine::Component {
public:
    using Player = std::shared_ptr<PlayerData>;

    engine::Ref<PlayerWithCash> buyer, seller;
    engine::Ref<engine::Image> cash;  // flies from the purse to the till

    void Show(const Player& buyPlayer, const Player& sellPlayer, const PlotData& plot, int price,
              const std::string& titleFormat);
    void ShowSuccess(const std::string& text);  // the square is his

    void Bind(engine::Binder& bind) override;

private:
    engine::Ref<engine::Text> title, caption, success;
    engine::Ref<engine::Image> picture;
    engine::Ref<MoneyCounter> cost;
    engine::Ref<engine::SceneObject> seal, successPlate;
    std::vector<engine::Ref<engine::Image>> stars;
    std::shared_ptr<engine::Sprite> ownedStar, emptyStar;
};

}  // namespace Zantor
