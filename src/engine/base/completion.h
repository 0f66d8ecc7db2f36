#pragma once

#include <functional>
#include <memory>
#include <tuple>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/main_queue.h"
#include "engine/base/session.h"

namespace engine {

// The "I am done" of a callee. Callees call a completion twice, or never; so each hand-over is guarded: the first call
// passes, and when the last copy is dropped uncalled, the call is posted to the main queue and logged. Nobody waits
// for ever. Make a new one for each hand-over; an empty one does nothing.
template <class... Args>
class Completion {
public:
    using Call = std::function<void(Args...)>;

    Completion() = default;
    Completion(std::nullptr_t) {}
    // `dropped` are the arguments of the call when the callee never makes it.
    template <class Function>
    requires(!std::is_same_v<std::decay_t<Function>, Completion> && std::is_invocable_v<Function&, Args...>)
        Completion(Function call, Args... dropped)
    requires(sizeof...(Args) > 0)
        : guard_(std::make_shared<Guard>(Call(std::move(call)), std::tuple<Args...>(std::move(dropped)...))) {
    }
    template <class Function>
    requires(!std::is_same_v<std::decay_t<Function>, Completion> && std::is_invocable_v<Function&, Args...> &&
             (std::is_default_constructible_v<Args> && ...)) Completion(Function call)
        : guard_(std::make_shared<Guard>(Call(std::move(call)), std::tuple<Args...>())) {}

    void operator()(Args... args) const {
        if (!guard_ || !guard_->call) return;
        const Call call = std::exchange(guard_->call, nullptr);
        call(std::move(args)...);
    }
    explicit operator bool() const { return guard_ != nullptr; }

private:
    struct Guard {
        Guard(Call function, std::tuple<Args...> arguments)
            : call(std::move(function)), dropped(std::move(arguments)) {}
        ~Guard() {
            if (!call || !Session::exists()) return;
            logWarning("A completion was dropped without a call; it is called now.");
            Session::current().queue().post(
                [call = std::move(call), arguments = std::move(dropped)] { std::apply(call, arguments); });
        }
        Call call;
        std::tuple<Args...> dropped;
    };

    std::shared_ptr<Guard> guard_;
};

}  // namespace engine
