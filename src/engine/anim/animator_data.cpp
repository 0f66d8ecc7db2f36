/*
 * Prepares an animator's clips after loading and finds clips and states by name. loaded completes
 * the lengths and the start states that the file leaves out, so it has to come before playing.
 * Pointers from findClip lead into clips_ and last only as long as that vector stays unchanged.
 */
#include "engine/anim/animator_data.h"

#include <algorithm>

#include "engine/base/type_builder.h"

namespace engine {

ENGINE_DESCRIBE(AnimatorData) {
    FIELD_AS(clips_, "clips");
    FIELD_AS(start_, "start");
    FIELD_AS(on_, "on");
}

void AnimatorData::loaded() {
    for (AnimationClip& clip : clips_) clip.completeLength();
    if (!start_.empty()) return;
    std::vector<int> layers;
    // Clips "idle" and "walk" on layer 0 and "blink" on layer 1 give the start states "idle" and
    // "blink".
    for (const AnimationClip& clip : clips_) {
        if (std::find(layers.begin(), layers.end(), clip.layer) != layers.end()) continue;
        layers.push_back(clip.layer);
        start_.push_back(clip.name);
    }
}

const AnimationClip* AnimatorData::findClip(std::string_view name, int layer) const {
    const AnimationClip* first = nullptr;
    for (const AnimationClip& clip : clips_) {
        if (clip.name != name || (layer >= 0 && clip.layer != layer)) continue;
        // The comparison is strict, so of two clips with the same name and layer the earlier one
        // in the file is taken.
        if (!first || clip.layer < first->layer) first = &clip;
    }
    return first;
}

std::vector<std::string> AnimatorData::statesOn(std::string_view signal) const {
    const Json& states = on_[signal];
    std::vector<std::string> names;
    // A signal may hold one state as plain text or several as a list; both end up in the same
    // vector.
    if (const std::string* only = states.textIf()) names.push_back(*only);
    for (const Json& state : states.elements()) names.push_back(state.text());
    return names;
}

}  // namespace engine
