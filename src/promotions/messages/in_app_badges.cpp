/*
 * Decides which badge campaign is on show in the lobby and which in levels, and retires badges
 * that a tap has used up. FilterCampaigns narrows the candidates of the base class to one per
 * place, while TryGetCampaign looks among the running ones and starts new ones where a place needs
 * it. The set of used ids ties this together: FetchAsync fills it from the save, OnIconClick adds
 * to it, ShouldBeActive consults it and GetSerializableState writes it back.
 */
#include "promotions/messages/in_app_badges.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "core/api/logging.h"
#include "engine/base/type_builder.h"
#include "host/api/event.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(InAppBadgeDto) {
    FIELD(p);
    FIELD(hc);
    FIELD(u);
    FIELD(i);
    FIELD(tt);
    FIELD(tl);
    FIELD(htbg);
}
ENGINE_DESCRIBE(InAppBadgeConfig) {
    FIELD(c);
    MARK("tag", "inAppBadges");
}
ENGINE_DESCRIBE(InAppBadgeState) {}
ENGINE_DESCRIBE(InAppBadgesFeatureState) {
    FIELD(ub);
}

std::vector<std::string> FaultsOf(const InAppBadgeConfig& config) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const InAppBadgeDto& badge : config.c) {
        const std::string name = "badge " + std::to_string(badge.id);
        // insert reports false for an id that is already in the set, so the ids 5, 5, 5 give two
        // faults, not three.
        if (!ids.insert(badge.id).second) faults.push_back(name + " stands twice");
        if (badge.u.empty()) faults.push_back(name + " has no picture");
        if (badge.i == 0) faults.push_back(name + " leads to no message");
    }
    return faults;
}

InAppBadgesFeature::InAppBadgesFeature(Features::FeatureContext& context, InAppMessagesFeature& messages)
    : MultiCampaignFeature(context, &messages, {.Tag = "InAppBadges"}, -1), _messages(messages) {}

engine::Task<void> InAppBadgesFeature::FetchAsync(std::optional<InAppBadgesFeatureState> state,
                                                  engine::CancelToken token) {
    // The set is filled before the base class goes on, so a choice of campaigns made from there
    // sees the used badges. It must also happen before state is moved away. Without a saved state
    // it stays empty.
    _used.clear();
    if (state) _used.insert(state->ub.begin(), state->ub.end());
    return MultiCampaignFeature::FetchAsync(std::move(state), std::move(token));
}

std::optional<InAppBadgesFeatureState> InAppBadgesFeature::GetSerializableState() {
    InAppBadgesFeatureState state;
    for (const std::int32_t id : _used) {
        // An id is saved only while its campaign can still be found, which keeps the list from
        // growing with badges that are gone.
        if (GetCampaign(id)) state.ub.push_back(id);
    }
    return state;
}

std::vector<InAppBadgeCampaign*> InAppBadgesFeature::FilterCampaigns(engine::DateTime now) {
    const std::vector<InAppBadgeCampaign*> all = MultiCampaignFeature::FilterCampaigns(now);
    std::vector<InAppBadgeCampaign*> chosen;
    for (const auto place : {InAppBadgePlacement::Lobby, InAppBadgePlacement::Level}) {
        const auto found = std::ranges::find_if(all, [&](const InAppBadgeCampaign* badge) {
            return badge->IsAt(place) && ShouldBeActive(*badge);
        });
        // A badge for both places has the bits 1 | 2 = 3 and can be found in both rounds, but it
        // must be listed once.
        if (found != all.end() && std::ranges::find(chosen, *found) == chosen.end()) chosen.push_back(*found);
    }
    return chosen;
}

InAppBadgeCampaign* InAppBadgesFeature::TryGetCampaign(InAppBadgePlacement place) {
    const auto find = [&]() -> InAppBadgeCampaign* {
        for (InAppBadgeCampaign* badge : TryGetCampaigns()) {
            if (badge->IsAt(place)) return badge;
        }
        return nullptr;
    };
    InAppBadgeCampaign* badge = find();
    if (badge && ShouldBeActive(*badge) && !badge->IsExpired()) return badge;
    // A new choice would interrupt the badges of other places.
    const auto isHere = [place](const InAppBadgeCampaign* candidate) { return candidate->IsAt(place); };
    // Only a place without a badge asks first whether there is a candidate. One whose badge is
    // used up or has expired goes straight on to the new start.
    if (!badge && std::ranges::none_of(FilterCampaigns(Now()), isHere)) return nullptr;
    StartNewCampaigns();
    badge = find();
    return badge && ShouldBeActive(*badge) ? badge : nullptr;
}

void InAppBadgesFeature::OnChanged() {
    MultiCampaignFeature::OnChanged();
    const std::pair<const InAppBadgeCampaign*, const InAppBadgeCampaign*> badges{
        TryGetCampaign(InAppBadgePlacement::Level), TryGetCampaign(InAppBadgePlacement::Lobby)};
    // The new pair is stored and the old one compared by address alone, so campaigns that no
    // longer exist are not touched. An unchanged pair writes no log line.
    if (std::exchange(_inLevelAndLobby, badges) == badges) return;
    const auto nameOf = [](const InAppBadgeCampaign* badge) {
        return badge ? badge->Name() + " (" + std::to_string(badge->Id()) + ")" : "(null)";
    };
    Logging::Log(Logger(), Logging::LogLevel::Information, {},
                 "Campaigns updated. Level: {levelCampaign}, Lobby: {lobbyCampaign}", nameOf(badges.first),
                 nameOf(badges.second));
}

void InAppBadgesFeature::OnIconClick(const InAppBadgeCampaign& campaign, const Tracking::FunnelPtr& funnel) {
    Event("icon_clicked").AddFunnel(funnel).Send();
    // Any other badge stays after the tap and can be tapped again.
    if (campaign.Config().hc != InAppBadgeHideCondition::OnClick) return;
    _used.insert(campaign.Id());
    SetChangedAndDirty();
}

}  // namespace Kestrova::Tillwick
