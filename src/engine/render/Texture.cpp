/*
 * Keeps pictures as rows of bytes, lowest first, and notes what the graphics card has yet to be
 * told. The bytes come from the caller, a PNG or a callback asked when needed; drawings and stages
 * have none. Readers go through NeedPixels, which fetches whatever is still owed. SetPixels and
 * SetPixelsLater call Keep before they change anything, and MarkChanged then raises the version
 * and widens the band of rows to send.
 */
#include "engine/render/Texture.h"

#include <png.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <iterator>

#include "engine/core/Log.h"
#include "engine/render/Drawing.h"
#include "engine/render/Renderer.h"
#include "engine/render/StageDrawing.h"

namespace engine {

Texture::Texture(int width, int height, Format format, std::vector<std::uint8_t> pixels)
    : width_(width), height_(height), format_(format), pixels_(std::move(pixels)), dirtyTo_(height_) {
    // Bytes that were not given become zero, so a new Rgba texture is fully transparent. All its
    // rows start as dirty.
    pixels_.resize(static_cast<std::size_t>(width_) * height_ * BytesPerPixel());
}

Texture::~Texture() {
    LeaveCard();
}
void Texture::LeaveCard() {
    onCard_ = false;
    // The exchange leaves 0 behind, so a second call forgets no handle twice.
    for (unsigned& card : cards_)
        if (card) Renderer::ForgetTexture(std::exchange(card, 0));
}

std::shared_ptr<Texture> Texture::Create(int width, int height, Format format) {
    return std::shared_ptr<Texture>(new Texture(std::max(width, 1), std::max(height, 1), format, {}));
}

std::shared_ptr<Texture> Texture::FromPixels(int width, int height, std::span<const std::uint8_t> rgba) {
    auto texture = Create(width, height);
    texture->SetPixels(rgba);
    return texture;
}

std::shared_ptr<Texture> Texture::FromPixels(int width, int height, std::vector<std::uint8_t>&& rgba) {
    // Only an exact fit is taken over without a copy. The other way checks the size, logs bytes
    // that don't fit and leaves the texture transparent.
    if (width <= 0 || height <= 0 || rgba.size() != static_cast<std::size_t>(width) * height * 4)
        return FromPixels(width, height, std::span<const std::uint8_t>(rgba));
    return std::shared_ptr<Texture>(new Texture(width, height, Format::Rgba, std::move(rgba)));
}

std::shared_ptr<Texture> Texture::FromBytes(int width, int height, std::span<const std::uint8_t> bytes) {
    auto texture = Create(width, height, Format::OneChannel);
    texture->SetPixels(bytes);
    return texture;
}

std::shared_ptr<Texture> Texture::CreateStage(int width, int height) {
    // Made as 1 x 1 and given its size by hand, so that no full buffer is allocated for pixels
    // that only the card will have.
    auto texture = Create(1, 1);
    texture->width_ = std::max(width, 1);
    texture->height_ = std::max(height, 1);
    texture->pixels_.clear();
    texture->SetStage({.width = texture->width_, .height = texture->height_});
    return texture;
}

void Texture::SetStage(StageDrawing drawing) {
    // An equal drawing leaves version_ and stageDirty_ alone. Bodies are compared with their
    // materialVersion, so the same material in another version counts as a change.
    if (stage_ && *stage_ == drawing) return;
    stage_ = std::make_shared<StageDrawing>(std::move(drawing));
    stageDirty_ = true;
    ++version_;
}

std::shared_ptr<Texture> Texture::FromDrawing(int width, int height, std::shared_ptr<const Drawing> drawing) {
    auto texture = Create(1, 1);
    texture->width_ = std::max(width, 1);
    texture->height_ = std::max(height, 1);
    texture->pixels_.clear();
    texture->drawing_ = std::move(drawing);
    return texture;
}

std::shared_ptr<Texture> Texture::FromMaterial(int width, int height, std::shared_ptr<Material> material) {
    const Vector2 size(width, height);
    auto drawing = std::make_shared<Drawing>();
    // Each corner is stored from 0 to 1 in looks and scaled in positions: at 200 x 100 the corner
    // (1, 1) lies at (200, 100). The two triangles share the diagonal from corner 0 to corner 2.
    for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        drawing->positions.push_back(corner * size);
        drawing->looks.push_back({Vector4(corner, 0, 0), {}, {}});
    }
    drawing->indices = {0, 1, 2, 0, 2, 3};
    drawing->positionsVersion = drawing->looksVersion = drawing->indicesVersion = 1;
    drawing->pieces.push_back({.bounds = {0, 0, width, height}, .indexCount = 6});
    Drawing::Batch& batch = drawing->batches.emplace_back();
    batch.material = std::move(material);
    batch.textures[0] = White();
    batch.textureCount = batch.pieceCount = 1;
    return FromDrawing(width, height, std::move(drawing));
}

std::shared_ptr<Texture> Texture::FromSource(int width, int height, Source source) {
    auto texture = Create(1, 1);
    texture->width_ = std::max(width, 1);
    // Create(1, 1) marked a single row as dirty; here the whole height has to be.
    texture->height_ = texture->dirtyTo_ = std::max(height, 1);
    texture->pixels_.clear();
    texture->source_ = std::move(source);
    return texture;
}

void Texture::NeedPixels() const {
    if (source_ && pixels_.empty()) {
        pixels_ = source_();
        // A short answer is filled up with zeros and a long one cut, because PixelAt and Write
        // count on the full size.
        pixels_.resize(static_cast<std::size_t>(width_) * height_ * BytesPerPixel());
    }
    if (!later_) return;
    // The callback is taken out before it runs, so it runs once even if it reads this texture
    // itself. An empty answer leaves the old pixels standing.
    const std::vector<std::uint8_t> pixels = std::exchange(later_, nullptr)();
    if (!pixels.empty()) Write(laterPart_, pixels);
}

void Texture::LetGo() {
    // Without a source the bytes could not be had again, so they stay. The swap gives the memory
    // back, which clear() need not do.
    if (source_) std::vector<std::uint8_t>().swap(pixels_);
}

void Texture::Keep() {
    // Has to come before the source is dropped, or the pixels outside the changed part would be
    // lost.
    NeedPixels();
    source_ = nullptr;
}

std::span<const std::uint8_t> Texture::Pixels() const {
    NeedPixels();
    return pixels_;
}

std::shared_ptr<Texture> Texture::White() {
    static const auto white = FromPixels(1, 1, std::array<std::uint8_t, 4>{255, 255, 255, 255});
    return white;
}

Color32 Texture::PixelAt(int x, int y) const {
    NeedPixels();
    if (pixels_.empty()) return {0, 0, 0, 0};
    x = std::clamp(x, 0, width_ - 1);
    y = std::clamp(y, 0, height_ - 1);
    const std::uint8_t* pixel = &pixels_[(static_cast<std::size_t>(y) * width_ + x) * BytesPerPixel()];
    if (format_ == Format::Rgba) return {pixel[0], pixel[1], pixel[2], pixel[3]};
    return {pixel[0], 0, 0, 255};
}

void Texture::SetPixels(std::span<const std::uint8_t> pixels) {
    SetPixels(0, 0, width_, height_, pixels);
}

void Texture::SetPixels(int x, int y, int width, int height, std::span<const std::uint8_t> pixels) {
    const Part part{x, y, width, height};
    // Pixels still waiting from SetPixelsLater are written here first, so that the new ones end up
    // on top of them.
    Keep();
    if (!Write(part, pixels)) return;
    // Known at once: what lies below is left out of the very next picture otherwise.
    for (std::size_t i = 3; opaque_ && i < pixels.size(); i += 4) opaque_ = pixels[i] == 255;
    MarkChanged(part);
}

void Texture::SetPixelsLater(int x, int y, int width, int height, Source source) {
    const Part part{x, y, width, height};
    if (part == laterPart_) later_ = nullptr;  // nobody has looked at those before
    // Pixels waiting for a different part are fetched and written now, since only one callback can
    // wait at a time.
    Keep();
    later_ = std::move(source);
    laterPart_ = part;
    MarkChanged(part);
}

bool Texture::Write(const Part& part, std::span<const std::uint8_t> pixels) const {
    const auto& [x, y, width, height] = part;
    std::size_t row = static_cast<std::size_t>(std::max(width, 0)) * BytesPerPixel();
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > width_ || y + height > height_ ||
        pixels.size() != row * height) {
        LogError("{0} bytes at {1}, {2} don't fit into a texture of {3} x {4}", pixels.size(), x, y, width_,
                 height_);
        return false;
    }
    // Rows go one by one, as the texture's may be longer than the part's. In an Rgba texture 100
    // wide, a part 20 wide at 10, 5 puts 80 bytes at offset 2040 and the next 80 at 2440.
    for (int i = 0; i < height; ++i)
        std::memcpy(&pixels_[(static_cast<std::size_t>(y + i) * width_ + x) * BytesPerPixel()],
                    &pixels[row * i], row);
    return true;
}

void Texture::MarkChanged(const Part& part) {
    ++version_;
    // Equal ends mean that no row is dirty, so the band starts afresh. From 0 to 0, rows 10 to 15
    // give just these; rows 2 to 5 then widen it to 2 to 15, unchanged rows between included.
    dirtyFrom_ = dirtyFrom_ == dirtyTo_ ? part.y : std::min(dirtyFrom_, part.y);
    dirtyTo_ = std::max(dirtyTo_, part.y + part.height);
}

// A negative stride in libpng's simple interface means that the lowest row comes first.
std::shared_ptr<Texture> Texture::FromPng(std::span<const std::uint8_t> file, const std::string& name) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    std::shared_ptr<Texture> texture;
    if (png_image_begin_read_from_memory(&image, file.data(), file.size())) {
        image.format = PNG_FORMAT_RGBA;
        texture = Create(static_cast<int>(image.width), static_cast<int>(image.height));
        int stride = texture->width_ * 4;
        if (!png_image_finish_read(&image, nullptr, texture->pixels_.data(), -stride, nullptr))
            texture = nullptr;
    }
    if (!texture) LogError("the picture {0} can't be read: {1}", name, std::string(image.message));
    png_image_free(&image);
    return texture;
}

std::vector<std::uint8_t> Texture::ToPng() const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width_);
    image.height = static_cast<png_uint_32>(height_);
    image.format = format_ == Format::Rgba ? PNG_FORMAT_RGBA : PNG_FORMAT_GRAY;
    image.flags = PNG_IMAGE_FLAG_FAST;
    int stride = -width_ * BytesPerPixel();
    // This is an upper bound, so one pass is enough: the writing sets size to the real length. A
    // failure gives an empty result, by which SavePng knows it.
    std::vector<std::uint8_t> file(PNG_IMAGE_PNG_SIZE_MAX(image));
    png_alloc_size_t size = file.size();
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, Pixels().data(), stride, nullptr)) {
        LogError("a picture can't be packed: {0}", std::string(image.message));
        size = 0;
    }
    file.resize(size);
    return file;
}

bool Texture::SavePng(const std::string& path) const {
    auto bytes = ToPng();
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    // Closed before the test, because buffered bytes may fail only when they are flushed.
    file.close();
    if (bytes.empty() || !file) {
        LogError("the picture {0} can't be written", path);
        return false;
    }
    return true;
}

}  // namespace engine
