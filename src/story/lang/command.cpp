/*
 * Runs commands and tracks their completion: each run, normal or skipped, gets a new number, and a
 * completion counts only for the number it was made under.
 */
#include "story/lang/command.h"

#include "story/lang/environment.h"

namespace Novel::NLang {

std::optional<engine::Routine> BaseCommand::Execute(const NLangEnvPtr& env, BaseCommand* next) {
    _isCompleted = false;
    ++_execution;
    return OnExecute(env, next);
}

void BaseCommand::ExecuteSkipMode(const NLangEnvPtr& env) {
    ++_execution;
    OnExecuteSkipMode(env);
    _isCompleted = true;
}

// Holds the command weakly, so a late callback doesn't keep it alive. One handed out in run 3 does
// nothing once run 4 has begun.
engine::Completion<> BaseCommand::Completion() {
    return [self = weak_from_this(), execution = _execution] {
        const CommandPtr command = self.lock();
        if (command && command->_execution == execution) command->SetCompleted();
    };
}

std::optional<engine::Routine> CallCommand::OnExecute(const NLangEnvPtr& env, BaseCommand* next) {
    _call({*env, *this, next, WaitForCompletion() ? Completion() : engine::Completion<>()});
    return std::nullopt;
}

void CallCommand::OnExecuteSkipMode(const NLangEnvPtr& env) {
    if (_inSkipMode) _inSkipMode({*env, *this, nullptr, {}});
}

}  // namespace Novel::NLang
