/*
 * Works out whether the player is free from ads, and for how long, from the inventory and the VIP
 * benefits. At the start it registers itself for its payment page and turns the configuration
 * records into campaigns, of which one that is running can be looked up later. A purchase arrives
 * in Consume, which puts the reward into the inventory. FetchAsync remembers the current status,
 * and OnUpdate sends a message whenever the status differs from the remembered one.
 */
#include "ads/policy/no_ads_feature.h"

#include <algorithm>
#include <utility>

#include "ads/policy/ad_network.h"
#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "player/api/player2.h"
#include "store/api/vip_benefits.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(NoAdsDirectPurchaseCampaignDto) {
    FIELD(ppo);
    FIELD(vm);
    FIELD(icb);
}
ENGINE_DESCRIBE(NoAdsConfig) {
    FIELD(c);
    MARK("tag", "noAds");
}

NoAdsFeature::NoAdsFeature(FeatureContext& context, IPurchasingApi& purchasing, IPaymentPages& pages)
    : AbstractFeature(context, ProductFeatureAttribute("NoAdsFeature"), 1),
      _store(purchasing),
      _pages(pages) {}

engine::Task<void> NoAdsFeature::InitializeAsync(std::shared_ptr<const NoAdsConfig> config,
                                                 engine::CancelToken) {
    _store.SetConsumer(PaymentPageTypes::NoAdsDP, this);
    // A null configuration counts as an empty list. The conditional makes a temporary vector,
    // which lives until the loop ends.
    for (const auto& record : config ? config->c : std::vector<NoAdsDirectPurchaseCampaignDto>())
        _dpCampaigns.push_back(std::make_unique<NoAdsDirectPurchaseCampaign>(*this, record));
    return engine::doneTask();
}

// A game without an ad network counts as free from ads, and either of the two items is enough. VIP
// is asked last, and a missing VIP feature simply means no.
bool NoAdsFeature::IsNoAdsActive() const {
    if (!HasAds() || Inventory().Contains(SkuId::NoAds) || Inventory().Contains(SkuId::NoInterstitials))
        return true;
    auto* vip = Context().ServiceProvider.Find<IVipBenefitsFeature>();
    return vip && vip->HasNoAds();
}

bool NoAdsFeature::HasAds() const {
    return HasAdNetwork();
}

// VIP benefits make IsNoAdsActive true but add nothing here, since only the timers of the two
// items are compared.
engine::TimeSpan NoAdsFeature::NoAdsDurationLeft() const {
    return std::max(Inventory().GetSkuTimer(SkuId::NoAds), Inventory().GetSkuTimer(SkuId::NoInterstitials));
}

// NoAds goes first whenever the player has it, even if the other item lasts longer. With 2 days of
// NoAds and 5 of NoInterstitials the text is made from 2 days, while NoAdsDurationLeft gives 5.
std::string NoAdsFeature::GetTimerText() const {
    const engine::TimeSpan left =
        Inventory().GetSkuTimer(Inventory().Contains(SkuId::NoAds) ? SkuId::NoAds : SkuId::NoInterstitials);
    // Both bounds are exclusive: a timer at zero and one of exactly 30 days both give an empty
    // text.
    const bool isRunning = left > engine::TimeSpan::zero() && left < engine::TimeSpan::fromDays(30);
    return isRunning ? AppTools::GetLocalizedTimerString(left) : std::string();
}

const NoAdsDirectPurchaseCampaign* NoAdsFeature::TryGetActiveDirectPurchaseCampaign() const {
    if (!IsInitializedAndEnabled()) return nullptr;
    // The time is taken once and captured, so that all campaigns are tested against the same
    // moment.
    const Segments::ItemTest<NoAdsDirectPurchaseCampaign> isRunning =
        [now = engine::utcNow()](const auto& campaign) { return campaign.Filter(now); };
    return Segments::FilterOne(_dpCampaigns, *Context().SegmentQueryable.Query(), isRunning);
}

// An option id that the page doesn't know falls back to the first option of the page. The result
// is null only when the page has no options, so callers have to check it.
const IPaymentPageOption* NoAdsFeature::GetPaymentOption(const NoAdsDirectPurchaseCampaign& campaign) const {
    if (const auto* option =
            _pages.GetPaymentOption(PaymentPageTypes::NoAdsDP, campaign.PaymentPageOptionId()))
        return option;
    const auto options = _pages.GetPaymentOptions(PaymentPageTypes::NoAdsDP);
    return options.empty() ? nullptr : options.front();
}

void NoAdsFeature::SendBuyClicked(const Tracking::FunnelPtr& funnel) {
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "buy_clicked");
    AddGameFunnel(event.AddFunnel(funnel), &Context().AppInfo)
        .AddParameter("payment_page_SOURCE", _store.StoreSource());
    const auto* campaign = TryGetActiveDirectPurchaseCampaign();
    // The event goes out in either case; the option is added only if a campaign is running and the
    // page has something to sell.
    if (const auto* option = campaign ? GetPaymentOption(*campaign) : nullptr) {
        const PaymentOptionInfo info = InfoOf(*option);
        AddPaymentOption(event, &info, true);
    }
    event.Send();
}

bool NoAdsFeature::Consume(const PurchaseResultPtr& result) {
    const SkuTransactionContext reason{Tag(), Tag(), result->Funnel(), SkuTransactionFlags::Purchase};
    const bool isAdded = Inventory().Add(result->Reward(), reason);
    // Listeners hear of a change only when the reward really got into the inventory; the caller
    // learns the same from the result.
    if (isAdded) RaiseChanged();
    return isAdded;
}

engine::Task<void> NoAdsFeature::FetchAsync(std::optional<NoRecord>, engine::CancelToken) {
    // This is the starting point for OnUpdate. Without it, a player who is already free from ads
    // would be reported as a change on the first update.
    _lastNoAdsStatus = IsNoAdsActive();
    RaiseChanged();
    return engine::doneTask();
}

void NoAdsFeature::OnUpdate() {
    const bool isActive = IsNoAdsActive();
    // The exchange stores the new status and returns the old one in one step, so each flip is
    // reported once.
    if (std::exchange(_lastNoAdsStatus, isActive) == isActive) return;
    Messaging::Messenger::Send(NoAdsStatusChangedMessage(!HasAds() || Inventory().Contains(SkuId::NoAds),
                                                         Inventory().Contains(SkuId::NoInterstitials)));
}

}  // namespace Kestrova::Tillwick
