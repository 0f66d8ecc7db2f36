/*
 * Plays through in-app messages, banners, store offers and a partner's cashout as the player meets
 * them. Most tests start a game in a temporary folder, set its clock, tap through windows and
 * compare what the player owns before and after. Where a game is started twice on one folder, the
 * second finds what the first has saved. One test needs no game: it drives InAppMessagesFeature in
 * a FeatureWorld and counts the picture addresses asked for.
 */
#include <gtest/gtest.h>

#include "ads/house/house_ads.h"
#include "data/images/download_errors.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "features/support.h"
#include "game/gifts/support.h"
#include "game/promotions/farm.h"
#include "host/api/placement_collection.h"
#include "platform/cloud_accounts.h"
#include "promotions/banners/offerwall.h"
#include "promotions/messages/in_app_messages_feature.h"
#include "promotions/messages/rolling_challenge.h"
#include "store/features/piggy_bank_feature.h"
#include "store/features/promo_global_cooldown_feature.h"
#include "store/features/store_promotion_feature.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::TimeSpan;

TEST(InAppMessages, ABadgeLeadsToAGiftThatIsGivenOnce) {
    const TemporaryFolder folder;
    {
        // The braces end this game before another one starts on the same folder.
        Farm farm(folder, DateTime(2026, 12, 3, 9));
        ASSERT_TRUE(farm.isThere);
        farm.hand.wait(2);
        const std::int64_t hammers = farm.Has(SkuId::Hammer);
        farm.unfoldFeature("InAppBadge");
        farm.hand.wait(0.5);
        Hand::savePicture("message_badge");
        farm.tapFeature("InAppBadge");
        ASSERT_TRUE(farm.session.runUntil([] { return Hand::sees("InAppMessage/Go"); }));
        farm.hand.wait(1);
        Hand::savePicture("message_gift");
        farm.hand.tap("InAppMessage/CloseButton");
        farm.hand.wait(1);
        // Closing the window gives nothing and uses nothing up: the badge leads to the same
        // message again right after this.
        EXPECT_EQ(farm.Has(SkuId::Hammer), hammers);
        farm.tapFeature("InAppBadge");
        farm.session.runUntil([] { return Hand::sees("InAppMessage/Go"); });
        farm.hand.wait(1);
        farm.hand.tap("InAppMessage/Go");
        farm.hand.wait(1.2);
        Hand::savePicture("message_gift_reward");
        farm.hand.wait(5);
        EXPECT_EQ(farm.Has(SkuId::Hammer), hammers + 1);
        EXPECT_TRUE(farm.isOnFarm());
        EXPECT_FALSE(Hand::sees("InAppBadge/Button"));
        // Written before the game goes away, because the second visit has to know that the gift
        // was taken.
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    Farm farm(folder, DateTime(2026, 12, 20, 9));
    ASSERT_TRUE(farm.isThere);
    EXPECT_FALSE(Hand::sees("InAppBadge/Button"));
    // From 20 December into January. No expectation follows, so the game just has to get through
    // these days.
    farm.pass(TimeSpan::fromDays(13));
}

TEST(InAppMessages, ABadgeLeadsThereFromALevelToo) {
    const TemporaryFolder folder;
    Farm farm(folder, DateTime(2026, 12, 3, 9));
    ASSERT_TRUE(farm.isThere);
    // The farm begins with 60 levels won, so the next one to play is 61.
    ASSERT_TRUE(farm.waitForLevel(61));
    farm.hand.tap("FeatureDropdown/Header");
    farm.hand.wait(1);
    Hand::savePicture("message_badge_in_level");
    farm.hand.tap("LevelOffers/InAppBadge/Button");
    ASSERT_TRUE(farm.session.runUntil([] { return Hand::sees("InAppMessage/Go"); }));
    farm.hand.wait(1);
    farm.hand.tap("InAppMessage/CloseButton");
    farm.hand.wait(1);
    // The message was opened on top of the level. Closing it must leave the level going on, with
    // no window left over.
    EXPECT_TRUE(farm.level()->IsLevelInProgress());
    EXPECT_FALSE(AM::Get<Marrowtap::IPopupManager>().HasActivePopups());
}

// Has no picture in any language, only those for everybody.
struct PlainPictures final : Assets::IImageLoader {
    // Carries its id and no sprite. That is enough here, as the test only asks whether a reference
    // came at all.
    struct Picture final : Assets::ISpriteReference {
        explicit Picture(Assets::ImageId id) : id(std::move(id)) {}
        const Assets::ImageId& ImageId() const override { return id; }
        engine::Sprite* Sprite() const override { return nullptr; }
        void Dispose() override {}
        Assets::ImageId id;
    };
    bool IsInCache(const Assets::ImageId&) override { return false; }
    engine::Task<Assets::SpriteReferencePtr> GetFromCache(Assets::ImageId, engine::CancelToken) override {
        return {};
    }
    // Fails in two ways that the feature has to tell apart: a timeout for any address while
    // offline, and a 404 while online for an address that doesn't end with plain.png.
    engine::Task<Assets::SpriteReferencePtr> Get(Assets::ImageId id, Actions::AsyncActionPriority,
                                                 engine::TimeSpan, engine::CancelToken) override {
        // Noted before anything can fail, so that asked also counts the requests that bring no
        // picture.
        asked.push_back(id.GetUrl());
        // The answer comes a frame later, so the caller really has to wait for it.
        co_await engine::nextFrame();
        if (!isOnline) throw Assets::TimeoutException(id.Id, {});
        if (id.GetUrl().ends_with("plain.png")) co_return std::make_shared<Picture>(id);
        throw Assets::ProtocolException(id.Id, engine::Error("missing"), 404);
    }
    std::vector<std::string> asked;
    bool isOnline = true;
};

TEST(InAppMessages, AnInvitationWaitsForWhatThePlayerHasOpened) {
    const TemporaryFolder folder;
    Farm farm(folder, DateTime(2026, 12, 3, 9));
    ASSERT_TRUE(farm.isThere);
    farm.closeWindows();
    const auto& popups = AM::Get<Marrowtap::IPopupManager>();
    auto& placements = AM::Get<PlacementCollection>();
    // With no window open, the back button brings up the question whether to leave the game. It
    // stands for something the player has opened himself.
    farm.hand.pressBack();
    farm.hand.wait(1);
    ASSERT_TRUE(popups.HasActivePopup(PopupID::exit_game));
    placements.Invoke(std::make_shared<Marrowtap::PopupAction>(PopupID::invite_friends,
                                                               &placements["BackToLobby"], nullptr));
    farm.hand.wait(1);
    EXPECT_FALSE(popups.HasActivePopup(PopupID::invite_friends));
    // Closes the question. The invitation that was held back now opens without being invoked
    // again, so it was kept and not dropped.
    farm.hand.pressBack();
    farm.hand.wait(1);
    EXPECT_TRUE(popups.HasActivePopup(PopupID::invite_friends));
}

TEST(InAppMessages, APictureThatALanguageLacksIsAskedForOnce) {
    Testing::FeatureWorld world;
    // The message names two pictures, one for everybody and one with a place for the language.
    // With a language filled in, the second is the one that PlainPictures answers with a 404.
    world.sections.texts["inapps"] = R"({"sg": 2, "s": [0], "c": [
        {"id": 1, "sg": 2, "s": [0], "img": "https://x.example/plain.png", "lbg": "https://x.example/%lang%.png"}]})";
    PlainPictures pictures;
    PromoGlobalCooldownFeature cooldown(world.Context());
    InAppMessagesFeature feature(world.Context(), pictures, cooldown);
    const auto started = feature.StartAsync({});
    ASSERT_TRUE(world.session.runUntil([&] { return started.isDone(); }));
    // Loads the picture once, runs the session until that is done, and answers whether a picture
    // came.
    const auto load = [&] {
        // Cleared first, so that the counts below belong to a single load.
        pictures.asked.clear();
        const auto loading =
            feature.LoadPicture(*feature.TryGetInApp(1), Actions::AsyncActionPriority::Foreground, {});
        world.session.runUntil([&] { return loading.isDone(); });
        return loading.result() != nullptr;
    };
    // The three loads ask for 1, 2 and 1 addresses. Offline, the first timeout ends the attempt.
    // Online, the picture for the language is missing and the plain one is taken. After that the
    // 404 is remembered, and the plain one is asked for directly. A timeout must not be remembered
    // like that, or the second load would skip the language.
    pictures.isOnline = false;
    EXPECT_FALSE(load());
    EXPECT_EQ(pictures.asked.size(), 1u) << "the other wouldn't come either";
    pictures.isOnline = true;
    EXPECT_TRUE(load());
    EXPECT_EQ(pictures.asked.size(), 2u) << "the bad connection said nothing about it";
    EXPECT_TRUE(load());
    EXPECT_EQ(pictures.asked, std::vector<std::string>{"https://x.example/plain.png"});
}

TEST(InAppMessages, AfterALevelOneLeadsStraightToTheNext) {
    const TemporaryFolder folder;
    // Shipped before the game is created, so that the message is there when the game starts.
    shipSection(folder, "inapps.json", engine::Json::parse(R"({"sg": "Or", "s": [0], "c": [
        {"id": 1, "n": "Next", "mn": "next", "sg": "Or", "s": [0], "type": 1, "ht": "inapp.challenge.title",
         "bt": "inapp.challenge.text", "ct": "inapp.challenge.play", "a": 2, "tr": 5, "x": 1, "tf": 1,
         "img": "https://assets.tillwick.invalid/messages/challenge.png"}]})"));
    RunningGame game(folder);
    ASSERT_TRUE(beginLevel(game, 7));
    for (const auto* word : game.level()->Game()->Words().GetUnrevealedWords()) {
        game.playWord(word->WordStr(), 0.05);
        game.hand.wait(0.4);
    }
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("InAppMessage/Go"); }));
    game.hand.wait(1);
    game.hand.tap("InAppMessage/Go");
    bool wasOnFarm = false;
    // Runs again and again until level 8, the one after the 7 just won, is in progress. Between
    // the two levels there may be none, so level() is checked before it is used.
    EXPECT_TRUE(game.session.runUntil([&] {
        // Collects over all the rounds. A look at the end would miss a farm that was shown only in
        // passing.
        wasOnFarm |= game.isOnFarm();
        game.passBoosterChoice();
        return game.level() && game.level()->IsLevelInProgress() && GetConfigId(*game.level()->Game()) == 8;
    }));
    EXPECT_FALSE(wasOnFarm);
}

TEST(InAppMessages, AChallengeIsToldByMessagesAndEndsWithItsReward) {
    const TemporaryFolder folder;
    Farm farm(folder, DateTime(2026, 12, 14, 22));
    ASSERT_TRUE(farm.isThere);
    // Other things may want to be seen first. False when there is no message among them.
    const auto comeHome = [&] {
        // Closes what stands before the message, one window a second. It ends when the message is
        // seen, when the placements have nothing more to do, or after twelve rounds, so that a
        // window that can't be closed doesn't hold the test forever.
        const auto closeOthers = [&] {
            for (int i = 0;
                 i < 12 && !Hand::sees("InAppMessage/Go") && AM::Get<PlacementCollection>().IsBusy(); ++i) {
                // With nothing open, it would ask whether he wants to leave.
                if (AM::Get<Marrowtap::IPopupManager>().HasActivePopups()) farm.hand.pressBack();
                farm.hand.wait(1);
            }
        };
        // Clears what is still open, then asks for the greetings of the lobby, and clears again
        // whatever came before the message.
        closeOthers();
        AM::Get<PlacementCollection>().Invoke("BackToLobby");
        farm.hand.wait(1.5);
        closeOthers();
        // Its picture comes in real time.
        constexpr double longestWait = 3;
        return farm.session.runUntil([] { return Hand::sees("InAppMessage/Go"); }, longestWait);
    };
    // A picture that comes too late is there the next time.
    const auto isTold = [&] { return comeHome() || comeHome() || comeHome(); };
    auto& challenge = AM::Get<RollingInappsChallengeFeature>();
    // The game began on Monday, 14 December, at 22:00. Nine hours later it is seven in the morning
    // of the 15th.
    farm.pass(TimeSpan::fromHours(9));  // to Tuesday
    ASSERT_TRUE(isTold());
    farm.hand.wait(0.5);
    Hand::savePicture("message_challenge");
    farm.hand.tap("InAppMessage/CloseButton");
    farm.hand.wait(1);
    using Item = RollingInappItemType;
    // Does what the challenge asks for: five levels, and then two boosters. The order matters, as
    // a booster used before the levels doesn't count.
    const auto win = [&] {
        for (int i = 0; i < 5; ++i) challenge.TryGetProgressInapps(Item::LevelCompleted);
        for (int i = 0; i < 2; ++i) challenge.TryGetProgressInapps(Item::BoosterUsed);
    };
    challenge.TryGetProgressInapps(Item::BoosterUsed);  // too early
    win();
    farm.pass(TimeSpan::fromDays(2));
    // Read before the message appears, so that the reward can't be part of it already.
    const std::int64_t wands = farm.Has(SkuId::MagicWand);
    ASSERT_TRUE(isTold());
    farm.hand.wait(0.5);
    Hand::savePicture("message_challenge_won");
    farm.hand.pressBack();  // there is no way out without the reward
    farm.hand.wait(6);
    EXPECT_EQ(farm.Has(SkuId::MagicWand), wands + 1);
    EXPECT_FALSE(comeHome()) << "once";

    // From Thursday the 17th to Tuesday the 22nd, a week after the first message. The challenge is
    // told anew and can be won a second time.
    farm.pass(TimeSpan::fromDays(5));
    ASSERT_TRUE(isTold());
    farm.hand.tap("InAppMessage/CloseButton");
    farm.hand.wait(1);
    win();
    farm.pass(TimeSpan::fromDays(17));
    // The answer isn't checked, since the message may be gone after 17 days. What counts is the
    // second wand.
    comeHome();
    EXPECT_EQ(farm.Has(SkuId::MagicWand), wands + 2) << "also when the message is over";
}

TEST(RollingBanners, LeadToWhatGoesOnAfterALevel) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 14, 9));
    ASSERT_TRUE(game.waitForLevel(1));
    // Each group has its turn at every fourth level.
    for (const int level : {56, 59}) {
        // Level 56 ends without banners and level 59 with them, so both sides of the turn are
        // seen.
        ASSERT_TRUE(game.jumpToLevel(level));
        game.findAllWords();
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("LevelComplete/Next"); }));
        // Stays on the screen at the end of level 59, where the banners are looked at.
        if (level == 59) break;
        game.hand.wait(2);
        EXPECT_FALSE(Hand::sees("Promotions/Banner1"));
        game.hand.tap("LevelComplete/Next");
        ASSERT_TRUE(game.waitForLevel(57));
    }
    // Each is there once its picture is.
    ASSERT_TRUE(game.session.runUntil([] {
        // The pages are looked up only once they are seen. Then each banner is asked itself,
        // because being active doesn't mean that its page is the one in front.
        if (!Hand::sees("Promotions/Pages")) return false;
        const engine::Node& pages = Hand::find("Promotions/Pages");
        return pages.find("Banner1")->isActive() && pages.find("Banner2")->isActive() &&
               pages.find("Banner3")->isActive();
    }));
    game.hand.wait(0.5);
    Hand::savePicture("banners");
    // A video pays once.
    game.hand.tap("Promotions/Dots/Dot3");
    game.hand.wait(0.5);
    Hand::savePicture("banners_reward");
    const std::int64_t coins = game.player().Coins();
    game.hand.tap("Banner3/Go");
    // One second longer than the video needs to earn its reward. Closed earlier, it wouldn't show
    // that 15 coins are paid.
    game.hand.wait(Presentation::HouseAds::RewardSeconds + 1);
    game.hand.tap("HouseAds/CloseAd");
    game.hand.wait(1);
    EXPECT_EQ(game.player().Coins(), coins + 15);
    EXPECT_FALSE(Hand::sees("Promotions/Banner3"));
    // Nothing is tapped during this time. The row has to reach Banner2 by itself after Banner3 is
    // gone.
    game.hand.wait(5.5);
    Hand::savePicture("banners_next");
    EXPECT_TRUE(Hand::sees("Promotions/Banner2"));
    game.hand.tap("Banner2/Go");
    game.hand.wait(1.5);
    Hand::savePicture("banners_followed");
    EXPECT_TRUE(Hand::sees("TriplePromotion/Offers"));
}

TEST(Offers, WinnersMayBuyABasketTwice) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    game.session.clock().setUtcNow(DateTime(2026, 12, 25, 9));
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.jumpToLevel(15));
    // Every fifth level.
    for (int level = 1; level < 5; ++level)
        EXPECT_FALSE(
            AM::Get<StorePromotionFeature>().CanShowCurrentCampaign(StorePromotionTrigger::LevelCompleted));
    // The four questions above were answered with no and counted as levels. This one is the fifth,
    // so the offer comes.
    game.findAllWords();
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("Promotions/Bundle1"); }));
    game.hand.wait(3);
    Hand::savePicture("offer_for_winners");
    const std::int64_t hammers = game.player().UserInventory().GetSkuAmount(SkuId::Hammer);
    // The second tap comes 0.4 seconds after the first, while the purchase may still be under way.
    for (int taps = 0; taps < 2; ++taps) {
        game.hand.tap("Bundle1/Buy");
        game.hand.wait(0.4);
    }
    game.hand.wait(4);
    Hand::savePicture("offer_for_winners_bought");
    // One basket brings two hammers. Had both taps bought one, there would be four more, which is
    // the count expected only after the separate purchase below.
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Hammer), hammers + 2)
        << "on top of the basket, and once for two quick taps";
    EXPECT_TRUE(Hand::sees("Promotions/Bundle1"));
    game.hand.tap("Bundle1/Buy");
    game.hand.wait(4);
    EXPECT_EQ(game.player().UserInventory().GetSkuAmount(SkuId::Hammer), hammers + 4);
    EXPECT_FALSE(Hand::sees("Promotions/Bundle1")) << "sold out";
}

TEST(Offers, MeetThePlayerAfterALevelAndOnTheFarm) {
    const TemporaryFolder folder;
    Farm game(folder, DateTime(2026, 12, 10, 9));
    ASSERT_TRUE(game.isThere);
    auto& piggies = AM::Get<PiggyBankFeature>();
    ASSERT_TRUE(piggies.TryGetPiggy());
    // Nothing is on offer yet, so the button that appears later comes from the visit to the store.
    EXPECT_FALSE(Hand::sees("StoreOffer/Button"));

    // Whoever leaves the store without buying finds an offer beside his farm. It's open as long as it lasts.
    game.hand.tap("FarmHud/Coins/More");
    game.hand.wait(1.5);
    game.hand.tap("Store/CloseButton");
    game.hand.wait(2);
    Hand::savePicture("offer_of_the_moment");
    game.hand.tap("StoreOffer/CloseButton");
    // Short enough to catch the offer in the picture while it is still on its way to its button.
    game.hand.wait(0.3);
    Hand::savePicture("offer_flies_away");
    game.closeWindows();
    game.tapFeature("StoreOffer");
    game.hand.wait(1.5);
    Hand::savePicture("offer_of_the_moment_again");
    ASSERT_TRUE(Hand::sees("CompositeBundle/Buy"));
    const std::int64_t before = game.player().Coins();
    game.hand.tap("CompositeBundle/Buy");
    game.hand.wait(6);
    EXPECT_GT(game.player().Coins(), before);
    game.closeWindows();
    EXPECT_FALSE(Hand::sees("StoreOffer/Button")) << "it can be bought once";
    Hand::savePicture("offer_bought");

    // The piggy is fed before the player's eyes.
    ASSERT_TRUE(game.waitForLevel(61));
    Hand::savePicture("offers_in_a_level");
    // Taken before the level is finished, as the level is what feeds the piggy.
    const int coins = piggies.TryGetPiggy()->Coins();
    game.findAllWords();
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("LevelComplete/Next"); }));
    game.hand.wait(3);
    Hand::savePicture("piggy_after_a_level");
    // Compares what the player was last shown with what was in it before. That the piggy got more
    // coins isn't enough: he must have seen them.
    EXPECT_GT(piggies.TryGetPiggy()->LastSeenCoins(), coins);
    game.hand.tap("LevelComplete/Panel/PiggyBank/View/Button");
    game.hand.wait(1.5);
    Hand::savePicture("piggy_after_a_level_open");
    EXPECT_TRUE(Hand::sees("PiggyBank/CloseButton"));
}

// Or he would pay twice.
TEST(Offers, LeaveAPlayerAloneWhosePaymentMayStillCome) {
    // Both ways to pay are tried, a bundle and a plain shelf, each with a fresh game.
    for (const char* button : {"CompositeBundle/Buy", "Shelf2/Buy"}) {
        SCOPED_TRACE(button);
        const TemporaryFolder folder;
        Farm game(folder, DateTime(2026, 12, 10, 9));
        ASSERT_TRUE(game.isThere);
        game.hand.tap("FarmHud/Coins/More");
        game.hand.wait(1.5);
        // Has to be set before the tap, since it decides how the next purchase ends: neither paid
        // nor refused, but put off.
        game.Store().setNextOutcome(platform::DesktopStore::Outcome::Defer);
        game.hand.tap(button);
        game.hand.wait(3);
        // Leaving the store without buying usually brings an offer, as in the test before. With a
        // payment still open, the store closes and no offer takes its place.
        EXPECT_FALSE(Hand::sees("Store/CloseButton"));
        EXPECT_FALSE(Hand::sees("StoreOffer/CloseButton"));
        Hand::savePicture("payment_may_still_come");
    }
}

TEST(Offers, ComeOneAtATimeAndNotToNewcomers) {
    const TemporaryFolder folder;
    // Only two levels won, which makes him a newcomer. The loop below takes him on from there.
    Farm game(folder, DateTime(2026, 12, 25, 9), 2);
    ASSERT_TRUE(game.isThere);
    std::vector<PopupID> met;
    // Notes the offers among the windows that open. Others, such as a bonus, may come as they like
    // and aren't counted.
    const auto listening = AM::Get<Marrowtap::IPopupManager>().PopUpShowEvent.subscribe([&](PopupID popup) {
        for (const PopupID offer :
             {PopupID::personal_offer, PopupID::store_offer_popup, PopupID::piggy_bank2_popup,
              PopupID::vip_subscription_offer_popup, PopupID::triple_promotion, PopupID::puzzle_promotion,
              PopupID::three_po, PopupID::x_three_po, PopupID::rolling_puzzle_popup}) {
            if (popup == offer) met.push_back(popup);
        }
    });
    std::vector<PopupID> all;
    for (const char* lesson :
         {"saga_lobby_button", "challenge_button_tutorial", "tournaments_lobby_tutorial", "WeeklyBonus"})
        game.player().SetUserWatchedTutorial(lesson);
    // Goes through 67 levels without playing them: the level won is set, the start of a level is
    // announced, four minutes pass and the lobby is entered. That makes 268 minutes of game time,
    // about four and a half hours.
    for (int levelsWon = 3; levelsWon <= 69; ++levelsWon) {
        SCOPED_TRACE(levelsWon);
        game.player().SetLastLevelWon(levelsWon);
        Messaging::Messenger::Send(LevelStartedMessage(levelsWon, ""));
        game.session.clock().setUtcNow(game.session.clock().utcNow() + engine::TimeSpan::fromMinutes(4));
        AM::Get<PlacementCollection>().Invoke("BackToLobby");
        game.hand.wait(0.6);
        game.closeWindows();
        // Up to eight levels won there is no offer at all. From the ninth on, a return to the
        // lobby brings one at most.
        EXPECT_LE(met.size(), levelsWon < 9 ? 0u : 1u);
        // Empties met for the next round while the loop goes over what was in it.
        for (const PopupID offer : std::exchange(met, {})) {
            // Compared with the last offer that came, even if several rounds without any lie
            // between the two.
            EXPECT_TRUE(all.empty() || all.back() != offer) << "he has just refused it";
            all.push_back(offer);
        }
    }
    // Without this, the test would also pass if no offer ever came.
    EXPECT_GE(all.size(), 2u);
}

TEST(Partners, LeaveNoTraceUntilTheyAnswer) {
    const TemporaryFolder folder;
    {
        // First without an answer from the partner: neither the button nor an offerwall for the
        // store may be there.
        Farm farm(folder, DateTime(2026, 12, 10, 9));
        ASSERT_TRUE(farm.isThere);
        farm.hand.wait(6);
        EXPECT_FALSE(Hand::sees("Cashout/Button"));
        EXPECT_FALSE(AM::Get<RevUFeature>().TryGetOfferwall(RevUOfferwallTriggerType::Store));
    }
    // This player has earned something there, and the button is switched on.
    shipSetting(folder, "gco_segments", "0");
    // The answer is a file in the cloud folder. It is written while no game is running, so that
    // the next one finds it from its start. The value reached equals the target, 5 of 5, and
    // canCashout is true.
    const std::string cloud = platform::cloudFolder(folder / "data/Services");
    engine::files::makeFolder(cloud);
    engine::files::writeAll(
        engine::files::join(cloud, "cashout.json"),
        R"({"status": "OK", "revShareCurrentValue": 5, "revShareTargetValue": 5, "canCashout": true})");
    Farm farm(folder, DateTime(2026, 12, 10, 10));
    ASSERT_TRUE(farm.isThere);
    farm.hand.wait(1);
    farm.unfoldFeature("Cashout");
    farm.hand.wait(0.5);
    Hand::savePicture("cashout_button");
    farm.tapFeature("Cashout");
    // The partner's offer opens in the same window as the in-app messages, so it is recognized by
    // the same button.
    ASSERT_TRUE(farm.session.runUntil([] { return Hand::sees("InAppMessage/Go"); }));
    farm.hand.wait(1);
    Hand::savePicture("cashout");
}

}  // namespace
}  // namespace Kestrova::Tillwick
