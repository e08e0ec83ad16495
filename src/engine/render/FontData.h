// A font made ready at build time: for each character its measures and its distance field, so that nothing
// has to be computed when the app starts.
//
// A distance field is a small picture in which each byte tells how far the glyph's edge is: 128 on the edge,
// more inside, less outside, 255 or 0 at Spread pixels or more. It gives crisp text at every size, and
// outlines.
//
// The asset build calls FontData::Bake with every character of the app's texts and writes Save() into a file.
// The app gives that file's bytes to Font::FromData. A character that was not foreseen is made from the font
// file at run time, in the same way.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

// Measures are in pixels of the field's size (FontData::FieldSize to the em); y is up from the baseline.
struct Glyph {
    float advance = 0;                    // to the next character
    float left = 0, bottom = 0;           // of the field, its margin included
    std::uint16_t width = 0, height = 0;  // of the field; 0 for a blank
    std::uint32_t field = 0;              // where its bytes begin; the lowest row first
};

class FontData {
public:
    static constexpr int FieldSize = 64;
    static constexpr int Spread = 8;

    float middle = 0;  // of the ideographs, above the baseline
    std::unordered_map<char32_t, Glyph> glyphs;
    std::vector<std::uint8_t> fields;

    // Uses several threads. Characters that the font lacks are left out and returned in `missing`.
    static FontData Bake(const std::string& fontFile, int face, const std::u32string& characters,
                         std::u32string* missing = nullptr);

    std::vector<std::uint8_t> Save() const;
    static std::optional<FontData> Load(std::span<const std::uint8_t> file);
};

// Makes single glyphs from a font file.
class GlyphMaker {
public:
    GlyphMaker(const std::string& fontFile, int face);  // throws std::runtime_error when it can't be read
    ~GlyphMaker();
    GlyphMaker(const GlyphMaker&) = delete;

    float Middle() const;
    // Appends the field's bytes; none when the font lacks the character.
    std::optional<Glyph> Make(char32_t character, std::vector<std::uint8_t>& fields) const;

private:
    struct Face;
    std::unique_ptr<Face> face_;
};

// The installed file of Noto Sans CJK SC Bold, and its face in it.
struct FontFile {
    std::string path;
    int face = 0;
    static FontFile Chinese();
};

}  // namespace engine
