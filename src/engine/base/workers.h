#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

// Threads that run plain functions with copied inputs; nothing that they run touches a scene or a coroutine.
// Use `runOnPool` (async.h) to await the result.
class WorkerPool {
public:
    // A single thread begins nothing by itself: it works while somebody waits for it, so that a test which waits before
    // each frame sees the same frames every time.
    explicit WorkerPool(int threads);
    // Finishes what is running and drops the rest; a single thread finishes all.
    ~WorkerPool();
    void run(std::function<void()> job);
    void waitUntilIdle();
    int threadCount() const { return static_cast<int>(threads_.size()); }

private:
    void work();

    std::mutex mutex_;
    std::condition_variable changed_, idle_;
    std::deque<std::function<void()>> jobs_;
    std::vector<std::thread> threads_;
    int busy_ = 0;
    bool isOpen_, stopping_ = false;
};

}  // namespace engine
