#include "ui/widgets/UIBackgroundCover.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "ui/widgets/UIImageCover.h"

namespace Zantor {

ZANTOR_CLASS(UIBackgroundCover, "UIBackgroundCover");

void UIBackgroundCover::ModifyMesh(engine::Mesh& mesh) {
    const auto* other = Object().Get<UIImageCover>();
    const auto* image = Object().Get<engine::Image>();
    if ((other && other->IsActiveAndEnabled()) || !image || image->Type() != engine::ImageType::Simple ||
        image->KeepAspect())
        return;
    UIImageCover::Cover(mesh, *image);
}

}  // namespace Zantor
