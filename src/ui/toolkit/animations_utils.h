#pragma once

#include <functional>
#include <string>

#include "engine/scene/node.h"
#include "engine/tween/tween.h"

namespace engine {
class Animator;
struct AnimationClip;
}  // namespace engine

namespace Kestrova::Tillwick::Presentation {

// How things arrive, leave and answer a tap, by their scale. All begin at the present scale, take a tenth
// longer than the time that they are given, are harmless on a node that is gone, and don't call back then.
class AnimationsUtils {
public:
    // Grows a little past the final scale and settles there. Set the scale to 0 before for things that
    // weren't there.
    static void PlayScalarShow(engine::Node* node, float time, float finalScale = 1, float delay = 0,
                               std::function<void()> callback = {});
    // Grows a little, then shrinks away. Stops what moves the node meanwhile.
    static void PlayScalarHide(engine::Node* node, float time, float delay = 0,
                               std::function<void()> callback = {});
    // Gives way, as a pressed button does.
    static void PlayReactionAnimation(engine::Node* node, float time, std::function<void()> callback = {});
    // Breathes without an end, until the node's tweens are stopped.
    static void PlayIdleScaleAnimation(engine::Node* node, float scaleMultiplier, float duration);
    // To a multiple of the scale and back, for the caller to go on with. Takes nine tenths of the time.
    static engine::Sequence AnimateReaction(engine::Node& node, float time, float extremum);
};

// How long the clips of animators are, counted in whole frames.
namespace AnimationTiming {
// None when the animator has no such clip.
const engine::AnimationClip* GetClipByName(const engine::Animator* animator, const std::string& clipName);
int CountFrames(const engine::AnimationClip* clip);
inline float GetTimeInSeconds(int frameCount, float frameRate) {
    return static_cast<float>(frameCount) / frameRate;
}
// 0 without the clip, which is logged.
float GetClipAnimationTime(const engine::Animator* animator, const std::string& clipName);
}  // namespace AnimationTiming

}  // namespace Kestrova::Tillwick::Presentation
