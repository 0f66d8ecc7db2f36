/*
 * Checks how a word level is started, played, won, lost and left by calling WordGame directly,
 * with no finger on the screen. World stands in for the surroundings: it hands out one small level
 * and writes down which game modes are asked for. LevelDriver registers World, a player and a log
 * as services, instantiates the level view and takes WordGame out of it. A test first changes
 * world.record or the plugin catalog where it needs to, then calls Start, plays words and reads
 * the results, with Wait in between where an effect takes time.
 */
#include <gtest/gtest.h>

#include "app/types.h"
#include "core/api/messenger.h"
#include "engine/scene/scene_data.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"
#include "hud/api/level_screen.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "level/word_game.h"
#include "player/support.h"
#include "puzzle/api/level_messages.h"
#include "puzzle/api/level_plugins.h"
#include "seasonal/api/level_features.h"
#include "support/log_recorder.h"

namespace Kestrova::Tillwick {
namespace {

using TillwickShared::Game::WordGame;
using WordPuzzle::WordPuzzleGame;

// What the driver asks of the game around it.
struct World final : engine::Object,
                     IGameManager,
                     IGameSession,
                     ISagaFeature,
                     Presentation::IWordGameLevelController {
    // Stays Word whatever is asked of GameModeTransition, so a requested change shows up in modes
    // and has no other effect here. Vistas, the previous mode, is where the tests expect the
    // driver to go back to.
    GameMode CurrentGameMode() const override { return GameMode::Word; }
    GameMode PreviousGameMode() const override { return GameMode::Vistas; }
    bool IsDailyChaseActive() const override { return false; }
    bool IsSagaActive() const override { return isSaga; }
    void GameModeTransition(GameMode mode, GameModeArguments) override { modes.push_back(mode); }
    // The return type is written in full because the method has the same name as the alias
    // WordGame above.
    TillwickShared::Game::WordGame* WordGame() const override { return nullptr; }
    engine::AssetPtr<engine::Sprite> WordGameBackground() const override { return {}; }
    engine::AssetPtr<engine::Sprite> SagaBackground() const override { return {}; }

    std::string SessionId() const override { return "run"; }
    std::string GameModeId() const override { return "in_level"; }
    const std::string& GameFunnelID() const override { return funnelId; }
    void SetGameFunnelID(std::string id) override { funnelId = std::move(id); }
    bool ExternalGameFunnelID() const override { return false; }
    void SetExternalGameFunnelID(bool) override {}
    void SetWordGameWord(std::string) override {}
    void LogErrorEvent(int, const std::string&) override {}
    bool IsDegraded() const override { return false; }

    int Level() const override { return sagaLevel; }
    void SetLevel(int level) override { sagaLevel = level; }
    // With sagaLevel at 0 the level on offer is 1, so the saga test begins with a level that
    // hasn't been won yet.
    int SelectedLevel() const override { return sagaLevel + 1; }
    bool LetterWheelTutorialCompleted() const override { return true; }
    void SetLetterWheelTutorialCompleted() override {}
    // Counts the calls and hands out nothing, so coins that a test sees can't come from here.
    std::optional<SkuBundle> TryCollectLevelReward(int, const Tracking::FunnelPtr&) override {
        ++sagaRewards;
        return {};
    }

    // Gives the same words for every level number; just the id of the rules differs. The record is
    // copied at each call, so a test has to change world.record before Start, and a level already
    // running keeps its own copy. The 8 in c is the number of coins the saga test expects for a
    // win.
    engine::Task<std::optional<Presentation::WordGameLevelData>> PickLevelAsync(int level) override {
        auto rules = std::make_shared<WordLevelRulesV2>();
        rules->id = level;
        rules->c = 8;
        co_return Presentation::WordGameLevelData{
            std::make_shared<WordPuzzle::WordPuzzleChunkLevelDto>(record), rules};
    }
    engine::Task<std::optional<Presentation::WordGameLevelData>> GetSagaLevelAsync(int level) override {
        return PickLevelAsync(level);
    }
    std::optional<Presentation::WordGameLevelData> TryGetDailyChaseLevel(const std::string&) override {
        return {};
    }

    // Two words that share the B at column 0, row 0: BARN runs along row 0 to column 3, BAN down
    // column 0 to row 2. The N of each is therefore at (3, 0) and (0, 2), the cells the tests look
    // at. With mov at 2, two plays use up the moves, whether they hit or miss.
    WordPuzzle::WordPuzzleChunkLevelDto record = engine::fromJson<WordPuzzle::WordPuzzleChunkLevelDto>(
        R"({"id":"1","letters":"BARN","rows":4,"cols":4,"mov":2,
            "ws":[{"w":"BARN","row":0,"col":0},{"w":"BAN","v":true,"row":0,"col":0}]})");
    bool isSaga = false;
    std::vector<GameMode> modes;
    std::string funnelId;
    int sagaLevel = 0, sagaRewards = 0;
};

// Breaks at every move.
struct BrokenPlugin final : WordPuzzle::WordPuzzlePlugin {
    BrokenPlugin() : WordPuzzlePlugin("Broken") {}
    void OnMove(WordPuzzleGame&, const WordPuzzle::WordPuzzleMove&, WordPuzzle::WordPuzzlePlayer&) override {
        throw engine::Error::invalidOperation("broken");
    }
};

class LevelDriver : public ::testing::Test {
protected:
    LevelDriver() {
        registerGameTypes(session.get<engine::TypeRegistry>());
        services.AddSingleton<Logging::ILoggerFactory>(log);
        services
            .AddSingleton<IGameManager, IGameSession, ISagaFeature, Presentation::IWordGameLevelController>(
                world);
        services.AddSingleton<PlacementCollection>(placements);
        services.AddSingleton<IPlayer, Player2>(game.core);
        services.AddSingleton<Player>(game.player);
        provider = DependencyInjection::BuildServiceProvider(services);
        // The provider is published before the view is instantiated, so whatever the view's
        // components look up through AM while they are set up is already there.
        AM::SetServices(provider.get());
        for (const char* moment : {"LevelStarted", "LevelCompleted", "LevelFailed", "WrongWord"})
            placements[moment];
        engine::Node& screen = engine::instantiate(*engine::findTemplate("level/view"));
        screen.setActive(true);
        driver = screen.get<WordGame>();
    }
    // AM is shared by the whole process. It has to let go of the provider before the members are
    // destroyed, or it would be left with a dangling pointer for the next test.
    ~LevelDriver() override { AM::SetServices(nullptr); }

    // Runs the session until the level is in progress or a change of mode was asked for; the
    // second covers a level that can't be started. Because an old entry in world.modes would end
    // the wait at once, a test that starts another level after leaving one has to clear the list
    // first.
    void Start(LevelType type, int level) {
        world.isSaga = type == LevelType::Saga;
        driver->StartLevelAsync(type, level, false, true).forget();
        session.runUntil([&] { return driver->IsLevelInProgress() || !world.modes.empty(); });
    }
    void Wait(double seconds) {
        // The sum of the steps is rounded, so one step more than expected is possible: Wait(0.5)
        // makes five steps, but Wait(1) makes eleven, as ten times 0.1 adds up to slightly less
        // than 1.
        for (double time = 0; time < seconds; time += 0.1) session.step(0.1);
    }
    // x is the column and y the row. The result is used unchecked, so the place must have a cell.
    bool IsShown(int x, int y) {
        return driver->Board().TryGetCellAt(x, y)->CurrentState() == Crossloom::WordBoardCell::State::Found;
    }

    // The order matters, as members are destroyed from the last to the first: the provider goes
    // before the objects registered with it, and the game before the folder it was given.
    TemporaryFolder folder;
    engine::Session session;
    Testing::LogRecorder log;
    World world;
    PlacementCollection placements;
    Game game{folder};
    Hosting::SynchronizedServiceCollection services;
    std::unique_ptr<DependencyInjection::ServiceProvider> provider;
    // Borrowed from the view's node; nothing here deletes it.
    WordGame* driver = nullptr;
};

TEST_F(LevelDriver, ALostSagaLevelPaysNothingAndANewlyWonOnePaysOnce) {
    int completed = 0;
    const auto subscription =
        Messaging::Messenger::Default().Register<LevelCompletedMessage>([&](const auto&) { ++completed; });
    Start(LevelType::Saga, 1);
    // Neither RAN nor NAB is in the record, so both moves are spent without a find.
    driver->PlayWord("RAN");
    driver->PlayWord("NAB");  // the last move
    Wait(1);
    driver->FailLevel();
    Wait(3);
    EXPECT_EQ(game.player.Coins(), 0);
    EXPECT_EQ(game.player.Shovels(), 0);
    EXPECT_EQ(world.sagaLevel, 0);
    EXPECT_EQ(completed, 0);

    // The first round wins level 1 for the first time and brings 8 coins and one reward. The
    // second wins it again: the message is sent once more, but the coins stay at 8 and the rewards
    // at 1.
    for (int round = 1; round <= 2; ++round) {
        Start(LevelType::Saga, 1);
        driver->PlayWord("BARN");
        driver->PlayWord("BAN");
        Wait(5);
        EXPECT_EQ(completed, round);
        EXPECT_EQ(game.player.Coins(), 8) << "round " << round;
        EXPECT_EQ(world.sagaRewards, 1);
    }
}

TEST_F(LevelDriver, AFailingPlugInDoesntKeepAWordFromTheBoard) {
    // Added before Start, since the factory is asked when a new puzzle is made. From then on each
    // move throws, yet the letters must appear and the level must still be won.
    PuzzlePluginCatalog::Current().Add({PuzzlePluginCatalog::Place::BubbleGift,
                                        [](const NewPuzzle&) { return std::make_shared<BrokenPlugin>(); },
                                        nullptr});
    Start(LevelType::Main, 1);
    driver->PlayWord("BARN");
    Wait(0.5);
    EXPECT_TRUE(IsShown(3, 0));
    driver->PlayWord("BAN");
    Wait(3);
    EXPECT_EQ(game.player.LastLevelWon(), 1);
}

TEST_F(LevelDriver, AWordThatWasShownFromTheStartIsFoundByPlayingIt) {
    // The indices 0, 1 and 2 are all three letters of BAN, so its N at (0, 2) is shown before any
    // move. The word still has to be played to count as revealed.
    world.record.ws->back().rls = {0, 1, 2};
    Start(LevelType::Main, 1);
    EXPECT_TRUE(IsShown(0, 2));
    driver->PlayWord("BAN");
    EXPECT_TRUE(driver->Game()->Words().Find("BAN")->IsRevealed());
    driver->PlayWord("BARN");
    Wait(3);
    EXPECT_EQ(game.player.LastLevelWon(), 1);
}

TEST_F(LevelDriver, LettersDrawnAfterTheLastWordVanish) {
    Start(LevelType::Main, 1);
    driver->PlayWord("BARN");
    driver->PlayWord("BAN");
    // The wheel's events are raised by hand, with no time passing after the last word, so the
    // strip is tested before the level has gone away.
    driver->Wheel().SelectedLettersChanged.raise("RAN");
    const engine::Node& strip = *driver->Strip().node().find("Row");
    EXPECT_TRUE(strip.isActive());
    driver->Wheel().WordSelected.raise("RAN");
    EXPECT_FALSE(strip.isActive());
}

TEST_F(LevelDriver, IsLeftOnceWhenThePlayerTapsTwice) {
    Start(LevelType::Main, 1);
    int quits = 0;
    const auto heard =
        Messaging::Messenger::Default().Register<LevelQuitMessage>([&](const LevelQuitMessage&) { ++quits; });
    driver->QuitLevel(false);
    driver->QuitLevel(false);
    EXPECT_EQ(quits, 1);
    EXPECT_EQ(world.modes, std::vector{GameMode::Vistas});
    // Start would return at once if the Vistas entry were still in the list. The second level then
    // shows that quitting is blocked per level and not for good.
    world.modes.clear();
    Start(LevelType::Main, 2);
    driver->QuitLevel(false);
    EXPECT_EQ(quits, 2) << "another level";
}

TEST_F(LevelDriver, ALevelThatBreaksTheRulesLeadsBack) {
    world.record.ws->back().w = "BXN";
    // BXN now runs down column 1, so the cell at (1, 0) would have to hold both the A of BARN and
    // a B.
    world.record.ws->back().col = 1;  // doesn't agree with the other word
    Start(LevelType::Main, 1);
    EXPECT_EQ(world.modes, std::vector{GameMode::Vistas});
}

}  // namespace
}  // namespace Kestrova::Tillwick
