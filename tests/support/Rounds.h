// How often a long test repeats itself: in full in the release build, a tenth as often under the sanitizers,
// which take several times as long for each round.
#pragma once

inline int Rounds(int full) {
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
    return full < 10 ? 1 : full / 10;
#else
    return full;
#endif
}
