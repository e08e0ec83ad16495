// The glyphs that texts are drawn with. Used characters gather in one texture.
//
// When it is full a larger one takes its place, or in the end an empty one. Whoever holds coordinates of it
// asks Generation: they hold until it changes. What was seen before may still be drawn from the old one.
#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/render/FontData.h"
#include "engine/render/Texture.h"

namespace engine {

class Font {
public:
    // Characters that the data lacks are made from the font file, when one is given.
    static std::shared_ptr<Font> FromData(FontData data, std::string name,
                                          FontFile rest = FontFile::Chinese());
    static std::shared_ptr<Font> FromFile(FontFile file, std::string name);

    // What texts without a font of their own use. Before one is set it is the installed Chinese font. Texts
    // that are shown follow a change.
    static std::shared_ptr<Font> Default();
    static void SetDefault(std::shared_ptr<Font> font);  // none = as at the start

    const std::string& Name() const { return name_; }

    // Measures are for a size of 1. A line of letters stands in a box of this height, tall enough for every
    // part of them; its middle is that of the ideographs, so that centred text looks centred.
    static constexpr float LineHeight = 1.2f;
    float Descent() const { return LineHeight / 2 - middle_; }

    struct Character {
        float advance = 0;
        Rect place;  // of the quad, from the pen on the baseline
        Rect uv;     // empty for a blank
    };
    // A character that nobody has becomes an empty box.
    const Character& Get(char32_t character);
    const std::shared_ptr<Texture>& GetTexture() const { return texture_; }

    // Rises whenever characters of any font moved, or the default font became another one.
    static unsigned Generation();

    Font(FontData data, std::string name, FontFile rest);
    ~Font();

private:
    Character Place(const Glyph& glyph, const std::uint8_t* field);
    Character EmptyBox();
    GlyphMaker* Maker();

    std::string name_;
    FontData data_;
    FontFile rest_;
    std::unique_ptr<GlyphMaker> maker_;
    float middle_ = 0;
    std::shared_ptr<Texture> texture_;
    int x_ = 0, y_ = 0, rowHeight_ = 0;  // where the next glyph goes
    std::unordered_map<char32_t, Character> characters_;
};

}  // namespace engine
