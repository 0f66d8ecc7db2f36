/*
 * Builds canvases, layouts, controls and scrolling lists as nodes and then touches them the way a
 * player would. UiTest sets up a camera, an input module and one canvas, on which the tests hang
 * boxes and images. Hand and Input feed in touches and keys, session steps carry them to the
 * components, and listeners write what they hear into lists that are compared in order. Places are
 * counted from the middle of the screen, and what is fed straight into Input needs a session step
 * before its effect is checked.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "engine/base/session.h"
#include "engine/draw/camera.h"
#include "engine/draw/image.h"
#include "engine/draw/screen.h"
#include "engine/draw/sorting.h"
#include "engine/input/collider.h"
#include "engine/input/input.h"
#include "engine/input/input_module.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene.h"
#include "engine/tween/glide.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/layout.h"
#include "engine/ui/paged_view.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_input.h"
#include "engine/ui/toggle.h"
#include "support/hand.h"

namespace engine {
namespace {

using testing::ElementsAre;

// The distances of both corners are added up, so the rectangles may differ by less than 0.01 in
// total, which leaves room for rounding in the canvas scale but not for a wrong place or size.
void expectNear(const Rect& actual, const Rect& expected) {
    EXPECT_LT((actual.min() - expected.min()).length() + (actual.max() - expected.max()).length(), 0.01);
}

class UiTest : public testing::Test {
protected:
    UiTest() {
        Node& eye = Node::create("Camera");
        eye.setTag("MainCamera");
        camera = &eye.add<Camera>();
        // Half of 1920 at 100 canvas units to a world unit. The tests of world places count on
        // this: a press at x = 10 must come out as 0.1.
        camera->setHalfHeight(9.6f);
        Node::create("Input").add<InputModule>();
        screen = &Node::create("Screen");
        screen->add<Canvas>();
    }

    // The place is counted from the middle of the parent. A bare box has nothing to draw and is no
    // target for touches, which suits parents and layout items.
    static Node& addBox(Node& parent, const std::string& name, Vec2 size = {100, 100}, Vec2 place = {}) {
        Node& node = Node::create(name, &parent);
        auto& rectangle = node.add<RectTransform>();
        rectangle.setSizeDelta(size);
        rectangle.setAnchoredPosition(place);
        return node;
    }
    // The Image makes the box something to touch; controls and event handlers in these tests sit
    // on such nodes.
    static Node& addImage(Node& parent, const std::string& name, Vec2 size = {100, 100}, Vec2 place = {}) {
        Node& node = addBox(parent, name, size, place);
        node.add<Image>();
        return node;
    }
    // Lists the topmost hit first. The point is in pixels, so it equals canvas units only while
    // the canvas scale is 1, as on a screen of 1080 by 1920.
    static std::vector<std::string> hitsAt(Vec2 point) {
        std::vector<std::string> names;
        for (const PointerHit& hit : uiHits(Screen::current().size() / 2 + point))
            names.push_back(hit.node->name());
        return names;
    }

    // Declared first, so it stands before Hand and the nodes made in the constructor, and is
    // destroyed after the other members.
    Session session;
    Hand hand;
    Camera* camera;
    Node* screen;
    std::vector<std::string> heard;
};

// Canvases

TEST_F(UiTest, CanvasesShowTheReferenceSizeOnEveryScreen) {
    // The reference of 1080 by 1920 must fit as a whole, so the smaller of the two scales wins and
    // the other side grows. For 1536 by 2048 the scales are 1.42 and 1.067; the second gives 1536
    // / 1.067 = 1440 units of width.
    const struct {
        Vec2 pixels, units;
    } screens[] = {{{1080, 1920}, {1080, 1920}},
                   {{540, 960}, {1080, 1920}},
                   {{1080, 2340}, {1080, 2340}},
                   {{1536, 2048}, {1440, 1920}}};
    for (const auto& [pixels, units] : screens) {
        Screen::current().setSize(pixels);
        session.step();
        EXPECT_EQ(screen->rectangle()->rect().size(), units);
        Vec3 corners[4];
        screen->rectangle()->worldCorners(corners);
        // Corner 2 is the upper right one, so it has to land on the full pixel size.
        EXPECT_NEAR(camera->worldToScreen(corners[2]).x, pixels.x, 0.01);
        EXPECT_NEAR(camera->worldToScreen(corners[2]).y, pixels.y, 0.01);
        EXPECT_NEAR(screen->position().x, 0, 0.01);  // the middle of the screen is the camera's place
    }
    screen->get<Canvas>()->setMode(CanvasMode::Overlay);  // world units are pixels
    // The loop has left the screen at 1536 by 2048, and this is half of it.
    EXPECT_EQ(screen->position(), Vec3(768, 1024));

    // A notch of 128 pixels at the top.
    Screen::current().setSafeArea({0, 0, 1536, 1920});
    // At a scale of 1.067 the 1920 safe pixels are 1800 units high, counted up from the lower edge
    // at -960.
    expectNear(screen->get<Canvas>()->safeArea(), {-720, -960, 1440, 1800});
    Node& box = addBox(*screen, "Box", {100, 100}, {300, 0});
    // 300 units to the right are 320 pixels and 60 units up are 64. The other way round, the
    // middle of the screen lies 300 units to the left of the box.
    EXPECT_EQ(Canvas::toScreen(box, {0, 60}), Vec2(768 + 320, 1024 + 64));
    EXPECT_EQ(Canvas::fromScreen(box, {768, 1024}), Vec2(-300, 0));
    expectNear(Canvas::placeIn(*screen, *box.rectangle()), {250, -50, 100, 100});
}

TEST_F(UiTest, WhatHasShrunkToNothingIsNotTouched) {
    Node& bubble = addImage(*screen, "Bubble");
    EXPECT_EQ(hitsAt({300, 0}), std::vector<std::string>());
    // A scale of zero has no inverse, so no screen point can be brought into the bubble's own
    // space. Neither its own place nor one far away may count as a hit.
    bubble.setLocalScale({0, 0, 1});
    EXPECT_EQ(hitsAt({0, 0}), std::vector<std::string>());
    EXPECT_EQ(hitsAt({300, 0}), std::vector<std::string>());
}

TEST_F(UiTest, WhatIsDrawnLastIsTouchedFirst) {
    SortingLayers::current().set({"Default", "Popups"});
    Node& back = addImage(*screen, "Back");
    addImage(back, "Child");
    addImage(*screen, "Front");
    // Children are drawn over their parent and later siblings over earlier ones; hits come in the
    // opposite order.
    EXPECT_THAT(hitsAt({}), ElementsAre("Front", "Child", "Back"));

    // A nested canvas keeps its order while the override is off; it counts only while it is on.
    auto& canvas = back.add<Canvas>();
    canvas.setSortingLayer("Popups");
    EXPECT_THAT(hitsAt({}), ElementsAre("Front", "Child", "Back"));
    canvas.setOverridesSorting(true);
    // Popups comes after Default in the layers, so Back now lies over Front and takes its child
    // along.
    EXPECT_THAT(hitsAt({}), ElementsAre("Child", "Back", "Front"));

    // An invisible group still takes touches, one that doesn't block lets them through.
    auto& group = back.add<CanvasGroup>();
    group.setAlpha(0);
    EXPECT_EQ(hitsAt({}).size(), 3u);
    group.setBlocksTouches(false);
    EXPECT_THAT(hitsAt({}), ElementsAre("Front"));
}

TEST_F(UiTest, MasksCutOffWhatReachesOut) {
    Node& window = addBox(*screen, "Window");
    window.add<RectMask>();
    addImage(window, "Wide", {400, 100});
    // The window ends 50 units from its middle. At 40 the image is hit, at 60 it is cut off
    // although it reaches out to 200.
    EXPECT_THAT(hitsAt({40, 0}), ElementsAre("Wide"));
    EXPECT_THAT(hitsAt({60, 0}), ElementsAre());
}

// Layout

TEST_F(UiTest, GroupsPlaceTheirActiveChildren) {
    Node& row = addBox(*screen, "Row", {500, 100});
    auto& group = row.add<HorizontalGroup>();
    group.setSpacing(-10);
    // The order is left, right, top, bottom: 20 on the left and 30 at the top.
    group.setPadding({20, 0, 30, 0});
    Node& first = addBox(row, "First");
    Node& second = addBox(row, "Second");
    Node& third = addBox(row, "Third", {50, 50});
    // Measures a child's left edge from the row's left edge, which is 250 units, half the row's
    // width, from its middle.
    const auto left = [&](Node& node) { return node.localPosition().x + node.rectangle()->rect().x + 250; };
    layout::updateAll();
    EXPECT_EQ(left(first), 20);
    // 20 + 100 - 10 = 110, and 110 + 100 - 10 = 200: negative spacing makes neighbours overlap.
    EXPECT_EQ(left(second), 110);
    EXPECT_EQ(left(third), 200);
    EXPECT_EQ(third.localPosition().y, 50 - 30 - 25);

    second.setActive(false);
    third.setAsFirstSibling();
    session.step();
    // The inactive child takes neither room nor spacing, so First follows at 20 + 50 - 10 = 60.
    EXPECT_EQ(left(third), 20);
    EXPECT_EQ(left(first), 60);

    group.setChildAlignment(Alignment::MiddleRight);
    group.setSizesChildWidth(true);
    first.add<LayoutElement>().setPreferredWidth(200);
    layout::rebuild(*row.rectangle());
    EXPECT_EQ(first.rectangle()->width(), 200);
    // First is now the last in the row, and with no padding on the right its edge meets the end of
    // the row.
    EXPECT_EQ(left(first) + 200, 500);
}

TEST_F(UiTest, GridsFillRowsFromTheUpperLeft) {
    Node& board = addBox(*screen, "Board", {340, 300});
    auto& grid = board.add<GridGroup>();
    grid.setCellSize({100, 50});
    grid.setSpacing({20, 10});
    for (int i = 0; i < 5; ++i) addBox(board, std::to_string(i));
    layout::updateAll();
    // Three cells and two gaps, 3 * 100 + 2 * 20, fill the 340 units exactly; an exact fit must
    // not lose a column.
    EXPECT_EQ(grid.columns(), 3);
    // Child 4 sits in the second column of the second row: one cell and gap in from the upper left
    // corner, then half a cell to its middle.
    EXPECT_EQ(board.child(4)->localPosition(), Vec3(-170 + 120 + 50, 150 - 60 - 25));
    grid.setColumns(1);
    board.add<SizeFitter>().setFitsHeight(true);
    layout::updateAll();
    EXPECT_EQ(board.rectangle()->height(), 5 * 50 + 4 * 10);
}

TEST_F(UiTest, LayoutMayBeForcedFromItsOwnHooks) {
    // Whoever hears of its new size reads the places of its neighbours at once.
    struct Reader : Component {
        void rectangleChanged() override {
            // Asks for a layout while one is under way. This must not recurse without end or raise
            // the hook again: one change of height, from 100 to 120, is one call.
            layout::updateAll();
            ++calls;
        }
        int calls = 0;
    };
    Node& column = addBox(*screen, "Column", {100, 400});
    column.add<VerticalGroup>().setSizesChildHeight(true);
    Node& first = addBox(column, "First");
    first.add<LayoutElement>().setPreferredHeight(120);
    auto& reader = first.add<Reader>();
    Node& second = addBox(column, "Second");
    second.add<LayoutElement>().setPreferredHeight(60);
    layout::updateAll();
    EXPECT_EQ(reader.calls, 1);
    EXPECT_EQ(second.localPosition().y, 200 - 120 - 30);
}

// Controls

TEST_F(UiTest, ButtonsRaiseWhatSceneDataHasBoundThenWhatCodeAdded) {
    Node& node = addImage(*screen, "Play");
    auto& button = node.add<Button>();
    button.onClick.bound.calls.push_back({&node, Node::staticType().findOperation("setActive"), true, 1, ""});
    button.onClick.add([&] { heard.push_back("first"); });
    button.onClick.add([&] {
        heard.push_back("second");
        // Takes away the listeners added by code while they are being called, so "third" is not
        // reached any more. The bound call stays.
        button.onClick.removeAll();
    });
    button.onClick.add([&] { heard.push_back("third"); });
    hand.tap("Play");
    EXPECT_THAT(heard, ElementsAre("first", "second"));
    EXPECT_EQ(button.onClick.bound.calls.size(), 1u);

    button.onClick.add([&] { heard.push_back("again"); });
    // Neither a tap nor a direct press() gets through while the button is off, and a group above
    // it that is off has the same effect, so nothing is added to the two entries.
    button.setInteractable(false);
    hand.tap("Play");
    button.press();
    button.setInteractable(true);
    screen->add<CanvasGroup>().setInteractable(false);
    hand.tap("Play");
    EXPECT_EQ(heard.size(), 2u);
    screen->get<CanvasGroup>()->setInteractable(true);
    hand.tap("Play");
    EXPECT_EQ(heard.back(), "again");
}

TEST_F(UiTest, SlidersKeepToTheirRange) {
    auto& slider = addImage(*screen, "Volume", {400, 50}).add<Slider>();
    std::vector<float> values;
    slider.onChanged.add([&](float value) { values.push_back(value); });
    slider.setRange(0, 0);
    // An empty range must give 0 instead of dividing by its width.
    EXPECT_EQ(slider.normalizedValue(), 0);
    slider.setRange(0, 10);
    slider.setWholeNumbers(true);
    slider.setValue(3.4f);
    slider.setValue(99);
    slider.setSilently(5);
    slider.setValue(NAN);
    // 3.4 is rounded to 3, 99 is held at 10 and NAN falls back to the lower end. The silent 5
    // changes the value but isn't heard.
    EXPECT_THAT(values, ElementsAre(3, 10, 0));
    hand.press({-190, 0});
    hand.moveTo({90, 300});  // also outside of itself
    hand.release();
    // The slider runs from -200 to 200, so 90 is 290 / 400 = 0.725 of the way, which is 7.25 and
    // rounds to 7.
    EXPECT_EQ(slider.value(), 7);
}

TEST_F(UiTest, OneToggleOfAGroupIsOn) {
    auto& group = screen->add<ToggleGroup>();
    Toggle* toggles[3];
    for (int i = 0; i < 3; ++i) {
        const std::string name = std::to_string(i);
        toggles[i] = &addImage(*screen, name, {100, 100}, {static_cast<float>(i) * 200, 0}).add<Toggle>();
        toggles[i]->setGroup(&group);
        toggles[i]->onChanged.add([this, name](bool on) { heard.push_back(name + (on ? " on" : " off")); });
    }
    EXPECT_FALSE(group.isAnyOn());
    hand.tap("0");
    hand.tap("2");
    hand.tap("2");  // stays on
    // The old toggle goes off before the new one comes on, so a listener doesn't hear of two that
    // are on.
    EXPECT_THAT(heard, ElementsAre("0 on", "0 off", "2 on"));
    // The group still follows a silent change; only the listeners are left out.
    toggles[1]->setSilently(true);
    EXPECT_EQ(group.on(), toggles[1]);
    EXPECT_EQ(heard.size(), 3u);
}

TEST_F(UiTest, TextInputsTakeWhatFits) {
    auto& input = addImage(*screen, "Input").add<TextInput>();
    // The limit counts characters, not bytes: "Łąki" is four of them but six bytes in UTF-8. A
    // limit of 0 means none. A minus counts only at the start and a decimal keeps only its first
    // point.
    const struct {
        TextInputKind kind;
        int limit;
        const char *typed, *taken;
    } cases[] = {{TextInputKind::Any, 4, "Łąki!", "Łąki"},
                 {TextInputKind::Any, 0, "a\nb", "ab"},
                 {TextInputKind::Integer, 0, "-1.2-3x", "-123"},
                 {TextInputKind::Decimal, 0, "1.2.5", "1.25"}};
    for (const auto& [kind, limit, typed, taken] : cases) {
        input.setSilently("");
        input.setKind(kind);
        input.setCharacterLimit(limit);
        hand.tap("Input");
        hand.type(typed);
        EXPECT_EQ(input.text(), taken);
    }
    input.setKind(TextInputKind::Any);
    input.onEndEdit.add([this](const std::string& text) { heard.push_back(text); });
    // Returning 0 drops the character.
    input.setFilter([](const std::string&, int, char32_t typed) { return typed == U' ' ? 0 : typed; });
    // With everything selected, the first typed character replaces the text left by the last case.
    input.selectAll();
    hand.type("a b");
    // A tap elsewhere ends the edit and raises onEndEdit once; the "c" typed afterwards goes
    // nowhere.
    hand.tap({400, 400});
    EXPECT_FALSE(input.isFocused());
    hand.type("c");
    EXPECT_THAT(heard, ElementsAre("ab"));
}

TEST_F(UiTest, KeysReachWhatAFingerCouldTouch) {
    auto& field = addImage(*screen, "Field").add<TextInput>();
    for (const auto& [name, y] : {std::pair("Covered", -200.f), std::pair("Free", -400.f)}) {
        addImage(*screen, name, {100, 100}, {0, y}).add<Button>().onClick.add([this, name] {
            heard.emplace_back(name);
        });
    }
    // Drawn last, so it lies over "Covered" and keeps fingers, and therefore keys, away from it.
    addImage(*screen, "Window", {300, 100}, {0, -200});
    field.focus();
    Input& keys = Input::current();
    keys.pressKey(Key::Back);
    session.step();
    EXPECT_FALSE(field.isFocused());
    // The field has used up the key by giving up its focus, so the game must not also go back.
    EXPECT_FALSE(keys.wasBackPressed());
    field.focus();
    // Next moves on from the field past the covered button to "Free", and Submit presses it.
    for (const Key key : {Key::Next, Key::Submit}) {
        keys.pressKey(key);
        session.step();
    }
    EXPECT_THAT(heard, ElementsAre("Free"));
}

// Lists

class ScrollTest : public UiTest {
protected:
    ScrollTest() {
        Node& list = addImage(*screen, "List", {400, 600});
        view = &list.add<ScrollView>();
        Node& rows = addBox(list, "Rows", {400, 3000});
        // Pivot and anchors at the top make an offset of 0 the start of the list. With 3000 units
        // of rows in a view of 600 the offset runs to 2400.
        rows.rectangle()->setPivot({0.5f, 1});
        rows.rectangle()->setAnchorMin({0.5f, 1});
        rows.rectangle()->setAnchorMax({0.5f, 1});
        rows.rectangle()->setAnchoredPosition({});
        view->setContent(rows.rectangle());
    }
    ScrollView* view;
};

TEST_F(ScrollTest, FlicksRunOutAndStandStill) {
    std::vector<float> positions;
    view->onChanged.add([&](Vec2 position) { positions.push_back(position.y); });
    EXPECT_EQ(view->normalizedPosition().y, 1);
    hand.drag({0, -200}, {0, 200}, 0.1);
    EXPECT_GT(view->velocity().y, 1000);
    hand.wait(8);
    EXPECT_EQ(view->velocity(), Vec2());
    EXPECT_GT(view->contentOffset().y, 700);
    // The position falls from 1 at the top towards 0. Read backwards it must rise, so the flick
    // never turned round on its way.
    EXPECT_TRUE(std::is_sorted(positions.rbegin(), positions.rend()));

    const std::size_t before = positions.size();
    // Moves the content past the view's back; onChanged has to notice that too.
    glide::moveAnchoredY(*view->content(), 100, 0.1f);
    hand.wait(0.2);
    EXPECT_GT(positions.size(), before);
    Input::current().move(Screen::current().size() / 2);
    Input::current().turnWheel(-1);
    session.step();
    // The glide has left the content at 100, and one notch of the wheel adds 120.
    EXPECT_EQ(view->contentOffset().y, 220);
    view->setVerticalPosition(0);
    EXPECT_EQ(view->contentOffset().y, 2400);
    EXPECT_NEAR(positions.back(), 0, 1e-6);
}

TEST_F(ScrollTest, PulledPastAnEndItComesBack) {
    hand.press({0, 250});
    hand.moveTo({0, -550}, 0.5);
    // The finger pulls 800 units past the start, but the content follows with growing reluctance
    // and stays within one view height.
    EXPECT_LT(view->contentOffset().y, -200);
    EXPECT_GT(view->contentOffset().y, -600);
    hand.release();
    hand.wait(2);
    EXPECT_NEAR(view->contentOffset().y, 0, 0.01);
    EXPECT_EQ(view->velocity(), Vec2());
}

TEST_F(ScrollTest, ADragTakesTheTouchFromAButtonInside) {
    Node& row = addImage(view->content()->node(), "Row");
    // The content is 3000 high, so 1300 above its middle is 200 below its top and within the view.
    row.rectangle()->setAnchoredPosition({0, 1300});
    auto& button = row.add<Button>();
    button.onClick.add([this] { heard.push_back("tapped"); });
    hand.press("Row");
    EXPECT_TRUE(button.isHeld());
    // Far enough to start a scroll, which takes the press from the button, so the release is no
    // click.
    hand.moveTo(Hand::placeOf("Row") + Vec2{0, 60});
    EXPECT_FALSE(button.isHeld());
    hand.release();
    EXPECT_TRUE(heard.empty());
    hand.wait(5);
    hand.tap("Row");
    EXPECT_THAT(heard, ElementsAre("tapped"));
}

TEST_F(ScrollTest, ListsKeepOnlyTheCellsInView) {
    auto& list = view->content()->node().add<RecyclingList>();
    Node& cell = addBox(*screen, "Cell", {400, 100});
    cell.setActive(false);
    std::vector<int> filled;
    const auto fill = [&](int index, Node&) { filled.push_back(index); };
    list.generate(&cell, 1000, fill);
    // Six cells of 100 fill the 600 units of the view.
    EXPECT_THAT(filled, ElementsAre(0, 1, 2, 3, 4, 5));
    EXPECT_EQ(list.contentHeight(), 100000);

    filled.clear();
    list.jumpTo(500, ListPlace::Center);
    // Above and below the centred cell there are 250 units each, two and a half cells, so three on
    // either side are at least partly in view.
    EXPECT_THAT(filled, ElementsAre(497, 498, 499, 500, 501, 502, 503));
    EXPECT_LE(view->content()->node().childCount(), 7);
    EXPECT_EQ(view->viewport().node().worldToLocal(list.cell(500)->position()).y, 0);

    // Each fill undoes the last, also from inside of one.
    filled.clear();
    list.jumpTo(999, ListPlace::OnScreen);
    EXPECT_EQ(list.lastIndex(), 999);
    // Index 1 starts a new list in the middle of the fill. The outer fill must then stop instead
    // of adding its third cell.
    list.generate(&cell, 3, [&](int index, Node&) {
        if (index == 1) list.generate(&cell, 2, fill);
    });
    EXPECT_EQ(list.cells().size(), 2u);
    list.clear();
    EXPECT_EQ(list.firstIndex(), -1);
}

TEST_F(ScrollTest, PagesRestInTheMiddle) {
    struct Follower : Component, PageFollower {
        void setCentred(float share) override { centred = share; }
        // A value outside of 0 to 1 shows whether the page was told at all.
        float centred = -1;
    };
    view->setHorizontal(true);
    view->setVertical(false);
    Node& content = view->content()->node();
    content.rectangle()->setSizeDelta({2000, 600});
    std::vector<Follower*> followers;
    for (int i = 0; i < 5; ++i) {
        Node& page = addBox(content, std::to_string(i), {400, 600}, {static_cast<float>(i) * 400 - 800, 0});
        followers.push_back(&page.add<Follower>());
    }
    auto& pages = view->node().add<PagedView>();
    pages.setStartPage(3);
    pages.initialize();
    EXPECT_EQ(pages.currentPage(), 3);
    EXPECT_EQ(followers[3]->centred, 1);
    EXPECT_EQ(followers[1]->centred, 0);
    hand.drag({0, 0}, {100, 0}, 0.1);  // a flick to the page before, which isn't the nearest yet
    hand.wait(1);
    // 100 units are only a quarter of a page, so page 3 is still the nearest; the speed of the
    // flick decides.
    EXPECT_EQ(pages.currentPage(), 2);
    EXPECT_EQ(followers[2]->centred, 1);
}

// Input

class Ear : public Component,
            public PointerDownHandler,
            public PointerUpHandler,
            public PointerClickHandler,
            public PointerHoverHandler,
            public DragHandler {
public:
    void pointerDown(const PointerEvent&) override { heard += "down "; }
    void pointerUp(const PointerEvent&) override { heard += "up "; }
    void pointerClick(const PointerEvent&) override { heard += "click "; }
    void pointerExit(const PointerEvent&) override { heard += "exit "; }
    void dragBegan(const PointerEvent& event) override { heard += "begin "; }
    void dragged(const PointerEvent&) override {
        // A drag may last any number of frames, so a run of them is noted once.
        if (!heard.ends_with("drag ")) heard += "drag ";
    }
    void dragEnded(const PointerEvent& event) override {
        heard += "end ";
        pressedAt = event.worldPressPosition();
    }
    std::string heard;
    Vec3 pressedAt;
};

TEST_F(UiTest, WhoTookThePressGetsDragAndRelease) {
    auto& ear = addImage(*screen, "Ear").add<Ear>();
    hand.tap("Ear");
    EXPECT_EQ(ear.heard, "down up click exit ");
    ear.heard.clear();
    hand.drag({10, 0}, {500, 700});
    // The press stays with the ear after the finger has left it, and a drag ends without a click.
    EXPECT_EQ(ear.heard, "down exit begin drag up end ");
    EXPECT_NEAR(ear.pressedAt.x, 0.1, 1e-4);
}

TEST_F(UiTest, LosingTheFocusLetsGo) {
    auto& ear = addImage(*screen, "Ear").add<Ear>();
    hand.press("Ear");
    hand.moveTo({0, 40});
    MainLoop::current().setFocused(false);
    session.step();
    // The lost focus ends press and drag without a click, as if the finger had been lifted.
    EXPECT_EQ(ear.heard, "down begin drag up end exit ");
    MainLoop::current().setFocused(true);
    hand.release();
    ear.heard.clear();
    hand.tap("Ear");
    EXPECT_EQ(ear.heard, "down up click exit ");
}

TEST_F(UiTest, AClickMayEndTheWholeScene) {
    auto& button = addImage(*screen, "Leave").add<Button>();
    button.onClick.add([] {
        // This destroys the button, its canvas and the input module while the click is still being
        // handed on, and the hand must be able to finish its tap.
        for (Node* root : Scene::current().roots()) root->destroy();
    });
    hand.tap("Leave");
    EXPECT_TRUE(Scene::current().roots().empty());
}

TEST_F(UiTest, CollidersHearOfTouchesEvenUnderTheUi) {
    const auto add = [](const char* name, float z) -> Ear& {
        Node& node = Node::create(name);
        node.setLocalPosition({0, 0, z});
        node.add<BoxCollider>().setSize({2, 2});
        return node.add<Ear>();
    };
    Ear &far = add("Far", 5), &near = add("Near", 1);
    addImage(*screen, "Cover", {1080, 1920});
    hand.tap({50, 50});
    // The cover has no handlers, so the touch goes through to the colliders, where only the nearer
    // one gets it. 50 units are 0.5 in the world, inside both boxes, which reach 1 from their
    // middle.
    EXPECT_EQ(near.heard, "down up click exit ");
    EXPECT_EQ(far.heard, "");
    EXPECT_EQ(collidersAt({0.5f, 0.5f}).size(), 2u);
    EXPECT_EQ(collidersAt({1.5f, 0}).size(), 0u);
}

TEST_F(UiTest, EachPhaseOfATouchLastsAFrame) {
    Input& input = Input::current();
    const auto phases = [&] {
        std::string text;
        for (const Touch& touch : input.touches())
            text += std::to_string(touch.finger) + enumName(touch.phase) + " ";
        return text;
    };
    std::vector<std::string> seen;
    // All of it between two frames, as on a slow machine.
    input.press({10, 10});
    input.move({20, 10});
    input.release();
    // Pointer 7 is reported as finger 1, the next free number, not by its own.
    input.press({50, 50}, 7);
    input.pressKey(Key::Back);
    for (int i = 0; i < 5; ++i) {
        session.step();
        seen.push_back(phases() + (input.isButtonHeld() ? "held " : "") +
                       (input.wasBackPressed() ? "back" : ""));
    }
    // Finger 0 went through press, move and release before the first step, yet each phase gets a
    // frame of its own, so a quick tap isn't lost. The back key lasts one frame.
    EXPECT_THAT(seen, ElementsAre("0Began 1Began held back", "0Moved 1Stationary held ",
                                  "0Ended 1Stationary held ", "1Stationary held ", "1Stationary held "));
    MainLoop::current().setFocused(false);
    session.step();
    EXPECT_EQ(phases(), "1Cancelled ");
}

}  // namespace
}  // namespace engine
