/*
 * Answers each call of `play` with `failed`, raised through the main queue unless the player is
 * gone by then.
 */
#include "engine/draw/video_player.h"

#include "engine/base/async.h"
#include "engine/base/type_builder.h"

namespace engine {

ENGINE_DESCRIBE(VideoPlayer) {
    FIELD_AS(address_, "address");
}

void VideoPlayer::play() {
    postToMain([player = Ref<VideoPlayer>(this)] {
        if (player) player->failed.raise("Films can't be played on this device.");
    });
}

}  // namespace engine
