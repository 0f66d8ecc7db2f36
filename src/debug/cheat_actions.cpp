#include "debug/cheat_actions.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"

namespace Kestrova::Tillwick::Presentation::DebugConsole {

using Cheats::DebugActionPtr;

ENGINE_DESCRIBE(DebugActionButton) {
    FIELD(_button);
    FIELD(_input);
    FIELD(_slider);
    FIELD(_dropdown);
}
ENGINE_DESCRIBE(DebugCheatActionKeyboardScroller) {
    FIELD(_toggle);
}
ENGINE_DESCRIBE(DebugCheatActionsList) {
    FIELD(_scroller);
    FIELD(_rowTemplate);
    FIELD(_keyboardScroller);
    FIELD(_cheatGroup);
}

namespace {

template <class T>
std::any Read(const std::string& text) {
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        throw engine::Error(engine::ErrorKind::Format, "\"" + text + "\" isn't such a number.");
    return value;
}

// None for types that no field can hold.
struct ParameterType {
    engine::TextInputKind kind;
    std::any (*read)(const std::string& text);
};
std::optional<ParameterType> Describe(std::type_index type) {
    using engine::TextInputKind;
    if (type == typeid(std::uint8_t)) return {{TextInputKind::Integer, Read<std::uint8_t>}};
    if (type == typeid(std::int8_t)) return {{TextInputKind::Integer, Read<std::int8_t>}};
    if (type == typeid(std::int16_t)) return {{TextInputKind::Integer, Read<std::int16_t>}};
    if (type == typeid(std::uint16_t)) return {{TextInputKind::Integer, Read<std::uint16_t>}};
    if (type == typeid(std::int32_t)) return {{TextInputKind::Integer, Read<std::int32_t>}};
    if (type == typeid(std::uint32_t)) return {{TextInputKind::Integer, Read<std::uint32_t>}};
    if (type == typeid(std::int64_t)) return {{TextInputKind::Integer, Read<std::int64_t>}};
    if (type == typeid(std::uint64_t)) return {{TextInputKind::Integer, Read<std::uint64_t>}};
    if (type == typeid(float)) return {{TextInputKind::Decimal, Read<float>}};
    if (type == typeid(double)) return {{TextInputKind::Decimal, Read<double>}};
    if (type == typeid(std::string))
        return {{TextInputKind::Any, [](const std::string& text) { return std::any(text); }}};
    return std::nullopt;
}

void Show(engine::Component* part, bool on) {
    if (part) part->node().setActive(on);
}

}  // namespace

void DebugActionButton::created() {
    _button->onClick.subscribe(life(), [this] { OnInvoke(); });
    _slider->onChanged.subscribe(life(), [this](float value) { OnSliderValueChanged(value); });
    _dropdown->onChanged.subscribe(life(), [this](int index) {
        if (index >= 0 && index < std::ssize(_dropdown->options()))
            _input->setText(_dropdown->options()[static_cast<std::size_t>(index)]);
    });
}

void DebugActionButton::enabled() {
    if (_action) UpdateInput();
}

void DebugActionButton::SetAction(DebugActionPtr action) {
    _action = std::move(action);
    UpdateText();
    if (_action) return UpdateInput();
    Show(_input.get(), false);
    Show(_slider.get(), false);
    Show(_dropdown.get(), false);
}

void DebugActionButton::UpdateText() {
    if (auto* caption = _button->node().getInChildren<engine::TextGraphic>(true))
        caption->setText(_action ? _action->CategoryAndName() : "N/A");
}

void DebugActionButton::UpdateInput() {
    Show(_slider.get(), false);
    Show(_dropdown.get(), false);
    const auto type = _action->TryGetParamType();
    const auto parameter = type ? Describe(*type) : std::nullopt;
    Show(_input.get(), parameter.has_value());
    if (!parameter) return;
    _input->setPlaceholder(_action->Name());
    _input->setInteractable(true);
    _input->setKind(parameter->kind);
    const std::string value = _action->Evaluate().value_or(*type == typeid(std::string) ? "" : "0");
    _input->setText(value);

    const auto* choice = dynamic_cast<Cheats::IEnumCheatValue*>(_action.get());
    const auto values = choice ? choice->AllowedValues() : std::vector<std::string>();
    if (!values.empty() && *type == typeid(std::string)) {
        _dropdown->setOptions(values);
        Show(_dropdown.get(), true);
        Show(_input.get(), false);
        _dropdown->selectSilently(static_cast<int>(std::ranges::find(values, value) - values.begin()));
        _dropdown->refreshCaption();
        return;
    }
    const auto* range = dynamic_cast<Cheats::IRangeCheatValue*>(_action.get());
    float minimum = 0, maximum = 0;
    if (!range || (*type != typeid(std::int32_t) && *type != typeid(float)) ||
        !range->IsRange(minimum, maximum)) {
        return;
    }
    _input->setInteractable(false);
    _slider->setWholeNumbers(*type == typeid(std::int32_t));
    _slider->setRange(minimum, maximum);
    Show(_slider.get(), true);
    _slider->setValue(std::any_cast<float>(Read<float>(value)));
}

void DebugActionButton::OnSliderValueChanged(float value) {
    _input->setText(_input->kind() == engine::TextInputKind::Integer ? std::to_string(static_cast<int>(value))
                                                                     : engine::format("{0:F2}", {value}));
}

void DebugActionButton::OnInvoke() {
    Invoke();
    UpdateText();
}

void DebugActionButton::Invoke() {
    if (!_action) return;
    engine::guarded(_action->CategoryAndName(), [&] {
        const auto type = _action->TryGetParamType();
        const auto parameter = type ? Describe(*type) : std::nullopt;
        if (!parameter) return _action->Invoke();
        const std::any value = parameter->read(_input->text());
        _action->Invoke(std::span(&value, 1));
    });
}

void DebugCheatActionKeyboardScroller::UpdateData(const std::vector<DebugActionPtr>& actions) {
    _actions.clear();
    for (const DebugActionPtr& action : actions) _actions.push_back(action->CategoryAndName());
}

void DebugCheatActionKeyboardScroller::update() {
    const std::string& typed = engine::Input::current().typed();
    if (typed.empty() || !_toggle->isOn()) return;
    for (std::size_t place = 0; place < typed.size();) {
        const char32_t letter = engine::nextCharacter(typed, place);
        if (engine::isLetter(letter)) return ScrollToLetter(letter);
    }
}

void DebugCheatActionKeyboardScroller::ScrollToLetter(char32_t letter) const {
    std::string start;
    engine::appendCharacter(start, letter);
    const auto found = std::ranges::find_if(_actions, [&](const std::string& text) {
        return text.size() >= start.size() &&
               engine::equalsIgnoreCase(std::string_view(text).substr(0, start.size()), start);
    });
    if (found != _actions.end() && ScrollTo) ScrollTo(static_cast<int>(found - _actions.begin()));
}

void DebugCheatActionsList::enabled() {
    _actions = ActionsOf(_cheatGroup);
    _scroller->generate(
        _rowTemplate.get(), static_cast<int>(_actions.size()), [this](int index, engine::Node& cell) {
            cell.get<DebugActionButton>()->SetAction(_actions[static_cast<std::size_t>(index)]);
        });
    _keyboardScroller->UpdateData(_actions);
    _keyboardScroller->ScrollTo = [this](int index) {
        _scroller->jumpTo(index, engine::ListPlace::FirstInView);
    };
}

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
