#pragma once

#include <functional>
#include <initializer_list>
#include <memory>

#include "engine/base/datetime.h"
#include "engine/base/error.h"

namespace engine {

namespace detail {
class CancelState;
}

enum class ClockKind {
    Real,
    Focused,  // stands still while the application has no focus
};

// Keeps a callback registered with a token. Releasing it waits for a callback that is running on another thread,
// never for one that releases itself.
class [[nodiscard]] CancelRegistration {
public:
    CancelRegistration() = default;
    CancelRegistration(CancelRegistration&& other) noexcept;
    CancelRegistration& operator=(CancelRegistration&& other) noexcept;
    ~CancelRegistration() { release(); }
    void release();

private:
    friend class CancelToken;
    CancelRegistration(std::shared_ptr<detail::CancelState> state, std::uint64_t id);

    std::shared_ptr<detail::CancelState> state_;
    std::uint64_t id_ = 0;
};

// Tells whether the work that it was handed to should stop. The default token can never be cancelled.
class CancelToken {
public:
    CancelToken() = default;

    bool isCancelled() const;
    bool canBeCancelled() const { return state_ != nullptr; }
    void throwIfCancelled() const;
    // The error of a cancellation that was asked by this token.
    Error error() const;
    // True for a cancellation error that carries this token.
    bool caused(const Error& error) const;
    // Runs inside `cancel()`, on its thread; at once when that has happened already.
    CancelRegistration onCancel(std::function<void()> callback) const;
    bool operator==(const CancelToken&) const = default;

private:
    friend class CancelSource;
    std::shared_ptr<detail::CancelState> state_;
};

// Cancels the tokens that it gave out. Dropping a source doesn't cancel. Copies are the same source.
class CancelSource {
public:
    CancelSource();
    // Cancelled with any of these, or by itself.
    static CancelSource linked(std::initializer_list<CancelToken> tokens);

    CancelToken token() const;
    bool isCancelled() const { return token().isCancelled(); }
    void cancel() const;
    // Counts from now, on the session's clock. A later call replaces the earlier one.
    void cancelAfter(TimeSpan span, ClockKind clock = ClockKind::Real) const;

private:
    std::shared_ptr<detail::CancelState> state_;
};

}  // namespace engine
