/*
 * Writes a light's colour as text, such as "R: 255, G: 0, B: 16".
 */
#include "game/GameTypes.h"

#include "engine/core/Format.h"

namespace Zantor {

std::string RGBColor::ToString() const {
    return engine::Format("R: {0}, G: {1}, B: {2}", R, G, B);
}

}  // namespace Zantor
