#include "ads/framework/ad_context.h"

namespace Kestrova::Ads {

using Logging::Log;
using Logging::LogLevel;

std::string AdContext::CustomData(const Tracking::FunnelPtr& funnel) const {
    return Segments + "funnel:" + (funnel ? funnel->Id() : std::string());
}

void AdContext::OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) const {
    Log(Logger, LogLevel::Information, {0, "AdLoaded"}, {}, "{AdUnitName} {Tag} loaded: {AdSource} (USD {Revenue:F8})",
        unit.AdUnitName(), unit.SegmentName(), ad.AdSource, ad.Revenue);
    Plugins.OnAdLoaded(unit, ad);
}

void AdContext::OnAdLoadFailed(const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel, int attempt,
                               const AdError& error) const {
    const LogLevel level = error.ErrorCategory == AdErrorCategories::NoFill       ? LogLevel::Information
                           : error.ErrorCategory == AdErrorCategories::SetupError ? LogLevel::Error
                                                                                  : LogLevel::Warning;
    Log(Logger, level, {0, "AdLoadFailed"}, {}, "{AdUnitName} {Tag} load failed ({Attempt}): {Error}", unit.AdUnitName(),
        unit.SegmentName(), attempt, error.ToString());
    Plugins.OnAdLoadFailed(unit, funnel, error);
}

void AdContext::OnLoadingStopped(const AdUnitDefinition& unit, const std::string& reason) const {
    Log(Logger, LogLevel::Warning, {0, "AdLoadStopped"}, {}, "{AdUnitName} {Tag} loading stopped: {Reason}",
        unit.AdUnitName(), unit.SegmentName(), reason);
}

}  // namespace Kestrova::Ads
