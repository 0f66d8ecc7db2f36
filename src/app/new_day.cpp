#include "app/new_day.h"

#include "ads/framework/ad_composition_root.h"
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
    : _services(services), _begun(engine::utcNow()), _lastTouch(_begun) {
    const auto* archive = services.Find<Data::Remote::RemoteZipArchiveDataProvider>();
    _hasEvents = !archive || !archive->DataInfo() ||
                 archive->DataInfo()->DataSource != Data::Remote::DataSourceTypes::Default;
}

void NewDay::Update() {
    static const engine::TimeSpan untilAway = engine::TimeSpan::fromMinutes(10);
    const engine::DateTime now = engine::utcNow();
    if (!engine::Input::current().touches().empty()) _lastTouch = now;
    const bool isAway = now - _lastTouch > untilAway, wasClockAhead = now.date() < _begun.date();
    if (wasClockAhead || (isAway && (now.date() != _begun.date() || CanHaveEvents()))) _isDue = true;
    if (!_isDue || !engine::Session::current().clock().isFocused() || !IsFarmQuiet()) return;
    _isDue = false;
    RestartGame();
}

bool NewDay::CanHaveEvents() const {
    const auto* servers = _services.Find<Http::IHttpConnectionStatusProvider>();
    return !_hasEvents && servers && servers->IsConnectionAvailable();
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
