/*
 * Runs the scene side of a farm: which locations are active and which leave their place to a fake,
 * how they fade, where the camera stands, and what name and progress are shown. Locations come
 * from the scene's ContentController, which is looked up anew at each call. Camera moves to a
 * location or task go through TryGetCameraObject. TrackProgress is more than a query, since it can
 * mark the farm as completed and start a tutorial through VistasSwitchController.
 */
#include <algorithm>

#include "engine/base/culture.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/world_text.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "ui/api/localized_text.h"
#include "vistas/api/farm_name.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Player;

ENGINE_DESCRIBE(FarmController) {
    FIELD(farmType);
    FIELD(defaultFarmName);
    FIELD(farmNameCapitalOnly);
    FIELD(isSeasonal);
    FIELD(_farmCameraSettings);
    // A farm may come without this holder, so enabled() and TryGetCameraObject test it before use.
    OPTIONAL(_cameraObjectHolder);
    FIELD(_locationsParent);
    FIELD(fakeLocationsList);
}

namespace {

// Returns null, with the same warning, both when the scene has no ContentController and when it
// doesn't know the id, so callers have to test the result.
LocationBehaviour* FindLocation(const std::string& id) {
    const auto* content = AM::Scene<ContentController>();
    auto* location = content ? content->TryGetLocation(id) : nullptr;
    if (!location) engine::logWarning("No location " + id + " found on the scene!");
    return location;
}

}  // namespace

void FarmController::started() {
    // For such a farm TrackProgress divides by the task count in the farm's data instead of
    // counting the tasks of the catalogue.
    const auto* data = FarmData();
    if (data && !data->IsFarmDeveloped) {
        engine::logWarning("The Farm " + farmType +
                           " is not marked as \"developed\", progress value is set manualy");
    }
}

void FarmController::enabled() {
    if (_cameraObjectHolder) _cameraObjectHolder->Init();
}

void FarmController::InitializeFakeLocations(const std::vector<LocationBehaviour*>& locations) {
    // Seasonal farms skip both the availability check and the fakes.
    if (isSeasonal) return;
    for (LocationBehaviour* location : locations) {
        if (!location || !location->LocationData) continue;
        const std::string& id = location->Id();
        if (!IsUserCanContinueVistas(id, false)) {
            engine::logInfo("location " + id + " is disabled due to config availability");
            // The fake isn't told of a location that is switched off here. UpdateFake also treats
            // an inactive location as not loaded, so it can still initialize the fake for it.
            location->node().setActive(false);
            continue;
        }
        location->node().setActive(true);
        if (!location->LocationData->_requiresFake) continue;
        // The list may hold empty entries, so each one is tested before its FakeId is read.
        const auto fake = std::ranges::find_if(fakeLocationsList,
                                               [&](const auto& one) { return one && one->FakeId() == id; });
        if (fake == fakeLocationsList.end()) {
            engine::logWarning("[LOCATION SETUP] There is no " + id + " location in fake id's!");
        } else {
            (*fake)->OnLocationLoaded();
        }
    }
}

void FarmController::UpdateFake(const std::string& location) {
    const auto* content = AM::Scene<ContentController>();
    // As long as no locations are set, such as between two farms, it can't be told which ones are
    // missing, so the fakes are left alone.
    if (!content || content->LocationsBehavioursList().empty()) return;
    // The fake stands in just for a location that is missing or inactive; beside an active one it
    // would show the same place twice.
    if (const auto* loaded = content->TryGetLocation(location); loaded && loaded->node().isActive()) return;
    const auto fake = std::ranges::find_if(fakeLocationsList,
                                           [&](const auto& one) { return one && one->FakeId() == location; });
    if (fake == fakeLocationsList.end()) {
        engine::logWarning("No location  " + location + "  fake found on the scene");
    } else {
        (*fake)->InitializeFake();
    }
}

bool FarmController::IsUserCanContinueVistas(const std::string& location, bool considerSubLocations) const {
    const auto* open = AM::Find<IVistasContentAvailability>();
    const auto* content = AM::Scene<ContentController>();
    // Without the availability config or the farms' data nothing is held back, and the location
    // counts as open.
    if (!open || !content || !content->Farms()) return true;
    const auto* data = content->GetLocationDataById(location);
    return TasksUtility::IsUserCanContinueVistas(open->ContentState(), *content->Farms(),
                                                 data ? data->_farmType : "", location, considerSubLocations);
}

void FarmController::EnableLocationFade(const std::string& location, bool faded, bool autoFade) {
    auto* found = FindLocation(location);
    if (!found) return;
    // Set before the fade, so that Fade already runs under the new setting.
    found->SetAutoFadeEnabled(autoFade);
    found->Fade(faded);
}

void FarmController::EnableLocationAutofade(const std::string& location, bool autoFade) {
    if (auto* found = FindLocation(location)) found->SetAutoFadeEnabled(autoFade);
}

void FarmController::UpdateLocationsAutoFade() {
    const auto* content = AM::Scene<ContentController>();
    if (!content) return;
    for (const auto& location : content->LocationsBehavioursList()) {
        if (location) location->UpdateLocationFadeDueToProgression();
    }
}

// The camera

bool FarmController::TryGetCameraObject(const std::string& id, CameraLocationObjectSettings& settings) const {
    // The farm's own holder comes first; the tasks of the loaded locations are searched when it
    // has no place for the id.
    if (_cameraObjectHolder && _cameraObjectHolder->TryGetCamPosition(id, settings)) return true;
    // Clears what the caller passed in or the failed lookup left, so that a miss doesn't hand back
    // an old place.
    settings = {};
    const auto* content = AM::Scene<ContentController>();
    if (!content) return false;
    for (const auto& location : content->LocationsBehavioursList()) {
        if (const auto* thing = location ? location->TryGetTask(id) : nullptr) {
            // The first location that knows the task decides. If that task has no camera place the
            // answer is false, and later locations aren't asked.
            return thing->TryGetCameraLocation(settings);
        }
    }
    return false;
}

void FarmController::RollCameraToLastLocation() {
    auto* camera = AM::Scene<PinchZoom>();
    if (!camera) return;
    constexpr float closer = 2;
    CameraLocationObjectSettings place;
    const auto last = AM::Get<Player>().LastTaskStatusForFarm(farmType);
    const auto* first = AM::Scene<ContentController>()->GetFirstLocationOnTheFarm(farmType);
    // The group of the last task wins, then the farm's first location. With neither, the id is
    // empty and the lookup decides whether the default place is used.
    const std::string location = last ? last->group : first ? first->_locationId : "";
    if (TryGetCameraObject(location, place)) {
        // All of it.
        camera->SetCameraLocation(place);
    } else if (last && TryGetCameraObject(last->task, place)) {
        // A single task is shown with zoom 2, while a whole location keeps the zoom of its own
        // settings.
        camera->SetCameraLocation(place.CopyWithNewZoom(closer));
    } else {
        camera->SetCameraLocation(CameraLocationObjectSettings::Default());
    }
}

bool FarmController::RollCameraToTarget(const std::string& id, std::function<void()> completed) {
    auto* camera = AM::Scene<PinchZoom>();
    constexpr float closer = 2;
    CameraLocationObjectSettings place;
    // On false, completed is dropped without being called, so a caller that waits for it must look
    // at the result.
    if (!camera || !TryGetCameraObject(id, place)) return false;
    camera->RollCamera(place.CopyWithNewZoom(closer), std::move(completed));
    return true;
}

// The farm's name

void FarmController::SetFarmTextProp(engine::WorldText* text) {
    farmText = text;
    UpdateFarmNameText(false);
}

void FarmController::UpdateFarmNameText(bool animate) {
    if (!farmText) return;
    std::string name = ShownFarmName(TasksUtility::GetUserFarmName(farmType));
    // The fallback comes before the change to capitals, so that the default name is capitalized as
    // well.
    if (name.empty()) name = defaultFarmName;
    if (farmNameCapitalOnly) name = engine::Culture::current().toUpper(name);
    const auto isSame = [](const std::string& a, const std::string& b) {
        return engine::equalsIgnoreCase(a, b);
    };
    // Case is ignored here, so a change from "Oak" to "OAK" is set without the turn, just like the
    // default name.
    if (!animate || isSame(name, defaultFarmName) || isSame(farmText->text(), name)) {
        return SetLocalizedText(farmText.get(), name);
    }
    constexpr float seconds = 3, untilItIsTurned = 0.1f;
    engine::glide::punchRotation(farmText->node(), {60, 60, 0}, seconds, 3, 0.415f);
    // The new text is set 0.1 seconds into the 3 second turn, so the change is hidden by the
    // movement. The callback runs after this method has returned and therefore holds its own
    // copies of text and name.
    engine::glide::call(*farmText, untilItIsTurned,
                        [text = farmText, name] { SetLocalizedText(text.get(), name); });
}

// Progress

Primitives::IntProgress FarmController::GetLocationProgress(const std::string& location, bool clearWhenDone,
                                                            bool showNext) {
    Primitives::IntProgress progress{
        TasksUtility::GetCompletedTasksCountInLocation(location, *_catalogue, clearWhenDone),
        TasksUtility::GetTasksCountInLocation(location, *_catalogue, showNext)};
    const auto* content = AM::Scene<ContentController>();
    const auto* data = content ? content->GetLocationDataById(location) : nullptr;
    // A location with a seasonal view counts that view's tasks too: 3 of 5 here and 2 of 10 there
    // give 5 of 15.
    if (data && !data->_seasonalViewName.empty()) {
        progress.Value += TasksUtility::GetCompletedTasksCountForFarm(data->_seasonalViewName, nullptr);
        progress.MaxValue += data->_seasonalViewTasksCount;
    }
    return progress;
}

float FarmController::TrackProgress(bool& startTutorial) {
    startTutorial = false;
    const auto* data = FarmData();
    const int total =
        data && !data->IsFarmDeveloped ? data->_tasksCount : TasksUtility::GetTasksCountForFarm(*_catalogue);
    const int done = TasksUtility::GetCompletedTasksCountForFarm(farmType, _catalogue.get());
    // A farm without tasks gives 0 rather than a division by zero; 12 of 40 tasks give 0.3.
    const float progress = total > 0 ? static_cast<float>(done) / static_cast<float>(total) : 0;
    auto* farms = AM::Scene<VistasSwitchController>();
    if (farms && farms->IsNextFarmAvailableInConfig(farmType) &&
        (progress >= 1 || AM::Get<Player>().DidFarmMarkedCompleted(farmType))) {
        // The mark has to come before the handler, which starts no tutorial while the current farm
        // isn't marked as completed. Once marked, a farm gets here again at each call, and it is
        // the handler that keeps a watched tutorial from starting twice.
        TasksUtility::MarkFarmAsCompleted(farmType);
        startTutorial = farms->FarmCompleteHandler(farmType);
    }
    return progress;
}

}  // namespace Kestrova::Vistas
