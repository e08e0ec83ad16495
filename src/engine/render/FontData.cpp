/*
 * Makes distance fields from the glyphs of a font file with FreeType, and keeps sets of them as
 * bytes. GlyphMaker renders a glyph enlarged, looks up the nearest edge for each pixel and
 * averages the signed distances into one byte per field pixel. Bake spreads this over threads,
 * each with a maker of its own, and joins the results into one array in which each glyph knows its
 * offset. Save writes such a set and Load takes it back only if its measures and sizes agree.
 */
#include "engine/render/FontData.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <limits>
#include <stdexcept>
#include <thread>

namespace engine {
namespace {

// Glyphs are drawn larger than their field, so that its distances are true to a fraction of a pixel.
constexpr int Fine = 2;

// For every pixel of a picture the nearest one that is in a set: first along the columns, then along the rows
// as the lower envelope of parabolas. Time grows with the number of pixels only.
class NearestPixels {
public:
    // Leaves in nearest, for each pixel, the number y * width + x of the closest one in the set.
    // The arrays are members so that one glyph after another can reuse their memory.
    template <class IsIn>
    void Find(int width, int height, IsIn isIn) {
        // Beyond any row, so it marks a column without a pixel of the set. Either -Far or Far may
        // remain there, which is why the row pass tests both ends.
        constexpr int Far = 1 << 20;
        nearest.resize(static_cast<std::size_t>(width) * height);
        column_.resize(nearest.size());
        for (int x = 0; x < width; ++x) {
            int last = -Far;
            for (int y = 0; y < height; ++y) {
                if (isIn(x, y)) last = y;
                column_[y * width + x] = last;
            }
            last = Far;
            for (int y = height - 1; y >= 0; --y) {
                if (isIn(x, y)) last = y;
                int& above = column_[y * width + x];
                // On a tie the lower row stays: with pixels at rows 2 and 6, row 4 keeps 2 and row
                // 5 takes 6.
                if (last - y < y - above) above = last;
            }
        }
        peaks_.resize(width);
        from_.resize(width + 1);
        for (int y = 0; y < height; ++y) {
            // The squared distance within column x. Seen from column s of the same row, the pixel
            // it stands for is (s - x)² + rise(x) away, a parabola over s.
            auto rise = [&](int x) {
                float distance = static_cast<float>(column_[y * width + x] - y);
                return distance * distance;
            };
            int count = 0;
            for (int x = 0; x < width; ++x) {
                int found = column_[y * width + x];
                if (found < 0 || found >= height) continue;
                float meets = -std::numeric_limits<float>::infinity();
                while (count > 0) {
                    int peak = peaks_[count - 1];
                    // Where both parabolas are equally high. Peak 0 with rise 9 and column 4 with
                    // rise 1 meet at (1 - 9 + 16) / 8 = 1, where both give 10; right of it column
                    // 4 is nearer.
                    meets = (rise(x) - rise(peak) + static_cast<float>(x * x - peak * peak)) /
                            static_cast<float>(2 * (x - peak));
                    // If the new parabola takes over no later than where the last one began, that
                    // one is lowest nowhere and is dropped. Thus from_ rises from peak to peak.
                    if (meets > from_[count - 1]) break;
                    --count;
                }
                if (count == 0) meets = -std::numeric_limits<float>::infinity();
                peaks_[count] = x;
                from_[count++] = meets;
            }
            // As from_ rises, k never has to go back, and the row takes linear time.
            for (int x = 0, k = 0; x < width; ++x) {
                if (count == 0) {
                    nearest[y * width + x] = -1;
                    continue;
                }
                while (k + 1 < count && from_[k + 1] < static_cast<float>(x)) ++k;
                nearest[y * width + x] = column_[y * width + peaks_[k]] * width + peaks_[k];
            }
        }
    }

    std::vector<int> nearest;  // their numbers, -1 when the set is empty

private:
    std::vector<int> column_, peaks_;
    std::vector<float> from_;
};

}  // namespace

// What a maker works with. Make writes into these two searches although it is const, so a maker
// serves one thread at a time.
struct GlyphMaker::Face {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    NearestPixels outside, inside;

    ~Face() {
        // The face goes first, because closing the library frees its faces too.
        if (face) FT_Done_Face(face);
        if (library) FT_Done_FreeType(library);
    }
};

GlyphMaker::GlyphMaker(const std::string& fontFile, int face) : face_(std::make_unique<Face>()) {
    // FreeType returns 0 for success, so the first failing step ends the chain and throws. The
    // destructor of Face then releases what was opened.
    if (FT_Init_FreeType(&face_->library) ||
        FT_New_Face(face_->library, fontFile.c_str(), face, &face_->face) ||
        FT_Set_Pixel_Sizes(face_->face, 0, FontData::FieldSize * Fine))
        throw std::runtime_error("the font " + fontFile + " can't be read");
}

GlyphMaker::~GlyphMaker() = default;

// How high the middle of a tall glyph lies above the baseline, in field pixels. The H is tried
// when the ideograph doesn't load or has no height.
float GlyphMaker::Middle() const {
    for (char32_t character : {U'国', U'H'})
        if (!FT_Load_Char(face_->face, character, FT_LOAD_NO_HINTING) &&
            face_->face->glyph->metrics.height > 0) {
            const FT_Glyph_Metrics& metrics = face_->face->glyph->metrics;
            // Metrics are in 1/64 of a pixel. With a top at 80 and a height of 92 pixels the glyph
            // spans -12 to 80, its middle is 34, and 17 in the field.
            return static_cast<float>(2 * metrics.horiBearingY - metrics.height) / 2 / 64 / Fine;
        }
    return FontData::FieldSize * 0.38f;
}

// Appends the field to fields, lowest row first. Gives nothing when the font lacks the character
// or can't render it; a blank has an advance but no field.
std::optional<Glyph> GlyphMaker::Make(char32_t character, std::vector<std::uint8_t>& fields) const {
    FT_Face face = face_->face;
    if (character == U'▸') character = U'▶';  // the font lacks the small one
    // Index 0 is the font's own sign for a missing glyph, which must not pass for the character.
    unsigned index = FT_Get_Char_Index(face, character);
    if (index == 0 || FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING) ||
        FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL))
        return std::nullopt;

    Glyph glyph;
    // This advance is in 1/65536 of a pixel and isn't rounded to whole ones.
    glyph.advance = static_cast<float>(face->glyph->linearHoriAdvance) / 65536 / Fine;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    if (bitmap.width == 0 || bitmap.rows == 0) return glyph;

    constexpr int Margin = FontData::Spread * Fine;
    // Rounded up so that no column is lost: 33 pixels need 17 in the field, besides the margins.
    glyph.width = static_cast<std::uint16_t>((bitmap.width + 2 * Margin + Fine - 1) / Fine);
    glyph.height = static_cast<std::uint16_t>((bitmap.rows + 2 * Margin + Fine - 1) / Fine);
    glyph.left = static_cast<float>(face->glyph->bitmap_left - Margin) / Fine;
    glyph.bottom =
        static_cast<float>(face->glyph->bitmap_top - static_cast<int>(bitmap.rows) - Margin) / Fine;
    glyph.field = static_cast<std::uint32_t>(fields.size());

    int width = glyph.width * Fine, height = glyph.height * Fine;
    std::vector<std::uint8_t> cover(static_cast<std::size_t>(width) * height);
    for (int y = 0; y < static_cast<int>(bitmap.rows); ++y) {
        int row = static_cast<int>(bitmap.rows) - 1 - y + Margin;  // the lowest first
        // Rows are pitch bytes apart, which may be more than their width.
        std::memcpy(&cover[static_cast<std::size_t>(row) * width + Margin], bitmap.buffer + y * bitmap.pitch,
                    bitmap.width);
    }

    // A pixel that is covered in part tells where the edge runs through it.
    face_->outside.Find(width, height, [&](int x, int y) { return cover[y * width + x] > 0; });
    face_->inside.Find(width, height, [&](int x, int y) { return cover[y * width + x] < 255; });
    // The signed distance to the edge in enlarged pixels, positive in the ink. An empty pixel 3
    // away from one with cover 0.25 gets 0.25 - 0.5 - 3 = -3.25; a full one at that distance gets
    // 3 + 0.25 - 0.5 = 2.75.
    auto depth = [&](int x, int y) {
        int at = y * width + x;
        float own = static_cast<float>(cover[at]) / 255;
        if (own > 0 && own < 1) return own - 0.5f;
        int nearest = (own > 0 ? face_->inside : face_->outside).nearest[at];
        // There is no edge to measure to, so the pixel counts as a whole margin away.
        if (nearest < 0) return static_cast<float>(own > 0 ? Margin : -Margin);
        const int across = nearest % width - x, along = nearest / width - y;
        float distance = std::hypot(static_cast<float>(across), static_cast<float>(along));
        float theirs = static_cast<float>(cover[nearest]) / 255;
        return own > 0 ? distance + theirs - 0.5f : theirs - 0.5f - distance;
    };
    for (int y = 0; y < height; y += Fine)
        for (int x = 0; x < width; x += Fine) {
            float sum = 0;
            for (int i = 0; i < Fine * Fine; ++i) sum += depth(x + i % Fine, y + i / Fine);
            // Two factors average the pixels, the third turns enlarged pixels into those of the
            // field: four depths of 2 give 8 / 8 = 1.
            float pixels = sum / (Fine * Fine * Fine);
            // The edge is at 128, and Spread pixels to either side change it by 127.
            // Font::EmptyBox uses the same scale.
            float value = 128 + pixels * 127 / FontData::Spread;
            fields.push_back(static_cast<std::uint8_t>(std::clamp(value + 0.5f, 0.0f, 255.0f)));
        }
    return glyph;
}

FontData FontData::Bake(const std::string& fontFile, int face, const std::u32string& characters,
                        std::u32string* missing) {
    std::u32string wanted = characters;
    // Each character is made once, and the order of the result doesn't depend on which thread was
    // faster.
    std::sort(wanted.begin(), wanted.end());
    wanted.erase(std::unique(wanted.begin(), wanted.end()), wanted.end());

    struct Made {
        std::optional<Glyph> glyph;
        std::vector<std::uint8_t> field;
    };
    std::vector<Made> made(wanted.size());
    std::atomic<std::size_t> next = 0;
    // Opened before a thread starts, so an unreadable file throws to the caller from here.
    GlyphMaker first(fontFile, face);
    auto work = [&](const GlyphMaker& maker) {
        // The counter gives each index to one thread, which alone writes that element; no lock is
        // needed.
        for (std::size_t i; (i = next++) < wanted.size();)
            made[i].glyph = maker.Make(wanted[i], made[i].field);
    };
    std::vector<std::thread> threads;
    // Counts from 1 because the calling thread works too. It does everything alone if the number
    // of cores is unknown and reported as 0.
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i)
        threads.emplace_back([&] { work(GlyphMaker(fontFile, face)); });
    work(first);
    for (std::thread& thread : threads) thread.join();

    FontData data;
    data.middle = first.Middle();
    if (missing) missing->clear();
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        std::optional<Glyph>& glyph = made[i].glyph;
        if (!glyph) {
            if (missing) *missing += wanted[i];
            continue;
        }
        // Make counted from the start of its own array; here the offset is that in the common one.
        // Fields of 900 and 1200 bytes start at 0 and 900, the next at 2100.
        glyph->field = static_cast<std::uint32_t>(data.fields.size());
        data.glyphs[wanted[i]] = *glyph;
        data.fields.insert(data.fields.end(), made[i].field.begin(), made[i].field.end());
    }
    return data;
}

namespace {

// The file: this head, a record for each glyph, then the fields.
struct Head {
    char magic[8];
    std::uint32_t fieldSize, spread, glyphs, fields;
    float middle;
};
// Copied as it lies in memory, 4 + 12 + 4 + 4 = 24 bytes without gaps. Another member or order
// makes existing files unreadable.
struct Record {
    std::uint32_t character;
    float advance, left, bottom;
    std::uint16_t width, height;
    std::uint32_t field;
};
constexpr char Magic[8] = {'Z', 'F', 'O', 'N', 'T', '1', 0, 0};

}  // namespace

std::vector<std::uint8_t> FontData::Save() const {
    Head head{{},
              FieldSize,
              Spread,
              static_cast<std::uint32_t>(glyphs.size()),
              static_cast<std::uint32_t>(fields.size()),
              middle};
    std::copy(std::begin(Magic), std::end(Magic), head.magic);
    std::vector<Record> records;
    for (auto& [character, glyph] : glyphs)
        records.push_back(
            {character, glyph.advance, glyph.left, glyph.bottom, glyph.width, glyph.height, glyph.field});
    // The map has no order to rely on; sorted, the same glyphs give the same records.
    std::sort(records.begin(), records.end(),
              [](const Record& a, const Record& b) { return a.character < b.character; });

    std::vector<std::uint8_t> file(sizeof head + records.size() * sizeof(Record) + fields.size());
    std::memcpy(file.data(), &head, sizeof head);
    // An empty vector may have a null pointer, which memcpy must not get even for 0 bytes.
    if (!records.empty())
        std::memcpy(file.data() + sizeof head, records.data(), records.size() * sizeof(Record));
    std::copy(fields.begin(), fields.end(), file.end() - static_cast<std::ptrdiff_t>(fields.size()));
    return file;
}

std::optional<FontData> FontData::Load(std::span<const std::uint8_t> file) {
    Head head;
    if (file.size() < sizeof head) return std::nullopt;
    std::memcpy(&head, file.data(), sizeof head);
    // Reckoned in 64 bits, since 200 million records of 24 bytes would already wrap in 32. As the
    // size must match exactly, the copies below stay within the file.
    std::uint64_t size = sizeof head + std::uint64_t{head.glyphs} * sizeof(Record) + head.fields;
    if (std::memcmp(head.magic, Magic, sizeof Magic) != 0 || head.fieldSize != FieldSize ||
        head.spread != Spread || size != file.size())
        return std::nullopt;

    FontData data;
    data.middle = head.middle;
    data.glyphs.reserve(head.glyphs);
    for (std::uint32_t i = 0; i < head.glyphs; ++i) {
        Record record;
        std::memcpy(&record, file.data() + sizeof head + i * sizeof record, sizeof record);
        // A field must end within the common array, because Font::Place reads width * height bytes
        // from its offset. One of 40 by 50 at 900 needs 2900.
        if (std::uint64_t{record.field} + std::uint64_t{record.width} * record.height > head.fields)
            return std::nullopt;
        data.glyphs[record.character] = {record.advance, record.left,   record.bottom,
                                         record.width,   record.height, record.field};
    }
    data.fields.assign(file.end() - static_cast<std::ptrdiff_t>(head.fields), file.end());
    return data;
}

// Searches the collection once and remembers the answer. If the search fails it is face 0 of the
// same path, and a missing file shows only when a GlyphMaker opens it.
FontFile FontFile::Chinese() {
    static const FontFile found = [] {
        constexpr const char* Path = "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc";
        constexpr std::string_view Family = "Noto Sans CJK SC";
        FontFile file{Path, 0};
        FT_Library library = nullptr;
        if (FT_Init_FreeType(&library)) return file;
        // Enough to open the first face, which then tells how many there are.
        FT_Long count = 1;
        for (int i = 0; i < count; ++i) {
            FT_Face face = nullptr;
            if (FT_New_Face(library, Path, i, &face)) break;
            count = face->num_faces;
            if (face->family_name == Family) file.face = i;
            FT_Done_Face(face);
            // Face 0 is also the starting value, so at i = 0 equality doesn't yet mean that the
            // family was found.
            if (file.face == i && i > 0) break;
        }
        FT_Done_FreeType(library);
        return file;
    }();
    return found;
}

}  // namespace engine
