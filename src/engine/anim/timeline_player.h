#pragma once

#include <string>

#include "engine/anim/animator_data.h"
#include "engine/anim/clip_player.h"
#include "engine/base/event.h"
#include "engine/scene/component.h"

namespace engine {

// Plays a single clip on demand, on its node and those below. Code counts its marks in frames: `frameRate`
// tells how long one is.
class TimelinePlayer final : public Component {
    ENGINE_TYPE(TimelinePlayer, Component)

public:
    void setData(AnimatorData* data) { data_ = data; }
    float frameRate() const;  // 60 without a clip
    float length() const;     // seconds
    // From the start, at a multiple of its speed. The node must be active.
    void play(float speed = 1);
    void stop() { player_.stop(); }
    bool isPlaying() const { return player_.isPlaying(); }
    // Finds its nodes anew and shows the first pose.
    void rebuild();
    Event<> ended;

    void created() override;
    void update() override;

private:
    const AnimationClip* clip() const;

    Ref<AnimatorData> data_;
    std::string clip_;  // none: the first one
    bool playsAtStart_ = false;
    ClipPlayer player_;
    float speed_ = 1;
};

}  // namespace engine
