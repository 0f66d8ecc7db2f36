#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

namespace engine {

// Calls that run on the main thread, at one point of the frame. Anybody may post from any thread; what is posted
// while the queue drains still runs in the same pass. Errors are logged and end only their own call.
class MainQueue {
public:
    using Call = std::function<void()>;

    void post(Call call);
    // For the pass of a later frame than `frame`.
    void postAfterFrame(std::int64_t frame, Call call);

    // Runs everything that waits, until nothing is left.
    void drain(std::int64_t frame);
    // Waits until something is posted, at most `milliseconds`.
    bool waitForWork(int milliseconds);
    // Refuses all later posts and drops what is left.
    void close();

private:
    struct Later {
        std::int64_t frame;
        Call call;
    };

    std::mutex mutex_;
    std::condition_variable posted_;
    std::deque<Call> calls_;
    std::vector<Later> later_;
    bool closed_ = false;
};

}  // namespace engine
