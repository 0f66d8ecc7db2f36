#pragma once

#include "engine/base/event.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/toggle.h"
#include "level/letter_wheel.h"

namespace Kestrova::Tillwick {

// A number between two ends that goes up and down in steps.
class DebugValueRangeDelta final : public engine::Component {
    ENGINE_TYPE(DebugValueRangeDelta, engine::Component)

public:
    engine::Event<float> ValueChangedEvent;

    void AddValue() { Change(_value + _delta); }
    void DecreaseValue() { Change(_value - _delta); }
    // Tells nobody.
    void SetValue(float value);
    // Two decimals, none for whole numbers.
    static std::string DoFormat(float number);
    void created() override;

private:
    void Change(float value);

    float _maxValue = 1, _delta = 0.1f, _minValue = 0;
    engine::Ref<engine::Button> _addValueButton, _decreaseValueButton;
    engine::Ref<engine::TextGraphic> _valueText;
    float _value = 0;
};

// Tries other layouts on the letter wheel of the running level, keeps them in the preferences, and mails them.
class LetterWheelDebugTuner final : public engine::Component {
    ENGINE_TYPE(LetterWheelDebugTuner, engine::Component)

public:
    using ScaleInfo = Presentation::ScaleInfo;

    void Save() const;
    void Load();
    void ClearSave() const;
    void SendValues() const;
    std::string GeneretaSettingsString() const;
    void created() override;
    void enabled() override;

private:
    Presentation::LetterWheel* Wheel() const;
    void LoadScaleInfo(int letters);
    void ApplyWheelSettings();
    static std::string KeyOf(const ScaleInfo& info) { return "scale" + std::to_string(info.letterCount); }

    std::string alpha = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    engine::Ref<engine::Button> _saveButton, _sendButton, _loadButton, _clearButton, _closeSettingsButton;
    engine::Ref<engine::Toggle> _LetterwheelToggle;
    engine::Ref<DebugValueRangeDelta> _letters, _far, _letterSize, _wheelSize, _wheelY, _selectedY,
        _selectDist, _unselectDist, _letterBgScale;
    ScaleInfo _currentScaleInfo;
};

// Begins the levels from the first on until one has so many letters.
class StartLevelWithLetters final : public engine::Component {
    ENGINE_TYPE(StartLevelWithLetters, engine::Component)

public:
    void StartLevel();
    void created() override;

private:
    int _amountOfLetters = 3;
    engine::Ref<engine::Button> _button;
};

}  // namespace Kestrova::Tillwick
