/*
 * Turns flat lists of numbers into places and rotations, and blends between neighbouring frames. P
 * and Q hold a frame number within the list, so Sample may ask for the next frame without a test.
 */
#include "dice_view/roller/DiceSyncLibrary.h"

#include "dice_view/roller/DiceMath.h"

namespace Zantor {

using engine::Quaternion;
using engine::Vector3;

Vector3 DiceSyncLibrary::P(const std::vector<float>& pos, int frame) {
    const int count = static_cast<int>(pos.size()) / 3;
    if (count == 0) return Vector3(0);
    const float* p = &pos[std::clamp(frame, 0, count - 1) * 3];
    return {p[0], p[1], p[2]};
}

Quaternion DiceSyncLibrary::Q(const std::vector<float>& rot, int frame) {
    const int count = static_cast<int>(rot.size()) / 4;
    if (count == 0) return Dice::NoTurn;
    const float* q = &rot[std::clamp(frame, 0, count - 1) * 4];
    // The list has w last, but the quaternion takes it first.
    return {q[3], q[0], q[1], q[2]};
}

void DiceSyncLibrary::Sample(const std::vector<float>& pos, const std::vector<float>& rot, float frame,
                             Vector3& position, Quaternion& rotation) {
    const int count = static_cast<int>(pos.size()) / 3;
    const float at = std::clamp(frame, 0.0f, static_cast<float>(std::max(count - 1, 0)));
    // The last frame is reached as the end of a pair: of 10 frames, frame 9 is pair 8 with part 1.
    const int before = std::min(static_cast<int>(at), std::max(count - 2, 0));
    const float part = at - static_cast<float>(before);
    position = Dice::Lerp(P(pos, before), P(pos, before + 1), part);
    rotation = Dice::Slerp(Q(rot, before), Q(rot, before + 1), part);
}

}  // namespace Zantor
