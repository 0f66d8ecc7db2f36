/*
 * Checks player profiles in three ways: the id decoder alone, the profile and picture windows
 * driven by taps in a running game, and names and statistics set directly on the player and the
 * profile feature. The game tests make a temporary folder first and start RunningGame on it, so a
 * second game on the same folder sees what the first one saved. In the window tests each tap
 * relies on the window the previous step left open, which is why the steps can't be reordered
 * freely.
 */
#include <gtest/gtest.h>

#include "cloud/api/profile_actions.h"
#include "cloud/profiles/user_profile_feature.h"
#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "engine/ui/text_input.h"
#include "game/running_game.h"
#include "ui/api/popup_id.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;

TEST(UserProfiles, IdsThatServersShowAreReadBackOnlyWhenTheyAreGenuine) {
    const std::string key = "FARM";
    const UserProfileIdDecoder decoder(key);
    // Builds a code the way the decoder expects it: prefix, base64url of the id XORed with the
    // key, then a checksum over both. MD5 in hex has 32 digits, so substr(30) keeps the last two.
    const auto codeOf = [&](const std::string& id) {
        const std::string code = "KS_" + engine::toBase64Url(UserProfileIdDecoder::XorStrings(key, id));
        return code + engine::md5Hex(code).substr(30);
    };
    // The key has four letters, so these ids are both shorter and longer than it, and one holds a
    // character of two bytes.
    for (const char* id : {"a", "ab", "Zoë-77", "4f0c9a3e77d14c51b0e2"})
        EXPECT_EQ(decoder.DecodeId(codeOf(id)), id);
    // Without the prefix an id isn't a code and comes back unchanged.
    EXPECT_EQ(decoder.DecodeId("plain"), "plain");
    std::string forged = codeOf("somebody");
    // Index 5 is the third character after "KS_". It is swapped for another valid base64 letter,
    // so only the checksum can give the forgery away.
    forged[5] = forged[5] == 'A' ? 'B' : 'A';
    for (const std::string& id : {forged, std::string("KS_"), std::string("KS_x"), std::string()})
        EXPECT_EQ(decoder.DecodeId(id), "") << id;
    EXPECT_TRUE(decoder.IsBot("BOT_1"));
    // IsBot judges the text as it is given, so an encoded id has to be decoded before asking.
    EXPECT_FALSE(decoder.IsBot(codeOf("BOT_1")));
}

TEST(UserProfiles, ThePlayerShowsHimselfAndMeetsOthers) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("user_profile")));
    game.hand.wait(1);
    Hand::savePicture("account_farm");
    game.hand.tap("ProfileButton/Button");
    game.hand.wait(2);
    Hand::savePicture("account_profile_tutorial");
    ASSERT_TRUE(Hand::sees("Profile/CustomizeHere"));
    game.hand.tap("Profile/Avatar");
    game.hand.wait(2);
    ASSERT_TRUE(Hand::sees("ProfileCreator/Create"));
    Hand::savePicture("account_creator");
    // Without a name the button isn't interactable, yet a tap on it still has to be answered: the
    // dimmer appears, and goes once the name field is tapped.
    EXPECT_FALSE(Hand::find("ProfileCreator/Create").get<engine::Button>()->isInteractable());
    game.hand.tap("ProfileCreator/Create");
    Hand::savePicture("account_creator_name_missing");
    EXPECT_TRUE(Hand::sees("ProfileCreator/Dimmer"));
    game.hand.tap("ProfileCreator/Name");
    EXPECT_FALSE(Hand::sees("ProfileCreator/Dimmer"));
    game.hand.type("Ann");
    const auto choices = Hand::find("ProfileCreator/Pictures").children();
    // The pictures are tapped by position. The eighth child has to give avatar index 7, so the
    // order of the children must match the avatar indexes.
    game.hand.tap(RunningGame::placeOf(*choices[7]));
    game.hand.tap("ProfileCreator/Create");
    game.hand.wait(1);
    EXPECT_EQ(game.player().UserName(), "Ann");
    EXPECT_EQ(game.player().Core().AvatarIndex(), 7);
    EXPECT_TRUE(ProfileCreateAction::WasPopupShown());
    EXPECT_EQ(Hand::find("Profile/Person/Name").get<engine::TextGraphic>()->text(), "Ann");
    Hand::savePicture("account_profile");
    game.hand.tap("Profile/GeniusPoints");
    game.hand.wait(1);
    Hand::savePicture("account_profile_tooltip");
    game.hand.tap({0, -900});
    game.hand.wait(1);
    game.hand.drag({0, -500}, {0, 300});
    game.hand.wait(1);
    Hand::savePicture("account_profile_below");
    game.hand.tap("Profile/CloseButton");
    game.hand.wait(1);
    ASSERT_TRUE(game.isOnFarm());

    // Another player's profile shows statistics but no pencil, as it can't be edited from here.
    UserProfileAction::Open("PAL_77", "leaderboard_popup");
    game.hand.wait(2);
    Hand::savePicture("account_profile_other");
    EXPECT_TRUE(Hand::sees("Profile/Statistics"));
    EXPECT_FALSE(Hand::sees("Profile/Pencil"));
    game.hand.tap("Profile/CloseButton");
    game.hand.wait(1);
    // An id that nobody has must end in a message, which is closed before the next popup is shown.
    UserProfileAction::Open("nobody at all", "leaderboard_popup");
    game.hand.wait(2);
    EXPECT_TRUE(Hand::sees("Message/Ok"));
    game.hand.tap("Message/Ok");
    game.hand.wait(1);

    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    popups.Show(Marrowtap::PopupID::avatar_selection);
    game.hand.wait(1);
    Hand::savePicture("account_pictures");
    game.hand.tap("AvatarSelectionWindow/Info");
    EXPECT_TRUE(
        game.session.runUntil([&] { return popups.HasActivePopup(Marrowtap::PopupID::inappMessage); }));
    game.hand.wait(1);
    Hand::savePicture("account_pictures_info");
}

TEST(UserProfiles, WithoutThemThereAreStillNamesAndPictures) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(levelsUntil("user_profile")));
    AM::Get<Marrowtap::IPopupManager>().Show(PopupID::avatar_selection);
    game.hand.wait(1);
    Hand::savePicture("account_avatar_selection");
    game.hand.tap("AvatarSelectionWindow/Info");
    ASSERT_TRUE(game.session.runUntil(
        [] { return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::inappMessage); }));
    game.hand.wait(0.5);
    Hand::savePicture("account_avatar_info");
    // Back closes the info message, so that the next taps reach the selection window.
    game.hand.pressBack();
    game.hand.wait(1);
    // A name typed in this window must reach the same UserName that the profile creator sets.
    game.hand.tap("AvatarSelectionWindow/Name");
    game.hand.type("Ann");
    game.hand.tap("AvatarSelectionWindow/Select");
    game.hand.wait(1);
    EXPECT_EQ(game.player().UserName(), "Ann");
}

TEST(UserProfiles, NamesKeepWhatCanBeReadAndDeedsAreCountedOnce) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(levelsUntil("user_profile")));
        Player& player = game.player();
        // Returns what the player kept, not what was passed in, so the cleaning shows in the
        // result.
        const auto named = [&](const std::string& name) {
            player.SetUserName(name);
            return player.UserName();
        };
        // Outer blanks go, the run of space, tab and newline shrinks to one space, and the control
        // character vanishes.
        EXPECT_EQ(named("  Zoë \t\n Owl\x07  "), "Zoë Owl");
        // These three bytes are U+202E, which reverses the direction of text. The literal is split
        // because a hex escape would otherwise swallow the "A" of "Ann" as another digit.
        EXPECT_EQ(named("\xE2\x80\xAE"
                        "Ann"),
                  "Ann")
            << "nothing turns the text around it";
        EXPECT_EQ(named(std::string(10000, 'x')), std::string(Player::LongestName, 'x'));
        EXPECT_EQ(named("Ben"), "Ben");
        // A name with nothing left after cleaning is refused, and the former one stays.
        EXPECT_EQ(named(" \n "), "Ben") << "nobody is without a name";

        auto& profiles = AM::Get<UserProfileFeature>();
        ASSERT_TRUE(profiles.IsInitializedAndEnabled());
        const float before = profiles.GetMyProfile()->General.AverageShovelsCollected;
        // Nine entries aren't enough for an average. The tenth makes it (9 * 2 + 12) / 10 = 3.
        for (int level = 1; level <= 9; ++level)
            player.UserInventory().Add(SkuItem{SkuId::Shovel, 2}, {"test", "test"});
        EXPECT_EQ(profiles.GetMyProfile()->General.AverageShovelsCollected, before) << "too few to say";
        player.UserInventory().Add(SkuItem{SkuId::Shovel, 12}, {"test", "test"});
        EXPECT_EQ(profiles.GetMyProfile()->General.AverageShovelsCollected, 3);
        // The same help id is reported twice here and once more after the restart, and must still
        // count as one. So the ids already counted have to be saved too.
        profiles.TeamHelpReceived("help-1");
        profiles.TeamHelpReceived("help-1");
        game.hand.wait(1);
        // Goes round SetUserName, so the save holds an overlong name that has to be cut on
        // loading.
        player.SetVarSafe("name", std::string(10000, 'y'));
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    EXPECT_EQ(game.player().UserName(), std::string(Player::LongestName, 'y'));
    auto& profiles = AM::Get<UserProfileFeature>();
    profiles.TeamHelpReceived("help-1");
    EXPECT_EQ(profiles.GetMyProfile()->Team.HelpsReceived, 1);
    EXPECT_EQ(profiles.GetMyProfile()->General.AverageShovelsCollected, 3);
}
