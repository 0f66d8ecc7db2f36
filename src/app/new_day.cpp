/*
 * Watches the clock, the last touch and the arrival of event data, and restarts the game once one
 * of them calls for it. Update() turns these reasons into _isDue, which stays set over later
 * frames until the game has focus and IsFarmQuiet() agrees. AskForEvents() runs beside it and
 * returns nothing: its success shows when HasEvents() turns true in a later frame.
 */
#include "app/new_day.h"

#include "ads/framework/ad_composition_root.h"
#include "app/start/startup_initializers.h"
#include "cloud/account/restart_game.h"
#include "data/api/connection_status.h"
#include "data/api/remote_archive.h"
#include "engine/base/session.h"
#include "engine/input/input.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "story/api/tutorials.h"
#include "ui/api/popups.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick {

NewDay::NewDay(IServiceProvider& services)
    : _services(services),
      _settings(services.Find<Data::Remote::RemoteZipArchiveDataProvider>()),
      _begun(engine::utcNow()),
      _lastTouch(_begun),
      _beganWithEvents(HasEvents()) {}

void NewDay::Update() {
    static const engine::TimeSpan untilAway = engine::TimeSpan::fromMinutes(10);
    const engine::DateTime now = engine::utcNow();
    if (!engine::Input::current().touches().empty()) _lastTouch = now;
    // Begun on the 5th and now on the 4th means that the clock was ahead, which needs no absence
    // to count.
    const bool isAway = now - _lastTouch > untilAway, wasClockAhead = now.date() < _begun.date();
    if (isAway && !HasEvents() && _lastAsked.ago() > untilAway) AskForEvents().forget();
    // He may be back before they are.
    const bool haveEventsCome = !_beganWithEvents && HasEvents() && (isAway || _hasAsked);
    if (wasClockAhead || haveEventsCome || (isAway && now.date() != _begun.date())) _isDue = true;
    if (!_isDue || !engine::Session::current().clock().isFocused() || !IsFarmQuiet()) return;
    _isDue = false;
    RestartGame();
}

bool NewDay::HasEvents() const {
    // A missing provider or missing info counts as having events. So Update() calls
    // AskForEvents(), which dereferences _settings, just when there is a provider.
    return !_settings || !_settings->DataInfo() ||
           _settings->DataInfo()->DataSource != Data::Remote::DataSourceTypes::Default;
}

// A server that has none, or fails, costs the player nothing.
engine::Task<void> NewDay::AskForEvents() {
    const auto* servers = _services.Find<Http::IHttpConnectionStatusProvider>();
    if (!servers || !servers->IsConnectionAvailable()) co_return;
    // Noted before the wait, or the next frames would start further requests while this one runs.
    // Without a connection nothing is noted, so the next frame may try again.
    _lastAsked = engine::utcNow();
    _hasAsked = true;
    try {
        co_await App::FetchConfigurationAsync(_services.Get<IConfiguration>(), *_settings,
                                              _services.Get<Hosting::IHostEnvironment>(), {});
    } catch (const engine::Error&) {
    }
}

bool NewDay::IsFarmQuiet() const {
    const auto& game = _services.Get<IGameManager>();
    const auto* ads = _services.Find<Ads::AdCompositionRoot>();
    return !(ads && ads->IsPresenting()) && game.CurrentGameMode() == GameMode::Vistas && !game.IsLeaving() &&
           !_services.Get<Marrowtap::IPopupManager>().HasActivePopups() && !AM::Scene<IFarmWindow>() &&
           !_services.Get<INovelController>().IsNovelEnabled() &&
           Vistas::VistasSwitchController::CanLeaveFarm();
}

}  // namespace Kestrova::Tillwick
