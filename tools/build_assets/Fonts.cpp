// A .font source lists characters. They and all that tables and templates use are made ready in the font.
#include <set>

#include "engine/render/FontData.h"
#include "Recipe.h"

namespace {

void AddCharacters(const std::string& utf8, std::set<char32_t>& characters) {
    for (std::size_t at = 0; at < utf8.size();) {
        const auto first = static_cast<unsigned char>(utf8[at++]);
        const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
        char32_t character = more ? first & (0x3F >> more) : first;
        for (int i = 0; i < more && at < utf8.size(); ++i) character = character << 6 | (utf8[at++] & 0x3F);
        if (character >= ' ') characters.insert(character);
    }
}

}  // namespace

std::vector<Job> BakeFont(const Source& source, const std::vector<Source>& all) {
    std::set<char32_t> found;
    AddCharacters(source.text, found);
    for (const Source& other : all)
        if (other.file.extension() == ".json" || other.file.extension() == ".xml")
            AddCharacters(other.text, found);
    const std::u32string characters(found.begin(), found.end());
    const engine::FontFile font = engine::FontFile::Chinese();

    Job job;
    job.entry = {.address = source.address + ".asset", .kind = engine::AssetKind::Font};
    job.key =
        KeyOf({RECIPE,
               font.path,
               std::to_string(std::filesystem::file_size(font.path)),
               {reinterpret_cast<const char*>(characters.data()), characters.size() * sizeof(char32_t)}});
    job.ending = ".glyphs";
    job.make = [font, characters](const std::filesystem::path& file) {
        const std::vector<std::uint8_t> data =
            engine::FontData::Bake(font.path, font.face, characters).Save();
        WriteFile(file, {reinterpret_cast<const char*>(data.data()), data.size()});
    };
    return {job};
}
