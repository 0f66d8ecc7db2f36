/*
 * Runs the remote archive provider against a local HTTP server and real files, and checks which
 * archive it serves. Publish puts an archive and its ETag on the server, Start builds a new
 * provider over the same folders as a restart would, and FetchAsync brings in what is published.
 * Each archive made by Archive carries its own origin text in Shop.json, so Origin tells which one
 * a read came from. The tests cover the change from shipped to fetched to cached data, refused
 * downloads, odd or absent tags, damaged files and calls in the wrong order.
 */
#include "data/api/remote_archive.h"

#include "data/api/configuration.h"
#include "data/support.h"
#include "engine/base/type_builder.h"
#include "support/http_server.h"

namespace Kestrova::Data::Remote {
namespace {

using ::testing::Contains;
using Testing::ErrorOf;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using Testing::PackArchive;
namespace files = engine::files;
using namespace std::string_literals;

// Read without naming a tag, this type is served from the entry Shop.json.
struct ShopConfig : StructuredData {
    ENGINE_RECORD_OF(ShopConfig, StructuredData)
    std::string origin;
};
ENGINE_DESCRIBE(ShopConfig) {
    FIELD(origin);
}

// A gc.json that the provider accepts. Start makes the record "gc" a required one, so an archive
// without a valid one is refused.
constexpr std::string_view goodList = R"({"values":["a","1"]})";

// A content server with one archive, and a device on which the game is started again and again.
class RemoteArchive : public Testing::SessionTest {
protected:
    // The server member is built before this body runs, so it gets its path before the folder
    // exists. It has nothing to serve until a test calls Publish, while the shipped archive is
    // there from the first start.
    RemoteArchive() {
        files::makeFolder(folder / "server");
        files::makeFolder(folder / "shipped");
        files::writeAll(folder / "shipped/Configuration.zip", Archive("shipped"));
    }

    // The origin is pasted into the JSON unescaped, so it must contain no quotes or backslashes.
    static std::string Archive(const std::string& origin) {
        return PackArchive(
            {{"gc.json", std::string(goodList)}, {"Shop.json", "{\"origin\":\"" + origin + "\"}"}});
    }
    void Publish(const std::string& archive, const std::string& etag) {
        files::writeAll(folder / "server/content.zip", archive);
        // The header file is written for an empty tag too; otherwise the ETag of the archive
        // published before would remain beside the new one.
        files::writeAll(folder / "server/content.zip.head", etag.empty() ? "" : "ETag: \"" + etag + "\"\r\n");
    }
    // Whatever is to survive from one call to the next has to lie in the data folder. The counter
    // starts at 0 again and the subscription begins after the build has ended, so changes during
    // the start are not counted.
    std::shared_ptr<RemoteZipArchiveDataProvider> Start(const std::string& version = "v1.42") {
        changes = 0;
        RemoteZipArchiveDataProviderBuilder builder(log, *factory, "Configuration");
        builder.WithBaseUri(server.address("/files"))
            .WithDataUri("content.zip")
            .WithFileCache(folder / "data")
            .WithTempDirectory(folder / "cache")
            .WithVersionTag(version)
            .WithStreamingAssetsFallback()
            .WithJsonDataDeserializer(true)
            .WithRequiredRecord("gc", Configuration::GameClientConfigType())
            .WithZipEntriesCacheEnabled()
            .WithAutoSync();
        auto provider = Result(builder.BuildAsync());
        subscription = provider->Changed.subscribe([this](const DataRequestResult&) { ++changes; });
        return provider;
    }
    std::string Origin(RemoteZipArchiveDataProvider& provider) {
        return Result(provider.GetDataAsync<ShopConfig>())->origin;
    }

    HttpServer server{folder / "server"};
    // Builders take the factory by reference. The providers are locals of the tests and so are
    // released before the fixture's members.
    std::shared_ptr<Http::HttpClientFactory> factory = Http::HttpClientFactoryBuilder(log).Build();
    engine::Subscription subscription;
    int changes = 0;
};

TEST_F(RemoteArchive, ServesTheShippedCopyThenWhatItFetchedAlsoAfterARestart) {
    auto provider = Start();
    EXPECT_EQ(provider->DataInfo()->DataSource, DataSourceTypes::Default);
    EXPECT_EQ(Origin(*provider), "shipped");
    EXPECT_FALSE(Finish(provider->FetchAsync()).isOk()) << "the server has nothing yet";
    EXPECT_EQ(Origin(*provider), "shipped");

    Publish(Archive("first"), "tag1");
    // Begun before the fetch but read after it, to show that swapping archives doesn't disturb a
    // running read.
    const auto before = provider->GetDataAsync<ShopConfig>();
    EXPECT_EQ(Result(provider->FetchAsync()).StatusCode, 200);
    EXPECT_EQ(provider->DataInfo()->DataSource, DataSourceTypes::Remote);
    EXPECT_EQ(Origin(*provider), "first");
    EXPECT_EQ(Result(before)->origin, "shipped") << "a running read keeps its archive";
    // The file name is made of the tag and the version: "tag1" and "v1.42" give tag1v1.42.zip.
    // That is why the start as v1.43 below finds nothing in the cache.
    EXPECT_TRUE(files::exists(folder / "data/Configuration/tag1v1.42.zip"));

    // Nothing new was published, so the server answers 304 and the count of changes stays at 1.
    EXPECT_EQ(Result(provider->FetchAsync()).StatusCode, 304);
    EXPECT_EQ(changes, 1);
    Publish(Archive("second"), "tag2");
    Result(provider->FetchAsync());
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(files::exists(folder / "data/Configuration/tag1v1.42.zip"));

    provider = Start();
    EXPECT_EQ(provider->DataInfo()->DataSource, DataSourceTypes::Cache);
    EXPECT_EQ(provider->DataInfo()->ETag, "tag2");
    EXPECT_EQ(Origin(*provider), "second");
    EXPECT_EQ(Origin(*Start("v1.43")), "shipped") << "another version of the game has archives of its own";
}

TEST_F(RemoteArchive, KeepsTheLastGoodArchiveWhateverTheServerSends) {
    Publish(Archive("good"), "good");
    auto provider = Start();
    Result(provider->FetchAsync());
    const std::string whole = Archive("bad");
    std::string climbing = PackArchive({{"gc.json", std::string(goodList)}, {"aaaaaaaaa", "x"}});
    // A ZIP file holds an entry's name twice, in front of its data and in the directory at the
    // end. Both are replaced in the packed bytes by a text of the same nine characters, so lengths
    // and offsets remain right and the path is the one thing wrong.
    for (std::size_t at = 0; (at = climbing.find("aaaaaaaaa", at)) != std::string::npos;) {
        climbing.replace(at, 9, "../../../");
    }
    // The first three are no complete ZIP files, the fourth has a path that climbs, and the others
    // lack a usable gc.json. The names serve as tags as well; being different, they keep the
    // server from answering 304.
    const std::pair<const char*, std::string> archives[] = {
        {"empty", ""},
        {"text", "<html>not found</html>"},
        {"truncated", whole.substr(0, whole.size() / 2)},
        {"climbing", climbing},
        {"without-list", PackArchive({{"Shop.json", "{}"}})},
        {"broken-list", PackArchive({{"gc.json", "{\"values\":["}})},
        {"array", PackArchive({{"gc.json", "[]"}})},
        {"word", PackArchive({{"gc.json", "\"x\""}})},
        {"number", PackArchive({{"gc.json", "5"}})},
        {"nothing", PackArchive({{"gc.json", "null"}})},
    };
    for (const auto& [tag, bytes] : archives) {
        SCOPED_TRACE(tag);
        Publish(bytes, tag);
        // The status tells how the download went, not whether the archive was accepted; that shows
        // in the origin.
        EXPECT_EQ(Result(provider->FetchAsync()).StatusCode, 200);
        EXPECT_EQ(Origin(*provider), "good");
        // The restart proves that the refused archive hasn't replaced the good one on disk either.
        provider = Start();
        EXPECT_EQ(provider->DataInfo()->DataSource, DataSourceTypes::Cache);
        EXPECT_EQ(Origin(*provider), "good");
    }
    // The provider is released first, so the listing shows what outlives it.
    provider = nullptr;
    EXPECT_THAT(files::list(folder / "cache"), IsEmpty()) << "refused downloads are deleted";
}

TEST_F(RemoteArchive, ATagNeverLeadsOutOfTheCache) {
    // The folder has to exist for the climbing path to lead anywhere: from data/Configuration,
    // "../../outside" with the version behind it would be outsidev1.42.zip in the test's own
    // folder.
    files::makeFolder(folder / "data/Configuration");
    Publish(Archive("hostile"), "../../outside");
    auto provider = Start();
    Result(provider->FetchAsync());
    EXPECT_EQ(Origin(*provider), "hostile");
    EXPECT_FALSE(files::exists(folder / "outsidev1.42.zip"));
    EXPECT_EQ(Result(provider->FetchAsync()).StatusCode, 304) << "the header keeps the tag as it was";
    EXPECT_EQ(Origin(*Start()), "hostile");
}

TEST_F(RemoteArchive, AnArchiveWithoutTagIsServedButNotKept) {
    Publish(Archive("kept"), "kept");
    auto provider = Start();
    Result(provider->FetchAsync());
    Publish(Archive("passing"), "");
    Result(provider->FetchAsync());
    EXPECT_EQ(Origin(*provider), "passing");
    EXPECT_THAT(log.lines, Contains("!Configuration: ETag header is not present in the response"));
    // The archive without a tag replaced the served data but not the cached file, so a restart
    // goes back to the one before.
    EXPECT_EQ(Origin(*Start()), "kept");
}

TEST_F(RemoteArchive, StartsFromTheShippedCopyWhenItsOwnFilesAreDamaged) {
    Publish(Archive("cached"), "tag");
    Result(Start()->FetchAsync());
    files::writeAll(folder / "data/Configuration/tagv1.42.zip", "damaged");
    log.take();
    EXPECT_EQ(Origin(*Start()), "shipped");
    EXPECT_THAT(log.lines, Contains("!Configuration: ZIP archive is corrupted"));
    EXPECT_FALSE(files::exists(folder / "data/Configuration/tagv1.42.zip"));

    const std::string index = folder / "data/Configuration/.index";
    // The s suffix keeps the bytes behind a \0, which a plain literal would lose on its way into a
    // string.
    for (const std::string& damaged : {""s, "Z"s, "Z\1\3tag"s, "Z\0\377\377\377\377\377"s, "Z\0\5tag"s}) {
        // Cleared in each round so that the write succeeds whatever state the last start left the
        // file in.
        files::setReadOnly(index, false);
        files::writeAll(index, damaged);
        EXPECT_EQ(Start()->DataInfo()->DataSource, DataSourceTypes::Default);
    }
}

TEST_F(RemoteArchive, TellsWrongUseByItsErrors) {
    RemoteZipArchiveDataProviderBuilder builder(log, *factory, "Plain");
    EXPECT_EQ(ErrorOf([&] { builder.Build(); }), "InvalidOperationException: Data cache is not set.");
    // The failed Build above has not closed the builder; the successful one below does.
    builder.WithFileCache(folder / "data");
    const auto provider = builder.Build();
    EXPECT_EQ(ErrorOf([&] { builder.Build(); }), "InvalidOperationException: The instance is read-only.");
    EXPECT_EQ(ErrorOf([&] { provider->Sync(); }),
              "InvalidOperationException: The data provider is not initialized.");
    Result(provider->InitializeAsync());
    // The task is dropped with forget(), so this error has to come out of the call itself and not
    // out of its result.
    EXPECT_EQ(ErrorOf([&] { provider->GetDataAsync<ShopConfig>().forget(); }),
              "InvalidOperationException: No data is loaded.");

    auto started = Start();
    EXPECT_THAT(ErrorOf([&] { Result(started->GetDataAsync<ShopConfig>("none")); }),
                "FileNotFoundException: ZIP entry for tag none not found [none.json]");
    // Asked for as a string, an entry comes back as its raw text.
    EXPECT_EQ(Result(started->GetDataAsync<std::string>("gc"))->size(), goodList.size());
    const auto begun = started->GetDataAsync<std::string>("gc");
    started->Dispose();
    // A second Dispose must do no harm, and the read begun before the first one still has to
    // finish.
    started->Dispose();
    EXPECT_EQ(Result(begun)->size(), goodList.size()) << "asked for in time";
    EXPECT_THAT(ErrorOf([&] { started->FetchAsync().forget(); }), HasSubstr("RemoteZipArchiveDataProvider"));
}

}  // namespace
}  // namespace Kestrova::Data::Remote
