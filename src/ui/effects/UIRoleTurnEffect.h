// Marks the card of the player in turn.
#pragma once
#include "engine/scene/Component.h"

namespace Zantor {

class UIRoleTurnEffect : public engine::Component {
public:
    void ConfigureForRole(int roleId) {}
    void SetCurrentTurn(bool current) {}
};

}  // namespace Zantor
