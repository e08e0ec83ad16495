// Pixels that can be drawn. They stay readable by the program, and reach the graphics card when first drawn.
//
// y is up, as everywhere: the first row of pixels is the lowest. Colours have straight alpha.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/render/Mesh.h"

namespace engine {

struct Drawing;
struct StageDrawing;

class Material;

class Texture : public std::enable_shared_from_this<Texture> {
public:
    enum class Format {
        Rgba,
        OneChannel,     // a shader reads it as red
        DistanceField,  // of letters: drawn as white with sharp edges at every size
    };

    static std::shared_ptr<Texture> Create(int width, int height, Format format = Format::Rgba);
    static std::shared_ptr<Texture> FromPixels(int width, int height, std::span<const std::uint8_t> rgba);
    static std::shared_ptr<Texture> FromPixels(int width, int height, std::vector<std::uint8_t>&& rgba);
    static std::shared_ptr<Texture> FromBytes(int width, int height, std::span<const std::uint8_t> bytes);
    static std::shared_ptr<Texture> White();

    // Pixels that can be had again at any time: they are read when they are needed, and take no memory once
    // the graphics card has them. It lets go of them, too, when others need the room.
    using Source = std::function<std::vector<std::uint8_t>()>;
    static std::shared_ptr<Texture> FromSource(int width, int height, Source source);

    // Compressed pictures; none, and an error line, when it can't be read.
    static std::shared_ptr<Texture> FromPng(std::span<const std::uint8_t> file, const std::string& name);
    std::vector<std::uint8_t> ToPng() const;
    bool SavePng(const std::string& path) const;

    // One that the graphics card draws (Stage.h). The program can't read its pixels.
    static std::shared_ptr<Texture> CreateStage(int width, int height);
    void SetStage(StageDrawing drawing);

    // A drawing for a screen of this size, which the graphics card makes into a picture when it is first
    // seen.
    static std::shared_ptr<Texture> FromDrawing(int width, int height,
                                                std::shared_ptr<const Drawing> drawing);
    // What a material paints on an area of this size, likewise: for what takes long and seldom changes.
    static std::shared_ptr<Texture> FromMaterial(int width, int height, std::shared_ptr<Material> material);

    ~Texture();
    Texture(const Texture&) = delete;

    int Width() const { return width_; }
    int Height() const { return height_; }
    Format GetFormat() const { return format_; }
    int BytesPerPixel() const { return format_ == Format::Rgba ? 4 : 1; }

    // Outside of it the nearest pixel.
    Color32 PixelAt(int x, int y) const;
    std::span<const std::uint8_t> Pixels() const;

    // For those who have read the pixels and don't need them again soon.
    void LetGo();

    // Rises with every change of what it shows: then whatever shows it is drawn again.
    unsigned Version() const { return version_; }

    // Whether nothing can be seen through it. This is found out when the graphics card gets it.
    bool IsOpaque() const { return opaque_; }

    // Replaces all pixels, or a part of them.
    void SetPixels(std::span<const std::uint8_t> pixels);
    void SetPixels(int x, int y, int width, int height, std::span<const std::uint8_t> pixels);
    // The same, but the source is asked only when somebody looks at them, if ever.
    void SetPixelsLater(int x, int y, int width, int height, Source source);

    // Sends it to the graphics card when there is a moment, before it is shown: a large picture takes some
    // milliseconds. Nothing happens to one that nobody holds any more, nor without a window.
    static void SendAhead(const std::shared_ptr<Texture>& texture);

private:
    friend class Renderer;

    Texture(int width, int height, Format format, std::vector<std::uint8_t> pixels);

    int width_, height_;
    Format format_;
    bool opaque_ = false;
    unsigned version_ = 0;
    mutable std::vector<std::uint8_t> pixels_;  // empty while its source can give them
    Source source_;
    struct Part {
        int x = 0, y = 0, width = 0, height = 0;
        bool operator==(const Part&) const = default;
    };
    mutable Source later_;  // has the pixels of this part
    Part laterPart_;

    void NeedPixels() const;
    bool Write(const Part& part, std::span<const std::uint8_t> pixels) const;
    void MarkChanged(const Part& part);
    void Keep();  // what is changed can't be had from its source any more

    // What the graphics card has of it: copies, each half as large as the last, and the rows that it does not
    // know yet.
    static constexpr int SmallestCopy = 2;
    std::array<unsigned, SmallestCopy + 1> cards_{};
    bool onCard_ = false;
    int dirtyFrom_ = 0, dirtyTo_ = 0;
    bool changes_ = false;  // it has only the first copy then
    bool smooth_ = false;   // the first has smaller ones in itself
    void LeaveCard();
    unsigned drawn_ = 0;  // when it was drawn last, in the renderer's count

    std::shared_ptr<StageDrawing> stage_;  // none for a texture with pixels
    bool stageDirty_ = false;
    std::shared_ptr<const Drawing> drawing_;  // until it is a picture
};

}  // namespace engine
