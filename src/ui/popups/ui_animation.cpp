/*
 * Runs tweens as components on the nodes they change, taking one float or color from a start to an
 * end. Play checks that the node has what the kind of value needs, settles the start value and
 * begins at once or after a delay. From then on update adds up frame time and writes the eased
 * value until the duration is over, and Finish ends, repeats or reverses the run. Settings belong
 * before Play, which looks at them when it is called.
 */
#include "ui/popups/ui_animation.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/graphic.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas_group.h"

namespace Marrowtap {

ENGINE_DESCRIBE(UIAnimation) {
    FIELD(id);
    FIELD_AS(kind, "type");
    FIELD(loopType);
    FIELD(style);
    FIELD(duration);
    FIELD(startDelay);
    FIELD(startOnFirstFrame);
    FIELD(useCurrentFrom);
    FIELD(playOnStart);
    FIELD(animationCurve);
    FIELD(fromValue);
    FIELD(toValue);
    FIELD(fromColor);
    FIELD(toColor);
    FIELD(destroyOnFinish);
}

// A found animation keeps the style, delay, loop type and callback of its earlier use, so a caller
// that wants others must set them again. It is also marked for removal at the end, whatever its
// described field said.
UIAnimation& UIAnimation::Reuse(engine::Node& target, Type type) {
    UIAnimation* animation = GetAnimation(target, type);
    if (!animation) {
        animation = &target.add<UIAnimation>();
        animation->kind = type;
    }
    animation->destroyOnFinish = true;
    return *animation;
}

UIAnimation& UIAnimation::To(engine::Node& target, Type type, float toValue, float duration) {
    UIAnimation& animation = Reuse(target, type);
    animation.useCurrentFrom = true;
    animation.toValue = toValue;
    animation.duration = duration;
    return animation;
}

UIAnimation& UIAnimation::To(engine::Node& target, engine::Color toColor, float duration) {
    UIAnimation& animation = Reuse(target, Type::Color);
    animation.useCurrentFrom = true;
    animation.toColor = toColor;
    animation.duration = duration;
    return animation;
}

// Builds on To and then switches useCurrentFrom off again; left on, Play would overwrite fromValue
// with what the node shows at that moment.
UIAnimation& UIAnimation::FromTo(engine::Node& target, Type type, float fromValue, float toValue,
                                 float duration) {
    UIAnimation& animation = To(target, type, toValue, duration);
    animation.useCurrentFrom = false;
    animation.fromValue = fromValue;
    return animation;
}

UIAnimation& UIAnimation::FromTo(engine::Node& target, engine::Color fromColor, engine::Color toColor,
                                 float duration) {
    UIAnimation& animation = To(target, toColor, duration);
    animation.useCurrentFrom = false;
    animation.fromColor = fromColor;
    return animation;
}

UIAnimation* UIAnimation::GetAnimation(engine::Node& target, Type type) {
    for (UIAnimation* animation : target.getAll<UIAnimation>()) {
        if (animation->kind == type) return animation;
    }
    return nullptr;
}

std::vector<UIAnimation*> UIAnimation::GetAnimationsById(engine::Node& target, const std::string& id) {
    std::vector<UIAnimation*> found = target.getAll<UIAnimation>();
    std::erase_if(found, [&](const UIAnimation* animation) { return animation->id != id; });
    return found;
}

void UIAnimation::PlayAllById(engine::Node& target, const std::string& id) {
    for (UIAnimation* animation : GetAnimationsById(target, id)) animation->Play();
}

void UIAnimation::StopAllById(engine::Node& target, const std::string& id) {
    for (UIAnimation* animation : GetAnimationsById(target, id)) animation->Stop();
}

void UIAnimation::DestroyAllAnimations(engine::Node& target) {
    for (UIAnimation* animation : target.getAll<UIAnimation>()) animation->destroy();
}

void UIAnimation::started() {
    if (playOnStart) Play();
}

void UIAnimation::destroyed() {
    if (canvasGroupAdded && canvasGroup) canvasGroup->destroy();
}

// Runs again for every round of a loop. An alpha animation then finds the group it added the first
// time, and canvasGroupAdded stays true, so destroyed still knows whose group it is. Scale and
// rotation need nothing extra and pass.
bool UIAnimation::Prepare() {
    const char* missing = nullptr;
    switch (kind) {
        case Type::PositionX:
        case Type::PositionY:
        case Type::Width:
        case Type::Height:
            if (!node().rectangle()) missing = "rectangle";
            break;
        case Type::Color:
            if (!node().get<engine::Graphic>()) missing = "graphic";
            break;
        case Type::Alpha:
            canvasGroup = node().get<engine::CanvasGroup>();
            if (!canvasGroup) {
                canvasGroup = &node().add<engine::CanvasGroup>();
                canvasGroup->setBlocksTouches(false);
                canvasGroupAdded = true;
            }
            break;
        default:
            break;
    }
    if (!missing) return true;
    engine::logError("Can't play the " + engine::enumName(kind) + " animation on \"" + node().name() +
                     "\": it has no " + missing + ".");
    return false;
}

void UIAnimation::Play() {
    if (!Prepare()) return;
    // The start is read here, before the delay. A node at x 20 sent to 100 runs from 20 even if
    // something else moves it during the wait.
    if (useCurrentFrom) {
        if (kind == Type::Color) {
            fromColor = node().get<engine::Graphic>()->color();
        } else {
            fromValue = ReadValue();
        }
    }
    if (startOnFirstFrame) Apply(0);
    // Halts a run already under way; otherwise update would go on with the new values during the
    // delay.
    isPlaying = false;
    if (startDelay > 0) {
        delayedCall(startDelay, [this] { Begin(); });
    } else {
        Begin();
    }
}

void UIAnimation::Begin() {
    elapsedTime = 0;
    isPlaying = true;
}

void UIAnimation::update() {
    if (!isPlaying) return;
    elapsedTime += engine::Session::current().clock().deltaTime();
    Apply(elapsedTime);
    if (elapsedTime >= duration) {
        // Cleared before Finish, because a loop calls Play there, which may set it again at once;
        // the other order would end the loop after one round.
        isPlaying = false;
        Finish();
    }
}

void UIAnimation::Finish() {
    switch (loopType) {
        case LoopType::None: {
            // Node and callback are taken out first, since destroy may end the life of this
            // component and its members. Looping animations don't reach this case, so they don't
            // call OnAnimationFinished.
            engine::Node& target = node();
            const auto finished = OnAnimationFinished;
            if (destroyOnFinish) destroy();
            if (finished) finished(target);
            break;
        }
        case LoopType::Repeat:
            Play();
            break;
        // Swaps the ends and plays again, so 0 to 1 is followed by 1 to 0. The start now comes
        // from the swapped pair and not from the node. As with Repeat, startDelay passes again
        // before the next round.
        case LoopType::Reverse:
            useCurrentFrom = false;
            std::swap(fromValue, toValue);
            std::swap(fromColor, toColor);
            Play();
            break;
    }
}

// Turns time into a share from 0 to 1, bends it by style and writes the result. Halfway from 10 to
// 20, Linear gives 15, EaseIn 11.25 (0.5 cubed is 0.125) and EaseOut 18.75. Time past the end
// counts as the end: 0.52 seconds of 0.5 give a share of 1. A duration of 0 also gives 1, which
// avoids the division.
void UIAnimation::Apply(float elapsed) {
    float t = duration > 0 ? std::min(elapsed, duration) / duration : 1;
    switch (style) {
        case Style::Linear:
            break;
        case Style::EaseIn:
            t = t * t * t;
            break;
        case Style::EaseOut:
            t = 1 - (1 - t) * (1 - t) * (1 - t);
            break;
        case Style::Custom:
            t = animationCurve.at(t);
            break;
    }
    // A custom curve may leave the range 0 to 1 and overshoot: 1.1 on the way from 0 to 100 writes
    // 110. Colors are clamped between their two ends.
    if (kind != Type::Color) return WriteValue(fromValue + (toValue - fromValue) * t);
    if (auto* graphic = node().get<engine::Graphic>()) {
        graphic->setColor(engine::lerp(fromColor, toColor, std::clamp(t, 0.0f, 1.0f)));
    }
}

float UIAnimation::ReadValue() const {
    const engine::RectTransform* rectangle = node().rectangle();
    switch (kind) {
        case Type::PositionX:
            return rectangle->anchoredPosition().x;
        case Type::PositionY:
            return rectangle->anchoredPosition().y;
        case Type::ScaleX:
            return node().localScale().x;
        case Type::ScaleY:
            return node().localScale().y;
        case Type::RotationZ:
            return node().localEuler().z;
        case Type::Width:
            return rectangle->sizeDelta().x;
        case Type::Height:
            return rectangle->sizeDelta().y;
        case Type::Alpha:
            return canvasGroup->alpha();
        case Type::Color:
            break;
    }
    return 0;
}

// Changes one component and writes the others back as they are now, so animations of PositionX and
// PositionY can run on one node together.
void UIAnimation::WriteValue(float value) {
    engine::RectTransform* rectangle = node().rectangle();
    const engine::Vec3 scale = node().localScale();
    switch (kind) {
        case Type::PositionX:
            rectangle->setAnchoredPosition({value, rectangle->anchoredPosition().y});
            break;
        case Type::PositionY:
            rectangle->setAnchoredPosition({rectangle->anchoredPosition().x, value});
            break;
        case Type::ScaleX:
            node().setLocalScale({value, scale.y, scale.z});
            break;
        case Type::ScaleY:
            node().setLocalScale({scale.x, value, scale.z});
            break;
        case Type::RotationZ: {
            const engine::Vec3 turn = node().localEuler();
            node().setLocalEuler({turn.x, turn.y, value});
            break;
        }
        case Type::Width:
            rectangle->setSizeDelta({value, rectangle->sizeDelta().y});
            break;
        case Type::Height:
            rectangle->setSizeDelta({rectangle->sizeDelta().x, value});
            break;
        case Type::Alpha:
            if (canvasGroup) canvasGroup->setAlpha(value);
            break;
        case Type::Color:
            break;
    }
}

}  // namespace Marrowtap
