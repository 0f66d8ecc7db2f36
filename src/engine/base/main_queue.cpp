/*
 * Posted calls wait in calls_ and run in order in drain(); those for later frames wait in later_
 * until a drain() moves them over. One mutex guards both lists and closed_, and calls run while it
 * is open, so they can post.
 */
#include "engine/base/main_queue.h"

#include <chrono>
#include <utility>

#include "engine/base/log.h"

namespace engine {

void MainQueue::post(Call call) {
    {
        std::lock_guard lock(mutex_);
        if (closed_) return;
        calls_.push_back(std::move(call));
    }
    posted_.notify_one();
}

void MainQueue::postAfterFrame(std::int64_t frame, Call call) {
    std::lock_guard lock(mutex_);
    if (!closed_) later_.push_back({frame, std::move(call)});
}

void MainQueue::drain(std::int64_t frame) {
    {
        std::lock_guard lock(mutex_);
        std::vector<Later> stay;
        for (Later& later : later_) {
            // A call posted for frame 10 waits through drain(10) and runs in drain(11).
            if (later.frame < frame) {
                calls_.push_back(std::move(later.call));
            } else {
                stay.push_back(std::move(later));
            }
        }
        later_ = std::move(stay);
    }
    for (;;) {
        Call call;
        {
            std::lock_guard lock(mutex_);
            // Also ends the pass when a call has closed the queue.
            if (calls_.empty()) return;
            call = std::move(calls_.front());
            calls_.pop_front();
        }
        guarded("Posted call", call);
    }
}

bool MainQueue::waitForWork(int milliseconds) {
    std::unique_lock lock(mutex_);
    // Calls in later_ neither wake this nor count as work.
    return posted_.wait_for(lock, std::chrono::milliseconds(milliseconds),
                            [this] { return !calls_.empty(); });
}

void MainQueue::close() {
    // Destroying a call can post again, so what is dropped goes after the lock is open.
    std::deque<Call> calls;
    std::vector<Later> later;
    std::lock_guard lock(mutex_);
    closed_ = true;
    calls.swap(calls_);
    later.swap(later_);
}

}  // namespace engine
