#pragma once

#include <any>
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <typeindex>
#include <utility>
#include <vector>

#include "core/api/async_action.h"
#include "core/api/funnel.h"
#include "engine/base/event.h"
#include "engine/base/scope.h"
#include "engine/base/type_name.h"

// A placement is a named point of the game's flow, such as "BackToLobby" or "OutOfCoins". Features listen there and add
// actions (pop-ups, ads, animations) to a queue, which runs them one after another:
//
//     placements["OutOfCoins"].AddListener([this](IUiActionQueue& queue, PlacementArgs& args) {
//         queue.Add(std::make_shared<OfferAction>(args.Placement(), args.Funnel()));
//     });
//     placements.Invoke("OutOfCoins", PlacementArgs(funnel));

namespace Kestrova::Tillwick {

class Placement;
class PlacementCollection;

// The name under which an object stands in log lines.
class ITaggable {
public:
    virtual ~ITaggable() = default;
    virtual std::string Tag() const = 0;
};

using ActionPtr = std::shared_ptr<Actions::IAsyncAction>;

// The actions that wait at a placement. The one with the highest priority runs first, among equals the one that was
// added first. The running action has left the queue.
class IUiActionQueue {
public:
    virtual ~IUiActionQueue() = default;

    // A missing action is ignored.
    virtual void Add(ActionPtr action, int priority) = 0;
    void Add(ActionPtr action) { Add(std::move(action), 0); }
    void Add(std::vector<ActionPtr> actions) {
        for (ActionPtr& action : actions) Add(std::move(action), 0);
    }
    // In front of all that wait now.
    virtual void AddFirst(ActionPtr action) = 0;

    virtual bool Remove(const Actions::IAsyncAction* action) = 0;
    virtual bool Contains(const Actions::IAsyncAction* action) const = 0;
    // Drops the actions of the type and of types derived from it.
    template <class T>
    void Remove() {
        RemoveIf(
            [](const Actions::IAsyncAction& action) { return dynamic_cast<const T*>(&action) != nullptr; });
    }
    // Whether an action of exactly this type waits.
    template <class T>
    bool Contains() const {
        return Contains(std::type_index(typeid(T)));
    }

    virtual void Clear() = 0;
    virtual std::size_t Count() const = 0;
    // Those that wait, in the order in which they will run.
    virtual std::vector<ActionPtr> Actions() const = 0;

    virtual void RemoveIf(const std::function<bool(const Actions::IAsyncAction&)>& test) = 0;
    virtual bool Contains(std::type_index type) const = 0;
};

// What an invocation tells the listeners: the flow that led to it, and one parameter.
class PlacementArgs {
public:
    PlacementArgs() = default;
    explicit PlacementArgs(Tracking::FunnelPtr funnel) { SetFunnel(std::move(funnel)); }
    explicit PlacementArgs(int intParam) : _intParams(intParam) {}
    PlacementArgs(int intParam, Tracking::FunnelPtr funnel) : _intParams(intParam) {
        SetFunnel(std::move(funnel));
    }
    explicit PlacementArgs(std::same_as<bool> auto boolParam) : _intParams(boolParam ? 1 : 0) {}
    explicit PlacementArgs(std::string text) : _objectParams(text), _paramText(std::move(text)) {}
    PlacementArgs(std::string text, Tracking::FunnelPtr funnel) : PlacementArgs(std::move(text)) {
        SetFunnel(std::move(funnel));
    }
    // Any other copyable value, such as a pointer to a record.
    template <class T>
    requires(!std::is_arithmetic_v<T> && !std::is_convertible_v<T, std::string> &&
             !std::is_convertible_v<T, Tracking::FunnelPtr> &&
             !std::same_as<T, PlacementArgs>) explicit PlacementArgs(T object)
        : _objectParams(std::move(object)), _paramText(engine::simpleTypeName<T>()) {}
    template <class T>
    requires(!std::is_arithmetic_v<T> && !std::is_convertible_v<T, std::string>)
        PlacementArgs(T object, Tracking::FunnelPtr funnel)
        : PlacementArgs(std::move(object)) {
        SetFunnel(std::move(funnel));
    }

    const Tillwick::Placement* Placement() const { return _placement; }
    // A new one when none was given.
    const Tracking::FunnelPtr& Funnel();
    // An object or a text; numbers and flags don't count.
    bool HasParam() const { return _objectParams.has_value(); }
    int IntParam() const { return _intParams; }
    bool BoolParam() const { return _intParams != 0; }
    // None when it is missing or of another type.
    template <class T>
    const T* ObjectParam() const {
        return std::any_cast<T>(&_objectParams);
    }
    const std::string* StringParam() const { return ObjectParam<std::string>(); }
    std::string ToString() const;

private:
    friend class PlacementCollection;
    void SetFunnel(Tracking::FunnelPtr funnel);
    std::string GetParamString() const { return HasParam() ? _paramText : std::to_string(_intParams); }
    std::string GetFunnelString() const;

    const Tillwick::Placement* _placement = nullptr;
    Tracking::FunnelPtr _funnel;
    int _intParams = 0;
    std::any _objectParams;
    std::string _paramText;
};

// `cancelled` is true when the invocation was refused, cancelled or failed, false when all its actions have run.
using PlacementCompleted = std::function<void(bool cancelled)>;
using PlacementListener = std::function<void(IUiActionQueue& queue, PlacementArgs& args)>;

class Placement final : public ITaggable {
public:
    Placement(std::string id, std::string tag) : _placementId(std::move(id)), _tag(std::move(tag)) {}

    const std::string& Id() const { return _placementId; }
    std::string Tag() const override { return _tag; }
    // A disabled placement refuses every invocation.
    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled) { _enabled = enabled; }

    // Listeners are called in the order of their addition, for good or until the scope ends. A missing one is ignored.
    void AddListener(PlacementListener listener);
    void AddListener(engine::Scope& scope, PlacementListener listener);

private:
    friend class PlacementCollection;
    void Invoke(IUiActionQueue& queue, PlacementArgs& args) const { _placementDelegates.raise(queue, args); }

    std::string _placementId, _tag;
    engine::Event<IUiActionQueue&, PlacementArgs&> _placementDelegates;
    std::vector<engine::Subscription> _subscriptions;
    bool _enabled = true;
};

// The base of the actions that placements run. While it waits or runs it can steer the queue that it was added to; once
// that queue has gone, and before the action was added to one, these operations do nothing.
class PlacementAction : public Actions::IAsyncAction {
public:
    // Without a placement for actions that are run directly.
    PlacementAction(const Placement* placement, Tracking::FunnelPtr funnel)
        : _placement(placement), _funnel(std::move(funnel)) {}
    PlacementAction(const Placement& placement, Tracking::FunnelPtr funnel)
        : PlacementAction(&placement, std::move(funnel)) {}

protected:
    const Tillwick::Placement* Placement() const { return _placement; }
    const Tracking::FunnelPtr& Funnel() const { return _funnel; }

    void InvokePlacement(std::string_view placementId, PlacementArgs args = {},
                         PlacementCompleted completed = {});
    void ScheduleAction(ActionPtr action, int priority = 0);
    // Right after this one.
    void ScheduleNextAction(ActionPtr action);
    void ScheduleNextActions(ActionPtr first, ActionPtr second);
    // Drops all that wait; this action goes on.
    void StopActionQueue();
    // Drops the waiting actions of the type and of types derived from it.
    template <class T>
    void CancelActions() {
        if (const auto queue = _actionQueue.lock()) queue->Remove<T>();
    }

private:
    friend class PlacementActionQueue;

    const Tillwick::Placement* _placement;
    Tracking::FunnelPtr _funnel;
    PlacementCollection* _placements = nullptr;
    std::weak_ptr<IUiActionQueue> _actionQueue;
};

}  // namespace Kestrova::Tillwick
