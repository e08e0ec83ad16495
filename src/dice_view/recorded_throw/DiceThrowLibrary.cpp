/*
 * Reads recorded throws from JSON and gives the pose of a die at any moment of one, blending
 * between the two nearest frames. Times outside the recording give its first or last pose.
 */
#include "dice_view/recorded_throw/DiceThrowLibrary.h"

#include <algorithm>

#include "dice_view/roller/DiceMath.h"
#include "dice_view/roller/DiceSyncLibrary.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

namespace Zantor {

std::shared_ptr<const DiceThrowLibrary> DiceThrowLibrary::Load(const engine::TextAsset& asset) {
    auto library = std::make_shared<DiceThrowLibrary>(
        engine::FromJson<DiceThrowLibrary>(engine::Json::Parse(asset.text)));
    if (library->throws.empty()) engine::LogError("DiceThrowLibrary: no throws in {0}", asset.name);
    return library;
}

engine::Vector3 DiceThrowClip::Pos(int frame) const {
    return DiceSyncLibrary::P(pos, std::clamp(frame, 0, std::max(frames - 1, 0)));
}
engine::Quaternion DiceThrowClip::Rot(int frame) const {
    return DiceSyncLibrary::Q(rot, std::clamp(frame, 0, std::max(frames - 1, 0)));
}

void DiceThrowClip::Sample(float seconds, engine::Vector3& position, engine::Quaternion& rotation) const {
    const float at =
        std::clamp(static_cast<float>(fps) * seconds, 0.0f, static_cast<float>(std::max(frames - 1, 0)));
    // Stops one short of the last frame so that before + 1 exists. At 30 frames a second, 0.05 s
    // is 1.5: halfway from frame 1 to 2. With a single frame, Pos and Rot clamp both indices to 0.
    const int before = std::clamp(static_cast<int>(at), 0, std::max(frames - 2, 0));
    const float part = at - static_cast<float>(before);
    position = Dice::Lerp(Pos(before), Pos(before + 1), part);
    rotation = Dice::Slerp(Rot(before), Rot(before + 1), part);
}

}  // namespace Zantor
