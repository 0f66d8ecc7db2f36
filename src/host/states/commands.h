#pragma once

#include <optional>

#include "host/api/states.h"

namespace Kestrova::States {

// The producer of a lazy command and the name that logs show.
struct LazyCommandConstructor {
    std::function<CommandPtr(IServiceProvider& services)> LazyCommand;
    std::string Name;
};

// Go to a state, leave for a state, or decide later.
class Command final : public ICommand {
public:
    enum class Type { ExitTo = 1, GoTo = 2, Lazy = 3 };

    Command(Type type, StateConstructor constructor) : _type(type), _constructor(std::move(constructor)) {}
    explicit Command(LazyCommandConstructor constructor)
        : _type(Type::Lazy), _lazyConstructor(std::move(constructor)) {}

    // None for another kind of command.
    const StateConstructor* IsGoTo() const { return _type == Type::GoTo ? &*_constructor : nullptr; }
    const StateConstructor* IsExitTo() const { return _type == Type::ExitTo ? &*_constructor : nullptr; }
    const LazyCommandConstructor* IsLazy() const { return _lazyConstructor ? &*_lazyConstructor : nullptr; }
    std::string ToString() const override;

private:
    Type _type;
    std::optional<StateConstructor> _constructor;
    std::optional<LazyCommandConstructor> _lazyConstructor;
};

class GoBackCommand final : public ICommand {
public:
    std::string ToString() const override { return "GoBack"; }
};

class EmptyExitCommand final : public ICommand {
public:
    std::string ToString() const override { return "Exit"; }
};

class CommandSequence final : public ICommand {
public:
    explicit CommandSequence(std::vector<CommandPtr> commands) : _commands(std::move(commands)) {}
    const std::vector<CommandPtr>& Commands() const { return _commands; }
    std::string ToString() const override;

private:
    std::vector<CommandPtr> _commands;
};

// How the state machine tells commands apart. A missing command is none of these.

// True for a lazy command; `produced` is what its producer gave. A failing producer counts as one that gives none.
bool IsLazy(const CommandPtr& command, Logging::ILogger& logger, IServiceProvider& services,
            CommandPtr& produced);
const CommandSequence* IsGoToSequence(const CommandPtr& command);
bool IsGoBack(const CommandPtr& command);
const StateConstructor* IsGoTo(const CommandPtr& command);
// What the parent of a machine goes on with when the command ends the machine; none for another kind of command.
CommandPtr IsExit(const CommandPtr& command);

std::string ToString(const CommandPtr& command);

}  // namespace Kestrova::States
