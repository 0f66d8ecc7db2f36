/*
 * Drives a PlacementCollection by hand, one simulated frame at a time, and checks which queued
 * actions start in which frame. Listeners fill a queue when their placement is invoked; the
 * actions write their names to a shared Journal as they start, and completion callbacks add
 * whether the invocation ended or was cancelled. The fixture's frame() advances the clock, updates
 * the placements and returns what was written since the last look, so the expected lists read as a
 * timeline. Later tests check argument passing, a queue on its own, and a flow state that waits
 * for an idle collection.
 */
#include "host/api/placement_collection.h"

#include "host/api/window_action.h"
#include "host/api/window_pause.h"
#include "host/placements/placement_action_queue.h"
#include "host/placements/wait_placements_idle_state.h"
#include "host/states/state_context.h"
#include "support.h"

namespace Kestrova::Tillwick {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using testing::ElementsAre;

struct Journal {
    std::vector<std::string> events;
    std::vector<std::string> take() { return std::exchange(events, {}); }
};

// Writes its name when it starts, then does what it is told and ends after some frames.
struct TestAction : PlacementAction, ITaggable {
    using Work = std::function<void(TestAction&)>;
    TestAction(const class Placement& placement, Journal& journal, std::string name, int frames = 0,
               Work work = {})
        : PlacementAction(placement, nullptr),
          journal(journal),
          name(std::move(name)),
          frames(frames),
          work(std::move(work)) {}
    // The leading ~ sets these entries apart so that frame() can strip them: when an action is
    // freed is not part of the expected order.
    ~TestAction() override { journal.events.push_back("~" + name); }

    // The name and the work come before the first suspension, so both happen within the update
    // that starts the action. With frames = 0 the coroutine ends there and doesn't look at the
    // token; with frames = 1 a cancellation shows up after one awaited frame.
    Task<void> InvokeAsync(CancelToken token) override {
        journal.events.push_back(name);
        if (work) work(*this);
        for (int i = 0; i < frames; ++i) {
            co_await engine::nextFrame();
            token.throwIfCancelled();
        }
    }
    std::string Tag() const override { return name; }

    using PlacementAction::CancelActions;
    using PlacementAction::InvokePlacement;
    using PlacementAction::ScheduleNextActions;
    using PlacementAction::StopActionQueue;
    Journal& journal;
    std::string name;
    int frames;
    Work work;
};
// Adds nothing but a distinct type, which the lookups by type need in order to tell an exact match
// from a base class match.
struct OtherAction : TestAction {
    using TestAction::TestAction;
};

struct PlacementTest : testing::Test {
    PlacementTest() {
        // Returns the handler it replaces, kept for the destructor. When an error comes along, its
        // message is recorded in place of the text, so a throwing listener shows up as just "bad
        // listener".
        before = engine::setLogHandler([this](engine::LogKind, std::string_view text, const Error* error) {
            lines.push_back(error ? error->message() : std::string(text));
        });
    }
    ~PlacementTest() override {
        session.end();
        // The handler captures this, so it has to be gone before lines is destroyed.
        engine::setLogHandler(before);
    }

    ActionPtr action(std::string name, int frames = 0, TestAction::Work work = {}) {
        return std::make_shared<TestAction>(placements["Lobby"], journal, std::move(name), frames,
                                            std::move(work));
    }
    PlacementCompleted note(std::string name) {
        return [this, name](bool cancelled) {
            journal.events.push_back(name + (cancelled ? " cancelled" : " ended"));
        };
    }
    // The game's frame: the placements move on, then waiting operations.
    std::vector<std::string> frame() {
        // The order shapes the expected timelines: Update starts actions before pump resumes those
        // that await a frame. An action with one awaited frame therefore finishes too late for the
        // Update just before, and its follower starts two calls of frame() after it did.
        session.clock().advance(1.0 / 60);
        placements.Update();
        session.pump();
        std::erase_if(journal.events, [](const std::string& event) { return event[0] == '~'; });
        return journal.take();
    }

    // Members are destroyed in reverse order: the placements go first, while the journal their
    // actions write to on destruction is still there, and the session goes last.
    engine::Session session;
    engine::LogHandler before;
    std::vector<std::string> lines;
    Journal journal;
    PlacementCollection placements;
};

TEST_F(PlacementTest, ActionsQueueFurtherOnesFrameByFrame) {
    placements["Lobby"].AddListener([&](IUiActionQueue& queue, PlacementArgs&) {
        // Added first with priority -1, yet it runs after everything of priority 0; "urgent" is
        // added last with priority 5 and runs first. Within one priority the order of adding
        // holds.
        queue.Add(action("last"), -1);
        queue.Add({action("first", 1,
                          [&](TestAction& self) {
                              // Scheduled actions go directly behind the one that schedules them,
                              // ahead of "second". The action of Nested lines up behind "second"
                              // but before "last", which has the lower priority.
                              self.ScheduleNextActions(action("next 1"), action("next 2", 1));
                              self.InvokePlacement("Nested", PlacementArgs(5), note("Nested"));
                          }),
                   action("second")});
        queue.Add(action("urgent"), 5);
    });
    placements["Nested"].AddListener([&](IUiActionQueue& queue, PlacementArgs& args) {
        queue.Add(action("nested " + std::to_string(args.IntParam())));
    });
    EXPECT_TRUE(placements.IsBusy()) << "nothing was invoked yet";
    // LOBBY finds the placement Lobby, so ids are compared without regard to case.
    const auto queue = placements.Invoke("LOBBY", {}, note("Lobby"));
    EXPECT_EQ(queue->Count(), 4u);
    EXPECT_TRUE(journal.take().empty()) << "actions start with the next update";

    EXPECT_THAT(frame(), ElementsAre("urgent", "first"));
    EXPECT_TRUE(placements.IsBusy());
    EXPECT_THAT(frame(), ElementsAre());
    EXPECT_THAT(frame(), ElementsAre("next 1", "next 2"));
    EXPECT_THAT(frame(), ElementsAre());
    EXPECT_THAT(frame(), ElementsAre("second", "nested 5", "last", "Lobby ended", "Nested ended"));
    EXPECT_FALSE(placements.IsBusy());
    EXPECT_THAT(lines, testing::Contains("[Placements] Invoke TestAction(urgent)"));
}

TEST_F(PlacementTest, InvitesToOneThingAtMost) {
    struct Window final : TestAction, IWindowAction {
        using TestAction::TestAction;
        bool HasOpened() const override { return true; }
        bool IsInvitation() const override { return name.starts_with("offer"); }
    };
    const auto window = [&](const char* name, TestAction::Work work = {}) {
        return std::make_shared<Window>(placements["Lobby"], journal, name, 0, std::move(work));
    };
    bool hasReward = false;
    placements["Lobby"].AddListener([&](IUiActionQueue& queue, PlacementArgs&) {
        // A window that is no invitation uses up the chance as well: after "reward" both offers
        // are dropped, but "result" still opens.
        if (hasReward) queue.Add(window("reward"));
        queue.Add({action("flight"),
                   window("offer 1",
                          [&](TestAction& self) {
                              // An offer scheduled by a running offer is kept; "offer 2", which
                              // merely waits in the queue, is skipped because "offer 1" has
                              // opened.
                              self.ScheduleNextActions(window("offer that was asked for"), action("thanks"));
                          }),
                   window("offer 2"), window("result")});
    });
    placements.Invoke("Lobby");
    EXPECT_THAT(frame(), ElementsAre("flight", "offer 1", "offer that was asked for", "thanks", "result"));
    hasReward = true;
    placements.Invoke("Lobby");
    EXPECT_THAT(frame(), ElementsAre("reward", "flight", "result"));
}

TEST_F(PlacementTest, WindowsWaitForTheEndOfAStory) {
    struct Window final : TestAction, IWindowAction {
        using TestAction::TestAction;
        bool HasOpened() const override { return true; }
        bool IsInvitation() const override { return false; }
    };
    const auto window = [&](const char* name) {
        return std::make_shared<Window>(placements["Lobby"], journal, name, 0, TestAction::Work());
    };
    bool isTold = true;
    WindowPause::Current().IsStoryTold = [&] { return isTold; };
    placements["Lobby"].AddListener([&](IUiActionQueue& queue, PlacementArgs&) {
        queue.Add({action("flight"), window("result"), action("last")});
    });
    placements.Invoke("Lobby");
    // An immediate window isn't held back by the story, in contrast to "result", which waits in
    // the queue and keeps "last" waiting behind it.
    placements.InvokeImmediate(window("look"));
    EXPECT_THAT(frame(), ElementsAre("flight", "look"));
    EXPECT_THAT(frame(), ElementsAre());
    isTold = false;
    EXPECT_THAT(frame(), ElementsAre());
    EXPECT_THAT(frame(), ElementsAre("result", "last"));
}

TEST_F(PlacementTest, CancellingAndFailing) {
    const auto fill = [&](IUiActionQueue& queue, PlacementArgs&) {
        queue.Add({action("one", 1), action("two", 1)});
    };
    placements["Lobby"].AddListener(fill);
    placements["Other"].AddListener(fill);

    placements.Invoke("Lobby", {}, note("Lobby"));
    EXPECT_THAT(frame(), ElementsAre("one"));
    placements.Cancel();
    EXPECT_THAT(frame(), ElementsAre());
    EXPECT_THAT(frame(), ElementsAre("Lobby cancelled")) << "the second never starts";

    placements.Invoke("Lobby", {}, note("Lobby"));
    frame(), frame();
    EXPECT_THAT(frame(), ElementsAre("two"));
    // Nothing is left to start behind "two", so this cancel comes too late to make the invocation
    // count as cancelled.
    placements.Cancel();
    frame();
    EXPECT_THAT(frame(), ElementsAre("Lobby ended")) << "all its work was done";

    placements.Invoke("Lobby", {}, note("Lobby"));
    EXPECT_THAT(frame(), ElementsAre("one"));
    // Lobby is still running, so invoking it again adds nothing: the callback reports cancelled at
    // once and the running queue is returned, the same one that takes "more".
    EXPECT_EQ(placements.Invoke("Lobby", {}, note("Again")), placements.Invoke(action("more")));
    // The two that wait are "two" and "more"; "one" has already left the queue, and nothing of
    // Other was added.
    EXPECT_EQ(placements.InvokeIfNotBusy("Other", {}, note("Ignored"))->Count(), 2u);
    placements.InvokeImmediate("Other", {}, note("Immediate"));
    EXPECT_THAT(journal.take(), ElementsAre("Again cancelled", "Ignored cancelled"));
    EXPECT_THAT(lines, testing::Contains("[Placements] Other started, queue=ImmediateQueue1, funnel=NULL"));
    placements.Reset();
    std::erase_if(journal.events, [](const std::string& event) { return event[0] == '~'; });
    EXPECT_THAT(journal.take(), ElementsAre("Immediate cancelled", "Lobby cancelled"));
    EXPECT_FALSE(placements.IsBusy());

    // A failing action doesn't keep the others.
    struct BadAction final : Actions::IAsyncAction {
        Task<void> InvokeAsync(CancelToken) override { throw Error("broken"); }
    };
    frame();
    placements.Invoke(std::make_shared<BadAction>());
    placements.Invoke(action("after"));
    // The failure uses up this frame; the queue goes on in the next one.
    EXPECT_THAT(frame(), ElementsAre());
    EXPECT_EQ(lines.back(), "[Placements] broken");
    EXPECT_THAT(frame(), ElementsAre("after"));
}

TEST_F(PlacementTest, RefusedInvocationsReportBack) {
    const auto placement = [&](const char* id) { return placements.Invoke(id, {}, note(id)); };
    // Looking up with [] registers a placement, Invoke doesn't. The callback gets its answer even
    // though there is no queue.
    EXPECT_EQ(placement("None"), nullptr);
    EXPECT_TRUE(placements.IsBusy());
    placements["Off"].SetEnabled(false);
    EXPECT_EQ(placement("Off"), nullptr);
    EXPECT_FALSE(placements.IsBusy()) << "a disabled placement wakes the collection too";
    // The error stays inside the invocation: it is logged, and since no action was queued, the
    // invocation ends at once instead of being cancelled.
    placements["Empty"].AddListener([](IUiActionQueue&, PlacementArgs&) { throw Error("bad listener"); });
    EXPECT_NE(placement("Empty"), nullptr);
    EXPECT_THAT(journal.take(), ElementsAre("None cancelled", "Off cancelled", "Empty ended"));
    EXPECT_THAT(lines,
                ElementsAre("[Placements] Placemend None is not registered", "[Placements] Off is disabled",
                            "[Placements] Empty started, queue=DefaultQueue, funnel=NULL", "bad listener",
                            "[Placements] Empty ended"));
    EXPECT_THROW(placements.AddPlacement("empty", "tag"), Error);
}

TEST_F(PlacementTest, EachInvocationHasItsOwnArguments) {
    std::vector<std::string> seen;
    // The nested invocation writes to a funnel of its own; if it shared the one of Outer, the
    // second listener of Outer would see "inner".
    placements["Inner"].AddListener(
        [](IUiActionQueue&, PlacementArgs& args) { args.Funnel()->Source = "inner"; });
    placements["Outer"].AddListener([&](IUiActionQueue&, PlacementArgs& args) {
        args.Funnel()->Source = "outer";
        placements.Invoke("Inner");
    });
    placements["Outer"].AddListener([&](IUiActionQueue&, PlacementArgs& args) {
        seen.push_back(args.Placement()->Id() + " " + args.Funnel()->Source.value_or("none") + " " +
                       args.ToString());
    });
    placements.Invoke("Outer");
    placements.Invoke("Outer", PlacementArgs("gift"));
    placements.Invoke("Outer", PlacementArgs(true));
    EXPECT_THAT(seen, ElementsAre("Outer outer Outer", "Outer outer Outer(gift)", "Outer outer Outer"));

    // An int is kept apart from the object parameter, so HasParam is false for 5. StringParam
    // gives null for an object of another type.
    const PlacementArgs number(5), text("gift"), record(std::vector<int>{1, 2});
    EXPECT_EQ(number.IntParam(), 5);
    EXPECT_FALSE(number.HasParam());
    EXPECT_EQ(*text.StringParam(), "gift");
    EXPECT_EQ(record.StringParam(), nullptr);
    EXPECT_EQ(record.ObjectParam<std::vector<int>>()->size(), 2u);
    EXPECT_THROW(PlacementArgs(1, nullptr), Error);
}

TEST_F(PlacementTest, QueueFindsActionsByType) {
    const auto queue = std::make_shared<PlacementActionQueue>("Queue", &placements, false);
    const auto derived = std::make_shared<OtherAction>(placements["Lobby"], journal, "derived");
    queue->Add(derived);
    EXPECT_FALSE(queue->Contains<TestAction>()) << "the exact type";
    EXPECT_TRUE(queue->Contains<OtherAction>());
    queue->Remove<TestAction>();
    EXPECT_EQ(queue->Count(), 0u) << "derived types too";
    queue->Add(derived);
    EXPECT_TRUE(queue->Remove(derived.get()));
    EXPECT_FALSE(queue->Remove(derived.get()));

    // Each AddFirst goes before all others, so adding 2 and then 1 gives 1, 2. They even stay
    // ahead of the highest possible priority.
    for (const char* name : {"front 2", "front 1"}) queue->AddFirst(action(name));
    queue->Add(action("highest"), std::numeric_limits<int>::max());
    // Starts the run without running an action; that takes the Update below. A queue accepts one
    // run at a time, so the second call fails.
    const Task<void> task = queue->InvokeAsync({});
    EXPECT_THROW(queue->InvokeAsync({}).forget(), Error);
    queue->Update();
    EXPECT_TRUE(task.isOk());
    std::erase_if(journal.events, [](const std::string& event) { return event[0] == '~'; });
    EXPECT_THAT(journal.take(), ElementsAre("front 1", "front 2", "highest"));
}

struct Frames final : PlayerLoop::IUpdateProvider {
    engine::Subscription Subscribe(std::function<void()> update, engine::TimeSpan) override {
        return event.subscribe(std::move(update));
    }
    engine::Event<> event;
};

TEST_F(PlacementTest, FlowWaitsForIdlePlacements) {
    Frames frames;
    DependencyInjection::ServiceProvider services{Hosting::SynchronizedServiceCollection()};
    const auto context = States::StateContext::Create(typeid(WaitPlacementsIdleState), services);
    WaitPlacementsIdleState state(frames, placements, {});
    const auto task = state.Execute(*context, {});
    const auto next = [&] {
        // The state looks at the placements before they move on in frame(), so it notices one
        // round later that they are idle: "one" runs in the second round and the task ends in the
        // third.
        frames.event.raise();
        frame();
        return task.isDone();
    };
    EXPECT_FALSE(next()) << "a collection that never ran counts as busy";
    placements["Lobby"].AddListener([&](IUiActionQueue& queue, PlacementArgs&) { queue.Add(action("one")); });
    placements.Invoke("Lobby");
    EXPECT_FALSE(next());
    EXPECT_TRUE(next());
    EXPECT_EQ(task.result()->ToString(), "GoBack");
    EXPECT_FALSE(frames.event.hasListeners());
}

}  // namespace
}  // namespace Kestrova::Tillwick
