// Whatever can be seen on a canvas: a component of an object with a rectangle. One object has one graphic.
//
// A graphic builds its mesh only after it changed. Moving, turning and fading rebuild nothing. After the mesh
// is built, the mesh modifiers of the object run over it in component order.
#pragma once
#include <functional>
#include <memory>

#include "engine/core/Vectors.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

namespace engine {

class Canvas;
class DrawList;

class Graphic : public Component {
public:
    const engine::Color& Color() const { return color_; }
    virtual void SetColor(const engine::Color& color);
    void SetAlpha(float alpha) { SetColor(color_.WithAlpha(alpha)); }

    // Fades what is drawn without touching the colour; 1 at first.
    float DrawnAlpha() const { return drawnAlpha_; }
    void SetDrawnAlpha(float alpha);

    // None means the default one. What is drawn is exactly this material.
    const std::shared_ptr<engine::Material>& Material() const { return material_; }
    void SetMaterial(std::shared_ptr<engine::Material> material);
    std::shared_ptr<engine::Material> MaterialOrDefault() const;

    bool TakesTouches() const { return takesTouches_; }
    void SetTakesTouches(bool takes) { takesTouches_ = takes; }
    bool Maskable() const { return maskable_; }  // whether masks above cut it
    void SetMaskable(bool maskable);

    void MarkVerticesDirty();
    void MarkMaterialDirty();  // its texture or material is another one
    void MarkAllDirty();

    // The mesh as it is drawn, built now if it has to be.
    const Mesh& DrawnMesh();

    // Fills the empty mesh in the space of the object's own rectangle.
    virtual void BuildMesh(Mesh& mesh) {}
    // The texture that its coordinates refer to. None means white.
    virtual std::shared_ptr<Texture> MainTexture() const { return nullptr; }

    // Whether its mesh lies over itself, as the parts of a figure do. When it fades it is one picture all the
    // same; the alpha of its colour is then none of the mesh's business.
    virtual bool FadesAsOne() const { return false; }

    // For layouts: the size it would like to have. A height may depend on the width. Negative: it does not
    // mind.
    virtual float PreferredWidth() { return -1; }
    virtual float PreferredHeight(float width) { return -1; }
    // Told whenever a preferred size may have changed. The layout sets it.
    static inline std::function<void(Graphic&)> PreferredSizeChanged;

    // The nearest canvas above or on the object, none without one.
    Canvas* GetCanvas() const;

    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnRectChanged() override;

protected:
    void TellPreferredSize();

    engine::Color color_;
    std::shared_ptr<engine::Material> material_;
    bool takesTouches_ = true;
    bool maskable_ = true;

private:
    friend class DrawList;

    // What the draw list asks of the mesh. A number stands for what was built, and is never given again:
    // neither when something else is built nor to another graphic, which may come to lie at the same address.
    struct MeshParts {
        std::uint64_t shape = 0, paint = 0, triangles = 0;
        Vector2 low{0, 0}, high{0, 0};             // around its vertices
        std::uint8_t faintest = 0, strongest = 0;  // alpha
    };

    void Rebuild();
    void CompareMeshes();
    void TellDrawList();

    Mesh mesh_, lastMesh_;  // the one built before tells what is new
    MeshParts parts_;
    float drawnAlpha_ = 1;
    DrawList* list_ = nullptr;  // while it is drawn, and its row there
    int row_ = -1;
    bool verticesDirty_ = true;
    bool told_ = false;  // the draw list knows that something changed
};

}  // namespace engine
