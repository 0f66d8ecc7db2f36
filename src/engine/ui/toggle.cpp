/*
 * Keeps the on/off value of a toggle and makes the toggles of a group exclude one another. setOn,
 * setSilently and submitted all end in change, which stores the value, switches the others off,
 * updates the parts through show and raises onChanged last. A toggle joins its group's list in
 * enabled and leaves it in disabled, so the list follows the order of enabling.
 */
#include "engine/ui/toggle.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"

namespace engine {

ENGINE_DESCRIBE(Toggle) {
    FIELD(onChanged);
    FIELD_AS(isOn_, "isOn");
    OPTIONAL_AS(group_, "group");
    OPTIONAL_AS(onPart_, "onPart");
    OPTIONAL_AS(offPart_, "offPart");
    OPTIONAL_AS(knob_, "knob");
    FIELD_AS(knobTravel_, "knobTravel");
    OPERATION(setOn);
}

void Toggle::setOn(bool on) {
    change(on, true);
}

void Toggle::setSilently(bool on) {
    change(on, false);
}

void Toggle::setGroup(ToggleGroup* group) {
    if (group_ == group) return;
    if (group_) std::erase_if(group_->toggles_, [this](const Ref<Toggle>& toggle) { return toggle == this; });
    group_ = group;
    // An active toggle joins the new group at once, an inactive one when it is enabled.
    if (isActive()) enabled();
}

void Toggle::enabled() {
    Control::enabled();
    show(true);
    if (!group_) return;
    std::vector<Ref<Toggle>>& toggles = group_->toggles_;
    if (std::find(toggles.begin(), toggles.end(), this) == toggles.end()) toggles.emplace_back(this);
    // Of several that come switched on, the first one stays.
    if (isOn_ && group_->on() != this) change(false, true);
}

void Toggle::disabled() {
    Control::disabled();
    if (group_) std::erase_if(group_->toggles_, [this](const Ref<Toggle>& toggle) { return toggle == this; });
}

void Toggle::submitted() {
    if (!isInteractable()) return;
    // The chosen toggle of such a group ignores a tap; the choice moves only by a tap on another
    // one.
    if (isOn_ && group_ && !group_->allowsNone()) return;
    setOn(!isOn_);
}

void Toggle::change(bool on, bool raises) {
    if (isOn_ == on) return;
    isOn_ = on;
    // Tested after the loop, since listeners of the others may destroy this toggle or switch it
    // off again.
    const Ref<Toggle> self = this;
    if (on && group_ && isActive()) {
        // The other one goes off first, so that listeners never see two.
        const std::vector<Ref<Toggle>> toggles = group_->toggles_;
        for (const Ref<Toggle>& other : toggles) {
            if (other && other != this && other->isOn_) other->change(false, raises);
        }
        if (!self || !isOn_) return;
    }
    show(!isActive());
    if (raises) onChanged.raise(on);
}

void Toggle::show(bool atOnce) {
    if (onPart_) onPart_->setActive(isOn_);
    if (offPart_) offPart_->setActive(!isOn_);
    if (!knob_) return;
    sliding_.kill();
    // With a travel of 30, on is at 30 and off at -30.
    const float place = isOn_ ? knobTravel_ : -knobTravel_;
    if (atOnce) {
        knob_->setAnchoredPosition({place, knob_->anchoredPosition().y});
    } else {
        sliding_ = glide::moveAnchoredX(*knob_, place, 0.2f).ease(Ease::OutBack).unscaled();
    }
}

ENGINE_DESCRIBE(ToggleGroup) {
    FIELD_AS(allowsNone_, "allowsNone");
    OPERATION(setAllOff);
}

Toggle* ToggleGroup::on() const {
    for (const Ref<Toggle>& toggle : toggles_) {
        if (toggle && toggle->isOn()) return toggle.get();
    }
    return nullptr;
}

void ToggleGroup::setAllOff() {
    // A copy, because listeners may enable or disable toggles while the loop runs.
    const std::vector<Ref<Toggle>> toggles = toggles_;
    for (const Ref<Toggle>& toggle : toggles) {
        if (toggle) toggle->setOn(false);
    }
}

}  // namespace engine
