// Where the board's squares are on the table, and where pieces stand at them. Points are units from the
// table's middle, y up; At takes them as they stand in the drawing, from its upper left corner.
#pragma once
#include "engine/core/Vectors.h"

namespace simulator {

constexpr engine::Vector2 At(float x, float y) {
    return {x - 960, 540 - y};
}

engine::Vector2 SquareCenter(int square);

// The square that somebody means who lets a piece go here: on it, in the lane beside it or where its pieces
// stand; -1 for none.
int SquareAt(engine::Vector2 point);

// The place of one of the pieces that share a square; the more they are, the smaller they are drawn.
struct Stand {
    engine::Vector2 place;
    float size;
};
Stand StandAt(int square, int number, int count);

}  // namespace simulator
