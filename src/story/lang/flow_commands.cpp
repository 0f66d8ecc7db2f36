/*
 * Makes the commands that steer a script: jumps and their labels, pauses, skipping, function
 * calls, variables and the end. Most are a CallCommand with a small lambda that acts on the
 * running program through call.env.application or on the following command through call.next.
 * Jumps and labels do nothing when executed; they merely answer questions about themselves. A
 * function call starts a program of its own with its own environment.
 */
#include "story/lang/flow_commands.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "player/api/player.h"
#include "story/lang/environment.h"
#include "story/lang/program.h"
#include "story/stage/novel_controller.h"

namespace Novel::NLang {

namespace {

// Blanks go first, so that the dollars stand at the ends: " $name$ " becomes "name". Dollars in
// the middle stay.
std::string WithoutDollars(std::string_view text) {
    text = engine::trim(text);
    while (text.starts_with('$')) text.remove_prefix(1);
    while (text.ends_with('$')) text.remove_suffix(1);
    return std::string(text);
}

// Serves as label and as goto, told apart by its name alone. Executing it gives no routine; the
// jump is for whoever asks IsGoto() and Label().
class Mark final : public BaseCommand {
public:
    Mark(std::string name, std::string label) : BaseCommand({std::move(name)}), _label(std::move(label)) {}
    bool IsLabel() const override { return Name() == "label"; }
    bool IsGoto() const override { return Name() == "goto"; }
    std::string Label(NLangEnv&) const override {
        if (IsLabel()) return _label;
        // A goto may name a variable: "$next" is replaced by what the player has stored under
        // "next" at the moment of the jump. Quotation marks are removed afterwards, so a quoted
        // value finds its label, too.
        std::string label = _label;
        if (label.starts_with('$')) {
            const auto* player = FindPlayer();
            label = player ? player->GetVar(WithoutDollars(label)) : "";
        }
        return engine::replaceAll(std::move(label), "\"", "");
    }

protected:
    std::optional<engine::Routine> OnExecute(const NLangEnvPtr&, BaseCommand*) override {
        return std::nullopt;
    }

private:
    std::string _label;
};

// Looks the function up when it is run, so it may become known after the call was compiled.
class FunctionCall final : public BaseCommand {
public:
    FunctionCall(std::string name, std::vector<std::string> parameters)
        : BaseCommand({"callf"}), _name(std::move(name)), _parameters(std::move(parameters)) {}

protected:
    std::optional<engine::Routine> OnExecute(const NLangEnvPtr& env, BaseCommand*) override {
        const auto& functions = NLangEnv::All().KnownFunctions;
        const auto found = functions.find(_name);
        if (found == functions.end()) {
            engine::logError("No such function " + _name);
            return std::nullopt;
        }
        const NLangFunction& function = *found->second;
        NLangEnvPtr own = NLangEnv::Create();
        // Values go to names by position. Surplus values are dropped, and names without a value
        // stay unset.
        for (std::size_t i = 0; i < function.paramNames.size() && i < _parameters.size(); ++i) {
            own->Vars[function.paramNames[i]] = _parameters[i];
        }
        const auto program = std::make_shared<NLangProgram>(function.commands, "func_" + function.name);
        // The caller learns of the called program before it starts to run.
        if (env->application) env->application->SetCalled(program);
        return NLangProgram::Run(program, std::move(own));
    }

private:
    std::string _name;
    std::vector<std::string> _parameters;
};

CommandPtr Make(
    CommandTraits traits, CallCommand::Call call = [](const CommandCall&) {}) {
    return std::make_shared<CallCommand>(std::move(traits), std::move(call));
}

}  // namespace

CommandPtr GotoCommand(std::string label) {
    return std::make_shared<Mark>("goto", std::move(label));
}

// Trailing colons are dropped, so "start:" is found by a goto to "start".
CommandPtr LabelCommand(std::string label) {
    while (label.ends_with(':')) label.pop_back();
    return std::make_shared<Mark>("label", std::move(label));
}

CommandPtr WaitCommand(double seconds) {
    return Make({"wait", false, true, true, seconds});
}

CommandPtr AsyncCommand() {
    return Make({"async", false, true, true}, [](const CommandCall& call) {
        // A command that can't be skipped hands this on to the one it starts, since the two act as
        // one.
        if (call.next && !call.command.Skippable) call.next->Skippable = false;
        if (call.env.application) call.env.application->RunNextCommandAsync();
    });
}

CommandPtr ExitCommand() {
    return Make({"exit"}, [](const CommandCall& call) {
        if (!call.env.application) return;
        // Holds the program, so that it outlives SoftExit() and Finish() even if others let go of
        // it meanwhile.
        const auto program = call.env.application->shared_from_this();
        if (auto* story = Kestrova::Novel::NovelController::Current()) story->SoftExit(*program);
        // Set before Finish(), so that whoever is told of the end already sees the program as
        // cancelled.
        program->CancelExecution = true;
        program->Finish();
    });
}

CommandPtr NoSkipCommand(bool skippable) {
    return Make({"noskip"}, [skippable](const CommandCall& call) {
        if (call.next) call.next->Skippable = skippable;
    });
}

CommandPtr StopSkipCommand() {
    return Make({"stopskip"}, [](const CommandCall& call) {
        if (call.env.application) call.env.application->UnsetSkip();
    });
}

CommandPtr EmptyCommand(std::string name) {
    return Make({std::move(name)});
}

CommandPtr FakeCommand() {
    return Make({"fake", false, true, true});
}

CommandPtr CallFunctionCommand(std::string name, std::vector<std::string> parameters) {
    return std::make_shared<FunctionCall>(std::move(name), std::move(parameters));
}

// The target's name is cleaned once, when the command is made, while a value such as "$other" is
// looked up when it runs. If the player has no such variable the target is set to nullopt.
CommandPtr AssignVarCommand(std::string varx, std::string valx) {
    return Make({"assign"}, [name = WithoutDollars(varx), valx = std::move(valx)](const CommandCall&) {
        auto* player = FindPlayer();
        if (!player) return;
        if (!valx.starts_with('$')) {
            player->SetVarSafe(name, valx);
        } else if (const std::string other = WithoutDollars(valx); player->HasVar(other)) {
            player->SetVarSafe(name, player->GetVar(other));
        } else {
            player->SetVarSafe(name, std::nullopt);
        }
    });
}

}  // namespace Novel::NLang
