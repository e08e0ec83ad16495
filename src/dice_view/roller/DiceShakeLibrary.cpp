/*
 * Reads and checks the paired shake loops, and gives a die's pose at any time in them. Check
 * refuses lists of the wrong length when loading, so Sample needs only a valid variant and die
 * from its caller.
 */
#include "dice_view/roller/DiceShakeLibrary.h"

#include <stdexcept>

#include "dice_view/roller/DiceMath.h"
#include "dice_view/roller/DiceSyncLibrary.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Json.h"

namespace Zantor {
namespace {

void Require(bool holds, const char* otherwise, const std::string& name) {
    if (!holds) throw std::runtime_error(otherwise + name);
}

void Check(const DiceShakeLibrary& library, const std::string& name) {
    Require(library.fps >= 1 && library.restPos.size() == 6 && library.centre.size() == 6 &&
                !library.variants.empty(),
            "Invalid dice shake library: ", name);
    for (auto& variant : library.variants) {
        const DiceShakeLoop* loop = variant ? variant->loop.get() : nullptr;
        Require(loop && loop->frames >= 1 && loop->rotFrames >= 1 && loop->dice.size() == 2,
                "Invalid paired dice shake loop: ", name);
        // The closing frame counts too: a loop of 30 frames needs 31 places, which are 93 numbers.
        for (auto& track : loop->dice)
            Require(track && track->pos.size() == 3 * (static_cast<std::size_t>(loop->frames) + 1) &&
                        track->rot.size() == 4 * (static_cast<std::size_t>(loop->rotFrames) + 1),
                    "Invalid dice shake samples: ", variant->tag);
    }
}

}  // namespace

std::shared_ptr<const DiceShakeLibrary> DiceShakeLibrary::Load(
    const std::shared_ptr<engine::TextAsset>& asset) {
    static std::shared_ptr<engine::TextAsset> last;
    static std::shared_ptr<const DiceShakeLibrary> library;
    // Compared by pointer, so an asset already read is not parsed again. No asset gives none, but
    // leaves the kept library alone.
    if (!asset || (asset == last && library)) return asset ? library : nullptr;
    auto read = std::make_shared<DiceShakeLibrary>(
        engine::FromJson<DiceShakeLibrary>(engine::Json::Parse(asset->text)));
    Check(*read, asset->name);
    // Kept only after the check, so a malformed asset does not replace the last good one.
    last = asset;
    return library = std::move(read);
}

void DiceShakeLibrary::Sample(int variant, int die, float seconds, engine::Vector3& position,
                              engine::Quaternion& rotation) const {
    const DiceShakeLoop& loop = *variants[variant]->loop;
    const DiceShakeTrack& track = *loop.dice[die];
    const float frame = static_cast<float>(fps) * seconds;
    // Wraps a frame into the loop, before zero as well: -3 in a loop of 30 becomes 27. The clamp
    // catches rounding at the ends.
    auto within = [frame](int length) {
        const auto size = static_cast<float>(length);
        return std::clamp(frame - std::floor(frame / size) * size, 0.0f, size);
    };
    const float place = within(loop.frames), turn = within(loop.rotFrames);
    const int before = static_cast<int>(place), turnBefore = static_cast<int>(turn);
    position = Dice::Lerp(DiceSyncLibrary::P(track.pos, before), DiceSyncLibrary::P(track.pos, before + 1),
                          place - static_cast<float>(before));
    rotation =
        Dice::Slerp(DiceSyncLibrary::Q(track.rot, turnBefore), DiceSyncLibrary::Q(track.rot, turnBefore + 1),
                    turn - static_cast<float>(turnBefore));
    // Takes the die's own centre away and puts the middle half an edge up, so that both dice move
    // about (0, 0.5, 0).
    position += engine::Vector3(0, 0.5f, 0) - DiceSyncLibrary::P(centre, die);
}

}  // namespace Zantor
