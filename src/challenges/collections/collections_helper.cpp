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
        if (campaign && campaign->TakesItems() && campaign->Album()) return;
        const std::int64_t amount = bundle.GetSkuAmount(SkuId::CollectionMilestoneItem);
        bundle.Remove(SkuId::CollectionMilestoneItem);
        if (bundle.IsEmpty()) bundle.Add(_events.GetReplacementSkuItem(amount));
    }

private:
    TlqCollectionEventsFeature& _events;
};

// What an event owes that is over is paid, and the next one begins.
bool SettleEvent(TlqCollectionEventsFeature& events, const Tracking::FunnelPtr& funnel) {
    auto* campaign = events.TryGetCampaign();
    // One that has paid all before its end stays: it would only begin anew.
    if (!campaign || !campaign->IsExpired()) return false;
    SkuBundle paid;
    for (const auto& reward : campaign->CollectRewards(funnel)) paid.Add(reward.Reward);
    NoteLateReward(AM::Get<IPlayer>(), {"collections.title", "Albums", paid});
    // What couldn't be booked is tried again the next time.
    if (!campaign->CanCollectReward()) events.StartNewCampaign();
    return true;
}

}  // namespace

CollectionsHelper::CollectionsHelper(PlacementCollection& placements, PlayerInventory& inventory,
                                     TlqCollectionEventsFeature& events)
    : _items(inventory.AddChangeListener(
          SkuId::CollectionMilestoneItem,
          [&inventory, &events](const SkuItemChangedEventArgs& change) {
              if (change.SkuAmount < 1) return;
              if (auto* campaign = events.TryGetCampaign())
                  campaign->AddItems(static_cast<std::int32_t>(change.SkuAmount), change.Funnel);
              inventory.Consume({SkuId::CollectionMilestoneItem, change.SkuAmount},
                                {events.Tag(), "", change.Funnel});
          })),
      _begin(events.Initialized.subscribe(
          [&events] { SettleEvent(events, events.CreateFunnel("CollectionsHelper", "AppLoaded")); })) {
    SkuCatalog::SetFilter(SkuId::CollectionMilestoneItem, std::make_shared<MilestoneItemFilter>(events));
    placements["Collections"].AddListener([&events](IUiActionQueue& queue, PlacementArgs& args) {
        if (!events.Albums().IsPaused() && !events.Albums().Albums().empty())
            queue.Add(std::make_shared<PopupAction>(PopupID::collections_album_popup, PopupData(),
                                                    args.Placement(), args.Funnel()));
    });
    placements["CollectionEvent"].AddListener([&events](IUiActionQueue& queue, PlacementArgs& args) {
        auto* campaign = events.IsPaused() ? nullptr : events.TryGetCampaign();
        CollectionPopupInData data;
        data.Campaign = campaign && !campaign->IsExpired() && !campaign->IsPaused()
                            ? events.Albums().GetCampaign(campaign->AlbumId())
                            : nullptr;
        if (data.Campaign)
            queue.Add(
                std::make_shared<CollectionPopupAction>(std::move(data), args.Placement(), args.Funnel()));
    });
    placements["BackToLobby"].AddListener([&events](IUiActionQueue& queue, PlacementArgs& args) {
        if (SettleEvent(events, args.Funnel())) return;
        auto* campaign = events.TryGetCampaign();
        if (!campaign) return;
        if (campaign->UnseenItems() > 0)
            queue.Add(std::make_shared<CollectionEventsAction>(args.Placement(), args.Funnel()));
        if (!campaign->CanCollectReward()) return;
        constexpr int last = -900;
        queue.Add(std::make_shared<CollectionEventRewardAction>(AM::Get<ChallengeNotices>().PopupsShown(),
                                                                args.Placement(), args.Funnel()),
                  last);
    });
}

CollectionsHelper::~CollectionsHelper() {
    SkuCatalog::SetFilter(SkuId::CollectionMilestoneItem, nullptr);
}

}  // namespace Kestrova::Tillwick::Presentation
