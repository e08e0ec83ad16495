/*
 * Tracks whether a shared call is used up, and logs its place of creation when it is dropped or
 * repeated.
 */
#include "engine/core/OnceCallback.h"

#include "engine/core/Log.h"

namespace engine {

detail::OnceGuard::~OnceGuard() {
    if (!done_) Log::Write(LogType::Warning, "a callback was dropped without its call", where_);
}

bool detail::OnceGuard::Take() {
    if (done_) Log::Write(LogType::Error, "a callback was called again", where_);
    return !std::exchange(done_, true);
}

}  // namespace engine
