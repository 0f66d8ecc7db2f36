/*
 * Adds up what the commands of a story give and books it with the player as one owed reward, which
 * later calls settle gift by gift or drop as a whole.
 */
#include "story/lang/gifts.h"

#include "player/api/owed_rewards.h"
#include "player/api/player.h"
#include "story/lang/environment.h"

namespace Novel::NLang {

namespace {

// The three functions must share it, or they wouldn't mean the same debt.
constexpr const char* key = "story.gifts";

}  // namespace

void OweGifts(const CommandList& story) {
    Kestrova::SkuBundle gifts;
    for (const CommandPtr& command : story) {
        if (command) gifts.Add(command->Gift());
    }
    if (auto* player = FindPlayer(); player && !gifts.IsEmpty())
        Kestrova::OweReward(player->Core(), {key, "From your story", gifts});
}

void NoteGiftGiven(Kestrova::SkuItem gift) {
    if (auto* player = FindPlayer()) Kestrova::SettleReward(player->Core(), key, gift);
}

void ForgetGifts() {
    if (auto* player = FindPlayer()) Kestrova::ForgetOwedReward(player->Core(), key);
}

}  // namespace Novel::NLang
