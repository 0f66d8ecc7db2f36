/*
 * Checks what happens to labels and pictures: counting, bending, waving, greying when offline,
 * reuse through a pool, and fonts locked per language. The tests put nodes on an overlay canvas,
 * start an effect, let time pass where it is needed, and read the result from texts, letter
 * corners, colours or widths.
 */
#include <gtest/gtest.h>

#include "engine/assets/assets.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "support.h"
#include "ui/api/font_manager.h"
#include "ui/screens/no_internet_view.h"
#include "ui/screens/object_pool.h"
#include "ui/texts/text_counter_effect.h"
#include "ui/texts/text_looks.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using namespace Kestrova::Tillwick::Presentation;
using engine::Node;
using engine::Text;

namespace {

class Labels : public testing::Test, protected Screens {
protected:
    Labels() {
        canvas.add<engine::Canvas>().setMode(engine::CanvasMode::Overlay);
        canvas.setActive(true);
    }
    Text& Label(const std::string& text, Node* parent = nullptr) {
        Node& node = Node::create("Label", parent ? parent : &canvas);
        node.add<engine::RectTransform>().setSizeDelta({900, 200});
        auto& label = node.add<Text>();
        label.setText(text);
        label.setFontSize(90);
        return label;
    }

    Node& canvas = Node::create("Canvas");
};

TEST_F(Labels, CountFromTheOldValueToTheNewOne) {
    Node& counter = engine::instantiate(*engine::findTemplate("counter"), &canvas);
    auto& effect = *counter.get<UITextCounterEffect>();
    const auto shown = [&] { return counter.get<Text>()->text(); };
    int completed = 0;
    effect.OnCompleteAction() = [&] { ++completed; };
    // The second value is a difference: the count runs from 100 to 150 in about one second, so at
    // 0.5 s it shows about 125.
    effect.SetValues(100, 50);
    EXPECT_EQ(shown(), "x100");
    effect.Play();
    hand.wait(0.5);
    EXPECT_NEAR(std::stoi(shown().substr(1)), 125, 3);
    hand.wait(0.6);
    EXPECT_EQ(shown(), "x150");
    EXPECT_EQ(completed, 1);
    effect.SetValues(7, -3);
    effect.Play();
    hand.wait(0.5);
    effect.Interrupting();
    const std::string stopped = shown();
    hand.wait(1);
    EXPECT_EQ(shown(), stopped);
    // A difference of 0 still ends at x9. The callback served the first run only, so completed
    // stays at 1.
    effect.SetValues(9, 0);
    effect.Play();
    hand.wait(1.1);
    EXPECT_EQ(shown(), "x9");
    EXPECT_EQ(completed, 1) << "nobody has asked again";
}

TEST_F(Labels, BendAlongACurve) {
    Text& label = Label("Congratulations");
    label.setAlign(engine::TextAlign::Center);
    // Takes the lower corners of the first, middle and last letter: of 15 letters, index 7 is the
    // middle one. The text set later has 15 characters as well, so the indices still fit.
    const auto heights = [&] {
        const auto& letters = label.letters();
        return std::vector{letters[0].corners[0].y, letters[7].corners[0].y, letters.back().corners[0].y};
    };
    const auto straight = heights();
    auto& bend = label.node().add<InklineWarpText>();
    hand.wait(0.1);
    hand.savePicture("text_bent");
    EXPECT_NEAR(heights()[1], straight[1] + 50, 4);
    EXPECT_LT(heights()[0], straight[0] + 25);
    label.setText("Congratulation!");
    hand.wait(0.1);
    EXPECT_NEAR(heights()[1], straight[1] + 50, 4);
    // Switching off must restore the letters at once, as no time passes before the check.
    bend.setEnabled(false);
    EXPECT_EQ(heights()[1], straight[1]);
}

TEST_F(Labels, SwellInAWave) {
    Text& label = Label("ab");
    const auto size = [&] { return label.letters()[0].corners[1].y - label.letters()[0].corners[0].y; };
    const float resting = size();
    auto& wave = label.node().add<InklineWaveAnimation>();
    wave.Play(true);
    hand.wait(0.15);
    EXPECT_GT(size(), resting * 1.02f);
    // Stopping has to bring back the exact resting size at once, not at the end of the current
    // swell.
    wave.Play(false);
    EXPECT_EQ(size(), resting);
}

TEST_F(Labels, AndPicturesLoseTheirColourOffline) {
    Node& screen = Node::create("Screen", &canvas);
    Text& label = Label("Offline", &screen);
    label.setColor({1, 0, 0, 1});
    Node& marked = Node::create("Marked", &screen);
    marked.add<engine::RectTransform>();
    marked.add<engine::Image>();
    marked.add<IgnoreNoInternetGrayscale>();
    Node& inside = Node::create("Inside", &marked);
    inside.add<engine::RectTransform>();
    inside.add<engine::Image>();
    Node& view = engine::instantiate(*engine::findTemplate("offline_view"), &canvas);
    screen.setParent(&view);
    auto& connection = *view.get<NoInternetConnectionView>();
    for (int i = 0; i < 2; ++i) {
        connection.SetOffline(true);
        // Going offline twice must not store the grey as the colour to return to. The second round
        // of the loop checks that the first left nothing behind.
        connection.SetOffline(true);
        // Pure red has the weight 0.299 in the usual sum for grey, hence the same value in all
        // three channels.
        EXPECT_EQ(label.color(), (engine::Color{0.299f, 0.299f, 0.299f, 1}));
        // The mark covers only its own node: the picture below it still gets the material.
        EXPECT_TRUE(inside.get<engine::Image>()->material());
        EXPECT_FALSE(marked.get<engine::Image>()->material());
        connection.SetOffline(false);
        EXPECT_EQ(label.color(), (engine::Color{1, 0, 0, 1}));
        EXPECT_FALSE(inside.get<engine::Image>()->material());
    }
}

TEST_F(Labels, OfAPoolAreUsedAgain) {
    using Marrowtap::ObjectPool;
    for (const auto behaviour :
         {ObjectPool::PoolBehaviour::SceneNode, ObjectPool::PoolBehaviour::CanvasGroup}) {
        ObjectPool pool(*engine::findTemplate("counter"), 1, &ObjectPool::CreatePoolContainer(&canvas),
                        behaviour);
        // Starts as the opposite of what is expected, so the check passes only if GetObject writes
        // it. The pool was made with one copy, which the first call hands out.
        bool isNew = true;
        Node& first = pool.GetObject(&canvas, &isNew);
        EXPECT_FALSE(isNew);
        EXPECT_TRUE(first.isActive());
        Node& second = pool.GetObject(&canvas, &isNew);
        EXPECT_TRUE(isNew);
        pool.ReturnObjectToPool(&second);
        // Returned twice, second is kept once: the calls below give first, then second, then a new
        // copy. The last one returned comes out first.
        pool.ReturnObjectToPool(&second);
        pool.ReturnObjectToPool(&first);
        EXPECT_FALSE(first.isActive());
        EXPECT_EQ(&pool.GetObject(&canvas), &first);
        EXPECT_EQ(&pool.GetObject(&canvas), &second);
        pool.GetObject(&canvas, &isNew);
        EXPECT_TRUE(isNew);
    }
}

TEST_F(Labels, TakeTheFontOfALanguageAsLongAsSomebodyNeedsIt) {
    Tillwick::FontManager fonts({{"th", "thai"}});
    const auto width = [&] {
        Text& label = Label("ภาษาไทย");
        // One without letters of other scripts, and without others to help it out.
        label.setFont(engine::Assets::current().find<engine::Font>("symbols"));
        return label.preferredWidth();
    };
    const float unreadable = width();
    fonts.LockFontAsync("th").forget();
    // Locks are counted: after two for th, one unlock changes nothing. The pool of fonts has no
    // entry for de, and locking it must do no harm.
    fonts.LockFontAsync("th").forget();
    fonts.LockFontAsync("de").forget();
    const float readable = width();
    EXPECT_NE(readable, unreadable);
    fonts.UnlockFont("th");
    EXPECT_EQ(width(), readable) << "one still needs it";
    // After the replacement and one more unlock nothing holds the font, and the width falls back
    // to the first one.
    fonts.ReplaceFontAsync("en", "th").forget();
    fonts.UnlockFont("th");
    EXPECT_EQ(width(), unreadable);
}

}  // namespace
