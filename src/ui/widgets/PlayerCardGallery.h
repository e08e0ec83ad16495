// The page Examples/PlayerCards: the main screen's cards of the players, with all that can be on them, and
// money and charges that change.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Zantor {

class RoleInfoItem;

class PlayerCardGallery : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override;

private:
    engine::Routine ChangeValues();
    engine::Routine PassMisfortune();

    std::vector<engine::Ref<RoleInfoItem>> cards;
};

}  // namespace Zantor
