// Where the windows of the squares' cards end: what lies over a card, its owner's head, hangs on these edges.
#pragma once
#include <map>
#include <string>

#include "engine/core/Vectors.h"

namespace engine {
class Sprite;
}

namespace Zantor {

class PlotCardInnerFrames {
public:
    static constexpr int CardWidth = 981, CardHeight = 1604;

    struct Edges {
        int left, right, bottom;  // in pixels of the card, from its upper left corner
    };
    static const std::map<std::string, Edges>& BottomEdges();  // by the sprite's name: "plot_bali"

    // x and y: the left and right edge in widths of the card, z: the lower one in its heights, from below.
    // False and all 0 for any other picture.
    static bool TryGetBottomEdges(const engine::Sprite* sprite, engine::Vector3& edges);
};

}  // namespace Zantor
