/*
 * Keeps a list of components for each hook and calls them in the order in which they were listed.
 * The bits in `listedHooks_` tell where a component is listed already, so `add` can be repeated
 * without listing it twice.
 */
#include "engine/scene/frame_hooks.h"

#include <cstddef>

namespace engine {

void FrameHooks::add(Component& component) {
    const auto list = [&](List& into, unsigned char hook) {
        if ((component.silentHooks_ | component.listedHooks_) & hook) return;
        component.listedHooks_ |= hook;
        into.push_back(&component);
    };
    if (!component.wasStarted_) list(starts_, Component::startedHook);
    list(updates_, Component::updateHook);
    list(fixedUpdates_, Component::fixedUpdateHook);
    list(lateUpdates_, Component::lateUpdateHook);
}

void FrameHooks::start() {
    // Those that a hook activates are started in the same pass.
    for (std::size_t i = 0; i < starts_.size(); ++i) {
        Component& component = *starts_[i];
        // Cleared even for one that is skipped as inactive, so that its next activation can list
        // it again.
        component.listedHooks_ &= ~Component::startedHook;
        if (!component.active_ || component.wasStarted_) continue;
        component.wasStarted_ = true;
        component.run("started", &Component::started);
    }
    starts_.clear();
}

void FrameHooks::pass(List& list, unsigned char hook, void (Component::*call)(), std::string_view name) {
    // What a hook lists during the pass lands behind `count` and waits for the next one. With 5 at
    // the start, 3 kept and 2 added, entries 3 and 4 are erased and the new ones move up.
    const std::size_t count = list.size();
    std::size_t kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        Component& component = *list[i];
        if (component.active_ && component.wasStarted_) component.run(name, call);
        if (component.active_ && !(component.silentHooks_ & hook)) {
            list[kept++] = &component;
        } else {
            component.listedHooks_ &= ~hook;
        }
    }
    list.erase(list.begin() + static_cast<std::ptrdiff_t>(kept),
               list.begin() + static_cast<std::ptrdiff_t>(count));
}

// The lists hold bare pointers, so this has to come before the components are freed.
void FrameHooks::dropEnded() {
    for (List* list : {&starts_, &updates_, &fixedUpdates_, &lateUpdates_}) {
        std::erase_if(*list, [](const Component* component) { return component->hasEnded(); });
    }
}

}  // namespace engine
