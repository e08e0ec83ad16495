// A house of the special street with its owner's head above it, as the toll's tour passes it. Its place is
// where the tour stops for it, a little before the house. The piece of the same name.
#pragma once
#include "engine/scene/Component.h"
#include "game/model/PlotData.h"

namespace engine {
class Image;
}

namespace Zantor {

class SpecailPlotItem : public engine::Component {
public:
    engine::Ref<engine::Image> plotImage;
    engine::Ref<engine::SceneObject> roleBg, glow;

    void Init(const PlotData& plot);

    void Bind(engine::Binder& bind) override;

private:
    engine::Ref<engine::Image> roleIcon;
};

}  // namespace Zantor
