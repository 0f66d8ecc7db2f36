#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/animator_data.h"
#include "engine/anim/clip_player.h"
#include "engine/scene/component.h"

namespace engine {

// Plays the states of its data on its node and those below. Each time its node becomes active it begins with
// the start states, unless another one was played while it was inactive. A state that is played shows its
// first pose inside the call.
class Animator final : public Component {
    ENGINE_TYPE(Animator, Component)

public:
    AnimatorData* controller() const { return controller_.get(); }
    // Another set of states; begins anew.
    void setController(AnimatorData* controller);
    bool hasState(std::string_view name, int layer = -1) const;
    // On a layer, or with -1 on the first one that has it. `normalizedTime` is the share of the state's
    // length to begin with: 1 and more is the end of a state that doesn't loop. A missing state is logged.
    void play(const std::string& state, int layer = -1, float normalizedTime = 0);
    // Stands still until something is played.
    void stop();
    // Moves on at once: by 0 seconds to show the present pose.
    void advance(float seconds);

    // They start the states that the data names for them.
    void setTrigger(const std::string& name);
    void setBool(const std::string& name, bool on);
    bool getBool(const std::string& name) const;

    float speed() const { return speed_; }
    void setSpeed(float speed) { speed_ = speed; }
    bool isUnscaled() const { return isUnscaled_; }
    // Goes on while the game's time stands still.
    void setUnscaled(bool on) { isUnscaled_ = on; }

    // Without playing it. None when it is missing.
    const AnimationClip* findClip(std::string_view name) const;
    // The present one of a layer; none before the first.
    const AnimationClip* currentClip(int layer = 0) const;
    float normalizedTime(int layer = 0) const;
    int playingClipCount(int layer = 0) const { return currentClip(layer) ? 1 : 0; }

    void enabled() override { begin(); }
    void update() override;
    void disabled() override;

private:
    struct Waiting {
        std::string name;
        int layer;
        float normalizedTime;
    };
    void begin();
    void reset();
    void playAll(const std::vector<std::string>& states);
    void step(float seconds, std::int64_t exceptFrame);

    Ref<AnimatorData> controller_;
    std::map<int, ClipPlayer> layers_;
    std::map<std::string, bool> bools_;
    std::vector<Waiting> waiting_;  // played while inactive
    float speed_ = 1;
    bool isUnscaled_ = false, hasBegun_ = false;
};

}  // namespace engine
