/*
 * Checks the order in which subscribers are called on an update, what happens when they subscribe,
 * unsubscribe or throw during one, and how intervals limit the calls. Callbacks leave letters or
 * frame numbers behind, which are compared after each update or run.
 */
#include "core/update/update_dispatcher.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/session.h"

namespace Kestrova::PlayerLoop {
namespace {

using engine::Error;
using engine::TimeSpan;

TEST(UpdateDispatcher, CallsInOrderAndTakesChangesWithTheNextUpdate) {
    engine::Session session;
    UpdateDispatcher dispatcher;
    std::string calls;
    const auto call = [&](char name) { return [&calls, name] { calls += name; }; };
    engine::Subscription a = dispatcher.Subscribe(call('a'));
    engine::Subscription b = dispatcher.Subscribe(call('b'));
    engine::Subscription c = dispatcher.Subscribe(call('c'));
    const auto update = [&] {
        calls.clear();
        dispatcher.Update();
        return calls;
    };
    EXPECT_EQ(update(), "abc");
    a.reset();
    EXPECT_EQ(update(), "cb") << "the last takes the free place";

    engine::Subscription added;
    // Adds one subscriber and removes another in the middle of an update, so this update still
    // gives "cb!". Before the next one c is removed first and the last entry, '!', takes its
    // place; then d is appended, which gives "!bd".
    engine::Subscription changing = dispatcher.Subscribe([&] {
        calls += '!';
        if (!added) added = dispatcher.Subscribe(call('d'));
        c.reset();
    });
    EXPECT_EQ(update(), "cb!");
    EXPECT_EQ(update(), "!bd");

    engine::Subscription bad = dispatcher.Subscribe([] { throw Error("bad"); });
    engine::Subscription worse = dispatcher.Subscribe([] { throw Error("worse"); });
    // Both failures come out together after the other subscribers have run, with the inner errors
    // in call order.
    try {
        update();
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_EQ(calls, "!bd");
        ASSERT_EQ(error.inner().size(), 2u);
        EXPECT_EQ(error.inner()[1].message(), "worse");
    }
    dispatcher.Dispose();
    EXPECT_EQ(update(), "");
    EXPECT_THROW(b = dispatcher.Subscribe(call('e')), Error);
}

TEST(UpdateDispatcher, CallsAtMostOnceInAnInterval) {
    engine::Session session;
    UpdateDispatcher dispatcher;
    std::vector<int> frames;
    int frame = 0;
    // Updates come 0.4 s apart. The first call is due after a full second, at 1.2 s in frame 3.
    // The next second counts from that call, so 2.0 s is too early and frame 6 at 2.4 s is next.
    const auto slow = dispatcher.Subscribe([&] { frames.push_back(frame); }, TimeSpan::fromSeconds(1));
    // An interval of -1 ms means that the callback isn't called at all; if it were, its throw
    // would end the test.
    const auto never = dispatcher.Subscribe([] { throw Error("never"); }, TimeSpan::fromMilliseconds(-1));
    for (; frame < 8; ++frame) {
        dispatcher.Update();
        session.step(0.4);
    }
    EXPECT_THAT(frames, testing::ElementsAre(3, 6));
    // The nearest refused values on both sides: below -1 and above 2147483647 milliseconds.
    for (const double milliseconds : {-2.0, 2147483648.0}) {
        EXPECT_THROW(static_cast<void>(dispatcher.Subscribe([] {}, TimeSpan::fromMilliseconds(milliseconds))),
                     Error);
    }
}

}  // namespace
}  // namespace Kestrova::PlayerLoop
