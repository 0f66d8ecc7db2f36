/*
 * Tests when reminders are planned and when they are dropped. The fixture starts
 * NotificationsFeature alone with a config of its own, while the later tests use a whole game with
 * its switch and popups. Both read the outcome from DesktopNotifications::current(), which lists
 * what is planned without waiting for it to be due.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "contact/reminders/notifications_feature.h"
#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "features/support.h"
#include "game/contact/contact_game.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Testing {
namespace {

using engine::TimeSpan;
using Marrowtap::PopupID;
using Notifications::NotificationsFeature;
using platform::DesktopNotifications;
using Tillwick::AM;

// In how many hours reminders are due, in order.
std::vector<int> HoursPlanned() {
    std::vector<int> hours;
    for (const auto& [id, notification] : DesktopNotifications::current()->planned()) {
        // Rounded to whole hours, so a little time passing between planning and asking doesn't
        // matter; 11.5 hours counts as 12.
        hours.push_back(static_cast<int>(std::lround((notification.time - engine::utcNow()).totalHours())));
    }
    // The list isn't in order of time, and the tests compare by position.
    std::ranges::sort(hours);
    return hours;
}

// Members are destroyed in reverse order, so the feature goes before the world it was built from,
// and the folder last.
struct RemindersTest : testing::Test {
    void Start(const std::string& config) {
        folder.useForSession();
        world.sections.texts["notifications"] = config;
        feature = std::make_unique<NotificationsFeature>(world.Context());
        const engine::Task<void> started = feature->StartAsync({});
        ASSERT_TRUE(world.session.runUntil([&] { return started.isDone(); }));
        feature->Update();
    }
    TemporaryFolder folder;
    FeatureWorld world;
    std::unique_ptr<NotificationsFeature> feature;
};

TEST_F(RemindersTest, ComeToPlayersWhoStayAwayAndFillLongGaps) {
    Start(R"({"sg": "And", "dn": [{"id": 0}, {"id": 1}, {"id": 7}, {"id": 14}]})");
    // Day 0 means two hours from now, the other ids are days. Gaps are filled every three days: 1
    // leads to 4, and 7 to 10 and 13. Nothing is added after 14.
    EXPECT_EQ(HoursPlanned(), (std::vector<int>{2, 24, 4 * 24, 7 * 24, 10 * 24, 13 * 24, 14 * 24}));
    world.session.clock().setUtcNow(world.session.clock().utcNow() + TimeSpan::fromDays(20));
    // The old reminders have to go first, or they would be listed along with the new one.
    feature->CancelAllNotifications();
    feature->ScheduleDailyNotifications();
    EXPECT_EQ(HoursPlanned(), std::vector<int>{3 * 24}) << "all days have passed";
}

TEST_F(RemindersTest, KeepTheirDistanceAndTheirNumber) {
    // Here cdm is the least distance in minutes and cap the number allowed in a day. Of the timers
    // below, 10.5 is only 30 minutes after 10 and falls out, while 11.5 is 90 minutes after it and
    // stays, although 12 follows closely.
    Start(R"({"sg": "And", "te": [5], "c": [{"id": 1, "sg": "And", "cdm": 60, "cap": 3}]})");
    const auto schedule = [&](double hours, bool required = false) {
        feature->ScheduleNotification({.Timer = TimeSpan::fromHours(hours)}, required);
    };
    schedule(10);
    schedule(12);
    schedule(10.5);  // too near to the one before
    schedule(11.5);  // only the one before counts
    schedule(20);    // the fourth on this day
    // A required reminder is planned even when the day is full, which makes it the only 20 in the
    // list.
    schedule(20, true);
    schedule(30);
    // Would appear as 0 in the list, so a timer this short plans nothing.
    feature->ScheduleNotification({.Timer = TimeSpan::fromSeconds(1)});
    EXPECT_EQ(HoursPlanned(), (std::vector<int>{10, 12, 12, 20, 30}));

    feature->SetNotificationsEnabled(false);
    schedule(40);
    EXPECT_TRUE(HoursPlanned().empty()) << "who doesn't want them gets none of those planned before either";
    EXPECT_TRUE(feature->NotificationsEnabled()) << "as long as he sees no switch";
    // The 5 is the one listed under "te" in the config. From here on the player's own choice
    // shows.
    world.Join(5);
    EXPECT_FALSE(feature->NotificationsEnabled());
}

// What the player meets: bonuses that wait, the switch in the settings, and the question for the device's permission.
TEST(Reminders, AreAskedForAndFollowThePlayersSwitch) {
    const TemporaryFolder folder;
    // Looks up the current notifications at each call, so it serves both games.
    const auto titles = [] {
        std::vector<std::string> all;
        for (const auto& [id, notification] : DesktopNotifications::current()->planned())
            all.push_back(notification.title);
        return all;
    };
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(8));
        EXPECT_THAT(titles(), testing::IsSupersetOf(
                                  {"Cha-Ching! 🤑🤑🤑", "🗓️ Day 1", "The farm misses you!"}));
        game.hand.tap("FarmHud/Settings");
        game.hand.wait(0.5);
        Hand::savePicture("settings_on_farm");
        game.hand.tap("Reminders/Switch");
        EXPECT_TRUE(titles().empty());
        game.hand.tap("Reminders/Switch");
        game.hand.wait(2);
        EXPECT_THAT(titles(), testing::Contains("Cha-Ching! 🤑🤑🤑"));
    }
    RunningGame game(folder);
    // Forbidden before the farm is reached, so that nothing gets planned until the player is asked
    // after a level.
    DesktopNotifications::current()->setAllowed(false);
    ASSERT_TRUE(game.visitFarm(8));
    ASSERT_TRUE(game.waitForLevel(9));
    EXPECT_TRUE(titles().empty());
    game.finishLevel();
    ASSERT_TRUE(WaitFor(game, PopupID::notifications_auth_popup));
    Hand::savePicture("reminders_question");
    game.hand.tap("AllowNotifications/Confirm");
    game.hand.wait(1);
    EXPECT_TRUE(DesktopNotifications::current()->isAllowed());
    EXPECT_THAT(titles(), testing::Contains("The farm misses you!"));

    // The device says no: only its settings help.
    DesktopNotifications::current()->setAllowed(false);
    game.goHome();
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(1.6);
    game.hand.tap("Reminders/Switch");
    ASSERT_TRUE(WaitFor(game, PopupID::open_notification_settings_popup));
    Hand::savePicture("reminders_settings");
}

// Whoever has just been here isn't missed, however long ago he began the game.
TEST(Reminders, CountFromTheLastVisit) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // A fixed time set before the visit keeps the result independent of the hour at which the test
    // runs.
    game.session.clock().setUtcNow(engine::DateTime(2026, 12, 9, 1));
    ASSERT_TRUE(game.visitFarm(8));
    const auto hoursUntilMissed = [] {
        // Gives 0 if the reminder is missing, which fails against the expected 22.
        for (const auto& [id, notification] : DesktopNotifications::current()->planned())
            if (notification.title == "The farm misses you!")
                return std::lround((notification.time - engine::utcNow()).totalHours());
        return 0L;
    };
    EXPECT_EQ(hoursUntilMissed(), 22);
    game.pass(TimeSpan::fromHours(20));
    // Tells the game that it is no longer paused. Had the reminder not been planned anew, 22 - 20
    // = 2 hours would be left.
    Messaging::Messenger::Send(Messaging::OnApplicationPauseMessage(false));
    EXPECT_EQ(hoursUntilMissed(), 22);
    // Here an unchanged reminder would be 22 - 10 = 12 hours away.
    game.comeBackAfter(TimeSpan::fromHours(10));
    EXPECT_EQ(hoursUntilMissed(), 22) << "a day after the first one";
}

}  // namespace
}  // namespace Kestrova::Testing
