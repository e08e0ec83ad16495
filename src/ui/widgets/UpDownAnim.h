// Floats up and down between two anchored heights, a second each way. It goes on where it stopped when it is
// enabled again. The views of the dice read the two heights, to know where it would rest.
#pragma once
#include "engine/scene/Component.h"

namespace Zantor {

class UpDownAnim : public engine::Component {
public:
    float startPos = 0, endPos = 0;

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;

private:
    float elapsed_ = 0;
};

}  // namespace Zantor
