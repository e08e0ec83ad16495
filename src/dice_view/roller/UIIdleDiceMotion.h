// Lets the idle dice appear with a spring, and leave with a short swell. On real time.
#pragma once
#include "engine/animation/Tween.h"
#include "engine/scene/Component.h"

namespace Zantor {

class UIIdleDiceMotion : public engine::Component {
public:
    void SetVisible(bool visible, bool animate);
    void CacheScale();  // as it was drawn; once

    void OnDisabled() override;

private:
    engine::Vector3 authoredScale{1, 1, 1};
    bool scaleCached = false;
    engine::Tween visibilityTween;
    bool hasTarget = false, targetVisible = false;
    std::uint64_t shownIn = 0;  // which frame
};

}  // namespace Zantor
