#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/record.h"
#include "puzzle/api/game_save.h"
#include "puzzle/api/level_record.h"
#include "puzzle/api/level_rules.h"

namespace Kestrova::Tillwick {

// What a new game is made from.
struct NewPuzzle {
    const WordPuzzle::WordPuzzleChunkLevelDto& Level;
    const WordLevelRulesV2& Rules;
    LevelType Type;
};

// Keeps one kind of plug-in in saved games. `get` gives its state or none, `make` makes it from the same.
template <class TPlugin, class TState>
class WordPuzzleSpecificPluginSerializer final : public WordPuzzle::ISpecificPluginSerializer {
public:
    using Get = std::function<std::optional<TState>(const TPlugin&, const WordPuzzle::WordPuzzleGame&)>;
    using Make = std::function<WordPuzzle::WordPuzzlePluginPtr(std::optional<TState>)>;

    WordPuzzleSpecificPluginSerializer(std::string id, Get get, Make make)
        : _id(std::move(id)), _get(std::move(get)), _make(std::move(make)) {}

    bool CanSerialize(const WordPuzzle::WordPuzzlePlugin& plugin) const override {
        return plugin.Id() == _id && dynamic_cast<const TPlugin*>(&plugin);
    }
    bool CanDeserialize(const std::string& id) const override { return id == _id; }
    std::optional<std::string> Serialize(const WordPuzzle::WordPuzzlePlugin& plugin,
                                         const WordPuzzle::WordPuzzleGame& game) const override {
        // A derived class has more to keep than this one knows.
        if (typeid(plugin) != typeid(TPlugin)) throw engine::Error::argument("plugin");
        const std::optional<TState> state = _get(static_cast<const TPlugin&>(plugin), game);
        return state ? std::optional(engine::toJson(*state, engine::RecordStyle::Full)) : std::nullopt;
    }
    WordPuzzle::WordPuzzlePluginPtr Deserialize(const std::string&,
                                                const std::optional<std::string>& state) const override {
        return _make(state ? std::optional(engine::fromJson<TState>(*state)) : std::nullopt);
    }

private:
    std::string _id;
    Get _get;
    Make _make;
};

// All kinds of plug-ins that a level's game can have. Each feature adds its own when the application starts:
//
//     PuzzlePluginCatalog::Current().Add(
//         {PuzzlePluginCatalog::Place::Tournaments, [](const NewPuzzle& puzzle) { return ...; }, serializer});
class PuzzlePluginCatalog final : public WordPuzzle::IPluginSerializer {
public:
    // The order in which a game's plug-ins hear of things: who saves comes after all that change something.
    enum class Place {
        Analytics,
        Config,
        Letters,
        BonusWords,
        DailyChase,
        InGameRewards,
        Beetle,
        Collections,
        SeasonalQuest,
        BubbleGift,
        LevelRush,
        Tournaments,
        Save,
        SyncModel
    };
    struct Kind {
        Place place;
        // None when this game doesn't get one.
        std::function<WordPuzzle::WordPuzzlePluginPtr(const NewPuzzle&)> create;
        std::shared_ptr<const WordPuzzle::ISpecificPluginSerializer> serializer;
    };

    static PuzzlePluginCatalog& Current();
    // With the level's own kinds.
    PuzzlePluginCatalog();

    // Takes the place of an earlier one.
    void Add(Kind kind);
    std::vector<WordPuzzle::WordPuzzlePluginPtr> CreatePlugins(const NewPuzzle& puzzle) const;

    std::optional<std::string> Serialize(const WordPuzzle::WordPuzzlePlugin& plugin,
                                         const WordPuzzle::WordPuzzleGame& game) const override {
        return Serializer().Serialize(plugin, game);
    }
    WordPuzzle::WordPuzzlePluginPtr Deserialize(const std::string& id,
                                                const std::optional<std::string>& state) const override {
        return Serializer().Deserialize(id, state);
    }

private:
    WordPuzzle::PluginSerializer Serializer() const;

    std::vector<Kind> _kinds;  // in the order of their places
};

}  // namespace Kestrova::Tillwick
