// The badges of those who carry bad luck. They hang on the players' cards below this object, as long as the
// bad luck lasts, and one flies from card to card when it is passed on.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/Component.h"

namespace Zantor {

struct PlayerData;
class RoleInfoItem;

class MisfortuneMarkers : public engine::Component {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Action = std::function<void()>;
    static constexpr float FlightSeconds = 0.65f;

    // False when there is nothing to be seen of it: then the caller goes on by himself.
    bool TryPlayTransfer(const Player& giver, const Player& receiver, Action onComplete);
    // The players' cards must stay on the screen meanwhile.
    bool IsTransferring() const { return transferring; }

    void OnStarted() override;
    void OnLateUpdate() override { Refresh(); }
    void OnDisabled() override;

private:
    struct Marker {
        engine::Ref<RoleInfoItem> card;
        int roleId = 0;  // the card may show another player later
        engine::Ref<engine::SceneObject> badge;
        bool flies = false;
    };

    RoleInfoItem* CardOf(const Player& player) const;
    Marker* Find(int roleId);
    Marker& Hang(RoleInfoItem& card);
    void Refresh();
    engine::Routine Fly(engine::Ref<RoleInfoItem> receiver, engine::Ref<engine::SceneObject> badge);
    void EndTransfer();

    std::vector<engine::Ref<RoleInfoItem>> cards;
    std::vector<Marker> markers;
    bool transferring = false;
    Action onTransferComplete;
};

}  // namespace Zantor
