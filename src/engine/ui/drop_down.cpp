/*
 * Keeps an index into a list of strings, shows the chosen string in a caption, and opens a copy of
 * a template node in which another can be tapped. Opening fills the copy's recycling list from the
 * options; a tapped row closes the copy and then selects its index. The drop-down counts as open
 * while it holds a reference to that copy.
 */
#include "engine/ui/drop_down.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/scene/scene_data.h"
#include "engine/ui/button.h"
#include "engine/ui/recycling_list.h"

namespace engine {

ENGINE_DESCRIBE(DropDown) {
    FIELD(onChanged);
    FIELD_AS(options_, "options");
    FIELD_AS(value_, "value");
    FIELD_AS(caption_, "caption");
    FIELD_AS(listTemplate_, "list");
    OPERATION(select);
}

void DropDown::setOptions(std::vector<std::string> options) {
    // An open list reads options_ by index whenever a row is filled, so it must go before they are
    // replaced.
    close();
    options_ = std::move(options);
    selectSilently(value_);
}

void DropDown::select(int index) {
    const int before = value_;
    selectSilently(index);
    // Compared after clamping: with three options and 2 chosen, select(7) ends at 2 again and
    // raises nothing.
    if (value_ != before) onChanged.raise(value_);
}

void DropDown::selectSilently(int index) {
    // Without options the upper bound is max(0, -1) = 0, so the value rests at 0 and
    // refreshCaption empties the caption.
    value_ = std::clamp(index, 0, std::max(0, static_cast<int>(options_.size()) - 1));
    refreshCaption();
}

void DropDown::refreshCaption() {
    if (!caption_) return;
    const auto place = static_cast<std::size_t>(value_);
    caption_->setText(place < options_.size() ? options_[place] : std::string());
}

void DropDown::enabled() {
    Control::enabled();
    refreshCaption();
}

void DropDown::disabled() {
    close();
    Control::disabled();
}

void DropDown::submitted() {
    if (isOpen()) {
        close();
    } else if (isInteractable()) {
        open();
    }
}

void DropDown::open() {
    if (isOpen() || !listTemplate_ || !isActive()) return;
    Node& list = instantiate(*listTemplate_, &node());
    list_ = &list;
    list.setActive(true);
    if (Node* blocker = list.find("Blocker")) {
        if (auto* button = blocker->get<Button>()) button->onClick.add([this] { close(); });
    }
    auto* rows = list.getInChildren<RecyclingList>();
    if (!rows) return;
    rows->generate(static_cast<int>(options_.size()), [this](int index, Node& row) {
        if (auto* text = row.getInChildren<TextGraphic>(true)) {
            text->setText(options_[static_cast<std::size_t>(index)]);
        }
        if (Node* check = row.find("Check")) check->setActive(index == value_);
        if (auto* button = row.getInChildren<Button>(true)) {
            // The list reuses row nodes, so a row may still carry the handler of another index.
            button->onClick.removeAll();
            button->onClick.add([this, index] {
                close();
                select(index);
            });
        }
    });
    rows->jumpTo(value_, ListPlace::OnScreen);
}

void DropDown::close() {
    if (list_) list_->destroy();
    list_ = nullptr;
}

}  // namespace engine
