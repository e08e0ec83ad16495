// The sun's light over a square's picture, on a layer of its own: it is blended with the picture in a way
// that PlotSunlightSettings chooses. The weather that it belongs to draws it, and switches it on and off.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

struct PlotSunlightSettings;
class UIPlotWeather;

class UIPlotSunlight : public engine::MeshGraphic {
public:
    void Initialize(UIPlotWeather& value);
    void Refresh(const PlotSunlightSettings& settings);
    static void ApplySettings(engine::Material& target, const PlotSunlightSettings& settings);

    void BuildMesh(engine::Mesh& mesh) override;

private:
    engine::Ref<UIPlotWeather> owner;
};

}  // namespace Zantor
