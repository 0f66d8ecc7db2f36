/*
 * Leads the player through steps on the farm with one shared pop-up. The base strategy opens the
 * pop-up, keeps hold of it and writes texts into it; the derived ones decide when it opens and
 * what it blocks, shades and points at. Step 0 asks for the pop-up, and its showing callback hands
 * over to OnTutorialPopupShowing. Later steps work on the pop-up stored by that callback. CleanUp
 * takes back what a tutorial changed elsewhere and hides the pop-up.
 */
#include "story/tutorials/farm_tutorials.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/draw/text_block.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "rewards/api/level_features.h"
#include "story/api/tutorials.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/change_choice_controller.h"

namespace Kestrova::Tillwick {

using Marrowtap::IPopupManager;
using Vistas::ChangeChoiceController;
using Vistas::PinchZoom;

ENGINE_DESCRIBE(TutorialText) {
    FIELD(key);
    FIELD(text);
}

ENGINE_DESCRIBE(AFarmTutorialStrategy) {
    FIELD(_tutorialsTextList);
}

void AFarmTutorialStrategy::ShowTutorialPopup() {
    auto* popups = AM::Find<IPopupManager>();
    if (!popups) return EndTutorial();
    Marrowtap::PopupCallbacks callbacks;
    // The callback runs when the pop-up shows, by which time the strategy may be gone, so it holds
    // a reference that it can test.
    callbacks.Showing = [self = engine::Ref(this)](Marrowtap::APopup& popup, const std::any&) {
        // The player may have been faster.
        if (!self || !self->IsTutorialActive()) return void(popup.Hide(false));
        self->tutorialPopup = dynamic_cast<TutorialPopup*>(&popup);
        if (self->tutorialPopup) {
            // The subscription lasts only for this showing, so a tap in a later one doesn't
            // advance this tutorial.
            self->tutorialPopup->ScreenTriggerButton().onClick.subscribe(popup.whileShowing(), [self] {
                if (self) self->TutorialActionDone();
            });
            return self->OnTutorialPopupShowing();
        }
        // Without a TutorialPopup no step could be shown, so the tutorial ends instead of waiting
        // for a tap that can't come.
        engine::logError("Returned not tutorial popup!");
        self->EndTutorial();
    };
    popups->Show(PopupID::game_tutorial, {},
                 {.Name = "game_tutorial", .TriggerPlace = "AInGameTutorialStrategy::ShowTutorialPopup"},
                 std::move(callbacks));
}

bool AFarmTutorialStrategy::HasText(std::size_t index) const {
    // An index past the end counts like an empty text: with five entries, index 5 gives false.
    return index < _tutorialsTextList.size() && !_tutorialsTextList[index].text.empty();
}

void AFarmTutorialStrategy::ShowText(std::size_t index, float boxY) {
    if (!tutorialPopup || !HasText(index)) return;
    const TutorialText& entry = _tutorialsTextList[index];
    // Tags are taken out of the name first, or markup in it would act on the text around it. The
    // name goes in after the translation, so a translated text needs the mark %%name%% as well.
    const std::string name = engine::TextBlock::withoutTags(AM::Get<Player>().UserName());
    tutorialPopup->SetTutorialTextInfo(
        engine::replaceAll(Localization::Localized(entry.key, entry.text), "%%name%%", name), boxY);
}

void AFarmTutorialStrategy::CleanUp() {
    // Routines stop before the pop-up is hidden, or a waiting ShowWhenQuiet could still open one
    // after the end.
    stopAllRoutines();
    if (tutorialPopup) tutorialPopup->Hide(false);
    tutorialPopup = nullptr;
}

// The first shovel --------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(TasksTutorialStrategy) {
    OPTIONAL(_taskButtonCanvas);
    OPTIONAL(_elementPositionTasksButtonRect);
    FIELD(arrowOffsetFirstStep);
    FIELD(_textY);
}

void TasksTutorialStrategy::NextStep(int step) {
    // All there is to show belongs to step 0; whatever step comes next ends the tutorial.
    step == 0 ? void(startRoutine(ShowWhenQuiet())) : EndTutorial();
}

engine::Routine TasksTutorialStrategy::ShowWhenQuiet() {
    constexpr double untilButtonsRest = 0.8, untilPointsAreCounted = 2;
    auto* brilliance = AM::Find<IBrilliancePointsFeature>();
    const bool hasPoints = brilliance && brilliance->CurrentCampaign();
    const auto isQuiet = [] {
        const auto* popups = AM::Find<IPopupManager>();
        const auto* placements = AM::Find<PlacementCollection>();
        return !(popups && popups->HasActivePopups()) && !IsStoryTold() &&
               !(placements && placements->IsBusy());
    };
    // Quiet must hold at both ends of the pause. With a campaign the pause is 2 seconds: if a
    // pop-up opens after 1 second and is still open after 2, the loop waits for quiet again and
    // then pauses anew. One that opens and closes within the pause goes unnoticed.
    do {
        co_await engine::waitUntil(isQuiet);
        co_await engine::waitSeconds(hasPoints ? untilPointsAreCounted : untilButtonsRest);
    } while (!isQuiet());
    ShowTutorialPopup();
}

void TasksTutorialStrategy::OnTutorialPopupShowing() {
    constexpr int order = 1;
    // It counts as watched as soon as the pop-up shows, not when the player has finished it.
    AM::Get<Player>().SetTutorialWatched("Tasks", true);
    // CleanUp gives the button its old layer back; whatever is changed here must be restored
    // there.
    if (_taskButtonCanvas) _taskButtonCanvas->SetLayer("Tutorial", order);
    tutorialPopup->TurnOnActionBlocker(true);
    // With the screen button off, a tap anywhere doesn't finish the step.
    tutorialPopup->TurnOnScreenTriggerButton(false);
    tutorialPopup->SetShaded(true);
    if (_elementPositionTasksButtonRect) {
        tutorialPopup->ShowArrow([button = _elementPositionTasksButtonRect] { return button->position(); },
                                 TutorialPopup::Direction::Down, arrowOffsetFirstStep);
    }
    ShowText(0, _textY);
}

void TasksTutorialStrategy::CleanUp() {
    if (_taskButtonCanvas) _taskButtonCanvas->Restore();
    AFarmTutorialStrategy::CleanUp();
}

ENGINE_DESCRIBE(CountyFairToVillaTransitionTutorialStrategy) {}

// Another look ------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(RechoiceTutorialStrategy) {
    FIELD(taskName);
}

namespace {
constexpr float lowerEdge = -890, aboveLooks = -550;
// Step 0 opens the pop-up, steps 1 to 7 show texts, step 8 ends it. If there are texts for 0 to 6
// only, step 7 is reported as done at once. Adding texts beyond index 7 needs a higher lastStep.
constexpr int holdStep = 4, lastStep = 8;
}  // namespace

void RechoiceTutorialStrategy::NextStep(int step) {
    auto* looks = AM::Scene<ChangeChoiceController>();
    if (step == 0) {
        if (auto* camera = AM::Scene<PinchZoom>()) camera->SetIsPinchOn(false);
        return ShowTutorialPopup();
    }
    if (step >= lastStep || !looks || !tutorialPopup) return EndTutorial();
    if (!HasText(static_cast<std::size_t>(step))) return TutorialActionDone();
    // In step 4 the player must reach the thing itself, so shade, blocker and screen button are
    // off and changing looks is forced on. The other steps set all four the other way round, which
    // also ends the hold when step 5 begins.
    const bool holds = step == holdStep;
    looks->ForceEnableRechoice = holds;
    tutorialPopup->SetShaded(!holds);
    tutorialPopup->TurnOnActionBlocker(!holds);
    tutorialPopup->TurnOnScreenTriggerButton(!holds);
    tutorialPopup->HideArrow();
    if (holds) PointAtThing();
    // The box stands at -550 in step 5 and at -890 in the other steps.
    ShowText(static_cast<std::size_t>(step), step == holdStep + 1 ? aboveLooks : lowerEdge);
}

void RechoiceTutorialStrategy::OnTutorialPopupShowing() {
    tutorialPopup->TurnOnActionBlocker(true);
    tutorialPopup->TurnOnScreenTriggerButton(true);
    tutorialPopup->HideArrow();
    tutorialPopup->SetShaded(true);
    ShowText(0, lowerEdge);
    auto* camera = AM::Scene<PinchZoom>();
    const auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    Vistas::CameraLocationObjectSettings place;
    // The text is already set, so a task without a camera place only loses the camera move.
    if (camera && farm && farm->TryGetCameraObject(taskName, place)) camera->RollCamera(place);
}

// The hand gives way to the looks that the player sees then.
void RechoiceTutorialStrategy::PointAtThing() {
    const auto* content = AM::Scene<Vistas::ContentController>();
    const auto* camera = engine::Camera::main();
    if (!content || !camera) return;
    for (const auto& location : content->LocationsBehavioursList()) {
        const auto* thing = location ? location->TryGetTask(taskName) : nullptr;
        if (!thing) continue;
        // The arrow gets a function instead of a fixed point, so the place on the screen is worked
        // out from the camera as it is when asked.
        tutorialPopup->ShowArrow(
            [camera = engine::Ref(camera), thing = engine::Ref(&thing->node())] {
                return camera->worldToScreen(thing->localToWorld({0.1f, 0.85f, 0}));
            },
            TutorialPopup::Direction::Down);
    }
    if (auto* popups = AM::Find<IPopupManager>()) {
        _popupOpened = popups->PopUpShowEvent.subscribe([this](PopupID popup) {
            if (popup != PopupID::choices || !tutorialPopup) return;
            tutorialPopup->HideArrow();
            tutorialPopup->ChangeTextBlockStatus(false);
        });
    }
}

void RechoiceTutorialStrategy::CleanUp() {
    // The handler holds a bare pointer to this strategy, so it must not outlive the tutorial.
    _popupOpened = {};
    if (auto* looks = AM::Scene<ChangeChoiceController>()) looks->ForceEnableRechoice = false;
    // Step 0 switched pinching off. It comes back here, so that it does so at whatever step the
    // tutorial ends.
    if (auto* camera = AM::Scene<PinchZoom>()) camera->SetIsPinchOn(true);
    AFarmTutorialStrategy::CleanUp();
}

}  // namespace Kestrova::Tillwick
