/*
 * Checks how addresses become file names, how a folder of cached files is filled and cleaned, and
 * how a remote file provider uses such a cache. The fixture makes source files of a chosen age,
 * which the cache then takes over, copies or expires. Cleaning runs in the background after a file
 * is set, so the tests drive the session until its effects show. The last test counts the requests
 * on a fake transport to tell a cached answer from a fetched one.
 */
#include "data/archives/file_cache.h"

#include "data/api/remote_file.h"
#include "data/support.h"

namespace Kestrova::Caching {
namespace {

using Testing::ErrorOf;
namespace files = engine::files;

TEST(FileCacheKey, LeavesOutSchemeAndQueryAndWhatNoFileCanBeCalled) {
    const std::string longest(250, 'a'), letters(200, 'z');
    // The query is cut at the last question mark, so in the case with two of them the first stays
    // in the key. Separators become underscores, a space becomes a dash, and trailing separators
    // go. A tab is refused, not replaced. A key of 250 letters passes and 251 do not; the last
    // case has 219 characters but 257 bytes in UTF-8 and is refused, so bytes are what counts.
    const std::pair<std::string, std::optional<std::string>> cases[] = {
        {"https://content/img/a b.png?v=2", "content_img_a-b.png"},
        {"https://content/img/?v=2", "content_img"},
        {"file.png", "file.png"},
        {"https://h/a*b<c>d|e\\f?g~%20?h", "h_a_b_c_d_e_f?g~%20"},
        {"://::/", std::nullopt},
        {"https://?x", std::nullopt},
        {"a\tb", std::nullopt},
        {"", std::nullopt},
        {"http://" + longest + "?" + longest, longest},
        {longest + "a", std::nullopt},
        {"https://h/\u00e4\u4e2d", "h_\u00e4\u4e2d"},
        {letters + std::string("\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d"
                               "\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d\u4e2d"),
         std::nullopt},
    };
    for (const auto& [text, key] : cases) EXPECT_EQ(TryGetKeyForString(text), key) << text;
    EXPECT_EQ(ErrorOf([] { GetKeyForString("://"); }), "ArgumentException: Invalid key. [key]");
}

class Cache : public Testing::SessionTest {
protected:
    // The file holds its own name as its content, so a test can tell which source ended up under a
    // key. Both of its times are set back by the given days, which is what the expiry is measured
    // against.
    std::string MakeFile(const std::string& name, double daysOld = 0) {
        files::makeFolder(files::folderOf(folder / name));
        files::writeAll(folder / name, name);
        const engine::DateTime time = session.clock().utcNow() - engine::TimeSpan::fromDays(daysOld);
        files::setTimes(folder / name, time, time);
        return folder / name;
    }
    std::shared_ptr<Logging::ILogger> logger = log.CreateLogger("Cache");
};

TEST_F(Cache, KeepsFilesUnderTheirKeysAndOnlyInItsFolder) {
    FileCache cache(logger, folder / "c");
    EXPECT_FALSE(cache.Contains("a"));
    // With true the source is moved into the cache and is gone afterwards; with false it is copied
    // and stays. A second Set on the same key replaces the first file.
    EXPECT_EQ(files::readAll(cache.Set("a", MakeFile("one"), true)), "one");
    EXPECT_EQ(files::readAll(cache.Set("a", MakeFile("two"), false)), "two");
    EXPECT_FALSE(files::exists(folder / "one"));
    EXPECT_TRUE(files::exists(folder / "two"));
    EXPECT_THAT(ErrorOf([&] { cache.Set("../escaped", folder / "two", false); }),
                ::testing::HasSubstr("[key]"));
    // A key that leads out of the folder is refused by Set with an error, but lookup and removal
    // treat it as a key that holds nothing.
    EXPECT_FALSE(cache.TryGetFile("../two"));
    cache.Remove("../two");
    EXPECT_TRUE(files::exists(folder / "two"));
    cache.Remove("a");
    cache.Remove("a");
    EXPECT_EQ(ErrorOf([&] { cache.GetFile("a"); }), "FileNotFoundException: File not found [a]");
    EXPECT_EQ(log.lines.size(), 0u);
}

TEST_F(Cache, DeletesWhatNobodyReadForTheTimeOfTheExpiry) {
    // Against an expiry of 7 days, the file of 8 days goes and the one of 6 stays. A read-only
    // file is kept at any age tried here, 99 days, and a leftover in .tmp goes after a single day.
    MakeFile("c/old", 8);
    MakeFile("c/fresh", 6);
    files::setReadOnly(MakeFile("c/protected", 99), true);
    MakeFile("c/.tmp/leftover", 1);
    FileCache cache(logger, folder / "c", engine::TimeSpan::fromDays(7), engine::TimeSpan::fromHours(2));
    cache.Set("new", MakeFile("source"), true);  // the first file brings the first run
    // The leftover's going is taken as the sign that the run is through, so the old file has to be
    // gone by then too.
    EXPECT_TRUE(session.runUntil([&] { return !files::exists(folder / "c/.tmp/leftover"); }));
    EXPECT_FALSE(files::exists(folder / "c/old"));
    EXPECT_TRUE(files::exists(folder / "c/fresh") && files::exists(folder / "c/protected"));

    MakeFile("c/old", 8);
    cache.Set("newer", MakeFile("source"), true);
    // These rounds give a run that should not start the time to show itself. CompactAsync, called
    // directly afterwards, does not wait for the two-hour interval.
    for (int i = 0; i < 20; ++i) session.queue().waitForWork(2);
    EXPECT_TRUE(files::exists(folder / "c/old")) << "not again within the interval";
    Result(cache.CompactAsync());
    EXPECT_FALSE(files::exists(folder / "c/old"));
    EXPECT_EQ(ErrorOf([&] { FileCache(logger, "x").CompactAsync().forget(); }),
              "InvalidOperationException: Compact timeout is not set.");
}

TEST_F(Cache, RemoteFilesAreFetchedOnceAndAgainOnlyAfterAFailure) {
    int status = 500;
    const auto transport = std::make_shared<Testing::FakeTransport>(
        [&](engine::HttpRequestPtr request, engine::CancelToken) -> engine::Task<engine::HttpResponsePtr> {
            // Waiting a frame keeps the first download open while the second is asked for, so both
            // can share one request. The request is a parameter by value because the coroutine
            // resumes after its caller has returned.
            co_await engine::nextFrame();
            if (status == 200) request->sink->write("video");
            co_return engine::makeResponse(request, status);
        });
    Http::HttpClientFactory factory(log, transport, true, {});
    Data::Remote::RemoteFileDataProviderBuilder builder(logger, factory, "AdsVideo");
    const auto provider = builder.WithRequestPriority(Http::HttpRequestPriority::Background)
                              .WithFileCache(folder / "data")
                              .Build();
    const std::string address = "https://cdn.test/v.mp4";
    const auto first = provider->FetchDataAsync(address), second = provider->FetchDataAsync(address);
    EXPECT_TRUE(Finish(second).isFailed());
    EXPECT_EQ(transport->requests.size(), 1u);
    EXPECT_EQ(ErrorOf([&] { first.result(); }),
              "HttpRequestException: Download request failed with status code InternalServerError.");
    EXPECT_EQ(Http::GetPriority(*transport->requests[0]), Http::HttpRequestPriority::Background);

    status = 200;
    // The failure was not remembered, so this asks the server again, at Normal priority and not
    // the builder's Background. The fetch after it finds the file in the cache, which keeps the
    // count at 2.
    EXPECT_EQ(Result(provider->GetDataAsync<Data::RawData>(address))->Bytes, "video");
    EXPECT_EQ(Http::GetPriority(*transport->requests[1]), Http::HttpRequestPriority::Normal);
    Result(provider->FetchDataAsync(address));
    EXPECT_EQ(transport->requests.size(), 2u);
    EXPECT_EQ(files::nameOf(*provider->TryGetFile(address)), "cdn.test_v.mp4");
    EXPECT_EQ(ErrorOf([&] { provider->FetchDataAsync(":/").forget(); }),
              "InvalidOperationException: Invalid data key.");
}

}  // namespace
}  // namespace Kestrova::Caching
