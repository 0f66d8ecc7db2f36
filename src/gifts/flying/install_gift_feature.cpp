/*
 * Decides when a gift for installing another app may come, counts how often it has been shown, and
 * pays it. IsAble checks the caps and delays, Show records an impression, SetClicked notes the
 * visit to the store, and SetCampaignDone pays and ends the campaign. The session count lives only
 * in memory, while the day's count, both times and the click pass through Serialize and
 * TryDeserialize.
 */
#include "gifts/flying/install_gift_feature.h"

#include "core/api/utilities.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

ENGINE_DESCRIBE(InGameInstallGiftCampaignDto) {
    FIELD(aLink);
    FIELD(iLink);
    FIELD(pn);
    FIELD(sch);
    FIELD(adls);
    FIELD(adrs);
    FIELD(dbn);
    FIELD(dbs);
    FIELD(sc);
    FIELD(dc);
    FIELD(an);
    FIELD(ai);
    FIELD(bi);
    FIELD(r);
}
ENGINE_DESCRIBE(InGameInstallGiftConfig) {
    FIELD(c);
    MARK("tag", "inGameInstallGift");
}
ENGINE_DESCRIBE(InGameInstallGiftCampaignState) {
    FIELD(fiid);
    FIELD(lts);
    FIELD(sc);
    FIELD(wc);
}

InGameInstallGiftCampaign::InGameInstallGiftCampaign(InGameInstallGiftFeature& feature,
                                                     const InGameInstallGiftCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {}

// Without a desktop service the app counts as not installed.
bool InGameInstallGiftCampaign::IsAppInstalled() const {
    const auto& desktop = platform::Services::current().desktop;
    return desktop && desktop->isAppInstalled(_config.pn);
}

// Who has the app already has nothing to install.
bool InGameInstallGiftCampaign::CanActivate(DateTime now) const {
    // The click keeps a campaign eligible once the app is there; without it, installing the app
    // would shut the player out before the reward is paid.
    return FeatureCampaign::CanActivate(now) && (_wasClicked || !IsAppInstalled());
}

bool InGameInstallGiftCampaign::Refuse(const char* reason) const {
    Logging::Debug(Logger(), std::string("Not able to show. ") + reason);
    return false;
}

bool InGameInstallGiftCampaign::IsAble(double sessionSeconds) const {
    if (IsAppInstalled()) return Refuse("App is already installed");
    // The rule is in minutes: a dbs of 5 refuses the gift until 300 seconds of play.
    if (sessionSeconds < _config.dbs * 60.0) return Refuse("Delay before start is not passed");
    if (_sessionImpressions >= _config.sc) return Refuse("Session cap is reached");
    // A new day may have begun since the last one.
    const bool isToday = DateTime(_firstImpressionInDay).date() == engine::utcNow().date();
    if (isToday && _dayImpressions >= _config.dc) return Refuse("Day cap is reached");
    // DateTime::min() means never shown, so there is no delay to wait for. With a dbn of 10 and a
    // gift at 12:00:00, 12:10:00 is still refused and any later moment passes.
    if (_lastTimeSeen != DateTime::min() &&
        _lastTimeSeen + TimeSpan::fromMinutes(_config.dbn) >= engine::utcNow())
        return Refuse("Delay before next is not passed");
    return true;
}

void InGameInstallGiftCampaign::Show() {
    const DateTime now = engine::utcNow();
    // Clearing comes before counting, so the first gift of a new day finds 0 and also renews the
    // day's start.
    if (DateTime(_firstImpressionInDay).date() != now.date()) _dayImpressions = 0;
    if (_dayImpressions++ == 0) _firstImpressionInDay = now;
    ++_sessionImpressions;
    _lastTimeSeen = now;
    _feature.SaveState();
}

void InGameInstallGiftCampaign::SetClicked() {
    _wasClicked = true;
    _feature.SaveState();
}

void InGameInstallGiftCampaign::OnReset() {
    _sessionImpressions = _dayImpressions = 0;
    _firstImpressionInDay = _lastTimeSeen = DateTime::min();
    _wasClicked = false;
}

void InGameInstallGiftCampaign::Serialize(InGameInstallGiftCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.fiid = DateTimeUtility::ToUnixTimestamp(_firstImpressionInDay.original());
    state.lts = DateTimeUtility::ToUnixTimestamp(_lastTimeSeen.original());
    // Here sc is the day's count, while sc in the config caps one session.
    state.sc = _dayImpressions;
    state.wc = _wasClicked;
}

bool InGameInstallGiftCampaign::TryDeserialize(DateTime now, const InGameInstallGiftCampaignState& state) {
    _firstImpressionInDay = DateTimeUtility::FromUnixTimestamp(state.fiid, DateTime::min());
    // A count saved on an earlier day is dropped.
    _dayImpressions = DateTime(_firstImpressionInDay).date() == now.date() ? state.sc : 0;
    _lastTimeSeen = DateTimeUtility::FromUnixTimestamp(state.lts, DateTime::min());
    _wasClicked = state.wc;
    return true;
}

Payout InGameInstallGiftFeature::SetCampaignDone(InGameInstallGiftCampaign& campaign,
                                                 const Tracking::FunnelPtr& funnel) {
    if (&campaign != ActiveCampaign() || !campaign.IsActive()) return Payout::Nothing;
    const Payout payout = Pay(Inventory(), campaign.Reward(), {Tag(), std::to_string(campaign.Id()), funnel});
    // After a failed payment the campaign stays active and clicked, so a later call can try again.
    if (payout == Payout::Failed) return payout;
    // Once the click is cleared, CanActivate refuses this campaign for as long as the app is found
    // on the device.
    campaign._wasClicked = false;
    campaign.TryDeactivate(engine::utcNow());
    SetChangedAndDirty();
    return payout;
}

}  // namespace Kestrova::Tillwick
