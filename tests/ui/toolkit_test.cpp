/*
 * Checks the building blocks of the interface, from node pools, lists and safe areas to short
 * animations, touch input and a ranking whose own row stays in sight. The tests build nodes or
 * templates, move time on by session steps or the hand, and compare positions, scales and names
 * with values that follow from the sizes. Pool tests read the order of a container's children as a
 * string; ranking tests read where the own row is from its parent. The fixture does not call
 * Begin, so tests that need services or popups do it themselves.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "ads/api/ads_feature.h"
#include "engine/anim/clip.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/draw/mesh.h"
#include "engine/draw/screen.h"
#include "engine/input/input.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene.h"
#include "engine/tween/glide.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/scroll_view.h"
#include "support.h"
#include "ui/api/popup_id.h"
#include "ui/toolkit/animations_utils.h"
#include "ui/toolkit/fireworks_system_fx.h"
#include "ui/toolkit/image_shapes.h"
#include "ui/toolkit/layout_helpers.h"
#include "ui/toolkit/object_pools.h"
#include "ui/toolkit/pooled_scrollers.h"
#include "ui/toolkit/safe_area.h"
#include "ui/toolkit/sticky_scroller.h"
#include "ui/toolkit/ui_event_animations.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using namespace Kestrova::Tillwick::Presentation;
using engine::Node;
using engine::Vec2;
using testing::ElementsAre;

namespace {

class Toolkit : public testing::Test, protected Screens {
protected:
    Toolkit() {
        auto& camera = Node::create("Camera").add<engine::Camera>();
        camera.node().setTag("MainCamera");
        canvas = &Node::create("Canvas");
        canvas->add<engine::Canvas>();
    }
    Node& AddBox(const std::string& name, Vec2 size = {100, 100}, Node* parent = nullptr) {
        Node& node = Node::create(name, parent ? parent : canvas);
        node.add<engine::RectTransform>().setSizeDelta(size);
        return node;
    }
    Node* canvas;
};

// The children of a pool's container in their order: those in use by the numbers that they were given.
class PoolTest : public Toolkit {
protected:
    // An active child adds its name and a space, an inactive one "- ". Two copies in use with a
    // free one after them read "4 5 - ".
    std::string Seen() const {
        std::string seen;
        for (const Node* child : container.children()) seen += child->isActive() ? child->name() + " " : "- ";
        return seen;
    }
    // The pool calls this for a copy it is about to hand out. The check demands that the copy is
    // still off then, so it is never seen with an old number.
    static void Number(Node& node, int index) {
        EXPECT_FALSE(node.isActive());
        node.setName(std::to_string(index));
    }
    // Declared before the pool because members are built in this order and the pool takes both.
    Node &container = Node::create("Container"), &row = Node::create("Row");
    UI::ContinuousObjectPool pool{container, row, Number};
};

TEST_F(PoolTest, KeepsTheCopiesInUseTogetherAndInOrder) {
    pool.GetAfterLast(5);
    pool.GetAfterLast(6);
    pool.GetBeforeFirst(4);
    pool.GetAfterLast(7);
    EXPECT_EQ(Seen(), "4 5 6 7 ");
    pool.ReturnFirst();
    // Takes the copy that 4 has just freed and moves it from the front to the end. No "- " is left
    // in the string, so no fifth copy was made.
    pool.GetAfterLast(8);
    EXPECT_EQ(Seen(), "5 6 7 8 ");
    pool.ReturnLast();
    pool.GetBeforeFirst(4);
    EXPECT_EQ(Seen(), "4 5 6 7 ");
    // Child 1 is the copy numbered 5. It moves behind those in use, which keeps them side by side
    // at 0 to 2, hence the last taken index of 2.
    pool.ReturnInTheMiddle(*container.child(1));
    EXPECT_EQ(Seen(), "4 6 7 - ");
    EXPECT_EQ(pool.LastTakenIndex(), 2);
    pool.ReturnAll();
    // With nothing in use, a copy taken before the first comes from the far end of the container,
    // which leaves room in front of it for more.
    pool.GetBeforeFirst(1);
    EXPECT_EQ(Seen(), "- - - 1 ");
    EXPECT_EQ(pool.Capacity(), 4);
    // The number is a total, not an addition: two copies join the four, and with one in use five
    // are free.
    pool.Prewarm(6);
    EXPECT_EQ(Seen(), "- - - 1 - - ");
    EXPECT_EQ(pool.FreeCount(), 5);
}

TEST_F(PoolTest, LosesWhatOthersDestroy) {
    for (int i = 0; i < 4; ++i) pool.GetAfterLast(i);
    container.child(0)->destroy();
    // This call is used up by the destroyed copy 0, so 1 stays in use and the capacity drops to 3.
    pool.ReturnFirst();
    EXPECT_EQ(pool.Capacity(), 3);
    pool.ReturnLast();
    // After ReturnLast, child 2 is the free copy that was 3. With it destroyed, the next call has
    // to make a new one.
    container.child(2)->destroy();
    pool.GetAfterLast(3);
    EXPECT_EQ(Seen(), "1 2 3 ");
    pool.ReturnAll();
    // Allowed only because ReturnAll came first; a pool with copies in use refuses to be cleared.
    pool.Clear();
    EXPECT_EQ(container.childCount(), 0);
}

TEST_F(PoolTest, RefusesWhatItCannotDo) {
    // Gives the message of the engine error that the call throws, or "done" when it throws none.
    // Other exceptions pass through and fail the test.
    const auto refuses = [](const std::function<void()>& call) {
        try {
            call();
        } catch (const engine::Error& error) {
            return error.message();
        }
        return std::string("done");
    };
    EXPECT_EQ(refuses([&] { pool.ReturnFirst(); }), "Nothing is instantiated.");
    pool.GetAfterLast(1);
    // The row is the template that copies are made from, not a copy, so the pool rejects it.
    EXPECT_EQ(refuses([&] { pool.ReturnInTheMiddle(row); }), "Not from pool.");
    EXPECT_EQ(refuses([&] { pool.Clear(); }), "Before clear all instances should be returned for Row");

    UI::SceneNodesPool loose(container, row);
    Node& first = loose.Get();
    loose.Get();
    EXPECT_EQ(refuses([&] { loose.Return(row); }), "Game object in not in pool.");
    EXPECT_EQ(refuses([&] { loose.Clear(); }), "Before clear all instances should be returned");
    // One of the two copies is still out, so the next Get can return this very node only by using
    // it again.
    loose.Return(first);
    EXPECT_EQ(&loose.Get(), &first);
}

TEST_F(Toolkit, ListsShowWhatIsInTheWindow) {
    Node& screen = engine::instantiate(*engine::findTemplate("toolkit/lists"), canvas);
    const Node &low = AddBox("Low", {200, 100}), &high = AddBox("High", {200, 200});
    auto& column = *screen.find("Column/Content")->get<UI::MultiObjectPooledVerticalScroller>();
    std::string filled;
    // The window is 300 high. Each third item is a high one; 10 lie between two.
    column.Generate({&low, &high}, {0, 0, 1, 0, 0, 1, 0, 0, 1}, [&](int type, int index, Node& item) {
        // Notes each item as it is filled, with "!" for a high one, so the string shows which
        // items were newly brought into view and in what order.
        filled += std::to_string(index) + (type ? "! " : " ");
        item.setName(std::to_string(index));
    });
    // Item 2 begins at 5 + 100 + 10 + 100 + 10 = 225, inside the window of 300. Item 3 begins at
    // 435 and is not filled yet.
    EXPECT_EQ(std::exchange(filled, {}), "0 1 2! ");
    EXPECT_EQ(column.ContentSize(), 5 + 6 * 100 + 3 * 200 + 8 * 10);
    // This is the middle of the item: 225 plus half of its 200 makes 325, counted downwards.
    EXPECT_EQ(column.TryGetDisplayedItem(2)->rectangle()->anchoredPosition(), (Vec2{0, -325}));
    // Three items and three gaps, 100 + 10 + 100 + 10 + 200 + 10, without the 5 at the start that
    // the content size includes.
    EXPECT_EQ(column.GetItemPosition(3), 430);
    // Item 4 lies from 545 to 645, so centring it puts the window at 445 to 745. That shows 3, 4
    // and 5, while item 2 ends at 425 and is given back.
    column.JumpTo(4, UI::ScrollingJumpMethod::Center);
    EXPECT_EQ(std::exchange(filled, {}), "3 4 5! ");
    EXPECT_EQ(column.TryGetDisplayedItem(2), nullptr);
    // Item 5 ends at 855, so the window moves only as far as 555 to 855. Nothing new comes into it
    // and nothing is filled.
    column.JumpTo(5, UI::ScrollingJumpMethod::OnScreen);
    EXPECT_EQ(std::exchange(filled, {}), "");
    // There are only nine items, so the jump stops at the end, with the window at 985 to 1285.
    // Item 6 ends at 965 and is filled only because the animation passes it.
    column.JumpToAnimated(99, UI::ScrollingJumpMethod::FirstInView, 0.2f);
    hand.wait(0.3);
    EXPECT_EQ(std::exchange(filled, {}), "6 7 8! ");
    column.Clear();
    // With an empty fill function the copy keeps the template's name.
    column.Generate({&low}, {0}, {});
    EXPECT_EQ(column.TryGetDisplayedItem(0)->name(), "Low");

    auto& row = *screen.find("Row/Content")->get<UI::PooledHorizontalScroller>();
    row.Generate(low, 10, [&](int index, Node&) { filled += std::to_string(index) + " "; });
    // The jump goes straight to its place: items 2 to 7 are never filled. Item 8 begins at 8 *
    // 200, and its middle is at 1700.
    row.JumpTo(8, UI::ScrollingJumpMethod::FirstInView);
    EXPECT_EQ(filled, "0 1 8 9 ");
    EXPECT_EQ(row.TryGetDisplayedItem(8)->rectangle()->anchoredPosition(), (Vec2{1700, 0}));
}

struct TestAds final : engine::Object, Tillwick::IAdsFeature {
    bool HasAdsData(const std::string&) const override { return false; }
    bool CanShowInterstitial(const std::string&, bool) const override { return false; }
    bool BannerUiEnabled() const override { return hasBanner; }
    engine::Task<void> ShowInterstitialAsync(std::string, bool) override { return {}; }
    bool hasBanner = false;
};

TEST_F(Toolkit, PanelsKeepOffNotchesAndTheBanner) {
    TestAds ads;
    // Has to come before Begin, which builds the provider from the services registered so far.
    services.AddSingleton<Tillwick::IAdsFeature>(ads);
    Begin();
    engine::Screen::current().setSafeArea({0, 100, 1080, 1700});
    Node& panel = AddBox("Panel");
    auto& area = panel.add<SafeArea>();
    const engine::RectTransform& rectangle = *panel.rectangle();
    EXPECT_FLOAT_EQ(rectangle.anchorMin().y, 100 / 1920.f);
    EXPECT_FLOAT_EQ(rectangle.anchorMax().y, 1800 / 1920.f);
    EXPECT_EQ(rectangle.offsetMin().y, 0);
    int applied = 0;
    // Set after the component has applied the area for the first time, so only the call below is
    // counted.
    area.SafeAreaAppliedAction = [&] { ++applied; };
    ads.hasBanner = true;
    // The banner flag has just changed without any notice, so the area is applied again by hand.
    // The banner lifts the lower edge by 170 and leaves the upper one alone.
    area.ApplySafeArea();
    EXPECT_EQ(rectangle.offsetMin().y, 170);
    EXPECT_EQ(rectangle.offsetMax().y, 0);
    EXPECT_EQ(applied, 1);
}

TEST_F(Toolkit, ScalesByTheShapeOfTheScreen) {
    const Node& title = AddBox("Title");
    Node& node = engine::instantiate(*engine::findTemplate("toolkit/aspects"), canvas);
    // Height over width falls from case to case: about 2.17, 1.78, 1.6, 1.5 and 1.33, and each
    // shape has its own scale.
    const struct {
        Vec2 screen;
        float scale;
    } cases[] = {
        {{1080, 2340}, 1}, {{1080, 1920}, 2}, {{1000, 1600}, 3}, {{1600, 2400}, 4}, {{1536, 2048}, 5}};
    for (const auto& [screen, scale] : cases) {
        engine::Screen::current().setSize(screen);
        node.rectangle()->setSizeDelta(screen);
        EXPECT_EQ(node.find("Box")->localScale().x, scale) << screen.y;
        EXPECT_EQ(node.find("Ignored")->localScale().x, 1);
    }
    // The title is not part of the template, so no change of the screen may reach it.
    EXPECT_EQ(title.localScale().x, 1);
}

TEST_F(Toolkit, ThingsArriveLeaveAndAnswer) {
    Node& box = AddBox("Box");
    std::string seen;
    // Records the scale after each step of 0.11 s, rounded to two decimals. Five steps make 0.55
    // s, just past an animation of 0.5 s.
    const auto watch = [&](int steps) {
        std::vector<double> sizes;
        for (int i = 0; i < steps; ++i) {
            session.step(0.11);
            sizes.push_back(std::round(static_cast<double>(box.localScale().x) * 100) / 100);
        }
        return sizes;
    };
    const auto note = [&] { seen += "done "; };
    box.setLocalScale({});
    AnimationsUtils::PlayScalarShow(&box, 0.5f, 2, 0, note);
    // The size shoots past 2, up to 2.3, and then settles there.
    EXPECT_THAT(watch(5), ElementsAre(1.28, 2.04, 2.3, 2.08, 2));
    EXPECT_EQ(seen, "done ");
    AnimationsUtils::PlayScalarShow(&box, 0.5f, 9, 0, note);
    // Hiding takes over from the show that was started just before: the box never heads for 9, and
    // of the two callbacks only one is heard.
    AnimationsUtils::PlayScalarHide(&box, 0.5f, 0, note);
    EXPECT_THAT(watch(5), ElementsAre(2.15, 2.2, 0.98, 0.24, 0));
    EXPECT_EQ(seen, "done done ");
    box.setLocalScale({1, 1, 1});
    AnimationsUtils::PlayIdleScaleAnimation(&box, 2, 0.22f);
    EXPECT_EQ(watch(8).at(3), 1);
    // Without a target nothing is played, and the callback is not called either.
    AnimationsUtils::PlayReactionAnimation(nullptr, 1, note);
    EXPECT_EQ(seen, "done done ");
    engine::glide::killAll(box);
    box.setLocalScale({1, 1, 1});
    // Each reaction cuts into the one before it after 0.11 s. The box must still come back to
    // exactly 1, so a half-played scale may not become the new resting size.
    for (int i = 0; i < 3; ++i) {
        AnimationsUtils::PlayReactionAnimation(&box, 0.5f);
        EXPECT_LT(watch(1).back(), 1);
    }
    EXPECT_EQ(watch(6).back(), 1);

    engine::AnimationClip clip;
    clip.length = 0.5f;
    clip.frameRate = 25;
    // 0.5 s at 25 frames a second is 12.5 frames, which counts as 12. At 30 it is exactly 15.
    EXPECT_EQ(AnimationTiming::CountFrames(&clip), 12);
    clip.frameRate = 30;
    EXPECT_EQ(AnimationTiming::CountFrames(&clip), 15);
    EXPECT_EQ(AnimationTiming::GetTimeInSeconds(150, 60), 2.5f);
    EXPECT_EQ(complaints.size(), 0u);
    EXPECT_EQ(AnimationTiming::CountFrames(nullptr), 0);
    EXPECT_THAT(TakeComplaints(), ElementsAre("Animation clip is null."));
}

TEST_F(Toolkit, FireworksRiseAndBurst) {
    Node& view = AddBox("Night", {1080, 1920});
    view.add<engine::Image>().setColor({0.1f, 0.12f, 0.25f, 1});
    Node& fireworks = engine::instantiate(*engine::findTemplate("effects/fireworks"), canvas);
    const Node& pool = *fireworks.find("Pool");
    // Counts only the active children of that name, as free copies stay in the pool's container
    // too.
    const auto count = [&](const std::string& name) {
        int active = 0;
        for (const Node* child : pool.children()) active += child->isActive() && child->name() == name;
        return active;
    };
    EXPECT_EQ(pool.childCount(), 20);
    hand.wait(0.3);
    EXPECT_GE(count("Rocket"), 1);
    EXPECT_EQ(count("Firework"), 0);
    hand.wait(3.3);
    EXPECT_GE(count("Firework"), 1);
    Hand::savePicture("toolkit_fireworks");
    // The last ones still burst, and go out.
    fireworks.get<FireworksSystemFX>()->StopAll();
    hand.wait(2.5);
    EXPECT_EQ(count("Rocket") + count("Firework"), 0);
}

TEST_F(Toolkit, SomeThingsMoveByThemselves) {
    Node& node = engine::instantiate(*engine::findTemplate("toolkit/idle"), canvas);
    const auto& picture = *node.find("Sheet")->get<engine::Image>();
    const engine::RectTransform& hint = *node.find("Hint")->rectangle();
    const auto& glow = *node.find("Glow")->get<engine::Image>();
    std::string frames;
    std::vector<float> places, alphas;
    for (int i = 0; i < 5; ++i) {
        const engine::Rect part = picture.sprite()->part();
        // Turns the sprite's place on the sheet into a number, with two pictures to a row: one
        // width across and one height up give 1 + 2 = 3. It is read before the step, so the first
        // number is the starting picture.
        frames += std::to_string(static_cast<int>(part.x / part.width + part.y / part.height * 2)) + " ";
        session.step(0.25);
        places.push_back(hint.anchoredPosition().y);
        alphas.push_back(glow.alpha());
    }
    EXPECT_EQ(frames, "1 2 3 0 1 ");
    EXPECT_THAT(places, ElementsAre(-15, -30, -15, 0, -15));
    EXPECT_THAT(alphas, ElementsAre(0.75f, 0.5f, 0.75f, 1, 0.75f));
    // Five steps of 0.25 s are 1.25 s, and 125 degrees in that time make 100 a second.
    EXPECT_NEAR(node.find("Wheel")->localEuler().z, 125, 0.01);
}

TEST_F(Toolkit, OnlyTheFirstFingerWorksWhileOneIsOnTheInterface) {
    Node::create("Input").add<StandaloneInputModuleCustom>();
    int first = 0, second = 0;
    const auto addButton = [this](const std::string& name, float x, int& count) {
        Node& box = AddBox(name);
        box.rectangle()->setAnchoredPosition({x, 0});
        box.add<engine::Image>();
        box.add<engine::Button>().onClick.add([&count] { ++count; });
        return &box;
    };
    addButton("Left", -200, first);
    addButton("Right", 200, second);
    auto& input = engine::Input::current();
    // The middle of a screen 1080 wide is 540, so buttons at -200 and 200 are touched at 340 and
    // 740.
    const Vec2 left{340, 960}, right{740, 960};
    input.press(left, 1);
    input.press(right, 2);
    hand.wait(0.1);
    // The second finger goes up while the first is still down, so its whole press falls into the
    // time when it is ignored. Pressed again alone, it works.
    input.release(2);
    input.release(1);
    hand.wait(0.1);
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 0);
    input.press(right, 2);
    hand.wait(0.1);
    input.release(2);
    hand.wait(0.1);
    EXPECT_EQ(second, 1);
}

TEST_F(Toolkit, AnEffectCallsAPopupThatIsThere) {
    Begin();
    auto& effect =
        *engine::instantiate(*engine::findTemplate("toolkit/popup_call")).get<Tillwick::BaseEffect>();
    // No popup is open yet, and playing the effect must simply pass.
    effect.Play();
    hand.wait(0.2);
    popups->Show(Marrowtap::PopupID::message);
    hand.wait(0.5);
    effect.Play();
    // The effect reaches the popup with a delay: after 0.05 s the popup is still there, after 0.15
    // s it is gone.
    hand.wait(0.05);
    EXPECT_TRUE(popups->HasActivePopups());
    hand.wait(0.1);
    EXPECT_FALSE(popups->HasActivePopups());
}

TEST_F(Toolkit, NamedAnimationsAreShownByTheFirstHolder) {
    const Node& first = engine::instantiate(*engine::findTemplate("toolkit/events"));
    // Held by a Ref, which turns empty when its node is destroyed: the second holder is gone right
    // after it is made, and the first stays in charge.
    const engine::Ref<Node> second = &engine::instantiate(*engine::findTemplate("toolkit/events"));
    EXPECT_FALSE(second);
    UIEventAnimationsManager::Instance()->ShowUIEvent("Confetti");
    UIEventAnimationsManager::Instance()->ShowUIEvent("Missing");
    EXPECT_TRUE(first.find("Confetti")->isActive());
    EXPECT_FALSE(first.find("Rain")->isActive());
}

TEST_F(Toolkit, ADiscStaysInsideItsRectangle) {
    auto& disc = AddBox("Disc", {300, 100}).add<CircularMask>();
    const engine::Mesh& mesh = disc.mesh();
    EXPECT_EQ(mesh.vertices.size(), 38u);
    EXPECT_EQ(mesh.indices.size(), 36u * 3);
    // The rectangle spans -150 to 150 by -50 to 50. The mesh fills its height but only -100 to 100
    // across.
    EXPECT_EQ(mesh.bounds(), (engine::Rect{-100, -50, 200, 100}));
}

// A row shows "rank" while its container is on, and "(rank)" otherwise.
class RankRow final : public engine::Component, public IStickyScrollItem {
    ENGINE_TYPE(RankRow, engine::Component)

public:
    int Rank() const override { return rank; }
    void SetRankText(int shownRank) override { shown = shownRank; }
    void SetContainerActive(bool state) override { isShown = state; }
    int rank = 0, shown = 0;
    bool isShown = true;
};
ENGINE_DESCRIBE(RankRow) {
    FIELD(rank);
}

class RankList final : public StickyScroller<RankRow> {
    ENGINE_TYPE(RankList, StickyScrollerBase)
};
ENGINE_DESCRIBE(RankList) {}

class StickyTest : public Toolkit {
protected:
    StickyTest() {
        auto& types = session.get<engine::TypeRegistry>();
        // Both types must be known before the template that holds them is instantiated.
        types.add<RankRow>();
        types.add<RankList>();
        Node& screen = engine::instantiate(*engine::findTemplate("toolkit/ranking"), canvas);
        list = screen.get<RankList>();
        own = screen.find("Own")->get<RankRow>();
        // Ranks begin at 1, so the row at index 20 shows rank 21. The tests pass indices to the
        // list and read ranks back.
        list->ItemGenerated.subscribe(list->life(), [](int index, RankRow* row) { row->rank = index + 1; });
    }
    // Where the own row lies: at an edge, or on the row of a rank.
    std::string Place() const {
        const Node* parent = own->node().parent();
        const auto* row = parent->get<RankRow>();
        return (row ? std::to_string(row->rank) : parent->name()) + (own->isShown ? "" : "!");
    }
    std::string At(int topIndex) {
        // The jump alone is not enough: the step after it lets the list move the own row before
        // its place is read.
        list->Scroller()->jumpTo(topIndex, engine::ListPlace::FirstInView);
        session.step();
        return Place();
    }
    void Wait(double seconds) {
        // Small steps let an animation pass through its stages instead of leaping to its end.
        for (double passed = 0; passed < seconds; passed += 0.05) session.step(0.05);
    }
    RankList* list;
    RankRow* own;
};

TEST_F(StickyTest, ThePlayersRowStaysInSight) {
    int ready = 0;
    list->ScrollInitialized.subscribe(list->life(), [&] { ++ready; });
    list->Initialize(0, own, 20, 0, 0);
    EXPECT_EQ(Place(), "Ranking");
    list->Initialize(50, own, 20, 0, 0.2f);
    Wait(0.5);
    EXPECT_EQ(ready, 1);
    EXPECT_EQ(Place(), "21");
    // Five rows are in view.
    EXPECT_EQ(At(0), "Bottom");
    EXPECT_EQ(At(17), "21");
    // Rows 16 to 20 are in view, yet the own row at index 20 is the last of them and already
    // belongs to the edge. The same holds when it is the first, with 20 on top; with 17 or 19 on
    // top it lies on its list row.
    EXPECT_EQ(At(16), "Bottom");
    EXPECT_EQ(At(40), "Top");
    EXPECT_EQ(At(20), "Top");
    EXPECT_EQ(At(19), "21");
    list->Clear();
    EXPECT_EQ(Place(), "List!");
    EXPECT_TRUE(list->GetAllDisplayedUsers().empty());
}

TEST_F(StickyTest, ThePlayersRowTravelsToItsNewRank) {
    // The fourth value is the old rank, and the row sets out from there to index 20, that is rank
    // 21. Where it is 0 there is no journey.
    list->Initialize(50, own, 20, 23, 0);
    EXPECT_EQ(own->shown, 23);
    Wait(0.5);
    EXPECT_EQ(Place(), "23");
    Wait(0.8);
    EXPECT_EQ(Place(), "21");
    // The row already hangs on its new place while its number is still counting down from 23 to
    // 21.
    EXPECT_EQ(own->shown, 22);
    Wait(4);
    EXPECT_EQ(own->shown, 21);
    EXPECT_EQ(Place(), "21");
    EXPECT_EQ(own->node().rectangle()->anchoredPosition().y, 0);
    // Nothing is left of the row that went the other way.
    for (const RankRow* row : list->GetAllDisplayedUsers()) {
        EXPECT_TRUE(row->isShown);
        // The own row is a child of the list row it lies on, so only rank 21 may have one. Any
        // other child would be a remnant of the journey.
        EXPECT_EQ(row->node().childCount(), row->rank == 21 ? 1 : 0) << row->rank;
    }

    // Begun anew on the way, nothing of the first journey stays.
    list->Initialize(50, own, 18, 21, 0);
    Wait(0.5);
    // The first journey is cut off after 0.5 s. The old rank of 0 makes the row go straight to its
    // place, and the copies in between must be clean of children.
    list->Initialize(50, own, 20, 0, 0);
    Wait(1);
    EXPECT_EQ(Place(), "21");
    for (const RankRow* row : list->GetAllDisplayedUsers()) {
        EXPECT_EQ(row->node().childCount(), row->rank == 21 ? 1 : 0) << row->rank;
    }

    // From far away it only slides to the edge first.
    list->Initialize(50, own, 45, 3, 0);
    Wait(1.8);
    // Rank 46 lies far below the rows around rank 3, so the row waits at the lower edge while the
    // list scrolls on to its place.
    EXPECT_EQ(Place(), "Bottom");
    Wait(4);
    EXPECT_EQ(Place(), "46");
    EXPECT_EQ(own->shown, 46);
}

}  // namespace
