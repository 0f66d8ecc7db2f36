#include "data/images/image_loader.h"

#include "data/images/image_files.h"
#include "data/support.h"

namespace Kestrova::Assets {
namespace {

using Actions::AsyncActionPriority;
using engine::CancelToken;
using engine::Error;
using engine::ErrorKind;
using engine::HttpRequestPtr;
using engine::HttpResponsePtr;
using engine::Task;
using engine::TimeSpan;
using ::testing::ElementsAre;
using Testing::ErrorOf;
using ::testing::HasSubstr;

// A content server whose answers the test holds back, and a loader over it.
class Images : public Testing::SessionTest, public PlayerLoop::IUpdateProvider {
protected:
    engine::Subscription Subscribe(std::function<void()> update, TimeSpan) override {
        nextFrame = std::move(update);
        return {};
    }
    static std::string Png(int width) {
        engine::Bitmap bitmap(width, 2);
        std::fill(bitmap.pixels.begin(), bitmap.pixels.end(), 0xFF0000FF);
        return bitmap.toPng();
    }
    void Answer(int status, const std::string& body) {
        for (auto& [request, answer] : std::exchange(waiting, {})) {
            if (status == 200) request->sink->write(body);
            answer.trySetResult(engine::makeResponse(request, status, body));
        }
    }
    Task<SpriteReferencePtr> Get(const std::string& url, TimeSpan timeout = {}, CancelToken token = {}) {
        return loader->Get({"pic", url}, AsyncActionPriority::Foreground, timeout, token);
    }

    struct Waiting {
        HttpRequestPtr Request;
        engine::CompletionSource<HttpResponsePtr> Answer;
    };
    std::vector<Waiting> waiting;
    std::function<void()> nextFrame;
    std::shared_ptr<Testing::FakeTransport> transport =
        std::make_shared<Testing::FakeTransport>([this](HttpRequestPtr request, CancelToken token) {
            waiting.push_back({request, {}});
            return engine::withCancellation(waiting.back().Answer.task(), token);
        });
    Http::HttpClientFactory factory{log, transport, true, {}};
    std::shared_ptr<IImageLoader> loader =
        ImageLoader::Create(factory, log, *this, folder / "cache", "Downloads");
};

TEST_F(Images, OneTextureServesAllUntilTheFrameAfterTheLastHasGone) {
    const auto first = Get("https://h/a.png"), second = Get("https://H/A.png?x");
    const CancelToken none;
    const engine::CancelSource closing;
    const auto cancelled = Get("https://h/a.png", {}, closing.token());
    const auto impatient = Get("https://h/a.png", TimeSpan::fromSeconds(5));
    ASSERT_EQ(waiting.size(), 2u) << "the second address has a query of its own";
    closing.cancel();
    EXPECT_TRUE(Finish(cancelled).isCancelled());
    session.step(5.1);
    EXPECT_EQ(ErrorOf([&] { Result(impatient); }),
              "DownloadFileException: WeakInternet. Timeout. For pic: Timeout: 00:00:05.");
    Answer(200, Png(3));

    const SpriteReferencePtr held = Result(first), other = Result(Get("https://h/A.PNG"));
    Result(second)->Dispose();
    const engine::Ref<engine::Sprite> sprite = held->Sprite();
    EXPECT_EQ(other->Sprite(), sprite.get());
    EXPECT_EQ(sprite->texture()->width(), 3);
    EXPECT_EQ(sprite->pivot(), engine::Vec2());
    held->Dispose();
    held->Dispose();
    nextFrame();
    EXPECT_TRUE(sprite);
    other->Dispose();
    EXPECT_TRUE(sprite);
    nextFrame();
    EXPECT_FALSE(sprite);
    EXPECT_THAT(ErrorOf([&] { held->Sprite(); }), HasSubstr("ISpriteReference pic"));

    const std::size_t requests = transport->requests.size();
    EXPECT_TRUE(loader->IsInCache({"pic", "https://h/a.png"}));
    EXPECT_EQ(Result(loader->GetFromCache({"pic", "https://h/a.png"}))->Sprite()->texture()->width(), 3);
    EXPECT_EQ(transport->requests.size(), requests) << "the file is on the device";
}

TEST_F(Images, AFailureSaysWhatIsWrongAndLeavesNothingBehind) {
    const struct {
        int status;
        const char* body;
        DownloadFileKind kind;
        const char* line;
    } cases[] = {
        {403, "", DownloadFileKind::Forbidden, "Test: Downloading of pic was failed. Forbidden."},
        {404, "", DownloadFileKind::NotFound, "!!Test: Downloading of pic was failed."},
        {500, "", DownloadFileKind::Unknown, "!!Test: Downloading of pic was failed."},
        {200, "no picture", DownloadFileKind::Validation, "!!Test: Downloading of pic was failed."},
        {200, "", DownloadFileKind::Validation, "!!Test: Downloading of pic was failed."},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.status);
        const auto loading = Get("https://h/a.png");
        const auto orDefault = GetSpriteOrDefault(*loader, {"pic", "https://h/a.png"},
                                                  log.CreateLogger("Test"), AsyncActionPriority::Background);
        Answer(test.status, test.body);
        const auto error = DownloadFileException::From(Finish(loading).error());
        ASSERT_TRUE(error);
        EXPECT_EQ(error->Kind(), test.kind) << error->message();
        EXPECT_EQ(Result(orDefault), nullptr);
        EXPECT_THAT(log.take(), ElementsAre(test.line));
        EXPECT_FALSE(loader->IsInCache({"pic", "https://h/a.png"}));
        nextFrame();
    }
    const auto offline = Get("https://h/a.png");
    waiting.back().Answer.trySetError(
        Error(ErrorKind::HttpRequest, "x").withInner(Error(ErrorKind::Web, "refused", {}, 2)));
    EXPECT_TRUE(DownloadFileException::From(Finish(offline).error())->IsNoInternetException());
    EXPECT_EQ(ErrorOf([&] { Result(loader->GetFromCache({"pic", "https://h/b.png"})); }),
              "InvalidOperationException: [Cache] There is no entry pic in loader cache.");
    EXPECT_EQ(ErrorOf([&] { loader->IsInCache({"pic", {}}); }),
              "InvalidOperationException: Url is not set for pic");
}

TEST(Ktx2, GivesPlainPixelsAndRefusesTheRest) {
    const auto file = [](std::uint32_t format, std::uint32_t width, const std::string& pixels,
                         std::uint32_t packing = 0) {
        std::string bytes("\xABKTX 20\xBB\r\n\x1A\n", 12);
        const auto add = [&](std::uint64_t value, int size) {
            for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
        };
        for (const std::uint32_t value : {format, 1u, width, 1u, 0u, 0u, 1u, 1u, packing}) add(value, 4);
        bytes.append(32, '\0');
        for (const std::uint64_t value :
             {std::uint64_t{104}, std::uint64_t{pixels.size()}, std::uint64_t{pixels.size()}}) {
            add(value, 8);
        }
        return bytes + pixels;
    };
    EXPECT_THAT(DecodeKtx2(file(37, 2, {"\xFF\x80\0\x80\1\2\3\xFF", 8})).pixels,
                ElementsAre(0x80004080, 0xFF030201));
    EXPECT_THAT(DecodeKtx2(file(23, 1, "\1\2\3")).pixels, ElementsAre(0xFF030201));
    // One pixel each, packed with Zstandard and with zlib.
    const std::string zstd("\x28\xB5\x2F\xFD\0\x58\x19\0\0\1\2\3", 12);
    const std::string zlib("\x78\x9C\x63\x64\x62\x06\0\0\x0D\0\x07", 11);
    EXPECT_THAT(DecodeKtx2(file(23, 1, zstd, 2)).pixels, ElementsAre(0xFF030201));
    EXPECT_THAT(DecodeKtx2(file(23, 1, zlib, 3)).pixels, ElementsAre(0xFF030201));
    EXPECT_THROW(DecodeKtx2(file(23, 2, zlib, 3)), Error);
    for (const std::string& wrong : {std::string("PNG"), file(37, 3, "short"), file(131, 1, "BC1 data"),
                                     file(37, 1u << 20, "abcd"), file(37, 2, "12345678").substr(0, 105)}) {
        EXPECT_THROW(DecodeKtx2(wrong), Error);
    }
}

}  // namespace
}  // namespace Kestrova::Assets
