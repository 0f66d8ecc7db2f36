/*
 * Starts the whole game in a temporary folder, brings gifts in through its outer doors (a launch
 * link, a notification, the cloud, an inbox message) and looks at the windows and the inventory
 * that result. Configuration has to be written into the folder before the game is built on it.
 * Where a test needs a later start of the same game, it saves, lets the game go out of scope and
 * builds another on the same folder. Time passes only as the tests let the session run, through
 * the hand's waits or until a condition holds.
 */
#include <gtest/gtest.h>

#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "game/gifts/support.h"
#include "gifts/waiting/gifts_feature.h"
#include "gifts/welcome/welcome_features.h"
#include "host/api/player_deeds.h"
#include "platform/launch_link.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {
namespace {

using engine::Json;

// Signs the links here and is shipped as the game's own setting, so both sides must use this one
// constant or even the honest link is refused.
constexpr const char* key = "a key that only a test knows, 35 le";

// Three base64url parts joined by dots: header, payload, and an HMAC-SHA256 over the first two
// with their dot. Another key in by gives a link that is well formed and wrong only in its
// signature.
std::string SignedLink(const std::string& payload, std::string_view by = key) {
    const std::string text = engine::toBase64Url(R"({"alg":"HS256"})") + "." + engine::toBase64Url(payload);
    return "tillwick://gift?data=" + text + "." + engine::toBase64Url(engine::hmacSha256(by, text));
}

// Must run before a RunningGame is made on the folder, since it ships the key as configuration.
TemporaryFolder& WithLinks(TemporaryFolder& folder) {
    shipSetting(folder, "gift_link_key", std::string(key));
    return folder;
}

// Every case has a fresh folder. The honest link is opened in two runs on it: the first pays 40
// coins, the second must pay nothing more.
TEST(WaitingGifts, ALinkBringsItsGiftOnceAndOnlyWhenItIsOurs) {
    struct Case {
        const char* name;
        std::string link;
        std::int64_t coins;
        // Left empty where the wording doesn't matter; a window must still come, because the wait
        // below ends only at a gift or a message.
        const char* refusal = "";
    };
    // Shared by the honest and the forged link, so that nothing but the key tells them apart.
    const std::string gift = R"({"jti":"g1","iss":"Uncle Bob","sku":1,"am":40,"dis":true})";
    for (const Case& one :
         {Case{"ours", SignedLink(gift), 40},
          {"forged", SignedLink(gift, "another key"), 0, "This gift is invalid."},
          {"garbled", "tillwick://gift?&=%&data=%s%n%00..%2F..%2F" + std::string(2000, 'x') + "&data", 0},
          {"expired", SignedLink(R"({"jti":"g2","sku":1,"am":40,"exp":1000})"), 0, "This gift is expired."},
          {"for somebody else", SignedLink(R"({"jti":"g3","uid":"nobody","sku":1,"am":40})"), 0,
           "This gift is invalid."}}) {
        SCOPED_TRACE(one.name);
        TemporaryFolder folder;
        WithLinks(folder);
        std::int64_t coins = 0;
        for (int run = 1; run <= 2; ++run) {
            RunningGame game(folder);
            game.session.get<platform::LaunchLink>().address = one.link;
            // A story is told to its end first.
            ASSERT_TRUE(game.session.runUntil([&] {
                // The condition also acts: a story in the way is passed here, or the wait could
                // end without either window.
                if (game.isStoryTold()) game.passStory();
                return Hand::sees("WaitingGift/Collect") || Hand::sees("Message/Ok");
            }));
            game.hand.wait(0.8);
            Hand::savePicture(std::string("gift_link_") + one.name + "_" + std::to_string(run));
            ASSERT_EQ(Hand::sees("WaitingGift/Collect"), one.coins > 0 && run == 1);
            if (*one.refusal)
                EXPECT_EQ(Hand::find("Message/Message").get<engine::Text>()->text(), one.refusal);
            // Taken before collecting and kept for the second run. With 100 coins at first, both
            // runs must end at 140; a gift paid twice would give 180.
            if (run == 1) coins = game.player().Coins();
            if (one.coins > 0 && run == 1) {
                game.hand.tap("WaitingGift/Collect");
                game.hand.wait(0.8);
                Hand::savePicture("gift_link_counts");
            } else if (Hand::sees("Message/Ok")) {  // it goes when a level begins
                game.hand.tap("Message/Ok");
            }
            game.hand.wait(3);
            EXPECT_FALSE(Hand::sees("WaitingGift/Collect") || Hand::sees("Message/Ok"));
            EXPECT_EQ(game.player().Coins(), coins + one.coins);
            // The next run knows of the collected gift only by what is saved here.
            AM::Get<Marrowtap::SaveManager>().SaveNow();
            if (one.coins == 0) break;
        }
    }
}

// Of six notifications, two hammers may come. The odd ones add none, and "6/2" counts once though
// it is raised twice, so the sum is 2 and not 4.
TEST(WaitingGifts, ANotificationPaysItsGiftOnce) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    const std::int64_t hammers = game.player().UserInventory()[SkuId::Hammer];
    platform::Notification notification;
    // All six share this id, so the useless ones before must not use it up for the good one.
    notification.id = 7;
    for (const char* data : {"0/1", "6/0", "/", "999/1", "6/2", "6/2"}) {
        notification.data = data;
        platform::Services::current().notifications->received.raise(notification);
    }
    game.hand.wait(1.5);
    // Checked before the tap on Collect: the hammers are already booked when the window shows
    // them.
    EXPECT_EQ(game.player().UserInventory()[SkuId::Hammer], hammers + 2);
    Hand::savePicture("gift_notification");
    game.hand.tap("WaitingGift/Collect");
    game.hand.wait(1.5);
    EXPECT_FALSE(Hand::sees("WaitingGift/Collect"));
}

// Answers what gifts there are when the test allows it.
struct SlowGifts final : platform::DesktopCloud {
    using DesktopCloud::DesktopCloud;
    // Holds back only paths under gifts/, looking again each frame; other reads, such as those for
    // signing in, pass at once. Both strings are taken by value because the coroutine still needs
    // them after it has been suspended.
    engine::Task<std::optional<std::string>> read(std::string database, std::string path) override {
        while (path.starts_with("gifts/") && !answers) co_await engine::nextFrame();
        co_return co_await DesktopCloud::read(std::move(database), std::move(path));
    }
    bool answers = false;
};

// On a slow network, the player may take the gift before the game has found time to tell of the friend.
TEST(WaitingGifts, AFriendCountsHoweverLateHisGiftComes) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    auto slow = std::make_unique<SlowGifts>(folder / "data/Services");
    // Taken before the pointer is moved away. The object itself stays where it is, owned by the
    // services, so the test can still switch it.
    SlowGifts& cloud = *slow;
    platform::Services::current().cloud = std::move(slow);
    ASSERT_TRUE(game.visitFarm(16));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<ISignInApi>().IsSignedIn(); }));
    Json gift = Json::object();
    gift.set("giftType", 1).set("reward", Json::parse(R"({"skus":[1,10]})"));
    cloud.write("https://gifts.tillwick.invalid/", "gifts/" + cloud.userId() + "/mia", gift).forget();
    game.hand.wait(1);
    cloud.answers = true;
    const auto& gifts = AM::Get<GiftsFeature>();
    ASSERT_TRUE(game.session.runUntil([&] { return !gifts.GetAvailableGifts().empty(); }));
    int joined = 0;
    const auto listening = Messaging::Messenger::Default().Register<PlayerDeedMessage>(
        [&](const PlayerDeedMessage& message) { joined += message.Deed == PlayerDeed::FriendJoined; });
    // No frame passes between the gift's arrival and this call, and the listener is new, so the
    // one message counted must be sent by the collecting itself.
    ASSERT_TRUE(gifts.GetAvailableGifts()[0]->TryCollect(nullptr));
    EXPECT_EQ(joined, 1);
}

// Who wins that many levels each morning, and always finds something else at home first.
TEST(InviteFriends, AfterManyLevelsThePlayerIsAskedOnceAWeek) {
    const TemporaryFolder folder;
    // One start of the game on the shared folder, with its clock set forward by the given days;
    // tells whether the invitation was opened.
    const auto isAskedAfter = [&](int days) {
        RunningGame game(folder);
        game.session.clock().setUtcNow(game.session.clock().utcNow() + engine::TimeSpan::fromDays(days));
        EXPECT_TRUE(game.visitFarm(levelsUntil(1115)));
        bool isAsked = false;
        const auto opened = AM::Get<Marrowtap::IPopupManager>().PopUpShowEvent.subscribe(
            [&](Marrowtap::PopupID popup) { isAsked |= popup == Marrowtap::PopupID::invite_friends; });
        // Reports fifteen won levels without playing them.
        for (int levels = 0; levels < 15; ++levels) AM::Get<GiftsFeature>().TriggerLevelCompleted();
        for (int visits = 0; visits < 5; ++visits) {
            AM::Get<PlacementCollection>().Invoke("BackToLobby");
            // Only the first visit is disturbed by the store; the question has four more visits to
            // come through.
            if (visits == 0) AM::Get<Marrowtap::IPopupManager>().Show(Marrowtap::PopupID::store);
            game.hand.wait(1);
            game.closeWindows();
        }
        AM::Get<Marrowtap::SaveManager>().SaveNow();
        return isAsked;
    };
    isAskedAfter(0);  // only then he counts as somebody who knows the game
    EXPECT_TRUE(isAskedAfter(1));
    EXPECT_FALSE(isAskedAfter(1));
    EXPECT_FALSE(isAskedAfter(5));
    // Since the question, 1 + 5 + 1 = 7 days have gone by. After 6 of them it must still be quiet.
    EXPECT_TRUE(isAskedAfter(1));
}

TEST(WelcomeBackGift, IsThatOfThePlayersFirstSegmentWithOne) {
    const TemporaryFolder folder;
    // For subscribers, which he isn't; for everybody; and for a segment that comes before that of everybody.
    shipSection(folder, "welcome_back.json", Json::parse(R"({"items": [
        {"segment": 1000, "reward": {"skus": [1, 9]}}, {"segment": 0, "reward": {"skus": [1, 5]}},
        {"segment": 39, "reward": {"skus": [1, 7]}}, {"segment": 39, "reward": {"skus": [1, 8]}}]})"));
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(1));
    // The order of the file would give 5, as segment 0 stands before 39. Segment 39 goes first,
    // and of its two entries the earlier one counts, hence 7 and not 8.
    EXPECT_EQ(AM::Get<WelcomeBackGiftFeature>().Reward().ToString(), "{Coins=7}");
}

TEST(OfferRewards, AreBookedOnceHoweverOftenTheMessageComes) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(12));
    const std::int64_t coins = game.player().Coins();
    // The second message is built anew with the same Id, which must be enough to recognise it.
    for (int times = 0; times < 2; ++times) {
        InboxMessage message;
        message.Id = "offer-7";
        message.Cta = "RevU";
        message.Reward = {{SkuId::Coins, 120}, {SkuId::Hammer, 1}};
        message.Data = R"({"campaign":"Try a game","status":["done"],"rate":"2"})";
        Messaging::Messenger::Send(InboxMessagesReceivedMessage(message));
        game.hand.wait(2);
        // Holds before Collect is tapped and again in the second round after it, so the window
        // only shows what is booked and adds nothing.
        EXPECT_EQ(game.player().Coins(), coins + 120);
        EXPECT_EQ(Hand::sees("OfferReward/Collect"), times == 0);
        if (times > 0) continue;
        Hand::savePicture("offer_reward");
        game.hand.tap("OfferReward/Collect");
        game.hand.wait(0.6);
        Hand::savePicture("offer_reward_collected");
        game.hand.wait(2);
    }
}

}  // namespace
}  // namespace Kestrova::Tillwick
