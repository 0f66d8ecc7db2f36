#pragma once

#include <cstdint>
#include <string>

#include "effects/base_effect.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"

// Counts a number on a label from the old value by what was added, along a curve: every balance and reward counter.
//
//     counter.SetValues(coins, 50);  // shows the old value
//     counter.Play();
class UITextCounterEffect final : public Kestrova::Tillwick::BaseEffect {
    ENGINE_TYPE(UITextCounterEffect, Kestrova::Tillwick::BaseEffect)

public:
    // With nothing added the number only stands there, also after `Play`.
    void SetValues(std::int64_t oldValue, double addValue);
    using BaseEffect::Play;
    void Play() override;
    using BaseEffect::Interrupting;
    // The number stays as it is now.
    void Interrupting() override;
    void SetString(const std::string& text);
    void destroyed() override { KillAndClear(); }

private:
    void Count();
    void Show();
    void SetNumber(std::int64_t number);
    void KillAndClear();

    std::string _prefix;
    engine::Ref<engine::Text> _text;
    double _addValue = 100;
    std::int64_t _oldValue = 0;
    engine::Curve _flowCurve;
    float _setDelay = 0;  // before `SetValues` shows the old value

    float _progress = 0;
    engine::Tween _tweenDelay, _tweenProgress, _tweenSetDelay;
};
