/*
 * Keeps the tally of one tracking campaign, how many questions were put and when the last one was,
 * and moves it into and out of the saved state.
 */
#include "ads/policy/ads_tracking_feature.h"

#include "core/api/utilities.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(AdsTrackingCampaignDto) {
    FIELD(sil);
    FIELD(cdm);
    FIELD(cap);
}
ENGINE_DESCRIBE(AdsTrackingConfig) {
    FIELD(c);
    MARK("tag", "adsTracking");
}
ENGINE_DESCRIBE(AdsTrackingCampaignState) {
    FIELD(st);
    FIELD(lsts);
}

void AdsTrackingCampaign::CountShow() {
    ++_showCount;
    _lastShowTime = engine::utcNow();
}

void AdsTrackingCampaign::Serialize(AdsTrackingCampaignState& state) const {
    // The base class fills in its own part of the record; the two lines below add only the tally.
    FeatureCampaign::Serialize(state);
    state.st = _showCount;
    state.lsts = DateTimeUtility::ToUnixTimestamp(_lastShowTime);
}

bool AdsTrackingCampaign::TryDeserialize(engine::DateTime, const AdsTrackingCampaignState& state) {
    _showCount = state.st;
    _lastShowTime = DateTimeUtility::FromUnixTimestamp(state.lsts, engine::DateTime::min());
    return true;
}

void AdsTrackingFeature::CountShow() {
    AdsTrackingCampaign* campaign = TryGetCampaign();
    // Without a campaign there is nothing to count, and the state isn't marked as changed either.
    if (!campaign) return;
    campaign->CountShow();
    SetChangedAndDirty();
}

}  // namespace Kestrova::Tillwick
