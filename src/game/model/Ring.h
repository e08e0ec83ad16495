// The board: a ring of 36 squares, numbered clockwise from the start, with something special in each corner.
// Any number is a square here: 36 is the start again, and -1 is 35.
#pragma once
#include <algorithm>

namespace Zantor::Ring {

constexpr int Count = 36, SideLength = 9;  // squares, and steps from corner to corner
constexpr int Start = 0, LuckyWheel = 9, CardShop = 18, Prison = 27;
constexpr int Corners[] = {Start, LuckyWheel, CardShop, Prison};

constexpr int Wrap(int square) {
    return (square % Count + Count) % Count;
}
constexpr int Step(int from, int steps, bool clockwise) {
    return Wrap(Wrap(from) + (clockwise ? steps % Count : -(steps % Count)));
}

// Steps from one square to another: 0 to 35.
constexpr int Distance(int from, int to, bool clockwise) {
    return Wrap(clockwise ? Wrap(to) - Wrap(from) : Wrap(from) - Wrap(to));
}
constexpr int ShortestDistance(int from, int to) {
    return std::min(Distance(from, to, true), Distance(from, to, false));
}

// A side runs clockwise from its corner to the next one, and both are on it.
constexpr bool IsOnSide(int corner, int square) {
    return Distance(corner, square, true) <= SideLength;
}
constexpr bool IsCorner(int square) {
    return Wrap(square) % SideLength == 0;
}

}  // namespace Zantor::Ring
