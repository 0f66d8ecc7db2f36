#pragma once

#include <string>
#include <vector>

#include "contact/reminders/notifications_feature.h"
#include "core/api/messenger.h"

namespace Kestrova {
class GameSession;
}

namespace Kestrova::Tillwick {

class DailyBonusCampaign;
class HourlyBonusCampaign;
class WordleFeature;

// Tells players who have left the game what waits for them there: bonuses, the word of the day, and a word of the level
// that they haven't finished.
class GameReminders final {
public:
    // All of them outlive it.
    GameReminders(IServiceProvider& services, GameSession& session);

private:
    void RemindOfHourlyBonus(HourlyBonusCampaign& campaign);
    void RemindOfDailyBonus(DailyBonusCampaign& campaign);
    void ScheduleDaily(DailyBonusCampaign& campaign, engine::TimeSpan delay);
    void RemindOfWordle();
    void GiveWordTip(const std::string& word);
    // When reminders are welcome again, and in the language that the player has chosen now.
    void PlanAnew();

    IServiceProvider& _services;
    GameSession& _session;
    Notifications::NotificationsFeature& _notifications;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
