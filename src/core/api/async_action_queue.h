#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "core/api/async_action.h"
#include "engine/base/session.h"

namespace Kestrova::Actions {

// Which of the application's queues an action waits in.
enum class AsyncActionPriority : std::int32_t { Background = 0, Foreground = 1, BackgroundLf = 2 };

// Runs actions in the order in which they came, a few at a time. The task ends as the action ends. A full
// queue refuses the action with an error from the call itself. Main thread only.
class IAsyncActionQueue {
public:
    virtual ~IAsyncActionQueue() = default;
    virtual engine::Task<void> InvokeAsync(std::shared_ptr<IAsyncAction> action,
                                           engine::CancelToken token) = 0;
};

// The application's queues; none until the application has made them, and for good when it is told to do
// without.
struct AsyncActionQueues {
    IAsyncActionQueue* Foreground = nullptr;
    IAsyncActionQueue* Background = nullptr;
    IAsyncActionQueue* LargeContent = nullptr;

    static AsyncActionQueues& Current() { return engine::Session::current().get<AsyncActionQueues>(); }
};

// An action that calls a function and keeps what it answers. `name` is how the queue's log lines call it.
template <class T>
class AsyncFunction final : public IAsyncAction {
public:
    using Function = std::function<engine::Task<T>(engine::CancelToken token)>;
    AsyncFunction(std::string name, Function function)
        : _name(std::move(name)), _function(std::move(function)) {}

    engine::Task<void> InvokeAsync(engine::CancelToken token) override {
        return Run(*this, std::move(token));
    }
    std::string ToString() const override { return _name; }
    const T& Result() const { return *_result; }

private:
    static engine::Task<void> Run(AsyncFunction& self, engine::CancelToken token) {
        self._result.emplace(co_await self._function(std::move(token)));
    }

    std::string _name;
    Function _function;
    std::optional<T> _result;
};

namespace detail {

template <class T>
engine::Task<T> awaitResult(std::shared_ptr<AsyncFunction<T>> action, engine::Task<void> done) {
    co_await done;
    co_return action->Result();
}

}  // namespace detail

// Runs a function through a queue and ends with its result.
template <class T>
engine::Task<T> InvokeAsync(IAsyncActionQueue& queue, std::string name,
                            typename AsyncFunction<T>::Function function, engine::CancelToken token) {
    auto action = std::make_shared<AsyncFunction<T>>(std::move(name), std::move(function));
    engine::Task<void> done = queue.InvokeAsync(action, std::move(token));
    return detail::awaitResult(std::move(action), std::move(done));
}

}  // namespace Kestrova::Actions
