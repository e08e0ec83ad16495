#include "ui/panels/setup/RollingDie.h"

#include "dice_view/roller/DiceMath.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/ui/RawImage.h"

namespace Zantor {

ZANTOR_CLASS(RollingDie, "RollingDie");

namespace {
constexpr const char* Die = "Assets/Prefabs/Dice/WhiteDie.prefab";
constexpr float Room = 1.9f;  // edges that the rectangle shows
}  // namespace

void RollingDie::Bind(engine::Binder& bind) {
    bind("speed", speed);
}

void RollingDie::OnCreated() {
    rig_ = &Object().GetScene().Create("Rolling die");
    rig_->SetActive(false);
    engine::Catalogue::Instantiate(Die, rig_.Get());
    stage_ = std::make_unique<engine::Stage>(1024, 1024);
    auto& image = Object().GetOrAdd<engine::RawImage>();
    image.SetTexture(stage_->Picture());
    image.SetTakesTouches(false);
}

// A quarter turn for each edge; on its edges it stands higher.
void RollingDie::OnLateUpdate() {
    angle_ += 90 * speed * engine::Clock::UnscaledDelta();
    engine::SceneObject* body = rig_->FindBelow("body");
    const float leaning = glm::radians(std::fmod(angle_, 90.0f));
    const float height = (std::sin(leaning) + std::cos(leaning)) / 2;
    body->GetTransform().SetLocalRotation(Dice::Turn(24, Dice::Up) * Dice::Turn(-angle_, Dice::Forward));
    body->GetTransform().SetLocalPosition({0, height, 0});
    const float unit = GetTransform().Size().x / Room;
    const engine::Rect shown = stage_->Draw(*rig_, {.target = {0, 0.5f, 0},
                                                    .pitch = 22,
                                                    .part = {-Room / 2, -Room / 2, Room, Room},
                                                    .density = unit,
                                                    .line = 1 / unit});
    Object().Get<engine::RawImage>()->SetTextureRect(shown);
}

void RollingDie::OnDestroyed() {
    if (rig_) rig_->Destroy();
}

}  // namespace Zantor
