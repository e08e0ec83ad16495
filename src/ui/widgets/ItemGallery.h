// The page Examples/Items: what lists and selectors are made of, with the selection moving on.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Zantor {

class PlotInfoItem;

class ItemGallery : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override;

private:
    engine::Routine ChangeSquares();

    std::vector<engine::Ref<PlotInfoItem>> changes;
};

}  // namespace Zantor
