/*
 * Sets a text and its properties on one label, then checks what follows from them at several
 * depths: letter corners, line counts, caret places, and the pixels or quads that come out of a
 * draw list. Small helpers turn this geometry into strings or counts that can be compared with
 * written-out expectations. The label keeps its settings until a test ends, so the order of calls
 * within a test matters.
 */
#include <gtest/gtest.h>

#include <map>

#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/glyph_cache.h"
#include "engine/draw/painter.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"

namespace engine {
namespace {

class DrawnTextTest : public testing::Test {
protected:
    // With pivot and position at zero, places in the rectangle run from 0 to 300, and tests can
    // compare them with plain numbers such as 300 - width.
    DrawnTextTest() : node(Node::create("Label")) {
        auto& rectangle = node.add<RectTransform>();
        rectangle.setPivot({0, 0});
        rectangle.setSizeDelta({300, 200});
        node.setLocalPosition({});
        label = &node.add<Text>();
        label->setFontSize(30);
    }

    // The characters as they stand, line by line.
    std::string lines() {
        // Sorting by the left edge gives what a reader sees, whatever order the label keeps its
        // letters in. Invisible letters such as blanks are left out: "one two" gives "onetwo". The
        // cast to char suits ASCII texts only.
        std::vector<std::pair<float, char>> line;
        std::string text;
        int number = 0;
        const auto close = [&] {
            std::sort(line.begin(), line.end());
            for (const auto& [x, character] : line) text += character;
            line.clear();
        };
        for (const Letter& letter : label->letters()) {
            // One '|' is written per change of line, not per line passed. The "short||" expected
            // below therefore needs a letter on the empty line, which the second line break
            // provides.
            if (letter.line != number) close(), text += '|', number = letter.line;
            if (letter.isVisible) line.emplace_back(letter.corners[0].x, static_cast<char>(letter.character));
        }
        close();
        return text;
    }
    float heightOf(std::size_t index) {
        const Letter& letter = label->letters()[index];
        return letter.corners[1].y - letter.corners[0].y;
    }

    Session session;
    Node& node;
    Text* label = nullptr;
};

TEST_F(DrawnTextTest, LinesBreakBetweenWords) {
    label->setText("one two three four five six seven");
    EXPECT_EQ(lines(), "onetwothreefour|fivesixseven");
    EXPECT_EQ(label->lineCount(), 2);
    // A word wider than the rectangle is split between its letters: 22 of them become 9, 9 and 4.
    // Without wrapping only the two line breaks count, giving 3 lines instead of 5.
    label->setText("short\n\nWWWWWWWWWWWWWWWWWWWWWW");
    EXPECT_EQ(lines(), "short||WWWWWWWWW|WWWWWWWWW|WWWW");
    label->setWraps(false);
    EXPECT_EQ(label->lineCount(), 3);
}

TEST_F(DrawnTextTest, EachScriptIsWrittenByItsRules) {
    // The letters of each line, from left to right.
    const auto written = [&](const char* text, bool isRightToLeft) {
        label->setText(text);
        label->setRightToLeft(isRightToLeft);
        // The key orders by line, then by left edge. Visible letters with the same place would
        // overwrite each other, so "office" comes back whole only if each letter has a place of
        // its own.
        std::map<std::pair<int, float>, char32_t> places;
        for (const Letter& letter : label->letters()) {
            if (letter.isVisible) places[{letter.line, letter.corners[0].x}] = letter.character;
        }
        std::string result;
        int line = 0;
        for (const auto& [place, character] : places) {
            if (place.first != line) result += '|', line = place.first;
            appendCharacter(result, character);
        }
        return result;
    };
    struct Case {
        const char *text, *expected;
        bool isRightToLeft;
    };
    // Expected strings are in visual order: a Hebrew word reads reversed, and a number that
    // follows it stands on its left, while the number's own digits keep their order.
    for (const Case& each : std::initializer_list<Case>{
             {"שלום 123", "123םולש", true},
             {"Level שלום 12", "Level12םולש", false},
             // The lines of a text from right to left follow each other from top to bottom.
             {"שלום Tansy Miller found twelve words ברמה", "TansyMillerםולש|foundtwelvewords|המרב", true},
             {"Việt", "Việt", false},
             {"Vi\u0065\u0323\u0302t", "Viet", false},  // the marks belong to the letter
             {"office", "office", false},
             {"a\U0001F9A6b", "a\U0001F9A6b", false},
             {"a\U0001FADFb", "a\U0001F533b", false},  // a sign for an emoji that no font has
             {"a\uE000b", "ab", false},                // and nothing for what nobody knows
         }) {
        EXPECT_EQ(written(each.text, each.isRightToLeft), each.expected) << each.text;
    }
    // Thai parts its words by knowing them.
    label->setText("ภาษาไทยเป็นภาษาที่มีระดับเสียงของคำแน่นอนหรือวรรณยุกต์");
    EXPECT_GT(label->lineCount(), 1);
}

TEST_F(DrawnTextTest, ACaretFollowsWhatIsWritten) {
    label->setText("");
    const Vec2 start = label->caretPlace(0);
    // The caret's way through the text: right, left, or standing still within a letter of several characters.
    const auto way = [&](const char* text, std::size_t characters) {
        label->setText(text);
        std::string steps;
        // Caret i stands before character i, so n characters have n + 1 places. Characters are
        // code points: in the first text below the emoji takes one step, and the sixth step is
        // '.', because the mark belongs to the e before it.
        for (std::size_t i = 1; i <= characters; ++i) {
            const float step = label->caretPlace(i).x - label->caretPlace(i - 1).x;
            steps += step > 1 ? '>' : step < -1 ? '<' : '.';
        }
        return steps;
    };
    EXPECT_EQ(way("am\U0001F9A6 \u0065\u0323m", 7), ">>>>>.>");
    EXPECT_EQ(label->caretPlace(0).x, start.x);
    EXPECT_EQ(label->caretPlace(0).y, start.y);
    // The label itself still runs from left to right, so the Hebrew word begins at its right end
    // and the fourth step brings the caret back to the start.
    EXPECT_EQ(way("שלום", 4), "<<<<");
    EXPECT_NEAR(label->caretPlace(4).x, start.x, 0.1f);
}

TEST_F(DrawnTextTest, TagsStyleWhatFollows) {
    label->setWraps(false);
    struct Case {
        const char *text, *shown;
    };
    for (const Case& test :
         std::initializer_list<Case>{{"<b>a</b><i>b</i><color=#ff0000>c</color><color=red>d", "abcd"},
                                     {"<uppercase>up</uppercase>per", "UPper"},
                                     {"1 < 2 > 3 <unknown> <b", "1<2>3<unknown><b"},
                                     {"<size=nonsense>x", "<size=nonsense>x"}}) {
        label->setText(test.text);
        EXPECT_EQ(lines(), test.shown) << test.text;
    }
    // Tags make no letters, so index i is the i-th H. Each size is closed before the next and
    // counts from the fixture's 30: 60 is factor 2, 50% is 15, +15 is 45 or factor 1.5, -15 is 15
    // again.
    label->setText("H<size=60>H</size><size=50%>H</size><size=+15>H</size><size=-15>H</size><size=0>H");
    const float usual = heightOf(0);
    const float factors[] = {1, 2, 0.5f, 1.5f, 0.5f, 0};
    for (std::size_t i = 0; i < std::size(factors); ++i)
        EXPECT_NEAR(heightOf(i), usual * factors[i], 0.01f) << i;

    // Names that players have chosen.
    label->setText(TextBlock::withoutTags("<size=900><b>me"));
    EXPECT_NEAR(heightOf(0), heightOf(1), usual);
    EXPECT_EQ(label->letters().front().character, U'<');
}

// A typed line is laid out as a whole, so that no letter moves when the next one gets its colour.
TEST_F(DrawnTextTest, ColoursLeaveLettersWhereTheyAre) {
    // The second text changes colour between A and T, a pair that fonts commonly kern. Its last
    // part has alpha 00 and must still take up its room.
    label->setText("AVATAR Today");
    const std::vector<Letter> plain = label->letters();
    label->setText("<color=#0000FFFF>AVA</color><color=#FFFFFF00>TAR Today</color>");
    ASSERT_EQ(label->letters().size(), plain.size());
    for (std::size_t i = 0; i < plain.size(); ++i) {
        EXPECT_FLOAT_EQ(label->letters()[i].corners[0].x, plain[i].corners[0].x) << i;
    }
}

TEST_F(DrawnTextTest, AutoSizeFillsTheRectangle) {
    label->setAutoSized(true);
    label->setMaxFontSize(100);
    label->setText("Hi");
    EXPECT_EQ(label->shownFontSize(), 100);
    label->setText("Some more words than fit at that size, and again some more of them");
    const float size = label->shownFontSize();
    EXPECT_GT(size, 30);
    EXPECT_LT(size, 60);
    const Rect bounds = label->textBounds();
    EXPECT_GE(bounds.y, 0);
    EXPECT_LE(bounds.max().x, 300);
    // Seventy letters in a width of 300 leave little more than 4 for each. Keeping the word on one
    // line goes before the minimum size.
    label->setText(std::string(70, 'n'));
    EXPECT_EQ(label->lineCount(), 1) << "a word isn't torn apart while a smaller one can be read";
    EXPECT_LT(label->shownFontSize(), label->minFontSize());
    label->setText("Some more words than fit at that size, and again some more of them");
    // Half a size more would not have fitted.
    label->setAutoSized(false);
    label->setFontSize(size + 1);
    EXPECT_GT(label->preferredHeight(), 200);
}

TEST_F(DrawnTextTest, LettersAreAlignedAndCanBeMoved) {
    label->setText("Hello");
    const float width = label->textBounds().width;
    for (const auto& [align, left] : std::vector<std::pair<TextAlign, float>>{
             {TextAlign::Left, 0}, {TextAlign::Center, 150 - width / 2}, {TextAlign::Right, 300 - width}}) {
        label->setAlign(align);
        EXPECT_NEAR(label->textBounds().x, left, 4) << enumName(align);
    }
    int changes = 0;
    const Subscription changed = TextBlock::anyChanged().subscribe([&](TextBlock& text) {
        ++changes;
        EXPECT_EQ(&text, label);
    });
    label->setAlign(TextAlign::Left);
    const auto firstInk = [&] {
        // Scans column by column from the left for a pixel more than half opaque; -1 means there
        // is none.
        DrawList list;
        list.begin({300, 200});
        label->draw(list, 1, nullptr);
        const Bitmap picture = paint(list);
        for (int x = 0; x < 300; ++x) {
            for (int y = 0; y < 200; ++y) {
                if (picture.color(x, y).a > 0.5f) return x;
            }
        }
        return -1;
    };
    const int before = firstInk();
    EXPECT_EQ(changes, 1);
    // The shift is made in the label's own letters, not in its text or settings. Drawing uses it
    // after lettersMoved(), and rebuild() lays the text out afresh and so drops it.
    for (Letter& letter : label->letters()) {
        for (Vec2& corner : letter.corners) corner.x += 40;
    }
    label->lettersMoved();
    EXPECT_NEAR(firstInk(), before + 40, 1);
    label->rebuild();
    EXPECT_EQ(firstInk(), before);
    EXPECT_EQ(changes, 2);
}

TEST_F(DrawnTextTest, MaterialsAddOutlineAndShadow) {
    label->setText("I");
    label->setFontSize(100);
    label->setColor(Color::white());
    Material& material = label->ownMaterial();
    const auto count = [&](const Color& wanted) {
        DrawList list;
        list.begin({300, 200});
        label->draw(list, 1, nullptr);
        const Bitmap picture = paint(list);
        int pixels = 0;
        for (int y = 0; y < 200; ++y) {
            // Exact equality leaves out blended pixels at the edges, so only fully covered ones
            // count.
            for (int x = 0; x < 300; ++x) pixels += picture.color(x, y) == wanted;
        }
        return pixels;
    };
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    const int face = count(Color::white());
    EXPECT_GT(face, 300);
    material.setNumber("_OutlineWidth", 0.5f);
    material.setColor("_OutlineColor", red);
    const int outline = count(red);
    EXPECT_GT(outline, 500);
    // The outline must not eat into the face, so the white count stays. Likewise the shadow lies
    // beneath the outline, and adding it leaves the red count as it was.
    EXPECT_EQ(count(Color::white()), face);
    EXPECT_EQ(count(blue), 0);
    material.enableKeyword("UNDERLAY_ON");
    material.setColor("_UnderlayColor", blue);
    material.setNumber("_UnderlayOffsetX", 2);
    EXPECT_GT(count(blue), 300);
    EXPECT_EQ(count(red), outline);
}

TEST_F(DrawnTextTest, ManyNewOutlinesComeWithTheNextFrames) {
    std::string text;
    // From '?' to '~' there are 64 characters, with neither a blank nor '<' among them, so each
    // gives a visible letter and none opens a tag.
    for (char character = '?'; character <= '~'; ++character) text += character;
    label->setText(text);
    label->ownMaterial().setNumber("_OutlineWidth", 0.5f);
    const auto drawn = [&](bool isStill) {
        GlyphCache::current().beginFrame(isStill);
        DrawList list;
        list.begin({300, 200});
        label->draw(list, 1, nullptr);
        // A quad takes six indices. With its outline a finished letter has two quads, so the whole
        // text is there at 128.
        return list.indices().size() / 6;
    };
    const std::size_t count = text.size();
    // Unless a frame is still, it brings only part of the missing glyphs. The limit of 10 makes a
    // stalled cache fail the test instead of looping forever.
    int frames = 1;
    while (drawn(false) < 2 * count && frames < 10) ++frames;
    EXPECT_GT(frames, 1);
    EXPECT_LT(frames, 10);
    label->setFontSize(29);
    // The new size needs new glyphs, so an ordinary frame is incomplete again, and the still one
    // after it has to bring all the rest.
    EXPECT_LT(drawn(false), 2 * count);
    EXPECT_EQ(drawn(true), 2 * count);
}

}  // namespace
}  // namespace engine
