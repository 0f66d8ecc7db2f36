#pragma once

#include <memory>
#include <string>

#include "engine/base/event.h"
#include "story/lang/command.h"

namespace Novel::NLang {

// A compiled script, which runs once. It starts one command after another, a frame apart, and waits for those that ask
// for it. A player in a hurry turns the skip mode on: what can be skipped then passes within one frame.
class NLangProgram : public std::enable_shared_from_this<NLangProgram> {
public:
    explicit NLangProgram(std::shared_ptr<CommandList> commands, std::string name = "program")
        : name(std::move(name)), _commands(std::move(commands)) {}

    std::string name;
    bool CancelExecution = false;  // ends before the next command

    engine::Event<> ExecutionStartedEvent;
    engine::Event<bool> Finished;  // whether it was cancelled, as by its exit command
    // Nobody is on the stage: with so many commands behind it, the program can go on another time.
    engine::Event<int> SceneEnded;

    // Without an environment it gets one of its own.
    static engine::Routine Run(std::shared_ptr<NLangProgram> self, NLangEnvPtr environment);
    void Finish();
    // Before it runs: the player has seen so many commands and had all that they give.
    void GoOnBehind(int commands);

    void SetSkip();
    void UnsetSkip() { *skipMode = false; }
    bool IsSkipping() const { return *skipMode; }
    // Whether the present command gives way to a player in a hurry.
    bool IsAtSkippable() const;
    // Whoever hurries through the story hurries through what it calls, and the other way round.
    void SetCalled(const std::shared_ptr<NLangProgram>& function);
    bool IsRunning() const { return isRunning; }
    // The command after the present one goes on beside those that follow.
    void RunNextCommandAsync() { setAsyncOnce = triggerAsync = true; }

    int CommandCount() const { return static_cast<int>(_commands->size()); }
    const CommandList& Commands() const { return *_commands; }
    // Whether there is something to see also for players who skip stories.
    bool HasNonSkippableCommands() const;

private:
    BaseCommand* At(std::size_t index) const {
        return index < _commands->size() ? (*_commands)[index].get() : nullptr;
    }
    // The command behind the label; none when there is no such.
    CommandPtr FindLabel(const std::string* label);
    CommandPtr Jump(BaseCommand& command, bool& isLost);

    std::shared_ptr<CommandList> _commands;
    CommandPtr currentCommand;
    NLangEnvPtr environment;
    std::size_t _pc = 0;
    bool isFinished = false, isRunning = false;
    std::shared_ptr<bool> skipMode = std::make_shared<bool>(false);
    std::weak_ptr<NLangProgram> _called;  // the function that runs now
    bool setAsyncOnce = false, triggerAsync = false;
};

}  // namespace Novel::NLang
