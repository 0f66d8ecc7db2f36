/*
 * Keeps a sorted table of plug-in kinds, each with a place, a function that makes the plug-in for
 * a new puzzle and a serializer for saved games. The constructor fills the table. After that a new
 * puzzle goes through CreatePlugins, which asks each kind in turn, while a saved game goes through
 * the serializers handed out by Serializer. Both paths mostly share one make function per kind, so
 * a plug-in is built the same way whether its state is fresh or restored.
 */
#include "level/api/puzzle_plugin_catalog.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "level/plugins/analytics_plugin.h"
#include "level/plugins/beetle_plugin.h"
#include "level/plugins/save_plugin.h"
#include "level/plugins/sync_model_plugin.h"
#include "player/api/player.h"
#include "puzzle/api/level_plugins.h"

namespace Kestrova::Tillwick {

using TillwickShared::Game::OldModelSynchronizationSystemPlugin;
using WordPuzzle::WordPuzzleGame;

namespace {

// What a state is for plug-ins that have none.
struct NoState {
    ENGINE_RECORD(NoState)
};
ENGINE_DESCRIBE(NoState) {}

// A plug-in that can't be made without its state.
template <class TPlugin, class Make>
auto RequiredState(std::string id, Make make) {
    using State = typename TPlugin::State;
    return std::make_shared<WordPuzzleSpecificPluginSerializer<TPlugin, State>>(
        std::move(id), [](const TPlugin& plugin, const WordPuzzleGame&) { return plugin.GetState(); },
        [make](std::optional<State> state) -> WordPuzzle::WordPuzzlePluginPtr {
            // Without this check the dereference below would read an empty optional. A saved game
            // that lacks this state therefore fails with an error instead of starting with made-up
            // rules or letters.
            if (!state) throw engine::Error::argumentNull("state");
            return make(std::move(*state));
        });
}

// Serves both paths: a new puzzle passes a state derived from its rules and type, a restored one
// passes the state that was saved. The player's inventory is fetched anew each time and is not
// part of the state.
std::shared_ptr<WordPuzzleLevelConfigPlugin> MakeConfig(const WordPuzzleLevelConfigPlugin::State& state) {
    return std::make_shared<WordPuzzleLevelConfigPlugin>(AM::Get<IPlayer>().Inventory(), state);
}

}  // namespace

PuzzlePluginCatalog& PuzzlePluginCatalog::Current() {
    return engine::Session::current().get<PuzzlePluginCatalog>();
}

PuzzlePluginCatalog::PuzzlePluginCatalog() {
    // An empty optional, as from a save without analytics state, falls back to a default State.
    const auto makeAnalytics = [](std::optional<WordGameAnalyticsPlugin::State> state) {
        return std::make_shared<WordGameAnalyticsPlugin>(state.value_or(WordGameAnalyticsPlugin::State()));
    };
    Add({Place::Analytics,
         [makeAnalytics](const NewPuzzle&) {
             const auto* manager = AM::Find<IGameManager>();
             // Without a game manager the previous mode counts as Vistas, so a new puzzle can
             // still be made.
             const GameMode from = manager ? manager->PreviousGameMode() : GameMode::Vistas;
             return makeAnalytics(WordGameAnalyticsPlugin::State{static_cast<int>(from), 0});
         },
         std::make_shared<
             WordPuzzleSpecificPluginSerializer<WordGameAnalyticsPlugin, WordGameAnalyticsPlugin::State>>(
             "WordGameAnalytics",
             [](const WordGameAnalyticsPlugin& plugin, const WordPuzzleGame&) { return plugin.GetState(); },
             makeAnalytics)});
    Add({Place::Config,
         [](const NewPuzzle& puzzle) {
             return MakeConfig(WordPuzzleLevelConfigPlugin::State::Of(puzzle.Rules, puzzle.Type));
         },
         RequiredState<WordPuzzleLevelConfigPlugin>("Config", MakeConfig)});

    // Takes a plain State, not an optional, because RequiredState has already turned down a
    // missing one.
    const auto makeLetters = [](WordPuzzleLetterWheelPlugin::State state) {
        return std::make_shared<WordPuzzleLetterWheelPlugin>(std::move(state));
    };
    Add({Place::Letters,
         [makeLetters](const NewPuzzle& puzzle) {
             return makeLetters(WordPuzzleLetterWheelPlugin::State::Of(puzzle.Level));
         },
         RequiredState<WordPuzzleLetterWheelPlugin>("Letters", makeLetters)});

    const auto makeBeetles = [](std::optional<WordPuzzleGameBeetlePlugin::State> state) {
        return std::make_shared<WordPuzzleGameBeetlePlugin>(std::move(state));
    };
    Add({Place::Beetle,
         [makeBeetles](const NewPuzzle& puzzle) {
             // A null result means that this puzzle gets no such plug-in; CreatePlugins leaves it
             // out. The serializer is registered all the same.
             return puzzle.Type == LevelType::DailyChase ? nullptr : makeBeetles({});
         },
         std::make_shared<WordPuzzleSpecificPluginSerializer<WordPuzzleGameBeetlePlugin,
                                                             WordPuzzleGameBeetlePlugin::State>>(
             "Beetle",
             [](const WordPuzzleGameBeetlePlugin& plugin, const WordPuzzleGame& game) {
                 // Unlike the other kinds, this one needs the game to decide whether there is a
                 // state to write.
                 return plugin.GetState(game);
             },
             makeBeetles)});

    const auto makeSave = [](std::optional<WordPuzzleGameSavePlugin::State> state) {
        // Uses Get, so the feature has to exist when a saved game is restored; the path for new
        // puzzles looks it up with Find first and makes no plug-in when it is absent.
        return std::make_shared<WordPuzzleGameSavePlugin>(AM::Get<IWordGameFeature>(), state);
    };
    Add({Place::Save,
         [makeSave](const NewPuzzle&) {
             const auto* feature = AM::Find<IWordGameFeature>();
             // The empty optional marks a new game, so its restoration count starts at 0 and not
             // at 1.
             return feature && feature->IsUsingSaves() ? makeSave({}) : nullptr;
         },
         std::make_shared<
             WordPuzzleSpecificPluginSerializer<WordPuzzleGameSavePlugin, WordPuzzleGameSavePlugin::State>>(
             "Save",
             [](const WordPuzzleGameSavePlugin& plugin, const WordPuzzleGame&) { return plugin.GetState(); },
             makeSave)});

    // The generic parameter lets one lambda take both a NewPuzzle and an optional NoState; it
    // ignores either.
    const auto makeSync = [](const auto&) { return std::make_shared<OldModelSynchronizationSystemPlugin>(); };
    Add({Place::SyncModel, makeSync,
         std::make_shared<WordPuzzleSpecificPluginSerializer<OldModelSynchronizationSystemPlugin, NoState>>(
             "SyncModel", [](const auto&, const WordPuzzleGame&) { return std::nullopt; }, makeSync)});
}

void PuzzlePluginCatalog::Add(Kind kind) {
    // The table stays sorted by place, and each place holds at most one kind. Adding a second kind
    // for Place::Save, say, replaces the first instead of standing beside it.
    const auto place = std::ranges::lower_bound(_kinds, kind.place, {}, &Kind::place);
    if (place != _kinds.end() && place->place == kind.place) {
        *place = std::move(kind);
    } else {
        _kinds.insert(place, std::move(kind));
    }
}

std::vector<WordPuzzle::WordPuzzlePluginPtr> PuzzlePluginCatalog::CreatePlugins(
    const NewPuzzle& puzzle) const {
    std::vector<WordPuzzle::WordPuzzlePluginPtr> plugins;
    for (const Kind& kind : _kinds) {
        // Plug-ins come out in the order of their places, whatever the order of the Add calls.
        if (auto plugin = kind.create(puzzle)) plugins.push_back(std::move(plugin));
    }
    return plugins;
}

WordPuzzle::PluginSerializer PuzzlePluginCatalog::Serializer() const {
    std::vector<std::shared_ptr<const WordPuzzle::ISpecificPluginSerializer>> serializers;
    // Takes in the kinds that made no plug-in for the current puzzle too, since a serializer
    // doesn't depend on a NewPuzzle.
    for (const Kind& kind : _kinds) serializers.push_back(kind.serializer);
    return WordPuzzle::PluginSerializer(std::move(serializers));
}

}  // namespace Kestrova::Tillwick
