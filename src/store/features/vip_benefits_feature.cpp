/*
 * Keeps the game in step with the VIP subscription: it notices when one begins or ends, starts a
 * campaign to match, decides when the offer may open by itself, and pays out what a purchase or a
 * level's reward brings. Whether the player subscribes isn't stored here but read each time from
 * the options of the VIP payment page. The store's start, the regular update and a purchase can
 * each lead to a new campaign, and all three invalidate the segments before they start it. The
 * number of purchases and the time of the last offer go into the save.
 */
#include "store/features/vip_benefits_feature.h"

#include <algorithm>
#include <cmath>

#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "host/api/player_deeds.h"
#include "player/api/player2.h"
#include "store/api/purchasing_api.h"
#include "store/features/offer_triggers.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(VipBenefitsCampaignState) {}
ENGINE_DESCRIBE(VipBenefitsState) {
    FIELD(sc);
    FIELD(lo);
}

namespace {

// A moment at which the offer opens by itself. The pause after it goes on when the game is closed meanwhile.
class VipOfferTrigger final : public Features::FeatureTrigger {
public:
    // `_lastOffer` is the feature's own field, held by reference, so triggers that exist already
    // see a new offer or a loaded save at once. The field has to stay in place as long as a
    // trigger may be asked.
    VipOfferTrigger(const Features::FeatureTriggerDto& config, const engine::PastTime& lastOffer)
        : FeatureTrigger(config), _pause(engine::TimeSpan::fromSeconds(config.cd)), _lastOffer(lastOffer) {}

    // The pause is tested first in both methods. While it lasts the base trigger isn't asked, so
    // its TryUpdate can't change anything during that time.
    bool WillUpdate() const override { return IsDue() && FeatureTrigger::WillUpdate(); }
    bool TryUpdate() override { return IsDue() && FeatureTrigger::TryUpdate(); }

private:
    // With `cd` = 3600 and an offer at 12:00 this is false until 13:00 and true from then on.
    bool IsDue() const { return _lastOffer.ago() >= _pause; }

    const engine::TimeSpan _pause;
    const engine::PastTime& _lastOffer;
};

}  // namespace

VipBenefitsFeature::VipBenefitsFeature(Features::FeatureContext& context, PaymentPageCollection& payments,
                                       IPurchasingApi& purchasing,
                                       IPromoGlobalCooldownProvider& globalCooldown, Player2& player,
                                       Segments::ISegmentQueryManager* segments,
                                       Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context,
                      {.Tag = "VipBenefits",
                       .ContentKey = "VipSubscription",
                       .PaymentPageId = static_cast<std::int32_t>(PaymentPageTypes::VIPSubscription)},
                      1000),
      _payments(payments),
      _globalCooldown(globalCooldown),
      _player(player),
      _segments(segments),
      _analytics(analytics) {
    // From here on the triggers of campaigns come from CreateTrigger below, which can give them
    // the pause and the player.
    SetTriggerFactory(this);
    // Only then it is known who subscribes, which is what campaigns are aimed by.
    _storeReady = purchasing.InitializeCompleted.subscribe([this](const std::optional<engine::Error>& error) {
        // After an error the campaign stays as it is. OnUpdate still notices a subscription if the
        // page learns of one later.
        if (error) return;
        // Before the new campaign, since it is chosen by segments and old ones would still
        // describe the former status.
        if (_segments) _segments->Invalidate();
        StartNewCampaign();
        const PaymentPageOption* plan = TryGetActiveVipSubscription();
        Logging::Info(Logger(),
                      plan ? engine::format("Vip subscription is active: {0} {1}",
                                            {engine::enumName(plan->SubscriptionBillingPeriod()), plan->Id()})
                           : "No active vip subscription");
    });
}

// A subscription may end while the game runs, and its benefits with it.
void VipBenefitsFeature::OnUpdate() {
    const bool isSubscribed = IsVipSubscriptionActive();
    // The exchange stores the new status and returns the old one, so the rest runs once for each
    // change and not on every update.
    if (std::exchange(_wasSubscribed, isSubscribed) == isSubscribed) return;
    if (_segments) _segments->Invalidate();
    StartNewCampaign();
}

std::unique_ptr<Features::FeatureTrigger> VipBenefitsFeature::CreateTrigger(
    const Features::FeatureTriggerDto& config) {
    const std::string& id = config.id;
    // These four share one pause, because all read the same `_lastOffer`. The two kinds below
    // don't wait for it, yet an offer that they open starts it too, as TryTriggerOffer sets the
    // time for any trigger.
    if (id == "LOGIN" || id == "EVERY_X_LEVELS" || id == "BACK_TO_LOBBY" || id == "CLOSE_SAGA_POPUP") {
        return std::make_unique<VipOfferTrigger>(config, _lastOffer);
    }
    if (id == "AFTER_LEVEL_X") return std::make_unique<AfterLevelTrigger>(config, _player);
    if (id == "LESS_X_SKU_Y") return std::make_unique<LessSkuAmountTrigger>(config, _player.Inventory());
    return Context().TriggerFactory.CreateTrigger(config);
}

engine::Task<void> VipBenefitsFeature::FetchAsync(std::optional<VipBenefitsState> state,
                                                  engine::CancelToken token) {
    // Both fields are read before `state` is moved into the base class. Without a save the last
    // offer counts as made in 1970, so the pause doesn't hold back a new player's first offer.
    _subscriptionCount = state ? state->sc : 0;
    _lastOffer = engine::DateTime::fromUnixSeconds(state ? state->lo : 0);
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

const PaymentPageOption* VipBenefitsFeature::TryGetActiveVipSubscription() const {
    const PaymentPage* page = _payments.TryGetPaymentPage(PaymentPageTypes::VIPSubscription);
    if (!page) return nullptr;
    const auto found = std::ranges::find_if(page->Options(), [this](const auto& option) {
        // The cheat makes the first option match whatever its state; a page without options still
        // gives null. The pointer belongs to the page and is good only until the collection is
        // reset.
        return _isVipCheatActive || option->IsSubscriptionActive();
    });
    return found == page->Options().end() ? nullptr : found->get();
}

bool VipBenefitsFeature::TryTriggerOffer(const std::string& trigger) {
    const VipBenefitsCampaign* campaign = ActiveCampaign();
    Features::FeatureTrigger* found = campaign ? campaign->Triggers().TryGetTrigger(trigger) : nullptr;
    // The global cooldown has the last word and gets the trigger itself, so it isn't asked when
    // there is no campaign or no such trigger. Once it agrees, the time is noted and saved: a
    // caller that gets true has used up this chance.
    if (!found || !_globalCooldown.TryUpdate(Tag(), *found)) return false;
    _lastOffer = engine::utcNow();
    SetDirty();
    return true;
}

void VipBenefitsFeature::OnPurchase(const Purchasing::PurchaseResultPtr& result) {
    // The goods come before the counting, the message and the events, so nothing has been counted
    // or reported if this throws. A plan without goods skips the inventory and is no error.
    const SkuBundle reward = result->Reward().Filtered();
    // An error keeps the transaction open.
    if (!reward.IsEmpty() &&
        !Inventory().Add(reward, {"vip_benefits", Tag(), result->Funnel(), SkuTransactionFlags::Purchase})) {
        throw engine::Error("The subscriber's coins couldn't be handed out.");
    }
    ++_subscriptionCount;
    Messenger().Send(PlayerDeedMessage(PlayerDeed::VipSubscribed, result->Funnel()));
    // Null when the page no longer has this option. The purchase still counts then, and the events
    // go out with an empty period and without the option's details.
    const PaymentPageOption* plan = _payments.TryGetPaymentOption(
        static_cast<std::int32_t>(PaymentPageTypes::VIPSubscription), result->PpOption());
    const std::string period = plan ? std::string(engine::enumName(plan->SubscriptionBillingPeriod())) : "";
    // The count was raised above, so 1 means the first: a saved 0 becomes 1 and reports true, a
    // saved 3 becomes 4 and reports false.
    GetEventBuilder(_analytics, "vip_subscription_started")
        .AddFunnel(result->Funnel())
        .AddParameter("type", period)
        .AddParameter("is_first_subscription", _subscriptionCount == 1)
        .AddParameter("vip_renewal_ts", plan ? plan->SubscriptionEnd() : engine::DateTime::min())
        .Send();
    auto completed = GetEventBuilder(_analytics, "offer_completed");
    completed.AddFunnel(result->Funnel());
    if (plan) {
        const PaymentOptionInfo info = InfoOf(*plan);
        AddPaymentOption(completed, &info, false);
    }
    completed.AddParameter("type", "VIPSubscription")
        .AddParameter("subtype", period)
        .AddParameter("campaign_name", ActiveCampaign() ? ActiveCampaign()->Name() : std::string())
        .Send();
    SetChangedAndDirty();
    // By then the store's data says that the player subscribes.
    engine::postToMain([this, alive = std::weak_ptr(_alive)] {
        // The feature may be gone before this runs. `_alive` goes with it, so this test has to
        // come before any use of `this`.
        if (alive.expired()) return;
        if (_segments) _segments->Invalidate();
        StartNewCampaign();
    });
}

std::optional<SkuBundle> VipBenefitsFeature::TryCollectWordGameExtraReward(
    const SkuBundle& levelReward, const Tracking::FunnelPtr& funnel) {
    const VipBenefitsCampaign* campaign = ActiveCampaign();
    if (!IsCampaignEnabled(campaign) || levelReward.IsEmpty() || campaign->WordGameRewardMultiplier() <= 1)
        return {};
    SkuBundle extra;
    for (const SkuItem item : levelReward) {
        // Only what comes on top of the level's own reward: a multiplier of 1.5 on 25 coins gives
        // 0.5 * 25 = 12.5, rounded to 13. The 25 themselves are not added here.
        const float more = (campaign->WordGameRewardMultiplier() - 1) * static_cast<float>(item.Amount);
        extra.Add(item.Sku, static_cast<std::int64_t>(std::round(more)));
    }
    extra = extra.Filtered();
    // The result names only what really reached the inventory; if that refuses, the caller gets
    // nothing to show.
    if (extra.IsEmpty() || !Inventory().Add(extra, {"vip_benefits", Tag(), funnel})) return {};
    SetChangedAndDirty();
    return extra;
}

}  // namespace Kestrova::Tillwick
