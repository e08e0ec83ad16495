/*
 * Draws one quad over the object's rectangle. A new texture changes the material and the preferred
 * size, while a new part changes the texture coordinates, which are in the vertices.
 */
#include "engine/ui/RawImage.h"

#include "engine/scene/SceneObject.h"

namespace engine {
namespace {
ZANTOR_CLASS(RawImage, "RawImage");
}

void RawImage::SetTexture(std::shared_ptr<Texture> texture) {
    if (texture == texture_) return;
    texture_ = std::move(texture);
    MarkMaterialDirty();
    TellPreferredSize();
}

void RawImage::SetTextureRect(const Rect& rect) {
    if (rect == textureRect_) return;
    textureRect_ = rect;
    MarkVerticesDirty();
}

void RawImage::BuildMesh(Mesh& mesh) {
    mesh.AddQuad(GetTransform().LocalRect(), textureRect_, Color());
}

float RawImage::PreferredWidth() {
    // The size in pixels of the part shown: a texture 512 wide with a part 0.5 wide gives 256.
    return texture_ ? static_cast<float>(texture_->Width()) * textureRect_.width : -1;
}
float RawImage::PreferredHeight(float width) {
    return texture_ ? static_cast<float>(texture_->Height()) * textureRect_.height : -1;
}

void RawImage::Bind(Binder& bind) {
    Graphic::Bind(bind);
    bind("texture", texture_);
    bind("textureRect", textureRect_);
}

}  // namespace engine
