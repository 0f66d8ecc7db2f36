/*
 * Moves nodes through one clip at a time and makes the calls of its events. play ties each track
 * to a node and shows the first pose; advance then moves the time, calls the events it passes and
 * shows the new pose. An event or a switched node may call play or clear in the middle of this.
 * Both raise playCount_, and callEvents and show compare it with the value they began with and
 * stop when it differs.
 */
#include "engine/anim/clip_player.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/scene/control_event.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/tint.h"

namespace engine {
namespace {

// Below 0, so that an event at moment 0 still counts as ahead.
constexpr double beforeStart = -1;

void showPlace(const ClipTrack& track, Node& node, float time) {
    if (track.x.isEmpty() && track.y.isEmpty()) return;
    RectTransform* rectangle = node.rectangle();
    // Starting from the present place lets an axis without a curve keep its value.
    Vec2 at = rectangle ? rectangle->anchoredPosition() : node.localPosition().xy();
    if (!track.x.isEmpty()) at.x = track.x.at(time);
    if (!track.y.isEmpty()) at.y = track.y.at(time);
    rectangle ? rectangle->setAnchoredPosition(at) : node.setLocalPosition({at, node.localPosition().z});
}

void showScale(const ClipTrack& track, Node& node, float time) {
    if (track.scale.isEmpty() && track.scaleX.isEmpty() && track.scaleY.isEmpty()) return;
    Vec3 scale = node.localScale();
    // The common curve comes first and the single axes may replace it: scale 2 with scaleX 3 gives
    // x 3 and y 2. The z scale is kept.
    if (!track.scale.isEmpty()) scale.x = scale.y = track.scale.at(time);
    if (!track.scaleX.isEmpty()) scale.x = track.scaleX.at(time);
    if (!track.scaleY.isEmpty()) scale.y = track.scaleY.at(time);
    node.setLocalScale(scale);
}

void showSize(const ClipTrack& track, Node& node, float time) {
    RectTransform* rectangle = node.rectangle();
    if (!rectangle) return;
    if (!track.width.isEmpty()) rectangle->setWidth(track.width.at(time));
    if (!track.height.isEmpty()) rectangle->setHeight(track.height.at(time));
}

void showColor(const ClipTrack& track, Node& node, float time) {
    if (!track.color.empty()) {
        if (auto* tinted = node.get<Tintable>()) tinted->setColor(colorAt(track.color, time));
    }
    if (!track.alpha.isEmpty()) {
        if (auto* faded = node.get<Fadable>()) faded->setAlpha(track.alpha.at(time));
    }
}

}  // namespace

void ClipPlayer::play(const AnimationClip& clip, Node& root, double time) {
    ++playCount_;
    clip_ = &clip;
    root_ = &root;
    nodes_.clear();
    for (const ClipTrack& track : clip.tracks) {
        // An entry is added even when no node is found, so that nodes_[i] still belongs to
        // tracks[i]; show skips the empty ones.
        Ref<Node>& found = nodes_.emplace_back(track.node.empty() ? &root : nullptr);
        if (found) continue;
        const bool isThere = findBelow(root, track.node, [&](Node& node) {
            found = &node;
            return true;
        });
        if (!isThere)
            logWarning("Clip " + clip.name + ": there is no node " + track.node + " in " + root.path());
    }
    // From second 5 in a clip of 2 seconds, a looping one begins at 1 and any other at its end, 2.
    time_ = clip.loop && clip.length > 0 ? std::fmod(time, clip.length) : std::min<double>(time, clip.length);
    // Begun partway, the clip counts events up to that moment as done. Begun at 0, it still has an
    // event at 0 to call in the first advance.
    called_ = time_ > 0 ? time_ : beforeStart;
    startedInFrame_ = Session::current().clock().frame();
    isPlaying_ = true;
    show();
}

void ClipPlayer::clear() {
    // Raising the count also stops a callEvents or show that is under way on this player.
    ++playCount_;
    clip_ = nullptr;
    isPlaying_ = false;
}

// True only in the step in which a clip that doesn't loop reaches its end; when an event has
// replaced or cleared the clip, the result is false.
bool ClipPlayer::advance(double seconds) {
    if (!isPlaying_ || !root_) return false;
    const int played = playCount_;
    const double length = clip_->length;
    time_ += seconds;
    // One long step may pass several rounds. With length 1, from 0.9 by 1.3 the time is 2.2:
    // events up to 1 are called, then those of a whole round, then those up to 0.2. A length of 0
    // would never leave this loop, hence the check.
    while (clip_->loop && length > 0 && time_ >= length) {
        callEvents(length);
        if (played != playCount_) return false;
        time_ -= length;
        called_ = beforeStart;
    }
    const bool hasEnded = !clip_->loop && time_ >= length;
    if (hasEnded) time_ = length;
    callEvents(time_);
    // An event may have started another clip.
    if (played != playCount_) return false;
    show();
    if (hasEnded) isPlaying_ = false;
    return hasEnded;
}

void ClipPlayer::callEvents(double until) {
    const int played = playCount_;
    const AnimationClip& clip = *clip_;
    // called_ moves on before any call, so a clip started by an event sets its own value and
    // nothing overwrites it. The range excludes from and includes until, so steps that meet at a
    // moment don't call its event twice.
    const double from = std::exchange(called_, until);
    for (const ClipEvent& event : clip.events) {
        if (event.at <= from || event.at > until || !root_) continue;
        BoundCalls calls;
        if (calls.add(event.call, root_.get())) {
            calls.run(0, {});
        } else {
            logWarning("Clip " + clip.name + ": nothing at " + root_->path() + " knows the call " +
                       event.call);
        }
        if (played != playCount_) return;
    }
}

void ClipPlayer::show() {
    if (!clip_) return;
    const int played = playCount_;
    const float time = static_cast<float>(time_);
    for (std::size_t i = 0; i < clip_->tracks.size(); ++i) {
        const ClipTrack& track = clip_->tracks[i];
        if (!nodes_[i]) continue;
        Node& node = *nodes_[i];
        showPlace(track, node, time);
        showScale(track, node, time);
        showSize(track, node, time);
        showColor(track, node, time);
        if (!track.turn.isEmpty()) node.setLocalEuler({0, 0, track.turn.at(time)});
        // Switching comes last, so that the hooks find the node in its new pose. A value of
        // exactly 0.5 switches it off.
        if (!track.active.isEmpty()) node.setActive(track.active.at(time) > 0.5f);
        // Switching a node runs hooks, and these may start another clip.
        if (played != playCount_) return;
    }
}

}  // namespace engine
