/*
 * Plays, speeds up, tints and fades animated figures, both those on a canvas and those of the
 * world. The effects that play an animation or change its speed check the figure, wait for the
 * delay and check again in the delayed step, because the figure can be gone or hidden by then.
 * Those steps change the state first and then call `Redraw`, so the change shows in the same
 * frame. Fades write only the alpha of the skeleton's colour. What follows an effect is another
 * effect, played from a completion callback.
 */
#include "effects/ossa_effects.h"

#include <algorithm>

#include "engine/anim/ossa_view.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {
namespace {

namespace glide = engine::glide;

// Shows the present pose in this frame.
void Redraw(engine::OssaView& figure) {
    // Advancing by 0 applies the pose without moving the animation on. The mesh is built from that
    // pose, so it has to come second.
    figure.advance(0);
    figure.rebuildMesh();
}

// A figure without a state counts as not playable, just like a missing one or an effect whose own
// node is inactive.
bool CanPlay(const engine::Component& effect, const engine::Ref<engine::OssaGraphic>& figure) {
    return effect.node().isActive() && figure && figure->state();
}

// The caller must make sure that the figure has a skeleton, as nothing is checked here. There is
// no parameter for the first alpha: the tween reads it from the skeleton, so callers set `color.a`
// beforehand.
engine::Tween FadeFigure(engine::OssaRenderer& figure, float alpha, float seconds) {
    return glide::value<float>(
        figure, [&figure] { return figure.skeleton()->color.a; },
        [&figure](float now) { figure.skeleton()->color.a = now; }, alpha, seconds);
}

}  // namespace

// The redraw comes before the large interval; the other way round, an older pose could stay on
// screen.
void FigureRedraw::Freeze(engine::OssaRenderer& figure) {
    Redraw(figure);
    figure.meshInterval = INTERVAL_FOR_LATE_UPDATE;
}

// Without a session nothing is written, so a figure frozen before keeps its interval of 1000.
void FigureRedraw::Resume(engine::OssaRenderer& figure) {
    if (const auto* session = AM::Find<IGameSession>()) figure.meshInterval = session->IsDegraded() ? 2 : 0;
}

ENGINE_DESCRIBE(OssaPlayEffect) {
    FIELD(Effect);
    FIELD(animation_name);
    FIELD(_delayDissable);
    FIELD(_startCheck);
    OPTIONAL(onCompleteEffect);
}

// Each failed check also writes a warning, so callers can simply return.
bool OssaPlayEffect::IsReady() const {
    if (Effect && Effect->state()) return true;
    engine::logWarning("<color=red><b>[Nulllcheck]</b></color>  not passed");
    return false;
}

void OssaPlayEffect::started() {
    if (!Effect) {
        // With no figure set, the one on the effect's own node is used.
        Effect = node().get<engine::OssaGraphic>();
        if (Effect) Effect->initialize(true);
    }
    if (!Effect) return engine::logError("Ossa effect is null!");
    if (_startCheck) {
        Effect->initialize(true);
        if (IsReady()) {
            // The setup pose is restored before hiding, so no half-played pose is left for the
            // next time the figure is shown.
            Effect->skeleton()->setToSetupPose();
            Effect->node().setActive(false);
        }
    }
    if (IsReady()) {
        // The entry isn't looked at: whichever animation of this state ends, `Completed` runs.
        Effect->state()->completed.subscribe(life(), [this](const engine::OssaEntry&) { Completed(); });
    }
}

void OssaPlayEffect::Play() {
    BaseEffect::Play();
    // This must come before the check, since `IsReady` turns down a figure that has no state yet.
    if (Effect) Effect->initialize(false);
    if (IsReady() && node().isActive()) delayedCall(delay, [this] { Start(); });
}

// Only a hidden figure is made active and, with `_startCheck`, set up anew. A visible one keeps
// its state and just gets the animation on track 0.
void OssaPlayEffect::Start() {
    if (!IsReady()) return;
    if (!Effect->isActive()) {
        Effect->node().setActive(true);
        if (_startCheck) Effect->initialize(true);
    }
    Effect->state()->setAnimation(0, animation_name, isLooped);
    Redraw(*Effect);
}

void OssaPlayEffect::PlayClip(const std::string& animation, int id) {
    engine::logError(animation);
    if (!IsReady()) return;
    // Unlike in `Start`, this happens even if the figure is visible already.
    if (_startCheck) Effect->initialize(true);
    Effect->node().setActive(true);
    Effect->state()->setAnimation(id, animation, false);
    Redraw(*Effect);
}

// The next effect starts right at the animation's end and doesn't wait until the figure is hidden.
void OssaPlayEffect::Completed() {
    PlayIfSet(onCompleteEffect);
    if (_delayDissable > 0) _completionTween = glide::call(*this, _delayDissable, [this] { Hide(); });
}

void OssaPlayEffect::Hide() {
    if (IsReady()) Effect->node().setActive(false);
}

void OssaPlayEffect::Interrupting() {
    if (Effect) Effect->node().setActive(false);
}

// A clip of 2 seconds at a time scale of 0.5 gives 4 seconds. The result is kept in `duration`,
// which is returned when the figure is hidden, has no data or lacks the named clip. A time scale
// of 0 or less also ends there, before the division.
float OssaPlayEffect::Duration() {
    if (!Effect || !Effect->isActive() || !Effect->data() || Effect->timeScale <= 0) return duration;
    if (const engine::AnimationClip* animation = Effect->data()->findAnimation(animation_name)) {
        duration = animation->length / Effect->timeScale;
    }
    return duration;
}

bool OssaPlayEffect::IsValid(const std::string&) {
    return Effect || Reject(" ossa is NULL");
}

ENGINE_DESCRIBE(OssaUIPlayEffect) {
    FIELD(Effect);
    FIELD(animation_name);
    FIELD(useSkin);
    FIELD(skin_name);
    OPTIONAL(onComplete);
}

void OssaUIPlayEffect::created() {
    // The figure may come after this effect in the tree.
    if (Effect) Effect->initialize(false);
    if (!IsCorrect()) return;
    Effect->state()->completed.subscribe(life(), [this](const engine::OssaEntry&) { PlayIfSet(onComplete); });
    // "null" is the initial value of the field, so it means that no name was set. It is only
    // logged; the effect goes on.
    if (animation_name == "null") engine::logError(node().name() + " animation name is null ");
}

bool OssaUIPlayEffect::IsCorrect() const {
    return CanPlay(*this, Effect);
}

// If the figure can't play, `Start` is called at once and returns by its own check, so no delayed
// call is left waiting.
void OssaUIPlayEffect::Play() {
    if (Delay() > 0 && IsCorrect()) {
        delayedCall(Delay(), [this] { Start(); });
    } else {
        Start();
    }
}

void OssaUIPlayEffect::Start() {
    if (!IsCorrect()) return;
    Effect->state()->setAnimation(0, animation_name, isLooped);
    // Skin and animation are both set before the redraw, so the first mesh already has the two of
    // them.
    if (useSkin) Effect->skeleton()->setSkin(skin_name);
    Redraw(*Effect);
}

ENGINE_DESCRIBE(OssaUISpeedEffect) {
    FIELD(Effect);
    FIELD(animation_speed);
}

bool OssaUISpeedEffect::IsCorrect() const {
    return CanPlay(*this, Effect);
}

void OssaUISpeedEffect::Play() {
    if (Delay() > 0 && IsCorrect()) {
        delayedCall(Delay(), [this] { SetSpeed(); });
    } else {
        SetSpeed();
    }
}

// Takes effect without the delay and leaves `animation_speed` alone, so a later `Play()` returns
// to the set speed.
void OssaUISpeedEffect::Play(float value) {
    BaseEffect::Play(value);
    if (IsCorrect()) Effect->state()->timeScale = value;
}

void OssaUISpeedEffect::SetSpeed() {
    if (!IsCorrect()) return;
    // This is the time scale of the state, not that of the figure, by which
    // `OssaPlayEffect::Duration` divides.
    Effect->state()->timeScale = animation_speed;
    Redraw(*Effect);
}

ENGINE_DESCRIBE(UIOssaColorEffect) {
    FIELD(_skeletonGraphics);
    FIELD(FromColor);
    FIELD(ToColor);
    OPTIONAL(onCompleteAction);
}

void UIOssaColorEffect::Play() {
    After(Delay(), _tweenDelay, [this] { Tint(); });
}

void UIOssaColorEffect::Tint() {
    if (!_skeletonGraphics) return;
    // The tween is only given its target, so the first colour has to be in place before it is
    // made.
    _skeletonGraphics->setColor(FromColor);
    _tweenColor = glide::tint(*_skeletonGraphics, ToColor, Duration()).boundTo(*this);
    _tweenColor.onComplete([this] { PlayIfSet(onCompleteAction); });
}

// The waiting start is dropped too, or it would tint again later. Setting `ToColor` leaves the
// figure as if the tint had run to its end.
void UIOssaColorEffect::Interrupting() {
    _tweenDelay.kill();
    _tweenColor.kill();
    if (_skeletonGraphics) _skeletonGraphics->setColor(ToColor);
}

ENGINE_DESCRIBE(OssaColorEffect) {
    FIELD(animationScript);
    FIELD(_fromAlpha);
    FIELD(_toAlpha);
    OPTIONAL(onCompleteAction);
}

// With a duration of 0 or less the alpha jumps to `_toAlpha` and the next effect plays at once,
// without the delay and even if there is no skeleton. Otherwise `_fromAlpha` is set right away,
// before the delay has passed, and without a skeleton nothing more happens.
void OssaColorEffect::Play() {
    const bool hasSkeleton = animationScript && animationScript->skeleton();
    if (hasSkeleton) animationScript->skeleton()->color.a = duration > 0 ? _fromAlpha : _toAlpha;
    if (duration <= 0) return PlayIfSet(onCompleteAction);
    if (!hasSkeleton) return;
    _tweenColor = FadeFigure(*animationScript, _toAlpha, Duration()).delay(Delay()).boundTo(*this);
    _tweenColor.onComplete([this] { PlayIfSet(onCompleteAction); });
}

bool OssaColorEffect::IsValid(const std::string&) {
    return animationScript || Reject(" animationScript is NULL");
}

ENGINE_DESCRIBE(OssaPlayFadeEffect) {
    FIELD(animationScript);
    FIELD(fadeInTime);
    FIELD(fadeOutTime);
    FIELD(_deactivateOnComplete);
    OPTIONAL(onCompleteAction);
    OPERATION(ResetIntervalCallForLateUpdate);
}

void OssaPlayFadeEffect::Play() {
    if (!animationScript) return;
    animationScript->initialize(false);
    if (!animationScript->skeleton()) return;
    // Set before the node is made active in `onStart`, so the figure doesn't flash up opaque.
    animationScript->skeleton()->color.a = 0;
    _seq = glide::sequence();
    _seq.append(FadeFigure(*animationScript, 1, fadeOutTime));
    // With a duration of 2 and both fades at 0.3, the figure stays fully visible for 1.4 seconds.
    // If the duration is shorter than both fades together, the wait is 0 and the fades still take
    // their full time.
    _seq.appendWait(std::max(Duration() - fadeInTime - fadeOutTime, 0.0f));
    _seq.append(FadeFigure(*animationScript, 0, fadeInTime));
    _seq.delay(Delay()).boundTo(*this);
    _seq.onStart([this] {
        if (animationScript) animationScript->node().setActive(true);
    });
    _seq.onComplete([this] {
        // The alpha has reached 0 here, so without `_deactivateOnComplete` the node stays active
        // but can't be seen.
        if (animationScript) animationScript->node().setActive(!_deactivateOnComplete);
        PlayIfSet(onCompleteAction);
    });
}

void OssaPlayFadeEffect::SetIntervalCallForLateUpdate(bool isLooped) {
    if (animationScript && !isLooped) FigureRedraw::Freeze(*animationScript);
}

void OssaPlayFadeEffect::ResetIntervalCallForLateUpdate() {
    if (animationScript) FigureRedraw::Resume(*animationScript);
}

}  // namespace Kestrova::Tillwick
