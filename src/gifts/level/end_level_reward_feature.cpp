/*
 * Hands out a bonus at fixed level intervals, for one campaign at a time. InitializeAsync picks
 * the campaign, FetchAsync then takes over the saved progress if it belongs to that campaign, and
 * TryTakeReward works from both, so the calls have to come in this order. Progress is a remaining
 * count, the level from which the interval runs and the level of the last payment.
 */
#include "gifts/level/end_level_reward_feature.h"

#include "core/api/logging.h"
#include "core/api/utilities.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(EndLevelRewardCampaignDto) {
    FIELD(ch);
    FIELD(c);
    FIELD(imp);
    FIELD(rw);
}
ENGINE_DESCRIBE(EndLevelRewardConfig) {
    FIELD(c);
    MARK("tag", "endLevelReward");
}
ENGINE_DESCRIBE(EndLevelRewardFeatureState) {
    FIELD(cid);
    FIELD(sid);
    FIELD(cap);
    FIELD(l);
    FIELD(lcl);
}

EndLevelRewardFeature::EndLevelRewardFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("EndLevelRewardFeature")) {}

engine::Task<void> EndLevelRewardFeature::InitializeAsync(std::shared_ptr<const EndLevelRewardConfig> config,
                                                          engine::CancelToken) {
    using DateTimeUtility::FromUnixTimestamp;
    _campaign.reset();
    if (!config) co_return;
    const engine::DateTime now = engine::utcNow();
    const Segments::SegmentQueryPtr query = Context().SegmentQueryable.Query();
    for (const EndLevelRewardCampaignDto& campaign : config->c) {
        // The window includes its start and excludes its end.
        if (now < FromUnixTimestamp(campaign.st, engine::DateTime::min()) ||
            now >= FromUnixTimestamp(campaign.et, engine::DateTime::max())) {
            Logging::Info(Logger(), "[" + Tag() + "] date not available for user for campaign with id: " +
                                        std::to_string(campaign.id));
        } else if (!campaign.s.empty() && query->ContainsAny(campaign.s)) {
            // Only a campaign with an entry in s gets here, and FetchAsync relies on that when it
            // reads s.front().
            _campaign = campaign;
            break;
        }
    }
}

engine::Task<void> EndLevelRewardFeature::FetchAsync(std::optional<EndLevelRewardFeatureState> state,
                                                     engine::CancelToken) {
    _state.reset();
    if (!_campaign) co_return;
    const bool holds = state && state->cid == _campaign->id && state->sid == _campaign->s.front() &&
                       state->cap != -1 && state->l != -1;
    if (holds) {
        _state = state;
        co_return;
    }
    _state.emplace();
    _state->cid = _campaign->id;
    _state->sid = _campaign->s.front();
    _state->cap = _campaign->c;
    SaveFeatureState();
}

bool EndLevelRewardFeature::IsXPlayerLevelsPassed() const {
    // With l = 10 and imp = 5 this holds at levels 10, 15 and 20. With imp at 0 only level 10
    // counts, and the modulo is not reached.
    const int since = Player().Level() - _state->l;
    return since == 0 || (_campaign->imp > 0 && since % _campaign->imp == 0);
}

std::optional<EndLevelReward> EndLevelRewardFeature::TryTakeReward() {
    if (!IsInitializedAndEnabled() || !_campaign || !_state) return std::nullopt;
    // The first request fixes l, which makes the distance 0, so a campaign with cap left pays at
    // once.
    if (_state->l == -1) _state->l = Player().Level();
    // lcl stops a second payment on the same level.
    if (_state->cap < 1 || _state->lcl == Player().Level() || !IsXPlayerLevelsPassed()) return std::nullopt;
    --_state->cap;
    _state->lcl = Player().Level();
    SaveFeatureState();
    return EndLevelReward{_campaign->rw, _campaign->ch};
}

}  // namespace Kestrova::Tillwick
