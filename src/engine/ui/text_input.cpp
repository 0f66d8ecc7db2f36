/*
 * Edits a line or a block of text with caret, selection and an optional filter. The text exists
 * twice: characters_ has one element per character, which is what caret_ and selectedFrom_ count
 * in, and text_ is the string for the label and the listeners. An edit runs through with(), which
 * builds the new characters and moves the caret, and then change(), which brings both forms in
 * step, calls show() and raises onChanged. While the field has focus, update() feeds in what was
 * typed and then the editing keys.
 */
#include "engine/ui/text_input.h"

#include <algorithm>
#include <cmath>

#include "engine/base/bidi.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/text.h"
#include "engine/input/input.h"
#include "engine/input/input_module.h"
#include "engine/input/keyboard.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"

namespace engine {
namespace {

// Units kept free between the caret and the window's right edge.
constexpr float caretRoom = 6;
// From the baseline, in shares of the size.
constexpr float middleOfLetters = 0.35f, belowLetters = 0.25f;

std::u32string charactersOf(std::string_view text) {
    std::u32string characters;
    for (std::size_t place = 0; place < text.size();) characters += nextCharacter(text, place);
    return characters;
}

std::string textOf(const std::u32string& characters) {
    std::string text;
    for (const char32_t character : characters) appendCharacter(text, character);
    return text;
}

}  // namespace

ENGINE_DESCRIBE(TextInput) {
    FIELD(onChanged);
    FIELD(onEndEdit);
    FIELD_AS(text_, "text");
    FIELD_AS(kind_, "kind");
    FIELD_AS(characterLimit_, "characterLimit");
    FIELD_AS(label_, "label");
    FIELD_AS(placeholder_, "placeholder");
    FIELD_AS(caretPart_, "caret");
    FIELD_AS(selectionPart_, "selection");
    OPERATION(focus);
    OPERATION(setText);
}

void TextInput::setText(const std::string& text) {
    characters_.clear();
    // With nothing left and no selection, with() puts the whole text through the filter and the
    // limits as if it were typed, and the caret ends up behind it.
    caret_ = selectedFrom_ = 0;
    change(with(charactersOf(text)), true);
}

void TextInput::setSilently(const std::string& text) {
    characters_.clear();
    caret_ = selectedFrom_ = 0;
    change(with(charactersOf(text)), false);
}

void TextInput::setPlaceholder(const std::string& text) {
    if (placeholder_) placeholder_->setText(text);
}

bool TextInput::takes(const Characters& text, std::size_t place, char32_t typed) const {
    if (isControl(typed)) return false;
    if (characterLimit_ > 0 && text.size() >= static_cast<std::size_t>(characterLimit_)) return false;
    if (kind_ == TextInputKind::Any) return true;
    // Here `text` is already without the selection, so a selected minus can be replaced by a new
    // one.
    if (typed == U'-') return place == 0 && text.find(U'-') == text.npos;
    if (typed == U'.') return kind_ == TextInputKind::Decimal && text.find(U'.') == text.npos;
    return typed >= U'0' && typed <= U'9';
}

// Puts the typed characters in place of the selection: in "hello" with "ell" selected, "a" gives
// "hao" and the caret 2. It moves the caret at once but leaves characters_ alone, so the result
// has to go to change() before the caret is used.
TextInput::Characters TextInput::with(const Characters& typed) {
    Characters text = characters_;
    const int first = std::min(caret_, selectedFrom_), last = std::max(caret_, selectedFrom_);
    text.erase(static_cast<std::size_t>(first), static_cast<std::size_t>(last - first));
    auto place = static_cast<std::size_t>(first);
    for (char32_t character : typed) {
        // The filter may swap a character or drop it with 0. It comes before takes(), so what it
        // returns has to obey the field's rules too. A refused character doesn't stop the rest:
        // "12a3" leaves 123 in a field for numbers.
        if (filter_) character = filter_(textOf(text), static_cast<int>(place), character);
        if (character == 0 || !takes(text, place, character)) continue;
        text.insert(text.begin() + static_cast<std::ptrdiff_t>(place), character);
        ++place;
    }
    caret_ = selectedFrom_ = static_cast<int>(place);
    return text;
}

void TextInput::change(Characters text, bool raises) {
    characters_ = std::move(text);
    std::string changed = textOf(characters_);
    const bool isNew = changed != text_;
    text_ = std::move(changed);
    show();
    // Raised last, when text, caret and picture agree. Setting the same text again raises nothing.
    if (isNew && raises) onChanged.raise(text_);
}

void TextInput::focus() {
    if (!isInteractable()) return;
    if (InputModule* module = InputModule::current()) {
        module->select(this);
    } else {
        selected();
    }
}

void TextInput::unfocus() {
    InputModule* module = InputModule::current();
    if (module && module->selected() == this) {
        module->select(nullptr);
    } else {
        deselected();
    }
}

void TextInput::selected() {
    if (isFocused_) return;
    // Has to be set before moveCaret(), since show() draws the caret only with focus.
    isFocused_ = true;
    onFocused.raise();
    openKeyboard();
    moveCaret(static_cast<int>(characters_.size()));
}

void TextInput::deselected() {
    if (!isFocused_) return;
    // Cleared before the event, so that a listener that calls unfocus() doesn't end the edit
    // twice.
    isFocused_ = false;
    closeKeyboard();
    selectedFrom_ = caret_;
    show();
    onEndEdit.raise(text_);
}

void TextInput::selectAll() {
    selectedFrom_ = 0;
    moveCaret(static_cast<int>(characters_.size()), true);
}

void TextInput::enabled() {
    Control::enabled();
    // The scene data fills only text_, so the characters are made from it here. This also shows a
    // text that was set while the field was inactive, when show() does nothing.
    characters_ = charactersOf(text_);
    caret_ = selectedFrom_ = static_cast<int>(characters_.size());
    show();
}

void TextInput::disabled() {
    // An edit under way ends first, with its onEndEdit.
    unfocus();
    Control::disabled();
}

void TextInput::update() {
    if (!isFocused_) return;
    const std::string& typed = Input::current().typed();
    if (!typed.empty()) change(with(charactersOf(typed)), true);
    followKeys();
    if (!caretPart_) return;
    // Half a second on, half a second off.
    const double since = Session::current().clock().unscaledTime() - caretSince_;
    // Asks for the focus again because Submit in followKeys() may have ended it. 1.7 seconds after
    // the last caret movement the remainder is 0.7, so the caret is off.
    caretPart_->node().setActive(isFocused_ && std::fmod(since, 1) < 0.5);
}

void TextInput::followKeys() {
    const Input& input = Input::current();
    const auto erase = [this](int by) {
        // Without a selection, the character next to the caret is selected and then removed like
        // any other selection. At either end of the text the clamp leaves nothing selected, and no
        // event follows.
        if (caret_ == selectedFrom_) {
            selectedFrom_ = std::clamp(caret_ + by, 0, static_cast<int>(characters_.size()));
        }
        change(with({}), true);
    };
    if (input.wasPressed(Key::Backspace)) erase(-1);
    if (input.wasPressed(Key::Delete)) erase(1);
    // The caret counts in reading order, so in a text from right to left the left key moves it on.
    const int right = label_ && label_->isRightToLeft() ? -1 : 1;
    if (input.wasPressed(Key::Left)) moveCaret(caret_ - right);
    if (input.wasPressed(Key::Right)) moveCaret(caret_ + right);
    if (input.wasPressed(Key::Home)) moveCaret(0);
    if (input.wasPressed(Key::End)) moveCaret(static_cast<int>(characters_.size()));
    if (input.wasPressed(Key::SelectAll)) selectAll();
    // Last, so that the frame's typing and other keys are part of the text that onEndEdit gets.
    if (input.wasPressed(Key::Submit)) unfocus();
}

void TextInput::moveCaret(int place, bool selects) {
    // Callers may pass a place outside the text, such as -1 from the left key at the start.
    caret_ = std::clamp(place, 0, static_cast<int>(characters_.size()));
    // With `selects`, the other end stays where it was and the selection spans the way between.
    if (!selects) selectedFrom_ = caret_;
    caretSince_ = Session::current().clock().unscaledTime();
    show();
}

// A field may grow with its text.
void TextInput::rectangleChanged() {
    // Without focus, nothing that show() places depends on the size of the field.
    if (isFocused_) show();
}

void TextInput::moveLines(float up) {
    RectTransform& area = *label_->node().rectangle();
    // linesUp_ is the shift already applied, and only the difference is added: from 20 to 30 moves
    // the label by 10, and the same value again by 0.
    area.setAnchoredPosition(area.anchoredPosition() + Vec2{0, up - std::exchange(linesUp_, up)});
}

void TextInput::show() {
    if (!isActive()) return;
    if (placeholder_) placeholder_->node().setActive(characters_.empty());
    if (!label_) return;
    // Text and direction come before any caretPlace(), which has to measure the new text.
    label_->setText(text_);
    label_->setRightToLeft(startsRightToLeft(text_));
    if (caretPart_) caretPart_->node().setActive(isFocused_);
    if (selectionPart_) selectionPart_->node().setActive(false);
    RectTransform& area = *label_->node().rectangle();
    const auto moveText = [&](float left) {
        if (area.offsetMin().x != left) area.setOffsetMin({left, area.offsetMin().y});
    };
    if (!isFocused_) {
        label_->wraps() ? moveLines(0) : moveText(0);
        return;
    }
    const auto placeOf = [&](int place) { return label_->caretPlace(static_cast<std::size_t>(place)); };
    if (!label_->wraps()) {
        // A long text moves so that the caret stays in view.
        const RectTransform* window = area.node().parent() ? area.node().parent()->rectangle() : nullptr;
        const float caret = placeOf(caret_).x - area.rect().x;
        // In a window of 200, a caret at 230 gives 200 - 230 - 6 = -36, which brings it to 194. Up
        // to 194 the text stays at 0.
        const float shift = window ? std::min(0.f, window->width() - caret - caretRoom) : 0;
        moveText(shift);
        if (selectionPart_ && caret_ != selectedFrom_) {
            const float other = placeOf(selectedFrom_).x - area.rect().x;
            selectionPart_->node().setActive(true);
            selectionPart_->setAnchoredPosition(
                {std::min(caret, other) + shift, selectionPart_->anchoredPosition().y});
            selectionPart_->setWidth(std::abs(caret - other));
        }
    }
    // Asked anew, since moveText() may have changed the label's rectangle.
    const Vec2 caret = placeOf(caret_);
    // Of more lines than there is room for, the one with the caret stays in view.
    if (label_->wraps())
        moveLines(std::max(0.f, area.rect().y - caret.y + belowLetters * label_->fontSize()));
    if (!caretPart_) return;
    // Comes after the label was moved, because the place is taken through its node. Going through
    // world space lets the caret have another parent than the label.
    caretPart_->node().setPosition(
        label_->node().localToWorld({caret.x, caret.y + middleOfLetters * label_->fontSize(), 0}));
}

}  // namespace engine
