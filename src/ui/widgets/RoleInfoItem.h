// One player on the main screen: his figure, his cash, and what he is under.
#pragma once
#include "engine/scene/Component.h"

namespace Zantor {

class RoleInfoItem : public engine::Component {
public:
    // The cash has changed from this amount already: shows that change.
    void RecordCashReward(int earlierCash) {}
};

}  // namespace Zantor
