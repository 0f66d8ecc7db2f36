#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "game/contact/contact_game.h"
#include "platform/support_requests.h"
#include "player/api/save_manager.h"
#include "story/api/tutorials.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Testing {
namespace {

using Marrowtap::PopupID;
using testing::HasSubstr;
using Tillwick::AM;

struct SocialTest : testing::Test {
    // The waits give first the settings and then the chosen window time to appear; without them
    // the next tap could come before its button.
    void OpenFromSettings(const char* row) {
        game.hand.tap("FarmHud/Settings");
        game.hand.wait(0.5);
        game.hand.tap(row);
        game.hand.wait(0.7);
    }
    // Takes the last entry of the folder's list as the newest request, so it relies on the order
    // of that list. With no request it returns an empty string, and a HasSubstr check then fails
    // instead of back() being called on an empty list.
    static std::string LastMessage() {
        const auto requests = engine::files::list(platform::supportFolder());
        return requests.empty()
                   ? ""
                   : engine::files::readAll(engine::files::join(requests.back().path, "message.txt"));
    }
    // Has to stand before the game: members are built in this order and destroyed in reverse, so
    // the folder exists before the game opens it and outlives it.
    TemporaryFolder folder;
    RunningGame game{folder};
};

// Coins are compared with the balance before the first tap: 10 after the e-mail, 20 after the text
// message, 35 after the messenger and the mailing list, whose shares aren't checked apart.
TEST_F(SocialTest, FriendsAreInvitedAndEachWayPaysOnceADay) {
    QuietDesktop& desktop = QuietDesktop::begin();
    ASSERT_TRUE(game.visitFarm(8));
    OpenFromSettings("Settings/Share");
    Hand::savePicture("share");
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("Share/Email");
    ASSERT_TRUE(WaitFor(game, PopupID::message));
    Hand::savePicture("share_copied");
    EXPECT_THAT(desktop.clipboard, HasSubstr("play?friend=" + game.player().Core().UserId()));
    EXPECT_EQ(game.player().Coins(), coins + 10);
    game.hand.pressBack();
    game.hand.wait(2);
    // Ways are paid separately: the reward shown at the used one goes, while the one at the unused
    // way stays.
    EXPECT_FALSE(Hand::sees("Share/Email/Reward"));
    EXPECT_TRUE(Hand::sees("Share/Sms/Reward"));
    game.hand.tap("Share/Sms");
    // ElementsAre also demands that this is the first address opened, so the e-mail way has gone
    // through the clipboard alone. The %20 shows that the text is encoded for an address.
    EXPECT_THAT(desktop.addresses, testing::ElementsAre(HasSubstr("sms:?body=Come%20play%20words")));
    // A second tap on the same way pays nothing: 10 for the e-mail and 10 for the first message
    // still make 20.
    game.hand.tap("Share/Sms");
    EXPECT_EQ(game.player().Coins(), coins + 20);
    game.hand.tap("Share/Messenger");
    // The link travels as a parameter of another address, so its own "://" has to arrive encoded
    // as %3A%2F%2F.
    EXPECT_THAT(desktop.addresses.back(), HasSubstr("link=https%3A%2F%2F"));

    game.hand.tap("Share/MailingList");
    ASSERT_TRUE(WaitFor(game, PopupID::game_start_join_mailing_list));
    Hand::savePicture("mailing_list");
    game.hand.tap("MailingList/Join");
    ASSERT_TRUE(WaitFor(game, PopupID::message));
    EXPECT_THAT(LastMessage(), HasSubstr("To: news@tillwick.invalid"));
    EXPECT_EQ(game.player().Coins(), coins + 35);
    game.closeWindows();
    Hand::savePicture("share_on_the_farm");
    EXPECT_FALSE(Hand::sees("FeatureButtons/MailingList/Button")) << "he has joined";
    game.tapFeature("Share");
    EXPECT_TRUE(WaitFor(game, PopupID::share));
    game.closeWindows();
    // The event is recorded rather than the window looked up, because closeWindows may have shut
    // the popup by the time of the check. With |= a different popup shown later can't clear the
    // flag.
    bool isOfferedAgain = false;
    const auto listening = AM::Get<Marrowtap::IPopupManager>().PopUpShowEvent.subscribe(
        [&](PopupID popup) { isOfferedAgain |= popup == PopupID::game_start_join_mailing_list; });
    game.player().SetLastLevelWon(60);
    // Repeats the return to the farm at a much higher level, as another occasion for the offer he
    // has already accepted.
    AM::Get<Tillwick::PlacementCollection>().Invoke("BackToLobby");
    game.hand.wait(1);
    game.closeWindows();
    EXPECT_FALSE(isOfferedAgain);
}

TEST(Friends, WhoJoinBringGifts) {
    const TemporaryFolder folder;
    {
        // This start just brings the player to level 16 and saves. Its block ends the game before
        // the next one opens the same folder.
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(16));
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(16));
        game.hand.tap("FarmHud/Settings");
        game.hand.wait(0.5);
        game.hand.tap("Settings/Friends");
        ASSERT_TRUE(WaitFor(game, PopupID::invite_friend_gifts_popup));
        Hand::savePicture("friends_nobody");
        QuietDesktop& desktop = QuietDesktop::begin();
        game.hand.tap("FriendGifts/More");
        ASSERT_TRUE(WaitFor(game, PopupID::invite_friends));
        Hand::savePicture("friends_invite");
        game.hand.tap("InviteFriends/Invite");
        ASSERT_TRUE(WaitFor(game, PopupID::message));
        EXPECT_THAT(desktop.clipboard, HasSubstr("renovate the farmhouse"));
        EXPECT_THAT(desktop.clipboard, HasSubstr(game.player().Core().UserId()));

        // Two friends follow the link.
        auto& cloud = *platform::Services::current().cloud;
        // Entries lie under the player's own cloud id, one for each friend's id, so two names make
        // two gifts.
        for (const char* id : {"mia", "tom"}) {
            engine::Json gift = engine::Json::object();
            gift.set("giftType", 1);
            cloud.write("https://gifts.tillwick.invalid/", "gifts/" + cloud.userId() + "/" + id, gift)
                .forget();
        }
        // The writes are started without waiting for their results, so they get a second here
        // before the block ends the game.
        game.hand.wait(1);
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(16));
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(0.5);
    game.hand.tap("Settings/Friends");
    ASSERT_TRUE(WaitFor(game, PopupID::invite_friend_gifts_popup));
    Hand::savePicture("friends_gifts");
    // Read after the farm visit and with the gifts already open, so that just the collecting
    // counts: 50 coins for the two friends.
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("FriendGifts/Collect");
    game.hand.wait(4);
    EXPECT_EQ(game.player().Coins(), coins + 50);
    Hand::savePicture("friends_collected");
}

TEST_F(SocialTest, AFriendGetsAPictureOfTheLevel) {
    QuietDesktop& desktop = QuietDesktop::begin();
    ASSERT_TRUE(game.visitFarm(14));
    ASSERT_TRUE(game.waitForLevel(15));
    Hand::savePicture("get_help_button");
    game.hand.tap("FeatureDropdown/Header");
    game.hand.wait(0.5);
    game.hand.tap("MoreButtons/GetHelp");
    ASSERT_TRUE(WaitFor(game, PopupID::get_help));
    Hand::savePicture("get_help");
    game.hand.tap("GetHelp/Ask");
    ASSERT_TRUE(WaitFor(game, PopupID::message));
    Hand::savePicture("get_help_copied");
    EXPECT_THAT(desktop.clipboard, HasSubstr("Come and play"));
    // The size tells a real picture from an empty file; what it shows is not judged here.
    EXPECT_GT(engine::files::readAll(folder / "data/Shared/Image.png").size(), 1000u);
}

TEST_F(SocialTest, WhoLikesTheGameTellsTheStoreAndWhoDoesntTellsUs) {
    ASSERT_TRUE(game.visitFarm(8));
    // The story asks only who hasn't answered yet.
    const auto storyAsks = [&] {
        AM::Get<Tillwick::INovelController>().RunScripts(
            "story", {engine::TextAsset::create("@@rateus\n", "story")}, {});
        game.hand.wait(1.5);
        const bool isAsked = IsOpen(PopupID::rate_us);
        // Closes the question again so that the farm is free for the next step, whichever way the
        // answer goes.
        if (isAsked) game.hand.pressBack();
        game.hand.wait(1);
        return isAsked;
    };
    EXPECT_TRUE(storyAsks());
    OpenFromSettings("Settings/Rate");
    Hand::savePicture("rate_us");
    game.hand.tap("RateUs/Submit");
    EXPECT_TRUE(Hand::sees("RateUs/Stars")) << "no star, no answer";
    game.hand.tap("RateUs/Star3");
    game.hand.wait(0.2);
    Hand::savePicture("rate_us_stars");
    game.hand.tap("RateUs/Submit");
    game.hand.wait(0.6);
    game.hand.tap("Feedback/TextInput");
    game.hand.type("More sheep!");
    Hand::savePicture("rate_us_feedback");
    game.hand.tap("Feedback/Send");
    ASSERT_TRUE(WaitFor(game, PopupID::message));
    // The 3 is the number of stars tapped above: this rating leads to the feedback form, and its
    // message carries both the number and the text.
    EXPECT_THAT(LastMessage(), HasSubstr("My feedback (3)"));
    EXPECT_THAT(LastMessage(), HasSubstr("More sheep!"));
    EXPECT_EQ(game.player().RateUsStars(), 3);
    game.hand.pressBack();
    game.hand.wait(0.5);
    // The same script that opened the question before now passes without it, as three stars are on
    // record.
    EXPECT_FALSE(storyAsks());

    // The settings still open the rating after an answer. Five stars lead back to the farm, with
    // no feedback form in between.
    OpenFromSettings("Settings/Rate");
    game.hand.tap("RateUs/Star5");
    game.hand.tap("RateUs/Submit");
    game.hand.wait(0.6);
    EXPECT_TRUE(game.isOnFarm()) << "the store's own form has been there";
}

}  // namespace
}  // namespace Kestrova::Testing
