// A lottery ticket that is lifted when it is selected. No panel has such rows now.
#pragma once
#include "engine/scene/Component.h"

namespace Zantor {

class LotteryItem : public engine::Component {
public:
    void Init(int itemIndex, int selectedIndex);
    void Refresh(int selectedIndex);

    void Bind(engine::Binder& bind) override;

private:
    engine::Ref<engine::SceneObject> bgTransform;
    int index = 0;
};

}  // namespace Zantor
