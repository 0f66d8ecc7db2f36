/*
 * Covers signing in and what hangs on it: providers and their plugins, the button in the settings,
 * a cloud that fails or answers late, accounts kept between runs, and the reports sent to
 * analytics and tournaments. Most tests drive a RunningGame and read the outcome from ISignInApi.
 * The clouds derived from DesktopCloud are put into Services::current() after the game is built
 * and before it visits the farm, so the game signs in through them. Environment variables choose
 * how some sign-ins answer; they belong to the whole process and are therefore unset again.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "cloud/api/cloud.h"
#include "cloud/service/cloud_analytics.h"
#include "cloud/sign_in/auth_providers.h"
#include "data/api/http_factory.h"
#include "engine/base/async.h"
#include "engine/prefs/preferences.h"
#include "game/running_game.h"
#include "platform/services.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick;

namespace {

// A plugin that writes down what it is told, so that a test can compare the whole story as one
// text.
struct Notes final : SignIn::AuthProviderPlugin {
    void OnAuthenticateStarted(const std::string& id, const Tracking::FunnelPtr& funnel) override {
        text += "started " + id + " from " + funnel->Source.value_or("") + "; ";
        // Thrown after the note is written. Neither the other plugin nor the sign-in itself may
        // suffer from it, which the text of the second plugin proves.
        throw engine::Error("others must still hear of it");
    }
    void OnAuthenticateCompleted(const SignIn::AuthResult& result, const Tracking::FunnelPtr&) override {
        text += result.ToString();
    }
    void OnAuthenticateFailed(const std::string&, const engine::Error& error,
                              const Tracking::FunnelPtr&) override {
        text += "failed: " + error.message();
    }
    std::string text;
};

// A provider whose outcome the test picks through failure; empty means success.
struct TestProvider final : SignIn::AuthProvider {
    using AuthProvider::AuthProvider;
    engine::Task<SignIn::AuthResult> Authenticate(SignIn::AuthFlags, engine::CancelToken) override {
        // Keeps the attempt running for a frame, so that a second one started meanwhile can be
        // refused.
        co_await engine::nextFrame();
        if (failure) throw *failure;
        // The token's text must not turn up in the notes: ToString is expected to say only
        // "IdToken=yes".
        co_return SignIn::AuthResult{.ProviderId = "Test", .UserId = "7", .IdToken = "secret"};
    }
    std::optional<engine::Error> failure;
};

TEST(SignIn, IsToldToAllAndSaysNoSecrets) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // The logger factory isn't there at once after the start, and the provider needs it.
    ASSERT_TRUE(game.session.runUntil([] { return AM::Find<Logging::ILoggerFactory>(); }));
    TestProvider provider("Test", AM::Get<Logging::ILoggerFactory>());
    const auto first = std::make_shared<Notes>(), second = std::make_shared<Notes>();
    provider.Plugins() = {first, second};
    // Runs one attempt with the given failure and sums it up as the error's message, "cancelled"
    // or the user's id. The second call has to fail immediately, before any frame passes. The
    // notes are cleared first, so they tell of the latest attempt only.
    const auto outcomeOf = [&](std::optional<engine::Error> failure) {
        first->text.clear();
        second->text.clear();
        provider.failure = std::move(failure);
        const auto task = provider.AuthenticateAsync(SignIn::AuthFlags::None, {}, {});
        const auto tooMany = provider.AuthenticateAsync(SignIn::AuthFlags::None, {}, {});
        EXPECT_TRUE(tooMany.isFailed()) << "one at a time";
        game.session.runUntil([&] { return task.isDone(); });
        return task.isFailed()      ? task.error().message()
               : task.isCancelled() ? "cancelled"
                                    : task.result().UserId;
    };
    EXPECT_EQ(outcomeOf({}), "7");
    EXPECT_EQ(
        second->text,
        "started Test from AuthenticateAsync; AuthResult(Provider=Test, UserId=7, IdToken=yes, AuthCode=no)");
    EXPECT_EQ(outcomeOf(engine::Error::cancelled()), "cancelled");
    // Being not authenticated keeps its own message. Any other error, like the cut wire below,
    // reaches the caller as "Authenticate failed", while the plugins hear the original message.
    EXPECT_EQ(outcomeOf(SignIn::NotAuthenticatedError("Test")), "Not authenticated");
    EXPECT_EQ(outcomeOf(engine::Error("The wire is cut.")), "Authenticate failed");
    EXPECT_EQ(first->text, "started Test from AuthenticateAsync; failed: The wire is cut.");
}

TEST(SignIn, CanBeTriedAgain) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(12));
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(1);
    // Success comes last, because the first two answers must leave him signed out of Google with
    // the button still there for another try.
    for (const std::string answer : {"cancel", "fail", "ann"}) {
        SCOPED_TRACE(answer);
        ::setenv("TILLWICK_SIGN_IN", answer.c_str(), 1);
        game.hand.tap("Settings/SignIn");
        game.hand.wait(1);
        Hand::savePicture("sign_in_" + answer);
        // Only a failure brings up a message; cancelling stays silent.
        EXPECT_EQ(Hand::sees("Message/Ok"), answer == "fail") << "who changed his mind knows it";
        if (answer == "fail") game.hand.tap("Message/Ok");
        game.hand.wait(1);
        EXPECT_EQ(AM::Get<ISignInApi>().IsGoogleUser(), answer == "ann");
    }
    ::unsetenv("TILLWICK_SIGN_IN");
}

TEST(SignIn, IsOfferedAsSoonAsTheNetworkIsBack) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(12));
    auto& reachability = platform::Services::current().reachability;
    // Keeps the real check and puts one in its place that reports no network.
    const auto online = std::exchange(reachability, [] { return platform::Reachability::None; });
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(1);
    EXPECT_FALSE(Hand::sees("Settings/SignIn"));
    // The settings stay open meanwhile, so the button has to appear in a window already shown.
    reachability = online;
    game.hand.wait(2);
    game.hand.tap("Settings/SignIn");
    EXPECT_TRUE(game.session.runUntil([] { return AM::Get<ISignInApi>().IsGoogleUser(); }));
}

// Neither an account nor any record can be reached for a moment; or the account answers late.
struct BrokenCloud final : platform::DesktopCloud {
    // Completed from the start, so accounts answer without delay until a test puts a fresh source
    // in its place.
    explicit BrokenCloud(const std::string& folder) : DesktopCloud(folder) { accountAnswers.trySetResult(); }
    engine::Task<std::string> signIn(Credential kind, std::string token) override {
        // Custom tokens pass straight through; only the other kinds of credential fail or wait.
        if (kind != Credential::CustomToken) {
            if (isBroken) throw engine::Error(engine::ErrorKind::HttpRequest, "Try again later.");
            co_await accountAnswers.task();
        }
        co_return co_await DesktopCloud::signIn(kind, std::move(token));
    }
    engine::Task<std::optional<std::string>> read(std::string database, std::string path) override {
        // This isn't a coroutine, so the error is thrown at the call itself, while the one in
        // signIn arrives through the task.
        if (isBroken) throw engine::Error(engine::ErrorKind::HttpRequest, "Try again later.");
        return DesktopCloud::read(std::move(database), std::move(path));
    }
    bool isBroken = false;
    engine::CompletionSource<> accountAnswers;
};

TEST(SignIn, WhoseAccountFailsIsAGuestAgain) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // The services take ownership, so the reference is taken before the move. It holds as long as
    // this cloud stays in place.
    auto own = std::make_unique<BrokenCloud>(folder / "data/Services");
    BrokenCloud& cloud = *own;
    platform::Services::current().cloud = std::move(own);
    ASSERT_TRUE(game.visitFarm(12));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<ISignInApi>().IsSignedIn(); }));
    const std::string guest = AM::Get<ISignInApi>().UserId();
    game.hand.tap("FarmHud/Settings");
    game.hand.wait(1);
    // The first round has an account that fails, the second one that doesn't answer until the game
    // has given up.
    for (const bool answersLate : {false, true}) {
        SCOPED_TRACE(answersLate);
        // A fresh source leaves the sign-in waiting until trySetResult is called below.
        if (answersLate) cloud.accountAnswers = {};
        cloud.isBroken = !answersLate;
        game.hand.tap("Settings/SignIn");
        // In seconds. It has to outlast the time the game itself waits for an account before it
        // shows the message.
        constexpr double longestPatience = 35;
        ASSERT_TRUE(game.session.runUntil([] { return Hand::sees("Message/Ok"); }, longestPatience));
        // The cloud works again before a token is asked for, so that the guest can get one.
        cloud.isBroken = false;
        const auto token = AM::Get<Http::IAuthTokenProvider>().GetTokenAsync(false, {});
        ASSERT_TRUE(game.session.runUntil([&] { return token.isDone(); }, 30));
        // Only now does the late account answer, after the guest has his token. It must no longer
        // change who is signed in.
        cloud.accountAnswers.trySetResult();
        game.hand.wait(1);
        EXPECT_EQ(AM::Get<ISignInApi>().UserId(), guest);
        // Game and cloud have to agree on the user, or records would be asked for under the wrong
        // id.
        EXPECT_EQ(cloud.userId(), guest);
        game.hand.tap("Message/Ok");
        game.hand.wait(1);
    }
}

TEST(SignIn, AnAccountThatFailsForAMomentStaysHis) {
    const TemporaryFolder folder;
    {
        // The first run signs in with Google and saves, so the second one starts with an account
        // to restore.
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(12));
        const auto signIn = AM::Get<ISignInApi>().SignInGoogleAsync({});
        ASSERT_TRUE(game.session.runUntil([&] { return signIn.isDone(); }));
        AM::Get<Marrowtap::SaveManager>().SaveNow();
    }
    RunningGame game(folder);
    auto own = std::make_unique<BrokenCloud>(folder / "data/Services");
    BrokenCloud& cloud = *own;
    cloud.isBroken = true;
    platform::Services::current().cloud = std::move(own);
    ASSERT_TRUE(game.visitFarm(12));
    // The farm can be reached without an account, but falling back to a guest would put another
    // user in the place of his own.
    EXPECT_FALSE(AM::Get<ISignInApi>().IsSignedIn()) << "not as a guest either";
    cloud.isBroken = false;
    // Once the cloud answers again, a request for a token is enough to have him back, without a
    // tap on the button.
    const auto token = AM::Get<Http::IAuthTokenProvider>().GetTokenAsync(false, {});
    ASSERT_TRUE(game.session.runUntil([&] { return token.isDone(); }, 30));
    EXPECT_TRUE(AM::Get<ISignInApi>().IsGoogleUser());
}

// A damaged file of preferences doesn't lock him out.
TEST(SignIn, KnowsTheDeviceWithoutItsPreferences) {
    const TemporaryFolder folder;
    std::string id;
    for (const char* run : {"first", "second"}) {
        SCOPED_TRACE(run);
        RunningGame game(folder);
        ASSERT_TRUE(game.session.runUntil(
            [] { return AM::Find<ISignInApi>() && AM::Get<ISignInApi>().IsSignedIn(); }));
        // The first run only sets the id; the comparison means something in the second, which has
        // to find the same user without the two preferences.
        if (id.empty()) id = AM::Get<ISignInApi>().UserId();
        EXPECT_EQ(AM::Get<ISignInApi>().UserId(), id);
        engine::Preferences::current().remove("udid");
        engine::Preferences::current().remove("udid_secret");
        // Writes the removal out, so that the next run doesn't read the old values.
        engine::Preferences::current().flush();
    }
}

// Answers some frames late.
struct LateCloud final : platform::DesktopCloud {
    using DesktopCloud::DesktopCloud;
    engine::Task<std::optional<std::string>> read(std::string database, std::string path) override {
        auto text = co_await DesktopCloud::read(std::move(database), std::move(path));
        // The record is read before the frames pass. So an answer can belong to the user of the
        // moment of asking and arrive when another one is signed in.
        for (int frame = 0; frame < 5; ++frame) co_await engine::nextFrame();
        co_return text;
    }
};

TEST(SignIn, GivesNobodyWhatWasAskedForAnother) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    platform::Services::current().cloud = std::make_unique<LateCloud>(folder / "data/Services");
    ASSERT_TRUE(game.visitFarm(12));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<ISignInApi>().IsSignedIn(); }));
    auto& cloud = *platform::Services::current().cloud;
    engine::Json gift = engine::Json::object();
    gift.set("giftType", 1);
    // The gift lies under the guest's id. Nobody awaits the writing, hence the wait after it.
    cloud.write("https://gifts.tillwick.invalid/", "gifts/" + cloud.userId() + "/mia", gift).forget();
    game.hand.wait(1);

    auto& access = AM::Get<IUserDataAccess>();
    std::vector<engine::Task<std::vector<GiftDto>>> answers;
    const auto signIn = AM::Get<ISignInApi>().SignInGoogleAsync({});
    std::size_t before = 0;
    // Asks for the gifts at each check while the sign-in runs, so that requests are under way when
    // the account changes.
    ASSERT_TRUE(game.session.runUntil([&] {
        if (AM::Get<ISignInApi>().IsGoogleUser()) return true;
        // Ends up as the number of answers that had arrived at the last check before the change.
        before = std::ranges::count_if(answers, [](const auto& answer) { return answer.isDone(); });
        answers.push_back(access.GetGiftsAsync({}));
        return false;
    }));
    game.hand.wait(1);
    // Without an answer from the guest's time the comparison below would prove nothing.
    ASSERT_GT(before, 0u);
    EXPECT_EQ(answers.front().result().size(), 1u);
    // The last request was still made as the guest, but its answer comes after the change. It must
    // be empty although the guest has a gift.
    EXPECT_TRUE(answers.back().result().empty());
}

TEST(SignIn, FindsWhoPlaysWithPlayGames) {
    const TemporaryFolder folder;
    ::setenv("TILLWICK_PLAY_GAMES", "ann", 1);
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.session.runUntil(
            [] { return AM::Find<ISignInApi>() && AM::Get<ISignInApi>().IsSignedIn(); }));
        // Such a player is signed in under an id of its own kind, yet doesn't count as a Google
        // user.
        EXPECT_TRUE(AM::Get<ISignInApi>().UserId().starts_with("games-"));
        EXPECT_FALSE(AM::Get<ISignInApi>().IsGoogleUser());
    }
    ::unsetenv("TILLWICK_PLAY_GAMES");
}

// A name goes to the tournaments, an end without a farewell to the analytics, and each event tells the cloud of the player.
TEST(Reports, GoWhereTheyBelong) {
    const TemporaryFolder folder;
    engine::files::makeFolder(folder / "data/Services");
    // The file has to lie there before the game starts: it looks like a run that never ended
    // properly, and app_exit_info is expected because of it.
    engine::files::replace(folder / "data/Services/running", "");
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(8));
    // The quotes check the escaping: in the JSON file each must have a backslash before it.
    game.player().SetUserName("Ann \"the\" Owl");
    game.player().Core().SetAvatarIndex(9);
    // A file not yet written reads as empty, so that has() can keep looking until it appears.
    const auto text = [&](const char* file) { return engine::files::tryReadAll(folder / file).value_or(""); };
    const auto has = [&](const char* file, const char* part) {
        return game.session.runUntil([&] { return text(file).find(part) != std::string::npos; });
    };
    EXPECT_TRUE(has("data/Services/tournaments.json", "Ann \\\"the\\\" Owl"));
    game.pass(engine::TimeSpan::fromMinutes(2));
    EXPECT_TRUE(has("data/Services/analytics.jsonl", "app_exit_info"));
    EXPECT_TRUE(has("data/Services/analytics.jsonl", "signin_success"));

    // The opening is reported even though the reward can't be read; the player gets a message
    // instead of a gift.
    platform::Services::current().cloud->messageReceived.raise(
        {.title = "Come back!",
         .openedTheApp = true,
         .data = {{"src", "spring"}, {"campaignName", "Spring"}, {"reward", "nonsense"}}});
    EXPECT_TRUE(has("data/Services/analytics.jsonl", "push_notification_open"));
    game.hand.wait(1);
    EXPECT_TRUE(Hand::sees("Message/Ok")) << "its gift isn't valid";
    game.hand.pressBack();

    Analytics::AnalyticsEvent event{.Name = "fence_mended", .Xguid = "x1"};
    event.Parameters = {{"fence", std::int64_t{3}},
                        {"level_start_ts", std::int64_t{5}},
                        {"share", 0.5},
                        {"tool", std::string("hammer")}};
    const auto& cloud = AM::Get<CloudAnalytics>();
    const auto sent = cloud.ParametersOf(event);
    EXPECT_EQ(sent[0].first, "chunk_0");
    EXPECT_EQ(sent[0].second.text().size(), 99u);
    // Gathers the parameters outside the chunks. Values are written as JSON, so quotes show what
    // goes out as text: level_start_ts is passed as a number but sent as "5", while fence stays 3.
    std::string own;
    for (const auto& [name, value] : sent) {
        if (!name.starts_with("chunk_")) own += name + "=" + value.write() + " ";
    }
    EXPECT_EQ(own, "fence=3 level_start_ts=\"5\" share=0.5 tool=\"hammer\" ");
    event = {.Name = "ad_shown", .Xguid = "x1"};
    EXPECT_EQ(cloud.ParametersOf(event).size(), 1u) << "ads come too often for all that";
    event = {.Name = "offer_opened", .Xguid = "x1"};
    // With 24 parameters of its own the event goes out with 25, so what is added shrinks to a
    // single one and nothing of its own is dropped.
    for (int i = 0; i < 24; ++i) event.Parameters.emplace_back("p" + std::to_string(i), std::int64_t{i});
    EXPECT_EQ(cloud.ParametersOf(event).size(), 25u) << "what it says itself goes out whole";
}

}  // namespace
