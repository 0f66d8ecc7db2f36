/*
 * Links the player's inventory and the SKU catalog to the collection features, and queues their
 * popups at the placements. Event items are held only in passing: the inventory listener hands
 * them to the campaign and then consumes them. Two catalog filters swap event items and wild cards
 * that have no use for a replacement, and ExchangeWildCards does the same for wild cards already
 * owned. That exchange runs once the events are initialized and again on the way back to the
 * lobby, ahead of the popups.
 */
#include "challenges/collections/collections_helper.h"

#include "challenges/center/challenge_notices.h"
#include "challenges/collections/collection_event_reward.h"
#include "challenges/collections/collection_popup.h"
#include "challenges/collections/collections_lobby.h"
#include "host/api/am.h"
#include "player/api/late_rewards.h"
#include "player/api/player.h"
#include "player/api/sku_catalog.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using Marrowtap::PopupAction;

namespace {

struct MilestoneItemFilter final : ISkuFilter {
    explicit MilestoneItemFilter(TlqCollectionEventsFeature& events) : _events(events) {}
    void Apply(SkuBundle& bundle) override {
        auto* campaign = _events.TryGetCampaign();
        // The bundle stays as it is only if all three hold: there is a campaign, it takes items,
        // and its album exists to receive the cards.
        if (campaign && campaign->TakesItems() && campaign->Album()) return;
        // Read before Remove, since the replacement is measured by this amount.
        const std::int64_t amount = bundle.GetSkuAmount(SkuId::CollectionMilestoneItem);
        bundle.Remove(SkuId::CollectionMilestoneItem);
        // The replacement comes only when the bundle would otherwise be empty; beside other
        // rewards the items simply drop out.
        if (bundle.IsEmpty()) bundle.Add(_events.GetReplacementSkuItem(amount));
    }

private:
    TlqCollectionEventsFeature& _events;
};

// Once all albums are full, nobody can use a wild card: what its duplicates would bring as items takes its place.
struct WildCardFilter final : ISkuFilter {
    explicit WildCardFilter(TlqCollectionEventsFeature& events) : _events(events) {}
    void Apply(SkuBundle& bundle) override {
        if (!_events.Albums().AreAllFull()) return;
        const std::int64_t amount = bundle.GetSkuAmount(SkuId::CollectionWildCard);
        bundle.Remove(SkuId::CollectionWildCard);
        const auto* campaign = _events.WildCards().TryGetCampaign();
        // Each card counts for its price in duplicates: 2 cards at a price of 50 ask for the
        // replacement of 100 items. Without a wild card campaign a card counts as one item.
        bundle.Add(_events.GetReplacementSkuItem(amount * (campaign ? campaign->PriceInDuplicates() : 1)));
    }

private:
    TlqCollectionEventsFeature& _events;
};

// Those that the player still had when the last album was full.
void ExchangeWildCards(TlqCollectionEventsFeature& events, PlayerInventory& inventory) {
    const std::int64_t amount = inventory.GetSkuAmount(SkuId::CollectionWildCard);
    if (amount < 1 || !events.Albums().AreAllFull()) return;
    const SkuItem cards{SkuId::CollectionWildCard, amount};
    // Worked out before the cards are consumed. WildCardFilter makes the swap, so it must be set
    // in the catalog by then.
    const SkuBundle instead = SkuBundle(cards).Filtered();
    // Pays only if the cards could be taken; otherwise the player would have both the cards and
    // their replacement.
    if (inventory.Consume(cards, {events.Tag(), "WildCards"}))
        PayLate(AM::Get<IPlayer>(), events.OfAlbums(instead), {events.Tag(), "WildCards"});
}

// Cards of events that are over.
void ShowLateCards(IUiActionQueue& queue, PlacementArgs& args) {
    if (!LateCards(AM::Get<IPlayer>()).empty())
        queue.Add(std::make_shared<CollectionEventRewardAction>(-1, args.Placement(), args.Funnel()));
}

}  // namespace

CollectionsHelper::CollectionsHelper(PlacementCollection& placements, PlayerInventory& inventory,
                                     TlqCollectionEventsFeature& events)
    : _items(inventory.AddChangeListener(
          SkuId::CollectionMilestoneItem,
          [&inventory, &events](const SkuItemChangedEventArgs& change) {
              // Only gains go on. The Consume below lowers the same item, and a negative change
              // must not reach AddItems.
              if (change.SkuAmount < 1) return;
              if (auto* campaign = events.TryGetCampaign())
                  campaign->AddItems(static_cast<std::int32_t>(change.SkuAmount), change.Funnel);
              // Consumed with or without a campaign, so that no items pile up in the inventory and
              // count for a later event.
              inventory.Consume({SkuId::CollectionMilestoneItem, change.SkuAmount},
                                {events.Tag(), "", change.Funnel});
          })),
      _begin(events.Initialized.subscribe([&events, &inventory] { ExchangeWildCards(events, inventory); })) {
    // Both filters keep a reference to the events, which is why the destructor takes them out of
    // the catalog again.
    SkuCatalog::SetFilter(SkuId::CollectionMilestoneItem, std::make_shared<MilestoneItemFilter>(events));
    SkuCatalog::SetFilter(SkuId::CollectionWildCard, std::make_shared<WildCardFilter>(events));
    placements["Collections"].AddListener([&events](IUiActionQueue& queue, PlacementArgs& args) {
        if (!events.Albums().IsPaused() && !events.Albums().Albums().empty())
            queue.Add(std::make_shared<PopupAction>(PopupID::collections_album_popup, PopupData(),
                                                    args.Placement(), args.Funnel()));
    });
    placements["CollectionEvent"].AddListener([&events](IUiActionQueue& queue, PlacementArgs& args) {
        auto* campaign = events.IsPaused() ? nullptr : events.TryGetCampaign();
        CollectionPopupInData data;
        // A campaign that has expired or rests gives no album, and without an album no popup is
        // queued.
        data.Campaign = campaign && !campaign->IsExpired() && !campaign->IsPaused()
                            ? events.Albums().GetCampaign(campaign->AlbumId())
                            : nullptr;
        if (data.Campaign)
            queue.Add(
                std::make_shared<CollectionPopupAction>(std::move(data), args.Placement(), args.Funnel()));
    });
    placements["AppLoaded"].AddListener(ShowLateCards);
    placements["BackToLobby"].AddListener([&events, &inventory](IUiActionQueue& queue, PlacementArgs& args) {
        ExchangeWildCards(events, inventory);
        auto* campaign = events.TryGetCampaign();
        // One that is over pays what it owes, and the next one begins.
        if (campaign && campaign->IsExpired()) {
            events.StartNewCampaign();
            // Fetched again, because the pointer from above belongs to the campaign that has just
            // been replaced.
            campaign = events.ActiveCampaign();
        }
        // Comes after the change of campaign, so that cards owed by the old one are found at once,
        // and before the return below, so that they show even if no event follows.
        ShowLateCards(queue, args);
        if (!campaign) return;
        if (campaign->UnseenItems() > 0)
            queue.Add(std::make_shared<CollectionEventsAction>(args.Placement(), args.Funnel()));
        if (!campaign->CanCollectReward()) return;
        constexpr int last = -900;
        // Takes an explicit place in the queue, while the actions above use the default one.
        queue.Add(std::make_shared<CollectionEventRewardAction>(AM::Get<ChallengeNotices>().PopupsShown(),
                                                                args.Placement(), args.Funnel()),
                  last);
    });
}

CollectionsHelper::~CollectionsHelper() {
    SkuCatalog::SetFilter(SkuId::CollectionMilestoneItem, nullptr);
    SkuCatalog::SetFilter(SkuId::CollectionWildCard, nullptr);
}

}  // namespace Kestrova::Tillwick::Presentation
