#pragma once

#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "engine/base/type_info.h"
#include "engine/draw/font.h"
#include "engine/draw/sprite.h"

namespace engine {

class Mesh;
struct TextLayout;
struct TextStyle;

ENGINE_ENUM(TextAlign, int, Left, Center, Right, Justified)
// Where the lines stand in the rectangle. Baseline: the first line's letters stand on its middle.
ENGINE_ENUM(TextRow, int, Top, Middle, Bottom, Baseline)
ENGINE_ENUM(FontStyle, int, Normal, Bold, Italic, BoldAndItalic)

// One laid out letter, for effects that move letters. Its drawn parts follow the four corners.
struct Letter {
    char32_t character = 0;  // the first, where several are written as one
    bool isVisible = false;  // not a space
    int line = 0;
    float baseline = 0;
    Vec2 corners[4];  // lower left, upper left, upper right, lower right, in the node's units
};

// What all drawn texts have in common: the text, its style, and how it is laid out. The text may carry tags:
//
//   <b> <i> <uppercase>           <color=#RRGGBB>, with AA or by name: <color=red>
//   <size=40> <size=-7> <size=+3> <size=150%>
//   <cspace=4> <cspace=0.1em>     more room between characters, also as a share of their size
//   <sprite=0>                    a picture of the field `sprites`
//
// </...> ends the innermost tag of its name. What isn't a known tag is shown as written. Texts that players
// have written go through `withoutTags` first.
class TextBlock {
public:
    virtual ~TextBlock();

    const std::string& text() const { return text_; }
    void setText(std::string text);
    // The same text, to be shown as written.
    static std::string withoutTags(std::string_view text);
    // Whether the tags count; on unless it is a plain text.
    bool isRich() const { return isRich_; }

    Font* font() const;
    void setFont(AssetPtr<Font> font);
    float fontSize() const { return fontSize_; }
    void setFontSize(float size);
    FontStyle fontStyle() const { return fontStyle_; }
    void setFontStyle(FontStyle style);
    // Takes the largest size, up to `maxFontSize`, at which the text fits the rectangle.
    bool isAutoSized() const { return isAutoSized_; }
    void setAutoSized(bool on);
    float minFontSize() const { return minFontSize_; }
    float maxFontSize() const { return maxFontSize_; }
    void setMaxFontSize(float size);

    TextAlign align() const { return align_; }
    void setAlign(TextAlign align);
    TextRow row() const { return row_; }
    void setRow(TextRow row);
    bool wraps() const { return wraps_; }
    void setWraps(bool on);
    // Additional room between characters and between lines, in hundredths of the size.
    float characterSpacing() const { return characterSpacing_; }
    float lineSpacing() const { return lineSpacing_; }
    // Lines begin at their right end.
    bool isRightToLeft() const { return isRightToLeft_; }
    void setRightToLeft(bool on);

    // Colours of the corners of each letter, multiplied with the text's own: upper left, upper right, lower
    // left, lower right.
    struct Corners {
        ENGINE_RECORD(Corners)
        Color upperLeft, upperRight, lowerLeft, lowerRight;
        bool operator==(const Corners&) const = default;
    };
    const Corners& cornerColors() const { return cornerColors_; }
    void setCornerColors(const Corners& colors);

    // As laid out now. Changed corners are drawn once `lettersMoved` was called, and hold until the text is
    // laid out anew.
    std::vector<Letter>& letters();
    void lettersMoved();
    // Lays out the text inside the call, with all letters at their places.
    void rebuild();
    // Of the drawn letters, in the node's units.
    Rect textBounds();
    int lineCount();
    // Where a caret stands behind so many characters of a text without tags: on the baseline, in the node's units.
    Vec2 caretPlace(std::size_t characters);
    // The size that auto size has chosen, or the font's size.
    float shownFontSize();
    // The room that a text would take, on lines of this width.
    Vec2 sizeOf(const std::string& text, float width = std::numeric_limits<float>::infinity()) const;

    // Raised whenever any text of the session was laid out anew.
    static Event<TextBlock&>& anyChanged();

protected:
    TextBlock();
    // The rectangle that holds the text, in the node's units.
    virtual Rect textArea() const = 0;
    virtual Material* textMaterial() const = 0;
    // Lines or letters have other places, or the same ones look different.
    virtual void layoutChanged() = 0;
    virtual void textLooksChanged() = 0;
    void markLayout();
    // The same without a word to anybody, for when the rectangle has changed.
    void dropLayout();
    // Letters are drawn for this scale, and stand on its whole pixels. False when some outlines are still to come: build it
    // again for the next frame.
    bool buildText(Mesh& mesh, float pixelsPerUnit);

    std::string text_;
    mutable AssetPtr<Font> font_;
    float fontSize_ = 36, minFontSize_ = 10, maxFontSize_ = 72;
    FontStyle fontStyle_ = FontStyle::Normal;
    TextAlign align_ = TextAlign::Left;
    TextRow row_ = TextRow::Top;
    bool isRich_ = true, isAutoSized_ = false, wraps_ = true, isRightToLeft_ = false;
    float characterSpacing_ = 0, lineSpacing_ = 0;
    Corners cornerColors_;
    std::vector<AssetPtr<Sprite>> sprites_;

private:
    struct Layer {
        float growth = 0, softness = 0;
        Vec2 offset;
        Color color;
        bool isFace = false;
    };
    template <class T>
    void change(T& member, T value);
    TextStyle style() const;
    TextLayout& layout();
    bool addLayer(Mesh& mesh, const TextLayout& layout, float pixelsPerUnit, const Layer& layer) const;
    static Vec2 moved(Vec2 point, const Rect& box, const Vec2 (&corners)[4]);

    std::unique_ptr<TextLayout> layout_;
};

}  // namespace engine
