/*
 * Plays one clip of an animator's data on the component's node, looks it up again for each `play`
 * and `rebuild`, moves it on by the frame clock, and raises `ended` when the player reports the
 * end.
 */
#include "engine/anim/timeline_player.h"

#include "engine/base/session.h"
#include "engine/base/type_builder.h"

namespace engine {

ENGINE_DESCRIBE(TimelinePlayer) {
    FIELD_AS(data_, "data");
    FIELD_AS(clip_, "clip");
    FIELD_AS(playsAtStart_, "playsAtStart");
}

const AnimationClip* TimelinePlayer::clip() const {
    if (!data_ || data_->clips().empty()) return nullptr;
    return clip_.empty() ? &data_->clips().front() : data_->findClip(clip_);
}

float TimelinePlayer::frameRate() const {
    return clip() ? clip()->frameRate : 60;
}
float TimelinePlayer::length() const {
    return clip() ? clip()->length : 0;
}

void TimelinePlayer::created() {
    if (playsAtStart_) play();
}

void TimelinePlayer::play(float speed) {
    speed_ = speed;
    if (clip()) player_.play(*clip(), node());
}

void TimelinePlayer::rebuild() {
    if (!clip()) return;
    player_.play(*clip(), node());
    // `play` has shown the first pose; stopping right after it holds the figure there.
    player_.stop();
}

void TimelinePlayer::update() {
    const Clock& clock = Session::current().clock();
    // The frame in which playing began doesn't count, so that its time step doesn't carry the clip
    // past its first pose.
    if (player_.startedInFrame() == clock.frame()) return;
    if (player_.advance(static_cast<double>(clock.deltaTime()) * speed_)) ended.raise();
}

}  // namespace engine
