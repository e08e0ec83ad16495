#include "engine/render/Sprite.h"

#include <algorithm>
#include <cmath>

#include "engine/render/Font.h"
#include "engine/scene/FieldSource.h"

namespace engine {

void Edges::Read(const FieldSource& source) {
    const auto numbers = ParseNumbers(source.Text(), 4);
    left = numbers[0], top = numbers[1], right = numbers[2], bottom = numbers[3];
}

Sprite::Sprite(Parts parts) : parts_(std::move(parts)) {
    if (!parts_.texture) parts_.texture = Texture::White();
    Vector2 whole(parts_.texture->Width(), parts_.texture->Height());
    Rect& rect = parts_.textureRect;
    if (rect.width <= 0 || rect.height <= 0) rect = {0, 0, whole.x, whole.y};
    const Edges& trimmed = parts_.trimmed;
    size_ = {rect.width + trimmed.left + trimmed.right, rect.height + trimmed.bottom + trimmed.top};
    uv_ = {rect.x / whole.x, rect.y / whole.y, rect.width / whole.x, rect.height / whole.y};
}

std::shared_ptr<Sprite> Sprite::FromTexture(std::shared_ptr<Texture> texture, std::string name) {
    Parts parts;
    parts.texture = std::move(texture);
    parts.name = std::move(name);
    return Create(std::move(parts));
}

Color32 Sprite::PixelAt(int x, int y) const {
    const Rect& rect = parts_.textureRect;
    int column = x - static_cast<int>(parts_.trimmed.left), row = y - static_cast<int>(parts_.trimmed.bottom);
    if (column < 0 || row < 0 || column >= static_cast<int>(rect.width) ||
        row >= static_cast<int>(rect.height))
        return {0, 0, 0, 0};
    return parts_.texture->PixelAt(static_cast<int>(rect.x) + column, static_cast<int>(rect.y) + row);
}

// A cream plate with an ink edge, the name in the middle in as many lines as it takes.
std::shared_ptr<Sprite> Sprite::Missing(const std::string& name) {
    constexpr int Width = 256, Height = 160, Edge = 6, Letter = 24, Spacing = 28, Margin = 16;
    const Color32 cream(255, 244, 220), ink(27, 21, 56);

    std::vector<std::uint8_t> pixels(Width * Height * 4);
    auto paint = [&](int x, int y, const Color32& color, float cover) {
        if (x < 0 || y < 0 || x >= Width || y >= Height) return;
        std::uint8_t* pixel = &pixels[(static_cast<std::size_t>(y) * Width + x) * 4];
        const std::uint8_t channels[] = {color.r, color.g, color.b};
        for (int i = 0; i < 3; ++i)
            pixel[i] = static_cast<std::uint8_t>(pixel[i] + (channels[i] - pixel[i]) * cover);
        pixel[3] = 255;
    };
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            bool edge = std::min({x, y, Width - 1 - x, Height - 1 - y}) < Edge;
            paint(x, y, edge ? ink : cream, 1);
        }

    Font& font = *Font::Default();
    std::vector<std::pair<std::string, float>> lines{{"", 0.0f}};
    for (char byte : name) {
        // Names are addresses: a letter that is none of ASCII is left out.
        if (byte < ' ' || byte > '~') continue;
        float advance = font.Get(static_cast<char32_t>(byte)).advance * Letter;
        if (lines.back().second + advance > Width - 2 * Margin) lines.emplace_back("", 0.0f);
        lines.back().first += byte;
        lines.back().second += advance;
    }
    float baseline = Height / 2.0f + (static_cast<float>(lines.size()) - 1) * Spacing / 2 - Letter * 0.35f;
    for (auto& [line, width] : lines) {
        float pen = (Width - width) / 2;
        for (char byte : line) {
            const Font::Character character = font.Get(static_cast<char32_t>(byte));
            const Texture& field = *font.GetTexture();
            Rect place{pen + character.place.x * Letter, baseline + character.place.y * Letter,
                       character.place.width * Letter, character.place.height * Letter};
            for (int y = static_cast<int>(place.y); character.uv.width > 0 && y < place.Top(); ++y)
                for (int x = static_cast<int>(place.x); x < place.Right(); ++x) {
                    float u = (x + 0.5f - place.x) / place.width, v = (y + 0.5f - place.y) / place.height;
                    if (u < 0 || v < 0 || u > 1 || v > 1) continue;
                    u = (character.uv.x + u * character.uv.width) * field.Width();
                    v = (character.uv.y + v * character.uv.height) * field.Height();
                    float distance = (field.PixelAt(static_cast<int>(u), static_cast<int>(v)).r - 128) *
                                     (FontData::Spread / 127.0f) * Letter / FontData::FieldSize;
                    paint(x, y, ink, std::clamp(distance + 0.5f, 0.0f, 1.0f));
                }
            pen += character.advance * Letter;
        }
        baseline -= Spacing;
    }
    return FromTexture(Texture::FromPixels(Width, Height, pixels), name);
}

}  // namespace engine
