/*
 * Plays animations on Ossa figures and lowers the cost of drawing them once the farm has settled.
 * Play waits out the delay, then Start gets the animation and the skin from the subclass, calls
 * Begun, and sets both on the figure before the mesh is rebuilt. In Begun a subclass arranges for
 * the end: one listens to the figure itself, the location effects set a timer. Both ways lead to
 * Completed, which plays the follow-up and may hide the figure later.
 */
#include "vistas/effects/ossa_sprite_effects.h"

#include <algorithm>
#include <utility>

#include "effects/ossa_effects.h"
#include "engine/anim/ossa_view.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "vistas/scene/task_container.h"

namespace Kestrova::Vistas {

namespace glide = engine::glide;
namespace FigureRedraw = Tillwick::FigureRedraw;

using Tillwick::AM;

namespace {

bool Contains(const std::vector<std::string>& names, const std::string& name) {
    return std::ranges::find(names, name) != names.end();
}

// The longest animation that is skipped has 45 seconds.
constexpr int longestStep = 9;

}  // namespace

void SkipToEnd(engine::OssaRenderer& figure) {
    // The steps add up, 0 + 1 + 2 and so on to 9, which makes 45 seconds in ten calls. One step
    // more would reach 55. A looping figure has no end to reach, so callers leave it out.
    for (int seconds = 0; seconds <= longestStep; ++seconds) figure.advance(static_cast<float>(seconds));
    FigureRedraw::Freeze(figure);
}

void FreezeLater(engine::OssaRenderer& figure, float secondsOnSmallDevices) {
    const auto* session = AM::Find<Tillwick::IGameSession>();
    // Without a session the device counts as a normal one, and the slower redraw begins at once.
    if (!session || !session->IsDegraded()) {
        figure.meshInterval = FigureRedraw::INTERVAL_FOR_LATE_UPDATE;
        return;
    }
    // The lambda holds the figure by reference, so it must not run after the figure is gone.
    glide::call(figure, secondsOnSmallDevices,
                [&figure] { figure.meshInterval = FigureRedraw::INTERVAL_FOR_LATE_UPDATE; });
}

ENGINE_DESCRIBE(OssaSpriteEffect) {
    FIELD(Effect);
    FIELD(_delayDissable);
    OPTIONAL(onComplete);
    FIELD(_dissableonawake);
    FIELD(_playIfOnlyActiveInHierarchy);
}

bool OssaSpriteEffect::IsReady() const {
    // Effect must be set before this is called. The first test is about the node of this effect,
    // not that of the figure, which may be hidden and still count as ready.
    return node().isActive() && Effect->state();
}

void OssaSpriteEffect::created() {
    // The figure may come after this effect in the tree.
    Effect->initialize(false);
    if (!IsReady()) return;
    const std::string animation = AnimationToPlay();
    // The text "null" counts as a missing name too. This is only logged, and the figure's
    // visibility is still set below.
    if (animation.empty() || animation == "null") {
        engine::logError(node().name() + " animation name is null ");
    }
    // The flag is handed on as the active state: true shows the figure, false hides it. A figure
    // that is already hidden is left alone if it may play only while active.
    if (!_playIfOnlyActiveInHierarchy || Effect->node().isActive())
        Effect->node().setActive(_dissableonawake);
}

void OssaSpriteEffect::destroyed() {
    // The handlers capture this effect, so they must not outlive it.
    _onSetState.reset();
    _onTaskCompleted.reset();
}

void OssaSpriteEffect::Play() {
    if (!Effect) return;
    if (!_playIfOnlyActiveInHierarchy) {
        Effect->node().setActive(true);
    } else if (Effect->node().isActive()) {
        BaseEffect::Play();
    }
    if (Delay() <= 0) return Start();
    // On an inactive node a delayed start is dropped, not put off until the node is active again.
    if (node().isActive()) delayedCall(Delay(), [this] { Start(); });
}

void OssaSpriteEffect::Start() {
    // Asked again here because the node may have been switched off during the delay.
    if (!IsReady()) return;
    // Both handlers unsubscribe first, so each acts on one event per start, and the next start
    // subscribes anew. The loop flag is read when the event comes, after it was set below.
    _onSetState = DefaultTaskContainer::All().SetState.subscribe([this] {
        _onSetState.reset();
        if (!Effect->loop) SkipToEnd(*Effect);
    });
    _onTaskCompleted = DefaultTaskContainer::All().TaskCompleted.subscribe([this] {
        _onTaskCompleted.reset();
        if (!Effect->loop) FreezeLater(*Effect, FreezeDelay());
    });
    const std::string animation = AnimationToPlay();
    // Comes before the animation is set, so that whoever waits for its end is already listening.
    Begun(animation);
    Effect->loop = isLooped;
    // An earlier run may have left the figure frozen or redrawn at the slow interval.
    ResetIntervalCallForLateUpdate();
    const std::string mark = std::string(ErrorMark) + std::string(type().name()) + " <b>" + node().name() +
                             "</b> Ossa does not contain ";
    // If the name is unknown, the figure keeps the animation it had, but the skin is still
    // changed.
    if (Effect->data()->findAnimation(animation)) {
        Effect->state()->setAnimation(0, animation, isLooped);
    } else {
        engine::logWarning(mark + animation + " animation");
    }
    // No time passes here; the skin follows, and the mesh is rebuilt last so that it shows both.
    // No skin from the subclass means that the present one stays on.
    Effect->advance(0);
    if (const std::optional<std::string> skin = SkinToWear(); skin && !Effect->skeleton()->setSkin(*skin)) {
        engine::logError(mark + *skin + " skin");
    }
    Effect->rebuildMesh();
}

void OssaSpriteEffect::Completed() {
    PlayIfSet(onComplete);
    // Killed before the early return, so a hide that is still pending from an earlier completion
    // can't strike. With a delay of 1 and a _delayDissable of 2 the figure goes 3 seconds after
    // this one.
    _completionTween.kill();
    if (_delayDissable <= 0) return;
    _completionTween = glide::call(*this, Delay() + _delayDissable, [this] { Hide(); });
}

void OssaSpriteEffect::Hide() const {
    // Checked when the wait is over, as the node may have changed. With a duration of 0 the figure
    // stays visible even if _delayDissable is set.
    if (IsReady() && duration > 0) Effect->node().setActive(false);
}

void OssaSpriteEffect::ResetIntervalCallForLateUpdate() const {
    if (Effect) FigureRedraw::Resume(*Effect);
}

std::vector<std::string> OssaSpriteEffect::GetAnimationNames() const {
    std::vector<std::string> names;
    // A figure without data gives an empty list, so every name that is looked up in it counts as
    // missing.
    if (!Effect->data()) return names;
    for (const engine::AnimationClip& animation : Effect->data()->animations())
        names.push_back(animation.name);
    return names;
}

std::vector<std::string> OssaSpriteEffect::GetSkinNames() const {
    std::vector<std::string> names;
    if (!Effect->data()) return names;
    for (const engine::OssaSkin& skin : Effect->data()->skins()) names.push_back(skin.name);
    return names;
}

ENGINE_DESCRIBE(OssaSpritePlayEffect) {
    FIELD(animation_name);
    FIELD(_skin);
    FIELD(_useCurrentSkin);
}

void OssaSpritePlayEffect::created() {
    OssaSpriteEffect::created();
    if (IsReady()) Begun(animation_name);
}

std::optional<std::string> OssaSpritePlayEffect::SkinToWear() {
    return _useCurrentSkin ? std::nullopt : std::optional(_skin);
}

void OssaSpritePlayEffect::Begun(const std::string&) {
    // Start comes here on each play, but the subscription lasts. Without this guard the third play
    // would run Completed three times for one end.
    if (std::exchange(_isInitialised, true)) return;
    Effect->state()->completed.subscribe(life(), [this](const engine::OssaEntry&) { Completed(); });
}

bool OssaSpritePlayEffect::IsValid(const std::string& sender) {
    const auto check = [&](bool isRight, const std::string& problem) {
        if (isRight) return true;
        engine::logWarning(std::string(ErrorMark) + sender + " <color=magenta>" + node().name() +
                           "</color> <b><color=red>" + problem + "</color></b>");
        return false;
    };
    const bool hasFigure = check(static_cast<bool>(Effect), "Effect is NULL");
    const bool hasAnimation = check(Contains(GetAnimationNames(), animation_name), "Missing anim name");
    const bool hasSkin = check(Contains(GetSkinNames(), _skin), "Missing anim skin");
    return hasFigure && hasAnimation && hasSkin;
}

ENGINE_DESCRIBE(OssaSpriteLocationEffect) {}

void OssaSpriteLocationEffect::Play() {
    if (Effect) return OssaSpriteEffect::Play();
    engine::logError(std::string(ErrorMark) + std::string(type().name()) + " <b>" + node().name() +
                     "</b>: Effect is null");
}

void OssaSpriteLocationEffect::Begun(const std::string& animation) {
    // A timer from the previous play would report the end of an animation that has been replaced,
    // so it goes even if no new one is set.
    _onCompleteTween.kill();
    const engine::AnimationClip* clip = Effect->data()->findAnimation(animation);
    // Without onComplete no timer is set, so Completed doesn't run from here and the figure isn't
    // hidden by it either.
    if (!onComplete || !clip) return;
    _onCompleteTween = glide::call(*this, Effect->timeScale * clip->length, [this] { Completed(); });
}

bool OssaSpriteLocationEffect::Fail(const std::string& sender, const std::string& problem) const {
    engine::logError("  " + sender + " " + node().name() + "  " + std::string(type().name()) + problem);
    // The result is always false, so that a check can be written as a condition or else Fail,
    // which logs only when the condition doesn't hold.
    return false;
}

bool OssaSpriteLocationEffect::IsValid(const std::string& sender) {
    bool isValid = Effect || Fail(std::string(ErrorMark) + " " + sender, " Effect is NULL");
    // The call stands on the left so that it runs, and logs its own problem, even if isValid is
    // already false.
    isValid = HasValidAnimation(sender) && isValid;
    const bool hasSkin = Contains(GetSkinNames(), SkinToCheck());
    return (hasSkin || Fail(std::string(ErrorMark) + sender, " Missing anim skin")) && isValid;
}

ENGINE_DESCRIBE(OssaSpritePlayEffectLocation) {
    FIELD(animation_name);
    FIELD(_skin);
    FIELD(_useCurrentSkin);
}

std::optional<std::string> OssaSpritePlayEffectLocation::SkinToWear() {
    return _useCurrentSkin ? std::nullopt : std::optional(_skin);
}

bool OssaSpritePlayEffectLocation::HasValidAnimation(const std::string& sender) {
    return Contains(GetAnimationNames(), animation_name) || Fail(sender, " Missing anim name");
}

ENGINE_DESCRIBE(OssaSpritePlayEffectFromExistentTaskLocation) {
    FIELD(animation_name);
    FIELD(_taskID);
    FIELD(_defaultSkin);
}

std::optional<std::string> OssaSpritePlayEffectFromExistentTaskLocation::SkinToWear() {
    const auto* player = AM::Find<Tillwick::Player>();
    const Tillwick::StateData* saved = player ? player->VistasState().find(_taskID) : nullptr;
    // The skin is named after the saved state: a stateId of 2 wears "_2". Without a player or a
    // saved state it is the default one.
    return saved ? "_" + std::to_string(saved->stateId) : _defaultSkin;
}

bool OssaSpritePlayEffectFromExistentTaskLocation::HasValidAnimation(const std::string& sender) {
    return Contains(GetAnimationNames(), animation_name) || Fail(sender, " Missing anim name");
}

ENGINE_DESCRIBE(OssaSpritePlayEffectFromGlobalDataLocation) {
    FIELD(_animationKey);
    FIELD(_defaultAnimationValue);
    FIELD(_skin);
    FIELD(_useCurrentSkin);
}

std::string OssaSpritePlayEffectFromGlobalDataLocation::AnimationToPlay() {
    const auto* player = AM::Find<Tillwick::Player>();
    // The variable is read at each start, so a new value shows with the next play. An empty key or
    // an unset variable leads to the default.
    if (player && !_animationKey.empty() && player->HasVar(_animationKey))
        return player->GetVar(_animationKey);
    if (_defaultAnimationValue.empty()) {
        engine::logError(std::string(ErrorMark) + " " + std::string(type().name()) +
                         " defaultAnimation is not setup");
    }
    return _defaultAnimationValue;
}

std::optional<std::string> OssaSpritePlayEffectFromGlobalDataLocation::SkinToWear() {
    return _useCurrentSkin ? std::nullopt : std::optional(_skin);
}

bool OssaSpritePlayEffectFromGlobalDataLocation::HasValidAnimation(const std::string& sender) {
    // Worked out before the key is checked, so that both problems are logged in one go. Only
    // emptiness is tested; a name that the figure lacks is first noticed in Start.
    const bool hasDefault =
        !_defaultAnimationValue.empty() || Fail(sender, " _defaultAnimationValue must be not empty");
    return (!_animationKey.empty() || Fail(sender, " _animationKey must be not empty")) && hasDefault;
}

ENGINE_DESCRIBE(OssaTestRunDependenceEffect) {
    FIELD(_stateChoises);
    FIELD(_taskContainer);
    FIELD(_animNames);
}

std::string OssaTestRunDependenceEffect::CurAnim() {
    // A list that was filled by hand is kept, and its order matters because the choices are
    // indices into it.
    if (_animNames.empty()) _animNames = GetAnimationNames();
    // A negative index turns into a huge number here and so falls back to animation_name, like one
    // past the end. With the choices 2 and 0, state 0 gives the third name, state 1 the first,
    // state 2 the fallback.
    const auto state = static_cast<std::size_t>(_taskContainer->CurStateIndex());
    if (state >= _stateChoises.size()) return animation_name;
    const int choice = _stateChoises[state];
    const bool isName = choice >= 0 && choice < static_cast<int>(_animNames.size());
    return isName ? _animNames[static_cast<std::size_t>(choice)] : animation_name;
}

bool OssaTestRunDependenceEffect::HasValidAnimation(const std::string& sender) {
    const std::vector<std::string> names = GetAnimationNames();
    if (_animNames.empty()) _animNames = names;
    bool isValid = true;
    for (const int choice : _stateChoises) {
        // Stricter than CurAnim: a choice outside the list is a failure here, not a reason to fall
        // back. The loop goes on after it, so each bad choice gets its own log entry.
        const bool isName = choice >= 0 && choice < static_cast<int>(_animNames.size());
        if (isName && Contains(names, _animNames[static_cast<std::size_t>(choice)])) continue;
        isValid = Fail(sender, " Missing anim names");
    }
    return isValid;
}

}  // namespace Kestrova::Vistas
