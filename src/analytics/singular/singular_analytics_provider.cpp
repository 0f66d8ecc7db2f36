/*
 * Passes the game's analytics events, purchases and ad revenue on to the attribution service and
 * decides which of them go there. GetDefaultOptions names the events that may pass; the provider
 * keeps two of the option sets for its own checks and gives the options to its base as well.
 * Initialize waits until the SDK has been started and then keeps a flag up to date that tells
 * whether the player's segments allow logging. Ordinary events are filtered by name in
 * ShouldLogEvent, while purchases and ad revenue ask ShouldLogAnyEvent alone.
 */
#include <algorithm>

#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "core/api/update.h"
#include "features/api/segments.h"
#include "host/api/application.h"
#include "host/api/hosting.h"
#include "platform/services.h"

namespace Kestrova::Analytics::Singular {

using engine::TimeSpan;

SingularAnalyticsOptions GetDefaultOptions() {
    SingularAnalyticsOptions options;
    options.WhitelistedEvents = {"first_purchase",
                                 "three_days_in_raw_played",
                                 "three_days_in_week_played",
                                 "continuous_play_3d",
                                 "continuous_play_5d",
                                 "ads_rewarded",
                                 "level_up",
                                 "first_level_passed",
                                 "session_started",
                                 "revu_challange_ended",
                                 "incent_game_progression"};
    // These names come from the event classes themselves, so a name that changes there needs no
    // change here.
    for (const Events::Names& names :
         {Events::InterstitialsWatchedEvent::GetEventNames(),
          Events::RewardedVideoWatchedEvent::GetEventNames(),
          Events::BoosterUsedEvent::GetAdditionalEventNames(),
          Events::CoinsSpentEvent::GetAdditionalEventNames(), Events::TaskEvents::GetAdditionalEventNames(),
          Events::LevelCompletedEvent::GetEventNames(),
          Events::SpecificAmountPurchasedEvent::GetEventNames()}) {
        options.WhitelistedEvents.insert(names.begin(), names.end());
    }
    // Still sent, but without its parameters: OnLogEventInitialized leaves them out.
    options.TrimParametersEvents = {"revu_challange_ended"};
    // With each level's number, but without the game's own events of all levels.
    options.SuffixWhitelistedEvents = {"level_ended_"};
    // All three contain "level_ended_" and would pass by it, so they are shut out by their full
    // names. "level_ended_12" goes through, "level_ended_a" doesn't.
    options.BlacklistedEvents = {"level_ended_a", "level_ended_b", "level_ended_c"};
    return options;
}

// The base is built before the members, so it gets the options while they are whole; only then are
// the two sets moved out of them.
SingularAnalyticsProvider::SingularAnalyticsProvider(
    std::unique_ptr<Logging::ILogger> logger, platform::IAttribution& attribution, std::string appVersion,
    bool isRelease, const IConfiguration& configuration, Segments::ISegmentQueryable& segmentation,
    PlayerLoop::IUpdateProvider& updateProvider, SingularAnalyticsOptions options)
    : InitializableAnalyticsProvider(std::move(logger), options),
      _attribution(attribution),
      _appVersion(std::move(appVersion)),
      _isRelease(isRelease),
      _configuration(configuration),
      _segmentation(segmentation),
      _updateProvider(updateProvider),
      _trimParametersEvents(std::move(options.TrimParametersEvents)),
      _suffixWhitelistedEvents(std::move(options.SuffixWhitelistedEvents)) {}

engine::Task<void> SingularAnalyticsProvider::Initialize(engine::CancelToken) {
    co_await Kestrova::Singular::SingularInitializer::WaitInitializedAsync();
    // The wait can last as long as the player takes to decide about consent. A provider that was
    // disposed meanwhile must not subscribe any more.
    if (IsDisposed()) co_return;
    _attribution.setGlobalProperty("app_version", _appVersion, true);
    // In milliseconds: without a configured value the segments are looked at once a second.
    const int interval = _configuration.GetInt("singular_segments_refresh_interval_ms", 1000);
    _updateSubscription = _updateProvider.Subscribe(
        [this] { _isLoggingEnabledBySegment = IsEnabledBySegment(); }, TimeSpan::fromMilliseconds(interval));
    // Set here too, so that the flag is right before the first update comes.
    _isLoggingEnabledBySegment = IsEnabledBySegment();
}

// An empty enabled list lets everybody in, and the disabled list wins over the enabled one. With
// "a,b" enabled and "b" disabled, a player in a alone passes, and one in both a and b doesn't.
bool SingularAnalyticsProvider::IsEnabledBySegment() const {
    const std::string enabled = _configuration.GetString("singular_enabled_segments");
    const std::string disabled = _configuration.GetString("singular_disabled_segments");
    if (enabled.empty() && disabled.empty()) return true;
    const Segments::SegmentQueryPtr query = _segmentation.Query();
    return (enabled.empty() || query->ContainsCsvAny(enabled)) &&
           (disabled.empty() || !query->ContainsCsvAny(disabled));
}

// The order matters: the blacklist is asked before the name parts and the base's own check, so
// nothing further down can bring a blacklisted event back.
bool SingularAnalyticsProvider::ShouldLogEvent(const std::string& name, bool isConversion) const {
    if (!ShouldLogAnyEvent()) return false;
    if (Options().BlacklistedEvents.contains(name)) return false;
    // The part may stand anywhere in the name, not just at its end. A name that matches passes
    // without the base being asked.
    const bool hasPart = std::ranges::any_of(
        _suffixWhitelistedEvents, [&](const std::string& part) { return name.find(part) != name.npos; });
    return hasPart || InitializableAnalyticsProvider::ShouldLogEvent(name, isConversion);
}

void SingularAnalyticsProvider::OnLogEventInitialized(const AnalyticsEvent& event, bool) {
    platform::IAttribution::Attributes attributes;
    if (!_trimParametersEvents.contains(event.Name)) {
        for (const AnalyticsEventParameter& parameter : event.Parameters) {
            if (parameter.Name().empty()) continue;
            // Whole numbers and booleans are tried first, then fractions, so that numbers arrive
            // as numbers; what is neither goes as text.
            if (const auto number = parameter.TryGetIntegerOrBool()) {
                attributes.emplace_back(parameter.Name(), *number);
            } else if (const auto fraction = parameter.TryGetFloat()) {
                attributes.emplace_back(parameter.Name(), *fraction);
            } else {
                attributes.emplace_back(parameter.Name(), parameter.ToString());
            }
        }
    }
    // An event whose parameters are trimmed still goes out, with an empty list.
    _attribution.sendEvent(event.Name, attributes);
}

void SingularAnalyticsProvider::OnSetUserProperty(const std::string& name,
                                                  const AnalyticsEventParameter::Value& value) {
    // Other properties end here. The value may have one of several types, and the parameter around
    // it turns it into text.
    if (name == "uid") _attribution.setCustomUserId(AnalyticsEventParameter(name, value).ToString());
}
void SingularAnalyticsProvider::OnResetUserProperty(const std::string& name) {
    if (name == "uid") _attribution.setCustomUserId(std::nullopt);
}

// The name lists aren't asked, so "purchase_successful" needs no place in the whitelist.
void SingularAnalyticsProvider::LogPurchaseEvent(const platform::StoreProduct& product, bool isRestored) {
    if (!ShouldLogAnyEvent()) return;
    platform::IAttribution::Purchase purchase;
    purchase.eventName = "purchase_successful";
    purchase.productId = product.id;
    purchase.currency = product.currency;
    purchase.receipt = product.receipt;
    // A price that can't be read as a number leaves the field as it was, and the purchase is sent
    // all the same.
    if (const auto price = engine::Decimal::parse(product.price)) purchase.price = price->toDouble();
    purchase.attributes = {{"transaction_id", product.transactionId}};
    purchase.isRestored = isRestored;
    _attribution.sendPurchase(purchase);
}

void SingularAnalyticsProvider::LogAdRevenueEvent(const platform::IAttribution::AdRevenue& revenue) {
    if (ShouldLogAnyEvent()) _attribution.sendAdRevenue(revenue);
}

void AddSingularAnalyticsProvider(IServiceCollection& services, SingularAnalyticsOptions options) {
    services.AddSingleton<SingularAnalyticsProvider>(
        [options = std::move(options)](IServiceProvider& provider) {
            const auto& build = provider.Get<App::IApplicationBuildInfo>();
            return std::make_unique<SingularAnalyticsProvider>(
                provider.Get<Logging::ILoggerFactory>().CreateLogger("Singular"),
                *platform::Services::current().attribution, build.MajorMinorPatch(), build.IsRelease(),
                provider.Get<IConfiguration>(), provider.Get<Segments::ISegmentQueryable>(),
                provider.Get<PlayerLoop::IUpdateProvider>(), options);
        });
    // Not awaited, since the provider waits for the SDK, which in turn may wait for the player's
    // consent; the host would be held up just as long.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            return provider.Get<SingularAnalyticsProvider>().InitializeAsync({});
        },
        "InitializeSingularAnalytics", Hosting::AwaitMode::DoNotAwait);
}

}  // namespace Kestrova::Analytics::Singular
