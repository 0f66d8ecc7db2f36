/*
 * Plays named clips on a node, with one ClipPlayer for each layer. Activation leads to begin,
 * which plays the start states, then the states of flags that are on, then what was asked for
 * while inactive. After that play, setTrigger and setBool start clips, and update moves the layers
 * on through step. When the node becomes inactive, reset clears the players and lets the next
 * activation begin anew.
 */
#include "engine/anim/animator.h"

#include <cmath>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"

namespace engine {

ENGINE_DESCRIBE(Animator) {
    FIELD_AS(controller_, "controller");
    FIELD_AS(speed_, "speed");
    FIELD_AS(isUnscaled_, "unscaled");
    OPERATION(setTrigger);
}

void Animator::setController(AnimatorData* controller) {
    // The players hold pointers to clips inside the old data, so they are cleared before it is
    // replaced.
    reset();
    controller_ = controller;
    if (isActive()) begin();
}

bool Animator::hasState(std::string_view name, int layer) const {
    return controller_ && controller_->findClip(name, layer);
}

const AnimationClip* Animator::findClip(std::string_view name) const {
    return controller_ ? controller_->findClip(name) : nullptr;
}

void Animator::begin() {
    // The flag is set before anything plays: play calls begin itself and would otherwise recurse
    // without end.
    if (std::exchange(hasBegun_, true) || !controller_) return;
    for (const std::string& state : controller_->startStates()) play(state);
    for (const auto& [name, isOn] : bools_) {
        if (isOn) playAll(controller_->statesOn(name));
    }
    // The queue is taken out first, because play appends to waiting_ if the node has become
    // inactive again. These states come last and so replace an earlier one on the same layer.
    for (const Waiting& state : std::exchange(waiting_, {}))
        play(state.name, state.layer, state.normalizedTime);
}

void Animator::play(const std::string& state, int layer, float normalizedTime) {
    const AnimationClip* clip = controller_ ? controller_->findClip(state, layer) : nullptr;
    if (!clip) return logWarning("The animator of " + node().path() + " has no state " + state + ".");
    if (!node().isActive()) {
        waiting_.push_back({state, layer, normalizedTime});
        return;
    }
    // If the start states have not been played yet, they go first; otherwise a later begin would
    // put them over this one.
    begin();
    // The clip's own layer is used, since the argument may be -1. A share of 0.5 in a clip of 2
    // seconds begins at second 1.
    layers_[clip->layer].play(*clip, node(), static_cast<double>(normalizedTime) * clip->length);
}

void Animator::playAll(const std::vector<std::string>& states) {
    for (const std::string& state : states) play(state);
}

void Animator::stop() {
    for (auto& [layer, player] : layers_) player.stop();
}

void Animator::advance(float seconds) {
    // With -1 in place of the frame number, clips started in this frame move on too.
    step(seconds, -1);
}

void Animator::update() {
    const Clock& clock = Session::current().clock();
    // What was played in this frame has shown its first pose in it.
    step(isUnscaled_ ? clock.unscaledDeltaTime() : clock.deltaTime(), clock.frame());
}

void Animator::step(float seconds, std::int64_t exceptFrame) {
    const double passed = static_cast<double>(seconds) * speed_;
    for (auto& [layer, player] : layers_) {
        if (player.startedInFrame() == exceptFrame || !player.advance(passed)) continue;
        // The name is copied, as play gives this player another clip. Events may add layers during
        // the loop, which doesn't invalidate the iterators of a std::map.
        const std::string next = player.clip()->then;
        if (!next.empty()) play(next, layer);
    }
}

void Animator::setTrigger(const std::string& name) {
    if (controller_) playAll(controller_->statesOn(name));
}

void Animator::setBool(const std::string& name, bool on) {
    // The flag is stored even while the node is inactive, and begin picks it up later. A name not
    // set before counts as false, so setting it to false starts nothing.
    if (std::exchange(bools_[name], on) == on || !controller_ || !node().isActive()) return;
    begin();
    playAll(controller_->statesOn(on ? name : "!" + name));
}

bool Animator::getBool(const std::string& name) const {
    const auto found = bools_.find(name);
    return found != bools_.end() && found->second;
}

const AnimationClip* Animator::currentClip(int layer) const {
    const auto found = layers_.find(layer);
    return found == layers_.end() ? nullptr : found->second.clip();
}

float Animator::normalizedTime(int layer) const {
    const auto found = layers_.find(layer);
    if (found == layers_.end() || !found->second.clip() || found->second.clip()->length <= 0) return 0;
    return static_cast<float>(found->second.time() / found->second.clip()->length);
}

void Animator::disabled() {
    // If the node itself is still active, the clips keep their place and begin doesn't restart
    // them.
    if (!node().isActive()) reset();
}

void Animator::reset() {
    // One of the players may be running: its event may have led here.
    for (auto& [layer, player] : layers_) player.clear();
    // bools_ and waiting_ are kept, because the next begin reads them.
    hasBegun_ = false;
}

}  // namespace engine
