/*
 * Answers for a character with its advance, quad and texture coordinates, and makes its distance
 * field at the first request. Get looks among the characters already placed, then in the baked
 * data, then asks the font file, and settles for a drawn box. Place packs the field into rows of
 * the texture and enlarges or restarts it when the rows run out. A restart empties the map of
 * placed characters, so a reference that Get returned ends with it.
 */
#include "engine/render/Font.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Log.h"
#include "engine/core/Reset.h"

namespace engine {
namespace {

constexpr int PageWidth = 4096, PageHeight = 512, MaxPageHeight = 4096;

unsigned generation = 1;
std::shared_ptr<Font> chosenFont;
const bool resets = Reset::Also([] { Font::SetDefault(nullptr); });

}  // namespace

std::shared_ptr<Font> Font::FromData(FontData data, std::string name, FontFile rest) {
    return std::make_shared<Font>(std::move(data), std::move(name), std::move(rest));
}

std::shared_ptr<Font> Font::FromFile(FontFile file, std::string name) {
    return std::make_shared<Font>(FontData{}, std::move(name), std::move(file));
}

std::shared_ptr<Font> Font::Default() {
    if (chosenFont) return chosenFont;
    static const auto installed = FromFile(FontFile::Chinese(), "Noto Sans CJK SC Bold");
    return installed;
}

void Font::SetDefault(std::shared_ptr<Font> font) {
    // Setting the same font again leaves the generation alone, so coordinates that others hold
    // stay valid.
    if (font == chosenFont) return;
    chosenFont = std::move(font);
    ++generation;
}

unsigned Font::Generation() {
    return generation;
}

Font::Font(FontData data, std::string name, FontFile rest)
    : name_(std::move(name)),
      data_(std::move(data)),
      rest_(std::move(rest)),
      texture_(Texture::Create(PageWidth, PageHeight, Texture::Format::DistanceField)) {
    // A middle of 0 counts as not given. The font file is then opened here already, not at the
    // first lacking character.
    if (data_.middle == 0 && Maker()) data_.middle = Maker()->Middle();
    middle_ = data_.middle / FontData::FieldSize;
}

Font::~Font() = default;

// Opened for the first character that the data lacks.
GlyphMaker* Font::Maker() {
    if (!maker_ && !rest_.path.empty()) try {
            maker_ = std::make_unique<GlyphMaker>(rest_.path, rest_.face);
        } catch (const std::runtime_error& error) {
            LogError("{0}: {1}", name_, std::string(error.what()));
            // Without a path the next call doesn't try again, so a bad file is logged once and
            // lacking characters become boxes.
            rest_.path.clear();
        }
    return maker_.get();
}

const Font::Character& Font::Get(char32_t character) {
    auto found = characters_.find(character);
    if (found != characters_.end()) return found->second;

    Character made;
    if (auto baked = data_.glyphs.find(character); baked != data_.glyphs.end()) {
        made = Place(baked->second, data_.fields.data() + baked->second.field);
    } else {
        std::vector<std::uint8_t> field;
        std::optional<Glyph> glyph;
        if (GlyphMaker* maker = Maker()) glyph = maker->Make(character, field);
        made = glyph ? Place(*glyph, field.data()) : EmptyBox();
    }
    // Stored only after Place, which may halve the coordinates of all stored characters or clear
    // them; the new one already fits the new texture.
    return characters_[character] = made;
}

Font::Character Font::Place(const Glyph& glyph, const std::uint8_t* field) {
    constexpr float Size = FontData::FieldSize;
    Character character{glyph.advance / Size, {}, {}};
    // Blanks keep their advance and take no room in the texture.
    if (glyph.width == 0 || glyph.width > PageWidth) return character;

    // With x_ at 4050 a glyph 60 wide would end at 4110, beyond 4096, so it opens a new row above
    // the tallest glyph of this one.
    if (x_ + glyph.width > PageWidth) {
        x_ = 0;
        y_ += rowHeight_;
        rowHeight_ = 0;
    }
    if (y_ + glyph.height > texture_->Height()) {
        ++generation;
        const auto last = texture_;
        texture_ = Texture::Create(PageWidth, std::min(last->Height() * 2, MaxPageHeight), last->GetFormat());
        if (last->Height() < MaxPageHeight) {
            texture_->SetPixels(0, 0, PageWidth, last->Height(), last->Pixels());
            // The old pixels stay at their place while the height doubles: a glyph at row 256 of
            // 512 had y 0.5 and now has 256 / 1024 = 0.25. Across nothing changes.
            for (auto& [code, placed] : characters_) {
                placed.uv.y /= 2;
                placed.uv.height /= 2;
            }
        } else {
            characters_.clear();
            x_ = y_ = rowHeight_ = 0;
        }
    }
    texture_->SetPixels(x_, y_, glyph.width, glyph.height,
                        {field, static_cast<std::size_t>(glyph.width) * glyph.height});
    auto height = static_cast<float>(texture_->Height());
    character.place = {glyph.left / Size, glyph.bottom / Size, glyph.width / Size, glyph.height / Size};
    character.uv = {static_cast<float>(x_) / PageWidth, static_cast<float>(y_) / height,
                    static_cast<float>(glyph.width) / PageWidth, static_cast<float>(glyph.height) / height};
    x_ += glyph.width;
    rowHeight_ = std::max<int>(rowHeight_, glyph.height);
    return character;
}

Font::Character Font::EmptyBox() {
    constexpr int Side = FontData::FieldSize * 3 / 4, Margin = FontData::Spread, Stroke = 4;
    constexpr int Whole = Side + 2 * Margin;
    std::vector<std::uint8_t> field(Whole * Whole);
    for (int y = 0; y < Whole; ++y)
        for (int x = 0; x < Whole; ++x) {
            // Steps from the outline of the box: 0 on it, positive within, negative in the margin.
            // The line then covers two steps to either side, where inside falls from 2 to 0 and
            // the value to 128, the edge.
            int edge = std::min({x, y, Whole - 1 - x, Whole - 1 - y}) - Margin;
            int inside = Stroke / 2 - std::abs(edge);
            field[y * Whole + x] =
                static_cast<std::uint8_t>(std::clamp(128 + inside * 127 / FontData::Spread, 0, 255));
        }
    // The box is 3/4 wide, so 1/8 stays free on either side. The margin is taken off, so that the
    // outline and not the field stands on the baseline.
    Glyph glyph{FontData::FieldSize, FontData::FieldSize / 8.0f - Margin, -Margin, Whole, Whole};
    return Place(glyph, field.data());
}

}  // namespace engine
