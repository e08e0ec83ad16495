// The weather over a square's picture: rain, snow, petals, lamps and living water, chosen by the name of the
// picture and the look that the player has chosen. It changes nothing in the game.
//
// It lies on a child of the picture, beneath the picture's other children, and moves by the unscaled clock.
// PlotWeatherSettings says what there is over each picture, PlotWeatherPainter draws it.
#pragma once
#include <memory>

#include "engine/ui/MeshGraphic.h"
#include "ui/effects/PlotWeatherPainter.h"

namespace engine {
class Image;
}

namespace Zantor {

struct PlotSunlightSettings;
class UIPlotSunlight;
class UIPlotWaterMask;

class UIPlotWeather : public engine::MeshGraphic {
public:
    UIPlotWeather();
    ~UIPlotWeather() override;

    // Adds it to the picture, or follows the picture that is there now. Nothing happens without an image.
    static void Attach(engine::Image* image);

    // What there is over the picture that is shown now.
    const PlotWeatherPainter::Artwork& Artwork() const { return artwork; }

    // One for all pictures, unless this one was given its own. Whatever is changed in them shows in the next
    // frame.
    const std::shared_ptr<PlotSunlightSettings>& SunlightSettings();
    void SetSunlightSettings(std::shared_ptr<PlotSunlightSettings> settings);

    // Fills the mesh of the layer for the sun's light.
    void PopulateSunlight(engine::Mesh& mesh, const engine::Rect& rect) const;

    std::shared_ptr<engine::Texture> MainTexture() const override;
    void BuildMesh(engine::Mesh& mesh) override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override;

private:
    void PrepareSunnyWaterMask();
    void PrepareSunnyWaterMaterial();
    void RefreshSunlightLayer();
    bool CanDrawSunlight();
    bool CanDraw(const engine::Rect& area) const;
    float Time() const;

    engine::Ref<engine::Image> background;
    PlotWeatherPainter::Artwork artwork;
    long long shownMoment = -1;
    double startedAt = 0;  // when this picture was first seen, unscaled
    std::unique_ptr<UIPlotWaterMask> sunnyWaterMask;
    std::string sunnyWaterMaskArtwork;  // the picture and look it was made for; empty without water
    std::shared_ptr<engine::Material> sunnyWaterMaterial;
    std::shared_ptr<PlotSunlightSettings> sunlightSettings;
    engine::Ref<UIPlotSunlight> sunlightLayer;
};

}  // namespace Zantor
