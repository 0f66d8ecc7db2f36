/*
 * Keeps one campaign of daily and general challenges running: it picks the campaigns that fit the
 * player's age in the game, restores and saves the active one, and has its lists refreshed.
 * Refreshing happens in OnUpdate, either because a flag was raised on enabling or at a campaign's
 * start, or because the day has changed. Campaigns and challenges call back here to book rewards
 * and to report what happened to them. Those reports go out as messages and analytics through
 * Tell, which also marks the state as changed.
 */
#include "challenges/center/challenge_center_feature.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "host/api/player_deeds.h"
#include "player/api/late_rewards.h"

namespace Kestrova::ChallengeCenter {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(ChallengeCenterConfig) {
    FIELD(c);
    MARK("tag", "challenge_center");
}
ENGINE_DESCRIBE(ChallengeCenterState) {
    FIELD(c);
}

ChallengeCenterFeature::ChallengeCenterFeature(Features::FeatureContext& context,
                                               std::unique_ptr<IChallengeCenterFactory> factory,
                                               Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, {.Tag = "ChallengeCenter", .ContentKey = "ChallengeCenter"}, 1000),
      AnalyticsAdapter(analytics, context.AppInfo),
      _factory(std::move(factory)) {}

std::unique_ptr<ChallengeCenterCampaign> ChallengeCenterFeature::CreateCampaign(
    const ChallengeCenterCampaignDto& config) {
    return std::make_unique<ChallengeCenterCampaign>(*this, config);
}

// Measures 24 hours from the installation and not a calendar day: installed at 18:00, the player
// still counts as new at 18:00 the next day, and no longer a second later.
bool ChallengeCenterFeature::IsFirstDay() const {
    return engine::utcNow() - Player().InstallTime() <= TimeSpan::fromDays(1);
}

// First-day campaigns and the others exclude each other: the flag dc must equal the answer of
// IsFirstDay, so one kind drops out when the other comes in.
std::vector<ChallengeCenterCampaign*> ChallengeCenterFeature::FilterCampaigns(DateTime now) {
    auto campaigns = AbstractFeature::FilterCampaigns(now);
    std::erase_if(campaigns,
                  [isFirstDay = IsFirstDay()](const auto* c) { return c->IsDefault() != isFirstDay; });
    return campaigns;
}

// Asks the base class directly, because the override above would hide these campaigns during the
// first day.
bool ChallengeCenterFeature::HasNonDefaultCampaigns() {
    return std::ranges::any_of(AbstractFeature::FilterCampaigns(Now()),
                               [](const auto* c) { return !c->IsDefault(); });
}

static LateReward OfChallenges(const SkuBundle& earned) {
    return {"challenges.center.title", "Challenges", earned};
}

Features::SavedCampaign ChallengeCenterFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<ChallengeCenterState>(state);
    if (!saved || !saved->c) return {};
    Features::SavedCampaign campaign = Saved(saved->c->cid, OfChallenges(saved->c->ow));
    // A campaign that has nothing more to give counts as not running. The order matters:
    // GetCampaign is only dereferenced when the first half is true.
    campaign.IsRunning = campaign.IsRunning && !GetCampaign(campaign.Id)->IsOver();
    return campaign;
}

std::optional<ChallengeCenterState> ChallengeCenterFeature::GetSerializableState() {
    if (!ActiveCampaign()) return std::nullopt;
    ChallengeCenterState state;
    state.c = ActiveCampaign()->GetSerializableState();
    return state;
}

void ChallengeCenterFeature::OnEnable() {
    AbstractFeature::OnEnable();
    // Only raises the flag; the refresh itself waits for the next OnUpdate.
    _isRefreshDue = true;
}

void ChallengeCenterFeature::OnUpdate() {
    // Not before all features are on their way: some challenges are about them. At midnight at once, so that what the player
    // does then counts for the new day.
    const bool isDue = std::exchange(_isRefreshDue, false);
    // The flag is already taken at this point, so without an active campaign the request is gone.
    // OnCampaignStarted raises it again for the next one.
    if (!ActiveCampaign() || (!isDue && !ActiveCampaign()->IsNewDay())) return;
    ActiveCampaign()->ContinueChallenges();
    ActiveCampaign()->RefreshDailyChallenges();
    ActiveCampaign()->RefreshGeneralChallenges();
    SetChangedAndDirty();
}

bool ChallengeCenterFeature::Pay(SkuBundle& reward, const char* sender, const FunnelPtr& funnel) {
    SetChangedAndDirty();
    // Filters the caller's own bundle, so he reads from it what was really booked. A bundle that
    // is empty after that counts as paid and doesn't reach the inventory.
    reward = reward.Filtered();
    return reward.IsEmpty() || Inventory().Add(reward, {"challenge_center", sender, funnel});
}

void ChallengeCenterFeature::HandOver(const SkuBundle& earned) {
    AbstractFeature::HandOver(OfChallenges(earned));
}

// Those who hear of it can't disturb a challenge.
template <class Call>
void ChallengeCenterFeature::Tell(const char* name, Call call) {
    // The steps of a call run in order, and an exception ends them: if a listener throws, the
    // analytics event behind the message isn't sent. The state is marked as changed in both cases.
    try {
        call();
    } catch (...) {
        LogFailure(name, engine::Error::current());
    }
    SetChangedAndDirty();
}

void ChallengeCenterFeature::OnCampaignStarted(ChallengeCenterCampaign& campaign) {
    Messenger().Send(ChallengeCenterCampaignStartedMessage(campaign));
    _isRefreshDue = true;
}

void ChallengeCenterFeature::OnCampaignCompleted(ChallengeCenterCampaign& campaign) {
    Messenger().Send(ChallengeCenterCampaignCompletedMessage(campaign));
}

void ChallengeCenterFeature::ChallengeActivated(ChallengeCenterChallenge& challenge,
                                                const FunnelPtr& funnel) {
    Tell("OnChallengeActivated", [&] {
        Messenger().Send(ChallengeCenterChallengeActivatedMessage(challenge));
        AnalyticsAdapter.SendChallengeStarted(challenge, funnel);
    });
}

// Some challenges count this very message, such as those for completing other challenges. One
// report can therefore lead to another before the first has returned.
void ChallengeCenterFeature::ChallengeProgressChanged(ChallengeCenterChallenge& challenge,
                                                      const FunnelPtr& funnel) {
    Tell("OnChallengeProgressChanged", [&] {
        Messenger().Send(ChallengeCenterProgressChangedMessage(challenge, funnel));
        AnalyticsAdapter.SendChallengeProgressed(challenge, funnel);
    });
}

void ChallengeCenterFeature::ChallengeCompleted(const ChallengeCenterChallenge& challenge,
                                                const FunnelPtr& funnel) {
    // Analytics gets the end of a challenge in either case: one exchanged at 3 of 5 is reported
    // there, but sends no deed.
    Tell("OnChallengeCompleted", [&] {
        AnalyticsAdapter.SendChallengeCompleted(challenge, funnel);
        // One that was exchanged, or whose time was up, has ended as well.
        if (challenge.Progress() >= challenge.MaxProgress())
            Messenger().Send(Tillwick::PlayerDeedMessage(Tillwick::PlayerDeed::ChallengeCompleted, funnel));
    });
}

void ChallengeCenterFeature::ChallengeRewardCollected(ChallengeCenterChallenge& challenge,
                                                      const SkuBundle& reward, const FunnelPtr& funnel) {
    Tell("OnChallengeRewardCollected", [&] {
        Messenger().Send(ChallengeCenterRewardCollectedMessage(challenge, reward));
        AnalyticsAdapter.SendChallengeRewardCollected(challenge, funnel);
    });
}

void ChallengeCenterFeature::ChallengeSkipped(const ChallengeCenterChallenge& challenge,
                                              const FunnelPtr& funnel) {
    Tell("OnChallengeSkipped", [&] { AnalyticsAdapter.SendChallengeSkipped(challenge, funnel); });
}

// CompleteAllDailyChallengesChallenge listens to this message and goes back to zero, so it has to
// go out whenever a new day's list begins.
void ChallengeCenterFeature::DailyChallengesReset(ChallengeCenterCampaign& campaign) {
    Tell("OnDailyChallengesReset",
         [&] { Messenger().Send(ChallengeCenterDailyChallengesResetMessage(campaign)); });
}

}  // namespace Kestrova::ChallengeCenter
