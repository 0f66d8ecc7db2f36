/*
 * Turns a long press on a restored thing, or a tap on a button, into a choice of another look. The
 * clicks arrive in the subscriptions made by created(); a press runs the Hold routine, which fills
 * the bar first, while a button goes straight to ChangeChoice or ChangeCustomChoice. Both prepare
 * a task whose present look is free, call Begin, move the camera if a place is known, and end in
 * Open, which shows the choices. Begin sets _rechoicesBlockerActive and SetCompleted clears it, so
 * clicks in between are ignored.
 */
#include "vistas/ui/change_choice_controller.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "story/api/tutorials.h"
#include "ui/api/popup.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/change_choice_handler.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Player;

ENGINE_DESCRIBE(ChangeChoiceController) {
    FIELD(_slider);
}

void ChangeChoiceController::created() {
    AM::Register<ChangeChoiceController>(*this);
    _slider->node().setActive(false);
    auto& handlers = RechoiceHandler::All();
    handlers.OnClick.subscribe(life(), [this](const std::string& task, bool isButton) {
        if (IsOtherWorkUnderWay()) return;
        isButton ? ChangeChoice(task) : Press(task, nullptr);
    });
    handlers.OnClickCustomTask.subscribe(
        life(), [this](ChangeChoiceCustomTaskHandler& custom, bool isButton) {
            // The same check as for plain tasks. The first entry's name only fills the task
            // argument, since Hold goes by the handler when it has one; front() needs at least one
            // custom choice.
            if (IsOtherWorkUnderWay()) return;
            isButton ? ChangeCustomChoice(custom) : Press(custom.CustomChoices().front().taskName, &custom);
        });
    handlers.OnExit.subscribe(life(), [this] { Cancel(); });
    // A change of zoom ends a press that is still being held, so pinching doesn't also open the
    // choices.
    PinchZoom::All().OnCamZoomChange.subscribe(life(), [this](float) { Cancel(); });
}

// ForceEnableRechoice lifts only the block by a running script. A choice that is already under way
// blocks in either case.
bool ChangeChoiceController::IsOtherWorkUnderWay() const {
    const FarmController* farm = VistasSwitchController::ActiveFarm();
    return _rechoicesBlockerActive || (farm && farm->IsScriptRunning() && !ForceEnableRechoice);
}

// Stops the press before, so that at most one Hold routine drives the bar.
void ChangeChoiceController::Press(std::string task, engine::Ref<ChangeChoiceCustomTaskHandler> custom) {
    Cancel();
    if (isActive()) _press = startRoutine(Hold(std::move(task), std::move(custom)));
}

engine::Routine ChangeChoiceController::Hold(std::string task,
                                             engine::Ref<ChangeChoiceCustomTaskHandler> custom) {
    constexpr double untilSeen = 0.2;
    constexpr float untilFull = 0.85f;
    const auto* camera = AM::Scene<PinchZoom>();
    // Taken before the first wait, so camera movement during those 0.2 seconds counts as well.
    const engine::Vec2 start = camera ? camera->node().position().xy() : engine::Vec2();
    // A finger lifted within this time ends the routine at the first check below, before the bar
    // has been shown.
    co_await engine::waitRealSeconds(untilSeen);
    float held = 0;
    while (held < untilFull) {
        if (IsLetGo(start)) {
            SetProgress(0);
            co_return;
        }
        SetProgress(held / untilFull);
        co_await engine::waitFrame();
        held += engine::Session::current().clock().deltaTime();
    }
    SetProgress(0);
    custom ? ChangeCustomChoice(*custom) : ChangeChoice(task);
}

// Counts as let go when the camera has moved further than the settings allow, or when there isn't
// exactly one touch: none means lifted, two may be a pinch. Without a camera or its settings only
// the touches decide.
bool ChangeChoiceController::IsLetGo(engine::Vec2 cameraStart) const {
    const auto* camera = AM::Scene<PinchZoom>();
    const FarmCameraSettings* settings = camera ? camera->CameraSettings() : nullptr;
    const bool hasMoved = settings && (camera->node().position().xy() - cameraStart).length() >
                                          settings->RechoiceCameraMoveTrashold;
    return hasMoved || engine::Input::current().touches().size() != 1;
}

void ChangeChoiceController::Cancel() {
    if (!_press.isRunning()) return;
    stopRoutine(_press);
    SetProgress(0);
}

void ChangeChoiceController::SetProgress(float progress) {
    _slider->node().setActive(progress > 0);
    if (progress <= 0) return;
    constexpr float fullAt = 0.8f, aboveFinger = 130;
    _slider->setValue(std::min(progress / fullAt, 1.0f));
    const engine::Node& canvas = engine::Canvas::of(_slider->node())->node();
    // The pointer is in screen coordinates, but the bar is placed in those of its canvas, and so
    // the offset above the finger counts in canvas units.
    const engine::Vec2 finger =
        engine::Canvas::fromScreen(canvas, engine::Input::current().pointerPosition());
    _slider->node().rectangle()->setAnchoredPosition({finger.x, finger.y + aboveFinger});
}

void ChangeChoiceController::Begin() {
    _rechoicesBlockerActive = true;
    // The list of tasks, from which another work could be begun.
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (popups && popups->HasActivePopups()) popups->HidePopupByID(popups->ActivePopup()->ID(), true);
    AM::Scene<PinchZoom>()->SetIsPinchOn(false);
}

namespace {

// A thing without a saved state counts as having look 0. With a saved stateId of 2, the look whose
// choiceID is 2 gets the price 0 and the others keep theirs.
void MakePresentLookFree(const std::string& thing, std::vector<ChoiceInfo>& looks) {
    const auto* saved = AM::Get<Player>().VistasState().find(thing);
    for (ChoiceInfo& look : looks) {
        if (look.choiceID == (saved ? saved->stateId : 0)) look.changeCoinCost = 0;
    }
}

}  // namespace

void ChangeChoiceController::ChangeChoice(const std::string& id) {
    FarmController* farm = VistasSwitchController::ActiveFarm();
    const TaskInfo* task = farm ? farm->TaskGroupsC().FindTask(id) : nullptr;
    // Leaves before Begin, so a missing task doesn't set the blocker.
    if (!task) {
        engine::logWarning("[RE-CHOICE SETUP ERROR] Task " + id + " was not found");
        return;
    }
    _fadedLocation = task->taskGroup->name;
    farm->EnableLocationAutofade(_fadedLocation, false);

    // A copy in which the present look is free.
    struct Copy {
        TaskInfo task;
        TaskInfoPtr original;
    };
    // The price is changed in the copy only, so the farm's own task keeps its prices. The original
    // is held along with it for as long as the choices use the copy.
    const auto copy =
        std::make_shared<Copy>(*task, farm->TaskGroupsC().Share(farm->TaskGroupsC().FindTask(id)));
    for (auto& choices : copy->task.choicesList) MakePresentLookFree(id, choices);
    const auto open = [self = engine::Ref(this), copy] {
        // This pointer leads to the task inside Copy but shares ownership of the whole Copy.
        if (self) self->Open(TaskInfoPtr(copy, &copy->task), ChoiceSelectionMode::Change, false);
    };
    Begin();
    CameraLocationObjectSettings place;
    // Without a camera place the choices open at once, otherwise when the roll calls back. By then
    // the controller may be gone, hence the check of self in open.
    if (!farm->TryGetCameraObject(id, place)) return open();
    AM::Scene<PinchZoom>()->RollCamera(place, open);
}

// Builds a task that exists only for this choice and has no task group, which is why Open is told
// that there is no task.
void ChangeChoiceController::ChangeCustomChoice(ChangeChoiceCustomTaskHandler& custom) {
    const auto task = std::make_shared<TaskInfo>();
    auto& choices = task->choicesList.emplace_back();
    for (const CustomChoiceData& data : custom.CustomChoices()) {
        ChoiceInfo& choice = choices.emplace_back();
        choice.name = data.name;
        // Each turn overwrites the names of the task, so those of the last entry remain, and the
        // saved look is searched by that name.
        choice.groupName = task->groupName = data.groupName;
        choice.taskName = task->name = data.taskName;
        choice.ordinal = data.ordinal;
        choice.icon = data.icon;
        choice.imageColor = data.imageColor;
        choice.initialCoinCost = data.initialCoinCost;
        choice.changeCoinCost = data.changeCoinCost;
        choice.changeCoinCostFromConfig = data.changeCoinCostFromConfig;
        choice.isAdsRewarded = data.isAdsRewarded;
        choice.choiceID = data.choiceId;
    }
    MakePresentLookFree(task->name, choices);
    const auto open = [self = engine::Ref(this), task] {
        if (self) self->Open(task, ChoiceSelectionMode::CustomChange, true);
    };
    Begin();
    if (!custom.CameraLocation()) return open();
    AM::Scene<PinchZoom>()->RollCamera(custom.CameraLocation()->ToSettings(), open);
}

void ChangeChoiceController::Open(TaskInfoPtr task, ChoiceSelectionMode mode, bool hasNoTask) {
    if (FarmController* farm = VistasSwitchController::ActiveFarm()) {
        farm->ShowChoices(std::move(task), mode, hasNoTask, [self = engine::Ref(this)] {
            if (self) self->SetCompleted();
        });
    }
    if (auto* camera = AM::Scene<PinchZoom>()) camera->ReleaseInputData();
}

void ChangeChoiceController::SetCompleted() {
    if (auto* guide = AM::Scene<Tillwick::IInGameTutorialController>())
        guide->TutorialTriggerActionHandler(Tillwick::TutorialNamesEnum::Rechoices);
    // From here on clicks are taken again. The save follows at once, without waiting for the
    // camera.
    _rechoicesBlockerActive = false;
    if (auto* saves = AM::Find<Marrowtap::SaveManager>()) saves->SaveLocal();
    auto* camera = AM::Scene<PinchZoom>();
    if (!camera) return;
    // The location's name is copied and the location looked up only when the zoom has settled, so
    // the callback depends neither on this controller nor on a location that may have been
    // unloaded.
    camera->StabiliseZoom([location = _fadedLocation] {
        const auto* content = AM::Scene<ContentController>();
        auto* faded = content ? content->TryGetLocation(location) : nullptr;
        if (faded) faded->UpdateLocationFadeDueToProgression();
    });
}

}  // namespace Kestrova::Vistas
