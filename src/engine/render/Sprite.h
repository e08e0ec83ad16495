// A picture: a part of a texture with a name, a size and borders.
#pragma once
#include <memory>
#include <string>

#include "engine/render/Texture.h"

namespace engine {

class FieldSource;

// Distances from the four edges, in pixels.
struct Edges {
    float left = 0, bottom = 0, right = 0, top = 0;
    bool operator==(const Edges&) const = default;
    void Read(const FieldSource& source);  // "left top right bottom", or fewer as in "24 8"
};

class Sprite {
public:
    // The parts of one. Whatever is left out is taken as a whole, untrimmed, borderless picture.
    struct Parts {
        std::string name;  // the file's name without folder and ending
        std::shared_ptr<Texture> texture;
        Rect textureRect;  // in pixels from the lower left corner; empty = all of it
        Edges trimmed;     // transparent margins that the texture leaves out
        Edges border;      // what keeps its size when the picture is drawn sliced
        Vector2 pivot{0.5f, 0.5f};
    };
    explicit Sprite(Parts parts);
    static std::shared_ptr<Sprite> Create(Parts parts) { return std::make_shared<Sprite>(std::move(parts)); }
    static std::shared_ptr<Sprite> FromTexture(std::shared_ptr<Texture> texture, std::string name = {});

    // What stands in for a picture that is missing: a plate with its name on it.
    static std::shared_ptr<Sprite> Missing(const std::string& name);

    const std::string& Name() const { return parts_.name; }
    Vector2 Size() const { return size_; }  // with its trimmed margins
    const std::shared_ptr<Texture>& GetTexture() const { return parts_.texture; }
    const Rect& TextureRect() const { return parts_.textureRect; }
    const Edges& TrimmedMargins() const { return parts_.trimmed; }
    const Edges& Border() const { return parts_.border; }
    Vector2 Pivot() const { return parts_.pivot; }

    // The texture's part in coordinates from 0 to 1.
    const Rect& Uv() const { return uv_; }

    // The pixel of the whole picture, from its lower left corner; transparent in the trimmed margins and
    // outside.
    Color32 PixelAt(int x, int y) const;

private:
    Parts parts_;
    Vector2 size_;
    Rect uv_;
};

}  // namespace engine
