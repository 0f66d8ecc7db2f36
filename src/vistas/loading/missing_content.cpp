/*
 * Brings the missing parts of the current farm into the scene and tells a player who waits in a
 * pop-up how it went. Messages, retries and pop-ups lead to BringIntoScene, which has the farm
 * loader add to the farm's present result, passes new locations on and ends in TellWhoeverWaits. A
 * second path, BringOntoDevice, merely downloads, and SetUpPreparedFarm does the placing
 * afterwards. The next farm is fetched onto the device in the background. Static coroutines hold
 * the controller as a reference, since it can go away while they wait.
 */
#include "vistas/loading/missing_content.h"

#include <algorithm>
#include <cmath>

#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "data/api/connection_status.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/messages.h"
#include "player/api/player.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/download_popup.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::IFarmLoader;
using Tillwick::Player;

ENGINE_DESCRIBE(LoadMissingContentController) {}

void LoadMissingContentController::started() {
    auto& messenger = Messaging::Messenger::Default();
    const auto download = [this](const auto&) { DownloadMissingContentAsync().forget(); };
    life().add(messenger.Register<Tillwick::VistasTaskCompletedMessage>(download));
    life().add(messenger.Register<Tillwick::LoginMessage>(download));
    life().add(messenger.Register<Tillwick::BackToLobbyMessage>([this](const auto&) {
        DownloadMissingContentAsync().forget();
        LoadNextFarmToCache();
    }));
    if (auto* loader = AM::Scene<IFarmLoader>()) {
        life().add(loader->LoadFarmCompleted.subscribe([this](const auto&) { OnLoadFarmCompleted(); }));
    }
}

bool LoadMissingContentController::IsLocationLoadedById(const std::string& locationId) {
    const auto* content = AM::Scene<ContentController>();
    return content && !locationId.empty() && content->TryGetLocation(locationId);
}

bool LoadMissingContentController::IsCurrentLocationLoaded() const {
    const auto* content = AM::Scene<ContentController>();
    if (!content || content->LocationsBehavioursList().empty()) return false;
    const auto& player = AM::Get<Player>();
    // The group of the last task serves as the id of the current location; before the first task
    // the farm's first location counts.
    if (const auto last = player.LastTaskStatusForFarm(player.CurrentFarm())) {
        return IsLocationLoadedById(last->group);
    }
    const auto* first = content->GetFirstLocationOnTheFarm(player.CurrentFarm());
    return first && IsLocationLoadedById(first->_locationId);
}

void LoadMissingContentController::OnLoadFarmCompleted() {
    constexpr int maxRetries = 10;
    if (IsCurrentLocationLoaded()) {
        _locationLoadNumberOfRetries = -1;
        return;
    }
    // From -1 the counter goes to 0, so the waits are 1.75^0 = 1 s, 1.75 s, about 3.1 s and so on
    // up to 1.75^9, about 154 s: ten retries. After that nothing is scheduled until the counter is
    // set back, by a loaded location or by ShowProgressIn. As the loader raises its event after
    // failures too, one retry leads to the next.
    if (++_locationLoadNumberOfRetries >= maxRetries) return;
    const double delay = std::pow(1.75, _locationLoadNumberOfRetries);
    engine::logInfo("Current location was not loaded, retry in " + std::to_string(delay));
    // The wait also lets the loader finish: it is still busy while it raises this event.
    engine::glide::call(*this, static_cast<float>(delay), [this] { DownloadMissingContentAsync().forget(); });
}

namespace {

// The pop-up in which the player waits for a part of the farm; none when he doesn't.
PopupID DownloadPopup() {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // With both shown, the one for missing content wins.
    for (const auto id : {PopupID::missing_content_download_popup, PopupID::download_content_popup}) {
        if (popups && popups->HasActivePopup(id)) return id;
    }
    return PopupID::none;
}

}  // namespace

void LoadMissingContentController::ShowProgressIn(PopupID popup, const std::string& triggerPlace) {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        // Opens at the progress of a load already under way, instead of at 0.
        popups->Show(popup, DownloadMissingContentPopupInData{_lastReportedLocationLoadingProgress},
                     {.Name = engine::enumName(popup), .TriggerPlace = triggerPlace});
    }
    // The player asked for it, so the automatic retries get their full number again.
    _locationLoadNumberOfRetries = -1;
}

void LoadMissingContentController::DownloadInPopup(const std::string& triggerPlace) {
    // Shown first, because TellWhoeverWaits does nothing without an active download pop-up. If
    // this controller's own load is running, BringIntoScene returns at once and the end of that
    // load closes the pop-up.
    ShowProgressIn(PopupID::missing_content_download_popup, triggerPlace);
    BringIntoScene(this, true).forget();
}

void LoadMissingContentController::PrepareFarmInPopup(const std::string& triggerPlace) {
    ShowProgressIn(PopupID::download_content_popup, triggerPlace);
    BringOntoDevice(this).forget();
}

engine::Task<void> LoadMissingContentController::BringOntoDevice(
    engine::Ref<LoadMissingContentController> self) {
    const double start = engine::Session::current().clock().realtime();
    // Looked up anew at each use, since the pop-up may be closed during the download.
    const auto popup = []() -> Content_Download_Popup* {
        auto* popups = AM::Find<Marrowtap::IPopupManager>();
        return popups ? dynamic_cast<Content_Download_Popup*>(
                            popups->GetPopupByIdIfLoaded(PopupID::download_content_popup))
                      : nullptr;
    };
    try {
        const engine::CancelSource timeout;
        timeout.cancelAfter(engine::TimeSpan::fromSeconds(30), engine::ClockKind::Focused);
        const auto report = [popup](float progress) {
            if (auto* shown = popup()) shown->SetProgress(progress);
        };
        co_await AM::Scene<IFarmLoader>()->LoadContentAsync(AM::Get<Player>().CurrentFarm(), report,
                                                            timeout.token());
        if (auto* shown = popup()) shown->SetContentReady();
        // Success ends here with the pop-up left open; SetUpPreparedFarm is a separate step.
        co_return;
    } catch (...) {
        engine::logInfo("The rest of the farm can't be had now: " + engine::Error::current().message());
    }
    if (self) co_await TellWhoeverWaits(self, start);
}

engine::Task<void> LoadMissingContentController::SetUpPreparedFarm(
    engine::Ref<LoadMissingContentController> self) {
    const engine::Ref<UIVistasHUD> hud = AM::Scene<UIVistasHUD>();
    if (hud) hud->HideHUD();
    co_await BringIntoScene(self, true);
    if (hud) hud->ShowHUD();
}

engine::Task<void> LoadMissingContentController::DownloadMissingContentAsync() {
    // There the player begins it himself.
    if (DownloadPopup() == PopupID::download_content_popup) return engine::doneTask();
    // Messages and retries come through here and don't wait: with the loader busy, BringIntoScene
    // gives up.
    return BringIntoScene(this, false);
}

engine::Task<void> LoadMissingContentController::BringIntoScene(
    engine::Ref<LoadMissingContentController> self, bool waitsItsTurn) {
    const auto isOtherLoading = [&] {
        const auto* loader = AM::Scene<IFarmLoader>();
        // The controller's own load doesn't count as another one, or a caller would wait for it
        // and then load again. This reads self, so the loop has to test self first.
        return !self->_isDownloading && loader && loader->IsBusy();
    };
    while (waitsItsTurn && self && isOtherLoading()) co_await engine::nextFrame();
    if (!self) co_return;
    const engine::Ref<FarmController> farm = VistasSwitchController::ActiveFarm();
    auto* loader = AM::Scene<IFarmLoader>();
    if (!farm || !farm->LoadResult() || !loader) co_return;
    if (self->_isDownloading || loader->IsBusy()) {
        engine::logWarning(farm->FarmType() + " load operation is pending");
        co_return;
    }
    self->_isDownloading = true;
    const double start = engine::Session::current().clock().realtime();
    try {
        const engine::CancelSource timeout;
        timeout.cancelAfter(engine::TimeSpan::fromSeconds(30), engine::ClockKind::Focused);
        const auto previous = farm->LoadResult();
        // The new result carries over the earlier locations, so a greater number means that
        // something was added; with 3 before and 3 after, the content controller and the farm are
        // left alone.
        const std::size_t known = previous->Locations().size();
        const auto report = [self](float progress) {
            if (self) self->ReportProgress(progress);
        };
        const auto result =
            co_await loader->LoadAndInstantiateMissingContentAsync(previous, report, timeout.token());
        if (farm && result->Locations().size() > known) {
            AM::Scene<ContentController>()->SetLocations(result->Locations());
            farm->UpdateFarmOnNewLocationInstantiated(result);
        }
    } catch (...) {
        // Unless the game was closed meanwhile.
        if (!engine::Session::current().token().isCancelled())
            engine::logError("Missing locations: " + engine::Error::current().message());
    }
    if (!self) co_return;
    // Cleared before TellWhoeverWaits, which may pause for up to a second, so that a new load can
    // begin meanwhile.
    self->_isDownloading = false;
    self->_lastReportedLocationLoadingProgress = 0;
    co_await TellWhoeverWaits(self, start);
}

void LoadMissingContentController::ReportProgress(float progress) {
    // Kept for a pop-up that is opened later in the same load.
    _lastReportedLocationLoadingProgress = progress;
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    auto* shown = popups ? popups->GetPopupByIdIfLoaded(DownloadPopup()) : nullptr;
    if (auto* download = dynamic_cast<DownloadMissingContentPopup*>(shown)) download->Report(progress);
}

engine::Task<void> LoadMissingContentController::TellWhoeverWaits(
    engine::Ref<LoadMissingContentController> self, double start) {
    const auto isWaiting = [self] { return self && self->isActive() && DownloadPopup() != PopupID::none; };
    if (!isWaiting()) co_return;
    const bool hasFailed = !self->IsCurrentLocationLoaded();
    // He shall see that it was tried.
    constexpr double atLeast = 1;
    // A failure after 0.3 s is held back another 0.7 s; one after 4 s isn't held back, nor is a
    // success. The pop-up may be closed during the pause, so isWaiting is asked again.
    const double rest = start + atLeast - engine::Session::current().clock().realtime();
    if (hasFailed && rest > 0) co_await engine::delay(engine::TimeSpan::fromSeconds(rest));
    if (!isWaiting()) co_return;
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    popups.HidePopupByID(DownloadPopup(), true);
    if (!hasFailed) co_return;
    const auto* connection = AM::Find<Http::IHttpConnectionStatusProvider>();
    if (connection && !connection->IsConnectionAvailable()) {
        popups.ShowNoInternetPopup();
        co_return;
    }
    Event("poor_connection").Send();
    popups.ShowMessagePopup(
        Localized("message.popup_poor.internet.title", "Poor Connection"),
        Localized("message.popup.poor_connection",
                  "Loading failed due to poor Internet connection. Please try again later."));
}

// The next farm

void LoadMissingContentController::LoadNextFarmToCache() {
    const auto& player = AM::Get<Player>();
    const auto* content = AM::Scene<ContentController>();
    if (!content || !content->Farms()) return;
    const auto farms = content->Farms()->Farms();
    const auto next = std::ranges::find_if(farms, [&](const auto* farm) {
        const std::string& id = farm->_farmStringType;
        return id != player.CurrentFarm() && !player.DidFarmMarkedCompleted(id);
    });
    // Takes the first farm in the list that is neither current nor completed. The insert lets a
    // farm through once, which is enough because CacheFarm repeats itself.
    if (next == farms.end() || !_cached.insert((*next)->_farmStringType).second) return;
    CacheFarm((*next)->_farmStringType, lifeToken()).forget();
}

// Tries until it succeeds.
engine::Task<void> LoadMissingContentController::CacheFarm(std::string farmId, engine::CancelToken token) {
    // The token is the controller's own, so the attempts end with it. A cancel in the middle of a
    // load is caught below like other errors, and this test ends the loop after the pause.
    while (!token.isCancelled()) {
        try {
            auto* loader = AM::Scene<IFarmLoader>();
            if (loader) co_await loader->LoadContentAsync(farmId, {}, token);
            co_return;
        } catch (...) {
            engine::logInfo("Farm " + farmId +
                            " isn't on the device yet: " + engine::Error::current().message());
        }
        co_await engine::delay(engine::TimeSpan::fromSeconds(20));
    }
}

}  // namespace Kestrova::Vistas
