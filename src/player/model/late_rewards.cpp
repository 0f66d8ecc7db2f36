/*
 * Pays rewards that reach the player late and remembers what the player has yet to be told about
 * them. PayLate puts the bundle into the inventory, notes it in the untold list and adds its cards
 * to a list of their own. Both lists live as JSON in the player's features under separate tags,
 * and each change reads the whole list, edits it and writes it back.
 */
#include "player/api/late_rewards.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "player/api/player_collections.h"
#include "player/api/player_messages.h"

namespace Kestrova {

ENGINE_DESCRIBE(LateReward) {
    FIELD(k);
    FIELD(t);
    FIELD(r);
    FIELD(c);
}

namespace {

constexpr const char *Tag = "LateRewards", *CardsTag = "LateCards";

template <class T>
std::vector<T> Read(IPlayer& player, const char* tag) {
    std::vector<T> list;
    engine::guarded(tag, [&] {
        if (const auto state = player.Features().TryGetValue(tag)) engine::overlayJson(list, *state);
    });
    return list;
}

template <class T>
void Keep(IPlayer& player, const char* tag, const std::vector<T>& list) {
    // An empty list is stored as an empty state, which PlayerFeatures reads back as no state.
    player.Features().SetState(tag, list.empty() ? std::string() : engine::toJson(list));
}

void KeepUntold(IPlayer& player, const std::vector<LateReward>& untold) {
    Keep(player, Tag, untold);
    // Sent after the write, so a receiver that calls UntoldRewards gets the new list.
    Messaging::Messenger::Send(UntoldRewardsChangedMessage());
}

}  // namespace

Payout PayLate(IPlayer& player, const LateReward& earned, const SkuTransactionContext& reason) {
    const SkuBundle usable = earned.r.Filtered();
    const Payout payout = Pay(player.Inventory(), usable, reason);
    // A failed payment leaves both lists untouched, so nothing is told that was not given.
    if (payout == Payout::Failed) return payout;
    // The cards are left out of the note, as they go to the LateCards list below.
    NoteLateReward(player, {earned.k, earned.t, usable});
    if (earned.c.empty()) return payout;
    std::vector<std::int32_t> cards = LateCards(player);
    cards.insert(cards.end(), earned.c.begin(), earned.c.end());
    SetLateCards(player, cards);
    // Cards alone make it Paid, whatever Pay answered for the bundle.
    return Payout::Paid;
}

void NoteLateReward(IPlayer& player, const LateReward& paid) {
    if (paid.r.IsEmpty()) return;
    std::vector<LateReward> untold = UntoldRewards(player);
    // One window tells of all that comes from the same place.
    const auto same = std::ranges::find(untold, paid.k, &LateReward::k);
    if (same == untold.end()) {
        untold.push_back(paid);
    } else {
        // The merged entry keeps its place and its own t; just the bundle grows.
        same->r.Add(paid.r);
    }
    KeepUntold(player, untold);
}

std::vector<LateReward> UntoldRewards(IPlayer& player) {
    return Read<LateReward>(player, Tag);
}

void ForgetFirstUntoldReward(IPlayer& player) {
    std::vector<LateReward> untold = UntoldRewards(player);
    if (untold.empty()) return;
    // The front entry is the one whose k was noted first.
    untold.erase(untold.begin());
    KeepUntold(player, untold);
}

std::vector<std::int32_t> LateCards(IPlayer& player) {
    return Read<std::int32_t>(player, CardsTag);
}

void SetLateCards(IPlayer& player, const std::vector<std::int32_t>& cards) {
    Keep(player, CardsTag, cards);
}

}  // namespace Kestrova
