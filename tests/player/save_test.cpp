/*
 * Checks that progress survives everything that can happen to its files: restarts, a process
 * killed while writing, a full disk, damaged contents, folders in the way, old formats and bad
 * cloud copies. Lower tests use SaveStore directly, which keeps save.json and save.previous and
 * writes by way of other names. Higher ones run a whole Game, often in an inner block, so that one
 * game has ended before the next one reads the folder. Text is compared after unpacking, and coins
 * serve as the mark that tells one save from another.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/encode.h"
#include "engine/base/json.h"
#include "engine/prefs/preferences.h"
#include "player/api/packing.h"
#include "player/save/save_store.h"
#include "support.h"
#include "support/dying_process.h"

namespace Kestrova::Tillwick {
namespace {

using engine::DateTime;
using engine::Json;
using engine::TimeSpan;
using Marrowtap::SaveStore;
namespace files = engine::files;

const SkuTransactionContext Gift{"gift", "Test"};
const std::vector<std::string> Members{"player"};

// Coins and time stamp are the same number, so the amount read back tells which save it came from.
std::string PackedSave(int coins) {
    return AppTools::Zip("{\"player\":{\"inventory\":{\"Coins\":" + std::to_string(coins) +
                         "}},\"ts\":" + std::to_string(coins) + "}");
}

// Loads through a fresh store, as the next start of the program would. The answer is 0 when no
// save could be read, which differs from every amount the tests write with PackedSave.
std::int64_t CoinsIn(const TemporaryFolder& folder) {
    SaveStore store(folder.path(), folder.path());
    const SaveStore::Loaded loaded = store.Load(Members);
    return loaded.save ? (*loaded.save)["player"]["inventory"]["Coins"].integer() : 0;
}

// The record as it was written, without what each start counts anew.
Json SavedRecord(const TemporaryFolder& folder) {
    Json record = SaveStore::Parse(*AppTools::UnzipSmart(files::readAll(folder / "save.json")))["player"];
    for (const char* name : {"runs", "lastRun", "lpt"}) record.remove(name);
    record.member("vars").remove("login1");
    record.member("vars").remove("login2");
    return record;
}

struct SaveTest : testing::Test {
    SaveTest() { session.clock().setUtcNow(Noon()); }
    TemporaryFolder folder;  // outlives the threads that write into it
    engine::Session session;
    LogLines log;
};

TEST_F(SaveTest, WhatIsWrittenReadAndWrittenAgainIsTheSame) {
    // The first round saves an almost empty record. The second starts from that file, which makes
    // it no longer a first run, and fills it with long play before saving.
    for (const bool isNew : {true, false}) {
        {
            Game game(folder);
            EXPECT_EQ(game.player.FirstRun(), isNew);
            if (!isNew) PlayForLong(game);
            game.saves.SaveNow();
        }
        const Json first = SavedRecord(folder);
        // Time moves on between the two runs, so a value that is taken from the clock again
        // instead of being kept shows up as a difference.
        session.step(60);
        {
            Game game(folder);
            EXPECT_FALSE(game.player.FirstRun());
            game.saves.SaveNow();
        }
        const Json second = SavedRecord(folder);
        ASSERT_EQ(second.size(), first.size());
        // Going member by member also checks their order, and a failure names the member that
        // differs.
        for (std::size_t i = 0; i < first.size(); ++i) {
            EXPECT_EQ(second.members()[i].first, first.members()[i].first);
            EXPECT_EQ(second.members()[i].second.write(), first.members()[i].second.write())
                << first.members()[i].first;
        }
        EXPECT_FALSE(log.Has("wrong kind"));
    }
    Game game(folder);
    // Quotes and backslashes are what repeated writing and reading would damage first, so the text
    // is compared exactly.
    EXPECT_EQ(game.core.Features().TryGetValue("Feature7"),
              R"({"text":"it's \"quoted\" \\","path":"C:\\","list":[1,2,3],"n":7,"end":"\\'\"'"})");
    EXPECT_EQ(game.player.GetCompletedTaskStatuses("Orchard").size(), 100u);
    EXPECT_TRUE(game.player.DidUserWatchTutorial("PostLevel12"));
    EXPECT_FALSE(game.player.DidUserWatchTutorial("PostLevel3"));
}

// Long lists keep their text from save to save.
TEST_F(SaveTest, WhatHasChangedSinceTheLastSaveIsInTheNextOne) {
    const auto pay = [](Game& game, const char* id) {
        // The product name contains a comma, a bar and a quote. The first two separate fields and
        // entries in the packed form of payments, so they must not split this one.
        game.core.Payments().Add({Noon(), "gold,|\"", id, engine::Decimal(3), 12});
    };
    {
        Game game(folder);
        PlayForLong(game);
        pay(game, "T-first");
        ASSERT_TRUE(game.saves.SaveNow());
        // This changes the status through the pointer, without a setter that could announce it.
        // The next save must notice it all the same and not reuse the text of the first.
        game.player.FindTaskStatus("", "task170", 0, false, "TheFarm")->isCollected = true;
        game.player.SetTaskDone("location9", "another", "TheFarm");
        game.player.AddVistasSafe({"task130", 9});
        pay(game, "T-second");
        ASSERT_TRUE(game.saves.SaveNow());
    }
    Game game(folder);
    const auto status = [&](const char* task) {
        return game.player.FindTaskStatus("", task, 0, false, "TheFarm");
    };
    EXPECT_TRUE(status("task170")->isCollected);
    EXPECT_FALSE(status("task171")->isCollected);
    ASSERT_TRUE(status("another"));
    EXPECT_TRUE(status("another")->isCompleted);
    // 300 tasks from the long play and the one added between the two saves.
    EXPECT_EQ(
        game.player.GetAllTaskStatuses("TheFarm").size() + game.player.GetAllTaskStatuses("Orchard").size(),
        301u);
    EXPECT_EQ(game.player.VistasState().find("task130")->stateId, 9);
    EXPECT_EQ(game.core.Payments().Count(), 7);
    EXPECT_TRUE(game.core.Payments().Contains("T-second"));
}

TEST_F(SaveTest, KillingTheProgramAtAnyStepKeepsTheNewestWholeSave) {
    // With two saves, and with the one that was left after damage.
    for (const bool isOnlyPrevious : {false, true}) {
        std::int64_t newest = 100;
        // Gives the first round a whole save to fall back on.
        SaveStore(folder.path(), folder.path()).Write(1, PackedSave(100));
        bool died = true;
        int step = 0;
        // Each round lets the write die one step later, until it gets through to the end. No
        // number of steps is assumed, so the test follows along when the way of writing changes.
        for (; died; ++step) {
            if (isOnlyPrevious) files::move(folder / "save.json", folder / "save.previous");
            const int coins = 101 + step;
            SaveStore store(folder.path(), folder.path());
            // The text is packed while the lambda is made, before the child starts, so the steps
            // at which it dies belong to the write itself.
            died = diesAtStep(step, [&, packed = PackedSave(coins)] { store.Write(1, packed); });
            const std::int64_t kept = CoinsIn(folder);
            // Either the old save or the new one may be found, but whole. A mixture, an older one
            // or none at all would give another number.
            EXPECT_TRUE(kept == newest || kept == coins)
                << "step " << step << ": " << kept << " after " << newest;
            newest = kept;
            // The write may have died when save.json was already moved away. The next round
            // expects a file of that name, so the previous one is put back.
            if (!files::exists(folder / "save.json"))
                files::move(folder / "save.previous", folder / "save.json");
        }
        // If the write finishes at step 12, it wrote 101 + 12 = 113 coins. The loop then raises
        // step to 13 before it ends, and 100 + 13 is the same.
        EXPECT_EQ(newest, 100 + step) << "the last child finished its save";
        EXPECT_GT(step, 10) << "there were steps to die at";
    }
}

TEST_F(SaveTest, AFullDiskCostsNothing) {
    Game game(folder);
    game.player.UserInventory().Add({SkuId::Coins, 5}, Gift);
    game.saves.SaveNow();

    int complaints = 0;
    const auto full = game.saves.OutOfDiskSpace.subscribe([&] { ++complaints; });
    // Whatever is written there finds no room.
    std::filesystem::create_symlink("/dev/full", folder / "save.next");
    game.player.UserInventory().Add({SkuId::Coins, 5}, Gift);
    game.saves.SaveLocal();
    ASSERT_TRUE(session.runUntil([&] { return complaints > 0; }));
    EXPECT_TRUE(game.core.IsChanged()) << "it must be saved again";
    EXPECT_EQ(SavedRecord(folder)["inventory"]["Coins"].integer(), 5);

    // Not at once, but after a while.
    game.saves.SaveLocal();
    EXPECT_TRUE(game.core.IsChanged());
    session.step(3);
    game.saves.SaveLocal();
    EXPECT_FALSE(game.core.IsChanged());
    // The mark is cleared before the file is written, so the test has to run the session until the
    // 10 coins arrive.
    ASSERT_TRUE(session.runUntil([&] { return SavedRecord(folder)["inventory"]["Coins"].integer() == 10; }));

    // A folder of that name can't be written to as a file. Here it appears while the game is
    // running; one that is found at the start is put aside.
    files::makeFolder(folder / "save.next");
    EXPECT_FALSE(game.saves.SaveNow()) << "nobody outside may be told that it is saved";
}

TEST_F(SaveTest, ADamagedFileGivesWayToTheLastWholeOneAndIsKept) {
    {
        Game game(folder);
        PlayForLong(game);
        game.saves.SaveNow();
        game.player.UserInventory().Add({SkuId::Coins, 1}, Gift);
        game.saves.SaveNow();
    }
    // The newest save holds 101 coins and the one before it 100, so 100 below proves that the
    // previous file was used.
    const std::string whole = files::readAll(folder / "save.json"),
                      before = files::readAll(folder / "save.previous");
    // Contents that are readable in part but hold no player: wrong kinds, a wrapper with nothing
    // useful in it, and a well packed text without the member.
    std::vector<std::string> damaged{
        "", "x", "{\"player\":5}", "[]", "{\"data\":5}", "{\"data\":\"!\"}", AppTools::Zip("{\"other\":{}}")};
    // At 40 places spread over the file it is once cut off and once has up to 16 bytes changed.
    // XOR with a value other than 0 alters each byte it touches, so no variant equals the whole
    // file.
    for (std::size_t i = 0; i < 40; ++i) {
        const std::size_t place = whole.size() * i / 40;
        damaged.push_back(whole.substr(0, place));
        std::string flipped = whole;
        for (std::size_t j = place; j < place + 16 && j < whole.size(); ++j) flipped[j] ^= 0x5A;
        damaged.push_back(std::move(flipped));
    }
    for (const std::string& content : damaged) {
        // Starts each round with an empty folder; a copy put aside in an earlier round would
        // otherwise take the name checked below.
        files::removeFolder(folder.path());
        files::makeFolder(folder.path());
        files::writeAll(folder / "save.previous", before);
        files::writeAll(folder / "save.json", content);
        Game game(folder);
        EXPECT_EQ(game.player.Coins(), 100) << content.size();
        EXPECT_FALSE(game.player.FirstRun());
        EXPECT_EQ(files::readAll(folder / "save.json.unreadable"), content);
        game.saves.SaveNow();
        EXPECT_EQ(SavedRecord(folder)["inventory"]["Coins"].integer(), 100);
    }
    // Nobody's log may hold what was in the file.
    EXPECT_FALSE(log.Has("T-1"));

    // With nothing whole left the player begins anew, but support has both.
    files::removeFolder(folder.path());
    files::makeFolder(folder.path());
    files::writeAll(folder / "save.json", "new");
    files::writeAll(folder / "save.previous", "old");
    Game game(folder);
    EXPECT_TRUE(game.saves.IsProgressLost());
    // Two saves in a row replace both save.json and save.previous. The damaged files last only
    // because they were put aside under names of their own, the second with a number.
    EXPECT_TRUE(game.saves.SaveNow());
    EXPECT_TRUE(game.saves.SaveNow());
    EXPECT_EQ(files::readAll(folder / "save.json.unreadable"), "new");
    EXPECT_EQ(files::readAll(folder / "save.json.unreadable2"), "old");
}

TEST_F(SaveTest, AFolderInTheWayIsPutAside) {
    for (const char* name : {"save.json", "save.previous", "save.next", "save.tmp"}) {
        SCOPED_TRACE(name);
        {
            Game game(folder);
            game.player.UserInventory().Add({SkuId::Coins, 5}, Gift);
            EXPECT_TRUE(game.saves.SaveNow());
            // The second save makes sure that save.previous exists as well, so there is something
            // to fall back on when save.json is replaced by a folder.
            EXPECT_TRUE(game.saves.SaveNow());
        }
        if (files::exists(folder / name)) files::remove(folder / name);
        files::makeFolder(folder / name);
        Game game(folder);
        EXPECT_FALSE(game.saves.IsProgressLost());
        // Which amount is left depends on the file that was lost. Each round adds 5 coins, so a
        // multiple of 5 above 0 shows that some whole save was found.
        EXPECT_TRUE(game.player.Coins() % 5 == 0 && game.player.Coins() > 0) << game.player.Coins();
        EXPECT_TRUE(game.saves.SaveNow());
    }
}

TEST_F(SaveTest, AMemberOfTheWrongKindCostsNoOther) {
    // Numbers written as strings are still understood, as with level and Coins. A user_id that is
    // a number isn't, so the id of the device steps in. Bad elements of a list are skipped alone:
    // 7 among the features and 1 among the farms cost neither "Ads" nor "TheFarm". The unknown
    // member and the high vformat don't stop the loading.
    const std::string text =
        R"({"player":{"user_id":5,"vars":{"level":"12","name":"Ann"},"inventory":{"Coins":"30","Hammer":[]},)"
        R"("taskStatuses":"none","features":[7,{"f":"Ads","s":"{'n':1}"}],"farms":[1,"TheFarm"],"vistas":{},)"
        R"("payments":[],"future":{"a":1},"vformat":99},"ts":7})";
    files::writeAll(folder / "save.json", text);
    Game game(folder);
    EXPECT_EQ(game.core.UserId(), "device-1");
    EXPECT_EQ(game.core.Level(), 12);
    EXPECT_EQ(game.player.UserName(), "Ann");
    EXPECT_EQ(game.player.Coins(), 30);
    EXPECT_EQ(game.core.Features().TryGetValue("Ads"), "{\"n\":1}");
    EXPECT_TRUE(game.player.DidFarmMarkedCompleted("TheFarm"));
    // The next save would drop what couldn't be read, so the original text is kept beside it.
    EXPECT_EQ(files::readAll(folder / "save.json.unreadable"), text);
}

TEST_F(SaveTest, AllFormsOfAllTimesLoad) {
    const std::string text = R"({"player":{"user_id":"Ann"},"ts":7})";
    const std::string base64 = engine::toBase64(text), packed = AppTools::Zip(text);
    // Plain, packed and Base64 texts, two of these combined, and a wrapper named data that holds
    // either a packed string or the object itself. All must lead to the same text, with no member
    // lost or moved.
    const std::string forms[] = {text,
                                 packed,
                                 base64,
                                 AppTools::ZipToStr(text),
                                 AppTools::Zip(base64),
                                 "{\"data\":\"" + AppTools::ZipToStr(text) + "\"}",
                                 "{\"data\":" + text + "}"};
    for (const std::string& form : forms) {
        files::writeAll(folder / "save.json", form);
        const SaveStore::Loaded loaded = SaveStore(folder.path(), folder.path()).Load(Members);
        ASSERT_TRUE(loaded.save) << form.substr(0, 10);
        EXPECT_EQ(loaded.save->write(), text);
    }

    // The second argument of the store is a folder to look in when the first has no save. A
    // save.tmp in the first folder goes before it. Loading that one makes it the proper save, so
    // the same call gives no warning the next time.
    const TemporaryFolder legacy;
    files::writeAll(legacy / "save.json", packed);
    files::remove(folder / "save.json");
    EXPECT_EQ(SaveStore(folder.path(), legacy.path()).Load(Members).warning, "LegacySaveLocation");
    files::writeAll(folder / "save.tmp", packed);
    EXPECT_EQ(SaveStore(folder.path(), legacy.path()).Load(Members).warning, "TempSaveExists");
    EXPECT_EQ(SaveStore(folder.path(), legacy.path()).Load(Members).warning, "");
    EXPECT_EQ(SaveStore(legacy / "none", legacy / "none").Load(Members).error, "NoSaveFile");
}

TEST_F(SaveTest, EarlyRecordsAreUnderstood) {
    files::writeAll(folder / "save.json",
                    R"({"player":{"install_ts":638000000000000000,"coins":50,"da":"12","runs":3,
        "vars":{"level":57,"login1":"638100000000000000"},"availableTiles":[0,3],
        "inventory":{"Coins":10,"BombH":2,"BombV":3,"MagicWand":4,"Hose":1,"Nonsense":9,"Max":1},
        "taskStatuses":[{"task":"a","group":"Barn","batch":2,"isAvailable":true,"isCompleted":true},
                        {"task":"b","group":"Barn","batch":3,"isCompleted":true,"isCollected":false},
                        {"t":"c","g":"Decorations","f":"TheFarm"},{"t":"c","g":"x","f":""},
                        {"t":"a","g":"Shed","f":"Orchard"},{"t":"b","g":"Shed","f":"Orchard","ic":true}],
        "payments":"gold,T1,x,638000000000000000|iron,T2,4.99,638000000000000000,12"},"ts":7})");
    Game game(folder);
    // Coins from the old member and from the inventory are added: 50 + 10 = 60. BombH and BombV
    // have become one item: 2 + 3 = 5. Names that mean nothing are dropped.
    EXPECT_EQ(game.player.UserInventory().SkuItems().ToString(),
              "{Coins=60, MagicWand=4, InGamePecker=1, Bomb=5}");
    EXPECT_EQ(game.player.LastBonusLevelWon(), 5);
    // The 12 is read from a string, and this start falls on a new day, which makes 13.
    EXPECT_EQ(game.core.DaysActive(), 13);
    EXPECT_THAT(game.player.Info().availableTiles, testing::ElementsAre(0, 0, 3));
    // The old form of "a" doesn't say whether it was collected, and a completed task is then taken
    // as collected. For "b" it says no, and that is respected.
    EXPECT_TRUE(game.player.FindTaskStatus("Barn", "a", 0, false, "TheFarm")->isCollected);
    EXPECT_FALSE(game.player.FindTaskStatus("Barn", "b", 0, false, "TheFarm")->isCollected);
    // Just "a" and "b", which name no farm and are counted to TheFarm. Neither entry of "c" is
    // kept.
    EXPECT_EQ(game.player.GetAllTaskStatuses("TheFarm").size(), 2u);
    EXPECT_EQ(game.player.GetAllTaskStatuses("Orchard").size(), 2u)
        << "task names of another farm don't count";
    EXPECT_EQ(game.core.Payments().Ltv().text(), "3.99");

    // Gifts of today may still hold what has retired.
    game.player.UserInventory().Add({SkuId::BombH, 2}, Gift);
    ASSERT_TRUE(game.saves.SaveNow());
    Game later(folder);
    // Retired items are exchanged when a record is loaded, not when they are awarded: the 2 BombH
    // of the last game now join the 5 bombs.
    EXPECT_EQ(later.player.UserInventory().SkuItems().ToString(),
              "{Coins=60, MagicWand=4, InGamePecker=1, Bomb=7}");
}

TEST_F(SaveTest, ACloudCopyIsTakenOverOnlyWhenItCanBeRead) {
    std::string cloud;
    {
        Game other(folder);
        other.player.UserInventory().Add({SkuId::Coins, 999}, Gift);
        // The copy is taken as text without saving, so the game below starts without these 999
        // coins.
        cloud = other.saves.GetSaveData();
    }
    Game game(folder);
    game.player.UserInventory().Add({SkuId::Coins, 5}, Gift);
    game.saves.SaveNow();
    const std::string kept = files::readAll(folder / "save.json");
    std::string flipped = cloud;
    flipped[cloud.size() / 2] ^= 1;
    // The cut text is about half as long but still a multiple of 4, so it is valid Base64 and the
    // loss has to be noticed in the packed data. Others decode well but hold no player.
    for (const std::string& bad :
         {std::string(), std::string("!"), flipped, cloud.substr(0, cloud.size() / 8 * 4),
          engine::toBase64("hello"), engine::toBase64("{}"), AppTools::ZipToStr("[1]"),
          AppTools::ZipToStr("{\"data\":5}")}) {
        EXPECT_FALSE(game.saves.SaveDataBlob(bad));
        EXPECT_EQ(files::readAll(folder / "save.json"), kept);
    }
    // The first refused text that isn't empty was put aside for support.
    EXPECT_EQ(files::readAll(folder / "save.json.unreadable"), "!");

    ASSERT_TRUE(game.saves.SaveDataBlob(cloud));
    game.saves.SaveNow();  // too early: the player isn't the new one yet
    // Reads the copy that was taken over. Until then the game still holds the old player with 5
    // coins, and the save just before must not put that one over the new file.
    game.player.Reinit();
    EXPECT_EQ(game.player.Coins(), 999);
    game.saves.SaveNow();
    EXPECT_EQ(Game(folder).player.Coins(), 999);
}

TEST_F(SaveTest, WaitsForTheEndOfLoadingAndPushesOnceAMinute) {
    // Keeps each record it is given and finishes at once, so the number of records is the number
    // of pushes. It is declared before the game, which holds a pointer to it, and so outlives it.
    struct Cloud final : Marrowtap::ICloudSaves {
        bool IsSignedIn() const override { return true; }
        engine::Task<void> PushUserDataAsync(Marrowtap::DatabaseUserDataDto record) override {
            records.push_back(std::move(record));
            return engine::doneTask();
        }
        std::vector<Marrowtap::DatabaseUserDataDto> records;
    } cloud;
    Game game(folder);
    game.saves.SetCloud(&cloud);
    // While the flag is set even SaveNow writes nothing, because a half loaded player could
    // replace a good save. The request isn't lost: clearing the flag lets the file appear without
    // another call.
    game.saves.SetInitFlag();
    game.saves.SaveAndPushToFirebase();
    game.saves.SaveNow();
    session.step();
    EXPECT_FALSE(files::exists(folder / "save.json"));
    game.saves.UnsetInitFlag();
    ASSERT_TRUE(session.runUntil([&] { return files::exists(folder / "save.json"); }));

    game.player.SetLastLevelWon(3);
    game.saves.SaveAndPushToFirebase();
    ASSERT_TRUE(session.runUntil([&] { return cloud.records.size() == 1; }));
    EXPECT_EQ(cloud.records[0].level, 3);
    EXPECT_EQ(cloud.records[0].ts, 0) << "a player of the first run has no earlier save";
    EXPECT_EQ(SaveStore::Parse(*AppTools::UnzipSmartStr(cloud.records[0].data)).members()[0].first, "player");
    // The calls come 30, 60 and 60.1 seconds after the first push, so the last one is past the
    // minute.
    for (const double seconds : {30.0, 30.0, 0.1}) {
        session.step(seconds);
        game.saves.SaveAndPushToFirebase();
    }
    ASSERT_TRUE(session.runUntil([&] { return cloud.records.size() == 2; }));
}

TEST_F(SaveTest, ACopyForTestersStaysInItsFolder) {
    Game game(folder);
    // Slashes and spaces are removed from the name, so the dots that remain can't lead out of the
    // folder. The time is written without colons.
    game.saves.SaveVersion("../my run/..");
    EXPECT_TRUE(files::exists(folder / "save_..myrun.._2026-05-10T120000.json"));

    game.player.UserInventory().Add({SkuId::Coins, 5}, Gift);
    // Without a backup there is nothing to restore, and the call says so.
    EXPECT_FALSE(game.saves.RestoreSave());
    game.saves.BackupSave();
    game.player.UserInventory().Add({SkuId::Coins, 5}, Gift);
    EXPECT_TRUE(game.saves.RestoreSave());
    // Restoring replaces the stored save, and the player in memory has to be read again from it.
    // The backup was made at 5 coins, so the 5 added after it are gone.
    game.player.Reinit();
    EXPECT_EQ(game.player.Coins(), 5);
}

}  // namespace
}  // namespace Kestrova::Tillwick
