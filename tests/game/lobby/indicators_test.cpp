/*
 * Checks two warning signs in one running game. The connection sign follows a status message, and
 * the reminders sign follows the notification setting until the player has been to the settings.
 */
#include <gtest/gtest.h>

#include "contact/api/notifications.h"
#include "core/api/messenger.h"
#include "game/running_game.h"
#include "host/api/messages.h"

using namespace Kestrova::Tillwick;

TEST(LobbyIndicators, TellOfAMissingConnectionAndOfRemindersThatAreOff) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    engine::Preferences::current().setInt("house_ads_as_network", 1);
    ASSERT_TRUE(game.visitFarm(10));
    EXPECT_FALSE(Hand::sees("Connection/Offline"));
    using Kestrova::Messaging::Messenger;
    // Sent by hand, so the sign is tested on the message and no network has to fail.
    Messenger::Send(ConnectionStatusChangedMessage(NetworkReachability::NotReachable, false));
    EXPECT_TRUE(Hand::sees("Connection/Offline"));
    Hand::savePicture("lobby_offline");
    Messenger::Send(ConnectionStatusChangedMessage(NetworkReachability::ReachableViaLocalAreaNetwork, true));
    EXPECT_FALSE(Hand::sees("Connection/Offline"));

    EXPECT_FALSE(Hand::sees("Settings/RemindersOff"));
    AM::Get<Kestrova::Notifications::INotificationsFeature>().SetNotificationsEnabled(false);
    game.hand.wait(1.5);
    EXPECT_TRUE(Hand::sees("Settings/RemindersOff"));
    Hand::savePicture("lobby_indicators");
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(1.5);
    game.hand.pressBack();
    game.hand.wait(1.5);
    // Reminders are still off at this point. Opening and leaving the settings is what took the
    // sign away.
    EXPECT_FALSE(Hand::sees("Settings/RemindersOff")) << "he has seen it";
}
