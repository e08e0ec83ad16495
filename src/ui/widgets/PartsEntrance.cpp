/*
 * Builds one sequence in which each part grows from nothing past its size, dips below it and
 * settles, while it moves to its place. The parts start a fixed time apart, so their motions
 * overlap. The artwork also brings the sound, and breathes once it has settled.
 */
#include "ui/widgets/PartsEntrance.h"

#include "foundation/sound/SoundMgr.h"

namespace Zantor {

using engine::Ease;
using engine::Tween;

namespace {

constexpr const char* Sound = "Assets/Sounds/short/placeStartEntranceLouder.wav";

// Swells by 1.2 percent of the scale found at the call, so it must start only when the part is
// back at its own scale.
void Breathe(engine::Transform& place) {
    Tween::Scale(place, place.LocalScale() * 1.012f, 1.8)
        .SetEase(Ease::InOutSine)
        .SetLoops(-1, engine::Loops::BackAndForth)
        .SetUnscaled();
}

}  // namespace

void PartsEntrance::Play(const engine::Component& owner,
                         const std::vector<engine::Ref<engine::SceneObject>>& parts) const {
    engine::Sequence entrance;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        engine::Transform& place = parts[i]->GetTransform();
        // Scale and place are read before the part is shrunk and shifted, because they are where
        // it has to end.
        const engine::Vector3 scale = place.LocalScale();
        const engine::Vector2 position = place.AnchoredPosition();
        const double start = between * static_cast<double>(i);
        place.SetLocalScale(engine::Vector3(0));
        place.SetAnchoredPosition(position + engine::Vector2(0, i == 0 ? above : -below));
        entrance.Insert(start, Tween::Scale(place, scale * tooLarge, grow).SetEase(Ease::OutCubic));
        entrance.Insert(start, Tween::MoveAnchored(place, position, arrive).SetEase(Ease::OutCubic));
        entrance.Insert(start + grow, Tween::Scale(place, scale * tooSmall, 0.1).SetEase(Ease::InOutSine));
        entrance.Insert(start + grow + 0.1, Tween::Scale(place, scale, 0.12).SetEase(Ease::OutSine));
        if (i != artwork) continue;
        entrance.InsertCallback(start, [] { SoundMgr::Instance()->PlayShortSound(Sound); });
        // The growth, 0.1 for the dip and 0.12 for settling are over by then: with the defaults,
        // part 1 starts at 0.065 and breathes from 0.535 seconds.
        entrance.InsertCallback(start + grow + 0.22, [&place] { Breathe(place); });
    }
    entrance.SetUnscaled().SetTarget(owner);
}

}  // namespace Zantor
