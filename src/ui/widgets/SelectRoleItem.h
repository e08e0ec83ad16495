// A player who can be chosen. The chosen one grows out of his card. The piece of the same name:
//
//     item->Init(player, index, showCardCount);
//     item->SetSelected(selectedIndex);
#pragma once
#include <memory>
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {
class Image;
}

namespace Zantor {

struct PlayerData;
class RoleSpinePlayer;

class SelectRoleItem : public engine::Component {
public:
    void Init(const std::shared_ptr<PlayerData>& player, int playerIndex, bool showCardCount = false);
    void SetSelected(int choosePlayerIndex);
    void OnClose() { ResetSelection(); }
    // For cards that a shield stops.
    void ShowShield(bool shown);

    void Bind(engine::Binder& bind) override;
    void OnDisabled() override { ResetSelection(); }

private:
    void ResetSelection();

    engine::Ref<engine::Image> background;
    engine::Ref<RoleSpinePlayer> imgRole;
    engine::Ref<engine::SceneObject> scaleAnimTrans, selectdGo, cardCountGo, baohuzhaoGo;
    std::vector<engine::Ref<engine::SceneObject>> cardCount;  // one for each card that he holds

    int playerIndex = 0;
    bool _isSelected = false;
};

}  // namespace Zantor
