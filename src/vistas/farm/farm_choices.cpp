/*
 * Carries a thing of the farm from a task or a choice to its new look, and keeps the player's
 * saved states and the locations in the scene in step. A task with looks to choose from parks its
 * completion in _afterChoice and opens the choices popup; the commit, or the popup's closing,
 * takes it out again and restores the thing. Previews save nothing here, so a cancel can go back
 * to the saved states. Prices depend on CurrentChoiceSelectionMode, which has to be right before a
 * cost is asked or a choice committed.
 */
#include <algorithm>

#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/finish_later.h"
#include "engine/base/log.h"
#include "engine/draw/renderer.h"
#include "engine/scene/scene.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "vistas/api/vistas_switch_controller.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/choice_analytics.h"
#include "vistas/ui/choices_data.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Messaging::Messenger;
using Tillwick::AM;
using Tillwick::Player;
using Tillwick::StateData;

// Null when the scene has no ContentController, when the id matches nothing of this farm, and when
// the slot of its location is empty; callers have to check.
LocationBehaviour* FarmController::LocationOf(const std::string& objectId) const {
    const auto* content = AM::Scene<ContentController>();
    int index = -1;
    if (!content || !TasksUtility::IsVistasStateForCurrentFarm(farmType, objectId, index, *_catalogue))
        return nullptr;
    return content->LocationAt(index);
}

// The saved states go in first, without animation, and only then do the locations update their
// fake tasks. A state whose location isn't there is skipped but stays with the player.
void FarmController::LoadVistasState() {
    UpdateFarmNameText(false);
    for (const auto& [id, state] : AM::Get<Player>().VistasState()) {
        if (auto* location = LocationOf(id)) location->SetState(state, false);
    }
    const auto* content = AM::Scene<ContentController>();
    if (!content) return;
    for (const auto& location : content->LocationsBehavioursList()) {
        if (location) location->UpdateFakeTasksState();
    }
}

void FarmController::ChangeObjectState(const std::string& objectId, int state, float duration,
                                       engine::Completion<> completed, bool animated) {
    auto* location = LocationOf(objectId);
    int index = -1;
    if (!location && TasksUtility::FindLocationGroupIndexIfTasksExists(objectId, index)) {
        location = AM::Scene<ContentController>()->LocationAt(index);
    }
    if (location) location->SetState({objectId, state}, animated, {}, duration);
    // Saved even when no location was found, so that LoadVistasState can show it once the location
    // is there.
    AM::Get<Player>().AddVistasSafe({objectId, state});
    // A timer of the same length stands for the animation's end: SetState was given an empty
    // completion, and completed has to run even without a location.
    if (completed) engine::glide::call(duration, [completed] { completed(); });
}

// A task's thing is restored

void FarmController::destroyed() {
    // The popup's callback does nothing once this controller is gone, so a completion still
    // waiting in _afterChoice is handed over here.
    engine::finishLater(_afterChoice);
}

void FarmController::RunPreparedTask(const std::string& taskId, engine::Completion<> completed,
                                     bool waitForAnimation) {
    _waitForAnimComplete = waitForAnimation;
    TaskInfo* task = _catalogue->FindTask(taskId);
    if (!task) {
        engine::logError("Task with id " + taskId + " was not found");
        return completed();
    }
    // He has chosen, and the game was closed while it was made.
    const StateData* chosen = AM::Get<Player>().VistasState().find(taskId);
    // No popup when there is nothing to choose or a choice is saved already. A saved 3 gives state
    // 3; without choices, a saved 0 or no record gives 1. With choices, a saved 0 counts as not
    // chosen yet.
    if (task->choicesList.empty() || (chosen && chosen->stateId > 0)) {
        return RunPreparedTask(*task, std::move(completed), chosen ? std::max(chosen->stateId, 1) : 1,
                               waitForAnimation);
    }
    // Both CommitChoiceSelection and the callback below take the completion out with
    // std::exchange. After a commit the callback therefore finds null and leaves the chosen look
    // alone.
    _afterChoice = std::move(completed);
    // Closed from outside, without a choice: the first look stands for it, as after a restart.
    ShowChoices(_catalogue->Share(task), ChoiceSelectionMode::Initial, false,
                [self = engine::Ref(this), task = _catalogue->Share(task), waitForAnimation] {
                    if (!self || !self->_afterChoice) return;
                    self->RunPreparedTask(*task, std::exchange(self->_afterChoice, nullptr), 1,
                                          waitForAnimation);
                });
}

// completed goes one of three ways: called at once when the location is missing, handed to
// SetState when waitForAnimation is set, else called at the end of this method.
void FarmController::RunPreparedTask(TaskInfo& task, engine::Completion<> completed, int state,
                                     bool waitForAnimation) {
    const StateData record(task.name, state);
    auto* location = LocationOf(task.name);
    // Saved before the location is checked, so the result is kept even if the thing can't be shown
    // now, and the other locations update their fake tasks after it.
    AM::Get<Player>().AddVistasSafe(record);
    if (!location) {
        engine::logWarning("The task " + task.name +
                           " isn't present in its location's scene, or has another id there.");
        return completed();
    }
    location->HighlightItem(task.name, false);
    location->SetState(record, true, waitForAnimation ? completed : engine::Completion<>());
    for (const auto& other : AM::Scene<ContentController>()->LocationsBehavioursList()) {
        if (other && other != location) other->UpdateFakeTasksState();
    }
    if (!waitForAnimation) completed();
}

void FarmController::RunTaskWithoutStory(TaskInfo& task, engine::Completion<> completed) {
    if (auto* camera = AM::Scene<PinchZoom>()) camera->SetIsPinchOn(false);
    const auto end = [completed] {
        if (auto* camera = AM::Scene<PinchZoom>()) camera->SetIsPinchOn(true);
        completed();
    };
    // The name is copied because the camera's move takes time, and the task is looked up again by
    // it. Whether or not the thing is restored, end is passed on, since it turns pinching back on.
    const auto restore = [self = engine::Ref(this), name = task.name, end] {
        // The player may have gone meanwhile, or be about to.
        const auto* game = AM::Find<Tillwick::IGameManager>();
        const bool isLeaving = game && game->IsLevelOnItsWay();
        self && self->IsPlayerHere() && !isLeaving ? self->RunPreparedTask(name, end, true) : end();
    };
    auto* camera = AM::Scene<PinchZoom>();
    CameraLocationObjectSettings place;
    if (camera && TryGetCameraObject(task.name, place)) {
        camera->RollCamera(place, restore);
    } else {
        restore();
    }
}

// Looks

void FarmController::ShowChoices(TaskInfoPtr task, ChoiceSelectionMode mode, bool hasNoTask,
                                 std::function<void()> closed) {
    auto* placements = AM::Find<Tillwick::PlacementCollection>();
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!placements) return;
    // A second choices popup isn't opened; closed runs at once instead. For RunPreparedTask that
    // means the first look is taken without asking.
    if (popups && popups->HasActivePopup(PopupID::choices)) return closed ? closed() : void();
    if (auto* hud = AM::Scene<UIVistasHUD>()) hud->HideBottom();
    if (auto* room = AM::Scene<Tillwick::ISeasonRoomController>()) room->ActivateSeasonalUI(false);
    ChoicesPopupInData data;
    data.Funnel = std::make_shared<Tracking::Funnel>();
    data.ChoiceSelectionMode = mode;
    data.IgnoreNonExistentTasks = hasNoTask;
    if (!hasNoTask) {
        data.RelatedChoiceId =
            TasksUtility::GetRelatedChoiceId(task->relatedTask, task->groupName, *_catalogue);
    }
    data.TaskInfo = std::move(task);
    // At once: the story that led here waits for the answer.
    const auto goOn = [closed = std::move(closed)](bool cancelled) {
        if (cancelled) return;
        if (auto* room = AM::Scene<Tillwick::ISeasonRoomController>()) room->ActivateSeasonalUI(true);
        if (closed) closed();
    };
    placements->InvokeImmediate(
        std::make_shared<Marrowtap::PopupAction>(PopupID::choices, std::move(data), nullptr, nullptr), goOn);
}

void FarmController::ShowChoicePreview(const ChoiceInfo& choice) {
    if (auto* location = LocationOf(choice.taskName)) {
        location->SetStatePreviev({choice.taskName, choice.choiceID});
    }
}

void FarmController::ShowChoicePreviewForLocation(const ChoiceInfo& choice, const std::string& location) {
    const auto* content = AM::Scene<ContentController>();
    if (auto* found = content ? content->TryGetLocation(location) : nullptr) {
        found->SetStatePreviev({choice.taskName, choice.choiceID});
    }
}

int FarmController::GetCoinCost(const ChoiceInfo& choice) const {
    // The mode decides, not the choice: with initialCoinCost 0 and changeCoinCost 50, the same
    // look is free at first, and later costs 50 or what GetRecalculatedCost makes of 50.
    if (CurrentChoiceSelectionMode == ChoiceSelectionMode::Initial) return choice.initialCoinCost;
    return TasksUtility::IsNeedToRecalculateChoiceCost()
               ? TasksUtility::GetRecalculatedCost(choice.changeCoinCost)
               : choice.changeCoinCost;
}

bool FarmController::IsEnoughCoinsForChoice(const ChoiceInfo& choice, bool isVideoMode) const {
    const int cost = GetCoinCost(choice);
    return cost == 0 || (!isVideoMode && AM::Get<Player>().Coins() >= cost);
}

Tillwick::VistasChoice FarmController::MessageOf(const ChoiceInfo& choice, int price, int previousPrice,
                                                 bool isReChoice) const {
    // previousPrice goes before price here, the reverse of the parameters; both are int, so a
    // mix-up would still build.
    return {farmType,       choice.groupName, choice.taskName, choice.choiceID,
            choice.ordinal, isReChoice,       previousPrice,   price};
}

bool FarmController::CommitChoiceSelection(const ChoiceInfo& choice, const ChoiceInfo* previous,
                                           bool isVideoMode) {
    auto& player = AM::Get<Player>();
    const bool isFirst = CurrentChoiceSelectionMode == ChoiceSelectionMode::Initial;
    const int previousPrice = previous ? GetCoinCost(*previous) : 0, price = GetCoinCost(choice);
    // Coins are taken first. If Consume refuses, the method ends with false and nothing is saved,
    // shown or sent; with price 0 or in video mode the inventory isn't touched.
    if (!isVideoMode && price > 0 &&
        !player.UserInventory().Consume({SkuId::Coins, price},
                                        {isFirst ? "VistasChoice" : "VistasReChoice", "VistasController"})) {
        return false;
    }
    const StateData chosen(choice.taskName, choice.choiceID);
    const auto funnel = std::make_shared<Tracking::Funnel>();
    if (const auto* session = AM::Find<Tillwick::IGameSession>()) funnel->Source = session->GameModeId();
    switch (CurrentChoiceSelectionMode) {
        case ChoiceSelectionMode::None:
            break;
        case ChoiceSelectionMode::CustomChange:
            player.AddVistasSafe(chosen);
            break;
        case ChoiceSelectionMode::Initial: {
            auto* location = LocationOf(choice.taskName);
            // Read before RunPreparedTask saves the new state under the same name; afterwards the
            // old look couldn't be found.
            const StateData* saved = player.VistasState().find(choice.taskName);
            // Back to what was there, so that the change can be seen.
            if (location) location->SetStatePreviev({choice.taskName, saved ? saved->stateId : 0});
            if (TaskInfo* task = _catalogue->GetTask(choice.groupName, choice.taskName)) {
                // RunPreparedTask saves the choice, so this case has no AddVistasSafe of its own.
                // Emptying _afterChoice keeps the popup's closing from restoring the thing again
                // with look 1.
                RunPreparedTask(*task, std::exchange(_afterChoice, nullptr), choice.choiceID,
                                _waitForAnimComplete);
                if (task->name == "BarnFixWalls") ChangeObjectState("FixInsideWalls", 2, 2, {}, true);
            }
            SendChoice(choice, nullptr, price, isVideoMode);
            Messenger::Send(Tillwick::VistasChoiceSelectedMessage(
                MessageOf(choice, price, previousPrice, false), funnel));
            break;
        }
        case ChoiceSelectionMode::Change: {
            if (choice.choiceID != choice.oldOrdinal) SendChoice(choice, previous, price, isVideoMode);
            // Has to come before ShowSavedStatesOf, which reads the looks back from the player;
            // the other way round the old one would be shown.
            player.AddVistasSafe(chosen);
            if (auto* location = LocationOf(choice.taskName)) ShowSavedStatesOf(choice.groupName, *location);
            const Tillwick::VistasChoice message = MessageOf(choice, price, previousPrice, true);
            // A free change without a video sends only the re-choice message; one with a price, or
            // made in video mode, sends both.
            if (price > 0 || isVideoMode)
                Messenger::Send(Tillwick::VistasChoiceSelectedMessage(message, funnel));
            Messenger::Send(Tillwick::VistasRechoiceMessage(message, funnel));
            break;
        }
    }
    return true;
}

void FarmController::ShowSavedStatesOf(const std::string& location, LocationBehaviour& behaviour) const {
    for (const auto& [id, state] : AM::Get<Player>().VistasState()) {
        if (TasksUtility::IsTaskNameContainedInALocation(id, location)) behaviour.SetState(state, false);
    }
}

void FarmController::CancelChoiceSelection(const ChoiceInfo* choice) {
    engine::logInfo("Cancel re-choice");
    // Comes before the early return: pinching has to work again even if there is no choice to
    // undo.
    if (auto* camera = AM::Scene<PinchZoom>()) camera->SetIsPinchOn(true);
    if (!choice || CurrentChoiceSelectionMode == ChoiceSelectionMode::None) return;
    if (auto* location = LocationOf(choice->taskName)) return ShowSavedStatesOf(choice->groupName, *location);
    // A thing without a task.
    const auto* content = AM::Scene<ContentController>();
    // groupName serves as the location's id below, and a thing without a record goes back to state
    // 0.
    const StateData* saved = AM::Get<Player>().VistasState().find(choice->taskName);
    if (auto* location = content ? content->TryGetLocation(choice->groupName) : nullptr)
        location->SetState({choice->taskName, saved ? saved->stateId : 0}, false);
}

void FarmController::PlaceObject(const std::string& tag, float x, float y, int order) {
    engine::Node* object = engine::Scene::current().findWithTag(tag);
    if (!object) return;
    object->setLocalPosition({x, y, object->position().z});
    // An order of 0 or less leaves the sorting order as it is.
    if (auto* sprite = object->get<engine::SpriteRenderer>(); sprite && order > 0)
        sprite->setSortingOrder(order);
}

}  // namespace Kestrova::Vistas
