/*
 * Runs state machines on scripted states and checks which states run, in what order and when. Each
 * ScriptedState writes its class name to the shared Script and lets the test's run function decide
 * the outcome: a command, an error or a wait without end. Some tests execute a machine directly;
 * the others go through AppStateMachineWrapper and its forced pushes. Waiting work moves on in
 * session.step(), so the checks around a step show what happens at once and what happens later.
 * Sub-states that run beside a main state are covered too.
 */
#include "host/states/state_machine.h"

#include "host/states/app_state_machine.h"
#include "host/states/state_factory.h"
#include "support.h"

namespace Kestrova::States {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Task;
using testing::ElementsAre;
using Tillwick::AppStateMachine;
using Tillwick::AppStateMachineIdleState;

// What the scripted states do, and what they did.
struct Script : engine::Object {
    std::function<Task<CommandPtr>(const std::string& state, IStateContext&, CancelToken)> run;
    std::vector<std::string> events;
};

struct ScriptedState : IState {
    struct Args {};
    ScriptedState(IInitializeContext& context, Args) : script(context.Get<Script>()) {}
    Task<CommandPtr> Execute(IStateContext& context, CancelToken token) override {
        // The name is that of the class, which is why A, B and C are separate classes with no
        // content of their own. The test has to set run before the first of them executes.
        const std::string name = engine::classNameOf(*this);
        script.events.push_back(name);
        return script.run(name, context, token);
    }
    Script& script;
};
struct A final : ScriptedState {
    using ScriptedState::ScriptedState;
};
struct B final : ScriptedState {
    using ScriptedState::ScriptedState;
};
struct C final : ScriptedState {
    using ScriptedState::ScriptedState;
};

struct WaitingState final : StateWithCompletionSource {
    struct Args {};
    WaitingState(IInitializeContext&, Args) {}
    void finish(CommandPtr command) { CompletionSource.trySetResult(std::move(command)); }
};

// The lobby and the level are machines of their own with an idle state.
struct LobbyRootState final : StateMachine {
    struct Args {};
    // The initial sequence is empty, so the machine goes straight to its idle command and stays in
    // WaitingState until something is forced on it.
    LobbyRootState(IInitializeContext& context, Args)
        : StateMachine(context, {}, Commands::GoTo<WaitingState>()) {}
};
struct LevelRootState final : StateMachine {
    struct Args {};
    LevelRootState(IInitializeContext& context, Args)
        : StateMachine(context, {}, Commands::GoTo<WaitingState>()) {}
};

// Ends later than it is told to.
struct SlowSubState final : IState {
    Task<CommandPtr> Execute(IStateContext&, CancelToken token) override {
        // Holds back the end of its main state by 50 ms after the cancel, which gives a test time
        // to push again meanwhile.
        co_await engine::whenCancelled(token);
        co_await engine::delay(engine::TimeSpan::fromMilliseconds(50));
        throw token.error();
    }
};

struct StateMachineTest : testing::Test {
    StateMachineTest() {
        states.Add<A>();
        states.Add<B>();
        states.Add<C>();
        states.Add<WaitingState>();
        states.Add<LobbyRootState>();
        states.Add<LevelRootState>();
        states.Add<AppStateMachine>();
        states.Add<AppStateMachineIdleState>();
        // One factory object answers under three types and is held by reference, so sub-states
        // that a test adds later still reach the machines.
        services.AddSingleton<StateFactory, IStateRegistry, IStateFactory>(states);
        services.AddSingleton<Logging::ILoggerFactory>(log);
        services.AddSingleton<Script>(script);
        provider = std::make_unique<DependencyInjection::ServiceProvider>(services);
    }
    ~StateMachineTest() override { session.end(); }

    // Gives "none" both when no machine runs and when the machine has no state at the moment.
    std::string current() {
        const auto machine = wrapper.StateMachine();
        const auto state = machine ? machine->CurrentState() : nullptr;
        return state ? engine::classNameOf(*state) : "none";
    }

    // The provider refers to states, log and script, so it is declared after them and destroyed
    // before them.
    engine::Session session;
    StateFactory states;
    Testing::LogRecorder log;
    Script script;
    Hosting::SynchronizedServiceCollection services;
    std::unique_ptr<DependencyInjection::ServiceProvider> provider;
    AppStateMachineWrapper wrapper;
};

// A finished task, which lets a machine go on without a session step.
Task<CommandPtr> ready(CommandPtr command) {
    return engine::taskOf(std::move(command));
}

TEST_F(StateMachineTest, RunsWhatItsStackSays) {
    struct Machine final : StateMachine {
        using StateMachine::StateMachine;
    };
    const auto context = StateContext::Create(typeid(Machine), *provider);
    const auto lazyNone = Commands::Lazy([](IServiceProvider&) -> CommandPtr { return nullptr; }, "None");
    const auto lazyBad = Commands::Lazy([](IServiceProvider&) -> CommandPtr { throw Error("bad"); }, "Bad");
    const auto lazyB = Commands::Lazy([](IServiceProvider&) { return Commands::GoTo<B>(); }, "B");
    const CommandPtr toC = Commands::GoTo<C>();
    // ExitTo ends the machine with GoTo(LevelRoot) as its result, so the GoTo(A) behind it doesn't
    // run. The two lazy commands that yield null or throw are skipped.
    Machine machine(
        *context,
        {Commands::GoTo<A>(), Commands::Sequence({toC, Commands::GoTo<B>(), toC, lazyB}), lazyNone, lazyBad,
         Commands::GoTo<B>(), Commands::ExitTo<LevelRootState>(), Commands::GoTo<A>()},
        nullptr);
    // Counts runs of A and B but not of C: A takes 1 and 2, the B in the Sequence 3, the lazy B 4,
    // and the last B 5, the one that throws.
    int runs = 0;
    script.run = [&](const std::string& name, IStateContext&, CancelToken) {
        // The first A is replaced by another A; the last B fails and is dropped.
        if (name == "A") return ready(++runs == 1 ? Commands::GoTo<A>() : Commands::GoBack());
        if (name == "B" && ++runs == 5) throw Error("broken state");
        return ready(Commands::GoBack());
    };
    const Task<CommandPtr> task = machine.Execute(*context, {});
    // Every scripted task is finished already, so the machine runs to its end inside Execute.
    ASSERT_TRUE(task.isOk());
    EXPECT_EQ(task.result()->ToString(), "GoTo(LevelRoot)") << "what its parent goes on with";
    EXPECT_THAT(script.events, ElementsAre("A", "A", "C", "B", "C", "B", "B"));
    EXPECT_EQ(log.lines.front(),
              "Machine: Initial sequence: GoTo(A) -> Sequence[GoTo(C)->GoTo(B)->GoTo(C)->Lazy(B)] -> "
              "Lazy(None) -> Lazy(Bad) -> "
              "GoTo(B) -> ExitTo(LevelRoot) -> GoTo(A)");
    EXPECT_THAT(log.lines,
                testing::Contains("!!Machine: IsLazy Lazy(Bad) evaluation produces exception. Ignoring"));
    EXPECT_THAT(log.lines, testing::Contains("!!B: Unhandled exception."));
    EXPECT_EQ(log.lines.back(), "Machine: Exiting state machine with GoTo(LevelRoot)");
}

TEST_F(StateMachineTest, ForcedCommandInterruptsTheStateWhichRunsAgain) {
    struct Machine final : StateMachine {
        using StateMachine::StateMachine;
    };
    const auto context = StateContext::Create(typeid(Machine), *provider);
    Machine machine(*context, {Commands::GoTo<A>()}, nullptr);
    engine::CompletionSource<void> closing;
    int runsOfA = 0;
    script.run = [&](const std::string& name, IStateContext& state, CancelToken token) -> Task<CommandPtr> {
        if (name == "B") {
            // This task stays open until closing is completed, and the state that follows B may
            // not start before that.
            state.AddStopAwaitable(closing.task());
            return ready(Commands::GoBack());
        }
        // The first run waits until it is cancelled; the repeated one goes back and so lets the
        // machine end.
        if (++runsOfA == 2) return ready(Commands::GoBack());
        return engine::withCancellation(engine::CompletionSource<CommandPtr>().task(), token);
    };
    const Task<CommandPtr> task = machine.Execute(*context, {});
    const auto first = machine.CurrentState();
    machine.PushForce(Commands::GoTo<B>());
    EXPECT_EQ(machine.CurrentState(), first) << "nothing runs inside the push";
    session.step();
    EXPECT_THAT(script.events, ElementsAre("A", "B"));
    EXPECT_NE(machine.CurrentState(), first) << "A is made anew, but waits for the stop work of B";
    closing.trySetResult();
    session.step();
    EXPECT_THAT(script.events, ElementsAre("A", "B", "A"));
    EXPECT_TRUE(task.isOk());
    EXPECT_THAT(log.lines, testing::Contains("Machine: Cancelled GoTo(A). Will repeat later."));
}

TEST_F(StateMachineTest, ForcedStateDoesNotWaitForOldStopWork) {
    struct Machine final : StateMachine {
        using StateMachine::StateMachine;
    };
    const auto context = StateContext::Create(typeid(Machine), *provider);
    Machine machine(*context, {Commands::GoTo<A>(), Commands::GoTo<B>()}, nullptr);
    script.run = [&](const std::string& name, IStateContext& state, CancelToken) {
        // This stop work never ends. A normal successor waits for it in vain, but a forced one
        // starts without it, and so does B, which the push interrupted and which is repeated after
        // C.
        if (name == "A") state.AddStopAwaitable(engine::CompletionSource<void>().task());
        return ready(Commands::GoBack());
    };
    const Task<CommandPtr> task = machine.Execute(*context, {});
    session.step();
    EXPECT_THAT(script.events, ElementsAre("A")) << "B waits until A has stopped";
    machine.PushForce(Commands::GoTo<C>());
    session.step();
    EXPECT_THAT(script.events, ElementsAre("A", "C", "B"));
    EXPECT_TRUE(task.isOk());
}

TEST_F(StateMachineTest, FlowFollowsForcedPushesFrameByFrame) {
    engine::CancelSource life;
    const auto handle = wrapper.StartStateMachine(*provider, life.token());
    ASSERT_TRUE(handle.isOk());
    EXPECT_EQ(current(), "AppStateMachineIdleState");

    wrapper.ForcePushState<LobbyRootState>();
    wrapper.ForcePushState<LevelRootState>();
    EXPECT_EQ(current(), "AppStateMachineIdleState");
    session.step();
    EXPECT_EQ(current(), "LobbyRootState") << "the idle state takes the first of two";

    wrapper.ForcePushState<LevelRootState>();
    session.step();
    EXPECT_EQ(current(), "LevelRootState");
    // Here a running machine receives both pushes, and the later one replaces the earlier; the
    // idle state above kept the earlier one instead.
    wrapper.ForcePushState<AppStateMachineIdleState>();
    wrapper.ForcePushState<LobbyRootState>();
    session.step();
    EXPECT_EQ(current(), "LobbyRootState") << "a machine takes the last of two";
    wrapper.ForcePushState<AppStateMachineIdleState>();
    session.step();
    EXPECT_EQ(current(), "AppStateMachineIdleState");

    // A new start ends the old run first; the old handle then stops nothing.
    const auto second = wrapper.StartStateMachine(*provider, life.token());
    session.step();
    ASSERT_TRUE(second.isOk());
    // The old handle belongs to the first run only. If it stopped whatever runs now, the check
    // below would find "none".
    handle.result()->Dispose();
    session.step();
    EXPECT_EQ(current(), "AppStateMachineIdleState");

    life.cancel();
    session.step();
    EXPECT_EQ(current(), "none");
    try {
        // Without a running machine nothing can take the push, so it has to throw; ADD_FAILURE
        // reports the case that it returns.
        wrapper.ForcePushState<LobbyRootState>();
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_EQ(error.message(),
                  "Cannot force push state when current state is not a state machine or idle state.");
    }
}

TEST_F(StateMachineTest, NothingForcedIsLostWhileSubStatesEnd) {
    states.AddSubState<LobbyRootState, SlowSubState, LobbyRootState::Args>(
        [](IInitializeContext&, LobbyRootState::Args) { return std::make_shared<SlowSubState>(); });
    const auto handle = wrapper.StartStateMachine(*provider, {});
    wrapper.ForcePushState<LobbyRootState>();
    session.step();
    EXPECT_EQ(current(), "LobbyRootState") << "the main state, not its wrapper";

    wrapper.ForcePushState<AppStateMachineIdleState>();
    session.step(0.01);
    EXPECT_EQ(current(), "LobbyRootState") << "its sub-state takes 50 ms to end";
    wrapper.ForcePushState<LevelRootState>();
    // The 60 ms exceed the 50 ms delay, so Lobby ends within this step. The push of Level came
    // while it was ending and still replaces the idle state that was asked for before.
    session.step(0.06);
    EXPECT_EQ(current(), "LevelRootState");
}

struct SubState final : StateWithCompletionSource, IInitializableState {
    SubState(Script& script, std::string name) : script(script), name(std::move(name)) {}
    Task<void> InitializeAsync(CancelToken) override {
        script.events.push_back("initialize " + name);
        // InitializeAsync is a coroutine, so this error ends up in the returned task. Execute
        // below is a plain function, and its error leaves the call itself; the machine has to cope
        // with both.
        if (name == "bad start") throw Error("no start");
        co_return;
    }
    Task<CommandPtr> Execute(IStateContext& context, CancelToken token) override {
        script.events.push_back("execute " + name);
        if (name == "bad run") throw Error("no run");
        return StateWithCompletionSource::Execute(context, token);
    }
    void finish(CommandPtr command) { CompletionSource.trySetResult(std::move(command)); }
    Script& script;
    std::string name;
};

TEST_F(StateMachineTest, SubStateEndsTheStateAndFailuresStaySilent) {
    struct Machine final : StateMachine {
        using StateMachine::StateMachine;
    };
    std::shared_ptr<SubState> badge;
    // Key only serves to give each sub-state a StateKey of its own; the log names it later, as in
    // "constructing of int".
    const auto add = [&]<class Key>(std::string name) {
        states.AddSubState(
            StateKey::Of<A, A::Args>(), StateKey::Of<Key, A::Args>(),
            [&, name](IInitializeContext&, const std::any&, IState* main) -> std::shared_ptr<IState> {
                EXPECT_NE(dynamic_cast<A*>(main), nullptr);
                if (name == "none") throw Error("no such state");
                const auto made = std::make_shared<SubState>(script, name);
                if (name == "badge") badge = made;
                return made;
            });
    };
    add.operator()<int>("none");
    add.operator()<char>("bad start");
    add.operator()<bool>("bad run");
    add.operator()<long>("badge");
    // The key long is taken already for A, and a second sub-state under the same key is refused.
    EXPECT_THROW(add.operator()<long>("badge"), Error);

    const auto context = StateContext::Create(typeid(Machine), *provider);
    Machine machine(*context, {Commands::GoTo<A>()}, nullptr);
    CancelToken tokenOfA;
    script.run = [&](const std::string& name, IStateContext&, CancelToken token) -> Task<CommandPtr> {
        if (name == "B") return ready(Commands::GoBack());
        // Never ends, whatever it is told.
        tokenOfA = token;
        return engine::CompletionSource<CommandPtr>().task();
    };
    const Task<CommandPtr> task = machine.Execute(*context, {});
    // The sub-states are initialized before A executes, and they execute after it. One that failed
    // to initialize is executed nevertheless; "none" could not be made and is missing.
    EXPECT_THAT(script.events, ElementsAre("initialize bad start", "initialize bad run", "initialize badge",
                                           "A", "execute bad start", "execute bad run", "execute badge"));
    session.step();
    EXPECT_FALSE(task.isDone());
    // The command of a sub-state becomes the outcome of A: the token of A is cancelled and the
    // machine goes on to B.
    badge->finish(Commands::GoTo<B>());
    session.step();
    EXPECT_TRUE(tokenOfA.isCancelled());
    // A ignores its token, so the machine waits for it a limited time: 90 ms are not enough, with
    // 20 ms more it gives up, logs A as unfinished and runs B.
    session.step(0.09);
    EXPECT_FALSE(task.isDone());
    session.step(0.02);
    EXPECT_TRUE(task.isOk());
    EXPECT_EQ(script.events.back(), "B");
    std::erase_if(log.lines, [](const std::string& line) { return line[0] != '!'; });
    EXPECT_THAT(
        log.lines,
        ElementsAre("!!A: An exception occurred during constructing of int. As it sub-state, it's skipped.",
                    "!!A: Exception during sub state SubState initialize.",
                    "!!A: Exception during sub state SubState execute.", "!A: Unfinished main state A."));
}

TEST_F(StateMachineTest, FailedStartIsLogged) {
    DependencyInjection::ServiceProvider empty{Hosting::SynchronizedServiceCollection()};
    std::vector<std::string> errors;
    const auto before =
        engine::setLogHandler([&](engine::LogKind, std::string_view text, const Error* error) {
            errors.push_back(error->message());
        });
    // No services are registered in empty, so the start fails. The caller still gets a finished
    // handle that can be disposed, and the failure shows only in the log.
    const auto handle = wrapper.StartStateMachine(empty, {});
    // Put back before the first ASSERT, which could leave the test early, because the handler
    // refers to the local errors.
    engine::setLogHandler(before);
    ASSERT_TRUE(handle.isOk());
    handle.result()->Dispose();
    EXPECT_EQ(errors.size(), 1u);
    EXPECT_EQ(current(), "none");
}

}  // namespace
}  // namespace Kestrova::States
