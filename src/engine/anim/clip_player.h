#pragma once

#include <cstdint>
#include <vector>

#include "engine/anim/clip.h"
#include "engine/base/ref.h"
#include "engine/scene/node.h"

namespace engine {

// Plays one clip after the other on a node and those below: moves them, and makes the calls of its events.
class ClipPlayer {
public:
    // Shows the pose of that moment. The clip must outlive its playing.
    void play(const AnimationClip& clip, Node& root, double time = 0);
    void stop() { isPlaying_ = false; }
    void clear();
    // Moves on, makes the calls of the events that it passes, and shows the pose. True when a clip that
    // doesn't loop has come to its end.
    bool advance(double seconds);
    void show();

    const AnimationClip* clip() const { return clip_; }
    double time() const { return time_; }
    bool isPlaying() const { return isPlaying_; }
    std::int64_t startedInFrame() const { return startedInFrame_; }

private:
    void callEvents(double until);

    const AnimationClip* clip_ = nullptr;
    std::vector<Ref<Node>> nodes_;  // of each track
    Ref<Node> root_;
    double time_ = 0, called_ = 0;  // the events up to this moment have been called
    std::int64_t startedInFrame_ = 0;
    int playCount_ = 0;
    bool isPlaying_ = false;
};

}  // namespace engine
