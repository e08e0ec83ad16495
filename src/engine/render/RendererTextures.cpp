// What the graphics card has of textures: they are sent when they are first drawn, or ahead of it, and leave
// when others need the room or nobody holds them any more.
#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>
#include <chrono>
#include <cstddef>
#include <deque>
#include <functional>
#include <mutex>
#include <utility>

#include "engine/render/Renderer.h"

namespace engine {
namespace {

// Gives back the lowest alpha of all.
template <bool BlueFirst>
unsigned MultiplyByAlpha(const std::uint8_t* pixels, std::vector<std::uint8_t>& result) {
    unsigned thinnest = 255;
    for (std::size_t i = 0; i < result.size(); i += 4) {
        const unsigned alpha = pixels[i + 3];
        thinnest = std::min(thinnest, alpha);
        for (std::size_t k = 0; k < 3; ++k)
            result[i + (BlueFirst ? 2 - k : k)] =
                static_cast<std::uint8_t>((pixels[i + k] * alpha * 257 + 32896) >> 16);
        result[i + 3] = static_cast<std::uint8_t>(alpha);
    }
    return thinnest;
}

// How much the pixels 2 * place and after it give to the one that takes their place.
std::array<int, 3> Shares(int place, int size) {
    const int half = size / 2;
    return size % 2 ? std::array{half - place, half, place + 1} : std::array{1, 1, 0};
}

// Each pixel becomes the mean of what it covers: of four, or where a side is odd of parts of up to nine.
// Gives back how many rows are left.
int Halve(std::vector<std::uint8_t>& pixels, int width, int rows) {
    const std::size_t row = static_cast<std::size_t>(width) * 4;
    const bool odd = width % 2 || rows % 2;
    const int all = (width % 2 ? width : 2) * (rows % 2 ? rows : 2);
    std::uint8_t* to = pixels.data();
    for (int y = 0; y < rows / 2; ++y) {
        const std::uint8_t* from = pixels.data() + 2 * y * row;
        for (int x = 0; !odd && x < width / 2; ++x, from += 8)
            for (int k = 0; k < 4; ++k)
                *to++ = static_cast<std::uint8_t>(
                    (from[k] + from[k + 4] + from[row + k] + from[row + k + 4] + 2) / 4);
        const auto down = Shares(y, rows);
        for (int x = 0; odd && x < width / 2; ++x, from += 8) {
            const auto across = Shares(x, width);
            std::array<int, 4> sum{};
            for (std::size_t i = 0; i < (rows % 2 ? 3 : 2); ++i)
                for (std::size_t j = 0; j < (width % 2 ? 3 : 2); ++j)
                    for (std::size_t k = 0; k < 4; ++k)
                        sum[k] += down[i] * across[j] * from[i * row + j * 4 + k];
            for (const int value : sum) *to++ = static_cast<std::uint8_t>((value + all / 2) / all);
        }
    }
    return rows / 2;
}

struct Garbage {
    std::mutex mutex;
    std::vector<unsigned> textures;
};
Garbage& TheGarbage() {
    static auto* garbage = new Garbage;  // textures may outlive every static
    return *garbage;
}

// Textures to send before they are drawn.
std::deque<std::weak_ptr<Texture>>& Ahead() {
    static std::deque<std::weak_ptr<Texture>> ahead;
    return ahead;
}

}  // namespace

// Copies of half and of a quarter of the size keep pictures smooth that are drawn small; more would mix
// neighbours on a page. What changes while it is shown is drawn at its own size. A graphics card chooses
// among them for each pixel. Its stand-in is faster with a texture for each, and there its memory is the
// app's own: a picture that can be read again and is only drawn small has no large copy.
unsigned Renderer::Upload(Texture& texture, int copy) {
    if (texture.stage_) return StageCard(texture);
    if (texture.drawing_) return 0;  // nobody has seen it yet, nor does in this picture
    texture.drawn_ = pictures_;
    auto& cards = texture.cards_;
    const bool color = texture.format_ == Texture::Format::Rgba;
    const bool changed = texture.dirtyFrom_ != texture.dirtyTo_;
    texture.changes_ |= changed && texture.onCard_;
    const auto shorter = static_cast<unsigned>(std::min(texture.width_, texture.height_));
    const int smallest = !software_ || !color || texture.changes_
                             ? 0
                             : std::min(Texture::SmallestCopy, static_cast<int>(std::bit_width(shorter)) - 1);
    copy = std::min(copy, smallest);
    if (cards[copy] && !changed) return cards[copy];

    for (int i = smallest + 1; i <= Texture::SmallestCopy; ++i)
        if (cards[i]) ForgetTexture(std::exchange(cards[i], 0));
    const int largest = texture.source_ ? std::min(copy, 1) : 0;
    glActiveTexture(GL_TEXTURE0 + 15);  // apart from those that the batch has bound already
    if (!cards[copy]) AddCopies(texture, largest, smallest);
    SendPixels(texture, largest, smallest);
    if (texture.changes_ && std::exchange(texture.smooth_, false)) {
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    }
    if (!software_) MakeSmooth(texture);
    return cards[copy];
}

// What the card keeps inside, and what it is sent. Without one colours have the same order as in surfaces:
// only from there its processor has a short way.
std::pair<unsigned, unsigned> Renderer::FormatsOf(const Texture& texture) const {
    if (texture.format_ != Texture::Format::Rgba) return {GL_R8, GL_RED};
    return software_ ? std::pair{Bgra, Bgra} : std::pair<unsigned, unsigned>{GL_RGBA8, GL_RGBA};
}

void Renderer::AddCopies(Texture& texture, int largest, int smallest) {
    const std::size_t bytes = static_cast<std::size_t>(texture.width_) * texture.height_ * 4 >> 2 * largest;
    if (texture.source_) MakeRoom(bytes);
    const auto [inside, format] = FormatsOf(texture);
    for (int i = largest; i <= smallest; ++i) {
        unsigned& card = texture.cards_[i];
        if (!card) glGenTextures(1, &card);
        glBindTexture(GL_TEXTURE_2D, card);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
        for (const unsigned filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        for (const unsigned wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        glTexImage2D(GL_TEXTURE_2D, 0, static_cast<int>(inside), texture.width_ >> i, texture.height_ >> i, 0,
                     format, GL_UNSIGNED_BYTE, nullptr);
    }
    if (texture.source_ && !texture.onCard_) readable_.push_back(texture.weak_from_this());
    texture.onCard_ = true;
    texture.smooth_ = false;
    texture.opaque_ = texture.format_ == Texture::Format::Rgba;  // unless its pixels say otherwise
    texture.dirtyFrom_ = 0;
    texture.dirtyTo_ = texture.height_;
}

void Renderer::SendPixels(Texture& texture, int largest, int smallest) {
    const unsigned format = FormatsOf(texture).second;
    const std::size_t stride = static_cast<std::size_t>(texture.width_) * texture.BytesPerPixel();
    const std::uint8_t* pixels = texture.Pixels().data() + stride * texture.dirtyFrom_;
    const int rows = texture.dirtyTo_ - texture.dirtyFrom_;
    const bool color = texture.format_ == Texture::Format::Rgba;
    const auto multiply = software_ ? MultiplyByAlpha<true> : MultiplyByAlpha<false>;
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    auto send = [&](int copy, int row, int count, const std::uint8_t* from) {
        glBindTexture(GL_TEXTURE_2D, texture.cards_[copy]);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, (texture.dirtyFrom_ + row) >> copy, texture.width_ >> copy,
                        count, format, GL_UNSIGNED_BYTE, from);
    };
    if (!color) send(0, 0, rows, pixels);
    // As many rows as fit into a cache, if they can be halved by themselves.
    const bool apart = smallest == 0 || rows % (1 << smallest) == 0;
    const int band = apart ? std::max(static_cast<int>((1 << 19) / stride), 1) * 4 : rows;
    for (int row = 0; color && row < rows; row += band) {
        int count = std::min(band, rows - row);
        scratch_.resize(stride * count);
        texture.opaque_ &= multiply(pixels + stride * row, scratch_) == 255;
        for (int copy = 0; copy <= smallest; ++copy) {
            if (copy > 0) count = Halve(scratch_, texture.width_ >> (copy - 1), count);
            if (copy >= largest) send(copy, row, count, scratch_.data());
        }
    }
    if (!apart) std::vector<std::uint8_t>().swap(scratch_);
    texture.dirtyFrom_ = texture.dirtyTo_ = 0;
    texture.LetGo();
}

// Smaller copies in the texture itself, for shaders that look at it from wherever they like.
void Renderer::MakeSmooth(Texture& texture) {
    if (texture.smooth_ || texture.changes_ || texture.stage_ || texture.format_ != Texture::Format::Rgba)
        return;
    texture.smooth_ = true;
    glActiveTexture(GL_TEXTURE0 + 15);
    glBindTexture(GL_TEXTURE_2D, texture.cards_[0]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, Texture::SmallestCopy);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glGenerateMipmap(GL_TEXTURE_2D);
}

void Texture::SendAhead(const std::shared_ptr<Texture>& texture) {
    constexpr std::size_t Most = 512;  // without a window nobody takes them
    if (!texture || texture->onCard_) return;
    if (Ahead().size() == Most) Ahead().pop_front();
    Ahead().push_back(texture);
}

void Renderer::SendAhead(double seconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    auto& ahead = Ahead();
    while (!ahead.empty()) {
        auto texture = ahead.front().lock();
        ahead.pop_front();
        if (!texture || texture->onCard_) continue;
        Upload(*texture, small_ ? 1 : 0);
        if (std::chrono::steady_clock::now() >= end) return;
    }
}

// What was drawn lately stays. A picture that merely lies on the screen is read again should it have to be
// drawn.
void Renderer::MakeRoom(std::size_t taken) {
    const std::size_t Room = (small_ ? 48 : 96) << 20;
    constexpr unsigned Recent = 4;  // two windows show two pictures each
    std::vector<std::shared_ptr<Texture>> textures;
    for (auto& readable : readable_)
        if (auto texture = readable.lock()) textures.push_back(std::move(texture));
    std::ranges::sort(textures, std::greater(), &Texture::drawn_);
    readable_.clear();
    for (auto& texture : textures) {
        const std::size_t all = static_cast<std::size_t>(texture->width_) * texture->height_ * 4;
        for (int i = 0; i <= Texture::SmallestCopy; ++i)
            if (texture->cards_[i]) taken += all >> 2 * i;
        if (taken <= Room || pictures_ - texture->drawn_ < Recent)
            readable_.push_back(texture);
        else
            texture->LeaveCard();
    }
    DeleteForgotten();
}

void Renderer::ForgetTexture(unsigned number) {
    Garbage& garbage = TheGarbage();
    std::lock_guard lock(garbage.mutex);
    garbage.textures.push_back(number);
}

void Renderer::DeleteForgotten() {
    Garbage& garbage = TheGarbage();
    std::lock_guard lock(garbage.mutex);
    std::erase_if(garbage.textures, [this](unsigned number) {
        auto made = std::ranges::find(made_, number, [](const Made& m) { return m.surface.color; });
        return made != made_.end() && std::exchange(made->needed, false);
    });
    glDeleteTextures(static_cast<int>(garbage.textures.size()), garbage.textures.data());
    garbage.textures.clear();
}

}  // namespace engine
