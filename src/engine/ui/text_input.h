#pragma once

#include <functional>
#include <string>

#include "engine/base/enum.h"
#include "engine/scene/control_event.h"
#include "engine/ui/control.h"

namespace engine {

class RectTransform;
class TextGraphic;

ENGINE_ENUM(TextInputKind, int, Any, Integer, Decimal)

// A text that the player types: one line, or several when its label wraps, which then begins at the top. It takes the keys from a
// tap on it until Enter, Escape or a tap elsewhere.
class TextInput final : public Control, public PointerClickHandler {
    ENGINE_TYPE(TextInput, Control)

public:
    ControlEvent<std::string> onChanged;
    ControlEvent<std::string> onEndEdit;
    ControlEvent<> onFocused;

    const std::string& text() const { return text_; }
    // What doesn't fit kind, limit and filter is left out.
    void setText(const std::string& text);
    void setSilently(const std::string& text);
    void setPlaceholder(const std::string& text);
    TextInputKind kind() const { return kind_; }
    void setKind(TextInputKind kind) { kind_ = kind; }
    // In characters; 0 is none.
    int characterLimit() const { return characterLimit_; }
    void setCharacterLimit(int limit) { characterLimit_ = limit; }
    // Gives the character to take instead of the typed one; 0 takes none.
    using Filter = std::function<char32_t(const std::string& text, int place, char32_t typed)>;
    void setFilter(Filter filter) { filter_ = std::move(filter); }

    bool isFocused() const { return isFocused_; }
    void focus();
    void unfocus();
    // All of it, so that typing replaces it.
    void selectAll();

    void enabled() override;
    void disabled() override;
    void update() override;
    void rectangleChanged() override;
    void pointerClick(const PointerEvent& event) override { focus(); }
    void selected() override;
    void deselected() override;
    bool usesArrows() const override { return true; }

private:
    using Characters = std::u32string;
    // What fits, in place of the selected part.
    Characters with(const Characters& typed);
    bool takes(const Characters& text, std::size_t place, char32_t typed) const;
    void change(Characters text, bool raises);
    void followKeys();
    void moveCaret(int place, bool selects = false);
    void show();
    void moveLines(float up);

    std::string text_;
    Characters characters_;
    int caret_ = 0, selectedFrom_ = 0;
    TextInputKind kind_ = TextInputKind::Any;
    int characterLimit_ = 0;
    Filter filter_;
    bool isFocused_ = false;
    double caretSince_ = 0;
    float linesUp_ = 0;
    Ref<TextGraphic> label_, placeholder_;
    Ref<RectTransform> caretPart_, selectionPart_;
};

}  // namespace engine
