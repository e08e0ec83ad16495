#include "engine/ui/Graphic.h"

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

Mesh& Graphic::DrawnMesh() {
    Rebuild();
    return mesh_;
}

void Graphic::Rebuild() {
    told_ = false;
    if (!verticesDirty_) return;
    verticesDirty_ = false;
    mesh_.Clear();
    Guarded(ClassName(), [&] { BuildMesh(mesh_); });
    for (auto& component : Object().Components()) {
        auto* modifier = dynamic_cast<MeshModifier*>(component.get());
        if (modifier && modifier->IsActiveAndEnabled())
            Guarded(modifier->ClassName(), [&] { modifier->ModifyMesh(mesh_); });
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
