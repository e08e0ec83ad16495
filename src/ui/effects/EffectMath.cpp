#include "ui/effects/EffectMath.h"

namespace Zantor {

const std::array<engine::Vector2, 24>& ShadowCopies() {
    static const auto copies = [] {
        constexpr float GoldenAngle = 2.3999629f;
        std::array<engine::Vector2, 24> made;
        for (std::size_t pair = 0; pair < made.size() / 2; ++pair) {
            const auto number = static_cast<float>(pair);
            const float distance = std::sqrt(-2 * std::log(1 - 0.98f * (number + 0.5f) / 12)) / 2.8f;
            const float angle = number * GoldenAngle;
            made[2 * pair] = engine::Vector2(std::cos(angle), std::sin(angle)) * distance;
            made[2 * pair + 1] = -made[2 * pair];
        }
        return made;
    }();
    return copies;
}

float ShadowCopyAlpha(float opacity) {
    return 1 - std::pow(1 - std::clamp(opacity, 0.0f, 1.0f), 1 / static_cast<float>(ShadowCopies().size()));
}

}  // namespace Zantor
