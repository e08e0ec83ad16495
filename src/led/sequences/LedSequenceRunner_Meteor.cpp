// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

engine::Routine LedSequenceRunner::MeteorCard(engine::Ref<UIYunShiAnim> panel, int casterSquare, Plots street,
                                              bool clockwise) {
    co_return;
}

}  // namespace Zantor
