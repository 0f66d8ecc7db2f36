/*
 * Runs tweens, delayed calls and sequences by hand-made time steps and compares the values and the
 * order of callbacks. The fixture has one float that run() moves and one string that note() and
 * watched() append to; steps() collects the float after each step, and take() reads and empties
 * the string. Since nothing moves until the session steps, a test can set up several tweens first
 * and then look at exact moments. Times such as 0.125 and 0.25 are exact in binary, which lets
 * many tests compare floats for equality.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/tint.h"
#include "engine/tween/curve.h"
#include "engine/tween/glide.h"
#include "engine/tween/smooth.h"

namespace engine {
namespace {

class TweenTest : public testing::Test {
protected:
    TweenTest() {
        // The handler holds this, so the destructor takes it away before logged is destroyed.
        setLogHandler(
            [this](LogKind, std::string_view message, const Error*) { logged.emplace_back(message); });
    }
    ~TweenTest() override { setLogHandler(nullptr); }

    // The returned callback keeps its own copy of the text but writes through this, so the fixture
    // must outlive it.
    auto note(std::string text) {
        return [this, text] { seen += text + " "; };
    }
    std::string take() { return std::exchange(seen, {}); }
    Tween watched(Tween tween, const std::string& name) {
        return tween.onStart(note(name + ".start"))
            .onComplete(note(name + ".done"))
            .onInterrupt(note(name + ".cut"))
            .onKill(note(name + ".kill"));
    }
    // Linear easing keeps the expected values simple to work out; an unset ease would already be
    // at 0.4375 after a quarter of the time.
    Tween run(float to, float seconds) {
        return glide::value<float>([this] { return value; }, [this](float now) { value = now; }, to, seconds)
            .ease(Ease::Linear);
    }
    // The value after each step.
    std::vector<float> steps(int count, double seconds) {
        std::vector<float> values;
        for (int i = 0; i < count; ++i) {
            session.step(seconds);
            values.push_back(value);
        }
        return values;
    }

    std::vector<std::string> logged;
    std::string seen;
    float value = 0;
    // Declared last and so destroyed first, while value and seen, which callbacks may still touch,
    // are alive.
    Session session;
};

TEST_F(TweenTest, RunsAfterItsDelayFromTheValueOfThatMoment) {
    Tween tween = watched(run(10, 0.5f).delay(0.25f), "t");
    // Set after the tween was made but before its delay ends, so the tween starts from 4. The
    // first two steps use up the delay; the third is a quarter of the way, 4 + 6 / 4 = 5.5.
    value = 4;
    EXPECT_EQ(steps(4, 0.125), (std::vector{4.f, 4.f, 5.5f, 7.f}));
    EXPECT_EQ(take(), "t.start ");
    session.step(0.3);
    EXPECT_EQ(value, 10);
    EXPECT_EQ(take(), "t.done t.kill ");
    EXPECT_FALSE(tween.isActive());
    // A handle to a finished tween may still be used: these calls do nothing and report nothing.
    tween.complete(), tween.kill(true), tween.restart();
    EXPECT_EQ(take(), "");
}

TEST_F(TweenTest, WhatIsNoNumberChangesNothingAndEndsAtOnce) {
    value = 3;
    // The target that is no number lasts over both steps and must never write to value. The
    // duration that is no number counts as none, so its tween reaches 5 in the first step.
    run(NAN, 0.1f);
    const Tween timeless = run(5, NAN);
    session.step(0.05);
    EXPECT_EQ(value, 5);
    EXPECT_FALSE(timeless.isActive());
    session.step(0.05);
    EXPECT_EQ(value, 5);
}

TEST_F(TweenTest, LoopsInThreeWays) {
    const struct {
        LoopType type;
        std::vector<float> values;
    } cases[] = {
        {LoopType::Restart, {5, 0, 5, 0, 5, 10}},
        {LoopType::Yoyo, {5, 10, 5, 0, 5, 10}},
        {LoopType::Incremental, {5, 10, 15, 20, 25, 30}},
    };
    for (const auto& [type, values] : cases) {
        // The tween reads its start from value, so what the previous case left must be cleared.
        value = 0;
        const Tween tween = run(10, 0.5f).loops(3, type);
        EXPECT_EQ(steps(6, 0.25), values) << enumName(type);
        EXPECT_FALSE(tween.isActive());
    }
    value = 0;
    // A pass without duration repeated forever must not hang the step. It has no end to jump to,
    // so complete() leaves it active and kill() is needed.
    Tween endless = run(1, 0).loops(-1);
    steps(3, 0.1);
    endless.complete();
    EXPECT_TRUE(endless.isActive());
    endless.kill();
    EXPECT_FALSE(endless.isActive());
}

TEST_F(TweenTest, StoppingEarlyAndALostTargetSkipTheCompletion) {
    Node& node = Node::create("node");
    watched(glide::moveX(node, 5, 1), "lost");
    glide::call(node, 0.2f, note("never"));
    Tween cut = watched(run(5, 1), "cut");
    Tween completed = watched(run(8, 1), "completed");
    session.step(0.1);
    take();
    // The loss of the node is noticed in the next step, which is why lost comes last in the notes
    // although the node goes first. The two kills report at once.
    node.destroy();
    cut.kill();
    // kill(true) jumps to the end value and reports completion; plain kill() reports an
    // interruption.
    completed.kill(true);
    EXPECT_EQ(value, 8);
    session.step(0.2);
    EXPECT_EQ(take(), "cut.cut cut.kill completed.done completed.kill lost.cut lost.kill ");
}

TEST_F(TweenTest, CallbacksMayStartStopAndFail) {
    Tween second;
    // first was made first and so is updated first. It kills second before that one has started,
    // which is why the notes hold second.cut but no second.start, and then it kills itself from
    // within its own callback.
    Tween first = run(1, 0.2f).onUpdate([&] {
        seen += "u ";
        second.kill();
        first.kill();
    });
    second = watched(run(2, 0.2f), "second");
    glide::call(0, [&] {
        seen += "call ";
        // A call made during a step waits for the next one, even with no delay, so calls that
        // renew themselves can't trap a step.
        glide::call(0, note("inner"));
        // The error is logged and doesn't stop the session.
        throw Error("no harm");
    });
    EXPECT_EQ(take(), "");
    session.step();
    EXPECT_EQ(take(), "u second.cut second.kill call ");
    session.step();
    EXPECT_EQ(take(), "inner ");
    EXPECT_EQ(logged.size(), 1u);
}

TEST_F(TweenTest, DelayedCallsIgnoreTheTimeScale) {
    // With time standing still the plain tween to 5 never moves, while the unscaled one and the
    // delayed calls go on.
    session.clock().setTimeScale(0);
    run(5, 0.1f);
    run(7, 0.1f).unscaled().onComplete(note("tween"));
    glide::call(0.25f, note("call"));
    Tween completed = glide::call(9, note("now"));
    // Runs the callback now, nine seconds early, so its note is the first.
    completed.complete();
    Tween repeated = glide::repeat(0.1f, 3, note("r"));
    // With no interval it runs once in each step, without end.
    glide::repeat(0, -1, note("0"));
    // 0.2 seconds hold two rounds of the 0.1 repeat; the third comes in the next step and ends it.
    session.step(0.2);
    EXPECT_EQ(take(), "now tween r r 0 ");
    EXPECT_EQ(value, 7);
    session.step(0.2);
    EXPECT_EQ(take(), "call r 0 ");
    EXPECT_FALSE(repeated.isActive());
}

TEST_F(TweenTest, SequencesRunTheirPartsInTime) {
    Sequence sequence = glide::sequence();
    watched(sequence, "all");
    Sequence inner = glide::sequence();
    inner.append(run(20, 0.25f)).append(note("inner"));
    // The joined call starts 0.125 after the start of run and ends at 0.375, later than run
    // itself. What is appended next follows that later end: the wait lasts until 0.5, where inner
    // starts.
    sequence.append(run(10, 0.25f)).join(watched(glide::call(0.25f, note("late")), "call"), 0.125f);
    sequence.appendWait(0.125f).append(watched(inner, "inner")).append(note("end"));
    EXPECT_EQ(steps(4, 0.125), (std::vector{5.f, 10.f, 10.f, 10.f}));
    EXPECT_EQ(take(), "all.start call.start late call.done inner.start ");
    session.step(0.125);
    // inner starts from the 10 it finds at 0.5, not from the value when it was made, and is
    // halfway to 20.
    EXPECT_EQ(value, 15);
    sequence.kill();
    // A part that is done keeps its kill note until the whole sequence goes. The note "end" is
    // never reached.
    EXPECT_EQ(take(), "call.kill inner.cut inner.kill all.cut all.kill ");
    session.step(1);
    EXPECT_EQ(value, 15);
}

TEST_F(TweenTest, SequencesLoopBothWaysAndStopWithTheirTarget) {
    Node& node = Node::create("node");
    Sequence pulse = glide::sequence();
    // Played backwards, the parts go from 1 to 2 and back to 1 as well, so each step shows the
    // other scale.
    pulse.append(glide::scale(node, 2, 0.25f)).append(glide::scale(node, 1, 0.25f)).loops(-1, LoopType::Yoyo);
    Sequence restarted = glide::sequence();
    restarted.append(run(1, 0.25f)).append(run(2, 0.25f)).append(note("pass")).loops(2);
    std::vector<float> scales, values;
    for (int i = 0; i < 7; ++i) {
        session.step(0.25);
        scales.push_back(node.localScale().x);
        values.push_back(value);
    }
    EXPECT_EQ(scales, (std::vector{2.f, 1.f, 2.f, 1.f, 2.f, 1.f, 2.f}));
    // The 0 in second place is the seam: the restart takes value back to where the first part
    // began. After the second pass value rests at 2.
    EXPECT_EQ(values, (std::vector{1.f, 0.f, 1.f, 2.f, 2.f, 2.f, 2.f}));
    EXPECT_EQ(take(), "pass pass ");
    // Reaches the sequence through its parts, as pulse itself was never given the node.
    glide::killAll(node);
    EXPECT_FALSE(pulse.isActive());

    // Here the node dies instead. The endless sequence must carry on, in both directions, without
    // the part that lost its target.
    Sequence widowed = glide::sequence();
    widowed.append(glide::scale(node, 3, 0.25f)).appendWait(0.25f).loops(-1, LoopType::Yoyo);
    session.step(0.3);
    node.destroy();
    steps(4, 0.2);
    EXPECT_TRUE(widowed.isActive());
}

// The least a fade needs: a component whose colour can be read and set.
struct Picture final : Component, Tintable {
    Color color() const override { return tint; }
    void setColor(const Color& color) override { tint = color; }
    Color tint{1, 0.5f, 0, 1};
};

TEST_F(TweenTest, ChangesEachPropertyToItsExactEnd) {
    Node &parent = Node::create("parent"), &node = Node::create("node", &parent);
    parent.setPosition({10, 0});
    RectTransform& rectangle = Node::create("rectangle").add<RectTransform>();
    Picture& picture = node.add<Picture>();
    // The target is a place in the world. With the parent at x = 10, the local x ends at 20.
    glide::moveX(node, 30, 0.5f);
    glide::moveY(node, -3, 0.3f).ease(Ease::InQuad);
    // By default a rotation takes the short way: 370 is the same angle as 10, so halfway is 5 and
    // not 185.
    glide::rotate(node, {0, 0, 370}, 0.5f).ease(Ease::Linear);
    glide::scaleX(node, 0.1f, 0.5f);
    glide::scaleY(node, 3, 0.4f);
    glide::moveAnchoredY(rectangle, 7, 0.5f);
    glide::resize(rectangle, {30, 40}, 0.5f);
    glide::fade(picture, 0.25f, 0.5f);
    int shown = 3;
    glide::value<int>(
        node, [&] { return shown; }, [&](int now) { shown = now; }, 10, 0.5f)
        .ease(Ease::Linear);
    session.step(0.25);
    EXPECT_NEAR(node.localEuler().z, 5, 1e-3);
    // Halfway from 3 to 10 is 6.5, which is rounded to 7 for an int.
    EXPECT_EQ(shown, 7);
    session.step(0.25);
    EXPECT_EQ(node.localPosition(), (Vec3{20, -3}));
    EXPECT_NEAR(node.localEuler().z, 10, 1e-3);
    EXPECT_EQ(node.localScale(), (Vec3{0.1f, 3, 1}));
    EXPECT_EQ(rectangle.anchoredPosition(), (Vec2{0, 7}));
    EXPECT_EQ(rectangle.sizeDelta(), (Vec2{30, 40}));
    EXPECT_EQ(picture.tint, (Color{1, 0.5f, 0, 0.25f}));
    EXPECT_EQ(shown, 10);

    // The full turn covers all 720 degrees from 10 to -710. Halfway it stands at -350, which again
    // reads as 10.
    glide::rotate(node, {0, 0, -710}, 0.2f, glide::Turn::Full).ease(Ease::Linear);
    session.step(0.1);
    EXPECT_NEAR(node.localEuler().z, 10, 1e-2);
    session.step(0.1);
    // Each pass adds 100 to the angle found: 10, 110, 210.
    glide::rotate(node, {0, 0, 100}, 0.2f, glide::Turn::ByLocal).loops(2, LoopType::Incremental);
    session.step(0.2);
    session.step(0.2);
    EXPECT_NEAR(node.localEuler().z, 210, 1e-2);
    glide::path(node, {{0, 0}, {0, 10}}, 0.2f).ease(Ease::Linear);
    // The path begins where the node is when it starts, so it has legs of 30 and 10 units. At
    // 0.175 of 0.2 seconds it has gone 7/8 of 40 = 35 units, which is 5 into the second leg.
    node.setPosition({30, 0});
    session.step(0.175);
    EXPECT_NEAR((node.position() - Vec3{0, 5}).length(), 0, 1e-4);
}

TEST_F(TweenTest, PunchesAndShakesComeBack) {
    Node& node = Node::create("node");
    node.setLocalPosition({1, 2, 3});
    for (const bool isPunch : {true, false}) {
        const Tween tween =
            isPunch ? glide::punchPosition(node, {10, 0}, 0.5f) : glide::shakePosition(node, 0.5f, 20);
        float farthest = 0;
        for (int i = 0; i < 20; ++i) {
            session.step(0.025);
            farthest = std::max(farthest, (node.localPosition() - Vec3{1, 2, 3}).length());
        }
        EXPECT_GT(farthest, 5);
        EXPECT_LE(farthest, 20);
        // The twenty steps before add up to the duration; this one puts the tween past its end,
        // where the node must be back exactly.
        session.step(0.025);
        EXPECT_EQ(node.localPosition(), (Vec3{1, 2, 3}));
        EXPECT_FALSE(tween.isActive());
    }
}

TEST_F(TweenTest, EasesAndCurvesHaveTheirShapes) {
    const struct {
        Ease ease;
        // Ease::Unset has the shape of a quadratic ease out: 1 - 0.75 * 0.75 = 0.4375 at a
        // quarter.
        float quarter, half;
    } cases[] = {{Ease::Unset, 0.4375f, 0.75f},         {Ease::Linear, 0.25f, 0.5f},
                 {Ease::InSine, 0.07612f, 0.29289f},    {Ease::InOutCubic, 0.0625f, 0.5f},
                 {Ease::OutExpo, 0.82322f, 0.96875f},   {Ease::InBack, -0.06414f, -0.0877f},
                 {Ease::OutBounce, 0.47266f, 0.76563f}, {Ease::InCirc, 0.03175f, 0.13397f}};
    for (const auto& [ease, quarter, half] : cases) {
        EXPECT_NEAR(easeAt(ease, 0.25f), quarter, 1e-4) << enumName(ease);
        EXPECT_NEAR(easeAt(ease, 0.5f), half, 1e-4) << enumName(ease);
    }
    for (const Ease ease : enumValues<Ease>()) {
        // The eases from Flash on are exempt from running from 0 to 1, so new members of the enum
        // must be placed with this in mind.
        if (ease >= Ease::Flash) continue;
        EXPECT_EQ(easeAt(ease, 0), 0) << enumName(ease);
        // Just inside the ends there must be no jump. The margin is wide because some eases are
        // steep there: InCirc still lacks about 0.014 at 0.9999.
        EXPECT_NEAR(easeAt(ease, 0.0001f), 0, 0.02) << enumName(ease);
        EXPECT_NEAR(easeAt(ease, 0.9999f), 1, 0.02) << enumName(ease);
        EXPECT_EQ(easeAt(ease, 1), 1) << enumName(ease);
    }
    EXPECT_NEAR(easeAt(Ease::Flash, 0.25f, 4), 1, 1e-4);
    EXPECT_EQ(parseEnum<Ease>("outback", anyCase), Ease::OutBack);
    // Outside its points the curve keeps the end values. Between them it bends above the straight
    // line, which would give 1 at 0.25, but doesn't rise over the point at 2.
    const Curve curve = Curve::through({{0, 0}, {0.5f, 2}, {1, 1}});
    EXPECT_EQ(curve.at(-1), 0);
    EXPECT_EQ(curve.at(0.5f), 2);
    EXPECT_EQ(curve.at(3), 1);
    EXPECT_GT(curve.at(0.25f), 1);
    EXPECT_LE(curve.at(0.51f), 2);
}

TEST_F(TweenTest, SmoothingLandsOnItsTarget) {
    float position = 0, speed = 0;
    // speed is read and written by each call, so the same variable must be passed on. After one
    // second with a smooth time of 1 the exact answer is 1 - 3 / e^2 = 0.594.
    for (int i = 0; i < 60; ++i) position = smoothDamp(position, 1, speed, 1, 1 / 60.f);
    EXPECT_NEAR(position, 0.594f, 0.01);
    int frames = 0;
    // A damped motion would come ever closer without arriving; this one must land exactly on 1 and
    // clear the speed within ten more seconds.
    for (; position != 1 && frames < 600; ++frames) position = smoothDamp(position, 1, speed, 1, 1 / 60.f);
    EXPECT_LT(frames, 600);
    EXPECT_EQ(speed, 0);
}

}  // namespace
}  // namespace engine
