/*
 * Changes the letter wheel of the running level from debug controls, and starts levels by letter
 * count. A pressed stepper raises ValueChangedEvent; LetterWheelDebugTuner puts the number into
 * _currentScaleInfo and sets the wheel up again with it, while a new letter count loads another
 * layout first. Preferences hold one entry for each layout. Saving, loading and clearing walk the
 * layouts of the current wheel, so they do nothing outside a level.
 */
#include "debug/wheel_tuner.h"

#include <algorithm>

#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/base/record.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "platform/services.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(DebugValueRangeDelta) {
    FIELD(_maxValue);
    FIELD(_delta);
    FIELD(_minValue);
    FIELD(_addValueButton);
    FIELD(_decreaseValueButton);
    FIELD(_valueText);
}
ENGINE_DESCRIBE(LetterWheelDebugTuner) {
    FIELD(alpha);
    FIELD(_saveButton);
    FIELD(_sendButton);
    FIELD(_loadButton);
    FIELD(_clearButton);
    OPTIONAL(_closeSettingsButton);
    OPTIONAL(_LetterwheelToggle);
    FIELD(_letters);
    FIELD(_far);
    FIELD(_letterSize);
    FIELD(_wheelSize);
    FIELD(_wheelY);
    FIELD(_selectedY);
    FIELD(_selectDist);
    FIELD(_unselectDist);
    FIELD(_letterBgScale);
}
ENGINE_DESCRIBE(StartLevelWithLetters) {
    FIELD(_amountOfLetters);
    OPTIONAL(_button);
}

void DebugValueRangeDelta::created() {
    _addValueButton->onClick.subscribe(life(), [this] { AddValue(); });
    _decreaseValueButton->onClick.subscribe(life(), [this] { DecreaseValue(); });
}

// Values past an end stop there: from 0.95 a step of 0.1 gives 1 when the maximum is 1.
void DebugValueRangeDelta::SetValue(float value) {
    _value = std::clamp(value, _minValue, _maxValue);
    _valueText->setText(DoFormat(_value));
}

// Raises the clamped value, not the one passed in, and does so even at an end where nothing
// changed.
void DebugValueRangeDelta::Change(float value) {
    SetValue(value);
    ValueChangedEvent.raise(_value);
}

// The text has two decimals at first, so an ending of 00 can only be the fraction, and three
// characters go with the point: 2.00 becomes 2, 100.00 becomes 100, and 0.50 stays.
std::string DebugValueRangeDelta::DoFormat(float number) {
    const std::string text = engine::format("{0:0.00}", {number});
    return text.ends_with("00") ? text.substr(0, text.size() - 3) : text;
}

void LetterWheelDebugTuner::created() {
    // The layout for the new count has to be loaded before applying; in the other order the old
    // one would be set up again.
    _letters->ValueChangedEvent.subscribe(life(), [this](float letters) {
        LoadScaleInfo(static_cast<int>(letters));
        ApplyWheelSettings();
    });
    // The member pointer picks the field, so one handler serves all eight numbers. SetValue() does
    // not raise the event, so showing a loaded layout does not set these handlers off.
    const auto tune = [this](const engine::Ref<DebugValueRangeDelta>& control, float ScaleInfo::*value) {
        control->ValueChangedEvent.subscribe(life(), [this, value](float number) {
            _currentScaleInfo.*value = number;
            ApplyWheelSettings();
        });
    };
    tune(_far, &ScaleInfo::distance);
    tune(_letterSize, &ScaleInfo::letterScale);
    tune(_wheelSize, &ScaleInfo::wheelImageScale);
    tune(_wheelY, &ScaleInfo::letterWheelY);
    tune(_selectedY, &ScaleInfo::selectedLettersY);
    tune(_selectDist, &ScaleInfo::selectThreshold);
    tune(_unselectDist, &ScaleInfo::unselectThreshold);
    tune(_letterBgScale, &ScaleInfo::letterBgScale);
    _saveButton->onClick.subscribe(life(), [this] { Save(); });
    _sendButton->onClick.subscribe(life(), [this] { SendValues(); });
    _loadButton->onClick.subscribe(life(), [this] { Load(); });
    _clearButton->onClick.subscribe(life(), [this] { ClearSave(); });
    if (_closeSettingsButton && _LetterwheelToggle)
        _closeSettingsButton->onClick.subscribe(life(), [this] { _LetterwheelToggle->setOn(false); });
}

// Asked anew by each method, so no pointer is kept from an earlier level; null outside a level.
Presentation::LetterWheel* LetterWheelDebugTuner::Wheel() const {
    const auto* level = IsInLevel() ? CurrentLevel() : nullptr;
    return level ? &level->Wheel() : nullptr;
}

void LetterWheelDebugTuner::enabled() {
    const auto* wheel = Wheel();
    if (wheel && wheel->CurrentScaleInfo()) LoadScaleInfo(wheel->CurrentScaleInfo()->letterCount);
}

void LetterWheelDebugTuner::LoadScaleInfo(int letters) {
    const auto* wheel = Wheel();
    if (!wheel) return;
    const auto info = std::ranges::find(wheel->ScaleInfos(), letters, &ScaleInfo::letterCount);
    // A count the wheel has no layout for leaves _currentScaleInfo and the controls alone.
    if (info == wheel->ScaleInfos().end()) return;
    // Keeps the layout unclamped: a number outside a control's range is shown at the nearest end,
    // but stays as loaded until that control is pressed.
    _currentScaleInfo = *info;
    _letters->SetValue(static_cast<float>(letters));
    _far->SetValue(info->distance);
    _letterSize->SetValue(info->letterScale);
    _wheelSize->SetValue(info->wheelImageScale);
    _wheelY->SetValue(info->letterWheelY);
    _selectedY->SetValue(info->selectedLettersY);
    _selectDist->SetValue(info->selectThreshold);
    _unselectDist->SetValue(info->unselectThreshold);
    _letterBgScale->SetValue(info->letterBgScale);
}

void LetterWheelDebugTuner::ApplyWheelSettings() {
    auto* wheel = Wheel();
    if (!wheel) return;
    wheel->UpdateLetterwheelScaleInfosDEBUG(_currentScaleInfo);
    std::vector<std::string> letters;
    // Fills the wheel with the first letters of alpha, so a count of 5 gives A to E with the
    // default text; it stops early if alpha is shorter.
    for (int i = 0; i < _currentScaleInfo.letterCount && i < std::ssize(alpha); ++i)
        letters.emplace_back(1, alpha[static_cast<std::size_t>(i)]);
    wheel->Setup(letters, false, true);
}

// Writes every layout of the wheel, not only the one being tuned.
void LetterWheelDebugTuner::Save() const {
    const auto* wheel = Wheel();
    if (!wheel) return;
    for (const ScaleInfo& info : wheel->ScaleInfos())
        engine::Preferences::current().setText(KeyOf(info), engine::toJson(info));
}

void LetterWheelDebugTuner::Load() {
    auto* wheel = Wheel();
    if (!wheel) return;
    // A copy, because the loop updates the wheel's layouts while it walks.
    const std::vector<ScaleInfo> infos = wheel->ScaleInfos();
    for (const ScaleInfo& info : infos) {
        const auto saved = engine::Json::tryParse(engine::Preferences::current().getText(KeyOf(info)));
        // An entry that is not a JSON object leaves the wheel's layout as it is.
        if (saved && saved->isObject())
            wheel->UpdateLetterwheelScaleInfosDEBUG(engine::fromJson<ScaleInfo>(*saved));
    }
    // Reads the same count again, as _currentScaleInfo still holds the numbers from before
    // loading.
    LoadScaleInfo(_currentScaleInfo.letterCount);
    ApplyWheelSettings();
}

// Forgets the stored entries only; the layouts in the wheel are not touched.
void LetterWheelDebugTuner::ClearSave() const {
    const auto* wheel = Wheel();
    if (!wheel) return;
    for (const ScaleInfo& info : wheel->ScaleInfos()) engine::Preferences::current().remove(KeyOf(info));
}

std::string LetterWheelDebugTuner::GeneretaSettingsString() const {
    std::string text =
        AM::Get<Player>().UserName() + " created letterWheel config settings (KESTROVA INTERNAL) \n\n\n";
    if (const auto* wheel = Wheel())
        for (const ScaleInfo& info : wheel->ScaleInfos())
            text += "\n " + std::to_string(info.letterCount) + "_letters_wheel_config       " +
                    engine::toJson(info);
    return text;
}

void LetterWheelDebugTuner::SendValues() const {
    const std::string address =
        AM::Get<IConfiguration>().GetString("wheel_settings_email", "testers@tillwick.invalid");
    platform::Services::current().mail->compose(
        {address, "LetterWheel Settings", GeneretaSettingsString(), ""});
}

void StartLevelWithLetters::created() {
    if (!_button) _button = node().get<engine::Button>();
    if (_button) _button->onClick.subscribe(life(), [this] { StartLevel(); });
}

void StartLevelWithLetters::StartLevel() {
    // Written back to the field: 9 becomes 7, and 1 becomes 3.
    _amountOfLetters = std::clamp(_amountOfLetters, 3, 7);
    auto* level = IsInLevel() ? CurrentLevel() : nullptr;
    if (level && level->Game()) level->StartLevelWithXLetters(_amountOfLetters).forget();
}

}  // namespace Kestrova::Tillwick
