/*
 * Turns its object by an eased wave of the elapsed time: -20 degrees at 0 seconds, 0 at 0.25, 20
 * at 0.5 and -20 again at 1.
 */
#include "ui/widgets/PendulumSelf.h"

#include "engine/animation/Ease.h"
#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "ui/widgets/Motion.h"

namespace Zantor {

ZANTOR_CLASS(PendulumSelf, "PendulumSelf");

void PendulumSelf::OnUpdate() {
    GetTransform().SetLocalAngle(
        -20 + 40 * engine::Ease::At(engine::Ease::InOutSine, ThereAndBack(elapsed_, 0.5f)));
    elapsed_ += engine::Clock::Delta();
}

}  // namespace Zantor
