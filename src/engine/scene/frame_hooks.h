#pragma once

#include <functional>
#include <vector>

#include "engine/scene/component.h"

namespace engine {

// The components that want to hear of frames. Each is listed once it has become active; whoever doesn't
// override a hook, or is inactive, leaves the list at its next pass. In order of activation.
class FrameHooks {
public:
    void add(Component& component);
    // `started` of all that are new.
    void start();
    void update() { pass(updates_, Component::updateHook, &Component::update, "update"); }
    void fixedUpdate() {
        pass(fixedUpdates_, Component::fixedUpdateHook, &Component::fixedUpdate, "fixedUpdate");
    }
    void lateUpdate() { pass(lateUpdates_, Component::lateUpdateHook, &Component::lateUpdate, "lateUpdate"); }
    // Before the memory of destroyed components goes.
    void dropEnded();

private:
    using List = std::vector<Component*>;
    void pass(List& list, unsigned char hook, void (Component::*call)(), std::string_view name);

    List starts_, updates_, fixedUpdates_, lateUpdates_;
};

}  // namespace engine
