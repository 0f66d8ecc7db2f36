#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/log.h"

namespace engine {

// Keeps a listener subscribed; dropping it ends the subscription, also while the event is raised.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::shared_ptr<bool> active) : active_(std::move(active)) {}
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&& other) noexcept {
        if (this != &other) {
            reset();
            active_ = std::move(other.active_);
        }
        return *this;
    }
    ~Subscription() { reset(); }

    void reset() {
        if (const auto active = std::exchange(active_, nullptr)) *active = false;
    }
    explicit operator bool() const { return active_ && *active_; }

private:
    std::shared_ptr<bool> active_;
};

// Listeners are called inside `raise`, in the order of their subscriptions. Delivery goes over those that were there
// at the start and skips the ones that have gone meanwhile; each is guarded and its error logged. Listeners may
// subscribe, unsubscribe, raise again, or destroy the event. Main thread only.
template <class... Args>
class Event {
public:
    using Listener = std::function<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;

    Subscription subscribe(Listener listener) {
        auto entry = std::make_shared<Entry>(Entry{true, std::move(listener)});
        auto next = std::make_shared<List>();
        if (list_) {
            for (const auto& old : *list_) {
                if (old->active) next->push_back(old);
            }
        }
        next->push_back(entry);
        list_ = std::move(next);
        return Subscription(std::shared_ptr<bool>(entry, &entry->active));
    }
    // The subscription ends with the scope.
    template <class Scope>
    void subscribe(Scope& scope, Listener listener) {
        scope.add(subscribe(std::move(listener)));
    }

    void raise(Args... args) const {
        const std::shared_ptr<const List> list = list_;
        if (!list) return;
        for (const auto& entry : *list) {
            if (entry->active) guarded("Event listener", [&] { entry->listener(args...); });
        }
    }

    bool hasListeners() const {
        if (!list_) return false;
        for (const auto& entry : *list_) {
            if (entry->active) return true;
        }
        return false;
    }
    void clear() {
        if (!list_) return;
        for (const auto& entry : *list_) entry->active = false;
        list_ = nullptr;
    }

private:
    struct Entry {
        bool active;
        Listener listener;
    };
    using List = std::vector<std::shared_ptr<Entry>>;

    std::shared_ptr<const List> list_;
};

}  // namespace engine
