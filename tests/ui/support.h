/*
 * Runs the game's screens inside a test, with a scene, a simulated hand, a service container and
 * test services that record some of the calls they get. Screens sets the log handler, types and
 * services in its constructor and leaves popups and provider to Begin, so a test can add services
 * in between. The destructor clears AM's services and puts the former log handler back.
 */
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/api/analytics_event.h"
#include "effects/types.h"
#include "engine/base/log.h"
#include "engine/draw/text.h"
#include "engine/files/paths.h"
#include "engine/scene/scene_data.h"
#include "engine/types.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"
#include "support/hand.h"
#include "ui/popups/popup_manager.h"
#include "ui/types.h"

namespace Kestrova::Testing {

struct TestGameManager final : engine::Object, Tillwick::IGameManager {
    Tillwick::GameMode CurrentGameMode() const override { return mode; }
    Tillwick::GameMode PreviousGameMode() const override { return {}; }
    bool IsDailyChaseActive() const override { return false; }
    bool IsSagaActive() const override { return false; }
    void GameModeTransition(Tillwick::GameMode, Tillwick::GameModeArguments) override {}
    TillwickShared::Game::WordGame* WordGame() const override { return nullptr; }
    engine::AssetPtr<engine::Sprite> WordGameBackground() const override { return {}; }
    engine::AssetPtr<engine::Sprite> SagaBackground() const override { return {}; }

    void StopLoadingCircle() override { ++stopped; }

    Tillwick::GameMode mode = Tillwick::GameMode::Vistas;
    int stopped = 0;
};

struct TestAnalytics final : engine::Object, Analytics::IAnalyticsProvider {
    void LogEvent(const Analytics::AnalyticsEvent& event) override { events.push_back(event.ToString()); }
    void SetUserProperty(const std::string&, const Analytics::UserPropertyValue&) override {}
    std::vector<std::string> events;
};

// All that the screens of the user interface are made of.
inline void RegisterScreenTypes(engine::TypeRegistry& types) {
    engine::registerEngineTypes(types);
    Tillwick::registerEffectTypes(types);
    Marrowtap::registerUiTypes(types);
}

// A running scene with the game's popups over a meadow, and a container with what they ask for. Warnings and errors of
// the log are kept.
struct Screens {
    explicit Screens(void (*registerTypes)(engine::TypeRegistry&) = RegisterScreenTypes) {
        before = engine::setLogHandler(
            [this](engine::LogKind kind, std::string_view message, const engine::Error* error) {
                // Plain messages are dropped. An error's text is joined to its message by a space,
                // so one failure makes one entry.
                if (kind == engine::LogKind::Log) return;
                complaints.push_back(std::string(message) + (error ? " " + error->text() : ""));
            });
        engine::Paths::current().shipped.push_back(engine::inSource("tests/ui/content"));
        registerTypes(session.get<engine::TypeRegistry>());
        services.AddSingleton<Tillwick::IGameManager>(manager);
        services.AddSingleton<Analytics::IAnalyticsProvider>(analytics);
    }
    // This body runs before the members are destroyed: AM lets go of the provider while it still
    // exists, and the handler stops writing to complaints before that list is gone.
    ~Screens() {
        Tillwick::AM::SetServices(nullptr);
        engine::setLogHandler(before);
    }
    // All services must be registered by now.
    void Begin(const std::string& popupsTemplate = "popups/popups") {
        // The template's types must be registered before this. The manager joins the services
        // before the provider is built from them, and AM gets the provider last.
        popups = engine::instantiate(*engine::findTemplate(popupsTemplate)).get<Marrowtap::PopupManager>();
        services.AddSingleton<Marrowtap::IPopupManager>(*popups);
        provider = DependencyInjection::BuildServiceProvider(services);
        Tillwick::AM::SetServices(provider.get());
    }
    static std::string TextOf(std::string_view node) {
        return Hand::find(node).get<engine::TextGraphic>()->text();
    }
    // Leaves the list empty, so the next call returns only what was logged since.
    std::vector<std::string> TakeComplaints() { return std::exchange(complaints, {}); }

    engine::LogHandler before;
    std::vector<std::string> complaints;
    // Members are destroyed from last to first: the provider goes before the services, these
    // before the manager and analytics registered in them, and the session after all of those.
    engine::Session session;
    Hand hand;
    TestGameManager manager;
    TestAnalytics analytics;
    Hosting::SynchronizedServiceCollection services;
    std::unique_ptr<DependencyInjection::ServiceProvider> provider;
    // Null until Begin has run.
    Marrowtap::PopupManager* popups = nullptr;
};

}  // namespace Kestrova::Testing
