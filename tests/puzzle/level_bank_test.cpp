/*
 * Runs a level bank against a content server that lives in the test, and checks what it downloads,
 * caches and falls back on. The fixture puts the first chunk into a shipped folder and answers
 * requests from the `published` map, noting what was asked. Tests steer the server through
 * `published`, `tagPrefix` and `refusal`; `Restart` builds a new bank and leaves the cache folder
 * as it is. Two table tests at the end check the arithmetic of chunks and the reading of their
 * parameters without a server.
 */
#include "puzzle/api/level_bank.h"

#include "data/support.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "puzzle/api/level_reading.h"
#include "puzzle/api/level_record.h"
#include "puzzle/api/level_rules.h"
#include "puzzle/bank/chunk_params.h"
#include "tools/levels/packing.h"

namespace Kestrova::LevelBank {
namespace {

namespace files = engine::files;
using ::testing::ElementsAre;
using Testing::ErrorOf;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

struct GroupA final : ILevelDiffConfig {
    LevelDiffGroup GetDiffGroup() const override { return LevelDiffGroup::A; }
};

// Twelve small levels in chunks of two, on a content server of which the test is the master. The first chunk ships.
class LevelBankTest : public Testing::SessionTest {
protected:
    LevelBankTest() {
        std::string list;
        for (int i = 1; i <= 12; ++i) list += "\n" + std::to_string(i) + " act 0\ncat\n.c.\n.t.\n+ at\n";
        Levels::BankSettings settings;
        settings.levelsPerChunk = 2;
        settings.loopStartLevel = 9;
        settings.coins = settings.shovels = {1};
        // Twelve levels by two make chunk_1.zip to chunk_6.zip, with params.json beside them.
        // Level 3 is in chunk 2, for example, and level 9 in chunk 5.
        published = Levels::PackLevels(Levels::ReadLevelList(list), "en", settings);

        options = {"Bank", "https://content.example/Banks", 1, folder / "data", "Levels", 2, true, {}, {},
                   {}};
        // The hash isn't a tag that the server would give, so chunk_1.zip is still fetched in full
        // the first time. The parameters repeat the settings above.
        options.EmbeddedChunksHashes["en"][1] = "shipped";
        options.EmbeddedParamsObjects["en"] = {2, 12, 9};
        files::makeFolder(folder / "shipped/banks/en");
        files::writeAll(folder / "shipped/banks/en/chunk_1.zip", published["chunk_1.zip"]);
        engine::Paths::current().shipped = {folder / "shipped"};

        transport->addService("https://content.example/",
                              [this](engine::HttpRequestPtr request, engine::CancelToken) {
                                  return Answer(std::move(request));
                              });
        Restart();
    }

    // "/Banks/v1/en/chunk_2.zip": the entity tag is `tagPrefix` and the name.
    engine::Task<engine::HttpResponsePtr> Answer(engine::HttpRequestPtr request) {
        const std::string path = request->uri->path, name = files::nameOf(path);
        const std::string tag = "\"" + tagPrefix + name + "\"";
        // Answering a frame later leaves a time in which a download is under way, for other calls
        // to join or end.
        co_await engine::nextFrame();
        const bool isKnown = request->headers.joined("If-None-Match") == tag;
        requests.push_back(name + (isKnown ? " same" : ""));
        if (!path.starts_with("/Banks/v1/en/") || !published.contains(name)) {
            co_return engine::makeResponse(request, refusal);
        }
        engine::HttpResponsePtr response = isKnown ? engine::makeResponse(request, 304)
                                                   : engine::makeResponse(request, 200, published[name]);
        response->headers.add("ETag", tag);
        co_return response;
    }
    void Restart() {
        bank = CreateLevelBank(options, log, *factory, MakeShippedChunkProvider("Bank", "banks"));
    }
    std::vector<std::string> TakeRequests() { return std::exchange(requests, {}); }
    engine::Task<void> Ensure(int level) { return Finish(bank->EnsureLevelIsUpToDate("en", level, {})); }
    engine::Task<Tillwick::WordLevelRulesV2> Read(int level) {
        return Finish(ReadDiffConfig(*bank, "en", level, GroupA()));
    }
    // Finds a cached file by the end of its name, since the cache puts something and an underscore
    // before the published name. An empty string means that it isn't cached.
    std::string CachedFile(const std::string& name) {
        for (const files::Entry& file : files::list(folder / "data/Levels")) {
            if (file.name.ends_with("_" + name)) return file.path;
        }
        return {};
    }

    std::map<std::string, std::string> published;
    std::string tagPrefix;
    int refusal = 404;
    std::vector<std::string> requests;
    // Must stand before `factory`, whose initialiser hands it to the builder: members are
    // initialised in the order of their declaration.
    std::shared_ptr<engine::LocalTransport> transport = std::make_shared<engine::LocalTransport>();
    std::shared_ptr<Http::HttpClientFactory> factory = [this] {
        Http::HttpClientFactoryBuilder builder(log);
        builder.UseMessageHandler(transport);
        return builder.Build();
    }();
    LevelBankOptions options;
    std::shared_ptr<ILevelBank> bank;
};

TEST_F(LevelBankTest, BringsTheChunksAroundALevelAndAsksOnceARunWhetherTheyAreStillTheSame) {
    EXPECT_TRUE(Ensure(1).isOk());
    // What is missing comes first.
    EXPECT_THAT(TakeRequests(), ElementsAre("params.json", "chunk_2.zip", "chunk_3.zip", "chunk_1.zip"));
    EXPECT_TRUE(Ensure(2).isOk());
    EXPECT_THAT(TakeRequests(), IsEmpty());

    Restart();
    // Level 3 lies in chunk 2, so chunks 2 to 4 are wanted: 4 is new and comes before the two that
    // a 304 confirms.
    EXPECT_TRUE(Ensure(3).isOk());
    EXPECT_THAT(TakeRequests(),
                ElementsAre("params.json same", "chunk_4.zip", "chunk_2.zip same", "chunk_3.zip same"));
    EXPECT_EQ(CachedFile("chunk_1.zip"), "") << "nobody needs it any more";
    EXPECT_TRUE(bank->HasDownloadedLevel("en", 1)) << "it ships with the game";
    EXPECT_FALSE(bank->HasDownloadedLevel("en", 9));

    // The list goes on at level 9 after its end.
    EXPECT_TRUE(Ensure(13).isOk());
    const auto rules = Read(13).result();
    // The rules keep the number that was asked for, while `custom` shows that the data of level 9
    // was read.
    EXPECT_EQ(rules.id, 13);
    EXPECT_EQ(rules.custom, "9.bytes");
    EXPECT_EQ(Finish(GetEncryptedLevelDto(*bank, "en", 13, GroupA())).result().letters, "ACT");
}

TEST_F(LevelBankTest, AnEntityTagNeverLeadsOutOfTheCache) {
    // Used as a file name just as it is, this tag would climb two folders up; `data` must still
    // hold a single entry.
    tagPrefix = "../../outside_";
    EXPECT_TRUE(Ensure(1).isOk());
    EXPECT_NE(CachedFile("chunk_2.zip"), "");
    EXPECT_THAT(files::list(folder / "data"), ::testing::SizeIs(1));
    TakeRequests();
    Restart();
    EXPECT_TRUE(Ensure(1).isOk());
    EXPECT_THAT(TakeRequests(), ::testing::Each(HasSubstr(" same"))) << "the server sees its tag as it was";
}

TEST_F(LevelBankTest, PlaysWhatShipsWithoutANetworkAndFetchesTheRestWhenThereIsOne) {
    transport->setOnline(false);
    // Level 1 can be played from the shipped chunk, so the call succeeds although the download
    // behind it can't get through and goes on trying.
    EXPECT_TRUE(Ensure(1).isOk());
    EXPECT_EQ(Read(2).result().id, 2);
    EXPECT_THAT(ErrorOf([&] { Read(3).result(); }),
                HasSubstr("Bank. There is neither downloaded level nor fallback"));
    EXPECT_TRUE(bank->ChunksDownloadInProgress());

    transport->setOnline(true);
    const auto joined = bank->EnsureLevelIsUpToDate("en", 1, {});
    for (int second = 0; second < 12; ++second) session.step(1);
    EXPECT_TRUE(Finish(joined).isOk());
    EXPECT_FALSE(bank->ChunksDownloadInProgress());
    EXPECT_EQ(Read(3).result().id, 3);
}

TEST_F(LevelBankTest, ADownloadThatLeavesTheLevelMissingIsAnErrorForAllWhoWait) {
    const std::string good = published["chunk_2.zip"];
    // The archive is sound and comes with a 200, so what fails is the lack of level 3 in it.
    published["chunk_2.zip"] = Testing::PackArchive({{"other.txt", "x"}});
    const auto first = bank->EnsureLevelIsUpToDate("en", 3, {});
    const auto joined = bank->EnsureLevelIsUpToDate("en", 3, {});
    EXPECT_THAT(ErrorOf([&] { Finish(first).result(); }), HasSubstr("The UpdateChunk failed."));
    // Retries go on for 100 seconds.
    for (int second = 0; second < 110; ++second) session.step(1);
    EXPECT_THAT(ErrorOf([&] { Finish(joined).result(); }), HasSubstr("The UpdateChunk failed."));
    // The tag depends on the name alone. Had the useless chunk been kept, the server would answer
    // 304 below and the good one would never arrive.
    EXPECT_EQ(CachedFile("chunk_2.zip"), "");

    published["chunk_2.zip"] = good;
    EXPECT_TRUE(Ensure(3).isOk());

    refusal = 403;
    published.erase("chunk_5.zip");
    EXPECT_FALSE(Ensure(9).isOk());
    EXPECT_FALSE(bank->ChunksDownloadInProgress()) << "a refusal isn't tried again";
}

TEST_F(LevelBankTest, ADamagedChunkGivesWayToTheShippedOneAndToANewDownload) {
    ASSERT_TRUE(Ensure(1).isOk());
    // Cut to 100 bytes, both archives are unreadable, but just chunk 1 has a shipped copy: level 1
    // can still be read, level 3 not until it is fetched again.
    for (const char* name : {"chunk_1.zip", "chunk_2.zip"}) {
        const std::string path = CachedFile(name);
        files::writeAll(path, files::readAll(path).substr(0, 100));
    }
    EXPECT_EQ(Read(1).result().id, 1);
    EXPECT_EQ(CachedFile("chunk_1.zip"), "");
    EXPECT_FALSE(Read(3).isOk());
    EXPECT_FALSE(bank->HasDownloadedLevel("en", 3));
    EXPECT_TRUE(Ensure(3).isOk());
    EXPECT_EQ(Read(3).result().id, 3);

    published["chunk_1.zip"] = Testing::PackArchive({{"meta.json", "{}"}});
    // The new tags match nothing that the bank has kept, so the changed chunk_1.zip is sent in
    // full.
    tagPrefix = "new_";
    Restart();
    ASSERT_TRUE(Ensure(1).isOk());
    ASSERT_NE(CachedFile("chunk_1.zip"), "");
    EXPECT_EQ(Read(1).result().id, 1) << "a sound archive without levels";

    files::writeAll(CachedFile("params.json"), "{\"lpc\":");
    Restart();
    EXPECT_TRUE(bank->HasDownloadedLevel("en", 1));
    EXPECT_EQ(CachedFile("params.json"), "");
}

TEST_F(LevelBankTest, AnotherLanguageEndsTheRunningDownloadAndGivingUpDoesNot) {
    const auto waiting = bank->EnsureLevelIsUpToDate("en", 3, {});
    const auto joined = bank->EnsureLevelIsUpToDate("en", 3, {});
    session.step();
    // The server refuses paths outside /Banks/v1/en/, so this call fails itself, and it ends both
    // English waits as well.
    EXPECT_FALSE(Finish(bank->EnsureLevelIsUpToDate("de", 1, {})).isOk()) << "there is no such bank";
    EXPECT_FALSE(Finish(waiting).isOk());
    EXPECT_FALSE(Finish(joined).isOk());

    Restart();
    engine::CancelSource cancel;
    // The token ends just this caller's wait; the download goes on and level 7 arrives.
    const auto given = bank->EnsureLevelIsUpToDate("en", 7, cancel.token());
    cancel.cancel();
    EXPECT_TRUE(Finish(given).isCancelled());
    EXPECT_TRUE(session.runUntil([&] { return !bank->ChunksDownloadInProgress(); }));
    EXPECT_TRUE(bank->HasDownloadedLevel("en", 7));
}

TEST(ChunkParams, TellWhichChunksALevelNeeds) {
    // The params are levels per chunk, level count and first level of the loop. Up to three chunks
    // follow the level's own: from level 85 of 100 these are 10, then 6, which holds level 51, and
    // 7. A loop inside the same chunk adds nothing, so {10, 100, 91} gives just chunk 10, and with
    // a loop start of 0 the list ends at the last chunk.
    const struct {
        LevelChunkParams params;
        int level, inner;
        std::vector<int> chunks;
    } cases[] = {
        {{10, 100, 51}, 1, 1, {1, 2, 3, 4}},    {{10, 100, 51}, 85, 85, {9, 10, 6, 7}},
        {{10, 100, 51}, 101, 51, {6, 7, 8, 9}}, {{10, 100, 51}, 151, 51, {6, 7, 8, 9}},
        {{10, 105, 51}, 95, 95, {10, 6, 7, 8}}, {{10, 105, 51}, 101, 101, {11, 6, 7, 8}},
        {{10, 100, 91}, 95, 95, {10}},          {{10, 100, 0}, 85, 85, {9, 10}},
    };
    for (const auto& [params, level, inner, chunks] : cases) {
        // Past the end the number wraps within the loop: with 100 levels and a loop from 51, (151
        // - 51) % 50 + 51 = 51.
        EXPECT_EQ(GetInnerLevelNumber(params, level), inner);
        EXPECT_EQ(GetNecessaryChunks(params, level, 3), chunks) << level;
    }
    EXPECT_THROW(GetInnerLevelNumber({10, 100, 0}, 101), engine::Error);
    EXPECT_THROW(GetInnerLevelNumber({10, 100, 100}, 1), engine::Error);
    EXPECT_THROW(GetInnerLevelNumber({10, 100, 51}, 0), engine::Error);
}

TEST(ChunkParams, AreReadFromOneEntryOrAList) {
    // A count of 0 marks a text that has to be refused. A single entry is taken whatever its
    // language, as "fr" is for "en". In a list other languages are passed over, and the "default"
    // entry that stands first is taken before the "en" one.
    const std::pair<const char*, int> texts[] = {
        {R"({"lang":"fr","lpc":5,"count":50})", 50},
        {R"([{"lang":"de","lpc":5,"count":60},{"lang":"en","lpc":5,"count":70}])", 70},
        {R"([{"lang":"default","lpc":5,"count":80},{"lang":"en","lpc":5,"count":90}])", 80},
        {"", 0},
        {"[]", 0},
        {R"([{"lang":"de","lpc":5,"count":60}])", 0},
        {R"({"lpc":5,"count")", 0},
        {R"({"lpc":0,"count":50})", 0},
    };
    for (const auto& [text, count] : texts) {
        if (count > 0) {
            EXPECT_EQ(DeserializeChunkParams("en", text).LevelCount, count) << text;
        } else {
            EXPECT_THROW(DeserializeChunkParams("en", text), engine::Error) << text;
        }
    }
}

}  // namespace
}  // namespace Kestrova::LevelBank
