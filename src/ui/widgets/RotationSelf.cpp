#include "ui/widgets/RotationSelf.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

namespace Zantor {

ZANTOR_CLASS(RotationSelf, "RotationSelf");

void RotationSelf::OnUpdate() {
    const float seconds = useUnscaledTime ? engine::Clock::UnscaledDelta() : engine::Clock::Delta();
    GetTransform().SetLocalAngle(GetTransform().LocalAngle() + rotationSpeed * seconds);
}

void RotationSelf::Bind(engine::Binder& bind) {
    bind("rotationSpeed", rotationSpeed);
    bind("useUnscaledTime", useUnscaledTime);
}

}  // namespace Zantor
