/*
 * Makes the commands that steer a state machine and takes them apart again. The `Commands`
 * factories wrap a state constructor, a producer or a list into a shared object, and the `Is...`
 * functions find out its kind by dynamic cast. `IsGoTo` and `IsGoToSequence` return pointers into
 * the command, valid only while it lives. A null command fails each cast and so is of no kind.
 */
#include "host/states/commands.h"

#include "core/api/logging.h"

namespace Kestrova::States {

std::string GetStateName(std::type_index stateType) {
    std::string name = engine::simpleTypeName(stateType);
    // The longer word goes first: with `State` first, a name like `LobbyStateMachine` would end as
    // `LobbyMachine` instead of `Lobby`.
    for (const std::string_view part : {"StateMachine", "State"}) {
        for (std::size_t at = name.find(part); at != std::string::npos; at = name.find(part, at)) {
            name.erase(at, part.size());
        }
    }
    return name;
}

StateConstructor::StateConstructor(std::type_index type, Maker createState)
    : _type(type), _createState(std::move(createState)), _name(GetStateName(type)) {}

CommandPtr Commands::GoTo(StateConstructor constructor) {
    return std::make_shared<Command>(Command::Type::GoTo, std::move(constructor));
}

CommandPtr Commands::ExitTo(StateConstructor constructor) {
    return std::make_shared<Command>(Command::Type::ExitTo, std::move(constructor));
}

CommandPtr Commands::Lazy(std::function<CommandPtr(IServiceProvider& services)> producer, std::string name) {
    return std::make_shared<Command>(LazyCommandConstructor{std::move(producer), std::move(name)});
}

CommandPtr Commands::GoBack() {
    // It carries no data, so one object serves every caller; a stack may then hold the same
    // pointer several times.
    static const CommandPtr instance = std::make_shared<GoBackCommand>();
    return instance;
}

CommandPtr Commands::Exit() {
    static const CommandPtr instance = std::make_shared<EmptyExitCommand>();
    return instance;
}

CommandPtr Commands::Sequence(std::vector<CommandPtr> commands) {
    return std::make_shared<CommandSequence>(std::move(commands));
}

std::string Command::ToString() const {
    switch (_type) {
        case Type::GoTo:
            return "GoTo(" + _constructor->ToString() + ")";
        case Type::ExitTo:
            return "ExitTo(" + _constructor->ToString() + ")";
        case Type::Lazy:
            return "Lazy(" + _lazyConstructor->Name + ")";
    }
    return {};
}

std::string CommandSequence::ToString() const {
    std::string text;
    for (const CommandPtr& command : _commands)
        text += (text.empty() ? "" : "->") + States::ToString(command);
    return "Sequence[" + text + "]";
}

std::string ToString(const CommandPtr& command) {
    return command ? command->ToString() : std::string();
}

bool IsLazy(const CommandPtr& command, Logging::ILogger& logger, IServiceProvider& services,
            CommandPtr& produced) {
    const auto* lazy = dynamic_cast<const Command*>(command.get());
    if (!lazy || !lazy->IsLazy()) return false;
    // Cleared first, so that a throwing producer leaves null here while the result is still true:
    // the caller learns that the command was lazy and gave nothing.
    produced = nullptr;
    try {
        produced = lazy->IsLazy()->LazyCommand(services);
    } catch (...) {
        Logging::Log(logger, Logging::LogLevel::Error, engine::Error::current(),
                     "IsLazy {Command} evaluation produces exception. Ignoring", command->ToString());
    }
    return true;
}

const CommandSequence* IsGoToSequence(const CommandPtr& command) {
    return dynamic_cast<const CommandSequence*>(command.get());
}

bool IsGoBack(const CommandPtr& command) {
    return dynamic_cast<const GoBackCommand*>(command.get()) != nullptr;
}

const StateConstructor* IsGoTo(const CommandPtr& command) {
    const auto* typed = dynamic_cast<const Command*>(command.get());
    return typed ? typed->IsGoTo() : nullptr;
}

CommandPtr IsExit(const CommandPtr& command) {
    // An exit is put in the parent's terms: `Exit` becomes `GoBack`, and `ExitTo(Lobby)` becomes
    // `GoTo(Lobby)` as a new command. Other kinds give null.
    if (dynamic_cast<const EmptyExitCommand*>(command.get())) return Commands::GoBack();
    const auto* typed = dynamic_cast<const Command*>(command.get());
    return typed && typed->IsExitTo() ? Commands::GoTo(*typed->IsExitTo()) : nullptr;
}

}  // namespace Kestrova::States
