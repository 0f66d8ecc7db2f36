#include "effects/compositor_effects.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {
namespace {

constexpr std::string_view missingEffects = " has NULL Effects. Update the effects list";

void LogMissingRow() {
    engine::logError("[EFFECT ERROR] CompositorDelayEffect Effect has NULL effect");
}

}  // namespace

ENGINE_DESCRIBE(Compositor) {
    FIELD(Effects);
    OPTIONAL(onCompleteEffect);
    OPERATION(GetSummDuration);
}
ENGINE_DESCRIBE(CompositorEffect) {}
ENGINE_DESCRIBE(CompositorEffectLocation) {}

template <class Call>
void Compositor::ForEachEffect(Call call, const std::string& warning) {
    for (const engine::Ref<BaseEffect>& effect : std::vector(Effects)) {
        if (effect) {
            call(*effect);
        } else {
            Reject(std::string(missingEffects) + warning);
        }
    }
}

void Compositor::Play() {
    BaseEffect::Play();
    const int loops = GetLoops();
    if (isLooped && loops != 0) {
        _tweenRepeat = engine::glide::repeat(Delay(), loops, [this] { PlayEffects(); }).boundTo(*this);
    }
    After(Delay(), _tweenDelay, [this] { PlayEffects(); });
    After(Delay() + Duration(), _tweenOnComplete, [this] { PlayIfSet(onCompleteEffect); });
}

void Compositor::Play(float value) {
    BaseEffect::Play(value);
    SetDelay(value);
    _tweenDelay = engine::glide::call(*this, Delay(), [this] { PlayEffects(); });
}

void Compositor::Play(engine::Vec3 vector3, bool forced) {
    for (const engine::Ref<BaseEffect>& effect : std::vector(Effects)) {
        if (effect) effect->Play(vector3, forced);
    }
}

void Compositor::PlayEffects() {
    ForEachEffect([](BaseEffect& effect) { effect.Play(); }, " " + node().name());
}

void CompositorEffectLocation::PlayEffects() {
    if (isDebug) engine::logError(node().name());
    Compositor::PlayEffects();
}

void Compositor::Interrupting() {
    KillAndClear();
    ForEachEffect([](BaseEffect& effect) { effect.Interrupting(); });
}

void Compositor::Rewind() {
    ForEachEffect([](BaseEffect& effect) { effect.Rewind(); });
}

void Compositor::KillAndClear() {
    for (engine::Tween* tween : {&_tweenDelay, &_tweenRepeat, &_tweenOnComplete}) tween->kill();
}

void Compositor::GetSummDuration() {
    duration = 0;
    ForEachEffect([this](BaseEffect& effect) { duration += effect.Duration(); });
}

bool Compositor::IsValid(const std::string& sender) {
    const std::string path = sender + " <b><color=darkblue>" + node().name() + "</color></b> ";
    const std::string name(type().name());
    if (Effects.empty()) {
        engine::logWarning("<color=yellow><b>[Effect warning]</b></color>  " + path + " <color=orange><b>" +
                           name + "</b></color> <color=red><b>Effects container " + node().name() +
                           " is empty</b></color>");
    }
    bool isValid = true;
    for (const engine::Ref<BaseEffect>& effect : Effects) {
        if (effect) {
            isValid = isValid && effect->IsValid(path);
            continue;
        }
        engine::logWarning(std::string(ErrorMark) + " " + path + " <color=orange><b>" + name +
                           "</b></color><color=red><b>" + std::string(missingEffects) + "</b></color>");
        isValid = false;
    }
    return isValid;
}

ENGINE_DESCRIBE(CompositorDelayEffect) {
    FIELD(Effects);
    FIELD(rowDelay);
    OPERATION(PlayAllEffects);
    OPERATION(PlaySpeedDebug);
    OPERATION(GetEffectsInHierarchy);
}

void CompositorDelayEffect::Play() {
    BaseEffect::Play();
    Interrupting();
    _tweenDelay =
        engine::glide::call(*this, Delay(), [this] { PlayRows(static_cast<int>(Effects.size()), 1); });
}

void CompositorDelayEffect::Play(int count, float speed) {
    _tweenDelay = engine::glide::call(*this, Delay(), [this, count, speed] { PlayRows(count, speed); });
}

void CompositorDelayEffect::PlayRows(int count, float speed) {
    if (isDebug) engine::logError(node().name());
    // Counts down to the first row. Below 0 the rows wait longer again.
    int step = std::min(static_cast<int>(Effects.size()), count) - 1;
    const std::vector rows = Effects;
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        if (!*row) {
            LogMissingRow();
        } else if ((*row)->isActive()) {
            --step;
            (*row)->SetDuration((*row)->Duration() / speed);
            (*row)->Play(std::abs(rowDelay + rowDelay * static_cast<float>(step)) / speed);
        } else {
            (*row)->Play(0, 0);
        }
    }
}

void CompositorDelayEffect::PlayAllEffects() {
    for (const engine::Ref<CompositorEffect>& row : std::vector(Effects)) {
        if (row) {
            row->Play();
        } else {
            LogMissingRow();
        }
    }
}

void CompositorDelayEffect::Rewind() {
    for (const engine::Ref<CompositorEffect>& row : Effects) {
        if (row) row->Rewind();
    }
}

void CompositorDelayEffect::Interrupting() {
    _tweenDelay.kill();
    for (const engine::Ref<CompositorEffect>& row : Effects) {
        if (row) row->Interrupting();
    }
}

void CompositorDelayEffect::GetEffectsInHierarchy() {
    Effects.clear();
    for (CompositorEffect* effect : node().getAllInChildren<CompositorEffect>()) Effects.emplace_back(effect);
}

}  // namespace Kestrova::Tillwick
