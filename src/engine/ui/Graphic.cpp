#include "engine/ui/Graphic.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/MeshModifier.h"

namespace engine {

void Graphic::SetColor(const engine::Color& color) {
    if (color == color_) return;
    color_ = color;
    MarkVerticesDirty();
    if (list_ && FadesAsOne()) list_->MarkAlphas();
}

void Graphic::SetDrawnAlpha(float alpha) {
    if (alpha == drawnAlpha_) return;
    drawnAlpha_ = alpha;
    if (list_) list_->MarkAlphas();
}

void Graphic::SetMaterial(std::shared_ptr<engine::Material> material) {
    if (material == material_) return;
    material_ = std::move(material);
    MarkMaterialDirty();
}

std::shared_ptr<Material> Graphic::MaterialOrDefault() const {
    return material_ ? material_ : engine::Material::Default();
}

void Graphic::SetMaskable(bool maskable) {
    if (maskable == maskable_) return;
    maskable_ = maskable;
    if (list_) list_->MarkTree();
}

void Graphic::MarkVerticesDirty() {
    verticesDirty_ = true;
    TellDrawList();
}
void Graphic::MarkMaterialDirty() {
    TellDrawList();
}
void Graphic::MarkAllDirty() {
    MarkVerticesDirty();
}

void Graphic::TellDrawList() {
    if (told_ || !list_) return;
    told_ = true;
    list_->dirty_.push_back(row_);
}

const Mesh& Graphic::DrawnMesh() {
    Rebuild();
    return mesh_;
}

void Graphic::Rebuild() {
    told_ = false;
    if (!verticesDirty_) return;
    verticesDirty_ = false;
    std::swap(mesh_, lastMesh_);
    mesh_.Clear();
    Guarded(ClassName(), [&] { BuildMesh(mesh_); });
    for (auto& component : Object().Components()) {
        auto* modifier = dynamic_cast<MeshModifier*>(component.get());
        if (modifier && modifier->IsActiveAndEnabled())
            Guarded(modifier->ClassName(), [&] { modifier->ModifyMesh(mesh_); });
    }
    CompareMeshes();
}

void Graphic::CompareMeshes() {
    const std::vector<Vertex>&next = mesh_.vertices, &last = lastMesh_.vertices;
    const bool resized = next.size() != last.size();
    bool reshaped = resized, repainted = resized;
    for (std::size_t i = 0; i < next.size() && !(reshaped && repainted); ++i) {
        reshaped |= next[i].position != last[i].position;
        repainted |= !next[i].LooksLike(last[i]);
    }
    static std::uint64_t count = 0;
    if (resized || mesh_.triangles != lastMesh_.triangles) parts_.triangles = ++count;
    if (reshaped) {
        parts_.shape = ++count;
        Vector2 low(1e9f), high(-1e9f);
        for (const Vertex& vertex : next) {
            low = glm::min(low, vertex.position);
            high = glm::max(high, vertex.position);
        }
        parts_.low = low;
        parts_.high = high;
    }
    if (repainted) {
        parts_.paint = ++count;
        parts_.faintest = 255;
        parts_.strongest = 0;
        for (const Vertex& vertex : next) {
            parts_.faintest = std::min(parts_.faintest, vertex.color.a);
            parts_.strongest = std::max(parts_.strongest, vertex.color.a);
        }
    }
}

Canvas* Graphic::GetCanvas() const {
    return Object().GetInParents<Canvas>();
}

void Graphic::Bind(Binder& bind) {
    bind("color", color_);
    bind("material", material_);
    bind("takesTouches", takesTouches_);
    bind("maskable", maskable_);
}

void Graphic::OnEnabled() {
    verticesDirty_ = true;
    DrawList::Of(Object().GetScene()).MarkTree();
}

void Graphic::OnDisabled() {
    list_ = nullptr;
    row_ = -1;
    told_ = false;
    DrawList::Of(Object().GetScene()).MarkTree();
}

void Graphic::OnRectChanged() {
    MarkVerticesDirty();
}

void Graphic::TellPreferredSize() {
    if (PreferredSizeChanged) PreferredSizeChanged(*this);
}

}  // namespace engine
