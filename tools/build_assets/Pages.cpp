#include "Pages.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/assets/PictureFile.h"
#include "Recipe.h"

namespace {

using engine::AssetEntry;
using engine::PictureFile;
using engine::PicturePlace;

constexpr int Side = 2048;
// Pages are also drawn from copies of half and of a quarter of their size. So that no pixel of these belongs
// to two pictures, each lies on a grid of four, and its outermost pixels are repeated around it.
constexpr int Edge = 4;

int OnGrid(int length) {
    return (length + 2 * Edge + 3) / 4 * 4;
}

std::string FolderOf(const AssetEntry& entry) {
    return entry.address.substr(0, entry.address.rfind('/'));
}

// A page is filled with shelves: rows as high as their first picture.
struct Shelf {
    int y, height, used;
};

struct OpenPage {
    Page page;
    std::vector<Shelf> shelves;

    bool Put(AssetEntry& entry) {
        PicturePlace& place = entry.picture;
        const int width = OnGrid(place.width), height = OnGrid(place.height);
        Shelf* shelf = nullptr;
        for (Shelf& candidate : shelves)
            if (!shelf && height <= candidate.height && candidate.used + width <= Side) shelf = &candidate;
        if (!shelf) {
            const int y = shelves.empty() ? 0 : shelves.back().y + shelves.back().height;
            if (y + height > Side) return false;
            shelf = &shelves.emplace_back(Shelf{y, height, 0});
        }
        place.x = shelf->used + Edge;
        place.y = shelf->y + Edge;
        shelf->used += width;
        page.width = std::max(page.width, shelf->used);
        page.height = std::max(page.height, shelf->y + shelf->height);
        page.entries.push_back(&entry);
        return true;
    }
};

}  // namespace

bool LiesOnPage(const AssetEntry& picture) {
    // With the clear edges of a drawing of 256 or 512 pixels.
    const int largest = picture.address.find("/Spine/") == std::string::npos ? 260 : 516;
    return std::max(picture.picture.width, picture.picture.height) <= largest;
}

std::vector<Page> LayOutPages(std::vector<AssetEntry*> pictures) {
    std::map<std::string, std::vector<AssetEntry*>> groups;
    for (AssetEntry* entry : pictures) groups[FolderOf(*entry)].push_back(entry);

    std::vector<Page> pages;
    for (auto& [folder, group] : groups) {
        std::sort(group.begin(), group.end(), [](const AssetEntry* a, const AssetEntry* b) {
            return std::tuple(-a->picture.height, -a->picture.width, a->address) <
                   std::tuple(-b->picture.height, -b->picture.width, b->address);
        });
        std::vector<OpenPage> open;
        for (AssetEntry* entry : group)
            if (std::none_of(open.begin(), open.end(), [&](OpenPage& page) { return page.Put(*entry); }))
                open.emplace_back().Put(*entry);
        for (OpenPage& page : open) pages.push_back(std::move(page.page));
    }
    return pages;
}

std::string Page::Key() const {
    std::string key = RECIPE;
    for (const AssetEntry* entry : entries)
        key = KeyOf({key, std::filesystem::path(entry->file).stem().string()});
    return key;
}

void Page::Make(const std::filesystem::path& file) const {
    PictureFile page{
        width, height, {}, std::vector<std::uint8_t>(static_cast<std::size_t>(width) * height * 4)};
    for (const AssetEntry* entry : entries) {
        const PictureFile picture = PictureFile::Load(entry->file);
        const PicturePlace& place = entry->picture;
        for (int y = -Edge; y < place.height + Edge; ++y)
            for (int x = -Edge; x < place.width + Edge; ++x) {
                const int fromX = std::clamp(x, 0, place.width - 1),
                          fromY = std::clamp(y, 0, place.height - 1);
                const auto from =
                    picture.rgba.begin() + (static_cast<std::ptrdiff_t>(fromY) * place.width + fromX) * 4;
                std::copy_n(
                    from, 4,
                    page.rgba.begin() + (static_cast<std::ptrdiff_t>(place.y + y) * width + place.x + x) * 4);
            }
    }
    page.Save(file);
}
