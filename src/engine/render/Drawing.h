// A scene as the graphics card takes it: vertices, indices into them, the piece that each graphic is drawn
// from, and batches of pieces that one draw call can take.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <memory>
#include <vector>

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

namespace engine {

// Whole pixels of the screen, y up; the right and top ones are the first outside.
struct PixelRect {
    int left = 0, low = 0, right = 0, top = 0;

    // All four at once: this is asked for every piece of every picture.
    bool operator==(const PixelRect& other) const { return std::memcmp(this, &other, sizeof other) == 0; }
    bool IsEmpty() const { return right <= left || top <= low; }
    std::int64_t Area() const {
        return IsEmpty() ? 0 : static_cast<std::int64_t>(right - left) * (top - low);
    }
    bool Contains(const PixelRect& other) const {
        return other.right <= right && other.top <= top && other.left >= left && other.low >= low;
    }
    PixelRect Cut(const PixelRect& other) const {
        return {std::max(left, other.left), std::max(low, other.low), std::min(right, other.right),
                std::min(top, other.top)};
    }
    PixelRect Joined(const PixelRect& other) const {
        return {std::min(left, other.left), std::min(low, other.low), std::max(right, other.right),
                std::max(top, other.top)};
    }
};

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

    struct Piece {
        const void* owner = nullptr;  // by whom it is known in the next picture
        std::uint64_t look = 0;       // another number means that it looks different
        PixelRect bounds;             // all that it touches; empty when it can't be seen
        PixelRect solid;              // through which nothing is seen
        int texture = 0;              // which one of its batch
        int firstIndex = 0, indexCount = 0;
    };

    struct Batch {
        std::shared_ptr<Material> material;  // none for the default shader
        std::array<std::shared_ptr<Texture>, MaxTextures> textures;
        int textureCount = 0;
        int firstPiece = 0, pieceCount = 0;
        int clip = -1;
        PixelRect clipRect;  // when there is a clip
        int mask = -1;
        int sheet = -1;
    };

    // What fades as one: it is drawn for itself, as if it didn't fade, and then laid over the rest. One that
    // lies in another is laid on that.
    struct Sheet {
        int parent = -1, depth = 0;
        float alpha = 1;
        PixelRect bounds;
        std::uint64_t look = 0;  // is mixed into that of its pieces
    };

    // A shape that pieces are cut to, and that is cut itself by the one around it.
    struct Mask {
        std::shared_ptr<Material> material;
        std::shared_ptr<Texture> texture;
        int piece = 0;
        int parent = -1, depth = 0;
        float strength = 1;  // undoes the fading of its graphic
    };

    std::vector<Vector2> positions;  // in pixels of the screen, y up
    std::vector<Look> looks;
    std::vector<std::uint32_t> indices;
    std::vector<Piece> pieces;  // in drawing order
    std::vector<Batch> batches;
    std::vector<Mask> masks;
    std::vector<Sheet> sheets;  // parents first
    Color ground{0, 0, 0, 0};   // of a picture that is made from it

    // Each rises with every change, so that only what changed is sent to the card.
    unsigned positionsVersion = 0, looksVersion = 0, indicesVersion = 0;
    // Rises when any piece looks different, comes, goes or moves.
    unsigned version = 0;
};

// A number for contents: each value in turn is mixed into it.
inline std::uint64_t Mix(std::uint64_t number, std::uint64_t value) {
    number = (number ^ value) * 0x9E3779B97F4A7C15;
    return number ^ number >> 32;
}

}  // namespace engine
