/*
 * Carries a cancellation from a source to the callbacks that were registered with its tokens.
 * Source, tokens and registrations share one `CancelState`, which holds the callbacks under a
 * mutex but runs them without it. A linked source registers a callback with each of the given
 * tokens and keeps those registrations in its own state.
 */
#include "engine/base/cancel.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/session.h"

namespace engine {

namespace detail {

class CancelState {
public:
    bool isCancelled() const { return cancelled_; }

    // 0 when the callback ran at once.
    std::uint64_t add(std::function<void()> callback) {
        {
            std::lock_guard lock(mutex_);
            if (!cancelled_) {
                callbacks_.emplace_back(++lastId_, std::move(callback));
                return lastId_;
            }
        }
        // Runs without the lock, so that the callback may use the same token.
        callback();
        return 0;
    }

    void remove(std::uint64_t id) {
        // Destroyed after the lock is gone: what the callback captured may call back into this
        // state when it dies.
        std::function<void()> dropped;
        std::unique_lock lock(mutex_);
        const auto found = std::find_if(callbacks_.begin(), callbacks_.end(),
                                        [id](const auto& callback) { return callback.first == id; });
        if (found != callbacks_.end()) {
            dropped = std::move(found->second);
            callbacks_.erase(found);
        } else if (runningId_ == id && runner_ != std::this_thread::get_id()) {
            // Once this returns, the callback no longer uses what the caller is about to destroy.
            // On the running thread itself the wait would never end, so it is skipped there.
            finished_.wait(lock, [this, id] { return runningId_ != id; });
        }
        lock.unlock();
    }

    void cancel() {
        std::unique_lock lock(mutex_);
        // A second call returns at once, even while the first is still running callbacks.
        if (cancelled_) return;
        cancelled_ = true;
        runner_ = std::this_thread::get_id();
        // Oldest first, one at a time, as a callback may remove others while the lock is open.
        // None can be added, since `add` runs them directly from now on.
        while (!callbacks_.empty()) {
            auto [id, callback] = std::move(callbacks_.front());
            callbacks_.erase(callbacks_.begin());
            // Set under the same lock as the removal from the list, so `remove` finds the callback
            // either waiting or running.
            runningId_ = id;
            lock.unlock();
            guarded("Cancellation callback", callback);
            // Its captures have to be gone before those who wait in `remove` go on.
            callback = nullptr;
            lock.lock();
            runningId_ = 0;
            finished_.notify_all();
        }
        lock.unlock();
        // Releases the registrations with other tokens. When one of those is cancelling this state
        // right now, its `remove` sees its own thread and doesn't wait.
        links_.clear();
    }

    void link(CancelRegistration registration) { links_.push_back(std::move(registration)); }

    std::uint64_t timer = 0;

private:
    std::mutex mutex_;
    std::condition_variable finished_;
    std::vector<std::pair<std::uint64_t, std::function<void()>>> callbacks_;
    std::vector<CancelRegistration> links_;
    std::atomic<bool> cancelled_ = false;
    std::uint64_t lastId_ = 0, runningId_ = 0;
    std::thread::id runner_;
};

}  // namespace detail

CancelRegistration::CancelRegistration(std::shared_ptr<detail::CancelState> state, std::uint64_t id)
    : state_(std::move(state)), id_(id) {}

// Leaves the other one empty, so that its destructor doesn't unregister the callback.
CancelRegistration::CancelRegistration(CancelRegistration&& other) noexcept
    : state_(std::exchange(other.state_, nullptr)), id_(std::exchange(other.id_, 0)) {}

CancelRegistration& CancelRegistration::operator=(CancelRegistration&& other) noexcept {
    if (this != &other) {
        release();
        state_ = std::exchange(other.state_, nullptr);
        id_ = std::exchange(other.id_, 0);
    }
    return *this;
}

void CancelRegistration::release() {
    if (const auto state = std::exchange(state_, nullptr)) state->remove(id_);
}

bool CancelToken::isCancelled() const {
    return state_ && state_->isCancelled();
}

void CancelToken::throwIfCancelled() const {
    if (isCancelled()) throw error();
}

Error CancelToken::error() const {
    return Error::cancelled(state_);
}
bool CancelToken::caused(const Error& error) const {
    return error.isCancelled() && error.token() == state_;
}

CancelRegistration CancelToken::onCancel(std::function<void()> callback) const {
    if (!state_) return {};
    const std::uint64_t id = state_->add(std::move(callback));
    return id == 0 ? CancelRegistration() : CancelRegistration(state_, id);
}

CancelSource::CancelSource() : state_(std::make_shared<detail::CancelState>()) {}

CancelSource CancelSource::linked(std::initializer_list<CancelToken> tokens) {
    CancelSource source;
    for (const CancelToken& token : tokens) {
        // Weak, so that a long-lived token doesn't keep the states of dropped sources alive.
        std::weak_ptr<detail::CancelState> weak = source.state_;
        CancelRegistration registration = token.onCancel([weak] {
            if (const auto state = weak.lock()) state->cancel();
        });
        // With a token that was cancelled before, the callback has already run and the links are
        // cleared; there is nothing left to keep.
        if (!source.isCancelled()) source.state_->link(std::move(registration));
    }
    return source;
}

CancelToken CancelSource::token() const {
    CancelToken token;
    token.state_ = state_;
    return token;
}

void CancelSource::cancel() const {
    // A callback may destroy this source; the copy keeps the state alive until all have run.
    const auto keep = state_;
    keep->cancel();
}

void CancelSource::cancelAfter(TimeSpan span, ClockKind clock) const {
    Timers& timers = Session::current().timers();
    timers.remove(state_->timer);
    std::weak_ptr<detail::CancelState> weak = state_;
    state_->timer = timers.add(span, clock, [weak] {
        if (const auto state = weak.lock()) state->cancel();
    });
}

}  // namespace engine
