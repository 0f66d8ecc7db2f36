/*
 * Keeps promotions of different features apart, by time and by the levels started since the last
 * one that was let through. Both TryUpdate overloads consult TryPass only when the trigger or
 * filter reports that it would fire, and advance it unless TryPass refuses. The record of the last
 * pass is shared by all feature tags, so one feature's promotion holds back the others'.
 */
#include "store/features/promo_global_cooldown_feature.h"

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/impression_filter.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(PromoGlobalCooldownCampaignState) {}
ENGINE_DESCRIBE(PromoGlobalCooldownState) {}

PromoGlobalCooldownFeature::PromoGlobalCooldownFeature(Features::FeatureContext& context)
    : AbstractFeature(context, {.Tag = "PromoGlobalCooldown", .AnalyticsTag = "promo_global_cooldown"}, -1) {
    _levelStarted = Messaging::Messenger::Default().Register<LevelStartedMessage>(
        [this](const LevelStartedMessage&) { ++_levelStartedCount; });
}

bool PromoGlobalCooldownFeature::TryUpdate(const std::string& featureTag, Features::FeatureTrigger& trigger) {
    // A refused trigger isn't advanced. One that wouldn't fire is still updated, but starts no
    // cooldown.
    if (trigger.WillUpdate() && !TryPass(featureTag, trigger.Id())) return false;
    return trigger.TryUpdate();
}

bool PromoGlobalCooldownFeature::TryUpdate(const std::string& featureTag, const std::string& triggerId,
                                           Filters::ImpressionFilter& filter) {
    if (filter.Peek() && !TryPass(featureTag, triggerId)) return false;
    return filter.MoveNext();
}

bool PromoGlobalCooldownFeature::TryPass(const std::string& featureTag, const std::string& triggerId) {
    const PromoGlobalCooldownCampaign* campaign = TryGetCampaign();
    // Such a pass isn't recorded.
    if (!campaign) return true;
    const engine::DateTime now = engine::utcNow();
    if (_lastTrigger) {
        const engine::TimeSpan timeLeft =
            std::max(_lastTrigger->Time + campaign->TimeCooldown - now, engine::TimeSpan::zero());
        // After a pass at count 5 with a cooldown of 3 levels, count 6 gives 5 + 3 - 6 = 2 left,
        // and count 8 gives 0.
        const std::int32_t levelStartsLeft =
            std::max(_lastTrigger->LevelStartCounter + campaign->LevelStartsCooldown - _levelStartedCount, 0);
        // Both waits must have run out. A refusal leaves _lastTrigger as it was, so repeated
        // attempts don't prolong the cooldown.
        if (timeLeft > engine::TimeSpan::zero() || levelStartsLeft > 0) {
            Logging::Log(
                Logger(), Logging::LogLevel::Information, {},
                "The trigger {0} for {1} was not activated because of the cooldown. Time left={2}, Level "
                "starts left={3}.",
                triggerId, featureTag, timeLeft, levelStartsLeft);
            return false;
        }
    }
    _lastTrigger = {now, _levelStartedCount};
    Logging::Log(Logger(), Logging::LogLevel::Trace, {}, "The trigger {0} for {1} was activated.", triggerId,
                 featureTag);
    return true;
}

}  // namespace Kestrova::Tillwick
