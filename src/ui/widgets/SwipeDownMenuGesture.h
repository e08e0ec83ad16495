// A finger that comes down from the upper edge of the screen during a game opens the developers' settings.
#pragma once
#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace Zantor {

class SwipeDownMenuGesture : public engine::Component {
public:
    float minSwipeDistance = 50;  // screen pixels
    float topZoneRatio = 0.15f;   // of the screen's height: where a finger must begin
    bool onlyInPlayGame = true;

    // What a finger does, in screen pixels from the lower left corner. Only its two ends count.
    void Begin(engine::Vector2 position);
    void Move(engine::Vector2) {}
    void End(engine::Vector2 position);

    void Bind(engine::Binder& bind) override;
    void OnStarted() override;
    void OnUpdate() override;

private:
    void Open() const;

    engine::Vector2 _touchStartPosition{0, 0};
    bool _isTracking = false;
    float _topZoneHeight = 0;  // as the screen was at the start
};

}  // namespace Zantor
