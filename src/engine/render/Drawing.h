// A scene as the graphics card takes it: rows of vertices, indices into them, and one batch for each draw
// call.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

namespace engine {

struct Drawing {
    static constexpr int MaxTextures = 8;  // that one batch can choose from

    // How a shader treats the vertices of one graphic.
    struct Choice {
        std::uint8_t texture = 0;  // which one of its batch
        std::uint8_t field = 0;    // 1: the texture is a distance field
        std::uint8_t saturation = 255;
        std::uint8_t unused = 0;
    };

    // What belongs to a vertex apart from its position, which changes far more often.
    struct Look {
        Vector4 uv;
        Color32 color;
        Choice choice;
    };

    // Indices within a batch that use the same texture.
    struct Run {
        int texture, firstIndex, indexCount;
    };

    struct Batch {
        std::shared_ptr<Material> material;  // none for the default shader
        std::array<std::shared_ptr<Texture>, MaxTextures> textures;
        int textureCount = 0;
        int firstIndex = 0, indexCount = 0;
        int firstRun = 0, runCount = 0;
        int clip = -1;
        Rect clipRect;  // in pixels, when there is a clip
    };

    std::vector<Vector2> positions;  // in pixels of the screen, y up
    std::vector<Look> looks;
    std::vector<std::uint32_t> indices;
    std::vector<Batch> batches;
    std::vector<Run> runs;

    // Each rises with every change, so that only what changed is sent to the card.
    unsigned positionsVersion = 0, looksVersion = 0, indicesVersion = 0;
};

}  // namespace engine
