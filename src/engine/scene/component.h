#pragma once

#include <functional>

#include "engine/base/ref.h"
#include "engine/base/scope.h"
#include "engine/base/type_info.h"
#include "engine/scene/routine.h"

namespace engine {

class Node;

// A piece of behaviour on a node. The engine calls the hooks; an error in one is logged and ends only that call.
//
//   created    once, at the node's first activation, when all fields and links stand
//   enabled    each time node and component have become active; disabled when one of them no longer is
//   started    once, before the first frame
//   update, fixedUpdate, lateUpdate    each frame (or step) while active
//   destroyed  once, inside `destroy`, only when created has run
//
// Activating, deactivating and destroying run their hooks inside the call. Switching the component off stops its
// updates, not its routines.
class Component : public Referable {
    ENGINE_TYPE_ROOT(Component)

public:
    Component();
    ~Component() override;

    virtual void created() {}
    virtual void enabled() {}
    virtual void started() {}
    virtual void update() {}
    virtual void fixedUpdate() {}
    virtual void lateUpdate() {}
    virtual void disabled() {}
    virtual void destroyed() {}
    // The node's own rectangle has another size.
    virtual void rectangleChanged() {}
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

private:
    friend class Node;
    friend class Scene;

    Node* node_ = nullptr;
    Scope life_, whileEnabled_;
    bool enabled_ = true, active_ = false, wasCreated_ = false, wasStarted_ = false;
};

}  // namespace engine
