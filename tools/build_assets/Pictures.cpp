// SVG drawings become pixels, drawn in their own size by rsvg-convert.
#include <png.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <regex>
#include <sstream>
#include <stdexcept>

#include "engine/assets/PictureFile.h"
#include "Recipe.h"
#include "Spelling.h"

namespace {

namespace fs = std::filesystem;
using engine::PictureFile;

// What a drawing is made of: names as the drawing says them, "parts/sky.svg", and the files that they mean.
using Included = std::map<fs::path, fs::path>;

// A named file lies beside the drawing or, for what several folders share, beside one of the folders above.
fs::path Seek(const fs::path& folder, const fs::path& name) {
    for (fs::path at = folder; at.has_relative_path(); at = at.parent_path())
        if (fs::exists(at / name)) return at / name;
    return {};
}

// Every file that a drawing includes, and those that these include; the key comes to tell all their texts.
// What is named inside an included file is sought from the drawing's folder, as rsvg-convert does for text
// that it puts in, then from the file's own.
void FindIncluded(const fs::path& folder, const fs::path& own, const std::string& text, Included& found,
                  std::string& key, Spelling& spelling) {
    key = KeyOf({key, text});
    for (const std::string& reference : ValuesOf("href", text)) {
        fs::path name = reference.substr(0, reference.find('#'));
        // Inkscape also names the colour profile of its user's screen.
        if (name.empty() || reference.starts_with("data:") || name.extension() == ".icc") continue;
        fs::path file = Seek(folder, name);
        if (file.empty()) file = Seek(folder, name = (own / name).lexically_normal());
        if (file.empty()) throw std::runtime_error("includes " + reference + ", which is not there");
        if (!found.emplace(name, file).second) continue;
        const std::string part = ReadFile(file);
        spelling.Read(part, name);
        FindIncluded(folder, name.parent_path(), part, found, key, spelling);
    }
}

// What rsvg-convert has left out of the drawing, since it makes no sense to it: each fault is a line and the
// indented ones below it. All else that it tells is harmless, as are properties that only other programs know
// and ids that several files have: they write one into every shape.
std::string FaultsIn(const std::string& told) {
    static const std::regex fault(
        R"(\(?(ignoring|not rendering)|could not parse|Invalid (declaration|rule))"),
        harmless("UnknownProperty|duplicate id");
    std::istringstream lines(told);
    std::string faults;
    bool isFault = false;
    for (std::string line; std::getline(lines, line);) {
        if (!line.starts_with(' '))
            isFault = std::regex_search(line, fault, std::regex_constants::match_continuous) &&
                      !std::regex_search(line, harmless);
        if (isFault) faults += "\n" + line;
    }
    return faults;
}

// "left top right bottom"
std::array<int, 4> BorderOf(const Source& source) {
    const std::vector<std::string> values = ValuesOf("data-nine", source.text);
    if (values.empty()) return {};
    int left, top, right, bottom;
    if (std::sscanf(values[0].c_str(), "%d %d %d %d", &left, &top, &right, &bottom) != 4)
        throw std::runtime_error("data-nine needs four whole numbers: left, top, right, bottom");
    return {left, bottom, right, top};
}

PictureFile ReadPng(const fs::path& file) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&png, file.c_str())) throw std::runtime_error(png.message);
    png.format = PNG_FORMAT_RGBA;
    PictureFile picture{static_cast<int>(png.width), static_cast<int>(png.height), {}, {}};
    picture.rgba.resize(PNG_IMAGE_SIZE(png));
    // A negative stride puts the lowest row first.
    if (!png_image_finish_read(&png, nullptr, picture.rgba.data(), -static_cast<int>(png.width) * 4, nullptr))
        throw std::runtime_error(png.message);
    return picture;
}

// Keeps a narrow clear edge, without which a turned or smaller picture has steps at its sides. Where a
// drawing has no room for it, it lies outside: the margin that is cut off is negative there. Only a side
// where the shape doesn't get narrower is left as it is, since another picture may go on from there.
PictureFile Trim(const PictureFile& whole) {
    constexpr int Kept = 2, Bend = 3;
    const auto isThere = [&](int x, int y) {
        return whole.rgba[(static_cast<std::size_t>(y) * whole.width + x) * 4 + 3] > 0;
    };
    std::vector<int> columns(whole.width), rows(whole.height);  // how many pixels they have
    for (int y = 0; y < whole.height; ++y)
        for (int x = 0; x < whole.width; ++x)
            if (isThere(x, y)) ++columns[x], ++rows[y];

    // How much is cut off at the start of a line of columns or rows.
    const auto margin = [](auto line, auto end) {
        const auto first = std::find_if(line, end, [](int count) { return count > 0; });
        const int clear = static_cast<int>(first - line);
        const bool narrows = end - first > Bend && first[Bend] > first[0] + 1;
        return narrows ? clear - Kept : std::max(clear - Kept, 0);
    };
    if (std::ranges::max(rows) == 0) columns[0] = rows[0] = 1;
    const int left = margin(columns.begin(), columns.end()), right = margin(columns.rbegin(), columns.rend());
    const int bottom = margin(rows.begin(), rows.end()), top = margin(rows.rbegin(), rows.rend());

    PictureFile part{whole.width - left - right, whole.height - bottom - top, {left, bottom, right, top}, {}};
    part.rgba.resize(static_cast<std::size_t>(part.width) * part.height * 4);
    const int from = std::max(left, 0), count = std::min(whole.width, whole.width - right) - from;
    for (int y = std::max(bottom, 0); y < std::min(whole.height, whole.height - top); ++y)
        std::copy_n(
            whole.rgba.begin() + (static_cast<std::ptrdiff_t>(y) * whole.width + from) * 4, count * 4,
            part.rgba.begin() + (static_cast<std::ptrdiff_t>(y - bottom) * part.width + from - left) * 4);
    return part;
}

// Gives clear pixels the colour of their neighbours, which shows when a picture is drawn smaller or between
// pixels.
void SpreadColours(PictureFile& picture) {
    const std::vector<std::uint8_t> from = picture.rgba;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const std::size_t at = (static_cast<std::size_t>(y) * picture.width + x) * 4;
            if (from[at + 3]) continue;
            int sum[4] = {};
            for (int v = std::max(0, y - 1); v <= std::min(picture.height - 1, y + 1); ++v)
                for (int u = std::max(0, x - 1); u <= std::min(picture.width - 1, x + 1); ++u) {
                    const std::uint8_t* near = &from[(static_cast<std::size_t>(v) * picture.width + u) * 4];
                    for (int c = 0; c < 3; ++c) sum[c] += near[c] * near[3];
                    sum[3] += near[3];
                }
            for (int c = 0; c < 3 && sum[3]; ++c)
                picture.rgba[at + c] = static_cast<std::uint8_t>(sum[c] / sum[3]);
        }
}

}  // namespace

std::vector<Job> DrawPicture(const Source& source, const std::vector<Source>& all) {
    Included included;
    std::string key = RECIPE;
    Spelling spelling;
    spelling.Read(source.text, {});
    FindIncluded(source.file.parent_path(), {}, source.text, included, key, spelling);
    spelling.Check();

    Job job;
    job.entry = {.address = source.address + ".png", .kind = engine::AssetKind::Picture};
    job.entry.picture.border = BorderOf(source);
    job.key = key;
    job.ending = ".pix";
    const bool sliced = job.entry.picture.border != std::array<int, 4>{};
    job.make = [included, text = source.text, sliced, name = source.file.filename()](const fs::path& file) {
        // rsvg-convert reads only what lies in a drawing's own folder: all of it is brought together in one.
        const fs::path table = file.parent_path(), drawing = table / "drawing.svg", png = table / "drawn.png";
        WriteFile(drawing, text);
        for (auto& [name, from] : included) {
            fs::create_directories((table / name).parent_path());
            fs::copy_file(from, table / name);
        }
        if (const std::string faults = FaultsIn(RunTool({"rsvg-convert", "-o", png, drawing}));
            !faults.empty())
            throw std::runtime_error(name.string() + ":" + faults);
        PictureFile picture = ReadPng(png);
        // The borders of a sliced picture count from its whole size.
        if (!sliced) picture = Trim(picture);
        SpreadColours(picture);
        picture.Save(file);
    };
    return {job};
}
