/*
 * Finds the reward of a location and keeps a saved list of rewards that are owed but not yet paid.
 * Owe looks up the bundle and stores it; OwedLocations and OwedReward read the list, and Pay takes
 * an entry out and books it. Owing needs an enabled feature with a fitting campaign, but paying an
 * old debt needs neither.
 */
#include "rewards/locations/location_reward_feature.h"

#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "player/api/payout.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(OwedLocationReward) {
    FIELD(l);
    FIELD(r);
}
ENGINE_DESCRIBE(LocationRewardState) {
    FIELD(o);
}

LocationRewardFeature::LocationRewardFeature(Features::FeatureContext& context)
    : CampaignFeature(context, {.Tag = "LocationReward"}, -1) {}

std::unique_ptr<LocationRewardCampaign> LocationRewardFeature::CreateCampaign(
    const LocationRewardCampaignDto& config) {
    return std::make_unique<LocationRewardCampaign>(*this, config);
}

engine::Task<void> LocationRewardFeature::FetchAsync(std::optional<LocationRewardState> state,
                                                     engine::CancelToken) {
    _state = state.value_or(LocationRewardState());
    return engine::doneTask();
}

std::optional<SkuBundle> LocationRewardFeature::TryGetRewardBundle(const std::string& locationId) {
    if (!IsInitializedAndEnabled()) return std::nullopt;
    const std::vector<LocationRewardCampaign*> campaigns = FilterCampaigns(Now());
    // The location's own campaign wins over "default" wherever the two stand in the list, since
    // the whole list is searched for the first name before the second is tried.
    for (const std::string& wanted : {locationId, std::string("default")}) {
        for (const LocationRewardCampaign* campaign : campaigns) {
            if (campaign->LocationId == wanted) return campaign->Reward;
        }
    }
    return std::nullopt;
}

void LocationRewardFeature::Owe(const std::string& locationId) {
    const std::optional<SkuBundle> reward = TryGetRewardBundle(locationId);
    if (!reward) return;
    // There is no check for duplicates: owing a location twice makes two entries, and each Pay
    // settles the first one found.
    _state.o.push_back({locationId, *reward});
    SetDirty();
}

std::vector<std::string> LocationRewardFeature::OwedLocations() const {
    std::vector<std::string> locations;
    for (const OwedLocationReward& owed : _state.o) locations.push_back(owed.l);
    return locations;
}

std::optional<SkuBundle> LocationRewardFeature::OwedReward(const std::string& locationId) const {
    const auto owed = std::ranges::find(_state.o, locationId, &OwedLocationReward::l);
    return owed == _state.o.end() ? std::nullopt : std::optional(owed->r);
}

std::optional<SkuBundle> LocationRewardFeature::Pay(const std::string& locationId,
                                                    const Tracking::FunnelPtr& funnel) {
    const auto owed = std::ranges::find(_state.o, locationId, &OwedLocationReward::l);
    if (owed == _state.o.end()) return std::nullopt;
    OwedLocationReward paid = std::move(*owed);
    // Out of the list before the booking, so a nested call can't find and pay this same entry.
    _state.o.erase(owed);
    // Qualified, because inside the class the plain name Pay means this method and hides the free
    // function.
    const bool isRefused =
        Kestrova::Pay(Inventory(), paid.r, {"LocationReward", "LocationReward", funnel}) == Payout::Failed;
    // A refused reward stays owed, but moves to the end of the list.
    if (isRefused) _state.o.push_back(paid);
    SetDirty();
    return isRefused ? std::nullopt : std::optional(paid.r);
}

}  // namespace Kestrova::Tillwick
