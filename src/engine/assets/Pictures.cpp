// Sprites and textures out of built pictures. Sprites of one page share its texture.
#include <algorithm>
#include <stdexcept>
#include <unordered_map>

#include "engine/assets/Catalogue.h"
#include "engine/assets/PictureFile.h"
#include "engine/core/Log.h"
#include "engine/render/Sprite.h"

namespace engine {
namespace {

std::shared_ptr<Texture> PageOf(const AssetEntry& entry) {
    static std::unordered_map<std::string, std::weak_ptr<Texture>> pages;
    std::weak_ptr<Texture>& page = pages[entry.file];
    std::shared_ptr<Texture> texture = page.lock();
    if (!texture) {
        const PictureFile picture = PictureFile::Measure(entry.file);
        page = texture = Texture::FromSource(picture.width, picture.height, [file = entry.file] {
            std::vector<std::uint8_t> pixels;
            Guarded("picture", [&] { pixels = PictureFile::Load(file).rgba; });
            return pixels;
        });
    }
    return texture;
}

std::string StemOf(const std::string& address) {
    const std::string name = address.substr(address.rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}

Edges ToEdges(const std::array<int, 4>& sides) {
    return {float(sides[0]), float(sides[1]), float(sides[2]), float(sides[3])};
}

std::shared_ptr<Sprite> LoadSprite(const AssetEntry& entry) {
    const PicturePlace& place = entry.picture;
    return Sprite::Create(
        {.name = StemOf(entry.address),
         .texture = PageOf(entry),
         .textureRect = {float(place.x), float(place.y), float(place.width), float(place.height)},
         .trimmed = ToEdges(place.trimmed),
         .border = ToEdges(place.border)});
}

std::vector<std::uint8_t> WholePicture(Texture& page, const PicturePlace& place, int width, int height) {
    const auto& trimmed = place.trimmed;
    const std::span<const std::uint8_t> from = page.Pixels();
    std::vector<std::uint8_t> pixels(static_cast<std::size_t>(width) * height * 4);
    const int left = std::max(trimmed[0], 0), low = std::max(trimmed[1], 0);
    const int right = width - std::max(trimmed[2], 0), top = height - std::max(trimmed[3], 0);
    for (int row = low; row < top; ++row) {
        const std::ptrdiff_t first = static_cast<std::ptrdiff_t>(place.y + row - trimmed[1]) * page.Width() +
                                     place.x + left - trimmed[0];
        std::copy_n(from.begin() + first * 4, (right - left) * 4,
                    pixels.begin() + (static_cast<std::ptrdiff_t>(row) * width + left) * 4);
    }
    page.LetGo();
    return pixels;
}

// A texture of its own with the whole picture, margins and all.
std::shared_ptr<Texture> LoadTexture(const AssetEntry& entry) {
    const PicturePlace& place = entry.picture;
    const int width = place.trimmed[0] + place.width + place.trimmed[2];
    const int height = place.trimmed[1] + place.height + place.trimmed[3];
    auto texture = Texture::FromSource(width, height, [page = PageOf(entry), place, width, height] {
        return WholePicture(*page, place, width, height);
    });
    texture->Pixels();  // while others wait for it anyway
    return texture;
}

const bool registered = Catalogue::RegisterType<Sprite>(AssetKind::Picture, LoadSprite) &&
                        Catalogue::RegisterType<Texture>(AssetKind::Picture, LoadTexture);

}  // namespace
}  // namespace engine
