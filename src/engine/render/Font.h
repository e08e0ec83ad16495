// The glyphs that texts are drawn with. Used characters gather in a few textures.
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

    // Measures for a size of 1.
    float Ascent() const { return ascent_; }
    float Descent() const { return descent_; }

    struct Character {
        float advance = 0;
        Rect place;  // of the quad, from the pen on the baseline
        Rect uv;
        int page = -1;  // -1 for a blank
    };
    // A character that nobody has becomes an empty box.
    const Character& Get(char32_t character);
    const std::shared_ptr<Texture>& Page(int page) const { return pages_[page].texture; }

    Font(FontData data, std::string name, FontFile rest);
    ~Font();

private:
    struct PageInfo {
        std::shared_ptr<Texture> texture;
        int x = 0, y = 0, rowHeight = 0;  // where the next glyph goes
    };
    Character Place(const Glyph& glyph, const std::uint8_t* field);

    std::string name_;
    FontData data_;
    FontFile rest_;
    std::unique_ptr<GlyphMaker> maker_;
    float ascent_ = 0, descent_ = 0;
    std::vector<PageInfo> pages_;
    std::unordered_map<char32_t, Character> characters_;
};

}  // namespace engine
