#pragma once

#include "engine/base/task.h"

namespace engine::detail {

// The coroutine frames of a session that are still alive. What a frame waits on can't own it, because the frame holds
// the task that it awaits; so the session destroys those that never came to their end.
struct FrameList {
    FrameLink* first = nullptr;

    void add(FrameLink& link) {
        link.list = &first;
        link.next = first;
        if (first) first->previous = &link;
        first = &link;
    }
    void destroyAll() {
        while (first) first->frame.destroy();
    }
};

}  // namespace engine::detail
