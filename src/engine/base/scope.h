#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "engine/base/cancel.h"
#include "engine/base/event.h"

namespace engine {

// A stretch of time in which things hold: the life of a component, the time while it is enabled, one showing of a
// screen. What is bound to it ends with it: subscriptions, undo calls, and tasks through its token. It can begin
// anew. After an await, test the token that you took before it, not the scope: the scope may be in its next stretch.
class Scope {
public:
    Scope() = default;
    Scope(const Scope&) = delete;
    ~Scope() { end(); }

    CancelToken token() const {
        if (!source_) source_.emplace();
        return source_->token();
    }
    void add(Subscription subscription) { subscriptions_.push_back(std::move(subscription)); }
    // Runs when the scope ends, the last one first.
    void onEnd(std::function<void()> undo) { undos_.push_back(std::move(undo)); }

    void end();

private:
    mutable std::optional<CancelSource> source_;  // made for whoever asks first
    std::vector<Subscription> subscriptions_;
    std::vector<std::function<void()>> undos_;
};

}  // namespace engine
