/*
 * Counts points for words, tasks and choices and adds them to the inventory. Points for words
 * gather in a transaction that BeginLevel opens and EndLevel commits or rolls back, while those
 * for tasks and choices are added at once. On commit the campaign reports the level's counts,
 * applies the subscriber factor and hands the sum to the feature. The feature also sets aside
 * points that the lobby is to show later, until TakeUnseen fetches them.
 */
#include "rewards/points/brilliance_points_feature.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/api/analytics_event.h"
#include "engine/base/type_builder.h"
#include "host/api/service_provider.h"
#include "store/api/vip_benefits.h"

namespace Kestrova::Tillwick {

using Tracking::FunnelPtr;

ENGINE_DESCRIBE(BrilliancePointsCampaignDto) {
    FIELD(ppw);
    FIELD(si);
    FIELD(ppt);
    FIELD(ppcc);
    FIELD(ppec);
}
ENGINE_DESCRIBE(BrilliancePointsConfig) {
    FIELD(c);
    MARK("tag", "brilliance_points");
}
ENGINE_DESCRIBE(BrilliancePointsState) {
    FIELD(ba);
}
ENGINE_DESCRIBE(BrilliancePointsCampaignState) {}

namespace {

// Zero and negative values both mean the default, so the configuration can't switch a kind of
// points off: PointsOr(0, 2) is 2 and PointsOr(5, 2) is 5.
int PointsOr(int configured, int usual) {
    return configured > 0 ? configured : usual;
}

}  // namespace

BrilliancePointsCampaign::BrilliancePointsCampaign(BrilliancePointsFeature& feature,
                                                   const BrilliancePointsCampaignDto& config)
    : FeatureCampaign(feature, config),
      _feature(feature),
      _pointsPerWord(PointsOr(config.ppw, 1)),
      _streakBonus(PointsOr(config.si, 1)),
      _pointsPerTask(PointsOr(config.ppt, 1)),
      _pointsPerChoice0(PointsOr(config.ppcc, 1)),
      _pointsPerChoice1(PointsOr(config.ppec, 2)),
      _transactions(feature.Logger(), *this) {}

int BrilliancePointsCampaign::AddPointsForWord(int streakIndex, const FunnelPtr& funnel) {
    // With the defaults of 1 and 1, the fourth word in a row has index 3 and earns 1 + 3 = 4
    // points. A negative index counts as 0.
    const int extra = _streakBonus * std::max(0, streakIndex), points = _pointsPerWord + extra;
    _level.basePoints += _pointsPerWord;
    _level.extraPoints += extra;
    ++_level.words;
    _level.highestStreak = std::max(_level.highestStreak, streakIndex);
    // The transaction refuses the points when no level is open; they are then added straight away
    // instead of being lost.
    if (!_transactions.TryAddItems(levelTag, points))
        _feature.AddPoints(SkuItem(SkuId::Brilliance, points), funnel);
    return points;
}

// Bypasses the transaction, so these points stay even if the running level is lost, and the
// subscriber factor isn't applied to them.
int BrilliancePointsCampaign::AddAtOnce(const char* source, int points, const FunnelPtr& funnel) {
    _feature.AddPoints(SkuItem(SkuId::Brilliance, points), funnel);
    _feature.PointsAwardedEvent(source, points).Send();
    return points;
}

void BrilliancePointsCampaign::BeginLevel(const FunnelPtr& funnel) {
    _level = {};
    // What an earlier level has left open is lost with it.
    _transactions.Reset();
    _transaction =
        _transactions.BeginTransaction(levelTag, funnel ? funnel : std::make_shared<Tracking::Funnel>());
}

void BrilliancePointsCampaign::EndLevel(bool won, const FunnelPtr&) {
    // Taken out of the member first, so a second EndLevel finds nothing to commit.
    const Features::FeatureTransactionPtr transaction = std::exchange(_transaction, nullptr);
    if (transaction) won ? transaction->Commit() : transaction->Rollback();
    // Cleared only after the commit, since OnTransactionCommit reads these counts for its event.
    _level = {};
}

void BrilliancePointsCampaign::OnDeactivate(engine::DateTime now) {
    FeatureCampaign::OnDeactivate(now);
    _transaction = nullptr;
    _transactions.Reset();
}

void BrilliancePointsCampaign::OnTransactionCommit(const std::string& tag, std::int32_t points,
                                                   const FunnelPtr& funnel) {
    if (points < 1) return;
    const SkuBundle earned{SkuItem(SkuId::Brilliance, points)};
    // The event carries the points as earned, before the subscriber factor; the inventory may get
    // more.
    _feature.PointsAwardedEvent(tag, points)
        .AddParameter("level_base_points", _level.basePoints)
        .AddParameter("level_extra_points", _level.extraPoints)
        .AddParameter("level_words_found", _level.words)
        .AddParameter("level_word_in_streaks_cnt", 0)
        .AddParameter("level_highest_streak", _level.highestStreak)
        .Send();
    _feature.AddPoints(tag == levelTag ? _feature.ApplyRewardModifiers(earned) : earned, funnel);
}

// The feature -------------------------------------------------------------------------------------------------------

bool BrilliancePointsFeature::AddPoints(const SkuBundle& points, const FunnelPtr& funnel) {
    if (!Inventory().Add(points, {"BrilliancePoints", Tag(), funnel})) return false;
    // One call of DisableLobbyUpdates holds back one successful addition; a failed one has
    // returned above and leaves the flag set.
    if (std::exchange(_isLobbyHeldBack, false)) {
        _unseen += points.GetSkuAmount(SkuId::Brilliance);
        // The old object is let go before its successor is made, as the new one covers the whole
        // sum: with 5 unseen and 3 added it stands for 8, and both together would count the 5
        // twice.
        _onItsWay.reset();
        _onItsWay = std::make_shared<RewardOnItsWay>(SkuBundle{SkuItem(SkuId::Brilliance, _unseen)});
    }
    SetChanged();
    return true;
}

BrilliancePointsFeature::Unseen BrilliancePointsFeature::TakeUnseen() {
    if (_unseen == 0) return {};
    // Sum and object leave together, so a second call answers empty.
    return {SkuBundle{SkuItem(SkuId::Brilliance, std::exchange(_unseen, 0))},
            std::exchange(_onItsWay, nullptr)};
}

Analytics::AnalyticsEventBuilder BrilliancePointsFeature::PointsAwardedEvent(const std::string& source,
                                                                             int points) const {
    return GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(),
                           "genius_points_awarded")
        .AddParameter("source", source)
        .AddParameter("points_awarded", points)
        .AddParameter("level", Player().Level());
}

SkuBundle BrilliancePointsFeature::ApplyRewardModifiers(const SkuBundle& points) const {
    SkuBundle reward = points.Filtered();
    auto* vip = Context().ServiceProvider.Find<IVipBenefitsFeature>();
    const float factor = vip ? vip->BrilliancePointsMultiplier() : 1;
    // Only the surplus over the plain points. At a factor of 1.5, 5 points give 2.5 extra, rounded
    // to 2, so 7 in all; 7 points give 3.5, rounded to 4, so 11.
    const float extra = (factor - 1) * static_cast<float>(reward.GetSkuAmount(SkuId::Brilliance));
    // Halves go to the even neighbour.
    if (factor > 1)
        reward.Add(SkuId::Brilliance, static_cast<std::int64_t>(std::nearbyint(static_cast<double>(extra))));
    return reward;
}

engine::Task<void> BrilliancePointsFeature::FetchAsync(std::optional<BrilliancePointsState> state,
                                                       engine::CancelToken token) {
    _balanceAdjusted = true;
    // Also who has nothing to be given is settled: otherwise he would get it later, for levels that have paid already.
    if (!state || !state->ba) {
        // One point for each level of the player, so level 40 gets 40. Goes to the inventory
        // directly and not through AddPoints, so it never shows up as unseen.
        Inventory().Add(SkuItem(SkuId::Brilliance, Player().Level()), {"BrilliancePoints", Tag(), nullptr});
        SetChangedAndDirty();
    }
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

std::optional<BrilliancePointsState> BrilliancePointsFeature::GetSerializableState() {
    // Before FetchAsync has run there is nothing to save: writing the mark too early would cost
    // the player his starting points.
    if (!_balanceAdjusted) return std::nullopt;
    BrilliancePointsState state;
    state.ba = true;
    return state;
}

}  // namespace Kestrova::Tillwick
