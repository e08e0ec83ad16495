/*
 * Turns square numbers into places on the table and back. CellOf lays the numbers around the rim
 * of a grid, SquareCenter makes a point of the cell, and StandAt shifts that point inwards for
 * pieces. SquareAt measures against both, so a change to either layout also moves where a piece
 * can be let go.
 */
#include "simulator/window/Ring.h"

#include <algorithm>
#include <cmath>

#include "simulator/Lamps.h"

namespace simulator {
namespace {

using engine::Vector2;

constexpr int Side = SquareCount / 4;  // squares from corner to corner
constexpr Vector2 Pitch{187, 103}, HalfSquare{90.5f, 48.5f};
constexpr float LaneWidth = 88;

// Column and row, clockwise from the upper left.
struct Cell {
    int x, y;
};
// Each side begins with its own corner: 0 is the upper left, Side the upper right, 2 * Side the
// lower right, 3 * Side the lower left.
Cell CellOf(int square) {
    const int way = square % Side;
    switch (square / Side) {
        case 0:
            return {way, 0};
        case 1:
            return {Side, way};
        case 2:
            return {Side - way, Side};
        default:
            return {0, Side - way};
    }
}

}  // namespace

Vector2 SquareCenter(int square) {
    const Cell cell = CellOf(square);
    return At(118.5f + Pitch.x * static_cast<float>(cell.x), 76.5f + Pitch.y * static_cast<float>(cell.y));
}

int SquareAt(Vector2 point) {
    int nearest = -1;
    float least = LaneWidth;
    for (int square = 0; square < SquareCount; ++square) {
        // Zero on the square itself, else the gap to its edge: 100 units right of the centre gives
        // 9.5.
        const Vector2 beyond = glm::max(glm::abs(point - SquareCenter(square)) - HalfSquare, Vector2(0, 0));
        const float distance =
            std::min(glm::length(beyond), glm::distance(point, StandAt(square, 0, 1).place));
        // On a tie the lower number stays. As least starts at LaneWidth, 88 units or more from
        // everything leaves -1.
        if (distance >= least) continue;
        least = distance;
        nearest = square;
    }
    return nearest;
}

Stand StandAt(int square, int number, int count) {
    const Cell cell = CellOf(square);
    const bool leftOrRight = cell.x == 0 || cell.x == Side, aboveOrBelow = cell.y == 0 || cell.y == Side;
    // Towards the table's middle. Beside a corner they leave its pieces room.
    const float right = cell.x == 0 ? 1 : -1, below = cell.y == 0 ? -91 : 107;
    const auto step = static_cast<float>(number);
    Vector2 place = SquareCenter(square);
    if (leftOrRight && aboveOrBelow) {
        // Wholly inside the corner, in a row along the lane. Three leave the fourth room beside them.
        const float size = count <= 1 ? 0.6f : count == 3 ? 0.44f : 0.5f;
        const float spacing = count == 4 ? 52 : count == 3 ? 36 : 42;
        // Three pieces stand 142, 178 and 214 units inwards from the corner's centre.
        return {place + Vector2(right * (142 + step * spacing), below), size};
    }
    if (leftOrRight)
        place += Vector2(right * 144, cell.y == 1 ? -43 : cell.y == Side - 1 ? 58 : 9);
    else
        place += Vector2(cell.x == 1 ? 62 : cell.x == Side - 1 ? -62 : 0, below);
    if (count <= 1) return {place, 0.6f};
    if (!leftOrRight) return {place + Vector2((step - static_cast<float>(count - 1) / 2) * 42, 0), 0.5f};
    // Two stand side by side; with more, numbers 0 and 1 form the upper row, the others the lower.
    const Vector2 corner(number % 2 ? 27 : -27, count == 2 ? 0 : number < 2 ? 22 : -22);
    return {place + corner, 0.48f};
}

}  // namespace simulator
