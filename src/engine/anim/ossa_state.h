#pragma once

#include <map>
#include <string>

#include "engine/anim/ossa_skeleton.h"
#include "engine/base/event.h"

namespace engine {

// What a track plays. `time` may be set: the next update goes on from there.
struct OssaEntry {
    int track = 0;
    const AnimationClip* animation = nullptr;
    bool loop = false;
    float time = 0;
    bool hasCompleted = false;
    int number = 0;  // another one for each `setAnimation`
};

// The animations that a skeleton plays, one on each track; later tracks win.
class OssaState {
public:
    // Empties the tracks; listeners stay.
    void reset(OssaData* data);

    // Takes the place of what the track plays, at once. A missing animation is logged, and the track stays as
    // it is.
    OssaEntry* setAnimation(int track, const std::string& name, bool loop);
    void clear() { tracks_.clear(); }
    // None when the track is empty.
    OssaEntry* current(int track = 0);

    // Moves on and raises `completed` at each end of an animation, also at that of each loop.
    void advance(float seconds);
    void apply(OssaSkeleton& skeleton) const;

    float timeScale = 1;
    Event<const OssaEntry&> completed;

private:
    void advance(int track, float seconds);

    Ref<OssaData> data_;
    std::map<int, OssaEntry> tracks_;
    int lastEntry_ = 0;
};

}  // namespace engine
