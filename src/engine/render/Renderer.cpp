// Drawings become pixels: piece by piece in their order, cut by masks, faded on sheets, and with the shader
// that each material asks for.
#include "engine/render/Renderer.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/FontData.h"

namespace engine {
namespace {

// Positions arrive in pixels of the surface and leave as -1 to 1: on a surface 1920 wide, x = 960
// becomes 960 / 1920 * 2 - 1 = 0. The locations 0 to 3 are those that Upload gives the vertex
// arrays, so both must change together. The choice is flat, as a mix of two picture numbers would
// name a third.
constexpr const char* VertexShader = R"(#version 300 es
layout(location = 0) in vec2 aPosition;
layout(location = 1) in vec4 aUv;
layout(location = 2) in vec4 aColor;
layout(location = 3) in vec4 aChoice;
uniform vec2 screenSize;
out vec4 uv;
out vec4 color;
out vec2 world;
flat out vec4 choice;
void main() {
    uv = aUv;
    color = aColor;
    world = aPosition;
    choice = aChoice;
    gl_Position = vec4(aPosition / screenSize * 2.0 - 1.0, 0.0, 1.0);
}
)";

// Textures are stored multiplied by their alpha, so that filtering leaves no dark rims; Picture undoes it.
// Where a letter's field says "edge", one pixel of the screen goes from nothing to all.
// Pictures are read with high precision: without a card each other one costs a conversion for every pixel.
constexpr const char* FragmentStart = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
in vec4 uv;
in vec4 color;
in vec2 world;
flat in vec4 choice;
out vec4 result;
uniform float _Time;
uniform sampler2D pictures[TEXTURES];
// Mesa's processor has a short way for products of the vertices' colours, and mixes up their parts there.
#define EXACTLY(color) max(color, 0.0)
float Grey(vec3 light) { return dot(light, vec3(0.299, 0.587, 0.114)); }
// Pictures that are drawn down to three quarters of their size are taken from their full size.
#define SHARPER -0.5
vec4 Texel(vec2 place) {
    int which = int(choice.x + 0.5);
#if TEXTURES > 4
    if (which == 7) return texture(pictures[7], place, SHARPER);
    if (which == 6) return texture(pictures[6], place, SHARPER);
    if (which == 5) return texture(pictures[5], place, SHARPER);
    if (which == 4) return texture(pictures[4], place, SHARPER);
#endif
#if TEXTURES > 2
    if (which == 3) return texture(pictures[3], place, SHARPER);
    if (which == 2) return texture(pictures[2], place, SHARPER);
#endif
#if TEXTURES > 1
    if (which == 1) return texture(pictures[1], place, SHARPER);
#endif
    return texture(pictures[0], place, SHARPER);
}
// The graphic's own texture with its colours times their alpha; a letter is white.
vec4 Covered(vec2 place) {
#if LETTERS < 0
    return vec4(1.0);
#elif LETTERS == 0
    return Texel(place);
#else
    vec4 texel = Texel(place);
    if (LETTERS == 2 && choice.y < 0.5) return texel;
    vec2 size = vec2(textureSize(pictures[0], 0));
#if TEXTURES > 1
    int which = int(choice.x + 0.5);
    if (which == 1) size = vec2(textureSize(pictures[1], 0));
#endif
#if TEXTURES > 2
    if (which == 2) size = vec2(textureSize(pictures[2], 0));
    if (which == 3) size = vec2(textureSize(pictures[3], 0));
#endif
#if TEXTURES > 4
    if (which == 4) size = vec2(textureSize(pictures[4], 0));
    if (which == 5) size = vec2(textureSize(pictures[5], 0));
    if (which == 6) size = vec2(textureSize(pictures[6], 0));
    if (which == 7) size = vec2(textureSize(pictures[7], 0));
#endif
    vec2 across = dFdx(place) * size, along = dFdy(place) * size;
    float pixel = sqrt(0.5 * (dot(across, across) + dot(along, along)));
    float inside = (texel.r * 255.0 - 128.0) * (SPREAD / 127.0) + uv.z;
    float cover = clamp(inside / max(pixel, uv.w) + 0.5, 0.0, 1.0);
    return vec4(uv.w > pixel ? cover * cover * (3.0 - 2.0 * cover) : cover);
#endif
}
vec4 Picture(vec2 place) {
    vec4 texel = Covered(place);
    return vec4(texel.rgb / max(texel.a, 0.002), texel.a);
}
)";

// Without a material: the greying is taken from the vertices, and the result is multiplied by its alpha. But
// not where there is no picture: a processor fills such areas several times as fast, as long as the colour
// comes as it is. So it does with a picture that comes AS_IT_IS.
constexpr const char* PlainMain = R"(
void main() {
#if AS_IT_IS
    result = texture(pictures[0], uv.xy);
#else
#if LETTERS < 0
    vec4 picture = color;
#else
    vec4 picture = Covered(uv.xy) * vec4(color.rgb * color.a, color.a);
#endif
#if GREYED
    picture.rgb = EXACTLY(mix(vec3(Grey(picture.rgb)), picture.rgb, choice.z / 255.0));
#endif
#if LETTERS < 0
    result = vec4(picture.rgb, picture.a CUT);
#else
    result = EXACTLY(picture CUT);
#endif
#endif
}
)";
// A material's shader text has to define Paint(). What it returns counts as straight alpha: the
// mask is multiplied into the alpha alone, and DrawIndices asks for blending that by default
// multiplies the colour by it.
constexpr const char* ShaderMain = R"(
void main() { result = EXACTLY(Paint() * vec4(1.0, 1.0, 1.0, 1.0 CUT)); }
)";
// What a mask leaves of a pixel.
constexpr const char* Cut = R"(
uniform sampler2D mask;
uniform float strength;
#define CUT * (strength * texelFetch(mask, ivec2(gl_FragCoord.xy), 0).a)
)";
// Masks and sheets share this unit, which must stay above those of the pictures and of a
// material's own textures; SetProperties counts the latter up from the last picture.
constexpr int MaskUnit = 14;

// With more texels for a pixel, along and across, a picture's copy of half the size is drawn.
constexpr float Coarse = 1.7f;

// Lays one surface over another, pixel on pixel: one triangle covers them all.
constexpr const char* SheetVertexShader = R"(#version 300 es
void main() { gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 0.0, 1.0); }
)";
// The sheet's colours are already multiplied by their alpha, so the strength scales all four
// parts: (0.4, 0, 0, 0.4) at 0.5 gives (0.2, 0, 0, 0.2). The same pixel is fetched as is written,
// so a sheet may be larger than its target but must share the lower left corner.
constexpr const char* SheetShader = R"(#version 300 es
precision highp float;
uniform sampler2D sheet;
uniform float strength;
out vec4 result;
void main() { result = strength * texelFetch(sheet, ivec2(gl_FragCoord.xy), 0); }
)";

// OpenGL takes places in its buffers as pointers.
const void* Offset(std::size_t bytes) {
    return reinterpret_cast<const void*>(bytes);  // NOLINT(performance-no-int-to-ptr)
}

// The factors and operations that materials name by number.
unsigned BlendFactor(float number, unsigned otherwise) {
    switch (static_cast<int>(number)) {
        case 0:
            return GL_ZERO;
        case 1:
            return GL_ONE;
        case 2:
            return GL_DST_COLOR;
        case 3:
            return GL_SRC_COLOR;
        case 4:
            return GL_ONE_MINUS_DST_COLOR;
        case 5:
            return GL_SRC_ALPHA;
        case 6:
            return GL_ONE_MINUS_SRC_COLOR;
        case 7:
            return GL_DST_ALPHA;
        case 8:
            return GL_ONE_MINUS_DST_ALPHA;
        case 9:
            return GL_SRC_ALPHA_SATURATE;
        case 10:
            return GL_ONE_MINUS_SRC_ALPHA;
        default:
            return otherwise;
    }
}
unsigned BlendOperation(float number) {
    switch (static_cast<int>(number)) {
        case 1:
            return GL_FUNC_SUBTRACT;
        case 2:
            return GL_FUNC_REVERSE_SUBTRACT;
        case 3:
            return GL_MIN;
        case 4:
            return GL_MAX;
        default:
            return GL_FUNC_ADD;
    }
}

void SetBlending(const Material* material, bool multiplied) {
    // Straight red at half alpha, (1, 0, 0, 0.5), is multiplied to 0.5 here. Already multiplied,
    // (0.5, 0, 0, 0.5), it must go in with GL_ONE, or it would end at 0.25.
    unsigned source = multiplied ? GL_ONE : GL_SRC_ALPHA, target = GL_ONE_MINUS_SRC_ALPHA,
             operation = GL_FUNC_ADD;
    if (material && material->Has("_SrcBlend")) source = BlendFactor(material->GetFloat("_SrcBlend"), source);
    if (material && material->Has("_DstBlend")) target = BlendFactor(material->GetFloat("_DstBlend"), target);
    if (material && material->Has("_BlendOp")) operation = BlendOperation(material->GetFloat("_BlendOp"));
    glEnable(GL_BLEND);
    glBlendEquationSeparate(operation, GL_FUNC_ADD);
    // Light covers nothing, or it would darken what a sheet is laid over.
    const bool covers = target == GL_ONE_MINUS_SRC_ALPHA;
    // Where it covers, alpha gathers: 0.5 over 0.5 gives 0.5 + 0.5 * 0.5 = 0.75. With another
    // target factor the surface keeps the alpha it had.
    glBlendFuncSeparate(source, target, covers ? GL_ONE : GL_ZERO, covers ? GL_ONE_MINUS_SRC_ALPHA : GL_ONE);
}

// Whether an upright rectangle, of which these are three corners and their places in the picture, shows one
// pixel of the picture in each of the screen's: then there is nothing to mix.
bool LiesOnPixels(Vector2 a, Vector2 b, Vector2 c, Vector2 aPlace, Vector2 bPlace, Vector2 cPlace) {
    constexpr float Near = 0.02f;
    auto near = [](Vector2 x, Vector2 y) { return std::abs(x.x - y.x) < Near && std::abs(x.y - y.y) < Near; };
    // The corners may go up first or sideways first. The comparison is exact, so a rectangle that
    // is turned even slightly gets filtered, whatever the length of its sides.
    const bool upright = (a.x == b.x && b.y == c.y) || (a.y == b.y && b.x == c.x);
    // Corners at (10, 20) and (10, 52) with places (0, 0) and (0, 32) pass, as both steps are 32.
    // Steps are compared by size alone, so a mirrored picture passes too. Only the first corner is
    // tested against the grid; the equal steps do the rest.
    return upright && near(a, glm::round(a)) && near(aPlace, glm::round(aPlace)) &&
           near(glm::abs(b - a), glm::abs(bPlace - aPlace)) &&
           near(glm::abs(c - b), glm::abs(cPlace - bPlace));
}

}  // namespace

Renderer& Renderer::The() {
    // Made at the first call, which needs a current OpenGL context for glGetString, and never
    // deleted, so no OpenGL call is left for the program's end.
    static auto* renderer = [] {
        auto* made = new Renderer;
        const std::string& name = made->cardName_ = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        made->software_ =
            name.find("llvmpipe") != std::string::npos || name.find("softpipe") != std::string::npos;
        return made;
    }();
    return *renderer;
}

int Renderer::LargestTexture() {
    int side = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &side);
    return side;
}

Surface Renderer::MakeSurface(int width, int height) {
    Surface surface{0, 0, width, height};
    glGenTextures(1, &surface.color);
    glBindTexture(GL_TEXTURE_2D, surface.color);
    if (software_) {
        // Into a surface with this order of colours a processor fills plain areas several times as fast.
        glTexImage2D(GL_TEXTURE_2D, 0, Bgra, width, height, 0, Bgra, GL_UNSIGNED_BYTE, nullptr);
        // The texture has a single level. Without this limit and a filter that needs no smaller
        // copies it would count as incomplete, and reading it would give black.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    } else {
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    }
    glGenFramebuffers(1, &surface.frame);
    glBindFramebuffer(GL_FRAMEBUFFER, surface.frame);
    // Frame and texture are left bound, and MakePicture relies on that when it sets its filters.
    // The pixels are undefined until someone clears them.
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, surface.color, 0);
    return surface;
}

void Renderer::FreeSurface(Surface& surface) {
    glDeleteFramebuffers(1, &surface.frame);
    glDeleteTextures(1, &surface.color);
    surface = {};
}

void Renderer::MakeAsLarge(Surface& surface, const Surface& as) {
    // Both sides must suffice. An 800 by 600 surface asked to serve one of 600 by 800 is replaced
    // by one of exactly that size, and what was drawn on it is lost. A larger one is used from its
    // lower left corner.
    if (surface.width >= as.width && surface.height >= as.height) return;
    FreeSurface(surface);
    surface = MakeSurface(as.width, as.height);
}

void Renderer::Clear(const Surface& surface, const Color& color, const PixelRect& area) {
    // The frame and the scissor stay set after the clearing. PrepareMask draws its shape with
    // both, and TurnTo leaves the new sheet's frame as the target.
    glBindFramebuffer(GL_FRAMEBUFFER, surface.frame);
    glEnable(GL_SCISSOR_TEST);
    glScissor(area.left, area.low, area.right - area.left, area.top - area.low);
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Renderer::Draw(const Surface& surface, const Color& background,
                    std::initializer_list<const Drawing*> drawings, const std::vector<PixelRect>& areas) {
    DeleteForgotten();
    ++pictures_;
    small_ = static_cast<float>(surface.height) * Coarse < 1080;
    for (const Drawing* drawing : drawings) {
        DrawStages(*drawing);
        MakePictures(*drawing);
    }
    for (const PixelRect& area : areas) {
        // Whatever fills the area is the ground of all that follows; what was there before can't be seen.
        const Drawing* groundDrawing = nullptr;
        const Drawing::Piece* ground = nullptr;
        // There is no break: the last piece that fills the area wins, and it is the topmost. With
        // a full background and a full dialog over it, drawing starts at the dialog.
        for (const Drawing* drawing : drawings)
            for (const Drawing::Piece& piece : drawing->pieces)
                if (!piece.solid.IsEmpty() && !piece.bounds.IsEmpty() && piece.solid.Cut(area) == area) {
                    groundDrawing = drawing;
                    ground = &piece;
                }
        if (!ground) Clear(surface, background, area);
        glBindFramebuffer(GL_FRAMEBUFFER, surface.frame);
        glEnable(GL_SCISSOR_TEST);
        bool hidden = ground != nullptr;
        for (const Drawing* drawing : drawings) {
            const bool first = drawing == groundDrawing;
            // Drawings before the ground's are skipped, the ground's own starts at the ground
            // piece, and those after it are drawn whole: with the ground in the second of three,
            // the first is left out.
            hidden &= !first;
            if (hidden || drawing->pieces.empty()) continue;
            DrawArea(surface, *drawing, area, first ? static_cast<int>(ground - drawing->pieces.data()) : 0);
        }
    }
    glDisable(GL_SCISSOR_TEST);
    glBindVertexArray(0);
}

void Renderer::MakePictures(const Drawing& drawing) {
    auto make = [this](Texture& texture, const Material* material) {
        // MakePicture empties drawing_, so a texture shared by many pieces is drawn once.
        if (texture.drawing_) MakePicture(texture);
        if (!material) return;
        for (const auto& [name, value] : material->values_)
            if (value.texture && value.texture->drawing_) MakePicture(*value.texture);
    };
    for (const Drawing::Mask& mask : drawing.masks) make(*mask.texture, mask.material.get());
    for (const Drawing::Batch& batch : drawing.batches)
        for (int i = batch.firstPiece; i < batch.firstPiece + batch.pieceCount; ++i)
            if (const Drawing::Piece& piece = drawing.pieces[i]; !piece.bounds.IsEmpty())
                make(*batch.textures[piece.texture], batch.material.get());
}

void Renderer::MakePicture(Texture& texture) {
    // A surface that is no longer needed is taken over, and kept as it is when the size fits; the
    // list grows only when all are needed.
    auto made = std::ranges::find(made_, false, &Made::needed);
    if (made == made_.end()) made = made_.emplace(made_.end());
    made->needed = true;
    Surface& surface = made->surface;
    if (surface.width != texture.width_ || surface.height != texture.height_) {
        FreeSurface(surface);
        surface = MakeSurface(texture.width_, texture.height_);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    }
    texture.cards_[0] = surface.color;
    texture.onCard_ = true;
    texture.changes_ = true;  // no pixels to make copies from
    texture.dirtyFrom_ = texture.dirtyTo_ = 0;

    // Taken out before it is drawn: the texture no longer counts as waiting, and the local pointer
    // keeps the drawing alive to the end of the function.
    const auto drawing = std::exchange(texture.drawing_, nullptr);
    const PixelRect all{0, 0, surface.width, surface.height};
    Clear(surface, drawing->ground, all);
    DrawArea(surface, *drawing, all);
    // Buffers are found by the drawing's address. They go before the drawing can, or a later
    // drawing at the same address would get its buffers.
    ForgetDrawing(*drawing);
}

void Renderer::DrawArea(const Surface& surface, const Drawing& drawing, const PixelRect& area,
                        int firstPiece) {
    glViewport(0, 0, surface.width, surface.height);
    glDisable(GL_CULL_FACE);
    glDisable(GL_DEPTH_TEST);
    glBindVertexArray(Upload(drawing).array);
    // A mask's surface holds its shape for one area of one drawing, and the numbers count within
    // that drawing, so nothing kept from the last call may be reused.
    for (MaskSurface& mask : masks_) mask.shown = -1;
    for (const Drawing::Batch& batch : drawing.batches) DrawBatch(surface, drawing, batch, area, firstPiece);
    // Lays down the sheets that are still open, so that the next call begins with none.
    TurnTo(surface, drawing, -1, area);
    // A sampler left on unit 0 would overrule the filters of the next texture bound there.
    glBindSampler(0, 0);
}

// Pieces that touch the area are drawn together as far as they follow each other.
void Renderer::DrawBatch(const Surface& surface, const Drawing& drawing, const Drawing::Batch& batch,
                         const PixelRect& area, int firstPiece) {
    const PixelRect cut = batch.clip < 0 ? area : area.Cut(batch.clipRect);
    if (cut.IsEmpty()) return;
    Paint paint{batch.material.get(), batch.textureCount, batch.mask >= 0,
                batch.mask >= 0 ? drawing.masks[batch.mask].strength : 1};
    bool prepared = false;
    const Drawing::Piece* first = nullptr;
    const Drawing::Piece* last = nullptr;
    Simple how;
    // Draws the pieces gathered so far. Sheet, mask and textures are prepared with the first real
    // draw, so a batch without a visible piece opens no sheet and draws no mask.
    auto draw = [&] {
        if (!first) return;
        if (!std::exchange(prepared, true)) {
            // The order counts. Turning to a sheet may lay another down, which uses the mask's
            // unit, so the mask comes after it. A mask that is drawn anew sets its own scissor and
            // binds its picture to unit 0, so the batch's scissor and pictures come last.
            TurnTo(surface, drawing, batch.sheet, area);
            if (paint.masked) PrepareMask(surface, drawing, batch.mask, area);
            glScissor(cut.left, cut.low, cut.right - cut.left, cut.top - cut.low);
            for (int i = 0; !software_ && i < batch.textureCount; ++i) Bind(i, *batch.textures[i]);
        }
        if (software_) BindSimply(how, paint);
        // One call covers the indices from the first piece to the last. Nothing unseen lies
        // between them, since an unseen piece ends the run.
        DrawKinds(surface, drawing, paint, first->firstIndex,
                  last->firstIndex + last->indexCount - first->firstIndex);
        first = nullptr;
    };
    for (int i = std::max(batch.firstPiece, firstPiece); i < batch.firstPiece + batch.pieceCount; ++i) {
        const Drawing::Piece& piece = drawing.pieces[i];
        const bool seen = !piece.bounds.Cut(cut).IsEmpty();
        const Simple next =
            seen && software_ ? SimpleWay(drawing, piece, *batch.textures[piece.texture]) : how;
        // The run is ended before `how` changes, as it must be drawn in its own way. On a card the
        // way stays the same and gaps alone split runs: seen, seen, unseen, seen makes two calls.
        if (!seen || next != how) draw();
        if (!seen) continue;
        how = next;
        if (!first) first = &piece;
        last = &piece;
    }
    draw();
}

// A processor computes every branch of a shader and every level of a texture that is looked at, while more
// draw calls cost it nothing. So it is told beforehand what a graphic needs.
Renderer::Simple Renderer::SimpleWay(const Drawing& drawing, const Drawing::Piece& piece, Texture& texture) {
    Simple way{&texture, texture.GetFormat() == Texture::Format::DistanceField};
    const std::uint32_t* corner = &drawing.indices[piece.firstIndex];
    way.greyed = drawing.looks[*corner].choice.saturation < 255;
    if (way.letters || &texture == Texture::White().get()) return way;
    way.asItIs = !way.greyed && std::all_of(corner, corner + piece.indexCount, [&](std::uint32_t number) {
        return drawing.looks[number].color == Color32(255, 255, 255, 255);
    });
    // Texels for one pixel, along and across at once: from the first triangle that has any size.
    auto area = [](Vector2 a, Vector2 b, Vector2 c) {
        // Twice the triangle's area; as two such areas are compared, the factor falls out.
        return std::abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x));
    };
    const Vector2 size(texture.width_, texture.height_);
    for (int i = 0; i + 2 < piece.indexCount; i += 3, corner += 3) {
        const auto &a = drawing.positions[corner[0]], &b = drawing.positions[corner[1]],
                   &c = drawing.positions[corner[2]];
        const float pixels = area(a, b, c);
        if (pixels < 0.01f) continue;
        auto texel = [&](int k) { return Vector2(drawing.looks[corner[k]].uv) * size; };
        const float texels = area(texel(0), texel(1), texel(2));
        // The limits are 1.7 * 1.7 = 2.89 texels a pixel and four times that, 11.56. A picture of
        // 400 by 400 shown at 200 by 200 has 4 and takes level 1; at 100 by 100 it has 16 and
        // takes level 2.
        if (texels > Coarse * Coarse * pixels) way.level = texels > 4 * Coarse * Coarse * pixels ? 2 : 1;
        // Only of pictures that never change there surely are copies, and only of some sizes they are exactly
        // as large as they should be.
        const bool even = ((texture.width_ | texture.height_) & ((1 << way.level) - 1)) == 0;
        // With six indices the piece is taken for one rectangle and judged by its first triangle.
        // The picture's size must divide without rest: at level 2, 300 by 200 does and 302 by 200
        // does not, as 302 & 3 is 2.
        if (piece.indexCount == 6 && even && (way.level == 0 || texture.source_)) {
            const float part = 1.0f / static_cast<float>(1 << way.level);
            way.exact = LiesOnPixels(a, b, c, texel(0) * part, texel(1) * part, texel(2) * part);
        }
        break;
    }
    return way;
}

void Renderer::Bind(int unit, Texture& texture, int copy) {
    unsigned number = Upload(texture, copy);
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, number);
}

void Renderer::BindSimply(const Simple& way, Paint& paint) {
    paint.textures = 1;
    // The numbers that the shader knows as LETTERS: 1 for a distance field, -1 for no picture at
    // all, 0 for a picture. Its 2, where a vertex decides by choice.y, isn't used here.
    paint.letters = way.letters ? 1 : way.texture == Texture::White().get() ? -1 : 0;
    paint.greyed = way.greyed;
    // The shader's short way reads nothing but the texture, so a mask would be lost. A material
    // brings its own main function, and its result has to be blended, which `covers` would turn
    // off.
    paint.asItIs = way.asItIs && !paint.material && !paint.masked;
    paint.covers = false;
    if (paint.letters < 0) {
        Upload(*way.texture);  // so that it is known to be solid
        return;
    }
    Bind(0, *way.texture, way.level);
    paint.covers = paint.asItIs && way.texture->IsOpaque();
    // Both are made at once, [0] linear and [1] nearest. A bound sampler overrules the texture's
    // own filters, so one texture can be drawn exactly here and smoothly there. Neither looks at
    // smaller copies: SimpleWay has chosen the level.
    if (!samplers_[0]) {
        glGenSamplers(static_cast<int>(samplers_.size()), samplers_.data());
        for (const bool exact : {false, true}) {
            const unsigned sampler = samplers_[exact];
            for (const unsigned filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
                glSamplerParameteri(sampler, filter, exact ? GL_NEAREST : GL_LINEAR);
            for (const unsigned wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
                glSamplerParameteri(sampler, wrap, GL_CLAMP_TO_EDGE);
        }
    }
    glBindSampler(0, samplers_[way.exact]);
}

// Binds the shape's surface, drawn for the whole area: what it cuts may come in several batches.
void Renderer::PrepareMask(const Surface& surface, const Drawing& drawing, int number,
                           const PixelRect& area) {
    const Drawing::Mask& mask = drawing.masks[number];
    if (masks_.size() <= static_cast<std::size_t>(mask.depth)) masks_.resize(mask.depth + 1);
    if (masks_[mask.depth].shown != number) {
        masks_[mask.depth].shown = number;
        // This reference is used after the recursive call below, which relies on a parent's depth
        // being less than that of its mask: then masks_ is long enough already and does not move.
        Surface& own = masks_[mask.depth].surface;
        MakeAsLarge(own, surface);
        const bool cut = mask.parent >= 0;
        // The parent comes before the clearing: if drawn anew it leaves its own frame and scissor
        // set, and in any case its shape on the mask's unit, where this shape's program reads it.
        // So a nested shape is already cut by all above it.
        if (cut) PrepareMask(surface, drawing, mask.parent, area);
        Clear(own, {0, 0, 0, 0}, area);
        const Drawing::Piece& piece = drawing.pieces[mask.piece];
        Paint paint{mask.material.get(), 1, cut, cut ? drawing.masks[mask.parent].strength : 1};
        BindSimply(SimpleWay(drawing, piece, *mask.texture), paint);
        DrawIndices(surface, paint, piece.firstIndex, piece.indexCount);
        // SimpleWay is used for masks on a card too. There a batch's pictures keep their own
        // filters, so the sampler must go.
        glBindSampler(0, 0);
        glBindFramebuffer(GL_FRAMEBUFFER, Target(surface, drawing));
    }
    glActiveTexture(GL_TEXTURE0 + MaskUnit);
    glBindTexture(GL_TEXTURE_2D, masks_[mask.depth].surface.color);
}

unsigned Renderer::Target(const Surface& surface, const Drawing& drawing) const {
    return sheet_ < 0 ? surface.frame : sheets_[drawing.sheets[sheet_].depth].frame;
}

// All is drawn in order. So a sheet is finished when something comes that isn't on it, and one surface serves
// all sheets of the same depth.
void Renderer::TurnTo(const Surface& surface, const Drawing& drawing, int sheet, const PixelRect& area) {
    // No sheet counts as depth -1, so turning to -1 lays everything down. From B to C, both of
    // depth 1 on A: B is laid down, A stays since 0 is less than 1, and C is opened. If the sheet
    // left open is no parent of the next, the call for the parent lays it down.
    auto depth = [&](int number) { return number < 0 ? -1 : drawing.sheets[number].depth; };
    while (sheet_ != sheet && depth(sheet_) >= depth(sheet)) LayDown(surface, drawing, area);
    if (sheet_ == sheet) return;
    const Drawing::Sheet& next = drawing.sheets[sheet];
    // The parents are opened first, since an opening leaves its frame bound and the last must be
    // this sheet's.
    TurnTo(surface, drawing, next.parent, area);
    sheet_ = sheet;
    sheets_.resize(std::max(sheets_.size(), static_cast<std::size_t>(next.depth) + 1));
    MakeAsLarge(sheets_[next.depth], surface);
    Clear(sheets_[next.depth], {0, 0, 0, 0}, area.Cut(next.bounds));
}

void Renderer::LayDown(const Surface& surface, const Drawing& drawing, const PixelRect& area) {
    const Drawing::Sheet& sheet = drawing.sheets[sheet_];
    // Changed first, so that Target names what lies beneath: the parent sheet, or the surface.
    sheet_ = sheet.parent;
    glBindFramebuffer(GL_FRAMEBUFFER, Target(surface, drawing));
    const PixelRect part = area.Cut(sheet.bounds);
    glScissor(part.left, part.low, part.right - part.left, part.top - part.low);
    if (!layDown_.number) {
        layDown_.number = Link(SheetVertexShader, SheetShader, "of sheets");
        layDown_.strength = glGetUniformLocation(layDown_.number, "strength");
        glUseProgram(layDown_.number);
        glUniform1i(glGetUniformLocation(layDown_.number, "sheet"), MaskUnit);
    }
    glUseProgram(layDown_.number);
    glUniform1f(layDown_.strength, sheet.alpha);
    glActiveTexture(GL_TEXTURE0 + MaskUnit);
    glBindTexture(GL_TEXTURE_2D, sheets_[sheet.depth].color);
    SetBlending(nullptr, true);
    // The corners come from gl_VertexID, so the bound arrays aren't read. (-1, -1), (3, -1) and
    // (-1, 3) enclose the whole viewport, and the scissor cuts it down to the sheet's part.
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

// A shader that asks for the KIND of its graphic's parts has a program for each where a processor does the
// drawing.
void Renderer::DrawKinds(const Surface& surface, const Drawing& drawing, Paint paint, int first, int count) {
    if (!software_ || !paint.material ||
        paint.material->GetShader()->Text().find("KIND") == std::string::npos)
        return DrawIndices(surface, paint, first, count);
    auto kindAt = [&](int index) {
        return static_cast<int>(std::lround(drawing.looks[drawing.indices[index]].uv.z));
    };
    // Kinds 0, 0, 1 for three triangles make two calls, with 6 and 3 indices. The first triangle
    // of a run matches its own kind, so the loop moves on. Paint is a copy, and the caller's kind
    // stays as it was.
    for (int from = first, to = first; from < first + count; from = to) {
        paint.kind = kindAt(from);
        while (to < first + count && kindAt(to) == paint.kind) to += 3;
        DrawIndices(surface, paint, from, to - from);
    }
}

void Renderer::DrawIndices(const Surface& surface, const Paint& paint, int first, int count) {
    const Program& program = ProgramFor(paint);
    glUseProgram(program.number);
    glUniform2f(program.screen, static_cast<float>(surface.width), static_cast<float>(surface.height));
    if (program.time >= 0) glUniform1f(program.time, static_cast<float>(Clock::UnscaledTime()));
    if (program.strength >= 0) glUniform1f(program.strength, paint.strength);
    // An opaque picture replaces what is there. Otherwise plain graphics with a picture come out
    // multiplied by their alpha, while materials and plain colours come with straight alpha, and
    // the blending has to match.
    if (paint.covers)
        glDisable(GL_BLEND);
    else
        SetBlending(paint.material, !paint.material && paint.letters >= 0);
    if (paint.material) SetProperties(program, *paint.material, paint.textures);
    glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, Offset(static_cast<std::size_t>(first) * 4));
}

unsigned Renderer::Compile(unsigned type, const std::string& text, const std::string& name) {
    unsigned shader = glCreateShader(type);
    const char* start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    int good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    // The number is returned all the same: ProgramFor keeps what is linked from it, so a faulty
    // text is logged once for a program and not at each draw.
    if (!good) {
        char report[2000] = "";
        glGetShaderInfoLog(shader, sizeof report, nullptr, report);
        LogError("the shader {0} does not compile: {1}", name, std::string(report));
    }
    return shader;
}

unsigned Renderer::Link(const std::string& vertexText, const std::string& fragmentText,
                        const std::string& name) {
    const unsigned number = glCreateProgram();
    const unsigned vertex = Compile(GL_VERTEX_SHADER, vertexText, name);
    const unsigned fragment = Compile(GL_FRAGMENT_SHADER, fragmentText, name);
    glAttachShader(number, vertex);
    glAttachShader(number, fragment);
    glLinkProgram(number);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    return number;
}

const Renderer::Program& Renderer::ProgramFor(const Paint& paint) {
    const auto shader = paint.material ? paint.material->GetShader() : nullptr;
    // 3 textures take the program for 4, and 5 to 8 the one for 8, so fewer variants are compiled.
    const int textures = paint.textures > 4 ? 8 : paint.textures > 2 ? 4 : paint.textures;
    Program& program = programs_[{shader.get(), textures, paint.letters, paint.kind, paint.greyed,
                                  paint.masked, paint.asItIs}];
    if (program.number) return program;

    std::string start = FragmentStart;
    auto define = [&](const std::string& name, const std::string& value) {
        // #version has to stay the first line, so a define goes right behind it.
        start.insert(start.find('\n') + 1, "#define " + name + " " + value + "\n");
    };
    define("TEXTURES", std::to_string(textures));
    define("LETTERS", std::to_string(paint.letters));
    define("KIND", paint.kind < 0 ? "int(uv.z + 0.5)" : std::to_string(paint.kind));
    define("GREYED", paint.greyed ? "1" : "0");
    define("AS_IT_IS", paint.asItIs ? "1" : "0");
    // GLSL ES turns no integers into floats by itself, so 8 has to be written 8.0.
    define("SPREAD", std::to_string(FontData::Spread) + ".0");
    std::string name = shader ? shader->Name() : "of plain graphics";

    // The key holds a bare pointer. Keeping the shader here makes sure that its address isn't
    // given to another while the entry exists.
    program.shader = shader;
    // CUT must be defined ahead of the main function that uses it; without a mask it is empty, and
    // `picture CUT` is just `picture`.
    program.number = Link(
        VertexShader,
        start + (paint.masked ? Cut : "#define CUT\n") + (shader ? shader->Text() + ShaderMain : PlainMain),
        name);

    glUseProgram(program.number);
    program.screen = glGetUniformLocation(program.number, "screenSize");
    program.time = glGetUniformLocation(program.number, "_Time");
    program.strength = glGetUniformLocation(program.number, "strength");
    glUniform1i(glGetUniformLocation(program.number, "mask"), MaskUnit);
    int units[Drawing::MaxTextures];
    for (int i = 0; i < Drawing::MaxTextures; ++i) units[i] = i;
    glUniform1iv(glGetUniformLocation(program.number, "pictures"), textures, units);
    if (shader)
        for (const Shader::Property& property : shader->Properties())
            program.places.push_back(glGetUniformLocation(program.number, property.name.c_str()));
    return program;
}

void Renderer::SetProperties(const Program& program, const Material& material, int firstUnit) {
    const auto& properties = program.shader->Properties();
    int unit = firstUnit;
    for (std::size_t i = 0; i < properties.size(); ++i) {
        const Shader::Property& property = properties[i];
        int place = program.places[i];
        if (place < 0) continue;
        if (property.type == Shader::Type::Texture) {
            auto texture = material.GetTexture(property.name);
            Texture& shown = texture ? *texture : *Texture::White();
            const unsigned number = Upload(shown);
            MakeSmooth(shown);
            glActiveTexture(GL_TEXTURE0 + unit);
            glBindTexture(GL_TEXTURE_2D, number);
            // Units are taken one after another by textures that the program uses, from the first
            // one behind the pictures.
            glUniform1i(place, unit++);
            continue;
        }
        if (property.type == Shader::Type::Matrix) {
            glUniformMatrix4fv(place, 1, GL_FALSE, &material.GetMatrix(property.name)[0][0]);
            continue;
        }
        const Material::Value* value = material.Find(property.name);
        for (int k = 0; k < property.count; ++k) {
            // With a count of 4 and two vectors stored, the elements 2 and 3 take the starting
            // value.
            Vector4 vector = property.initial;
            if (value && k < static_cast<int>(value->vectors.size())) vector = value->vectors[k];
            switch (property.components) {
                case 1:
                    glUniform1fv(place + k, 1, &vector.x);
                    break;
                case 2:
                    glUniform2fv(place + k, 1, &vector.x);
                    break;
                case 3:
                    glUniform3fv(place + k, 1, &vector.x);
                    break;
                default:
                    glUniform4fv(place + k, 1, &vector.x);
                    break;
            }
        }
    }
}

Renderer::Buffers& Renderer::Upload(const Drawing& drawing) {
    auto [found, added] = buffers_.try_emplace(&drawing);
    Buffers& buffers = found->second;
    // The array remembers the layout and the index buffer, so this is done once for a drawing.
    // Sending new data later fills the same buffers.
    if (added) {
        glGenVertexArrays(1, &buffers.array);
        glGenBuffers(1, &buffers.positions);
        glGenBuffers(1, &buffers.looks);
        glGenBuffers(1, &buffers.indices);
        glBindVertexArray(buffers.array);
        glBindBuffer(GL_ARRAY_BUFFER, buffers.positions);
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vector2), nullptr);
        glBindBuffer(GL_ARRAY_BUFFER, buffers.looks);
        using Look = Drawing::Look;
        glVertexAttribPointer(1, 4, GL_FLOAT, GL_FALSE, sizeof(Look), Offset(offsetof(Look, uv)));
        // Normalised, so a byte of 255 arrives as 1.0. The choice below isn't: its bytes arrive as
        // whole numbers, which can name a picture, and PlainMain divides the saturation by 255
        // itself.
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Look), Offset(offsetof(Look, color)));
        glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_FALSE, sizeof(Look), Offset(offsetof(Look, choice)));
        for (unsigned i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.indices);
    }
    // Before sending: the index buffer's binding belongs to the bound array, and would otherwise
    // change another drawing's.
    glBindVertexArray(buffers.array);
    auto send = [&](unsigned target, unsigned buffer, const auto& data, unsigned& sent, unsigned version) {
        if (sent == version) return;
        sent = version;
        glBindBuffer(target, buffer);
        glBufferData(target, static_cast<GLsizeiptr>(data.size() * sizeof data[0]), data.data(),
                     GL_STREAM_DRAW);
    };
    send(GL_ARRAY_BUFFER, buffers.positions, drawing.positions, buffers.positionsVersion,
         drawing.positionsVersion);
    send(GL_ARRAY_BUFFER, buffers.looks, drawing.looks, buffers.looksVersion, drawing.looksVersion);
    send(GL_ELEMENT_ARRAY_BUFFER, buffers.indices, drawing.indices, buffers.indicesVersion,
         drawing.indicesVersion);
    return buffers;
}

void Renderer::ForgetDrawing(const Drawing& drawing) {
    auto found = buffers_.find(&drawing);
    if (found == buffers_.end()) return;
    Buffers& buffers = found->second;
    glDeleteVertexArrays(1, &buffers.array);
    for (unsigned* buffer : {&buffers.positions, &buffers.looks, &buffers.indices})
        glDeleteBuffers(1, buffer);
    buffers_.erase(found);
}

void Renderer::CopyToScreen(const Surface& surface) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, surface.frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // The scissor would cut the copy as well.
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(0, 0, surface.width, surface.height, 0, 0, surface.width, surface.height,
                      GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

std::uint8_t* Renderer::ReadFromTop(const Surface& surface, const PixelRect& area) {
    const int width = area.right - area.left, height = area.top - area.low;
    const std::size_t row = static_cast<std::size_t>(width) * 4;
    // Grows and never shrinks. The pointer returned is good until the next call, which writes over
    // the bytes or moves them.
    if (read_.size() < row * height) read_.resize(row * height);
    glBindFramebuffer(GL_FRAMEBUFFER, surface.frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(area.left, area.low, width, height, Bgra, GL_UNSIGNED_BYTE, read_.data());
    // OpenGL gives the lowest row first. Of 5 rows, 0 and 4 change places, then 1 and 3; the
    // middle one stays.
    for (int low = 0, high = height - 1; low < high; ++low, --high)
        std::swap_ranges(&read_[row * low], &read_[row * low] + row, &read_[row * high]);
    return read_.data();
}

std::shared_ptr<Texture> Renderer::Read(const Surface& surface) {
    std::vector<std::uint8_t> pixels(static_cast<std::size_t>(surface.width) * surface.height * 4);
    glBindFramebuffer(GL_FRAMEBUFFER, surface.frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, surface.width, surface.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return Texture::FromPixels(surface.width, surface.height, pixels);
}

}  // namespace engine
