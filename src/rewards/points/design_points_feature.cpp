/*
 * Keeps a bar of points that lasts a limited time and gives out the gifts along it. FetchAsync
 * settles on a campaign, and TimeLeft starts and renews its bar, so asking for the time can change
 * the state. Points come in through the inventory: its ItemAwarded event leads to OnPointsAwarded,
 * for those of CommitSelection as for those from elsewhere, and _state.dpc is the bar's own count.
 * TakeReward then gives one reached gift at each call. Gifts that were reached but not taken go to
 * HandOver when the bar is reset.
 */
#include "rewards/points/design_points_feature.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "host/api/messages.h"
#include "player/api/late_rewards.h"
#include "player/api/payout.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(DesignPointsProgressRewardDto) {
    FIELD(prid);
    FIELD(pp);
    FIELD(prt);
    FIELD(rUrl);
    FIELD(reward);
}
ENGINE_DESCRIBE(DesignPointsItemDto) {
    FIELD(iid);
    FIELD(ip);
    FIELD(reward);
}
ENGINE_DESCRIBE(DesignPointsCampaignDto) {
    FIELD(iconUrl);
    FIELD(mpc);
    FIELD(pr);
    FIELD(pi);
}
ENGINE_DESCRIBE(DesignPointsConfig) {
    FIELD(c);
    MARK("tag", "designPoints");
}
ENGINE_DESCRIBE(DesignPointsFeatureState) {
    FIELD(cId);
    FIELD(dpc);
    FIELD(dpfo);
    FIELD(offerEnd);
    FIELD(paid);
    FIELD(ow);
}

// In whole points for each percent, where there are any.
int DesignPointsCampaign::PointsFor(int percents) const {
    // The full bar is answered first, so that rounding can't shorten it. With mpc 250 a percent is
    // 2 points: 50 percent need 100 and 99 need 198, but 100 need all 250. With mpc 60 the
    // division comes last, and 50 percent need 30.
    if (percents == Full) return Config.mpc;
    return Config.mpc >= Full ? percents * (Config.mpc / Full) : percents * Config.mpc / Full;
}

DesignPointsFeature::DesignPointsFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("DesignPointsFeature")) {
    _subscriptions.push_back(Inventory().ItemAwarded.subscribe([this](const SkuItemAwardedEventArgs& award) {
        if (award.Sku == SkuId::DesignPoint) OnPointsAwarded(static_cast<int>(award.SkuAmount), award.Funnel);
    }));
    _subscriptions.push_back(
        Inventory().ItemConsumed.subscribe([this](const SkuItemConsumedEventArgs& consumed) {
            // The bar follows the inventory downwards too, but not below zero: with 10 points on
            // it, 15 consumed leave 0. Gifts already paid stay in _state.paid, so winning the
            // points back doesn't give them twice.
            if (consumed.Sku != SkuId::DesignPoint || !_current) return;
            _state.dpc = std::max(0, _state.dpc - static_cast<int>(consumed.SkuAmount));
            SaveFeatureState();
        }));
}

engine::Task<void> DesignPointsFeature::InitializeAsync(std::shared_ptr<const DesignPointsConfig> config,
                                                        engine::CancelToken) {
    if (!config || config->c.empty())
        Logging::Warning(Logger(), "[" + Tag() + "] config.campaigns is NULL or Empty!");
    // A missing config gives an empty list here, and so no campaigns. OnPointsAwarded divides by
    // mpc and relies on this loop to keep out zero.
    for (const auto& record : config ? config->c : std::vector<DesignPointsCampaignDto>()) {
        // A bar without a length can't be filled.
        if (record.mpc > 0) _campaigns.push_back(std::make_unique<DesignPointsCampaign>(*this, record));
    }
    co_return;
}

engine::Task<void> DesignPointsFeature::FetchAsync(std::optional<DesignPointsFeatureState> state,
                                                   engine::CancelToken) {
    const Segments::ItemTest<DesignPointsCampaign> isRunning =
        [now = engine::utcNow()](const auto& campaign) { return campaign.IsItsTime(now); };
    _state = {};
    _current = nullptr;
    for (const auto& campaign : _campaigns) {
        // A saved campaign is kept as long as its time runs. Segments aren't asked here, so a
        // player who has left them keeps the points, though CurrentCampaign then answers null.
        if (state && campaign->Id() == state->cId && isRunning(*campaign)) _current = campaign.get();
    }
    if (_current) {
        Logging::Info(Logger(),
                      engine::format("[{0}]: Found already started Campaign: \"ID={1}\" - setuped as current",
                                     {Tag(), _current->Id()}));
        _state = *state;
    } else {
        // Nothing saved fits, so the state stays empty but for the new id. No campaign at all is
        // possible too, and leaves _current null.
        _current = Segments::FilterOne(_campaigns, *Context().SegmentQueryable.Query(), isRunning);
        if (_current) _state.cId = _current->Id();
        SaveFeatureState();
    }
    // Called for its effect, once _current and _state are both set: a new campaign has offerEnd 0
    // and gets its first bar, and a bar that ran out since the last save is closed.
    TimeLeft();
    co_return;
}

std::optional<DesignPointsFeatureState> DesignPointsFeature::GetFeatureState() {
    if (!_current) return std::nullopt;
    // The sum is put into a copy and counted afresh from the points and paid gifts. CampaignIn can
    // then tell what a saved bar owes even if its campaign is no longer in the config.
    DesignPointsFeatureState state = _state;
    state.ow = UntakenSum();
    return state;
}

const DesignPointsCampaign* DesignPointsFeature::CurrentCampaign() const {
    // Stricter than _current, which stays set when the time is over or the segments no longer
    // match. Time and segments are tested at each call, so a caller can get null after an earlier
    // call gave a campaign.
    if (!IsInitializedAndEnabled() || !_current) return nullptr;
    const DateTime now = engine::utcNow();
    return _current->IsItsTime(now) && Context().SegmentQueryable.Query()->ContainsAny(_current->Segments())
               ? _current
               : nullptr;
}

// The bar's time ----------------------------------------------------------------------------------------------------

// Of one that begins now.
static DateTime LatestEnd(const DesignPointsCampaign& campaign) {
    // A bar can't outlast its campaign: one of three days, begun two days before the end, gets
    // two. Without a duration it lasts until the campaign ends.
    const TimeSpan lasts = campaign.Duration();
    return lasts > TimeSpan::zero() ? std::min(engine::utcNow() + lasts, campaign.EndTime())
                                    : campaign.EndTime();
}

TimeSpan DesignPointsFeature::TimeLeft() {
    const DateTime now = engine::utcNow();
    if (!_current || now >= _current->EndTime()) return TimeSpan::zero();
    const DateTime latest = LatestEnd(*_current);
    const DateTime end = DateTime::fromUnixSeconds(_state.offerEnd);
    // The time left is never more than a bar begun now would have. If offerEnd is five days off
    // after a change of the clock and bars last three, the answer is three days.
    if (now < end) return std::min(end, latest) - now;
    // The old bar is closed before the new end is set and saved. An offerEnd of 0 lands here as
    // well, which is how a first bar begins.
    ResetCurrentOffer();
    _state.offerEnd = latest.toUnixSeconds();
    SaveFeatureState();
    return latest - now;
}

// Reached gifts that aren't paid yet, in the order of the config. Needs _current to be set. The
// pointers lead into the campaign's own Config, so changes to _state.paid don't disturb them.
std::vector<const DesignPointsProgressRewardDto*> DesignPointsFeature::Untaken() const {
    std::vector<const DesignPointsProgressRewardDto*> untaken;
    for (const DesignPointsProgressRewardDto& reward : _current->Config.pr) {
        if (!IsPaid(reward) && _state.dpc >= _current->PointsFor(reward.pp)) untaken.push_back(&reward);
    }
    return untaken;
}

SkuBundle DesignPointsFeature::UntakenSum() const {
    SkuBundle sum;
    for (const DesignPointsProgressRewardDto* reward : Untaken()) sum.Add(reward->reward);
    return sum;
}

static LateReward OfDesign(const SkuBundle& earned) {
    return {"design_points.title", "Farm design", earned};
}

Features::SavedCampaign DesignPointsFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<DesignPointsFeatureState>(state);
    if (!saved) return {};
    // Each of its bars has a time of its own. Clocks are put right by a few minutes now and then.
    const TimeSpan slack = TimeSpan::fromHours(1);
    const DateTime now = engine::utcNow(), end = DateTime::fromUnixSeconds(saved->offerEnd);
    const auto campaign = std::ranges::find_if(_campaigns, [&](const auto& each) {
        return each->Id() == saved->cId && each->IsItsTime(now) && now < end;
    });
    const bool isRunning = campaign != _campaigns.end();
    // The last value is true for a running bar that ends over an hour later than one begun now
    // could. With bars of 24 hours, an end 26 hours off gives true and 24 and a half gives false.
    // isRunning has to be tested first, as campaign may be the end of the list.
    return {saved->cId, isRunning, OfDesign(saved->ow), isRunning && end > LatestEnd(**campaign) + slack};
}

// Marks the gifts as paid without paying them, so that neither TakeReward nor UntakenSum counts
// them again.
void DesignPointsFeature::SetReachedTaken() {
    for (const DesignPointsProgressRewardDto* reward : Untaken()) _state.paid.push_back(reward->prid);
}

void DesignPointsFeature::ResetCurrentOffer() {
    // Has to come first: the sum is worked out from dpc and paid, which are cleared below. The end
    // of the bar and the saving are left to the caller.
    HandOver(OfDesign(UntakenSum()));
    Inventory().Reset(SkuId::DesignPoint, {Tag(), Tag()});
    _state.dpc = _state.dpfo = 0;
    _state.paid.clear();
    RaiseChanged();
}

// Points ------------------------------------------------------------------------------------------------------------

SkuBundle DesignPointsFeature::CommitSelection(int designItemId, const FunnelPtr& funnel, int choiceId,
                                               int choiceCost, bool isRechoice) {
    const DesignPointsCampaign* campaign = CurrentCampaign();
    if (!campaign) return {};
    const auto& items = campaign->Config.pi;
    const auto item = std::ranges::find(items, designItemId, &DesignPointsItemDto::iid);
    if (item == items.end()) {
        Logging::Error(Logger(), "[" + Tag() + "] " + std::to_string(designItemId) + " not found");
        return {};
    }
    // Set before the points are added, because OnPointsAwarded reads both the choice and the flag
    // while Add runs. The flag keeps these points out of dpfo.
    _lastChoice = {choiceId, choiceCost, isRechoice};
    _isPointsFromChoices = true;
    Inventory().Add(SkuItem(SkuId::DesignPoint, item->ip), {Tag(), Tag(), funnel});
    _isPointsFromChoices = false;
    const SkuBundle extra = item->reward.Filtered();
    // The points stay even when the extra isn't paid. The answer is then empty, so the caller
    // shows nothing that wasn't given.
    return Pay(Inventory(), extra, {Tag(), Tag(), funnel}) == Payout::Paid ? extra : SkuBundle();
}

void DesignPointsFeature::OnPointsAwarded(int amount, const FunnelPtr& funnel) {
    if (!_current) return;
    const DesignPointsCampaignDto& config = _current->Config;
    if (!_isPointsFromChoices) _state.dpfo += amount;
    // Points beyond a full bar are cut off: 90 of 100 and 30 more make 100. dpfo and the event's
    // amount still count all 30.
    _state.dpc = std::clamp(_state.dpc + amount, 0, config.mpc);
    SaveFeatureState();
    const float percent = static_cast<float>(_state.dpc) / static_cast<float>(config.mpc) * 100;
    // Sent below as one more than the gifts reached: 60 of 200 points are 30 percent, so with
    // gifts at 25 and 50 the event says 2.
    const auto reached = std::ranges::count_if(
        config.pr, [percent](const auto& reward) { return static_cast<float>(reward.pp) <= percent; });
    const std::string source = funnel && funnel->Source ? *funnel->Source : std::string();
    // The funnel's id goes only to the parameter of its own source, and the others get the text
    // "null". A source that matches a place also means that funnel isn't null.
    const auto idFrom = [&](std::string_view place) {
        return source == place ? funnel->Id() : std::string("null");
    };
    GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "design_pts_awarded")
        .AddParameter("segment", AppTools::ToCsvString(_current->Segments()))
        .AddParameter("amount", amount)
        .AddParameter("source", source)
        .AddParameter("multiplier", 1)
        .AddParameter("campaign_id", _current->Id())
        .AddParameter("bar_id", 1)
        .AddParameter("bar_max_pts", config.mpc)
        .AddParameter("bar_progress", 1 + reached)
        .AddParameter("choice_id", _lastChoice.id)
        .AddParameter("is_rechoice", _lastChoice.isRechoice)
        .AddParameter("choice_cost", _lastChoice.cost)
        .AddParameter("trail", idFrom("Trail"))
        .AddParameter("gae", idFrom("Gae"))
        .AddParameter("quest", idFrom("Quest"))
        .AddParameter("current_pts", _state.dpc)
        .Send();
    RaiseChanged();
}

void DesignPointsFeature::ForgetOffers() {
    _state.dpfo = 0;
    SaveFeatureState();
}

bool DesignPointsFeature::IsPaid(const DesignPointsProgressRewardDto& reward) const {
    return std::ranges::find(_state.paid, reward.prid) != _state.paid.end();
}

std::optional<DesignPointsFeature::Milestone> DesignPointsFeature::TakeReward(const FunnelPtr& funnel) {
    const DesignPointsCampaign* campaign = CurrentCampaign();
    if (!campaign) return std::nullopt;
    for (const DesignPointsProgressRewardDto& reward : campaign->Config.pr) {
        if (IsPaid(reward) || _state.dpc < campaign->PointsFor(reward.pp)) continue;
        const SkuBundle bundle = reward.reward.Filtered();
        // Nothing is marked when paying fails, so a later call tries the same gift again.
        if (Pay(Inventory(), bundle, {Tag(), Tag(), funnel}) == Payout::Failed) return std::nullopt;
        _state.paid.push_back(reward.prid);
        // The last gift is already in paid, so the reset doesn't hand it over again. Reached gifts
        // listed after it do go to HandOver. With offerEnd at 0, TimeLeft begins the next bar at
        // once if the campaign still has time.
        if (reward.pp == DesignPointsCampaign::Full) {
            ResetCurrentOffer();
            _state.offerEnd = 0;
            TimeLeft();
            Messenger().Send(DesignPointsBarCompletedMessage());
        }
        SaveFeatureState();
        return Milestone{reward.pp, bundle};
    }
    return std::nullopt;
}

}  // namespace Kestrova::Tillwick
