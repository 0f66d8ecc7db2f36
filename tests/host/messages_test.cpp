/*
 * Checks the text that messages give for the log, and the few of them that carry more than values,
 * such as a funnel or a connection status. The texts are compared in full, because their form
 * differs from message to message and has to stay as it is.
 */
#include "host/api/messages.h"

#include <gtest/gtest.h>

#include "engine/base/session.h"

namespace Kestrova::Tillwick {
namespace {

TEST(Messages, ReadAsLogsShowThem) {
    engine::Session session;
    const auto funnel = std::make_shared<Tracking::Funnel>("icon_clicked");
    const LevelCompletedMessage completed(3, "lvl_3", funnel);
    EXPECT_EQ(completed.Funnel(), funnel);
    // Two messages made without a funnel don't end up with equal ones, so separate logins can be
    // told apart.
    EXPECT_FALSE(*LoginMessage().Funnel() == *LoginMessage().Funnel());
    const ConnectionStatusChangedMessage offline(NetworkReachability::ReachableViaLocalAreaNetwork, false);
    // The result of the request decides, not the reachability: a local network is reported here
    // and there is still no connection.
    EXPECT_FALSE(offline.HasConnection());
    EXPECT_TRUE(ConnectionStatusChangedMessage(NetworkReachability::ReachableViaCarrierDataNetwork, true)
                    .HasConnection());

    // Refers to the message instead of copying it, which would cut it down to the base class. The
    // list therefore stands in the for statement itself, where its temporaries live until the loop
    // is over.
    struct Case {
        const Message& message;
        const char* text;
    };
    // The identifier comes before the number, as in lvl_3/3, and an empty word definition is
    // counted too, hence 2.
    for (const Case& each : std::initializer_list<Case>{
             {completed, "LevelCompletedMessage(lvl_3/3)"},
             {LoginMessage(), "LoginMessage"},
             {BackToSeasonRoomMessage(true), "BackToSeasonRoomMessage(RunInApps=True)"},
             {BoosterUsedMessage(SkuId::Hammer), "BoosterUsedMessage(Hammer)"},
             {WordDefinitionShowedMessage({{"a"}, {}}),
              "WordDefinitionShowedMessage(Word Definitions Count = 2)"},
             {FarmOpenedMessage("farm1"), "FarmOpenedMessage(FarmOpenedMessage=farm1)"},
             {VistasTaskCompletedMessage("farm1", "loc2", "task5", false),
              "VistasTaskCompletedMessage(farm1.loc2.task5)"},
             {VistasRechoiceMessage({"f", "l", "t", 2, 1, true, 10, 20}),
              "VistasRechoiceMessage(Task=t Choice=2 IsReChoice=True OldCost=10 NewCost=20)"},
             {LobbyUIVisibilityChangedMessage(false), "LobbyUIVisibilityChangedMessage Visible=False"},
             {RewardedVideoCompletedMessage("hint", true, 2),
              "RewardedVideoCompletedMessage(hint, ShouldReward=True, Impressions=2)"},
             {offline,
              "ConnectionStatusChangedMessage(NetworkReachability=ReachableViaLocalAreaNetwork "
              "RequestSuccessful=False)"},
             {UsernameChangedMessage("Ann"), "UsernameChangedMessage(Username = Ann)"},
         }) {
        EXPECT_EQ(each.message.ToString(), each.text);
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
