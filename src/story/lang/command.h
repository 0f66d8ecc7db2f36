#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/completion.h"
#include "engine/scene/routine.h"
#include "player/api/skus.h"

namespace Novel::NLang {

class NLangEnv;
class BaseCommand;
using NLangEnvPtr = std::shared_ptr<NLangEnv>;
using CommandPtr = std::shared_ptr<BaseCommand>;
using CommandList = std::vector<CommandPtr>;

// How the program treats a command.
struct CommandTraits {
    std::string name;
    bool waits = false;           // the program stands still until the command is completed
    bool skippable = false;       // a player who hurries through the story gets its instant form
    bool storySkippable = false;  // players who skip stories don't get it at all
    double delay = 0;             // seconds that the program waits afterwards
    std::function<Kestrova::SkuItem()> gift = {};  // what the player gets by it
};

// One step of a compiled script. Functions share their commands among all calls, so a command keeps nothing of a run but
// whether it is completed.
class BaseCommand : public std::enable_shared_from_this<BaseCommand> {
public:
    explicit BaseCommand(CommandTraits traits) : Skippable(traits.skippable), _traits(std::move(traits)) {}
    virtual ~BaseCommand() = default;

    const std::string& Name() const { return _traits.name; }
    bool StorySkippable() const { return _traits.storySkippable; }
    bool WaitForCompletion() const { return _traits.waits; }
    double ExecDelay() const { return _traits.delay; }
    Kestrova::SkuItem Gift() const { return _traits.gift ? _traits.gift() : Kestrova::SkuItem(); }
    virtual bool IsLabel() const { return false; }
    virtual bool IsGoto() const { return false; }
    virtual bool IsPopup() const { return false; }
    // The label that this one sets, or jumps to.
    virtual std::string Label(NLangEnv& env) const { return {}; }

    // `next` is the command behind this one, if there is one. A routine that comes back is part of the command.
    std::optional<engine::Routine> Execute(const NLangEnvPtr& env, BaseCommand* next);
    void ExecuteSkipMode(const NLangEnvPtr& env);
    bool IsCompleted() const { return _isCompleted; }
    void SetCompleted() { _isCompleted = true; }

    bool Skippable;
    int LineNo = 0;

protected:
    virtual std::optional<engine::Routine> OnExecute(const NLangEnvPtr& env, BaseCommand* next) = 0;
    virtual void OnExecuteSkipMode(const NLangEnvPtr& env) {}
    // For the service that does the work. It completes this execution only, none that follows.
    engine::Completion<> Completion();

private:
    CommandTraits _traits;
    bool _isCompleted = false;
    int _execution = 0;
};

// What a command that makes a call gets to know.
struct CommandCall {
    NLangEnv& env;
    BaseCommand& command;
    BaseCommand* next;
    engine::Completion<> completed;  // empty unless the command waits
};

// Most commands make one call of a service.
class CallCommand final : public BaseCommand {
public:
    using Call = std::function<void(const CommandCall&)>;
    CallCommand(CommandTraits traits, Call call, Call inSkipMode = {})
        : BaseCommand(std::move(traits)), _call(std::move(call)), _inSkipMode(std::move(inSkipMode)) {}

protected:
    std::optional<engine::Routine> OnExecute(const NLangEnvPtr& env, BaseCommand* next) override;
    void OnExecuteSkipMode(const NLangEnvPtr& env) override;

private:
    Call _call, _inSkipMode;
};

}  // namespace Novel::NLang
