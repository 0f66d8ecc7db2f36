/*
 * Runs a story's commands one after another as a coroutine, with `_pc` standing on the next one.
 * Cancelling, skipping and jumping work through state that Run() reads between commands. A command
 * list may be shared, so Jump() and GoOnBehind() put a new list in place and leave the old one as
 * it is.
 */
#include "story/lang/program.h"

#include <algorithm>
#include <array>

#include "engine/base/log.h"
#include "player/api/player.h"
#include "story/lang/environment.h"
#include "story/lang/flow_commands.h"

namespace Novel::NLang {

// Holding `self` by value keeps the program alive while the coroutine is suspended.
engine::Routine NLangProgram::Run(std::shared_ptr<NLangProgram> self, NLangEnvPtr env) {
    if (!env) env = NLangEnv::Create();
    self->environment = env;
    env->application = self.get();
    const auto* player = FindPlayer();
    const bool skipAll = player && player->ShouldSkipStory();
    self->CancelExecution = self->isFinished = false;
    self->isRunning = true;
    self->ExecutionStartedEvent.raise();

    // Cancelling takes effect here only: a command already being waited for must end first.
    while (self->_pc < self->_commands->size() && !self->CancelExecution) {
        CommandPtr command = (*self->_commands)[self->_pc++];
        if (command->IsGoto()) {
            bool isLost = false;
            command = self->Jump(*command, isLost);
            // A script may lead in a circle.
            if (isLost) co_await engine::waitFrame();
        }
        self->currentCommand = command;
        if (skipAll && command->StorySkippable()) {
            // He doesn't get it.
        } else if (self->IsSkipping() && command->Skippable) {
            engine::guarded("A skipped command", [&] { command->ExecuteSkipMode(env); });
        } else {
            // One that fails is passed over: the player would wait for ever.
            std::optional<engine::Routine> part;
            const bool isDone = engine::guarded("A command of a story",
                                                [&] { part = command->Execute(env, self->At(self->_pc)); });
            if (part) {
                co_await std::move(*part);
            } else {
                co_await engine::waitFrame();
            }
            // After a failure there is no waiting, as the command may never complete.
            if (isDone && !self->setAsyncOnce) {
                if (command->WaitForCompletion() && !command->IsCompleted()) {
                    co_await engine::waitUntil([command] { return command->IsCompleted(); });
                }
                if (command->ExecDelay() > 0) co_await engine::waitSeconds(command->ExecDelay());
            }
        }
        if (command->Name() == "removeallc" || command->Name() == "runtaskx")
            self->SceneEnded.raise(static_cast<int>(self->_pc));
        // If a command raises both flags, its own round clears `triggerAsync`, the next command
        // runs without being waited for, and that round clears `setAsyncOnce`.
        if (self->triggerAsync) {
            self->triggerAsync = false;
        } else {
            self->setAsyncOnce = false;
        }
    }
    self->Finish();
}

// The last command of the list is no target.
CommandPtr NLangProgram::FindLabel(const std::string* label) {
    for (; _pc + 1 < _commands->size(); ++_pc) {
        const BaseCommand& command = *(*_commands)[_pc];
        if (!command.IsLabel() || (label && command.Label(*environment) != *label)) continue;
        // With the label at 4, command 5 is returned and `_pc` is 6, just as if Run() had taken
        // it.
        _pc += 2;
        return (*_commands)[_pc - 1];
    }
    return nullptr;
}

// Looks only ahead of `_pc`. If the label isn't there, it goes to the first label of the whole
// list.
CommandPtr NLangProgram::Jump(BaseCommand& command, bool& isLost) {
    const std::string label = command.Label(*environment);
    if (CommandPtr target = FindLabel(&label)) return target;
    engine::logError("[SCRIPT ERROR] Label \"" + label + "\" was not found (from save)");
    isLost = true;
    _pc = 0;
    if (CommandPtr target = FindLabel(nullptr)) return target;
    engine::logError("[SCRIPT ERROR] No Goto Labels were found in the script");
    // A list of its own: that of a function belongs to all its callers.
    CommandPtr last = _commands->back();
    // The old list's last command still runs, then the exit.
    _commands = std::make_shared<CommandList>(CommandList{ExitCommand()});
    _pc = 0;
    return last;
}

void NLangProgram::Finish() {
    // Set before the event, so that a listener calling Finish() again does nothing.
    if (std::exchange(isFinished, true)) return;
    // A listener may let go of the last other reference.
    const auto self = shared_from_this();
    Finished.raise(CancelExecution);
    isRunning = false;
    if (environment) {
        environment->vistas = nullptr;
        environment->application = nullptr;
    }
    environment = nullptr;
}

void NLangProgram::SetCalled(const std::shared_ptr<NLangProgram>& function) {
    // Shared, not copied: a skip in either program holds for both.
    function->skipMode = skipMode;
    _called = function;
}

void NLangProgram::SetSkip() {
    if (!isRunning) return;
    *skipMode = true;
    if (const auto called = _called.lock()) called->SetSkip();
    // An open popup is left to the player; any other skippable command is completed, which ends
    // the wait in Run().
    if (currentCommand && !currentCommand->IsPopup() && currentCommand->Skippable) {
        currentCommand->SetCompleted();
    }
}

bool NLangProgram::IsAtSkippable() const {
    if (const auto called = _called.lock()) return called->IsAtSkippable();
    return !currentCommand || currentCommand->Skippable;
}

bool NLangProgram::HasNonSkippableCommands() const {
    // These don't count even if they aren't story-skippable.
    static constexpr std::array<std::string_view, 6> unseen = {"showall",      "hideall", "showcurtains",
                                                               "hidecurtains", "exit",    "pinch"};
    return std::ranges::any_of(*_commands, [](const CommandPtr& command) {
        return !command->StorySkippable() && std::ranges::find(unseen, command->Name()) == unseen.end();
    });
}

// Empties the commands already told but keeps their places, so indices stay valid. The count is
// clamped: of 5 commands, -1 means 0 and 9 means 5.
void NLangProgram::GoOnBehind(int commands) {
    static constexpr std::array<std::string_view, 2> views = {"camlocation", "custommovecamera"};
    const auto told = std::min(static_cast<std::size_t>(std::max(commands, 0)), _commands->size());
    const auto isAnyOf = [&](const auto& names, std::size_t index) {
        return std::ranges::find(names, (*_commands)[index]->Name()) != names.end();
    };
    std::size_t view = told;  // where the camera was
    while (view > 0 && !isAnyOf(views, view - 1)) --view;
    auto rest = std::make_shared<CommandList>(*_commands);
    for (std::size_t i = 0; i < rest->size(); ++i) {
        const bool isOver = i < told && i + 1 != view && (*rest)[i]->Name() != "pinch";
        // Gifts are emptied in the untold part too, as they are handed out as owed.
        if (isOver || (*rest)[i]->Gift().Amount > 0) (*rest)[i] = EmptyCommand("told");
    }
    _commands = std::move(rest);
}

}  // namespace Novel::NLang
