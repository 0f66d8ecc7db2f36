/*
 * Checks the story language from both ends: which commands the compiler makes of a script, and in
 * what order and at what time a program runs them. The compiler tests compare command names, error
 * texts and log lines. The program tests use a Stage, whose steps write their names into a list
 * when they run, so that one comparison shows order, waiting and skipping. Its time passes only
 * when the test calls wait.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/scene/node.h"
#include "story/lang/call.h"
#include "story/lang/compiler.h"
#include "story/lang/environment.h"
#include "story/lang/flow_commands.h"
#include "story/lang/program.h"

using namespace Novel::NLang;
using testing::ElementsAre;

namespace {

std::vector<std::string> namesIn(const NLangProgram& program) {
    std::vector<std::string> names;
    for (const CommandPtr& command : program.Commands()) names.push_back(command->Name());
    return names;
}

struct Host final : engine::Component {};

// Runs programs made of steps that write down when they happen.
struct Stage {
    // Makes a command with two forms: the usual one notes its name, the instant one adds "at
    // once". Both hold the stage, so it must outlive the program.
    CommandPtr step(std::string name, CommandTraits traits = {}) {
        traits.name = name;
        return Command(
            traits,
            [this, name](const CommandCall& call) {
                seen.push_back(name);
                // Kept for the test, which ends the step by calling waiting(). The next step that
                // is given a completion takes its place.
                if (call.completed) waiting = call.completed;
            },
            [this, name](const CommandCall&) { seen.push_back(name + " at once"); });
    }
    void run(CommandList commands) {
        program = std::make_shared<NLangProgram>(std::make_shared<CommandList>(std::move(commands)));
        start();
    }
    void start() {
        // Subscribed before the program starts, so that even one that ends at once is heard.
        program->Finished.subscribe(host.life(), [this](bool isCancelled) {
            seen.push_back(isCancelled ? "cancelled" : "finished");
        });
        host.startRoutine(NLangProgram::Run(program, nullptr));
    }
    // Time passes in short frames, as in the game: wait(0.2) makes four steps of 0.05.
    void wait(double seconds) {
        for (double past = 0; past < seconds; past += 0.05) session.step(0.05);
    }

    // Stands before host, because the members are made in this order and the node needs a session.
    engine::Session session;
    Host& host = engine::Node::create("Host").add<Host>();
    std::shared_ptr<NLangProgram> program;
    std::vector<std::string> seen;
    engine::Completion<> waiting;
};

}  // namespace

TEST(StoryLanguage, StatementsBecomeCommands) {
    const engine::Session session;
    // Some of these are easily broken. A capital letter makes "Say" no keyword, while "@@CAM" is
    // still known. "@cam" is a camera command, "@camel" a character. "move" with obj: and state:
    // becomes changestate. An unknown word or sku gives no command. The body of a function isn't
    // part of the program around it, so of "greet" only endf and the call are seen.
    const struct {
        const char* script;
        std::vector<std::string> names;
    } cases[] = {
        {"@Pipkin say \"Hello \\\"you\\\"?\"\n", {"say"}},
        {"@Pipkin Say \"Hello\"\n", {}},  // no keyword
        {"hide @a;hide @b", {"hide_character", "hide_character"}},
        {"move @a 10 -20.5 1\nmove obj:Gate state:1 duration:0.5\n", {"move", "changestate"}},
        {"// A comment of its own\n@@CAM l:Gate z:2.4\r\n\r\n@@nonsense 3\n@@wait .5",
         {"camlocation", "wait"}},
        {"@cam 1 2 3 4\n@camel look happy flipx 0.3\n", {"cam", "impression"}},
        {"again:\nuserselect way \"Where?\" left:\"To the left\" right:Right\ngoto again\n",
         {"label", "showchoice2", "goto"}},
        {"$name = \"Anna\"\n@@sh 5\n@@addsku sku:hammer amount:2\n@@addsku sku:nothing amount:2\n",
         {"assign", "addshovels", "addSKU"}},
        {"function greet who\n@@wait 1\n@@endf\ncall greet \"Anna\"\n", {"endf", "callf"}},
        {"@@showcurtains\n@@state obj:Gate\n@@exit", {"showcurtains", "exit"}},
    };
    for (const auto& [script, names] : cases) {
        std::string error;
        EXPECT_EQ(namesIn(*NLangCompiler::Compile(script, &error)), names) << script;
        // Even the unknown word leaves this empty; it is reported through the log instead.
        EXPECT_EQ(error, "") << script;
    }
}

TEST(StoryLanguage, AMistakeLeavesTheOtherStatements) {
    const engine::Session session;
    std::string error;
    // The second line is the mistake. The commands before and after it must both be there, but
    // what becomes of the line itself is left open.
    const auto program = NLangCompiler::Compile("@@wait 1\nhideall 5\n@@addcoins 3\n", &error);
    EXPECT_NE(error, "");
    EXPECT_THAT(namesIn(*program), testing::Contains("addcoins"));
    EXPECT_EQ(program->Commands().front()->Name(), "wait");
}

namespace {

// Collects the warnings and errors that the compiler logs; plain log lines are left out. The
// handler writes into a local list, so the old one is put back before that list goes away.
std::vector<std::string> problemsOf(const ScriptSource& source) {
    std::vector<std::string> problems;
    const auto before = engine::setLogHandler([&](engine::LogKind kind, std::string_view line, const auto*) {
        if (kind != engine::LogKind::Log) problems.emplace_back(line);
    });
    NLangCompiler::Compile(source);
    engine::setLogHandler(before);
    return problems;
}

}  // namespace

TEST(StoryLanguage, MisspeltWordsAreNamedWithTheirPlace) {
    const engine::Session session;
    ScriptSource source("@@wait 1\n", "farm/before");
    source.Add("@@wait 1\n@@pinchof\n@@stat obj:Gate state:1", "farm/gate");
    EXPECT_THAT(problemsOf(source),
                ElementsAre(testing::StartsWith("farm/gate:2: there is no word \"@@pinchof\""),
                            testing::StartsWith("farm/gate:3: there is no word \"@@stat\"")));
}

TEST(StoryLanguage, AllStoriesOfTheGameCanBeRead) {
    const engine::Session session;
    // The path is relative, so the test has to run in the folder that holds content.
    for (const auto& file : std::filesystem::recursive_directory_iterator("content")) {
        const std::string path = file.path().string();
        if (path.find("/scripts/") == path.npos) continue;
        // The path serves as the name of the source, so a problem tells its file and line.
        EXPECT_THAT(problemsOf({engine::files::readAll(path), path}), ElementsAre());
    }
}

TEST(StoryProgram, WaitsAsEachCommandAsks) {
    Stage stage;
    // The pause of one second holds back b, so after 0.8 seconds only a has run and after 1.6 also
    // b. Then b waits until the test completes it, which holds back c. The AsyncCommand lifts the
    // waiting from d, and e follows without a completion.
    stage.run({stage.step("a"), WaitCommand(1), stage.step("b", {.waits = true}), stage.step("c"),
               AsyncCommand(), stage.step("d", {.waits = true}), stage.step("e")});
    stage.wait(0.8);
    EXPECT_THAT(stage.seen, ElementsAre("a"));
    stage.wait(0.8);
    EXPECT_THAT(stage.seen, ElementsAre("a", "b"));
    stage.waiting();
    stage.wait(0.5);
    EXPECT_THAT(stage.seen, ElementsAre("a", "b", "c", "d", "e", "finished")) << "nobody waits for d";
}

TEST(StoryProgram, WhoHurriesGetsTheInstantForms) {
    Stage stage;
    const CommandTraits line{.waits = true, .skippable = true};
    // Skipping releases a, which had already begun, and runs b in its instant form. c isn't
    // skippable, so it runs as usual and waits. Once completed, d is still skipped, until
    // StopSkipCommand lets e run as usual. As e waits, there is no "finished".
    stage.run({stage.step("a", line), stage.step("b", line), stage.step("c", {.waits = true}),
               stage.step("d", line), StopSkipCommand(), stage.step("e", line)});
    stage.wait(0.2);
    stage.program->SetSkip();
    stage.wait(0.2);
    EXPECT_THAT(stage.seen, ElementsAre("a", "b at once", "c"));
    stage.waiting();
    stage.wait(0.3);
    EXPECT_THAT(stage.seen, ElementsAre("a", "b at once", "c", "d at once", "e"));
}

TEST(StoryProgram, WhoHurriesIsHeardBehindJumpsAndInFunctions) {
    Stage stage;
    const CommandTraits line{.waits = true, .skippable = true};
    // The functions are known to all programs, not only to this one, so the name stays taken after
    // the test.
    auto& talk = NLangEnv::All().KnownFunctions["talk"] = std::make_shared<NLangFunction>();
    *talk->commands = {stage.step("a", line), stage.step("b", line)};
    // The same steps are reached once by a jump and once by a call, and hurrying must have the
    // same effect both ways.
    const CommandList ways[] = {
        {GotoCommand("talk"), LabelCommand("talk"), stage.step("a", line), stage.step("b", line),
         stage.step("c", line)},
        {CallFunctionCommand("talk", {}), stage.step("c", line)},
    };
    for (const CommandList& way : ways) {
        stage.seen.clear();
        stage.run(way);
        stage.wait(0.3);
        stage.program->SetSkip();
        stage.wait(0.3);
        EXPECT_THAT(stage.seen, ElementsAre("a", "b at once", "c at once", "finished"));
    }
}

TEST(StoryProgram, JumpsAndEnds) {
    Stage stage;
    // The jump passes over b and lands behind "end:". ExitCommand then ends the program before d,
    // and that counts as cancelled.
    stage.run({stage.step("a"), GotoCommand("end"), stage.step("b"), LabelCommand("other:"),
               LabelCommand("end:"), stage.step("c"), ExitCommand(), stage.step("d")});
    stage.wait(0.5);
    EXPECT_THAT(stage.seen, ElementsAre("a", "c", "cancelled"));

    stage.seen.clear();
    // Without a matching label b is passed over as well, but the last step still runs before the
    // program ends as cancelled.
    stage.run({stage.step("a"), GotoCommand("nowhere"), stage.step("b"), stage.step("c")});
    stage.wait(0.5);
    EXPECT_THAT(stage.seen, ElementsAre("a", "c", "cancelled")) << "a script without labels ends";
}

TEST(StoryProgram, FunctionsGetTheirArgumentsAndComeBack) {
    Stage stage;
    // The result isn't needed: compiling makes the function known to the next script. Its wait and
    // that of the caller take a second each, so nothing has ended after 1.5 seconds and all has
    // after 2.5.
    NLangCompiler::Compile("function pause seconds\n@@wait 1\n@@exit\n@@endf\n");
    stage.program = NLangCompiler::Compile("call pause 3\n@@wait 1\n");
    stage.start();
    stage.wait(1.5);
    EXPECT_TRUE(stage.seen.empty()) << "the function's exit ends only the function";
    stage.wait(1);
    EXPECT_THAT(stage.seen, ElementsAre("finished"));
}
