/*
 * Keeps the clip and time of each track and lays the clips over a skeleton. `setAnimation` fills a
 * track, `advance` moves the times on and reports ends, and `apply` builds the pose anew from the
 * set-up pose, in rising order of the track numbers. Listeners may change the tracks while
 * `advance` runs, so it looks entries up again after each call.
 */
#include "engine/anim/ossa_state.h"

#include <vector>

#include "engine/base/log.h"

namespace engine {

void OssaState::reset(OssaData* data) {
    data_ = data;
    // The entries point to clips inside the former data, so they must go with it.
    tracks_.clear();
}

OssaEntry* OssaState::setAnimation(int track, const std::string& name, bool loop) {
    const AnimationClip* animation = data_ ? data_->findAnimation(name) : nullptr;
    if (!animation) {
        logWarning("The skeleton " + (data_ ? data_->name() : "without data") + " has no animation " + name +
                   ".");
        return nullptr;
    }
    OssaEntry& entry = tracks_[track];
    entry = {track, animation, loop, 0, false, ++lastEntry_};
    return &entry;
}

OssaEntry* OssaState::current(int track) {
    const auto found = tracks_.find(track);
    return found == tracks_.end() ? nullptr : &found->second;
}

void OssaState::advance(float seconds) {
    // A copy of the numbers, since a listener may add or clear tracks while the loop runs.
    std::vector<int> tracks;
    for (const auto& [track, entry] : tracks_) tracks.push_back(track);
    for (const int track : tracks) advance(track, seconds * timeScale);
}

void OssaState::advance(int track, float seconds) {
    OssaEntry* entry = current(track);
    if (!entry || entry->hasCompleted) return;
    const int number = entry->number;
    const float length = entry->animation->length;
    // A looping clip of length 2 that stands at 1.5 and moves on by 5 passes 6.5, 4.5 and 2.5,
    // raises `completed` three times and stays at 0.5.
    entry->time += seconds;
    // Listeners may start something else on the track, or clear it.
    while (entry && entry->number == number && entry->time >= length && seconds > 0) {
        if (!entry->loop) {
            entry->time = length;
            entry->hasCompleted = true;
        } else {
            entry->time = length > 0 ? entry->time - length : 0;
        }
        completed.raise(*entry);
        entry = current(track);
        // A looping clip without length would never leave the loop otherwise; it raises once for
        // each call.
        if (length <= 0 || (entry && entry->hasCompleted)) return;
    }
}

void OssaState::apply(OssaSkeleton& skeleton) const {
    if (tracks_.empty()) return;
    skeleton.setToSetupPose();
    for (const auto& [track, entry] : tracks_) skeleton.apply(*entry.animation, entry.time);
    skeleton.updateWorld();
}

}  // namespace engine
