#include "engine/render/Stage.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/render/Solid.h"
#include "engine/render/StageDrawing.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

// Counted from the root, which may stand anywhere: far out a place is not known to a pixel.
void Collect(const SceneObject& object, const Matrix4& place, std::vector<StageDrawing::Body>& bodies) {
    if (auto* solid = object.Get<Solid>(); solid && solid->IsEnabled() && solid->Material())
        bodies.push_back({solid->Mesh(), solid->Material(), solid->Material()->Version(), place});
    for (const SceneObject* child : object.Children()) {
        if (!child->IsActiveSelf()) continue;
        const Transform& below = child->GetTransform();
        const Matrix4 moved = glm::translate(place, below.LocalPosition());
        Collect(*child, glm::scale(moved * glm::mat4_cast(below.LocalRotation()), below.LocalScale()),
                bodies);
    }
}

// The space of the camera is that of the stage, turned: z still goes away from the viewer, which is how depth
// is counted, too.
Matrix4 ViewOf(const StageCamera& camera, Vector2 seen) {
    const Vector2 middle = Vector2(camera.part.x, camera.part.y) + seen / 2.0f;
    Matrix4 view = glm::scale(Matrix4(1), {2 / seen.x, 2 / seen.y, 1 / camera.depth});
    view = glm::translate(view, {-middle, 0});
    view = glm::rotate(view, glm::radians(-camera.pitch), {1, 0, 0});
    return glm::translate(view, -camera.target);
}

}  // namespace

Stage::Stage(int width, int height) : picture_(Texture::CreateStage(width, height)) {}

Rect Stage::Draw(const SceneObject& root, const StageCamera& camera) {
    const Vector2 room(picture_->Width(), picture_->Height()), part = camera.part.Size();
    const float density = std::min({camera.density, room.x / part.x, room.y / part.y});
    const Vector2 pixels = glm::min(glm::ceil(part * density), room);

    StageDrawing drawing;
    drawing.camera = ViewOf(camera, pixels / density);
    drawing.light = glm::normalize(camera.light);
    drawing.line = camera.line;
    drawing.width = static_cast<int>(pixels.x);
    drawing.height = static_cast<int>(pixels.y);
    Collect(root, Matrix4(1), drawing.bodies);
    picture_->SetStage(std::move(drawing));
    return {0, 0, part.x * density / room.x, part.y * density / room.y};
}

void Stage::Clear() {
    picture_->SetStage({.width = picture_->Width(), .height = picture_->Height()});
}

}  // namespace engine
