/*
 * Lists the fields through which clips are described as data, and works out two things from them:
 * a colour between two keys and the length of a clip that states none. Both calculations take the
 * last key of a track as its latest, so keys must be in order of time.
 */
#include "engine/anim/clip.h"

#include <algorithm>

#include "engine/base/type_builder.h"

namespace engine {

ENGINE_DESCRIBE(ColorKey) {
    FIELD(at);
    FIELD(color);
}

ENGINE_DESCRIBE(PictureKey) {
    FIELD(at);
    FIELD(picture);
}

// bone and slot aren't listed, so they aren't filled from the clip's data.
ENGINE_DESCRIBE(ClipTrack) {
    FIELD(node);
    FIELD(x);
    FIELD(y);
    FIELD(turn);
    FIELD(scale);
    FIELD(scaleX);
    FIELD(scaleY);
    FIELD(width);
    FIELD(height);
    FIELD(alpha);
    FIELD(active);
    FIELD(color);
    FIELD(picture);
}

ENGINE_DESCRIBE(ClipEvent) {
    FIELD(at);
    FIELD(call);
}

ENGINE_DESCRIBE(AnimationClip) {
    FIELD(name);
    FIELD(length);
    FIELD(frameRate);
    FIELD(loop);
    FIELD(then);
    FIELD(layer);
    FIELD(tracks);
    FIELD(events);
}

// Needs at least one key. Before the first key its colour holds, and from the last key on that
// one's. With keys at 1 and 3, time 2 gives (2 - 1) / (3 - 1) = 0.5, halfway between them.
Color colorAt(const std::vector<ColorKey>& keys, float time) {
    // Searching for a strictly later key keeps the divisor below above 0, even when two keys share
    // a moment.
    const auto next =
        std::find_if(keys.begin(), keys.end(), [time](const ColorKey& key) { return key.at > time; });
    if (next == keys.begin()) return next->color;
    if (next == keys.end()) return keys.back().color;
    const ColorKey& last = *(next - 1);
    return lerp(last.color, next->color, (time - last.at) / (next->at - last.at));
}

// A length above 0 is kept. Otherwise, with a last turn key at 1.5 and an event at 2, it becomes
// 2; a clip with neither keys nor events stays at 0.
void AnimationClip::completeLength() {
    if (length > 0) return;
    const auto include = [this](float moment) { length = std::max(length, moment); };
    for (const ClipTrack& track : tracks) {
        for (const Curve* curve : {&track.x, &track.y, &track.turn, &track.scale, &track.scaleX,
                                   &track.scaleY, &track.width, &track.height, &track.alpha, &track.active}) {
            if (!curve->isEmpty()) include(curve->keys().back().time);
        }
        if (!track.color.empty()) include(track.color.back().at);
        if (!track.picture.empty()) include(track.picture.back().at);
    }
    for (const ClipEvent& event : events) include(event.at);
}

}  // namespace engine
