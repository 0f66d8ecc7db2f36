/*
 * Turns inbox messages of completed offers into a popup that pays their reward once. The listener
 * lets through messages that carry a reward, and drops those whose id is in the player's list of
 * paid offers. The popup then looks at that list again, books the reward, writes the id down,
 * marks the message as viewed and reports the offer to analytics, in that order. What the player
 * sees afterwards is show: the items fly into the row, and on to their counters at the collect
 * button.
 */
#include "gifts/offers/offer_reward_popup.h"

#include <algorithm>

#include "analytics/api/milestone_events.h"
#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/payout.h"
#include "player/api/player.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RevUData) {
    FIELD(campaign);
    FIELD(clicktimestamp);
    FIELD(currency);
    FIELD(currencytype);
    FIELD(offertype);
    FIELD(rate);
    FIELD(timestamp);
    FIELD(status);
}

namespace {

constexpr const char* paidOffersVariable = "revu_paid_offers";

// A message that couldn't be removed comes again: the last ones that were paid are remembered.
bool IsOfferPaid(const std::string& id) {
    // The ids lie in one player variable, divided by commas, and are compared whole: 12 isn't
    // found in a list that holds 123.
    const std::string paid = AM::Get<Player>().GetVar(paidOffersVariable);
    const auto ids = engine::split(paid, ',');
    return std::ranges::find(ids, std::string_view(id)) != ids.end();
}

void RememberPaidOffer(const std::string& id) {
    constexpr std::size_t remembered = 20;
    std::string paid = AM::Get<Player>().GetVar(paidOffersVariable);
    // Twenty ids have 19 commas, so 19 + 1 reaches the limit and the oldest, at the front, goes
    // before the new one is put at the end. The list thus stays at 20. With fewer, nothing is
    // erased.
    if (std::ranges::count(paid, ',') + 1 >= static_cast<std::ptrdiff_t>(remembered))
        paid.erase(0, paid.find(',') + 1);
    AM::Get<Player>().SetVarSafe(paidOffersVariable, paid.empty() ? id : paid + "," + id);
}

void SendOfferEnded(const std::optional<RevUData>& data) {
    auto* analytics = AM::Find<Analytics::IAnalyticsProvider>();
    if (!analytics) return;
    // Without data the event still goes out, but with an empty status and none of the other
    // parameters.
    const RevUData offer = data.value_or(RevUData());
    std::string status;
    // Several states become one parameter: "a" and "b" are sent as "a,b".
    for (const std::string& one : offer.status) status += (status.empty() ? "" : ",") + one;
    auto event = Analytics::Events::RevuChallengeEndedEvent::GetRevuEvent(*analytics);
    event.AddParameter("status", status);
    if (data) {
        event.AddParameter("campaign", offer.campaign)
            .AddParameter("clicktimestamp", offer.clicktimestamp)
            .AddParameter("currency", offer.currency)
            .AddParameter("currencytype", offer.currencytype)
            .AddParameter("offertype", offer.offertype)
            .AddParameter("rate", offer.rate)
            .AddParameter("timestamp", offer.timestamp);
    }
    event.Send();
}

}  // namespace

// The collection is held by reference, so it must outlive the subscription that is returned.
engine::Subscription ListenToOfferRewards(PlacementCollection& placements) {
    return Messaging::Messenger::Default().Register<InboxMessagesReceivedMessage>(
        [&placements](const InboxMessagesReceivedMessage& received) {
            const InboxMessage& message = received.InboxMessage;
            // It comes again as long as it isn't removed.
            if (message.Cta != "RevU" || message.Reward.IsEmpty() || placements.IsBusy()) return;
            if (IsOfferPaid(message.Id)) {
                // Paid before, but still delivered: it is marked once more, and no popup opens.
                if (auto* inbox = AM::Find<IInboxMessages>()) inbox->SetInboxMessageAsViewed(message.Id);
                return;
            }
            const auto funnel = std::make_shared<Tracking::Funnel>();
            funnel->Source = funnel->Trigger = "RevU";
            funnel->Type = "revu_reward";
            // The values go in by position, the base class first, so a change to the fields of the
            // struct must be followed here.
            Presentation::RevUPopupInData data{
                {funnel}, message.Reward, message.Id, message.Text, std::nullopt};
            // The offer's data serves analytics alone. A message without it still opens the popup
            // and is paid.
            engine::guarded("RevUData", [&] {
                if (!message.Data.empty()) data.RevUData = engine::fromJson<RevUData>(message.Data);
            });
            placements.Invoke(std::make_shared<Marrowtap::PopupAction>(PopupID::rev_u_reward_popup,
                                                                       std::move(data), nullptr, funnel));
        });
}

}  // namespace Kestrova::Tillwick

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(RevURewardPopup) {
    FIELD(_collectButton);
    FIELD(_rewards);
}

void RevURewardPopup::OnShowing(const RevUPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Asked again here, since the same message may have been paid between the listener's check and
    // this opening.
    if (!data || IsOfferPaid(data->InboxMessageId)) return Hide(true), void();
    const SkuBundle reward = data->Reward.Filtered();
    // If it isn't paid, the id isn't remembered and the message isn't marked, so the offer stays
    // open for another try.
    if (Pay(AM::Get<Player>().UserInventory(), reward, {"RevU", "RevU", data->Funnel}) != Payout::Paid)
        return Hide(true), void();
    RememberPaidOffer(data->InboxMessageId);
    if (auto* inbox = AM::Find<IInboxMessages>()) inbox->SetInboxMessageAsViewed(data->InboxMessageId);
    SendOfferEnded(data->RevUData);
    // The button waits for the items to arrive. Hiding the popup by OnHideButton also leads to
    // Collect, and doesn't wait.
    _collectButton->node().setActive(false);
    _paid = reward;
    _rewards->FlyOut(reward, [this] { _collectButton->node().setActive(true); });
    _collectButton->onClick.subscribe(whileShowing(), [this] { Collect(); });
}

void RevURewardPopup::Collect() {
    // Both the button and OnHideButton come here; a call when the popup isn't showing must not let
    // the items fly. Nothing is paid here, as OnShowing has booked it.
    if (!IsShowing()) return;
    FlyReward(_paid, {.From = &_rewards->node(), .Funnel = Data()->Funnel});
    Hide(false);
}

}  // namespace Kestrova::Tillwick::Presentation
