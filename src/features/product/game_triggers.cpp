/*
 * Makes the triggers that count game messages, choosing the class and message type by the id in
 * the config. Level triggers read xi and yi as a range and compare it with the player's level;
 * name triggers read xs as the name to look for in the message. In both, OnMessage answers whether
 * a message counts.
 */
#include "features/api/game_triggers.h"

#include "engine/base/text.h"
#include "features/api/message_trigger.h"
#include "host/api/messages.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Tillwick {
namespace {

using Features::FeatureTriggerDto;

// Counts for players of some levels; which level the message speaks of doesn't matter.
template <class TMessage>
class MinMaxLevelTrigger final : public Features::MessageTrigger<TMessage> {
public:
    MinMaxLevelTrigger(const IPlayer& player, const FeatureTriggerDto& config)
        : Features::MessageTrigger<TMessage>(config),
          _player(player),
          _minLevel(config.xi),
          _maxLevel(config.yi) {}

private:
    bool OnMessage(const TMessage&) override {
        // Read afresh for each message, so a trigger made while the player was below the range
        // starts to count once the level is reached.
        const int level = _player.Level();
        // Both ends are included, and a maximum below 1 means none. With 10 and 20, levels 10 to
        // 20 count; with 10 and 0, level 10 and above.
        return level >= _minLevel && (_maxLevel < 1 || level <= _maxLevel);
    }

    // Held by reference, so the player must outlive the trigger.
    const IPlayer& _player;
    const int _minLevel, _maxLevel;
};

// Counts for everything, or for one name.
template <class TMessage>
class NameTrigger final : public Features::MessageTrigger<TMessage> {
public:
    // The member pointer says which field of the message holds the name, so one class serves
    // messages whose fields are called Farm, Location or Task.
    NameTrigger(const std::string TMessage::*name, const FeatureTriggerDto& config)
        : Features::MessageTrigger<TMessage>(config), _name(name), _wanted(config.xs) {}

private:
    bool OnMessage(const TMessage& message) override {
        return _wanted.empty() || engine::equalsIgnoreCase(_wanted, message.*_name);
    }

    const std::string TMessage::*_name;
    const std::string _wanted;
};

// Lets the compiler work out the message type from the member pointer, so the calls below needn't
// spell it out.
template <class TMessage>
std::unique_ptr<Features::FeatureTrigger> Named(const std::string TMessage::*name,
                                                const FeatureTriggerDto& config) {
    return std::make_unique<NameTrigger<TMessage>>(name, config);
}

}  // namespace

std::unique_ptr<Features::FeatureTrigger> DefaultTriggerFactory::CreateTrigger(
    const FeatureTriggerDto& config) {
    // Compared exactly, case included, unlike the lookup in FeatureTriggerCollection.
    const std::string& id = config.id;
    if (id == "login") return std::make_unique<MinMaxLevelTrigger<LoginMessage>>(_player, config);
    if (id == "level_started")
        return std::make_unique<MinMaxLevelTrigger<LevelStartedMessage>>(_player, config);
    if (id == "level_completed")
        return std::make_unique<MinMaxLevelTrigger<LevelCompletedMessage>>(_player, config);
    if (id == "back_to_lobby")
        return std::make_unique<MinMaxLevelTrigger<BackToLobbyMessage>>(_player, config);
    if (id == "farm_completed") return Named(&VistasFarmCompletedMessage::Farm, config);
    if (id == "location_completed") return Named(&VistasLocationCompletedMessage::Location, config);
    if (id == "task_completed") return Named(&VistasTaskCompletedMessage::Task, config);
    // An unknown id is no error here, so the caller must be ready for null.
    return nullptr;
}

}  // namespace Kestrova::Tillwick
