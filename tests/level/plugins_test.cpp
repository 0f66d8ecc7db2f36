/*
 * Runs word games with the plugins that the catalog creates and checks what they save, restore and
 * announce. The fixture registers a recording IWordGameFeature and a player as services, so a move
 * in a game started by Start() can end in Saves, which keeps the last state. Tests then rebuild a
 * game from that state with CreateGame, or add a plugin of their own to see how its state travels.
 * Services have to be set before a game is created and are taken away after each test.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "engine/scene/scene.h"
#include "features/support.h"
#include "host/api/am.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "level/api/tillwick_puzzle_plugin.h"
#include "level/plugins/save_plugin.h"
#include "level/word_board.h"
#include "player/support.h"
#include "puzzle/api/level_messages.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/word_game.h"

namespace Kestrova::Tillwick {
namespace {

using namespace WordPuzzle;
using ::testing::ElementsAre;
using ::testing::IsEmpty;

// Keeps the last save, and writes down what it was asked for.
struct Saves final : engine::Object, IWordGameFeature {
    bool IsUsingSaves() const override { return isUsingSaves; }
    // Stays false while saving is off, whatever the flag says.
    bool SaveAfterEveryMove() const override { return isUsingSaves && afterEveryMove; }
    bool LevelCoinsRewardEnabled() override { return true; }
    void ChooseLevelSettings() override {}
    WordPuzzleGamePtr TryRestoreLevel(LevelType, const IPluginSerializer&,
                                      const std::function<bool(const WordPuzzleGameDto&)>&) override {
        // Nothing is restored through the feature; the tests pass the kept save to CreateGame
        // themselves.
        return nullptr;
    }
    void SaveState(LevelType type, const WordPuzzleGame& game, const IPluginSerializer& plugins) override {
        // Noted before the state is built, so a save that throws while it is put together still
        // leaves its entry.
        calls.push_back("save " + engine::enumName(type));
        save = GetSerializableState(game, plugins, TriggerSerializer());
    }
    void DeleteSave(LevelType type) override { calls.push_back("delete " + engine::enumName(type)); }
    bool HasSave(LevelType) const override { return false; }
    std::optional<std::vector<int>> GetRevealedLetters(const std::string&, int) const override { return {}; }
    std::optional<BeetleCampaign> TryGetBeetleBoosterCampaign() const override { return {}; }
    Kestrova::Tracking::FunnelPtr CreateLevelFunnel() override { return {}; }
    std::optional<WordGameBackground> TryGetCurrentBackground() const override { return {}; }

    bool isUsingSaves = true, afterEveryMove = false;
    std::vector<std::string> calls;
    WordPuzzleGameDto save;
};

class LevelPlugins : public ::testing::Test {
protected:
    LevelPlugins() {
        world.services.AddSingleton<IWordGameFeature>(saves);
        world.services.AddSingleton<Player>(game.player);
        AM::SetServices(&world.Provider());
        // "barn" lies in row 0 and "arm" runs down from column 1, so the two share the "a". "bar"
        // isn't on the board and counts as an extra word.
        record = engine::fromJson<WordPuzzleChunkLevelDto>(
            R"({"id":"7","letters":"barnm","rows":3,"cols":4,"mov":9,"dws":["bar"],
                "ws":[{"w":"barn","row":0,"col":0},{"w":"arm","v":true,"row":0,"col":1}]})");
        // The Config plugin's id is read back as 7 after a restore, and the Loud plugin below
        // takes its number from here too.
        rules.id = 7;
    }
    // The provider belongs to this fixture, so it must not stay reachable once the fixture is
    // gone.
    ~LevelPlugins() override { AM::SetServices(nullptr); }

    WordPuzzleGamePtr Start(LevelType type = LevelType::Saga) {
        WordPuzzleGamePtr game =
            WordPuzzleGame::Create(BuildLevel(record, engine::Culture::get("en")),
                                   PuzzlePluginCatalog::Current().CreatePlugins({record, rules, type}));
        game->Start(0);
        return game;
    }
    // Empties the list as it returns it, so each check sees only the calls since the one before.
    std::vector<std::string> TakeCalls() { return std::exchange(saves.calls, {}); }

    Testing::FeatureWorld world;
    TemporaryFolder folder;
    Tillwick::Game game{folder};
    engine::Scene scene;
    Saves saves;
    WordPuzzleChunkLevelDto record;
    WordLevelRulesV2 rules;
};

TEST_F(LevelPlugins, AnUnfinishedGameIsSavedWhenItsSettingsWantIt) {
    engine::Node& node = engine::Node::create("Board");
    node.setActive(false);
    // The board is needed only as an argument for the plugin calls at the end of a level.
    auto& board = node.add<Crossloom::WordBoardGrid>();

    WordPuzzleGamePtr game = Start();
    // A word of the board isn't saved at once, because afterEveryMove is still false.
    game->PlayWord("barn");
    EXPECT_THAT(TakeCalls(), IsEmpty());
    game->PlayWord("bar");
    EXPECT_THAT(TakeCalls(), ElementsAre("save Saga")) << "extra words count at once";
    ForEachTillwickPlugin(*game,
                          [&](TillwickPuzzlePlugin& plugin) { plugin.OnLevelQuit(*game, board, nullptr); });
    EXPECT_THAT(TakeCalls(), ElementsAre("save Saga"));

    saves.afterEveryMove = true;
    // Each round restores the latest save, and the generation goes up by one each time. The first
    // round plays "arm", which saves the game with generation 1, so the second round gets 2 from
    // it. Without that move both rounds would start from the same save.
    for (int restored = 1; restored <= 2; ++restored) {
        game = CreateGame(saves.save, PuzzlePluginCatalog::Current(), TriggerSerializer());
        EXPECT_EQ(GetSaveGeneration(*game), restored);
        EXPECT_EQ(GetConfigId(*game), 7);
        EXPECT_THAT(GetLevelLetters(*game), ElementsAre("b", "a", "r", "n", "m"));
        game->PlayWord("wrong");
        EXPECT_THAT(TakeCalls(), IsEmpty()) << "the board is as it was";
        if (restored == 1) game->PlayWord("arm");
        // Drops the save that "arm" caused, so that the next check starts with an empty list.
        TakeCalls();
    }
    ForEachTillwickPlugin(
        *game, [&](TillwickPuzzlePlugin& plugin) { plugin.OnLevelComplete(*game, board, nullptr); });
    EXPECT_THAT(TakeCalls(), ElementsAre("delete Saga"));

    // Read when a game is created: the new game has saving disabled, and its generation is -1
    // instead of a count.
    saves.isUsingSaves = false;
    game = Start();
    EXPECT_FALSE(IsSavingEnabled(*game));
    EXPECT_EQ(GetSaveGeneration(*game), -1);
}

struct Loud : TillwickPuzzlePlugin {
    struct State {
        ENGINE_RECORD(State)
        int n = 0;
    };
    // The id is the same as the one given to the serializer below, which is how a saved state
    // finds its way back to this plugin.
    explicit Loud(int n = 0) : TillwickPuzzlePlugin("Tournaments"), n(n) {}
    int n;
};
// Adds nothing, but its type differs from the one that the serializer was made for.
struct Louder final : Loud {};

TEST_F(LevelPlugins, EachFeatureAddsItsOwnAndKeepsItsState) {
    const auto make = [](std::optional<Loud::State> state) {
        // -1 marks a plugin that was made without a state. The serializer turns a negative number
        // back into no state, so the two directions agree.
        return std::make_shared<Loud>(state ? state->n : -1);
    };
    const auto serializer = std::make_shared<WordPuzzleSpecificPluginSerializer<Loud, Loud::State>>(
        "Tournaments",
        [](const Loud& plugin, const WordPuzzleGame&) {
            return plugin.n < 0 ? std::nullopt : std::optional(Loud::State{plugin.n});
        },
        make);
    // Captured by reference, so changing it later changes what the next Start() puts into the
    // game.
    bool isLouder = false;
    PuzzlePluginCatalog::Current().Add({PuzzlePluginCatalog::Place::Tournaments,
                                        [&](const NewPuzzle& puzzle) -> WordPuzzlePluginPtr {
                                            if (isLouder) return std::make_shared<Louder>();
                                            return make(Loud::State{puzzle.Rules.id});
                                        },
                                        serializer});
    const WordPuzzleGamePtr game = Start();
    std::vector<std::string> ids;
    // Plugins come in the order of their places in the catalog, not in the order of adding:
    // Tournaments was added last but stands before Save and SyncModel.
    for (const auto& plugin : game->Plugins().All()) ids.push_back(plugin->Id());
    EXPECT_THAT(ids, ElementsAre("WordGameAnalytics", "Config", "Letters", "Beetle", "Tournaments", "Save",
                                 "SyncModel"));

    // An extra word is saved at once, which fills saves.save. The 7 travels from rules.id into the
    // plugin, from there into its State, and back through make.
    game->PlayWord("bar");
    const WordPuzzleGamePtr restored =
        CreateGame(saves.save, PuzzlePluginCatalog::Current(), TriggerSerializer());
    EXPECT_EQ(restored->Plugins().Get<Loud>().n, 7);
    // The last entry is a plugin with nothing to keep; it is still listed, but without a state.
    EXPECT_EQ(saves.save.plugins->plugins.back().state, std::nullopt);

    // By the order checked above, index 4 is the Tournaments entry. An id that no serializer
    // answers to makes the whole restore throw, rather than dropping that plugin silently.
    saves.save.plugins->plugins[4].id = "Retired";
    EXPECT_THROW(CreateGame(saves.save, PuzzlePluginCatalog::Current(), TriggerSerializer()), engine::Error);
    isLouder = true;
    EXPECT_THROW(Start()->PlayWord("bar"), engine::Error) << "a derived class has more to keep";
}

TEST_F(LevelPlugins, TheBusHearsOfEachRevealedWord) {
    std::vector<std::string> heard;
    const auto note = [&](const Messaging::Message& message) { heard.push_back(message.ToString()); };
    const auto words = Messaging::Messenger::Default().Register<WordCompleteMessage>(note);
    const auto rows = Messaging::Messenger::Default().Register<WordsCompletedInRowMessage>(note);
    const WordPuzzleGamePtr game = Start();
    // The column comes first, so these are the "r" and "m" of "arm". Its "a" is still hidden and
    // belongs to "barn" too, so playing "barn" completes both words in one move. That is why both
    // are announced with a streak of 2, "arm" first.
    game->RevealCells({game->Grid().GetCellAt(1, 1), game->Grid().GetCellAt(1, 2)},
                      std::make_shared<WordPuzzleCheatTrigger>());
    game->PlayWord("barn");
    EXPECT_THAT(heard,
                ElementsAre("WordCompleteMessage(arm)", "WordsCompletedInRowMessage(Word=arm Streak=2)",
                            "WordCompleteMessage(barn)", "WordsCompletedInRowMessage(Word=barn Streak=2)"));
}

TEST_F(LevelPlugins, OneThatFailsStopsNeitherTheOthersNorTheLevel) {
    const WordPuzzleGamePtr game = WordPuzzleGame::Create(
        BuildLevel(record, engine::Culture::get("en")),
        {std::make_shared<Loud>(), std::make_shared<WordPuzzleGameSavePlugin>(saves, std::nullopt)});
    int calls = 0;
    ForEachTillwickPlugin(*game, [&](TillwickPuzzlePlugin&) {
        ++calls;
        // Thrown for each plugin. Two calls show that ForEachTillwickPlugin catches the error and
        // goes on to the next one.
        throw engine::Error("broken");
    });
    EXPECT_EQ(calls, 2);
}

}  // namespace

ENGINE_DESCRIBE(Loud::State) {
    // Without this entry n wouldn't be part of the record, and the saved 7 couldn't come back.
    FIELD(n);
}

}  // namespace Kestrova::Tillwick
