/*
 * Runs queued jobs on threads that share one queue, one mutex and two conditions: `changed_` wakes
 * workers, `idle_` wakes those who wait for the end of all work.
 */
#include "engine/base/workers.h"

#include <utility>

#include "engine/base/log.h"

namespace engine {

// Without a thread it drops whatever it is given.
WorkerPool::WorkerPool(int threads) : isOpen_(threads > 1), stopping_(threads == 0) {
    // Threads start in the body, when every member that work() reads is initialized.
    for (int i = 0; i < threads; ++i) threads_.emplace_back([this] { work(); });
}

WorkerPool::~WorkerPool() {
    // Must come before stopping_ is set and the queue emptied, or the jobs would be lost.
    if (threads_.size() == 1) waitUntilIdle();
    // Outlives the lock, so what the dropped jobs hold is destroyed without the mutex held.
    std::deque<std::function<void()>> dropped;
    {
        std::lock_guard lock(mutex_);
        stopping_ = true;
        dropped.swap(jobs_);
    }
    changed_.notify_all();
    for (std::thread& thread : threads_) thread.join();
}

void WorkerPool::run(std::function<void()> job) {
    {
        std::lock_guard lock(mutex_);
        if (stopping_) return;
        jobs_.push_back(std::move(job));
    }
    changed_.notify_one();
}

// A job mustn't call this: it counts as busy itself, so the wait wouldn't end.
void WorkerPool::waitUntilIdle() {
    std::unique_lock lock(mutex_);
    // Waking the threads for nothing would take a good part of the frame.
    if (jobs_.empty() && busy_ == 0) return;
    const bool wasOpen = std::exchange(isOpen_, true);
    if (!wasOpen) changed_.notify_all();
    idle_.wait(lock, [this] { return jobs_.empty() && busy_ == 0; });
    isOpen_ = wasOpen;
}

void WorkerPool::work() {
    for (;;) {
        std::function<void()> job;
        {
            std::unique_lock lock(mutex_);
            changed_.wait(lock, [this] { return stopping_ || (isOpen_ && !jobs_.empty()); });
            if (jobs_.empty()) return;
            job = std::move(jobs_.front());
            jobs_.pop_front();
            ++busy_;
        }
        guarded("Worker", job);
        // Frees what the job holds before it counts as done, and outside the lock.
        job = nullptr;
        const std::lock_guard lock(mutex_);
        if (--busy_ == 0 && jobs_.empty()) idle_.notify_all();
    }
}

}  // namespace engine
