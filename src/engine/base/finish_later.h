#pragma once

#include <utility>

#include "engine/base/completion.h"

namespace engine {

// For an owner that goes while somebody still waits for it: he goes on when all that goes with it has gone.
inline void finishLater(const Completion<>& completed) {
    if (completed) Session::current().queue().post([completed] { completed(); });
}

}  // namespace engine
