#pragma once

#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/base/enum.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/drop_down.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_input.h"
#include "engine/ui/toggle.h"

namespace Kestrova::Cheats {

// Something that testers can do, with one parameter or none.
class IDebugAction {
public:
    virtual ~IDebugAction() = default;
    virtual std::string Name() const = 0;
    virtual std::optional<std::type_index> TryGetParamType() const = 0;
    virtual std::string CategoryAndName() const = 0;
    virtual void Invoke() = 0;
    virtual void Invoke(std::span<const std::any> arguments) = 0;
    // The parameter's present value, as text; none without one.
    virtual std::optional<std::string> Evaluate() const = 0;
};

class IEnumCheatValue {
public:
    virtual ~IEnumCheatValue() = default;
    virtual std::vector<std::string> AllowedValues() const = 0;
};

class IRangeCheatValue {
public:
    virtual ~IRangeCheatValue() = default;
    virtual bool IsRange(float& minimum, float& maximum) const = 0;
};

using DebugActionPtr = std::shared_ptr<IDebugAction>;

}  // namespace Kestrova::Cheats

namespace Kestrova::Tillwick::Presentation::DebugConsole {

// The row of one action: its caption runs it, with what stands in its field.
class DebugActionButton final : public engine::Component {
    ENGINE_TYPE(DebugActionButton, engine::Component)

public:
    const Cheats::DebugActionPtr& Action() const { return _action; }
    void SetAction(Cheats::DebugActionPtr action);
    void Invoke();
    void created() override;
    void enabled() override;

private:
    void UpdateText();
    void UpdateInput();
    void OnInvoke();
    void OnSliderValueChanged(float value);

    engine::Ref<engine::Button> _button;
    engine::Ref<engine::TextInput> _input;
    engine::Ref<engine::Slider> _slider;
    engine::Ref<engine::DropDown> _dropdown;
    Cheats::DebugActionPtr _action;
};

// Jumps to the first action that begins with the typed letter.
class DebugCheatActionKeyboardScroller final : public engine::Component {
    ENGINE_TYPE(DebugCheatActionKeyboardScroller, engine::Component)

public:
    std::function<void(int index)> ScrollTo;
    void UpdateData(const std::vector<Cheats::DebugActionPtr>& actions);
    void ScrollToLetter(char32_t letter) const;
    void update() override;

private:
    engine::Ref<engine::Toggle> _toggle;
    std::vector<std::string> _actions;
};

class DebugCheatActionsList final : public engine::Component {
    ENGINE_TYPE(DebugCheatActionsList, engine::Component)

public:
    ENGINE_MEMBER_ENUM(CheatGroup, int, Default, Features, Services)
    void enabled() override;

private:
    engine::Ref<engine::RecyclingList> _scroller;
    engine::Ref<engine::Node> _rowTemplate;
    engine::Ref<DebugCheatActionKeyboardScroller> _keyboardScroller;
    CheatGroup _cheatGroup = CheatGroup::Default;
    std::vector<Cheats::DebugActionPtr> _actions;
};

// What testers can do to the player, to each live feature, and to the services.
std::vector<Cheats::DebugActionPtr> ActionsOf(DebugCheatActionsList::CheatGroup group);

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
