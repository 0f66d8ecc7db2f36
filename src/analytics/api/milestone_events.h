#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/api/analytics_event.h"
#include "data/api/configuration.h"
#include "engine/base/enum.h"

// Events that mark how far a player has come. Many exist for the attribution service, which knows an event by
// its name alone: there the threshold is part of the name, such as "coins_spent_800". Senders with a
// threshold say nothing when the number isn't one of theirs, so callers pass each new count.

namespace Kestrova::Analytics::Events {

using Names = std::vector<std::string>;

namespace AdsRewardedEvent {
void SendAdsRewarded(IAnalyticsEventLogger& analytics);
}

namespace BoosterUsedEvent {
void SendBoosterUsed(IAnalyticsEventLogger& analytics, const std::optional<std::string>& boosterType,
                     int boostersUsed);
void SendSpecificBoosterAmountUsed(IAnalyticsEventLogger& analytics, int boostersUsed);
Names GetAdditionalEventNames();
}  // namespace BoosterUsedEvent

namespace CoinsSpentEvent {
void SendCoinsSpent(IAnalyticsEventLogger& analytics, std::int64_t coinsSpent);
// Of the largest threshold that has been reached, each time.
void SendSpecificCoinsSpent(IAnalyticsEventLogger& analytics, std::int64_t coinsSpent);
Names GetAdditionalEventNames();
}  // namespace CoinsSpentEvent

namespace FirstLevelPassedEvent {
void SendFirstLevelPassed(IAnalyticsEventLogger& analytics);
}

namespace FirstPurchaseEvent {
void SendFirstPurchase(IAnalyticsEventLogger& analytics, const std::optional<engine::Decimal>& usdPrice);
}

namespace InterstitialsWatchedEvent {
void SendInterstitialWatchedEvents(IAnalyticsEventLogger& analytics, int impressions);
Names GetEventNames();
}  // namespace InterstitialsWatchedEvent

namespace RewardedVideoWatchedEvent {
void SendRewardedVideoWatchedEvents(IAnalyticsEventLogger& analytics, int impressions);
Names GetEventNames();
}  // namespace RewardedVideoWatchedEvent

namespace LevelCompletedEvent {
void SendLevelInSessionCompleted(IAnalyticsEventLogger& analytics, int levelsCompleted);
Names GetEventNames();
}  // namespace LevelCompletedEvent

// How the configured levels count beside the built-in ones.
ENGINE_ENUM(LevelEndedLevelsMode, std::int32_t, Default = 0, Extend = 1, Override = 2, Disabled = 3)

namespace LevelEndedEvent {
// The configuration may change which levels have an event: "analytics_level_ended_levels_mode" and
// "analytics_level_ended_levels".
bool IsLevelEnabled(int level, const IConfiguration& configuration);
void SendSpecificLevelEndedEvent(IAnalyticsEventLogger& analytics, int level,
                                 const IConfiguration& configuration);
}  // namespace LevelEndedEvent

namespace LevelUpEvent {
void SendLevelUp(IAnalyticsEventLogger& analytics, int level);
}

namespace SessionStartedEvent {
void SendSessionStarted(IAnalyticsEventLogger& analytics);
}

namespace SpecificAmountPurchasedEvent {
void SendSpecificAmountPurchasedEvent(IAnalyticsEventLogger& analytics, const engine::Decimal& usdPrice);
Names GetEventNames();
}  // namespace SpecificAmountPurchasedEvent

struct EndedTask {
    std::optional<std::string> Name;
    int Ordinal = 0;
    std::optional<std::string> Location;
    int ShovelsCost = 0;
    bool IsRewardedVideo = false;
    std::optional<std::string> CompletionType, SeasonalRoomId;
};
namespace TaskEvents {
void SendTaskEnded(IAnalyticsEventLogger& analytics, const EndedTask& task);
void SendTaskNumberCompleted(IAnalyticsEventLogger& analytics, int tasksCompleted);
Names GetAdditionalEventNames();
}  // namespace TaskEvents

namespace TimePlayedEvent {
void SendThreeDaysInARowPlayed(IAnalyticsEventLogger& analytics);
void SendThreeDaysInAWeekPlayed(IAnalyticsEventLogger& analytics);
void SendContinuousPlay3D(IAnalyticsEventLogger& analytics);
void SendContinuousPlay5D(IAnalyticsEventLogger& analytics);
}  // namespace TimePlayedEvent

// These come back open, for the caller to add to and send.

namespace SessionEvent {
AnalyticsEventBuilder GetSessionEvent(IAnalyticsEventLogger& analytics, int consecutiveDays,
                                      const std::string& sessionId);
}

namespace RevuChallengeEndedEvent {
AnalyticsEventBuilder GetRevuEvent(IAnalyticsEventLogger& analytics);
}

}  // namespace Kestrova::Analytics::Events
