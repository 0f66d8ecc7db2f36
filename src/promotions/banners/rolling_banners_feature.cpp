/*
 * Decides which group of banners is due at the player's level and keeps count of how often each
 * group may still show. FindBanners() asks the regular campaign first and a default one second,
 * then drops banners whose target isn't available. TakeBanners() does the same but also uses up a
 * turn, marks the state for saving and reports the selection. The counters live in the campaign,
 * are saved with it and begin anew when all are used up or a new day comes.
 */
#include "promotions/banners/rolling_banners_feature.h"

#include <algorithm>
#include <set>

#include "core/api/analytics_event.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "host/api/event.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RollingBannersOfferDto) {
    FIELD(ctat);
    FIELD(ctaid);
    FIELD(ctatxt);
    FIELD(bgi);
}
ENGINE_DESCRIBE(RollingBannersOffersGroupDto) {
    FIELD(cap);
    FIELD(imp);
    FIELD(asw);
    FIELD(atl);
    FIELD(o);
}
ENGINE_DESCRIBE(RollingBannersCampaignDto) {
    FIELD(dc);
    FIELD(og);
}
ENGINE_DESCRIBE(RollingBannersConfig) {
    FIELD(c);
    MARK("tag", "rollingBanners");
}
ENGINE_DESCRIBE(RollingBannersOffersGroupState) {
    FIELD(cap);
    FIELD(il);
}
ENGINE_DESCRIBE(RollingBannersCampaignState) {
    FIELD(og);
}
ENGINE_DESCRIBE(RollingBannersFeatureState) {
    FIELD(c);
}

// Gathers all faults instead of stopping at the first. A campaign with two groups that can't show
// gets two entries.
std::vector<std::string> FaultsOf(const RollingBannersConfig& config) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const RollingBannersCampaignDto& campaign : config.c) {
        const std::string name = "campaign " + std::to_string(campaign.id);
        if (!ids.insert(campaign.id).second) faults.push_back(name + " stands twice");
        for (const RollingBannersOffersGroupDto& group : campaign.og) {
            if (group.o.empty() || group.cap <= 0 || group.imp <= 0)
                faults.push_back(name + " has a group that never shows");
        }
    }
    return faults;
}

// The states stand in the same order as the groups of the config; the other methods find one by
// the index of the other. A fresh state has il = 0, which means its turn hasn't come yet.
void RollingBannersCampaign::BeginAnew() {
    _groups.clear();
    for (const RollingBannersOffersGroupDto& group : _config.og) _groups.emplace_back().cap = group.cap;
}

const RollingBannersOffersGroupDto* RollingBannersCampaign::TryGetCurrentOffersGroup(bool consumes) {
    const auto isUsedUp = [](const RollingBannersOffersGroupState& group) { return group.cap < 1; };
    // If the config has no groups, or none with a cap above 0, they are all still used up after
    // this, and the search below ends with null.
    if (std::ranges::all_of(_groups, isUsedUp)) BeginAnew();
    const auto current = std::ranges::find_if_not(_groups, isUsedUp);
    if (current == _groups.end()) return nullptr;
    const RollingBannersOffersGroupDto& group =
        _config.og[static_cast<std::size_t>(current - _groups.begin())];
    // The level is noted at the first look, even when nothing is consumed, and the interval counts
    // from there. With imp = 3 and a turn that came at level 10, the group is due at levels 12, 15
    // and 18: at 12, 12 - 10 + 1 = 3 divides evenly.
    if (current->il == 0) current->il = _player.Level();
    const std::int32_t levels = _player.Level() - current->il + 1;
    if (group.imp <= 0 || levels < 1 || levels % group.imp != 0) return nullptr;
    // Only the count goes down; when it reaches 0, the next call moves on to the following group.
    if (consumes) --current->cap;
    return &group;
}

void RollingBannersCampaign::Serialize(RollingBannersCampaignState& state) const {
    state.og = _groups;
    FeatureCampaign::Serialize(state);
}

bool RollingBannersCampaign::TryDeserialize(engine::DateTime now, const RollingBannersCampaignState& state) {
    // Counters of another day or of a different number of groups are refused, and the fresh ones
    // from the constructor stay. The size has to match because states and groups are paired by
    // index.
    if (state.og.empty() || state.og.size() != _groups.size() ||
        engine::DateTime::fromUnixSeconds(state.tsa).date() != now.date())
        return false;
    _groups = state.og;
    return true;
}

std::optional<RollingBannersFeatureState> RollingBannersFeature::GetSerializableState() {
    if (!ActiveCampaign()) return {};
    RollingBannersFeatureState state;
    state.c = ActiveCampaign()->GetSerializableState();
    return state;
}

// Default campaigns are kept out of the regular choice; FindBanners() turns to them itself when
// the others have nothing.
std::vector<RollingBannersCampaign*> RollingBannersFeature::FilterCampaigns(engine::DateTime now) {
    std::vector<RollingBannersCampaign*> campaigns = AbstractFeature::FilterCampaigns(now);
    std::erase_if(campaigns,
                  [](const RollingBannersCampaign* campaign) { return campaign->IsDefaultCampaign(); });
    return campaigns;
}

RollingBannersFeature::Banners RollingBannersFeature::FindBanners() {
    Banners banners;
    if (!IsInitializedAndEnabled()) return banners;
    RollingBannersCampaign* campaign = TryUpdateCampaign();
    const RollingBannersOffersGroupDto* group =
        campaign ? campaign->TryGetCurrentOffersGroup(false) : nullptr;
    if (!group) {
        // Calls the base version on purpose, since the override above would take out the very
        // campaigns looked for here.
        const std::vector<RollingBannersCampaign*> all = AbstractFeature::FilterCampaigns(engine::utcNow());
        const auto other = std::ranges::find_if(all, &RollingBannersCampaign::IsDefaultCampaign);
        campaign = other == all.end() ? nullptr : *other;
        group = campaign ? campaign->TryGetCurrentOffersGroup(false) : nullptr;
    }
    if (!group) return banners;
    for (const RollingBannersOfferDto& banner : group->o) {
        const auto target = _targets.find(banner.ctat);
        // A type that nobody has registered counts as leading nowhere. Group may thus be set while
        // Offers is empty, which TakeBanners() has to tell apart.
        if (target != _targets.end() && target->second(banner.ctaid)) banners.Offers.push_back(banner);
    }
    banners.Campaign = campaign;
    banners.Group = group;
    banners.SecondsForEach = group->asw;
    return banners;
}

// The search consumes nothing, so the second call with `true` below meets the same group at the
// same level and lowers its cap.
RollingBannersFeature::Banners RollingBannersFeature::TakeBanners(const char* trigger) {
    const Banners banners = FindBanners();
    if (!banners.Group) return {};
    // Its turn is over also when none of its banners leads anywhere, or no other group would ever be seen.
    banners.Campaign->TryGetCurrentOffersGroup(true);
    SetDirty();
    if (banners.Offers.empty()) return {};
    // The event names the whole group as configured, also the banners left out because their
    // target isn't available.
    std::vector<std::string> types;
    for (const RollingBannersOfferDto& banner : banners.Group->o)
        types.emplace_back(engine::enumName(banner.ctat));
    Event("rolling_banners_offers_group_selected")
        .AddParameter("campaign_id", banners.Campaign->Id())
        .AddParameter("rolling_banners_offers", engine::join(types, ","))
        .AddFunnel(CreateFunnel(Tag(), trigger))
        .Send();
    return banners;
}

void RollingBannersFeature::SendOfferCtaTypeClicked(const RollingBannersCampaign& campaign,
                                                    const RollingBannersOfferDto& banner,
                                                    const Tracking::FunnelPtr& funnel) {
    Event("rolling_banners_offer_clicked")
        .AddParameter("campaign_id", campaign.Id())
        .AddParameter("rolling_banners_offer_cta_type", std::string(engine::enumName(banner.ctat)))
        .AddParameter("rolling_banners_offer_cta_id", banner.ctaid)
        .AddFunnel(funnel)
        .Send();
}

}  // namespace Kestrova::Tillwick
