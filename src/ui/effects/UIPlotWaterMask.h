// Where a square's picture shows water. The weather lets only that move, so a shore that is drawn anew is
// traced here anew.
//
// Places are parts of the whole picture, from 0 at the lower left to 1.
#pragma once
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {
class Texture;
}

namespace Zantor {

class UIPlotWaterMask {
public:
    static constexpr int Width = 1024, Height = 576;

    struct Region {
        std::vector<engine::Vector2> points;
        bool exclude = false;  // a hole: a bridge, a boat
    };
    // Corners as they are traced: x and y of each in pixels from the upper left of 1672 x 941.
    static Region Polygon(std::initializer_list<int> xy) { return Shape(false, xy); }
    static Region Hole(std::initializer_list<int> xy) { return Shape(true, xy); }
    static Region Shape(bool exclude, std::initializer_list<int> xy);

    // None for a picture without water. It is named as its sprite: "bg_bali".
    static std::unique_ptr<UIPlotWaterMask> Create(const std::string& artwork, bool alternateArtwork);
    static std::unique_ptr<UIPlotWaterMask> CreateAlternate(const std::string& artwork);

    // Each region is laid over those before it.
    explicit UIPlotWaterMask(const std::vector<Region>& regions);

    // One channel, brighter where there is water, softer towards the shore.
    const std::shared_ptr<engine::Texture>& Texture() const { return texture_; }
    const engine::Rect& Bounds() const { return bounds_; }
    float Sample(engine::Vector2 uv) const;  // from 0, no water, to 1

private:
    void Rasterize(const Region& region);
    void FeatherInward();

    std::vector<std::uint8_t> pixels_;  // the lowest row first
    engine::Rect bounds_;
    std::shared_ptr<engine::Texture> texture_;
};

}  // namespace Zantor
