// The one place that talks to the graphics card (OpenGL ES 3). The window that is being drawn has made its
// context current.
#pragma once
#include <array>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/render/Drawing.h"
#include "engine/render/SolidMesh.h"

namespace engine {

// A picture that can be drawn into.
struct Surface {
    unsigned frame = 0, color = 0;
    int width = 0, height = 0;
};

class Renderer {
public:
    static Renderer& The();

    Surface MakeSurface(int width, int height);
    void FreeSurface(Surface& surface);

    // Draws the areas anew, one drawing over the other, and leaves everything else as it is.
    void Draw(const Surface& surface, const Color& background, std::initializer_list<const Drawing*> drawings,
              const std::vector<PixelRect>& areas);
    void CopyToScreen(const Surface& surface);
    std::shared_ptr<Texture> Read(const Surface& surface);
    // The top row first, blue in the lowest byte, which is how screens have it. Good until the next call.
    std::uint8_t* ReadFromTop(const Surface& surface, const PixelRect& area);

    // There is no graphics card: a processor does its work.
    bool IsSoftware() const { return software_; }
    const std::string& CardName() const { return cardName_; }
    static int LargestTexture();  // its longer side

    // Sends textures that were asked for ahead, at least one, until so many seconds are over.
    void SendAhead(double seconds);

    // Any thread may let go of a texture.
    static void ForgetTexture(unsigned number);
    void ForgetDrawing(const Drawing& drawing);

private:
    static constexpr unsigned Bgra = 0x80E1;  // GL_EXT_texture_format_BGRA8888

    struct Program {
        std::shared_ptr<const Shader> shader;
        unsigned number = 0;
        int screen = -1, time = -1, strength = -1;
        std::vector<int> places;  // of the shader's properties
    };
    struct Buffers {
        unsigned array = 0, positions = 0, looks = 0, indices = 0;
        unsigned positionsVersion = 0, looksVersion = 0, indicesVersion = 0;
    };

    // What a draw call needs to know besides its indices.
    struct Paint {
        const Material* material;  // none for the default shader
        int textures;              // that are bound
        bool masked;
        float strength;   // of the mask
        int letters = 2;  // 0 none, 1 nothing else, 2 as the vertices say, -1 not even a picture
        int kind = -1;    // of the shader's kinds, likewise; -1 as the vertices say
        bool greyed = true;
        bool asItIs = false;  // the picture, without any other colour
        bool covers = false;  // what lies below can't be seen
    };
    struct Simple {  // what one graphic needs
        Texture* texture = nullptr;
        bool letters = false;
        std::uint8_t level = 0;  // which of the texture's copies, each half as large as the last
        bool exact = false;      // each of its pixels is one of the screen's
        bool greyed = false;
        bool asItIs = false;  // all its vertices are white
        bool operator==(const Simple&) const = default;
    };
    struct Solids {  // one mesh
        unsigned array = 0, corners = 0, indices = 0;
    };

    static unsigned Compile(unsigned type, const std::string& text, const std::string& name);
    static unsigned Link(const std::string& vertexText, const std::string& fragmentText,
                         const std::string& name);
    const Program& ProgramFor(const Paint& paint);
    Buffers& Upload(const Drawing& drawing);
    void Bind(int unit, Texture& texture, int copy = 0);
    void SetProperties(const Program& program, const Material& material, int firstUnit);
    void MakeAsLarge(Surface& surface, const Surface& as);
    void Clear(const Surface& surface, const Color& color, const PixelRect& area);
    void DrawArea(const Surface& surface, const Drawing& drawing, const PixelRect& area, int firstPiece = 0);
    void DrawBatch(const Surface& surface, const Drawing& drawing, const Drawing::Batch& batch,
                   const PixelRect& area, int firstPiece);
    static Simple SimpleWay(const Drawing& drawing, const Drawing::Piece& piece, Texture& texture);
    void BindSimply(const Simple& way, Paint& paint);
    void DrawIndices(const Surface& surface, const Paint& paint, int first, int count);
    void DrawKinds(const Surface& surface, const Drawing& drawing, Paint paint, int first, int count);
    void MakePictures(const Drawing& drawing);
    void MakePicture(Texture& texture);
    void PrepareMask(const Surface& surface, const Drawing& drawing, int number, const PixelRect& area);
    void TurnTo(const Surface& surface, const Drawing& drawing, int sheet, const PixelRect& area);
    void LayDown(const Surface& surface, const Drawing& drawing, const PixelRect& area);
    unsigned Target(const Surface& surface, const Drawing& drawing) const;

    // In RendererTextures.cpp.
    unsigned Upload(Texture& texture, int copy = 0);
    std::pair<unsigned, unsigned> FormatsOf(const Texture& texture) const;
    void AddCopies(Texture& texture, int largest, int smallest);
    void SendPixels(Texture& texture, int largest, int smallest);
    void MakeSmooth(Texture& texture);
    void MakeRoom(std::size_t taken);
    void DeleteForgotten();

    // In RendererStages.cpp.
    void DrawStages(const Drawing& drawing);
    void DrawStage(Texture& texture);
    unsigned StageCard(Texture& texture);
    const Program& SolidProgramFor(const std::shared_ptr<const Shader>& shader);
    unsigned Upload(const std::shared_ptr<const SolidMesh>& mesh);

    // By shader, how many textures they choose from, letters, kind, and whether it is greyed, a mask cuts,
    // and the picture comes as it is.
    std::map<std::tuple<const Shader*, int, int, int, bool, bool, bool>, Program> programs_;
    std::array<unsigned, 2> samplers_{};  // the second one where a pixel is one of the screen's
    // A mask's shape is drawn into the alpha of a surface, which what it cuts looks up. Masks of the same
    // depth take turns.
    struct MaskSurface {
        Surface surface;
        int shown = -1;
    };
    std::vector<MaskSurface> masks_;
    std::vector<Surface> sheets_;  // by depth
    int sheet_ = -1;               // that is drawn on
    Program layDown_;
    struct Made {  // a picture of a drawing
        Surface surface;
        bool needed = false;  // by a texture
    };
    std::vector<Made> made_;  // one that nobody needs any more is drawn on again
    std::unordered_map<const Drawing*, Buffers> buffers_;
    std::vector<std::uint8_t> scratch_, read_;
    std::unordered_map<const Shader*, Program> solidPrograms_;
    std::unordered_map<std::shared_ptr<const SolidMesh>, Solids> solids_;
    struct {  // where all stages are drawn, with several samples for a pixel
        unsigned frame = 0, color = 0, depth = 0;
        int width = 0, height = 0;
    } stageRoom_;
    unsigned stageFrame_ = 0;

    // Pictures on the card that can be read again.
    std::vector<std::weak_ptr<Texture>> readable_;
    unsigned pictures_ = 0;  // how often Draw was called
    bool small_ = false;  // the last time into a window in which most pictures are half as large as they are

    std::string cardName_;
    bool software_ = false;
};

}  // namespace engine
