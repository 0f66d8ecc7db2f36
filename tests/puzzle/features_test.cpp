/*
 * Runs the word game, tile and praise features against a fake world, with pictures and level
 * downloads under the test's control, and checks the puzzle helpers that work on a game directly.
 * A test writes a settings section, starts a feature on the session's loop and then moves the
 * player by level, segment or stored state. The world outlives the features, so a second feature
 * started on it stands for the next run of the application and sees what the first one stored.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/messenger.h"
#include "features/support.h"
#include "player/api/player_inventory.h"
#include "player/api/player_messages.h"
#include "puzzle/api/boosters.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/product_triggers.h"
#include "puzzle/api/puzzle_queries.h"
#include "puzzle/features/excellent_word_feature.h"
#include "puzzle/features/tile_feature.h"
#include "puzzle/features/word_game_feature.h"

namespace Kestrova::Tillwick {
namespace {

using namespace WordPuzzle;
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

// Has no real sprite. It remembers being disposed, which shows whether a feature let go of a
// picture it no longer needs.
struct Picture final : Assets::ISpriteReference {
    explicit Picture(Assets::ImageId id) : id(std::move(id)) {}
    const Assets::ImageId& ImageId() const override { return id; }
    engine::Sprite* Sprite() const override { return nullptr; }
    void Dispose() override { isDisposed = true; }
    Assets::ImageId id;
    bool isDisposed = false;
};

// Pictures come when the test lets them.
struct Pictures final : Assets::IImageLoader {
    bool IsInCache(const Assets::ImageId&) override { return false; }
    engine::Task<Assets::SpriteReferencePtr> GetFromCache(Assets::ImageId, engine::CancelToken) override {
        return {};
    }
    engine::Task<Assets::SpriteReferencePtr> Get(Assets::ImageId id, Actions::AsyncActionPriority,
                                                 engine::TimeSpan, engine::CancelToken) override {
        // The id is noted before the next line moves it into the picture.
        asked.push_back(id.Id);
        waiting.push_back({std::make_shared<Picture>(std::move(id)), {}});
        return waiting.back().second.task();
    }
    void Deliver() {
        // The waiting list is emptied before the first result is set, because a continuation may
        // ask for another picture and so add to the list during the loop.
        for (auto& [picture, done] : std::exchange(waiting, {})) {
            pictures.push_back(picture);
            done.trySetResult(Assets::SpriteReferencePtr(picture));
        }
    }
    std::vector<std::string> asked;
    std::vector<std::shared_ptr<Picture>> pictures;
    std::vector<std::pair<std::shared_ptr<Picture>, engine::CompletionSource<Assets::SpriteReferencePtr>>>
        waiting;
};

// Notes each requested language and level as one text, such as "en16", and fails the request at
// once, as a device without a connection would.
struct Bank final : LevelBank::ILevelBank {
    engine::Task<void> EnsureLevelIsUpToDate(std::string language, int level, engine::CancelToken) override {
        asked.push_back(language + std::to_string(level));
        return engine::Task<void>::fromError(engine::Error("offline"));
    }
    bool HasDownloadedLevel(const std::string&, int) override { return false; }
    bool ChunksDownloadInProgress() const override { return false; }
    engine::Task<void> ReadChunk(std::string, int, ReadOperation<void>, engine::CancelToken) override {
        return {};
    }
    std::vector<std::string> asked;
};

class PuzzleFeatures : public ::testing::Test {
protected:
    template <class Feature>
    void Start(Feature& feature) {
        // The session is pumped until the start has finished. A failed assertion here leaves this
        // helper but not the calling test, which goes on with a feature that has not started.
        const engine::Task<void> started = feature.StartAsync({});
        ASSERT_TRUE(world.session.runUntil([&] { return started.isDone(); }));
        ASSERT_TRUE(feature.IsInitialized());
    }
    std::unique_ptr<WordGameFeature> StartWordGame(const char* section) {
        // The section has to be in place before the feature starts, as its settings come from
        // there.
        world.sections.texts["wordGame"] = section;
        auto feature = std::make_unique<WordGameFeature>(world.Context(), pictures, bank);
        Start(*feature);
        return feature;
    }

    void Reach(int level) {
        // The old level is read before it is overwritten, since the message carries both.
        const int before = world.player.Level();
        world.player.SetLevel(level);
        Messaging::Messenger::Send(PlayerLevelChangedMessage(level, before));
    }

    Testing::FeatureWorld world;
    Pictures pictures;
    std::shared_ptr<Bank> bank = std::make_shared<Bank>();
};

// Makes a started game in which "barn" runs along the top row and "arm" goes down from its second
// letter, so the two share the cell at (1, 0).
WordPuzzleGamePtr StartGame() {
    WordPuzzleLevelBuilder builder("level", 4, 3, 10, engine::Culture::get("en"));
    builder.AddWord("barn", 0, 0, WordPuzzleAxis::Horizontal);
    builder.AddWord("arm", 1, 0, WordPuzzleAxis::Vertical);
    WordPuzzleGamePtr game = WordPuzzleGame::Create(builder.Build());
    game->Start(0);
    return game;
}

TEST_F(PuzzleFeatures, UnfinishedGamesAreKeptForEachKindOfLevel) {
    constexpr const char* section =
        R"({"items":[{"segment":0,"msl":5,"ce":true},{"segment":7,"msl":9,"saem":true}]})";
    // The level being played is one above the player's level. At 3 the player is on level 4, below
    // the 5 in the settings, so saving does nothing; at 4 saving begins.
    world.player.SetLevel(3);
    auto feature = StartWordGame(section);
    EXPECT_FALSE(feature->IsUsingSaves());
    const PluginSerializer plugins;
    const WordPuzzleGamePtr game = StartGame();
    feature->SaveState(LevelType::Main, *game, plugins);
    EXPECT_FALSE(feature->HasSave(LevelType::Main));

    world.player.SetLevel(4);
    EXPECT_TRUE(feature->IsUsingSaves()) << "level 5 is being played";
    // Leaves a recognizable move in the history, which the restored game must still have.
    PlayFireworks(*game, std::make_shared<WordPuzzlePreGameFireworksTrigger>());
    feature->SaveState(LevelType::Main, *game, plugins);

    // The next run of the application.
    feature = StartWordGame(section);
    // Saves are kept by kind of level, so the one for Main is not found under Saga.
    EXPECT_EQ(feature->TryRestoreLevel(LevelType::Saga, plugins, {}), nullptr);
    // A predicate that refuses the save gives no game but doesn't delete the save, as the next
    // call still restores it.
    EXPECT_EQ(feature->TryRestoreLevel(LevelType::Main, plugins, [](const auto&) { return false; }), nullptr);
    const WordPuzzleGamePtr restored = feature->TryRestoreLevel(
        LevelType::Main, plugins, [](const auto& save) { return save.level->id == "level"; });
    ASSERT_NE(restored, nullptr);
    EXPECT_EQ(restored->Grid().ToString(), game->Grid().ToString());
    EXPECT_EQ(GetCountOfMovesWith<WordPuzzlePreGameFireworksTrigger>(*restored), 1);
    EXPECT_EQ(GetCountOfMovesWith<WordPuzzleInGameFireworksTrigger>(*restored), 0);

    // What can't be read is gone.
    world.player.Features().SetState("WordGame", R"({"levels":[{"levelType":0,"state":"{\"id\":"}]})");
    feature = StartWordGame(section);
    // Empties the log so that the check below sees just what this restoring wrote.
    world.log.take();
    EXPECT_EQ(feature->TryRestoreLevel(LevelType::Main, plugins, {}), nullptr);
    EXPECT_THAT(world.log.take(), Contains(HasSubstr("Unable to load save for levelType = Main")));
    EXPECT_FALSE(feature->HasSave(LevelType::Main));
}

TEST_F(PuzzleFeatures, SettingsOfLevelsDependOnTheSegmentAndTheLevel) {
    auto feature = StartWordGame(R"({
        "items":[{"segment":3,"ce":true,"ei":2,"nte":true},{"segment":4,"ce":false}],
        "rls":[{"w":"Tree","l":4,"rls":[1,2]},{"w":"tree","ss":[4],"rls":[3]},{"w":"tree"}],
        "b":[{"minl":1,"maxl":10,"burl":"a.png","tc":"red"},{"minl":11,"maxl":20,"burl":"b.png","tc":"nothing"}]})");
    EXPECT_TRUE(feature->LevelCoinsRewardEnabled()) << "there are no settings for the player";
    EXPECT_FALSE(feature->ShouldGoBackToLobbyWhenOutOfTasks());
    // Words match without regard to case. At level 1 neither the rule for level 4 nor the one for
    // segment 4 applies, so the rule without conditions is used, and as it names no letters it
    // shows the first one.
    EXPECT_EQ(feature->GetRevealedLetters("TREE", 1), std::vector{0});
    EXPECT_EQ(feature->GetRevealedLetters("TREE", 4), (std::vector{1, 2}));
    EXPECT_EQ(feature->GetRevealedLetters("bush", 4), std::nullopt);

    world.Join(3, 1);
    EXPECT_TRUE(feature->LevelCoinsRewardEnabled());
    EXPECT_TRUE(feature->ShouldGoBackToLobbyWhenOutOfTasks());
    // The settings of segment 3 have 2 as their interval, so every second finished level skips the
    // popup.
    for (const bool isTime : {false, true, false, true}) {
        feature->EndLevel();
        EXPECT_EQ(feature->TrySkipLevelCompletePopup(), isTime);
    }
    world.Join(4, 1);
    EXPECT_FALSE(feature->LevelCoinsRewardEnabled()) << "of two equal ones the later counts";
    // The rule for segment 4 now applies and goes before the general one that answered for level 1
    // above.
    EXPECT_EQ(feature->GetRevealedLetters("tree", 1), std::vector{3});

    // The pictures of both backgrounds have been asked for already, although just the first covers
    // the current level.
    EXPECT_THAT(pictures.asked, ElementsAre("level_bg_1", "level_bg_2"));
    EXPECT_EQ(feature->TryGetCurrentBackground()->ImageUrl, "https://content.example/a.png");
    Reach(15);
    // The second background's color can't be read as one, so the transition falls back to half
    // grey. Player level 15 means level 16 is played, inside the range of 11 to 20.
    EXPECT_EQ(feature->TryGetCurrentBackground()->TransitionColor, (engine::Color{0.5f, 0.5f, 0.5f, 1}));
    Reach(21);
    // Level 22 is past the last range, so there is no background.
    EXPECT_EQ(feature->TryGetCurrentBackground(), std::nullopt);
    world.session.pump();
    EXPECT_THAT(bank->asked, ElementsAre("en1", "en16", "en22")) << "the next level is always on its way";
    EXPECT_THAT(world.log.take(), Contains(HasSubstr("Unable to update levels.")));
}

TEST_F(PuzzleFeatures, TheChosenLookOfTilesIsTheLastOne) {
    // The tiles are listed out of order and id 3 appears twice. Tile 0 stands third here and yet
    // comes first in the feature's list.
    world.sections.texts["tiles"] =
        R"({"tiles":[{"id":4,"c":20,"bg":"4","bge":"4e"},{"id":3,"c":10,"bg":"3","bge":"3e","fc":"#102030"},
            {"id":0,"c":-7,"bge":"0e"},{"id":3,"n":"double"}]})";
    TileFeature feature(world.Context(), pictures);
    int changes = 0;
    const auto subscription = feature.Changed.subscribe([&] { ++changes; });
    Start(feature);
    // Starting may raise changes of its own, so counting begins after it.
    changes = 0;
    EXPECT_EQ(feature.Tiles().front().Id(), 0);
    EXPECT_TRUE(feature.GetTileByID(3).Name().empty()) << "the first of an id counts";
    EXPECT_EQ(feature.GetCounter(), 3);
    feature.ResetCounter();
    EXPECT_EQ(feature.GetCounter(), 0);

    // The second choice is made while the pictures of the first are still on their way. When all
    // four arrive, those of tile 3 are outdated and must be disposed, and listeners hear of one
    // change instead of two.
    feature.SetSelectedTile(3);
    feature.SetSelectedTile(4);
    EXPECT_THAT(pictures.asked, ElementsAre("tile_3", "tile_empty_3", "tile_4", "tile_empty_4"));
    pictures.Deliver();
    world.session.pump();
    EXPECT_EQ(changes, 1);
    for (const auto& picture : pictures.pictures) {
        EXPECT_EQ(picture->isDisposed, picture->id.Id.ends_with("3")) << picture->id.Id;
    }

    // Owning the item is enough to make tile 12 available, even though the settings don't list it.
    world.player.Inventory().Add(SkuItem{SkuId::Tile, 12}, {"gift", "Test"});
    EXPECT_TRUE(feature.IsTileAvailable(12));
    TileFeature next(world.Context(), pictures);
    Start(next);
    EXPECT_EQ(next.SelectedTile().Id(), 4);
    // The selected tile 4 is missing here: choosing a tile doesn't make it available.
    EXPECT_THAT(next.AvailableTiles(), ElementsAre(0, 12));

    // Another player takes the place of this one.
    world.player.Features().SetState("Tiles", R"({"s":3,"t":[3]})");
    EXPECT_TRUE(next.RefetchAsync({}).isOk());
    EXPECT_EQ(next.SelectedTile().Id(), 3);
    EXPECT_THAT(next.AvailableTiles(), ElementsAre(0, 3));
}

TEST_F(PuzzleFeatures, PraisesTakeTurns) {
    world.sections.texts["excellentWord"] = R"({"sg":1,"c":[{"id":1,"sg":1,"ln":5,"ct":[6,2]},
        {"id":2,"sg":1,"ln":6,"ct":[2,1]},{"id":3,"sg":1,"ln":7,"ct":[]}]})";
    ExcellentWordFeature feature(world.Context());
    EXPECT_EQ(feature.TryGetCongratulation(5), std::nullopt);
    Start(feature);
    EXPECT_EQ(feature.TryGetCongratulation(5), std::nullopt) << "not for everybody";
    world.Join(570);
    using Type = ExcellentWordType;
    // Great is 6 and Smart is 2, the one value both lists share. After length 6 has given Smart,
    // length 5 gives Great again and turns to Smart on the next word, so turns aren't counted for
    // each length alone. Length 4 has no entry and the list for 7 is empty, so neither gets
    // praise.
    const std::pair<int, std::optional<Type>> words[] = {{5, Type::Great},  {6, Type::Smart},
                                                         {4, std::nullopt}, {5, Type::Great},
                                                         {5, Type::Smart},  {7, std::nullopt}};
    for (const auto& [length, praise] : words)
        EXPECT_EQ(feature.TryGetCongratulation(length), praise) << length;
}

TEST_F(PuzzleFeatures, ALevelPaysAPoorPlayerMore) {
    const struct {
        int coins, complement;
        // The complement tops the balance up to its own value: with 60 coins the level pays 25 +
        // (100 - 60) = 65, and with 100 just the 25. A complement of zero or less adds nothing.
        std::int64_t balance;
        int payment;
    } cases[] = {{25, 100, 60, 65}, {25, 100, 100, 25}, {25, 0, 0, 25}, {25, -5, 0, 25}};
    for (const auto& [coins, complement, balance, payment] : cases) {
        Player2 player{"device", "2.0"};
        player.Initialize(nullptr);
        PlayerInventory& inventory = player.Inventory();
        // Any coins the player already has after initializing are spent first, so that the balance
        // is exactly the one in the table.
        if (const std::int64_t held = inventory.GetAmount(SkuId::Coins)) {
            inventory.Consume({SkuId::Coins, held}, {"test", "Test"});
        }
        if (balance) inventory.Add(SkuItem{SkuId::Coins, balance}, {"test", "Test"});
        WordLevelRulesV2 rules;
        rules.c = coins;
        rules.cmlpmt = complement;
        const WordPuzzleLevelConfigPlugin plugin(
            inventory, WordPuzzleLevelConfigPlugin::State::Of(rules, LevelType::Main));
        EXPECT_EQ(plugin.CalcLevelCoins(), payment) << complement;
    }
}

TEST(LetterWheel, JoinsLettersThatShareATile) {
    // Positions 3 and 4 become the single tile "ob", which moves to the front. A repeated position
    // takes one letter, a character outside the basic plane stays whole, and a position in an
    // empty word is ignored.
    EXPECT_THAT(BuildLetters("traob", {3, 4}, "ob"), ElementsAre("ob", "t", "r", "a"));
    EXPECT_THAT(BuildLetters("traob", {3, 3}, "o"), ElementsAre("o", "t", "r", "a", "b"));
    EXPECT_THAT(BuildLetters("a𐐀b", {}, ""), ElementsAre("a", "𐐀", "b"));
    EXPECT_THAT(BuildLetters("", {0}, ""), IsEmpty());
}

TEST_F(PuzzleFeatures, ItemsStandInFreeWords) {
    const WordPuzzleGamePtr game = StartGame();
    EXPECT_EQ(GetUnrevealedWordsWithoutItems(*game).size(), 2u);
    // Two words that cross: each gives one cell, and not the common one.
    for (int i = 0; i < 20; ++i) {
        // Five cells are asked for, but two words can give no more than two. One lies in the top
        // row and the other below it. The rounds repeat because the choice may differ from call to
        // call.
        const WordPuzzleCells cells = GetEmptyWordCellsInDifferentWords(*game, 5);
        ASSERT_EQ(cells.size(), 2u);
        EXPECT_NE(cells[0]->Y() == 0, cells[1]->Y() == 0);
        for (const WordPuzzleCell* cell : cells) EXPECT_FALSE(IsCross(*cell));
    }
    // An item on the first cell of "barn" takes that word out of the list and leaves "arm".
    game->Grid().GetCellAt(0, 0)->AddComponent(std::make_shared<HasItemComponent>());
    EXPECT_EQ(GetUnrevealedWordsWithoutItems(*game).front()->WordStr(), "arm");
    EXPECT_EQ(TryGetLastPlayedWord(*game), nullptr);
    game->PlayWord("barn");
    // A wrong word is counted but doesn't replace the last word played.
    game->PlayWord("xyz");
    EXPECT_EQ(TryGetLastPlayedWord(*game)->WordStr(), "barn");
    EXPECT_EQ(GetCountOfWrongWords(*game), 1);
    EXPECT_EQ(GetRemainingWordsAsString(*game), "arm");
}

}  // namespace
}  // namespace Kestrova::Tillwick
