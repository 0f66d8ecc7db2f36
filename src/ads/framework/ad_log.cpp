/*
 * Adds units, ads, errors and funnels to a log entry under fixed property names, so that lines
 * from different places can be compared. The Add methods return the entry itself and can be
 * chained. AddAd builds on AddUnit and AddFunnel, so a line about an ad needs no separate call for
 * its unit.
 */
#include "ads/framework/ad_log.h"

#include "engine/base/session.h"

namespace Kestrova::Ads {

std::string NameOf(const AdUnitDefinition& unit) {
    return std::string(unit.AdUnitName()) + " " + unit.SegmentName();
}

AdLogEntry& AdLogEntry::AddUnit(const AdUnitDefinition& unit) {
    return Add("AdProvider", ProviderId)
        .Add("AdUnitName", unit.AdUnitName())
        .Add("AdUnitId", unit.AdUnitId)
        .Add("Tag", unit.SegmentName());
}

AdLogEntry& AdLogEntry::AddAd(const AdUnitDefinition& unit, const AdInfo& ad) {
    std::string extra;
    // Gives "a=1, b=2": the separator comes only when something already stands before it.
    for (const auto& [name, value] : ad.ExtraData())
        extra += (extra.empty() ? "" : ", ") + std::string(name) + "=" + std::string(value);
    // Latency is cut to whole milliseconds. Age runs up to this moment, so two lines about the
    // same ad differ in it.
    return AddUnit(unit)
        .Add("AdId", ad.AdId)
        .Add("AdFormat", ad.AdFormat)
        .Add("AdSource", ad.AdSource)
        .Add("AdSourceInstanceId", ad.AdSourceInstanceId)
        .Add("CreativeId", ad.CreativeId)
        .Add("Revenue", ad.Revenue)
        .Add("RevenuePrecision", ad.RevenuePrecision)
        .Add("CurrencyCode", Currency)
        .AddFunnel("Load", ad.LoadFunnel)
        .Add("Latency", ad.Latency.ticks() / engine::TimeSpan::ticksPerMillisecond)
        .Add("Age", engine::utcNow() - ad.LoadTime)
        .Add("ExtraData", std::move(extra));
}

AdLogEntry& AdLogEntry::AddError(const AdError& error) {
    return Add("ErrorCode", error.ErrorCode)
        .Add("ErrorMessage", error.ErrorMessage)
        .Add("ErrorCategory", engine::enumName(error.ErrorCategory));
}

AdLogEntry& AdLogEntry::AddFunnel(std::string_view prefix, const Tracking::FunnelPtr& funnel) {
    // Without a funnel both properties are left out, and the chain goes on.
    if (!funnel) return *this;
    return Add(std::string(prefix) + "Funnel", funnel->Id())
        .Add(std::string(prefix) + "Trigger", funnel->Trigger);
}

}  // namespace Kestrova::Ads
