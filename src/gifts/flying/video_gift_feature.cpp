/*
 * Picks the reward offered for watching a video, limits how often balloons and popups come, and
 * pays for them. TryGetBalloonItem and TryGetPopupItem both start from FindOffer, which settles
 * the running campaign and a reward that the video's value covers, and then apply their own waits
 * and caps. What happens next is reported back through GiftItemShown, the time setters and the two
 * SetGiftReceived methods, and the waits are measured from those records. FetchAsync looks up the
 * saved campaign among those built by InitializeAsync, so it has to run after it.
 */
#include "gifts/flying/video_gift_feature.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "core/api/utilities.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "player/api/payout.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

ENGINE_DESCRIBE(InGameRvGiftRewardDto) {
    FIELD(ecpm);
    FIELD(sx2ap);
    FIELD(cbd);
    FIELD(rw);
}
ENGINE_DESCRIBE(InGameRVGiftItemDto) {
    FIELD(id);
    FIELD(c);
    FIELD(r);
}
ENGINE_DESCRIBE(InGameRVGiftCampaignDto) {
    FIELD(c);
    FIELD(c2);
    FIELD(bt);
    FIELD(bt2);
    FIELD(adls);
    FIELD(adrs);
    FIELD(bhc);
    FIELD(gvc);
    FIELD(pcac);
    FIELD(sx2);
    FIELD(items);
}
ENGINE_DESCRIBE(InGameRVGiftConfig) {
    FIELD(c);
    MARK("tag", "inGameRVGift");
}
// Of the paired fields, ac counts the rewards of the active item and lat is the time of the last
// balloon video, while ac2 and lat2 are the count and last time of the popup filter.
ENGINE_DESCRIBE(InGameRVGiftFeatureState) {
    FIELD(cid);
    FIELD(iid);
    FIELD(ac);
    FIELD(ac2);
    FIELD(lat);
    FIELD(lat2);
    FIELD(gst);
    FIELD(ltf);
    FIELD(noi);
    FIELD(fiid);
    FIELD(bht);
    FIELD(cpt);
    FIELD(pcat);
}

namespace {

DateTime ReadTime(std::int64_t seconds) {
    return DateTimeUtility::FromUnixTimestamp(seconds, DateTime::min());
}

}  // namespace

InGameRVGiftCampaign::InGameRVGiftCampaign(Features::IFeatureCampaignContext& feature,
                                           const InGameRVGiftCampaignDto& config)
    : FeatureCampaign(feature, config), Config(config) {
    for (const InGameRVGiftItemDto& record : config.items) {
        // Index is the item's position in Items, taken before it is added; AdvanceItem counts on
        // from it.
        InGameRVGiftItem item{record.id, static_cast<int>(Items.size()), record.c, config.adls, config.adrs};
        item.Rewards = record.r;
        // Ascending order lets FindOffer search from the back and stop at the highest value that
        // fits. The sort is stable, so among equal values the one listed last in the config is met
        // first.
        std::ranges::stable_sort(item.Rewards, {}, &InGameRvGiftRewardDto::ecpm);
        // ActiveItem and Offer point into this vector, so it must not grow or be reordered after
        // the constructor.
        Items.push_back(std::move(item));
    }
}

InGameRVGiftFeature::InGameRVGiftFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("InGameRVGiftFeature")) {}

engine::Task<void> InGameRVGiftFeature::InitializeAsync(std::shared_ptr<const InGameRVGiftConfig> config,
                                                        engine::CancelToken) {
    // A null config is read as an empty list and builds no campaigns.
    for (const auto& record : config ? config->c : std::vector<InGameRVGiftCampaignDto>())
        _campaigns.push_back(std::make_unique<InGameRVGiftCampaign>(*this, record));
    co_return;
}

// Campaigns ---------------------------------------------------------------------------------------------------------

engine::Task<void> InGameRVGiftFeature::FetchAsync(std::optional<InGameRVGiftFeatureState> state,
                                                   engine::CancelToken) {
    // Cleared before anything else, so that each early return leaves no campaign active and
    // FindOffer chooses one at the next request.
    _active = nullptr;
    _levelTimerFinish = DateTime::min();
    if (!state) co_return;
    const auto found =
        std::ranges::find(_campaigns, state->cid, [](const auto& campaign) { return campaign->Id(); });
    // A saved campaign that is gone or no longer passes its filter is not resumed, and its
    // progress is dropped.
    if (found == _campaigns.end() || !(*found)->Filter(engine::utcNow())) co_return;
    InGameRVGiftCampaign& campaign = **found;
    const auto item = std::ranges::find(campaign.Items, state->iid, &InGameRVGiftItem::Id);
    // An item that has left the config becomes null here, and SetActive then begins with the
    // campaign's first item.
    campaign.ActiveItem = item == campaign.Items.end() ? nullptr : &*item;
    if (campaign.ActiveItem) campaign.ActiveItem->NumberOfImpressions = state->ac;
    campaign.FirstImpressionInDay = ReadTime(state->fiid);
    const bool isToday = campaign.FirstImpressionInDay.date() == engine::utcNow().date();
    // Only the balloon count of the same day carries over.
    campaign.NumberOfImpressions = isToday ? state->noi : 0;
    campaign.AdsWatchTime = ReadTime(state->lat);
    campaign.AdsSkipTime = ReadTime(state->gst);
    campaign.BalloonHideTime = ReadTime(state->bht);
    campaign.PopupClosedTime = ReadTime(state->cpt);
    campaign.PopupButtonCloseTime = ReadTime(state->pcat);
    _levelTimerFinish = ReadTime(state->ltf);
    // Has to come after the reads above: for a missing item SetActive clears the video pauses, and
    // reading the saved times later would bring them back.
    SetActive(&campaign, &*state);
}

void InGameRVGiftFeature::SetActive(InGameRVGiftCampaign* campaign, const InGameRVGiftFeatureState* state) {
    // Choosing the same campaign again changes nothing, so the popup filter keeps its count.
    if (campaign == _active) return;
    _active = campaign;
    if (campaign) {
        Logging::Trace(Logger(), "Campaign selected: " + std::to_string(campaign->Id()));
        // The one filter serves whichever campaign is active, so it is built anew with that
        // campaign's limits: c2 popups a day, at least bt2 seconds apart.
        _popupFilter = {};
        _popupFilter.SetFrequency(1);
        _popupFilter.SetTakeCount(campaign->Config.c2);
        _popupFilter.SetCooldown(TimeSpan::fromSeconds(static_cast<double>(campaign->Config.bt2)));
        _popupFilter.SetResetMode(Filters::ImpressionFilterResetModes::OncePerDay);
        // FetchAsync passes a state; a campaign chosen by FindOffer has none and starts with a
        // fresh popup count.
        if (state) {
            _popupFilter.SetImpressions(state->ac2);
            _popupFilter.SetLastImpressionTime(ReadTime(state->lat2));
        }
        // With no item yet, AdvanceItem picks the first one.
        if (!campaign->ActiveItem) AdvanceItem(*campaign);
    } else {
        Logging::Trace(Logger(), "Campaign is NULL");
    }
    SaveFeatureState();
}

// An item that has given enough makes way for the next one, which begins without a pause.
void InGameRVGiftFeature::AdvanceItem(InGameRVGiftCampaign& campaign) {
    InGameRVGiftItem* item = campaign.ActiveItem;
    // An item stays until its rewards reach Cap: with a Cap of 3 it remains after the second and
    // gives way after the third. A campaign without items keeps a null ActiveItem, and FindOffer
    // then offers nothing.
    if (campaign.Items.empty() || (item && item->NumberOfImpressions < item->Cap)) return;
    // The turn goes round: of three items, the one at index 2 leads to (2 + 1) % 3 = 0. A single
    // item follows itself.
    const std::size_t next = item ? (static_cast<std::size_t>(item->Index) + 1) % campaign.Items.size() : 0;
    // Cleared so that the item has its full Cap again when its turn comes back.
    if (item) item->NumberOfImpressions = 0;
    campaign.ActiveItem = &campaign.Items[next];
    campaign.AdsWatchTime = campaign.AdsSkipTime = DateTime::min();
}

std::optional<InGameRVGiftFeatureState> InGameRVGiftFeature::GetFeatureState() {
    // With no active campaign there is nothing to store, and the level timer is left out too.
    if (!_active) return std::nullopt;
    const auto seconds = [](engine::PastTime time) {
        return DateTimeUtility::ToUnixTimestamp(time.original());
    };
    const InGameRVGiftItem* item = _active->ActiveItem;
    // Every field written here has to be read back into the same place. FetchAsync restores most
    // of them itself and leaves ac2 and lat2 to SetActive, which hands them to the popup filter.
    InGameRVGiftFeatureState state;
    state.cid = _active->Id();
    state.iid = item ? item->Id : 0;
    state.ac = item ? item->NumberOfImpressions : 0;
    state.ac2 = _popupFilter.Impressions();
    state.lat = seconds(_active->AdsWatchTime);
    state.lat2 = seconds(_popupFilter.LastImpressionTime());
    state.gst = seconds(_active->AdsSkipTime);
    state.ltf = seconds(_levelTimerFinish);
    state.noi = _active->NumberOfImpressions;
    state.fiid = seconds(_active->FirstImpressionInDay);
    state.bht = seconds(_active->BalloonHideTime);
    state.cpt = seconds(_active->PopupClosedTime);
    state.pcat = seconds(_active->PopupButtonCloseTime);
    return state;
}

// Offers ------------------------------------------------------------------------------------------------------------

double InGameRVGiftFeature::VideoValue() const {
    // Stays 0 when no ads feature is registered.
    double value = 0;
    if (const auto* ads = Context().ServiceProvider.Find<IAdsFeature>())
        ads->CanShowRewardedVideo(Placement, value);
    return value;
}

std::optional<InGameRVGiftFeature::Offer> InGameRVGiftFeature::FindOffer(bool asPopup) {
    if (!IsInitializedAndEnabled()) return std::nullopt;
    const DateTime now = engine::utcNow();
    // The current campaign is kept while its filter passes, even if another would now be chosen,
    // so its item and counts are not lost midway.
    if (!_active || !_active->Filter(now)) {
        const Segments::ItemTest<InGameRVGiftCampaign> isRunning = [now](const auto& campaign) {
            return campaign.Filter(now);
        };
        // If no campaign fits, SetActive clears the old one and the check below ends the request.
        SetActive(Segments::FilterOne(_campaigns, *Context().SegmentQueryable.Query(), isRunning), nullptr);
    }
    const auto* ads = Context().ServiceProvider.Find<IAdsFeature>();
    double value = 0;
    if (!_active || !_active->ActiveItem || !ads || !ads->CanShowRewardedVideo(Placement, value))
        return std::nullopt;
    const std::vector<InGameRvGiftRewardDto>& rewards = _active->ActiveItem->Rewards;
    // The search runs from the highest ecpm down and skips rewards meant for the other kind of
    // offer. With rewards at 0, 5 and 10 and a video worth 7, it passes over 10 and takes 5.
    const auto best = std::find_if(
        rewards.rbegin(), rewards.rend(),
        [&](const InGameRvGiftRewardDto& reward) { return reward.ecpm <= value && reward.sx2ap == asPopup; });
    // The reward is copied into the offer, so it can still be paid after the active campaign has
    // changed; Item remains a pointer into the campaign.
    return best == rewards.rend() ? std::nullopt : std::optional(Offer{_active->ActiveItem, *best, value});
}

bool InGameRVGiftFeature::HasPassed(const Wait& wait) {
    // Reads _active unchecked, so it may be called only after FindOffer has returned an offer.
    const TimeSpan passed = (_active->*wait.since).ago();
    const TimeSpan needed = TimeSpan::fromSeconds(static_cast<double>(wait.seconds));
    // The wait is over at the exact second: for 30 seconds, 30 passes and 29 does not.
    if (passed >= needed) return true;
    Logging::Debug(Logger(), std::string("Not able to show. Delay after ") + wait.what + " is not passed " +
                                 std::to_string(passed.totalSeconds()) + " / " +
                                 std::to_string(needed.totalSeconds()));
    return false;
}

std::optional<InGameRVGiftFeature::Offer> InGameRVGiftFeature::TryGetBalloonItem() {
    // Nothing is counted in this method; the day's count goes up in GiftItemShown.
    const auto offer = FindOffer(false);
    if (!offer) return std::nullopt;
    const InGameRVGiftCampaignDto& rules = _active->Config;
    if (!HasPassed({&InGameRVGiftCampaign::AdsWatchTime, rules.bt, "the last video"})) return std::nullopt;
    if (_active->NumberOfImpressions >= rules.c) {
        Logging::Debug(Logger(), "Not able to show. Day cap is reached.");
        return std::nullopt;
    }
    if (!HasPassed({&InGameRVGiftCampaign::BalloonHideTime, rules.bhc, "the previous balloon"}) ||
        !HasPassed({&InGameRVGiftCampaign::PopupClosedTime, rules.gvc, "the previous popup"}))
        return std::nullopt;
    Logging::Log(Logger(), Logging::LogLevel::Debug, {}, "Balloon impression: Ecpm={Value}",
                 offer->VideoValue);
    // Kept on the item for GetCloseButtonDelay, which has no offer at hand. The offer's own
    // pointer is const, so the write goes through ActiveItem.
    _active->ActiveItem->CloseButtonDelay = static_cast<float>(offer->Reward.cbd);
    return offer;
}

std::optional<InGameRVGiftFeature::Offer> InGameRVGiftFeature::TryGetPopupItem(bool isOutsideLevels) {
    const auto offer = FindOffer(true);
    if (!offer) return std::nullopt;
    const InGameRVGiftCampaignDto& rules = _active->Config;
    if (!HasPassed({&InGameRVGiftCampaign::BalloonHideTime, rules.gvc, "the previous balloon"}) ||
        !HasPassed({&InGameRVGiftCampaign::PopupButtonCloseTime, rules.pcac, "the close button"}))
        return std::nullopt;
    // MoveNext must be the last test, because it counts the popup as shown. A refusal after it
    // would use up one of the day's c2 popups for nothing.
    if ((isOutsideLevels && !rules.sx2) || !_popupFilter.MoveNext()) return std::nullopt;
    Logging::Log(Logger(), Logging::LogLevel::Debug, {},
                 "Popup impression: Ecpm={Value}, Filter={FilterState}", offer->VideoValue,
                 _popupFilter.ToString());
    _active->ActiveItem->CloseButtonDelay = static_cast<float>(offer->Reward.cbd);
    // Saved at once, since the filter has just moved on.
    SaveFeatureState();
    return offer;
}

float InGameRVGiftFeature::GetCloseButtonDelay() const {
    return _active && _active->ActiveItem ? _active->ActiveItem->CloseButtonDelay : 0;
}

// What becomes of them ----------------------------------------------------------------------------------------------

void InGameRVGiftFeature::GiftItemShown() {
    if (!_active) return;
    // The game may have been left open over midnight.
    const DateTime now = engine::utcNow();
    // After five balloons yesterday the count goes back to 0 here, then to 1 below, and this
    // moment becomes the start of the new day.
    if (_active->FirstImpressionInDay.date() != now.date()) _active->NumberOfImpressions = 0;
    if (_active->NumberOfImpressions++ == 0) _active->FirstImpressionInDay = now;
    SaveFeatureState();
}

// What was promised before the video is given also when the campaign has ended meanwhile.
Payout InGameRVGiftFeature::PayGift(const SkuBundle& reward, const Tracking::FunnelPtr& funnel) {
    const Payout payout = Pay(Inventory(), reward, {Tag(), Tag(), funnel, SkuTransactionFlags::Rv});
    // Balloons and popups count toward the same Cap, so either can bring the next item's turn.
    if (_active && _active->ActiveItem) {
        ++_active->ActiveItem->NumberOfImpressions;
        AdvanceItem(*_active);
    }
    SaveFeatureState();
    return payout;
}

Payout InGameRVGiftFeature::SetGiftReceived(const SkuBundle& reward, const Tracking::FunnelPtr& funnel) {
    _levelTimerFinish = DateTime::min();
    // Set before PayGift, because AdvanceItem may clear it there to let the next item begin
    // without a pause. Set afterwards, it would bring that pause back.
    if (_active) _active->AdsWatchTime = engine::utcNow();
    return PayGift(reward, funnel);
}

Payout InGameRVGiftFeature::SetGiftReceivedX2(const SkuBundle& reward, const Tracking::FunnelPtr& funnel) {
    // Leaves AdsWatchTime and the level timer alone, so a popup's video does not start the bt wait
    // for balloons.
    return PayGift(reward, funnel);
}

void InGameRVGiftFeature::SetLevelTimerFinish(DateTime time) {
    _levelTimerFinish = time;
    SaveFeatureState();
}

void InGameRVGiftFeature::SetTime(Time time) {
    if (!_active) return;
    // The pointer to member names which of the campaign's times to stamp, so the public setters
    // share this one body and each of them saves.
    _active->*time = engine::utcNow();
    SaveFeatureState();
}

Tracking::FunnelPtr InGameRVGiftFeature::SendIconClicked() const {
    // The same funnel goes into the event and back to the caller, who can pass it on to the
    // payment to tie the two together.
    const auto funnel = AppTools::CreateIconClicked(Context().AppInfo.GameModeId(), Tag());
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "icon_clicked");
    AddGameFunnel(event, &Context().AppInfo).AddFunnel(funnel).Send();
    return funnel;
}

}  // namespace Kestrova::Tillwick
