/*
 * Reports what happens to ads: the steps of a load become log lines, and its two outcomes, loaded
 * and failed, go to the plug-ins as well. The two ways are kept apart, so neither a log level that
 * is off nor a retry left out of the log keeps the plug-ins from hearing an outcome. The methods
 * are const and change nothing in the context.
 */
#include "ads/framework/ad_context.h"

#include "engine/base/format.h"

namespace Kestrova::Ads {

using Logging::LogLevel;

namespace {

AdLogEntry& AddRequest(AdLogEntry& line, const AdLoadRequest& request) {
    return line.Add("RetryAttempt", request.RetryAttempt)
        .AddFunnel("Load", request.Funnel)
        .AddUnit(request.Unit);
}

}  // namespace

// Loaded and LoadFailed have no name here and give an empty text; the composition root's OnEvent
// handles them before it asks for one.
const char* HandlerOf(platform::AdEvent::Kind kind) {
    using Kind = platform::AdEvent::Kind;
    switch (kind) {
        case Kind::Displayed:
            return "OnAdPresented";
        case Kind::DisplayFailed:
            return "OnAdPresentFailed";
        case Kind::Hidden:
            return "OnAdDismissed";
        case Kind::Rewarded:
            return "OnAdRewarded";
        case Kind::Clicked:
            return "OnAdClicked";
        case Kind::RevenuePaid:
            return "OnAdRevenuePaid";
        case Kind::Expanded:
            return "OnAdExpanded";
        case Kind::Collapsed:
            return "OnAdCollapsed";
        case Kind::ReviewIdGenerated:
            return "OnAdCreativeIdGenerated";
        default:
            return "";
    }
}

// With Segments "a:1," and a funnel whose id is 7 this gives "a:1,funnel:7"; without a funnel the
// text ends at the colon.
std::string AdContext::CustomData(const Tracking::FunnelPtr& funnel) const {
    return Segments + "funnel:" + (funnel ? funnel->Id() : std::string());
}

void AdContext::OnAdLoadStarted(const AdLoadRequest& request) const {
    if (AdLogEntry line{Logger, LogLevel::Information, "AdLoadStarted"}; line && request.IsWorthLogging()) {
        // The first try shows no number; RetryAttempt 1 is written as "(2)".
        const std::string attempt =
            request.RetryAttempt > 0 ? " (" + std::to_string(request.RetryAttempt + 1) + ")" : "";
        AddRequest(line, request).Write(NameOf(request.Unit) + " load started" + attempt);
    }
}

void AdContext::OnAdLoaded(const AdLoadRequest& request, const AdInfo& ad) const {
    // Success isn't thinned out by IsWorthLogging: an ad that comes at RetryAttempt 37 is logged,
    // though the start of that try wasn't. Eight decimals keep small amounts such as 0.00001234
    // visible.
    if (AdLogEntry line{Logger, LogLevel::Information, "AdLoaded"}) {
        line.Add("RetryAttempt", request.RetryAttempt)
            .AddAd(request.Unit, ad)
            .Write(engine::format("{0} loaded: {1} ({2} {3:F8})",
                                  {NameOf(request.Unit), ad.AdSource, Currency, ad.Revenue}));
    }
    if (AdLogEntry line{Logger, LogLevel::Debug, "AdWaterfall"}; line && !ad.WaterfallName.empty()) {
        line.Add("RetryAttempt", request.RetryAttempt)
            .Add("WaterfallName", ad.WaterfallName)
            .AddAd(request.Unit, ad)
            .Write(NameOf(request.Unit) + " waterfall: " + ad.WaterfallText());
    }
    Plugins.OnAdLoaded(request.Unit, ad);
}

void AdContext::OnAdUnloaded(const AdUnitDefinition& unit, const AdInfo& ad) const {
    if (AdLogEntry line{Logger, LogLevel::Debug, "AdUnloaded"})
        line.AddAd(unit, ad).Write(NameOf(unit) + " unloaded");
}

void AdContext::OnAdLoadFailed(const AdLoadRequest& request, const AdError& error) const {
    // Having no ad to give is an ordinary answer and gets the lowest level of the three, a faulty
    // setup the highest.
    const LogLevel level = error.ErrorCategory == AdErrorCategories::NoFill       ? LogLevel::Information
                           : error.ErrorCategory == AdErrorCategories::SetupError ? LogLevel::Error
                                                                                  : LogLevel::Warning;
    if (AdLogEntry line{Logger, level, "AdLoadFailed"}; line && request.IsWorthLogging()) {
        AddRequest(line, request)
            .AddError(error)
            .Write(NameOf(request.Unit) + " load failed (" + std::to_string(request.RetryAttempt + 1) +
                   "): " + error.ToString());
    }
    // Outside the test above, so plug-ins also hear of the failure at RetryAttempt 11, which the
    // log leaves out.
    Plugins.OnAdLoadFailed(request.Unit, request.Funnel, error);
}

void AdContext::OnLoadCooldown(const AdLoadRequest& request, engine::TimeSpan cooldown) const {
    if (AdLogEntry line{Logger, LogLevel::Debug, "AdLoadCooldown"}; line && request.IsWorthLogging()) {
        AddRequest(line, request)
            .Add("Cooldown", cooldown.totalSeconds())
            .Write(
                engine::format("{0} load cooldown {1:N}s", {NameOf(request.Unit), cooldown.totalSeconds()}));
    }
}

// Not thinned out either, so a stop after many retries still shows in the log.
void AdContext::OnLoadingStopped(const AdLoadRequest& request, const std::string& reason) const {
    if (AdLogEntry line{Logger, LogLevel::Warning, "AdLoadStopped"})
        AddRequest(line, request)
            .Add("Reason", reason)
            .Write(NameOf(request.Unit) + " loading stopped: " + reason);
}

// For a full-screen unit, a payment without a shown ad is logged as an error like other events;
// for a view it is passed over.
void AdContext::OnNothingShown(const AdUnitDefinition& unit, platform::AdEvent::Kind kind) const {
    // Views are paid for as soon as they have an ad.
    if (!unit.Type->IsFullscreen && kind == platform::AdEvent::Kind::RevenuePaid) return;
    if (AdLogEntry line{Logger, LogLevel::Error, ""}) {
        line.AddUnit(unit).Write(
            engine::format("Present result is NULL for {0} {1} ({2}) at {3}",
                           {unit.AdUnitName(), unit.SegmentName(), unit.AdUnitId, HandlerOf(kind)}));
    }
}

}  // namespace Kestrova::Ads
