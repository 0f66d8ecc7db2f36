#include "app/api/feature_pausing.h"

#include "ads/api/no_ads.h"
#include "data/api/connection_status.h"
#include "features/api/segments.h"

namespace Kestrova::Tillwick {

bool ShouldPauseFeature(const KeyValue::IReadOnlyKeyValueStorage& data, IServiceProvider& services) {
    const std::string segments = data.GetString("pause_segments");
    auto* queryable = segments.empty() ? nullptr : services.Find<Segments::ISegmentQueryable>();
    return queryable && queryable->Query()->ContainsCsvAny(segments);
}

engine::Subscription PauseWhenOffline(Features::IFeature& feature, IServiceProvider& services) {
    return feature.Initialized.subscribe([&feature, &services] {
        if (services.Get<Http::IHttpConnectionStatusProvider>().IsConnectionAvailable())
            return feature.SetPaused(false);
        const auto* noAds = services.Find<INoAdsStatus>();
        if (!(noAds && noAds->IsNoAdsActive()) && ShouldPauseFeature(feature.Data(), services)) {
            feature.SetPaused(true);
        }
    });
}

}  // namespace Kestrova::Tillwick
