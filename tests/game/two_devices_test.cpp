/*
 * Plays the whole game on two devices that share one account, and checks whose progress survives,
 * when the player is asked, and that bought coins are counted once. A device is a temporary
 * folder, and so is the cloud, which TILLWICK_CLOUD points to. Each RunningGame is one start of
 * the program on a device and ends with its block, so progress passes from one block to the next
 * through these folders. The order of the blocks matters: one device first fills the account, then
 * the other signs in and meets that progress.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <random>

#include "cloud/api/cloud.h"
#include "core/api/messenger.h"
#include "engine/scene/main_loop.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "player/api/packing.h"
#include "player/api/payments.h"
#include "support/dying_process.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;

namespace {

constexpr int coinsBought = 5000;

// The sign-in service may not be there yet just after the start, hence Find with a check for null.
// Callers wait here before they use Get.
bool isSignedIn(RunningGame& game) {
    return game.session.runUntil([] {
        const auto* api = AM::Find<ISignInApi>();
        return api && api->IsSignedIn();
    });
}

// Starts at the farm's HUD, so callers visit the farm first. If the account holds other progress,
// the question about it is left open for the caller.
void signIn(RunningGame& game) {
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(1);
    Hand::savePicture("settings_sign_in");
    game.hand.tap("Settings/SignIn");
    EXPECT_TRUE(game.session.runUntil([] { return AM::Get<ISignInApi>().IsGoogleUser(); }));
    // What is saved in this very moment doesn't take the place of the account's other progress.
    AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
    game.hand.wait(1);
    EXPECT_FALSE(Hand::sees("Settings/SignIn"));
}

// Searches the raw files, so `text` has to be spelled just as the JSON is written: "level":14 has
// no space in it.
bool isInCloud(const TemporaryFolder& cloud, const std::string& text) {
    return std::ranges::any_of(engine::files::list(cloud.path()), [&](const auto& file) {
        return file.name.starts_with("https___users") &&
               engine::files::readAll(file.path).find(text) != std::string::npos;
    });
}

// Leaves what a finished purchase leaves, without a store: the payment, the coins and the message.
// The payment and the result share the transaction id t1, which marks them as one purchase.
void buyCoins() {
    auto& player = AM::Get<Player2>();
    player.Payments().Add(
        {.Timestamp = engine::utcNow(), .ProductId = "coins", .TransactionId = "t1", .PriceUsd = 5});
    player.Inventory().Add(SkuItem{SkuId::Coins, coinsBought}, {"test", "test"});
    const auto result = std::make_shared<Purchasing::PurchaseResult>(1, "coins", "t1", "", nullptr, "");
    result->SetReward(SkuBundle{{SkuId::Coins, coinsBought}});
    Messaging::Messenger::Default().Send(Purchasing::PurchaseCompletedMessage(result));
}

TEST(TwoDevices, ThePlayerChoosesWhichProgressGoesOnAndKeepsWhatWasBought) {
    const TemporaryFolder first, second, cloud;
    ::setenv("TILLWICK_CLOUD", cloud.path().c_str(), 1);
    std::int64_t coins = 0;
    {
        RunningGame game(first);
        ASSERT_TRUE(game.visitFarm(14));
        ASSERT_TRUE(isSignedIn(game));
        signIn(game);
        EXPECT_TRUE(AM::Get<ISignInApi>().IsGoogleUser());
        coins = game.player().Coins();
    }
    {
        RunningGame game(second);
        ASSERT_TRUE(game.visitFarm(12));
        ASSERT_TRUE(isSignedIn(game));
        buyCoins();
        signIn(game);
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("MergeAccounts/Confirm"); }));
    }
    {
        // Whoever closes the game instead of answering is asked again, and has lost neither progress.
        RunningGame game(second);
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("MergeAccounts/Confirm"); }));
        // Without an answer the device stays at its own level 12 and the cloud at 14, so the save
        // pushed by signIn must not have replaced the cloud's.
        EXPECT_EQ(game.player().LastLevelWon(), 12);
        game.hand.wait(0.5);
        EXPECT_TRUE(isInCloud(cloud, "\"level\":14"));
        game.hand.tap("MergeAccounts/Cloud");
        Hand::savePicture("merge_accounts");
        game.hand.tap("MergeAccounts/Confirm");
        // Taking the cloud's progress ends the game, and the next start on this folder shows it.
        ASSERT_TRUE(game.session.runUntil([] { return engine::MainLoop::current().isQuitting(); }));
    }
    {
        RunningGame game(second);
        ASSERT_TRUE(isSignedIn(game));
        EXPECT_EQ(game.player().LastLevelWon(), 14);
        EXPECT_EQ(game.player().Coins(), coins + coinsBought);
    }
    // What the first device will be told about the account. Its data comes from the second
    // device's save below, once another start has shown that the purchase isn't added again.
    DatabaseUserDataDto other{.ts = 0, .level = 14};
    {
        RunningGame game(second);
        ASSERT_TRUE(isSignedIn(game));
        EXPECT_TRUE(AM::Get<ISignInApi>().IsGoogleUser());
        EXPECT_EQ(game.player().LastLevelWon(), 14);
        EXPECT_EQ(game.player().Coins(), coins + coinsBought);
        other.data = AM::Get<Marrowtap::SaveManager>().GetSaveData();
    }
    // The first device's progress goes on without a question, and with what was bought on the second one.
    RunningGame game(first);
    ASSERT_TRUE(isSignedIn(game));
    coins = game.player().Coins();
    AM::Get<IUserDataAccess>().SetKnown(other);
    // The same news comes twice, but the purchase counts once: 1000 coins become 6000 and stay
    // 6000, not 11000.
    for (int i = 0; i < 2; ++i) {
        AM::Get<ISignInApi>().SignInCompleted.raise(
            {.UserId = AM::Get<ISignInApi>().UserId(), .UserData = other, .IsAutoSignIn = true});
        // In the second round this is true at once, so only the wait after it gives a wrong second
        // credit time to appear.
        game.session.runUntil([&] { return game.player().Coins() == coins + coinsBought; });
        game.hand.wait(0.5);
        EXPECT_EQ(game.player().Coins(), coins + coinsBought);
    }
    ::unsetenv("TILLWICK_CLOUD");
}

// Signs in with the account, chooses, and plays on: in a new game when it was the cloud's progress.
void meetOtherProgress(const TemporaryFolder& folder, bool takesCloud,
                       const std::function<void(RunningGame&)>& playOn,
                       const std::function<void()>& hasBegun) {
    // Taking the cloud's progress makes the first game quit, and the second start goes on with it.
    // If sign-in fails or both games quit, playOn isn't called, which the caller has to notice.
    for (int games = 0; games < 2; ++games) {
        RunningGame game(folder);
        if (!isSignedIn(game)) return;
        if (games == 0) hasBegun();
        if (!AM::Get<ISignInApi>().IsGoogleUser()) AM::Get<ISignInApi>().SignInGoogleAsync({}).forget();
        game.hand.wait(4);
        // The cloud answers in real time.
        constexpr double longestAnswer = 3;
        // No question in this time is no failure, as an earlier run on the same folder may have
        // settled it.
        game.session.runUntil([] { return Hand::sees("MergeAccounts/Confirm"); }, longestAnswer);
        // What greets the player may stand before the question, one window after the other.
        for (int quiet = 0; quiet < 4 && !Hand::sees("MergeAccounts/Confirm"); ++quiet) {
            if (AM::Get<Marrowtap::IPopupManager>().HasActivePopups()) {
                game.hand.pressBack();
                // The loop's own step turns this into 1, so three more looks, a second apart,
                // follow the last window that was closed.
                quiet = 0;
            }
            game.hand.wait(1);
        }
        if (Hand::sees("MergeAccounts/Confirm")) {
            game.hand.wait(1);
            game.hand.tap(takesCloud ? "MergeAccounts/Cloud" : "MergeAccounts/Device");
            game.hand.tap("MergeAccounts/Confirm");
            game.hand.wait(2);
        }
        if (!engine::MainLoop::current().isQuitting()) return playOn(game);
    }
}

// Prepares both devices once, then lets the program die somewhere in the meeting and starts it
// again on the same folders. However far the first run got, the second must end with the chosen
// progress and the purchase counted once.
TEST(TwoDevices, NothingIsLostOrDoubledWhenTheProgramDiesWhileTheyMeet) {
    const TemporaryFolder first, second, cloud;
    ::setenv("TILLWICK_CLOUD", cloud.path().c_str(), 1);
    std::int64_t coinsOfCloud = 0, coinsOfDevice = 0;
    {
        RunningGame game(first);
        ASSERT_TRUE(game.visitFarm(14));
        ASSERT_TRUE(isSignedIn(game));
        signIn(game);
        coinsOfCloud = game.player().Coins();
    }
    {
        RunningGame game(second);
        ASSERT_TRUE(game.visitFarm(12));
        ASSERT_TRUE(isSignedIn(game));
        buyCoins();
        // Read after buyCoins, so the 5000 are already in it. That's why the check below adds
        // coinsBought only to the cloud's coins.
        coinsOfDevice = game.player().Coins();
    }
    std::random_device random;
    for (int round = 0; round < 4 && !HasFailure(); ++round) {
        const bool takesCloud = round % 2 == 0;
        // Between 0 and 2999 ms, drawn anew for each round. The trace prints it, as a failure
        // couldn't be repeated without it.
        const std::chrono::milliseconds time(random() % 3000);
        SCOPED_TRACE((takesCloud ? "cloud, after " : "device, after ") + std::to_string(time.count()) +
                     " ms");
        // A death leaves its marks on the device and in the cloud, so each round gets its own
        // copies of the prepared folders.
        const TemporaryFolder device, service;
        const auto options =
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
        std::filesystem::copy(second.path(), device.path(), options);
        std::filesystem::copy(cloud.path(), service.path(), options);
        ::setenv("TILLWICK_CLOUD", service.path().c_str(), 1);
        ASSERT_TRUE(diesAfter(time, [&](const auto& hasBegun) {
            meetOtherProgress(
                device, takesCloud, [](RunningGame& game) { game.hand.wait(1e6); }, hasBegun);
        }));
        // Without this flag, a run that never reaches playOn would skip both comparisons and pass.
        bool isOver = false;
        meetOtherProgress(
            device, takesCloud,
            [&](RunningGame& game) {
                isOver = true;
                EXPECT_EQ(game.player().LastLevelWon(), takesCloud ? 14 : 12);
                EXPECT_EQ(game.player().Coins(), takesCloud ? coinsOfCloud + coinsBought : coinsOfDevice);
            },
            [] {});
        EXPECT_TRUE(isOver);
    }
    ::unsetenv("TILLWICK_CLOUD");
}

// Replaces files of the same name but removes nothing: what only the target has stays there.
void copyAll(const TemporaryFolder& from, const TemporaryFolder& to) {
    std::filesystem::copy(
        from.path(), to.path(),
        std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
}

// What the cloud keeps for the account. `change` may put something else in its place.
engine::Json savedRecord(const TemporaryFolder& cloud,
                         const std::function<void(engine::Json&)>& change = {}) {
    // Stops at the first user whose name starts with "google-". Without one, `change` isn't called
    // and the result is an empty Json.
    for (const auto& file : engine::files::list(cloud.path())) {
        if (file.isFolder || !file.name.starts_with("https___users")) continue;
        engine::Json all = engine::Json::parse(engine::files::readAll(file.path));
        for (const auto& [user, branch] : all["users"].members()) {
            if (!user.starts_with("google-")) continue;
            const engine::Json record = branch["data"];
            if (change) {
                change(all.member("users").member(user).member("data"));
                engine::files::replace(file.path, all.write());
            }
            return record;
        }
    }
    return {};
}

std::string idOf(const engine::Json& record) {
    return IUserDataAccess::IdOf({.data = record["data"].text()});
}

// Leaves a game that is quitting, so the cloud's farm shows only after a new start. A failed
// ASSERT_TRUE leaves this function, not the test that called it.
void takeSavedFarm(RunningGame& game) {
    ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("MergeAccounts/Confirm"); }));
    game.hand.wait(1);
    game.hand.tap("MergeAccounts/Cloud");
    game.hand.tap("MergeAccounts/Confirm");
    ASSERT_TRUE(game.session.runUntil([] { return engine::MainLoop::current().isQuitting(); }));
}

// Losing the focus stands for leaving the game. The two seconds let its save get to the cloud,
// which the tests copy or read right afterwards.
void putDown(RunningGame& game) {
    engine::MainLoop::current().setFocused(false);
    game.hand.wait(2);
}

// A save's answer may be late, or the save doesn't arrive at all.
struct SlowCloud final : platform::DesktopCloud {
    using DesktopCloud::DesktopCloud;
    engine::Task<void> write(std::string database, std::string path, engine::Json value) override {
        // Taken at the call, because the test resets `late` while this save is still waiting for
        // its answer.
        const auto answer = path.ends_with("/data") ? late : std::nullopt;
        // Thrown before the write, so a save that is cut off never arrives. A late one is written
        // first and only its answer waits: the record is in the cloud before the game knows.
        if (isCutOff) throw engine::Error(engine::ErrorKind::HttpRequest, "Nobody answers.");
        co_await DesktopCloud::write(std::move(database), std::move(path), std::move(value));
        if (answer) co_await answer->task();
    }
    std::optional<engine::CompletionSource<>> late;
    bool isCutOff = false;
};

// The phone sleeps while he plays on a tablet, whose clock is behind and where he wins no level.
TEST(TwoDevices, APhoneThatWakesUpGoesOnWithWhatWasPlayedElsewhereAndAsksWhoHasPlayedOnBoth) {
    const TemporaryFolder phone, tablet, cloud, cloudBefore, cloudAfter;
    ::setenv("TILLWICK_CLOUD", cloud.path().c_str(), 1);
    // By their own clocks, the phone plays at 12:00 and 12:10 and wakes at 13:10, while the tablet
    // starts at 9:00. Going by time alone, the tablet's progress would seem the older one.
    const engine::DateTime noon(2026, 12, 22, 12);
    constexpr int coinsWon = 700;
    std::int64_t coins = 0;
    {
        RunningGame game(phone);
        game.session.clock().setUtcNow(noon);
        ASSERT_TRUE(game.visitFarm(14));
        ASSERT_TRUE(isSignedIn(game));
        signIn(game);
        coins = game.player().Coins();
    }
    {
        RunningGame game(phone);
        ASSERT_TRUE(isSignedIn(game));
        game.hand.wait(5);
        putDown(game);
    }
    {
        RunningGame game(tablet);
        game.session.clock().setUtcNow(noon - engine::TimeSpan::fromHours(3));
        ASSERT_TRUE(game.visitFarm(12));
        ASSERT_TRUE(isSignedIn(game));
        signIn(game);
        takeSavedFarm(game);
    }
    // The cloud before the tablet plays on; cloudAfter has its 700 coins as well. In each round
    // the phone plays against the first state and wakes up to the second.
    copyAll(cloud, cloudBefore);
    const std::string takenOver = idOf(savedRecord(cloud));
    {
        RunningGame game(tablet);
        ASSERT_TRUE(isSignedIn(game));
        game.hand.wait(5);
        EXPECT_FALSE(Hand::sees("MergeAccounts/Confirm"));
        ASSERT_EQ(game.player().LastLevelWon(), 14);
        AM::Get<Player2>().Inventory().Add(SkuItem{SkuId::Coins, coinsWon}, {"test", "test"});
        putDown(game);
    }
    copyAll(cloud, cloudAfter);
    // The order counts, as `>= HasSentTwoSaves` below takes in the last two. The phone asks only
    // if it has something that the tablet's save doesn't build on: a touch after waking, or a save
    // that never arrived.
    enum class Phone { Sleeps, IsTouchedAgain, HasSentTwoSaves, HasLostItsLastSave };
    for (const Phone phoneThat :
         {Phone::Sleeps, Phone::IsTouchedAgain, Phone::HasSentTwoSaves, Phone::HasLostItsLastSave}) {
        SCOPED_TRACE(static_cast<int>(phoneThat));
        const bool isAsked = phoneThat == Phone::IsTouchedAgain || phoneThat == Phone::HasLostItsLastSave;
        const TemporaryFolder device;
        copyAll(phone, device);
        copyAll(cloudBefore, cloud);
        {
            RunningGame game(device);
            auto own = std::make_unique<SlowCloud>(device / "data/Services");
            SlowCloud& service = *own;
            platform::Services::current().cloud = std::move(own);
            game.session.clock().setUtcNow(noon + engine::TimeSpan::fromMinutes(10));
            ASSERT_TRUE(isSignedIn(game));
            game.hand.wait(5);
            EXPECT_FALSE(Hand::sees("MergeAccounts/Confirm"));
            const engine::CompletionSource<> olderSaveArrives;
            // While that one is on its way, he plays on.
            if (phoneThat >= Phone::HasSentTwoSaves) {
                // Holds back the answer to the save pushed below. After the reset, newer saves are
                // answered at once and so overtake it.
                service.late = olderSaveArrives;
                game.pass(engine::TimeSpan::fromMinutes(2));
                AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
                game.hand.wait(1);
                game.pass({});
                service.late.reset();
            }
            service.isCutOff = phoneThat == Phone::HasLostItsLastSave;
            // Here the older save is answered before the phone is put down, so that only the last
            // one is missing. Otherwise its answer comes after putDown, behind that of the newer
            // save.
            if (service.isCutOff) olderSaveArrives.trySetResult();
            putDown(game);
            olderSaveArrives.trySetResult();
            game.hand.wait(1);
            service.isCutOff = false;
            game.session.clock().setUtcNow(noon + engine::TimeSpan::fromMinutes(70));
            // The tablet has gone on from the save that the phone has left, which is as good as its own time.
            const engine::Json left = savedRecord(cloud);
            copyAll(cloudAfter, cloud);
            // Makes the tablet's save a successor of the phone's: the id it went on from becomes
            // that of `left`. The text is packed, so it is unpacked for the exchange and packed
            // again. The time stamp ends up just 1 above the phone's.
            savedRecord(cloud, [&](engine::Json& record) {
                const std::string save = AppTools::UnzipSmartStr(record["data"].text()).value();
                record.set("data", AppTools::ZipToStr(engine::replaceAll(save, takenOver, idOf(left))));
                record.set("ts", left["ts"].integer() + 1);
            });
            engine::MainLoop::current().setFocused(true);
            if (phoneThat == Phone::IsTouchedAgain) {
                // Far off the screen, so that it hits nothing and only shows that somebody is
                // playing here.
                game.hand.press({0, -1e5});
                game.hand.release();
            }
            // The phone pushes its own state although the cloud has moved on. The coins checked
            // after the next start show that the tablet's 700 weren't overwritten.
            AM::Get<Marrowtap::SaveManager>().SaveAndPushToFirebase();
            if (isAsked) {
                ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("MergeAccounts/Confirm"); }));
                game.hand.wait(1);
                Hand::savePicture("merge_accounts_awake");
                takeSavedFarm(game);
            } else {
                ASSERT_TRUE(game.session.runUntil([] { return engine::MainLoop::current().isQuitting(); }));
            }
        }
        RunningGame game(device);
        ASSERT_TRUE(isSignedIn(game));
        EXPECT_EQ(game.player().Coins(), coins + coinsWon);
        game.hand.wait(5);
        EXPECT_FALSE(Hand::sees("MergeAccounts/Confirm"));
    }
    ::unsetenv("TILLWICK_CLOUD");
}

// Here both clocks agree and each device is put down before the next is taken, so each start has
// to go on from the last save without a question.
TEST(TwoDevices, WhoeverPutsOneDownAndTakesTheOtherIsntAsked) {
    const TemporaryFolder phone, tablet, cloud;
    ::setenv("TILLWICK_CLOUD", cloud.path().c_str(), 1);
    engine::DateTime now(2026, 12, 22, 12);
    {
        RunningGame game(phone);
        game.session.clock().setUtcNow(now);
        ASSERT_TRUE(game.visitFarm(14));
        ASSERT_TRUE(isSignedIn(game));
        signIn(game);
    }
    {
        RunningGame game(phone);
        ASSERT_TRUE(isSignedIn(game));
        game.hand.wait(5);
        putDown(game);
    }
    {
        RunningGame game(tablet);
        game.session.clock().setUtcNow(now);
        ASSERT_TRUE(game.visitFarm(12));
        ASSERT_TRUE(isSignedIn(game));
        signIn(game);
        takeSavedFarm(game);
    }
    // Below zero means that no device has played in the loop yet, so the first has nothing to be
    // compared with.
    std::int64_t coins = -1;
    // Changes devices in both directions and takes the phone twice in a row, when its own save is
    // the latest. The traced hours are 17, 22, 3, 8, 13 and 18.
    for (const TemporaryFolder* device : {&tablet, &phone, &tablet, &phone, &phone, &tablet}) {
        now = now + engine::TimeSpan::fromHours(5);
        SCOPED_TRACE(now.hour());
        // With what was played elsewhere, the game begins anew.
        bool isThere = false;
        for (int games = 0; games < 2 && !isThere; ++games) {
            RunningGame game(*device);
            game.session.clock().setUtcNow(now);
            const auto isQuitting = [] { return engine::MainLoop::current().isQuitting(); };
            ASSERT_TRUE(game.session.runUntil([&] {
                return isQuitting() || game.isOnFarm() || game.windowOnTop() != Marrowtap::PopupID::none;
            }));
            // This start only took over the newer progress. The second has to reach the farm, or
            // isThere stays false.
            if (isQuitting()) continue;
            isThere = true;
            game.hand.wait(5);
            EXPECT_FALSE(Hand::sees("MergeAccounts/Confirm"));
            if (coins >= 0) EXPECT_EQ(game.player().Coins(), coins);
            game.hand.press({0, -1e5});
            game.hand.release();
            AM::Get<Player2>().Inventory().Add(SkuItem{SkuId::Coins, 100}, {"test", "test"});
            game.hand.wait(1);
            coins = game.player().Coins();
            putDown(game);
        }
        EXPECT_TRUE(isThere);
    }
    ::unsetenv("TILLWICK_CLOUD");
}

}  // namespace
