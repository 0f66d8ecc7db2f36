#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/base/cancel.h"
#include "engine/base/clock.h"
#include "engine/base/main_queue.h"

namespace engine {

class WorkerPool;
namespace detail {
struct FrameList;
}

// One-shot calls on the session's clocks, run on the main thread just before the main queue.
class Timers {
public:
    explicit Timers(Clock& clock) : clock_(clock) {}
    // Never 0.
    std::uint64_t add(TimeSpan after, ClockKind kind, std::function<void()> call);
    void remove(std::uint64_t id);
    void runDue();

private:
    struct Timer {
        std::uint64_t id;
        std::function<void()> call;
    };
    double now(ClockKind kind) const;

    Clock& clock_;
    std::mutex mutex_;
    std::multimap<double, Timer> timers_[2];
    std::uint64_t lastId_ = 0;
};

// One run of the program, from its start to its end or restart: the clocks, the main queue, the worker threads and
// whatever else would otherwise be a mutable static. A restart makes a new one, and so does each test.
class Session {
public:
    // One worker does what he is given one after the other, so that a test sees the same each time.
    explicit Session(int workers = 4);
    ~Session();
    Session(const Session&) = delete;

    static Session& current();
    static bool exists();
    static bool isMainThread();

    Clock& clock() { return clock_; }
    MainQueue& queue() { return queue_; }
    Timers& timers() { return timers_; }
    WorkerPool& workers();
    // Cancelled when the session ends.
    CancelToken token() const { return ending_.token(); }

    // The session's only `T`, made at its first use: the home of what is class-wide.
    template <class T>
    T& get() {
        std::shared_ptr<void>& slot = slots_[std::type_index(typeid(T))];
        if (!slot) {
            auto made = std::make_shared<T>();
            slotOrder_.push_back(made);
            slots_[std::type_index(typeid(T))] = made;
            return *made;
        }
        return *static_cast<T*>(slot.get());
    }

    // The calls that are due: timers, then the main queue until it is empty.
    void pump();
    // Moves the clocks by hand and runs one frame: that of the main loop when there is one, otherwise `pump`. What the
    // worker threads were given before is done by then, so that a busy machine shows the same frames as an idle one.
    void step(double seconds = 1.0 / 60);
    void setFrame(std::function<void()> frame) { frame_ = std::move(frame); }
    // Steps until the condition holds; waits for worker threads. False when that took over `realSeconds`.
    bool runUntil(const std::function<bool()>& condition, double realSeconds = 30);
    // Fires the tokens, drains the queue, then destroys the operations that still wait. The destructor calls it;
    // call it earlier to run this before the services go.
    void end();
    // Destroys the operations that wait, and nothing else ends. For when all that they work on goes; never call it from
    // within one.
    void abandonOperations();

    detail::FrameList& frames() { return *frames_; }

private:
    Clock clock_;
    MainQueue queue_;
    Timers timers_;
    CancelSource ending_;
    std::thread::id mainThread_;
    std::unique_ptr<detail::FrameList> frames_;
    const int workerCount_;
    std::unique_ptr<WorkerPool> workers_;
    std::unordered_map<std::type_index, std::shared_ptr<void>> slots_;
    std::vector<std::shared_ptr<void>> slotOrder_;
    std::function<void()> frame_;
    bool ended_ = false;
};

// The moment that the running session's clock shows.
inline DateTime utcNow() {
    return Session::current().clock().utcNow();
}

}  // namespace engine
