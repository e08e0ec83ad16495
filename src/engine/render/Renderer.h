// The one place that talks to the graphics card (OpenGL ES 3). The window that is being drawn has made its
// context current.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <unordered_map>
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

    // Sends textures that were asked for ahead, at least one, until so many seconds are over.
    void SendAhead(double seconds);

    // Any thread may let go of a texture.
    static void ForgetTexture(unsigned number);
    void ForgetDrawing(const Drawing& drawing);

private:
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
        float strength;  // of the mask
    };
    struct Solids {  // one mesh
        unsigned array = 0, corners = 0, indices = 0;
    };

    static unsigned Compile(unsigned type, const std::string& text, const std::string& name);
    const Program& ProgramFor(const std::shared_ptr<const Shader>& shader, int textures, bool masked);
    Buffers& Upload(const Drawing& drawing);
    unsigned Upload(Texture& texture);
    void MakeRoom();
    void Bind(int unit, Texture& texture);
    void SetProperties(const Program& program, const Material& material, int firstUnit);
    void Clear(const Surface& surface, const Color& color, const PixelRect& area);
    void DrawArea(const Surface& surface, const Drawing& drawing, const PixelRect& area);
    void DrawBatch(const Surface& surface, const Drawing& drawing, const Drawing::Batch& batch,
                   const PixelRect& area);
    void DrawIndices(const Surface& surface, const Paint& paint, int first, int count);
    void PrepareMask(const Surface& surface, const Drawing& drawing, int number, const PixelRect& area);

    // In RendererStages.cpp.
    void DrawStages(const Drawing& drawing);
    void DrawStage(Texture& texture);
    unsigned StageCard(Texture& texture);
    const Program& SolidProgramFor(const std::shared_ptr<const Shader>& shader);
    unsigned Upload(const std::shared_ptr<const SolidMesh>& mesh);

    // By how many textures they choose from; then those for what a mask cuts.
    std::unordered_map<const Shader*, Program> programs_[8];
    // A mask's shape is drawn into the alpha of a surface, which what it cuts looks up. Masks of the same
    // depth take turns.
    struct MaskSurface {
        Surface surface;
        int shown = -1;
    };
    std::vector<MaskSurface> masks_;
    std::unordered_map<const Drawing*, Buffers> buffers_;
    std::vector<std::uint8_t> scratch_;
    std::unordered_map<const Shader*, Program> solidPrograms_;
    std::unordered_map<std::shared_ptr<const SolidMesh>, Solids> solids_;
    struct {  // where all stages are drawn, with several samples for a pixel
        unsigned frame = 0, color = 0, depth = 0;
        int width = 0, height = 0;
    } stageRoom_;
    unsigned stageFrame_ = 0;

    // Pictures on the card that can be read again.
    std::vector<std::weak_ptr<Texture>> readable_;
    bool crowded_ = false;   // there may be too many
    unsigned pictures_ = 0;  // how often Draw was called

    bool software_ = false;  // there is no card: a processor does its work
};

}  // namespace engine
