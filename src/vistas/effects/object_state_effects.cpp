/*
 * Shows things of the farm in a chosen state after a wait, and starts groups of figures together.
 * A state effect looks up its location and the saved state by name when the wait is over, and
 * hands both to Show, where the subclass picks the state and whether the change is played. The
 * group effect listens to events that all task containers share, and each of its listeners
 * unsubscribes when it first runs.
 */
#include "vistas/effects/object_state_effects.h"

#include <algorithm>

#include "effects/ossa_effects.h"
#include "engine/anim/ossa_view.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "vistas/effects/ossa_sprite_effects.h"
#include "vistas/farm/content_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/scene/task_container.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::StateData;

ENGINE_DESCRIBE(ObjectStateEffect) {
    FIELD(_location);
    FIELD(_taskName);
}

void ObjectStateEffect::Play() {
    BaseEffect::Play();
    // The duration is read only once the delay is over and is itself just a wait: a delay of 1 and
    // a duration of 2 show the state after 3 seconds.
    After(Delay(), _tweenDelay, [this] {
        if (Duration() <= 0) return Apply();
        _tweenDo = Timer(Duration(), [this] { Apply(); });
    });
}

void ObjectStateEffect::Interrupting() {
    // Either wait may be the one that is running, so both are killed. A state that is already
    // shown is not taken back.
    _tweenDelay.kill();
    _tweenDo.kill();
}

void ObjectStateEffect::Apply() {
    const std::string mark = std::string(ErrorMark) + " " + std::string(type().name());
    const auto* content = AM::Scene<ContentController>();
    const auto* player = AM::Find<Tillwick::Player>();
    if (!content || !player) return engine::logError(mark + " Application is not started");
    if (_location.empty() || _taskName.empty()) {
        return engine::logError(mark + " _location and _taskName must be not null");
    }
    // Both are looked up at this late moment, so a state saved during the wait counts. An unknown
    // location or a task with nothing saved is passed over without a log entry.
    LocationBehaviour* location = content->TryGetLocation(_location);
    const StateData* saved = player->VistasState().find(_taskName);
    if (location && saved) Show(*location, *saved);
}

bool ObjectStateEffect::IsValid(const std::string&) {
    if (_location.empty()) engine::logWarning(std::string(ErrorMark) + "Location is empty");
    if (_taskName.empty()) engine::logWarning(std::string(ErrorMark) + "TaskName is empty");
    return !_location.empty() && !_taskName.empty();
}

ENGINE_DESCRIBE(RunIdleEffect) {}

void RunIdleEffect::Show(LocationBehaviour& location, const StateData& saved) {
    location.SetState(saved, false);
}

ENGINE_DESCRIBE(RunTransitionAnimationEffect) {}

void RunTransitionAnimationEffect::Show(LocationBehaviour& location, const StateData& saved) {
    location.SetState(saved, true);
}

ENGINE_DESCRIBE(SetStateEffect) {
    FIELD(stateNum);
}

void SetStateEffect::Show(LocationBehaviour& location, const StateData& saved) {
    // Only the number is replaced: with 2 saved and a stateNum of 0, the same objId is shown in
    // state 0.
    location.SetState({saved.objId, stateNum}, false);
}

ENGINE_DESCRIBE(RunAllSyncAnimationsEffect) {
    FIELD(setUpListAutomatically);
    FIELD(_allSyncs);
    FIELD(_allSyncsAnims);
    OPERATION(Clear);
}

void RunAllSyncAnimationsEffect::Play() {
    BaseEffect::Play();
    if (!node().isActive()) return;
    // The lists are paired by index and the longer one is cut: 3 figures with 2 names start the
    // first 2.
    const std::size_t count = std::min(_allSyncs.size(), _allSyncsAnims.size());
    for (std::size_t i = 0; i < count; ++i) {
        const auto& figure = _allSyncs[i];
        if (!figure || !figure->state()) continue;
        _onSetState = DefaultTaskContainer::All().SetState.subscribe([this] { Settle(); });
        _onTaskCompleted = DefaultTaskContainer::All().TaskCompleted.subscribe([this] { Finish(); });
        figure->state()->setAnimation(0, _allSyncsAnims[i], false);
        Tillwick::FigureRedraw::Resume(*figure);
        figure->advance(0);
        figure->rebuildMesh();
    }
}

void RunAllSyncAnimationsEffect::Settle() {
    _onSetState.reset();
    for (const auto& figure : _allSyncs) {
        if (figure && !figure->loop) SkipToEnd(*figure);
    }
}

void RunAllSyncAnimationsEffect::Finish() {
    _onTaskCompleted.reset();
    for (const auto& figure : _allSyncs) {
        // The 3 seconds count on small devices only; elsewhere FreezeLater acts at once.
        if (figure && !figure->loop) FreezeLater(*figure, 3);
    }
}

void RunAllSyncAnimationsEffect::Clear() {
    // Lists that were filled by hand are kept.
    if (!setUpListAutomatically) return;
    _allSyncs.clear();
    _allSyncsAnims.clear();
}

}  // namespace Kestrova::Vistas
