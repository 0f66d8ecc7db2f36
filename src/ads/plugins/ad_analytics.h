/*
 * Reports ads to analytics and, from the same callbacks, works out what an ad brings in on
 * average. Starting, showing and clicking share SendShow and differ only in the event name, while
 * OnAdPaid alone feeds the numbers that AverageValue reads. The logger and the units are held by
 * plain pointers that are not deleted here.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "ads/api/ad_values.h"
#include "ads/framework/ad_present_result.h"
#include "core/api/analytics_event.h"
#include "engine/base/object.h"

namespace Kestrova::Ads::Analytics {

// Tells analytics what happens to ads, and knows what they bring in.
class AdAnalyticsPlugin final : public engine::Object, public IAdPlugin, public Tillwick::IAdValues {
public:
    // The properties go along with most events, in their order.
    using Properties = std::vector<std::pair<std::string, std::string>>;
    AdAnalyticsPlugin(Kestrova::Analytics::IAnalyticsEventLogger* analytics, Properties properties)
        : _analytics(analytics), _properties(std::move(properties)) {}

    // The mean over paid ads other than banners: 0.03 from two ads gives 0.015. The check avoids
    // dividing by zero before the first of them.
    double AverageValue() const override { return _paidAds == 0 ? 0 : _revenue / _paidAds; }

    // Keeps only the address, so the units have to stay alive for as long as events about
    // presentations can come.
    void OnInitialize(const IAdUnits& units) override { _units = &units; }
    void OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) override;
    void OnAdLoadFailed(const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel,
                        const AdError& error) override;
    void OnAdPresentStarted(const AdPresentResult& present) override { SendShow("ad_show", present); }
    void OnAdPresented(const AdPresentResult& present) override { SendShow("ad_shown", present); }
    void OnAdClicked(const AdPresentResult& present) override { SendShow("ad_clicked", present); }
    void OnAdPaid(const AdPresentResult& present) override;
    void OnAdDismissed(const AdPresentResult& present) override;
    void OnAdPresentFailed(const AdPresentResult& present, const AdError& error) override;
    void OnAdPresentCompleted(const AdPresentResult& present) override;

private:
    using Event = Kestrova::Analytics::AnalyticsEventBuilder;

    Event Begin(const char* name, const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel) const;
    Event Begin(const char* name, const AdPresentResult& present) const;
    void SendShow(const char* name, const AdPresentResult& present) const;
    void AddSummary(Event& event, const AdInfo* ad, const AdPresentResult* present) const;

    Kestrova::Analytics::IAnalyticsEventLogger* _analytics;
    const Properties _properties;
    const IAdUnits* _units = nullptr;
    // Changes together with _paidAds and is not stored, so the average starts afresh with each
    // plugin object.
    double _revenue = 0;
    int _paidAds = 0;
};

}  // namespace Kestrova::Ads::Analytics
