/*
 * Runs the tutorials of a screen. A strategy counts through its steps; the controller finds
 * strategies by name, starts them and passes on what the player has done. Starting subscribes to
 * the strategy's end event before the first step runs. From then on each reported action moves a
 * running strategy one step on, until EndTutorial cleans up and raises the event. The controller
 * then completes the start command and calls the callback it keeps.
 */
#include "story/tutorials/in_game_tutorial.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(AInGameTutorialStrategy) {
    FIELD(inGameTutorialName);
}

void AInGameTutorialStrategy::StartTutorial() {
    isTutorialActive = true;
    tutorialStep = 0;
    RunStep(0);
}

void AInGameTutorialStrategy::TutorialActionDone() {
    // The counter goes up before the step runs: StartTutorial has run step 0, so the first call
    // here runs step 1. Reports that come while nothing runs leave the counter alone.
    if (isTutorialActive) RunStep(++tutorialStep);
}

// A step that fails must not leave the player behind a shade.
void AInGameTutorialStrategy::RunStep(int step) {
    if (engine::guarded("A tutorial's step", [&] { NextStep(step); })) return;
    EndTutorial();
}

void AInGameTutorialStrategy::EndTutorial() {
    // The flag is cleared first, so a second call, or one made from within CleanUp, returns here
    // and the event is raised once for each run.
    if (!std::exchange(isTutorialActive, false)) return;
    // Guarded, so that a failing CleanUp doesn't keep the event from those who wait for it.
    engine::guarded("A tutorial's end", [this] { CleanUp(); });
    TutorialEndedEvent.raise();
}

void AInGameTutorialStrategy::disabled() {
    // Puts things back but raises no event, so neither the completion nor the callback that marks
    // the tutorial as watched is called from here.
    if (std::exchange(isTutorialActive, false)) CleanUp();
}

ENGINE_DESCRIBE(TutorialStartData) {
    FIELD(startOnLevel);
    FIELD(tutorialName);
}

ENGINE_DESCRIBE(InGameTutorialController) {
    FIELD(tutorialsStrategyList);
    FIELD(_tutorialsSettings);
    OPERATION(Tapped);
    OPERATION(ActionDone);
}

void InGameTutorialController::enabled() {
    AM::Register<IInGameTutorialController>(*this);
}

AInGameTutorialStrategy* InGameTutorialController::Find(TutorialNamesEnum name) const {
    for (const auto& strategy : tutorialsStrategyList) {
        if (strategy && strategy->InGameTutorialName() == name) return strategy.get();
    }
    return nullptr;
}

bool InGameTutorialController::IsTutorialActive() const {
    return std::ranges::any_of(tutorialsStrategyList,
                               [](const auto& strategy) { return strategy && strategy->IsTutorialActive(); });
}

bool InGameTutorialController::TutorialStartCommand(TutorialNamesEnum name, std::function<void()> callback,
                                                    engine::Completion<> completed) {
    AInGameTutorialStrategy* strategy = Find(name);
    // A start that is refused completes at once, so that a caller waiting for the completion isn't
    // held up; its callback isn't kept.
    if (!strategy || !strategy->isActive() || strategy->IsTutorialActive()) {
        completed();
        return false;
    }
    if (callback) currentTutorialCallback = std::move(callback);
    _tutorialIca = std::move(completed);
    // Must come before StartTutorial: a strategy with nothing to show ends inside that call, and
    // its event would be missed.
    _ended = strategy->TutorialEndedEvent.subscribe([this] {
        _ended = {};
        // Taken out of the field before it is called, so a completion that starts another tutorial
        // can store a new one there.
        std::exchange(_tutorialIca, {})();
        if (const auto call = currentTutorialCallback) call();
    });
    strategy->StartTutorial();
    return true;
}

bool InGameTutorialController::StartTutorialOfLevel(int level, std::function<void()> callback) {
    const auto* watched = AM::Find<ITutorialController>();
    for (const TutorialStartData& start : _tutorialsSettings) {
        // The first entry that passes wins, so the order of the settings matters. With entries for
        // level 3 and for 0, level 5 skips the first and tries the second.
        if (start.startOnLevel != 0 && start.startOnLevel != level) continue;
        const std::string name(engine::enumName(start.tutorialName));
        const auto* strategy = Find(start.tutorialName);
        if (!strategy || !strategy->IsPossible() || !watched || !watched->IsTutorialRequired(name)) continue;
        // Whoever closes the game before its end is taught again.
        TutorialStartCommand(start.tutorialName, [name, callback = std::move(callback)] {
            AM::Get<Player>().SetTutorialWatched(name, true);
            if (callback) callback();
        });
        return true;
    }
    return false;
}

void InGameTutorialController::TutorialEventTriggered() {
    Report(true);
}

void InGameTutorialController::TutorialTriggerActionHandler(TutorialNamesEnum name) {
    if (AInGameTutorialStrategy* strategy = Find(name)) strategy->TutorialActionDone();
}

void InGameTutorialController::EndTutorial(TutorialNamesEnum name) {
    if (AInGameTutorialStrategy* strategy = Find(name)) strategy->EndTutorial();
}

void InGameTutorialController::ActionDone(const std::string& name) {
    // A text that names no tutorial is ignored.
    if (const auto id = engine::parseEnum<TutorialNamesEnum>(name)) TutorialTriggerActionHandler(*id);
}

void InGameTutorialController::Report(bool isWord) {
    for (const auto& strategy : tutorialsStrategyList) {
        if (strategy && strategy->FollowsWords() == isWord) strategy->TutorialActionDone();
    }
}

std::function<void()> InGameTutorialController::IntroCompletion() {
    // Holds a reference that is checked on the call, so the function may outlive the controller
    // and then does nothing.
    return [self = engine::Ref(this)] {
        if (self) self->TutorialStartCommand(TutorialNamesEnum::WordsLevel);
    };
}

}  // namespace Kestrova::Tillwick
