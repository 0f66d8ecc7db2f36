/*
 * Tests when OnlineFeatures pauses features and lets them go on. The fixture registers ten test
 * features, a segment source and a connection handler over a local transport, and hands them over
 * through a service provider. One test calls UpdateFeaturesPausedState directly and reads the
 * paused flags. The other changes the transport and sends level messages, so that the connection
 * handler and the shared default Messenger carry the news.
 */
#include "app/online_features.h"

#include <gtest/gtest.h>

#include "ads/api/no_ads.h"
#include "core/api/messenger.h"
#include "data/api/connection_status.h"
#include "engine/base/session.h"
#include "engine/http/transports.h"
#include "features/api/feature.h"
#include "features/api/game_manager.h"
#include "host/api/messages.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"
#include "seasonal/api/level_rush.h"

namespace Kestrova::Tillwick {
namespace {

// One type serves for every tag, and it can also answer for ILevelRushStatus. The tests write its
// settings into data and read paused, which SetPaused changes.
struct TestFeature final : engine::Object, Features::IFeature, ILevelRushStatus {
    explicit TestFeature(std::string tag) : tag(std::move(tag)) {}
    const std::string& Tag() const override { return tag; }
    bool IsRequired() const override { return false; }
    bool IsInitialized() const override { return true; }
    bool IsInitializedAndEnabled() const override { return true; }
    bool IsPaused() const override { return paused; }
    void SetPaused(bool on) override { paused = on; }
    KeyValue::DictionaryKeyValueStorage& Data() override { return data; }
    // There is no logger to return a reference to, so a call ends in an exception.
    Logging::ILogger& Logger() override { throw engine::Error("no log"); }
    Messaging::IMessenger& Messenger() override { return Messaging::Messenger::Default(); }
    Tracking::FunnelPtr CreateFunnel(std::optional<std::string>, std::string) override { return {}; }
    engine::Task<void> StartAsync(engine::CancelToken) override { return engine::doneTask(); }
    engine::Task<void> RefetchAsync(engine::CancelToken) override { return engine::doneTask(); }
    engine::Task<void> WaitInitializedAsync() override { return engine::doneTask(); }
    void Update() override {}
    // False until a test sets isForTrophies, so LevelRush has no tie to the tournaments at first.
    bool HasTrophyCampaign() const override { return isForTrophies; }

    std::string tag;
    KeyValue::DictionaryKeyValueStorage data;
    bool paused = false, isForTrophies = false;
};

struct TestSegments final : engine::Object, Segments::ISegmentQueryable {
    Segments::SegmentQueryPtr Query() override {
        // Segment 7 is the one the player is in. A setting of "3, 7" therefore matches him, and
        // "3" alone doesn't.
        return std::make_shared<Segments::SegmentQuery>(std::vector{Segments::Segment::FromValue(7, true)});
    }
};

// Builds everything that OnlineFeatures needs, but leaves creating it to the tests, which first
// prepare settings and transport.
struct OnlineFeaturesTest : testing::Test {
    OnlineFeaturesTest() {
        for (const char* tag :
             {"Wordle", "SeasonalQuest", "TlqTournaments", "TeamsTournaments", "Teams", "LevelRush",
              "Collections", "CollectionEvents", "CollectionsWildCards", "Tiles"}) {
            // Kept here as the concrete type, so that tests reach data and paused, while the
            // services know the same object as an IFeature.
            features.push_back(std::make_shared<TestFeature>(tag));
            services.AddSingleton<Features::IFeature>(features.back());
        }
        services.AddSingleton<Segments::ISegmentQueryable>(segments);
        services.AddSingleton<Http::HttpConnectionStatusHandler, Http::IHttpConnectionStatusProvider>(
            connection);
        services.AddSingleton<Messaging::IMessenger>(
            [](IServiceProvider&) -> Messaging::IMessenger& { return Messaging::Messenger::Default(); });
        // Comes after the last registration, because the provider is built from what the
        // collection holds.
        provider = DependencyInjection::BuildServiceProvider(services);
    }
    TestFeature& Of(std::string_view tag) {
        // The tag has to be one from the constructor's list, since the result of the search is
        // dereferenced at once.
        return **std::ranges::find(features, tag, [](const auto& feature) { return feature->tag; });
    }
    // Lists the paused tags in the order of registration, with a space after each. An expected
    // text therefore ends with a space, and it is empty when nothing is paused.
    std::string Paused() {
        std::string tags;
        for (const auto& feature : features) tags += feature->paused ? feature->tag + " " : "";
        return tags;
    }

    engine::Session session;
    std::vector<std::shared_ptr<TestFeature>> features;
    TestSegments segments;
    // Declared before connection, whose initializer passes it on. Members are initialized in the
    // order of their declaration.
    std::shared_ptr<engine::LocalTransport> transport = std::make_shared<engine::LocalTransport>();
    std::shared_ptr<Http::HttpConnectionStatusHandler> connection =
        std::make_shared<Http::HttpConnectionStatusHandler>(transport,
                                                            [this] { return transport->isOnline(); });
    Hosting::SynchronizedServiceCollection services;
    std::unique_ptr<IServiceProvider> provider;
};

TEST_F(OnlineFeaturesTest, PauseForTheirSegmentsUntilThereIsANetwork) {
    OnlineFeatures online(*provider);
    // The first argument tells whether there is a network, the second whether the player is free
    // from ads.
    online.UpdateFeaturesPausedState(false, false);
    EXPECT_EQ(Paused(), "") << "nobody asked for it";
    Of("Wordle").data.SetValue("pause_segments", "3, 7");
    Of("SeasonalQuest").data.SetValue("pause_segments", "3");
    Of("TeamsTournaments").data.SetValue("pause_segments", "7");
    Of("Collections").data.SetValue("pause_segments", "7");
    online.UpdateFeaturesPausedState(false, true);
    EXPECT_EQ(Paused(), "") << "freedom from ads is freedom from this";
    online.UpdateFeaturesPausedState(false, false);
    // Wordle matches by the 7 in "3, 7", and SeasonalQuest with "3" goes on. Teams,
    // CollectionEvents and CollectionsWildCards have no setting of their own and are paused along
    // with those that have one.
    EXPECT_EQ(Paused(), "Wordle TeamsTournaments Teams Collections CollectionEvents CollectionsWildCards ");
    // LevelRush has no pause_segments either. It went on in the call before, and the trophy
    // campaign is all that changes.
    Of("LevelRush").isForTrophies = true;
    online.UpdateFeaturesPausedState(false, false);
    EXPECT_TRUE(Of("LevelRush").paused) << "with the tournaments that it counts for";
    online.UpdateFeaturesPausedState(true, false);
    EXPECT_EQ(Paused(), "");
}

TEST_F(OnlineFeaturesTest, FollowTheConnectionButNotInALevel) {
    Of("Wordle").data.SetValue("pause_segments", "7");
    // The ping is answered with 200 whenever the transport is online, so switching the transport
    // decides whether it succeeds.
    transport->addService("https://services.test/ping",
                          [](engine::HttpRequestPtr request, engine::CancelToken) {
                              return engine::taskOf(engine::makeResponse(request, 200));
                          });
    connection->SetPingUris({engine::Uri::parse("https://services.test/ping")});
    // Created before the connection starts, so that it is there for the first change.
    OnlineFeatures online(*provider);
    std::vector<bool> told;
    const auto listening = Messaging::Messenger::Default().Register<ConnectionStatusChangedMessage>(
        [&](const ConnectionStatusChangedMessage& message) {
            told.push_back(message.NetworkRequestSuccessful);
        });
    transport->setOnline(false);
    connection->Start();
    ASSERT_TRUE(session.runUntil([&] { return Of("Wordle").paused; }));
    Messaging::Messenger::Send(LevelStartedMessage(1, "1"));
    transport->setOnline(true);
    // Gives the connection a hundred steps to recover. The feature has to stay paused, because the
    // level has begun and nobody has gone back to the lobby.
    for (int i = 0; i < 100; ++i) session.step(1);
    EXPECT_TRUE(Of("Wordle").paused);
    Messaging::Messenger::Send(BackToLobbyMessage());
    ASSERT_TRUE(session.runUntil([&] { return !Of("Wordle").paused; }));
    // One message for the loss and one for the return. The level adds none of its own.
    EXPECT_EQ(told, (std::vector{false, true}));
}

}  // namespace
}  // namespace Kestrova::Tillwick
