#pragma once

#include <string>
#include <vector>

#include "effects/base_effect.h"

namespace Kestrova::Tillwick {

// Plays a list of effects at the same moment. A sequence comes from the members' own delays.
class Compositor : public BaseEffect {
    ENGINE_TYPE(Compositor, BaseEffect)

public:
    using BaseEffect::Interrupting;
    using BaseEffect::Play;
    void Play() override;
    // Starts after that many seconds, which stay the delay of later plays too.
    void Play(float value) override;
    void Play(engine::Vec3 vector3, bool forced) override;
    void Rewind() override;
    bool IsValid(const std::string& sender) override;
    void Interrupting() override;
    // Stops what has not begun yet, and leaves the members alone.
    void KillAndClear();
    // Makes the composition as long as its members together, without their delays.
    void GetSummDuration();

protected:
    virtual void PlayEffects();

    std::vector<engine::Ref<BaseEffect>> Effects;

private:
    // Warns of those that are missing.
    template <class Call>
    void ForEachEffect(Call call, const std::string& warning = {});

    engine::Ref<BaseEffect> onCompleteEffect;
    engine::Tween _tweenDelay, _tweenRepeat, _tweenOnComplete;
};

class CompositorEffect final : public Compositor {
    ENGINE_TYPE(CompositorEffect, Compositor)
};

// The one on objects of the farm.
class CompositorEffectLocation final : public Compositor {
    ENGINE_TYPE(CompositorEffectLocation, Compositor)

public:
    const std::vector<engine::Ref<BaseEffect>>& GetEffects() const { return Effects; }

protected:
    void PlayEffects() override;
};

// Plays rows of compositors one after another, such as the items of a list that appears.
class CompositorDelayEffect final : public BaseEffect {
    ENGINE_TYPE(CompositorDelayEffect, BaseEffect)

public:
    using BaseEffect::Interrupting;
    using BaseEffect::Play;
    void Play() override;
    // As if there were only `count` rows, at a multiple of the speed. Shortens the rows for good, and doesn't
    // complete.
    void Play(int count, float speed);
    void PlaySpeedDebug() { Play(5, 2); }
    // All rows at once.
    void PlayAllEffects();
    void Rewind() override;
    void Interrupting() override;
    // Takes all compositors on its node and on the active ones below it.
    void GetEffectsInHierarchy();

    const std::vector<engine::Ref<CompositorEffect>>& EffectsList() const { return Effects; }
    void SetEffectsList(std::vector<engine::Ref<CompositorEffect>> effects) { Effects = std::move(effects); }
    float RowDelay() const { return rowDelay; }
    void SetRowDelay(float seconds) { rowDelay = seconds; }

private:
    void PlayRows(int count, float speed);

    std::vector<engine::Ref<CompositorEffect>> Effects;
    float rowDelay = 0.1f;
    engine::Tween _tweenDelay;
};

}  // namespace Kestrova::Tillwick
