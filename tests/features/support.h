/*
 * Gives feature tests a small world to run in, without the game around it. FeatureWorld owns
 * simple sections, settings and app info next to a player and a segment collection, and registers
 * them in a service collection. A test changes these members, then asks for Provider() or
 * Context(), which builds the container on first use; features get their services from there.
 */
#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/api/key_value.h"
#include "data/api/configuration.h"
#include "data/api/data_provider.h"
#include "data/api/http_client.h"
#include "data/api/url_resolver.h"
#include "engine/base/async.h"
#include "engine/base/session.h"
#include "engine/http/transports.h"
#include "features/api/app_info.h"
#include "features/api/feature.h"
#include "features/segments/bi_property_collection.h"
#include "features/segments/segment_collection.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"
#include "player/api/player2.h"
#include "support/log_recorder.h"

namespace Kestrova::Testing {

// Sections of the configuration, by tag.
struct TestSections final : engine::Object, Data::IDataProvider {
    // Fails inside the task, not at the call: a tag without a text throws FileNotFound to whoever
    // awaits the result. The token is ignored, so a read runs on after a cancel.
    engine::Task<std::shared_ptr<void>> ReadAsync(std::string tag, Data::DataType type,
                                                  engine::CancelToken) override {
        // The lookup comes after this frame, so a text put into texts right after the call is
        // still found, and callers have to cope with an answer that isn't there at once.
        co_await engine::nextFrame();
        const auto found = texts.find(tag);
        if (found == texts.end()) throw engine::Error(engine::ErrorKind::FileNotFound, "no section " + tag);
        co_return Data::DeserializeJson(found->second, type);
    }
    std::map<std::string, std::string> texts;
};

// Serves both interfaces from one store; the world keeps two objects of it, so that a key set in
// settings doesn't show up in configuration.
struct TestValues final : engine::Object, ISettings, IConfiguration {
    std::optional<std::string> TryGetValue(std::string_view key) const override {
        return values.TryGetValue(key);
    }
    void SetValue(std::string_view key, std::optional<std::string_view> value) override {
        values.SetValue(key, value);
    }
    KeyValue::DictionaryKeyValueStorage values;
};

struct TestAppInfo final : engine::Object, Tillwick::IAppInfo {
    std::string UserName() const override { return {}; }
    std::string VersionTag() const override { return "v2.0"; }
    std::string PlatformTag() const override { return {}; }
    std::string LoadingFunnelId() const override { return "loading"; }
    std::string GameFunnelId() const override { return "game"; }
    std::string GameModeId() const override { return "lobby"; }
    std::string SessionId() const override { return "session"; }
    std::string PlatformName() const override { return "Android"; }
    std::string Idfa() const override { return {}; }
    int VersionCode() const override { return 20000; }
    bool IsInitialized() const override { return true; }
    bool IsRelease() const override { return true; }
    bool IsDegradedMode() const override { return false; }
    bool IsFirstRun() const override { return false; }
    bool IsInLevel() const override { return false; }
};

// What features live on: the player, segments, sections of the configuration, and a container with all of it.
struct FeatureWorld {
    FeatureWorld() {
        // A fixed start, so that whatever reads the session's clock begins at the same time in
        // each run.
        session.clock().setUtcNow(engine::DateTime(2026, 5, 10, 12));
        player.Initialize(nullptr);
        services.AddSingleton<Logging::ILoggerFactory>(log);
        services.AddSingleton<Data::IDataProvider>(sections);
        services.AddSingleton<ISettings>(settings);
        services.AddSingleton<IConfiguration>(configuration);
        services.AddSingleton<Player2, IPlayer>(player);
        services.AddSingleton<Tillwick::IAppInfo>(appInfo);
        services.AddSingleton<Segments::ISegmentQueryable>(segments);
        // Runs when the context is asked for, and passes one resolver for both parameters. It
        // holds this, so the world must stay in its place while the provider lives.
        services.AddSingleton<Features::FeatureContext>([this](IServiceProvider& provider) {
            const auto resolver =
                std::make_shared<Tillwick::UrlResolver>(appInfo, player, "https://content.example/");
            return std::make_unique<Features::FeatureContext>(provider, resolver, resolver);
        });
    }
    // Everything must be registered by now.
    IServiceProvider& Provider() {
        // Context() comes through here too, so asking for the context ends the time for
        // registering as well.
        if (!provider) provider = DependencyInjection::BuildServiceProvider(services);
        return *provider;
    }
    Features::FeatureContext& Context() { return Provider().Get<Features::FeatureContext>(); }
    void Join(std::int32_t segment, int priority = 0) {
        segments.Set(Segments::Segment::FromValue(segment, true, {}, priority));
    }
    // Sets the segment to inactive instead of removing it.
    void Leave(std::int32_t segment) { segments.Set(Segments::Segment::FromValue(segment, false)); }

    // Members are built in this order and destroyed in reverse: the session is there before the
    // player and goes last, and the provider goes before the services and the objects registered
    // in them.
    engine::Session session;
    LogRecorder log;
    TestSections sections;
    TestValues settings, configuration;
    TestAppInfo appInfo;
    Player2 player{"device-1", "2.0"};
    Segments::Collections::AsyncSegmentCollection segments;
    Segments::BiProperties::BiPropertyCollection biProperties;
    Hosting::SynchronizedServiceCollection services;
    std::unique_ptr<DependencyInjection::ServiceProvider> provider;
};

}  // namespace Kestrova::Testing
