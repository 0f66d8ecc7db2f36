/*
 * Plays tutorials as stories. A normal request goes through TakeDue, which checks whether the
 * tutorial is due, marks it as watched and picks the script, and then through Play, which starts
 * the script or completes at once. RunWelcome neither checks nor marks. A script of the active
 * farm goes before one from the game's list, and both go before the one the caller brings.
 */
#include "story/tutorials/tutorial_controller.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "story/stage/novel_controller.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;

ENGINE_DESCRIBE(TutorialController) {
    FIELD(tutorialsList);
}

TutorialController* TutorialController::Current() {
    return AM::Scene<TutorialController>();
}

void TutorialController::created() {
    AM::Register<TutorialController>(*this);
}

bool TutorialController::IsTutorialRequired(const std::string& name) const {
    auto* player = AM::Find<Tillwick::Player>();
    // Without a player nothing is required, so TakeDue lets only forced tutorials through.
    return player && !player->DidUserWatchTutorial(name);
}

void TutorialController::SetTutorialWatched(const std::string& name, bool didRun) {
    if (auto* player = AM::Find<Tillwick::Player>()) player->SetTutorialWatched(name, didRun);
}

TutorialController::Script TutorialController::FindScript(const std::string& name) const {
    const auto* farm = VistasSwitchController::ActiveFarm();
    // A farm may be active without a load result; then only the game's list is searched.
    const auto ofFarm = farm && farm->LoadResult() ? farm->LoadResult()->Tutorials() : nullptr;
    if (ofFarm) {
        for (const auto& tutorial : ofFarm->TutorialsList) {
            if (tutorial.name == name) return tutorial.script;
        }
    }
    for (const auto& tutorial : tutorialsList->batches) {
        // Entries marked as batches are passed over even when their id fits.
        if (!tutorial.isBatch && tutorial.batchId == name) return tutorial.batchAsset;
    }
    return nullptr;
}

bool TutorialController::RunTutorial(const std::string& name, std::function<void()> completed,
                                     bool noWarnings) {
    return RunTutorialScript(name, nullptr, std::move(completed), noWarnings);
}

bool TutorialController::RunTutorialScript(const std::string& name, Script script,
                                           std::function<void()> completed, bool noWarnings) {
    // An empty function becomes an empty completion instead of being wrapped: Play calls the
    // completion without a check, and calling an empty std::function throws.
    return Play(name, TakeDue(name, script, false, noWarnings),
                completed ? engine::Completion<>(std::move(completed)) : engine::Completion<>());
}

bool TutorialController::RunTutorial(const std::string& name, Script script, bool force,
                                     engine::Completion<> completed) {
    // Passes true for noWarnings, so a missing script isn't logged on this way.
    return Play(name, TakeDue(name, script, force, true), std::move(completed));
}

void TutorialController::RunWelcome(const std::string& name, std::function<void()> completed, Script script) {
    if (const Script own = FindScript(name)) script = own;
    // Play uses the novel controller unchecked, so without one it must get no script; it then
    // completes at once.
    Play(name, Novel::NovelController::Current() ? script : nullptr, std::move(completed));
}

bool TutorialController::Play(const std::string& name, const Script& script, engine::Completion<> completed) {
    // A script here means that a novel controller exists: TakeDue and RunWelcome both hand over
    // null otherwise. When nothing is played, the completion is called before the return, so
    // callers go on in either case.
    if (script) {
        return Novel::NovelController::Current()->RunScript({script->text(), script->name()}, name, true,
                                                            std::move(completed));
    }
    completed();
    return false;
}

TutorialController::Script TutorialController::TakeDue(const std::string& name, const Script& script,
                                                       bool force, bool noWarnings) {
    // `force` skips the question whether it was watched, but an empty name is refused even then.
    if (name.empty() || (!force && !IsTutorialRequired(name))) return nullptr;
    const Script own = FindScript(name);
    SetTutorialWatched(name, true);
    // The caller's script is only a fallback: if the farm or the game has one of this name, that
    // one is played.
    const Script played = own ? own : script;
    if (!played && !noWarnings) engine::logInfo("RunTutorial : tutorial info not found - " + name);
    return Novel::NovelController::Current() ? played : nullptr;
}

}  // namespace Kestrova::Vistas
