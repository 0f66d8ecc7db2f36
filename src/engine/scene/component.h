#pragma once

#include <functional>
#include <string_view>

#include "engine/base/ref.h"
#include "engine/base/scope.h"
#include "engine/base/type_info.h"
#include "engine/scene/links.h"
#include "engine/scene/routine.h"

namespace engine {

class Node;

// A piece of behaviour on a node. The engine calls the hooks; an error in one is logged and ends only that
// call.
//
//   created    once, at the node's first activation, when all fields and links stand
//   enabled    each time node and component have become active; disabled when one of them no longer is
//   started    once, before the first frame that shows it
//   update, fixedUpdate, lateUpdate    each frame (or step) while active, after `started`
//   destroyed  once, inside `destroy`, only when `created` has run
//
// Activating, deactivating and destroying run their hooks inside the call. Switching the component off
// stops its updates, not its routines. A constructor has no node yet: set up in `created`.
class Component : public Referable {
    ENGINE_TYPE_ROOT(Component)

public:
    Component() = default;
    ~Component() override;

    virtual void created() {}
    virtual void enabled() {}
    virtual void started() {}
    // Don't call these three of `Component` itself from an override: they tell the engine that nobody
    // listens, so that only components that override them cost time in a frame.
    virtual void update() { silentHooks_ |= updateHook; }
    virtual void fixedUpdate() { silentHooks_ |= fixedUpdateHook; }
    virtual void lateUpdate() { silentHooks_ |= lateUpdateHook; }
    virtual void disabled() {}
    virtual void destroyed() {}
    // The node's own rectangle has another size.
    virtual void rectangleChanged() {}
    // A direct child has come, gone, been switched on or off, moved among its siblings, or has another size.
    virtual void childrenChanged() {}
    virtual void applicationFocus(bool focused) {}
    virtual void applicationPause(bool paused) {}
    virtual void applicationQuit() {}

    Node& node() const { return *node_; }
    bool isEnabled() const { return enabled_; }
    void setEnabled(bool on);
    // Switched on, on an active node, and not destroyed.
    bool isActive() const { return active_; }
    // Removes the component from its node: its hooks run inside the call, its memory goes at the frame's end.
    void destroy();

    // From `created` to `destroyed`.
    Scope& life() { return life_; }
    CancelToken lifeToken() const { return life_.token(); }
    // From `enabled` to `disabled`.
    Scope& whileEnabled() { return whileEnabled_; }

    // Runs the first part inside the call. An error when the node is inactive.
    RoutineHandle startRoutine(Routine routine);
    void stopRoutine(const RoutineHandle& routine);
    void stopAllRoutines();
    // A routine that waits for scaled seconds, then calls; 0 or less: in the next frame.
    RoutineHandle delayedCall(double seconds, std::function<void()> call);
    // The same for an operation that the type table knows by name.
    RoutineHandle delayedCall(double seconds, std::string_view operation);
    // Calls after `first` seconds (0: inside this call), then every `interval` seconds.
    RoutineHandle repeatedCall(double first, double interval, std::function<void()> call);

private:
    friend class Node;
    friend class RectTransform;
    friend class FrameHooks;
    friend class RoutineScheduler;

    static constexpr unsigned char updateHook = 1, fixedUpdateHook = 2, lateUpdateHook = 4, startedHook = 8;

    // Logs the error of a hook, with the component's type and place.
    void run(std::string_view name, void (Component::*hook)());
    // Runs the hooks that are due after node or component were switched.
    void refreshActive();
    void finish();

    Node* node_ = nullptr;
    Scope life_, whileEnabled_;
    bool enabled_ = true, active_ = false, wasCreated_ = false, wasStarted_ = false, ending_ = false,
         hasRoutines_ = false;
    unsigned char silentHooks_ = 0, listedHooks_ = 0;
};

}  // namespace engine
