#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/field_kind.h"
#include "engine/base/ref.h"
#include "engine/base/type_info.h"

namespace engine {

class Node;

// Calls that data binds to an event, such as "Shop.Open", "Shop.ShowTab(2)" or "Glow.setActive(true)". Each
// names a node by its name (or none: this node or the nearest one above it that knows the operation), an
// operation of one of its components, and an argument. Without an argument, an operation that wants one gets
// the event's own.
class BoundCalls {
public:
    struct Call {
        Ref<Referable> target;  // a component or a node
        const OperationInfo* operation = nullptr;
        bool hasArgument = false;
        double number = 0;
        std::string text;
    };

    std::vector<Call> calls;

    // What `text` means, seen from a node. False when nothing there knows the operation.
    bool add(std::string_view text, Node* from);
    void run(double number, const std::string& text) const;
};

class BoundCallsKind final : public FieldKind {
public:
    explicit BoundCallsKind(BoundCalls& (*calls)(void* field)) : calls_(calls) {}
    void read(void* field, const Json& data, ReadContext& context) const override;
    void write(const void* field, JsonWriter& writer, RecordStyle style) const override;
    void copy(const void* from, void* to, CopyContext& context) const override;

private:
    BoundCalls& (*calls_)(void* field);
};

// The event of a control. The calls that scene data has bound run first, then the listeners that code has
// added, in their order; `removeAll` drops only the latter, also while the event is raised.
template <class... Args>
class ControlEvent {
public:
    using Listener = typename Event<Args...>::Listener;

    [[nodiscard]] Subscription subscribe(Listener listener) { return added_.subscribe(std::move(listener)); }
    template <class Scope>
    void subscribe(Scope& scope, Listener listener) {
        added_.subscribe(scope, std::move(listener));
    }
    // Stays until `removeAll`.
    void add(Listener listener) { kept_.push_back(subscribe(std::move(listener))); }
    void removeAll() {
        kept_.clear();
        added_.clear();
    }

    void raise(Args... args) const {
        bound.run(numberOf(args...), textOf(args...));
        added_.raise(args...);
    }

    BoundCalls bound;

private:
    static double numberOf() { return 0; }
    static std::string textOf() { return {}; }
    template <class First, class... Rest>
    static double numberOf(const First& first, const Rest&...) {
        if constexpr (std::is_arithmetic_v<First>) return static_cast<double>(first);
        return 0;
    }
    template <class First, class... Rest>
    static std::string textOf(const First& first, const Rest&...) {
        if constexpr (std::is_convertible_v<First, std::string>) return first;
        return {};
    }

    Event<Args...> added_;
    std::vector<Subscription> kept_;
};

template <class... Args>
const FieldKind& fieldKind(FieldType<ControlEvent<Args...>>) {
    static const BoundCallsKind kind(
        [](void* event) -> BoundCalls& { return static_cast<ControlEvent<Args...>*>(event)->bound; });
    return kind;
}

}  // namespace engine
