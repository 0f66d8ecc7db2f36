/*
 * Tests the life of nodes and components: the order of their hooks, the parts of a frame,
 * routines, and the geometry of nodes and rectangles. Hooks and callbacks write words into a
 * journal kept by the session; seen() takes them out, so each check covers what happened since the
 * last one. Changes to the tree call hooks at once, while started, updates and waiting routines
 * need session.step(). Errors thrown inside hooks and routines end up in the log that the fixture
 * collects.
 */
#include "engine/scene/scene.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/rect_transform.h"

namespace engine {
namespace {

struct Journal {
    std::string text;
};
void note(std::string_view what) {
    Session::current().get<Journal>().text += std::string(what) + " ";
}

// Not a component itself, so looking for it in a branch has to match by interface.
struct Speaker {
    virtual ~Speaker() = default;
};

// Notes its hooks, and does there what a test asks for.
class Probe final : public Speaker, public Component {
public:
    void created() override { hook("created"); }
    void enabled() override { hook("enabled"); }
    void started() override { hook("started"); }
    void update() override { hook("update"); }
    void disabled() override { hook("disabled"); }
    void destroyed() override { hook("destroyed"); }
    void rectangleChanged() override { hook("resized"); }

    std::function<void(std::string_view)> act;

private:
    void hook(std::string_view name) {
        // Noted before act runs, since act may throw or destroy the very node whose name is used.
        note(node().name() + "." + std::string(name));
        if (act) act(name);
    }
};

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        setLogHandler(
            [this](LogKind, std::string_view message, const Error*) { logged.emplace_back(message); });
    }
    ~SceneTest() override { setLogHandler(nullptr); }

    // Empties the journal as well, which some tests use just to forget what came before.
    std::string seen() { return std::exchange(session.get<Journal>().text, {}); }
    static Probe& probe(std::string name, Node* parent = nullptr) {
        return Node::create(std::move(name), parent).add<Probe>();
    }

    // Declared before the session, so it is destroyed after it.
    std::vector<std::string> logged;
    Session session;
};

TEST_F(SceneTest, HooksRunInsideTheCallThatSwitchesABranch) {
    Node& house = Node::create("house");
    // Under a switched-off parent the new components get no hooks yet.
    house.setActive(false);
    Probe& door = probe("door", &house);
    Probe& roof = probe("roof", &house);
    bool sawRoof = false;
    door.act = [&](std::string_view hook) {
        // By the first hook the whole branch is already switched on, so door can rely on roof
        // being active though roof.created is still to come.
        if (hook == "created") sawRoof = house.getInChildren<Speaker>() == &door && roof.node().isActive();
    };
    EXPECT_EQ(seen(), "");
    house.setActive(true);
    EXPECT_EQ(seen(), "door.created door.enabled roof.created roof.enabled ");
    EXPECT_TRUE(sawRoof);
    session.step();
    // Everybody is started before anybody is updated.
    EXPECT_EQ(seen(), "door.started roof.started door.update roof.update ");
    roof.setEnabled(false);
    session.step();
    EXPECT_EQ(seen(), "roof.disabled door.update ");

    const CancelToken life = door.lifeToken(), enabled = door.whileEnabled().token();
    const Ref<Probe> link = &door;
    // Hooks that destroy the branch again and throw must neither repeat the destruction nor stop
    // it halfway.
    door.act = [&](std::string_view hook) {
        // Links still hold during this last hook and turn empty afterwards.
        if (hook == "destroyed") EXPECT_EQ(link, &door);
        house.destroy();
        throw Error("no harm");
    };
    house.destroy();
    // The roof was disabled before, so it isn't told a second time.
    EXPECT_EQ(seen(), "door.disabled door.destroyed roof.destroyed ");
    EXPECT_EQ(logged.size(), 2u);
    EXPECT_NE(logged[0].find("Probe.disabled on house/door"), std::string::npos) << logged[0];
    EXPECT_TRUE(life.isCancelled() && enabled.isCancelled());
    EXPECT_FALSE(link);
    EXPECT_EQ(Scene::current().find("house"), nullptr);
    session.step();
    EXPECT_EQ(seen(), "");
}

TEST_F(SceneTest, HooksMayChangeTheTreeThatTheyAreCalledFrom) {
    Node& field = Node::create("field");
    field.setActive(false);
    Probe &first = probe("first", &field), &second = probe("second", &field), &third = probe("third", &field);
    // The second is destroyed and the third switched off before their turn comes. Neither was
    // created in the eyes of its hooks, so they hear nothing at all.
    first.act = [&](std::string_view hook) {
        if (hook == "created") second.node().destroy();
        if (hook == "enabled") third.node().setActive(false);
        if (hook == "update") first.destroy();
    };
    field.setActive(true);
    EXPECT_EQ(seen(), "first.created first.enabled ");
    EXPECT_EQ(field.childCount(), 2);
    third.node().setActive(true);
    third.act = [&](std::string_view hook) {
        // A node made while others are started joins the same frame: it is created, started and
        // updated in it.
        if (hook == "started") probe("late", &field);
    };
    session.step();
    // The first destroys itself in its own update, and the others after it still get theirs.
    EXPECT_EQ(
        seen(),
        "third.created third.enabled first.started third.started late.created late.enabled late.started "
        "first.update first.disabled first.destroyed third.update late.update ");
    EXPECT_EQ(field.getInChildren<Probe>(), &third);
}

TEST_F(SceneTest, AFrameRunsItsPartsInOrder) {
    MainLoop& loop = MainLoop::current();
    std::vector<Subscription> parts;
    parts.push_back(loop.input.subscribe([] { note("input"); }));
    parts.push_back(loop.beforeUpdates.subscribe([] { note("root"); }));
    parts.push_back(loop.tweens.subscribe([] { note("tweens"); }));
    parts.push_back(loop.layout.subscribe([] { note("layout"); }));
    parts.push_back(loop.draw.subscribe([] { note("draw"); }));
    struct Body final : Component {
        void started() override { note("started"); }
        void fixedUpdate() override { note("fixed"); }
        void update() override { note("update"); }
        void lateUpdate() override { note("late"); }
    };
    Body& body = Node::create("body").add<Body>();
    // Captures nothing: the lambda object is gone after this statement, while the routine runs on.
    // Parameters, in contrast, are copied into the routine's own frame.
    body.startRoutine([]() -> Routine {
        co_await waitFrame();
        note("routine");
        co_await waitEndOfFrame();
        note("end");
    }());
    postToMain([] { note("queue"); });
    // A frame of 0.045 seconds holds two fixed updates here, and both come before the ordinary
    // one.
    session.step(0.045);
    EXPECT_EQ(seen(), "input started fixed fixed root update routine tweens queue late layout draw end ");
}

TEST_F(SceneTest, RoutinesWaitAndEndWithTheirNode) {
    Probe& host = probe("host");
    host.act = nullptr;
    seen();
    auto steps = [](Probe* self) -> Routine {
        note("a");
        co_await waitSeconds(0);
        note("b");
        co_await waitSeconds(0.5);
        note("c");
        co_await [](Probe* inner) -> Routine {
            co_await waitFrames(2);
            note("d");
            inner->setEnabled(false);
        }(self);
        int question = 0;
        // The counter is a local of the routine, so it lives on across waits and may be captured
        // by reference.
        co_await waitUntil([&question] { return ++question == 2; });
        note("e");
        // The routine's own node goes, yet the code runs on to the next wait; "f" is noted,
        // "never" is not.
        self->node().destroy();
        note("f");
        co_await waitFrame();
        note("never");
    };
    const RoutineHandle handle = host.startRoutine(steps(&host));
    // Disabling the component doesn't end its routines; only the node matters here. "a" comes
    // first because a routine runs to its first wait inside startRoutine().
    host.node().get<Probe>()->setEnabled(false);
    EXPECT_EQ(seen(), "a host.disabled ");
    // One entry for each step of 0.25 seconds: waiting 0 seconds takes one frame, 0.5 seconds two.
    // The condition is asked once a frame, beginning with the next one, so it holds in the second.
    const char* expected[] = {"b ", "", "c ", "", "d ", "", "e host.destroyed f ", ""};
    for (const char* text : expected) {
        session.step(0.25);
        EXPECT_EQ(seen(), text);
    }
    // The handle still refers to its routine after the end, and ended() reports a cancellation
    // rather than a normal finish.
    EXPECT_TRUE(handle);
    EXPECT_FALSE(handle.isRunning());
    EXPECT_TRUE(handle.ended().isCancelled());
}

TEST_F(SceneTest, RoutinesStopEachOtherAndPassErrorsUp) {
    Probe& host = probe("host");
    // The first call comes at once, hence the tick before any step; the next would be due after a
    // second.
    const RoutineHandle endless = host.repeatedCall(0, 1, [] { note("tick"); });
    EXPECT_EQ(seen(), "host.created host.enabled tick ");
    auto awaited = [](RoutineHandle other, Probe* self) -> Routine {
        try {
            // The error of the inner routine comes out of this co_await, where it can be caught
            // like that of a plain call.
            co_await [](Probe* host) -> Routine {
                co_await waitFrame();
                host->delayedCall(0, [] { note("delayed"); });
                throw Error("inner");
            }(self);
        } catch (const Error& error) {
            note(error.message());
        }
        self->stopRoutine(other);
        // Waiting for a stopped routine doesn't resume: the waiting one ends with it.
        co_await other;
        note("never");
    };
    const RoutineHandle waiting = host.startRoutine(awaited(endless, &host));
    const RoutineHandle failing = host.startRoutine([]() -> Routine {
        co_await waitFrame();
        // Nobody awaits this routine, so its error goes to the log, with the component and node it
        // belongs to.
        throw Error("lost");
    }());
    host.setEnabled(false);
    seen();
    for (int i = 0; i < 4; ++i) session.step(0.6);
    EXPECT_EQ(seen(), "inner delayed ");
    EXPECT_FALSE(waiting.isRunning());
    ASSERT_EQ(logged.size(), 1u);
    EXPECT_NE(logged[0].find("Routine of Probe on host"), std::string::npos) << logged[0];
    host.node().setActive(false);
    // A disabled component may still ask for calls, as above, but one on an inactive node may not.
    EXPECT_THROW(host.delayedCall(1, [] {}), Error);
}

TEST_F(SceneTest, NodesMoveWithTheirParents) {
    Node &cart = Node::create("cart"), &wheel = Node::create("wheel", &cart);
    cart.setPosition({10, 0});
    cart.setLocalEuler({0, 0, 90});
    cart.setLocalScale({2, -2, 1});
    wheel.setLocalPosition({3, 1, 5});
    // Scaled, (3, 1) becomes (6, -2); turned by 90 degrees it is (2, 6); moved by 10 it is (12,
    // 6).
    EXPECT_NEAR((wheel.position() - Vec3{12, 6, 5}).length(), 0, 1e-4);
    EXPECT_NEAR((cart.worldToLocal(wheel.position()) - Vec3{3, 1, 5}).length(), 0, 1e-4);
    // Leaving the parent keeps the place and size in the world, so the parent's scale moves into
    // the wheel's own.
    wheel.setParent(nullptr);
    EXPECT_NEAR((wheel.position() - Vec3{12, 6, 5}).length(), 0, 1e-4);
    EXPECT_EQ(wheel.localScale(), (Vec3{2, -2, 1}));
    // With false the local values stay as they are, and the place in the world changes instead.
    wheel.setParent(&cart, false);
    EXPECT_EQ(wheel.localScale(), (Vec3{2, -2, 1}));
    cart.setLocalScale({0, 1, 1});
    // A scale of 0 can't be undone by division, so that axis gives 0: the offset (1, 4) turned
    // back is (4, -1), and the 4 is lost.
    EXPECT_NEAR((cart.worldToLocal({11, 4, 1}) - Vec3{0, -1, 1}).length(), 0, 1e-4);
    for (const Vec3 angles : {Vec3{30, 40, 50}, Vec3{0, 0, 270}, Vec3{350, 200, 10}}) {
        EXPECT_NEAR((Quaternion::fromEuler(angles).toEuler() - angles).length(), 0, 1e-3);
    }
    // The wheel is a child of the cart, so this would close a circle.
    EXPECT_THROW(cart.setParent(&wheel), Error);

    for (const char* name : {"a", "b", "c"}) Node::create(name, &wheel);
    wheel.find("c")->setSiblingIndex(0);
    wheel.find("a")->setAsLastSibling();
    // Moving c to the front gives c, a, b, and moving a to the end gives c, b, a.
    EXPECT_EQ(wheel.child(0)->name() + wheel.child(1)->name() + wheel.child(2)->name(), "cba");
    EXPECT_EQ(Scene::current().find("cart/wheel/b"), wheel.child(1));
}

TEST_F(SceneTest, WhatTurnsForADayKeepsItsShape) {
    Quaternion turned;
    const Quaternion step = Quaternion::fromEuler({0, 0, -1.6f});
    // A day at 60 frames a second, 5,184,000 products. Rounding errors would add up and stretch or
    // shrink what is turned if nothing evened them out.
    constexpr int frames = 60 * 60 * 60 * 24;
    for (int i = 0; i < frames; ++i) turned = turned * step;
    EXPECT_NEAR((turned * Vec3{1, 0, 0}).length(), 1, 0.001);
}

TEST_F(SceneTest, RectanglesFollowTheirAnchors) {
    Node &panel = Node::create("panel"), &bar = Node::create("bar", &panel);
    RectTransform &outer = panel.add<RectTransform>(), &inner = bar.add<RectTransform>();
    outer.setSizeDelta({400, 200});
    Probe& probe = bar.add<Probe>();
    inner.setAnchorMin({0, 0});
    inner.setAnchorMax({1, 0});
    inner.setPivot({0.5f, 0});
    inner.setOffsetMin({10, 20});
    inner.setOffsetMax({-30, 70});
    // The panel reaches from -200 to 200, so the bar runs from -190 to 170, which makes 360. Its
    // pivot lies in the middle of its lower edge, at x = -10 and y = -100 + 20 = -80.
    EXPECT_EQ(inner.rect(), (Rect{-180, 0, 360, 50}));
    EXPECT_EQ(bar.localPosition(), (Vec3{-10, -80}));
    seen();
    outer.setWidth(600);
    EXPECT_EQ(seen(), "bar.resized ");
    // Stretched between its anchors, the bar keeps its margins of 10 and 30: 600 - 40 = 560.
    EXPECT_EQ(inner.width(), 560);
    inner.setWidth(100);
    EXPECT_EQ(inner.rect(), (Rect{-50, 0, 100, 50}));
    bar.setLocalPosition({0, 0, 4});
    // Measured from the anchors, whose middle is at (0, -100) in the panel.
    EXPECT_EQ(inner.anchoredPosition(), (Vec2{0, 100}));
    Vec3 corners[4];
    inner.worldCorners(corners);
    EXPECT_EQ(corners[0], bar.localToWorld({-50, 0}));
    EXPECT_EQ(probe.node().rectangle(), &inner);
    outer.setPivot({0, 0});
    // With its pivot in the corner, the panel's lower middle is at (300, 0). The bar keeps its
    // distance of 100 from there, and its depth of 4.
    EXPECT_EQ(bar.localPosition(), (Vec3{300, 100, 4}));
}

TEST_F(SceneTest, TheEndOfTheSessionDestroysWhatIsLeft) {
    Probe& last = probe("last");
    // Kept outside the session, as the journal can't be asked once the session has ended.
    std::string order;
    last.act = [&](std::string_view hook) { order += hook; };
    MainLoop::current().quit();
    // quit() merely sets the mark; the nodes live until the session ends.
    EXPECT_TRUE(MainLoop::current().isQuitting());
    session.end();
    EXPECT_EQ(order, "disableddestroyed");
}

}  // namespace
}  // namespace engine
