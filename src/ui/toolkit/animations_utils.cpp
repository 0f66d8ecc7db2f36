/*
 * Builds short scale animations for nodes out of tween sequences, and measures animation clips in
 * frames. Showing and hiding share ScaleTwice, which overshoots and then goes to the end scale.
 * Reactions of nodes are also kept in a list in the session, so that a new one can finish the one
 * before it on the same node.
 */
#include "ui/toolkit/animations_utils.h"

#include <cmath>
#include <utility>
#include <vector>

#include "engine/anim/animator.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

using engine::glide::scale;

namespace {

bool IsGone(const engine::Node* node) {
    return !node || node->hasEnded();
}

void ScaleTwice(engine::Node& node, float first, float firstTime, float second, float secondTime, float delay,
                std::function<void()> callback) {
    engine::Sequence steps = engine::glide::sequence();
    if (delay > 0) steps.appendWait(delay);
    steps.append(scale(node, first, firstTime)).append(scale(node, second, secondTime));
    // As the last step of the sequence, the callback runs after the delay and both scales.
    if (callback) steps.append(std::move(callback));
}

struct Reactions {
    std::vector<std::pair<engine::Ref<engine::Node>, engine::Sequence>> running;
};

}  // namespace

void AnimationsUtils::PlayScalarShow(engine::Node* node, float time, float finalScale, float delay,
                                     std::function<void()> callback) {
    if (IsGone(node)) return;
    // For a time of 0.5 and a final scale of 2, the node grows to 2.3 in 0.33 seconds and settles
    // in 0.22.
    ScaleTwice(*node, finalScale * 1.15f, time * 0.66f, finalScale, time * 0.44f, delay, std::move(callback));
}

void AnimationsUtils::PlayScalarHide(engine::Node* node, float time, float delay,
                                     std::function<void()> callback) {
    if (IsGone(node)) return;
    // Stopped before the scale is read, so that no other tween moves it on from there. Only x is
    // read, which expects the same scale on all axes.
    engine::glide::killAll(*node);
    const float present = node->localScale().x;
    ScaleTwice(*node, present * 1.1f, time * 0.44f, 0, time * 0.66f, delay, std::move(callback));
}

void AnimationsUtils::PlayReactionAnimation(engine::Node* node, float time, std::function<void()> callback) {
    if (IsGone(node)) return;
    // One at a time: of several in a row each would leave it smaller.
    auto& running = engine::Session::current().get<Reactions>().running;
    // Completing a sequence can run its callback, which may start another reaction and change the
    // list, so the loop goes over a copy.
    for (auto& [earlier, steps] : std::vector(running)) {
        if (earlier.get() == node) steps.complete();
    }
    std::erase_if(running,
                  [](const auto& reaction) { return !reaction.first || !reaction.second.isActive(); });
    // Read only after the earlier reaction is completed, when the node is back at its resting
    // scale. Read at 0.85 in the middle of one, the node would settle at 0.85.
    const engine::Vec3 present = node->localScale();
    engine::Sequence steps = engine::glide::sequence();
    steps.append(scale(*node, present * 0.85f, time * 0.66f)).append(scale(*node, present, time * 0.44f));
    if (callback) steps.append(std::move(callback));
    running.emplace_back(node, steps);
}

void AnimationsUtils::PlayIdleScaleAnimation(engine::Node* node, float scaleMultiplier, float duration) {
    if (IsGone(node)) return;
    engine::glide::killAll(*node);
    const engine::Vec3 present = node->localScale();
    engine::Sequence steps = engine::glide::sequence();
    steps.append(scale(*node, present * scaleMultiplier, duration)).append(scale(*node, present, duration));
    // -1 repeats without an end, and Yoyo plays every other round backwards.
    steps.loops(-1, engine::LoopType::Yoyo).ease(engine::Ease::InOutSine);
}

engine::Sequence AnimationsUtils::AnimateReaction(engine::Node& node, float time, float extremum) {
    const engine::Vec3 present = node.localScale();
    engine::Sequence steps = engine::glide::sequence();
    // The two parts take 0.5 and 0.4 of the time. The sequence isn't entered in the reactions
    // list, so PlayReactionAnimation won't complete it.
    steps.append(scale(node, present * extremum, time / 2).ease(engine::Ease::InSine));
    steps.append(scale(node, present, time / 2 * 0.8f).ease(engine::Ease::OutSine));
    return steps;
}

const engine::AnimationClip* AnimationTiming::GetClipByName(const engine::Animator* animator,
                                                            const std::string& clipName) {
    if (animator && animator->controller()) return animator->findClip(clipName);
    engine::logError("There is no animator to look for the clip " + clipName + ".");
    return nullptr;
}

int AnimationTiming::CountFrames(const engine::AnimationClip* clip) {
    // Rounded, because a product just under 21 would be cut to 20 by the cast alone.
    if (clip) return static_cast<int>(std::nearbyint(clip->frameRate * clip->length));
    engine::logError("Animation clip is null.");
    return 0;
}

float AnimationTiming::GetClipAnimationTime(const engine::Animator* animator, const std::string& clipName) {
    if (!animator) return 0;
    const engine::AnimationClip* clip = GetClipByName(animator, clipName);
    const int frames = CountFrames(clip);
    // More than 0 frames means that there is a clip and its rate isn't 0. The time is that of
    // whole frames: 0.51 seconds at a rate of 30 are 15 frames, which gives 0.5.
    return frames > 0 ? GetTimeInSeconds(frames, clip->frameRate) : 0;
}

}  // namespace Kestrova::Tillwick::Presentation
