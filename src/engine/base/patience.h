#pragma once

#include "engine/base/async.h"

namespace engine {

// Waits for a task, but not longer than this: what it ends with, or that it is late, doesn't matter to whoever waits. That
// he isn't wanted himself any more does: a cancellation of his token goes through, as at the end of the game.
template <class T>
Task<void> waitAtMost(TimeSpan span, Task<T> task, CancelToken token) {
    try {
        co_await withTimeout(withCancellation(std::move(task), token), span);
    } catch (...) {
    }
    token.throwIfCancelled();
}

}  // namespace engine
