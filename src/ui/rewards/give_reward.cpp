/*
 * Pays rewards into the player's inventory and has a popup fly the paid items to their counters.
 * Because the inventory is credited first, RewardOnItsWay keeps session-wide sums of what is paid
 * but hasn't landed, and raises Changed when they move. FlyReward makes such an entry and passes
 * it along with the popup data; landings, or AllLanded at the end, take the amounts off again.
 */
#include "ui/api/give_reward.h"
#include "ui/api/popup_id.h"

#include <utility>

#include "engine/base/session.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "ui/api/popups.h"
#include "ui/rewards/non_blocking_reward_popup.h"

namespace Kestrova::Tillwick {

Payout GiveReward(const SkuBundle& reward, const SkuTransactionContext& reason, RewardFlight flight) {
    auto* player = AM::Find<IPlayer>();
    if (!player) return Payout::Failed;
    const Payout payout = Pay(player->Inventory(), reward, reason);
    if (!flight.Funnel) flight.Funnel = reason.Funnel;
    if (payout == Payout::Paid) FlyReward(reward.Filtered(), std::move(flight));
    return payout;
}

namespace {

constexpr int mostTries = 50;  // for five seconds

// In the end counters show the reward without a flight.
void Show(const Presentation::NonBlockingRewardPopupInData& data, int tries = mostTries) {
    constexpr auto id = Marrowtap::PopupID::non_blocking_reward_popup;
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups || !popups->IsExists(id)) return;
    auto* popup = dynamic_cast<Presentation::NonBlockingRewardPopup*>(popups->GetPopupByIdIfLoaded(id));
    // A popup that is leaving completes its flights and removes its items, so a reward handed to
    // it now would not be seen. The retry below opens it anew instead.
    const bool isLeaving = popup && popup->IsInProcessOfHiding();
    if (popup && !isLeaving && popups->HasActivePopup(id)) return popup->FlyToo(data);
    const std::string place = data.From ? data.From->name() : "";
    if (!isLeaving && popups->Show(id, data, {.Name = "non_blocking_reward_popup", .TriggerPlace = place}))
        return;
    // It leaves just now, or is still being loaded for an earlier reward.
    if (tries > 0) engine::glide::call(0.1f, [data, tries] { Show(data, tries - 1); });
}

}  // namespace

void FlyReward(const SkuBundle& reward, RewardFlight flight) {
    if (reward.IsEmpty()) return;
    Presentation::NonBlockingRewardPopupInData data{reward, flight.BlockInput};
    data.From = flight.From;
    // Made before the first try, so the reward counts as on its way through all the waiting, and
    // the retries share this one entry.
    data.OnItsWay = std::make_shared<RewardOnItsWay>(reward);
    Show(data);
}

void HoldCounters(const SkuBundle& reward) {
    // Where the window has to wait, they tell the truth meanwhile.
    constexpr float untilOpen = 1;
    engine::glide::call(untilOpen,
                        [onItsWay = std::make_shared<RewardOnItsWay>(reward)] { onItsWay->AllLanded(); });
}

struct RewardOnItsWay::All {
    std::map<SkuId, std::int64_t> amounts;
    engine::Event<SkuId> changed;
};

std::shared_ptr<RewardOnItsWay::All> RewardOnItsWay::Current() {
    struct Holder {
        std::shared_ptr<All> all = std::make_shared<All>();
    };
    return engine::Session::current().get<Holder>().all;
}

std::int64_t RewardOnItsWay::Amount(SkuId sku) {
    const auto& amounts = Current()->amounts;
    const auto found = amounts.find(sku);
    return found == amounts.end() ? 0 : found->second;
}

engine::Event<SkuId>& RewardOnItsWay::Changed() {
    return Current()->changed;
}

RewardOnItsWay::RewardOnItsWay(const SkuBundle& reward) : _all(Current()) {
    for (const SkuItem& item : reward) {
        _amounts[item.Sku] += item.Amount;
        _all->amounts[item.Sku] += item.Amount;
    }
    for (const auto& [sku, amount] : _amounts) _all->changed.raise(sku);
}

void RewardOnItsWay::AllLanded() {
    while (!_amounts.empty()) Landed(_amounts.begin()->first);
}

// Takes off the whole amount of that sku at the first landing. Coins of 5 and 10 in one bundle are
// summed to 15; the first landing clears 15, and a second one, or AllLanded, finds nothing and
// changes nothing. The key comes by value, because AllLanded passes it from the very entry that
// extract removes.
void RewardOnItsWay::Landed(SkuId sku) {
    const auto landed = _amounts.extract(sku);
    if (!landed) return;
    _all->amounts[sku] -= landed.mapped();
    _all->changed.raise(sku);
}

}  // namespace Kestrova::Tillwick
