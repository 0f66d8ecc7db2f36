/*
 * Checks an image loader that shares downloads and textures between callers and keeps the files on
 * disk. The fixture plays both the content server, holding requests until Answer is called, and
 * the source of frames, keeping the loader's update function for the tests to call. A typical path
 * is Get, Answer, Result, then disposing the references and running a frame, after which the
 * texture is gone and a further read has to use the file. Failures are followed through the same
 * path to see their kind, their log line and the state of the cache.
 */
#include "data/images/image_loader.h"

#include "data/api/cached_images.h"
#include "data/support.h"
#include "engine/files/files.h"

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
        // The loader's update is kept and not run by itself, so a texture is released at the
        // moment a test calls nextFrame.
        nextFrame = std::move(update);
        return {};
    }
    // The width is what the tests recognise a picture by after it has been decoded.
    static std::string Png(int width) {
        engine::Bitmap bitmap(width, 2);
        std::fill(bitmap.pixels.begin(), bitmap.pixels.end(), 0xFF0000FF);
        return bitmap.toPng();
    }
    void Answer(int status, const std::string& body) {
        // The list is emptied before the answers go out, because completing one may start a new
        // request, which would otherwise be added to the vector while it is being walked.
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
    // This has to stay below nextFrame and the factory: creating the loader uses the factory and
    // may subscribe through this fixture, which writes to nextFrame.
    std::shared_ptr<IImageLoader> loader =
        ImageLoader::Create(factory, log, *this, folder / "cache", "Downloads");
};

TEST_F(Images, OneTextureServesAllUntilTheFrameAfterTheLastHasGone) {
    // Four calls lead to two requests, since the three for the plain address share one. Each
    // caller still waits on its own terms: the cancelled and the timed-out one drop out, and the
    // shared download goes on for the first.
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

    // The address in other letter case leads to the same sprite, so letter case does not separate
    // entries here.
    const SpriteReferencePtr held = Result(first), other = Result(Get("https://h/A.PNG"));
    Result(second)->Dispose();
    const engine::Ref<engine::Sprite> sprite = held->Sprite();
    EXPECT_EQ(other->Sprite(), sprite.get());
    EXPECT_EQ(sprite->texture()->width(), 3);
    EXPECT_EQ(sprite->pivot(), engine::Vec2());
    // The second Dispose of the same reference must not count as another release, or the sprite
    // would be lost while other still holds it.
    held->Dispose();
    held->Dispose();
    nextFrame();
    EXPECT_TRUE(sprite);
    other->Dispose();
    EXPECT_TRUE(sprite);
    // The sprite outlives its last reference until the next frame, which leaves time for a new
    // caller to take it up again.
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
        // Both calls wait on the same download. The first passes the error on, while
        // GetSpriteOrDefault turns it into an empty result and a log line, so exactly one line is
        // expected.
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
        // The next case uses the same address, so the loader gets a frame in between.
        nextFrame();
    }
    const auto offline = Get("https://h/a.png");
    // No answer with a status arrives here; the Web error inside the request error is what makes
    // this count as having no internet.
    waiting.back().Answer.trySetError(
        Error(ErrorKind::HttpRequest, "x").withInner(Error(ErrorKind::Web, "refused", {}, 2)));
    EXPECT_TRUE(DownloadFileException::From(Finish(offline).error())->IsNoInternetException());
    EXPECT_EQ(ErrorOf([&] {
                  Result(loader->GetFromCache({"pic", "https://h/b.png"}));
              }),
              "InvalidOperationException: [Cache] There is no entry pic in loader cache.");
    EXPECT_EQ(ErrorOf([&] {
                  loader->IsInCache({"pic", {}});
              }),
              "InvalidOperationException: Url is not set for pic");
}

TEST_F(Images, ADamagedFileIsNoPictureAndIsFetchedAnew) {
    const ImageId id{"pic", "https://h/a.png"};
    const auto loading = Get(*id.Url);
    Answer(200, Png(3));
    // Letting the reference go and running a frame drops the texture from memory, so the next
    // lookup has to read the file. The same is done again before the file is damaged, or the
    // texture in memory would hide the damage.
    Result(loading)->Dispose();
    nextFrame();
    EXPECT_TRUE(Result(TryGetFromCache(*loader, id)));
    nextFrame();
    engine::files::writeAll(folder / "cache/Downloads/h_a.png", "no picture");
    // The failed read also removes the entry, so a later Get can download the picture afresh.
    EXPECT_FALSE(Result(TryGetFromCache(*loader, id)));
    EXPECT_FALSE(loader->IsInCache(id));
}

TEST_F(Images, AnAddressTellsWhatKindOfPictureItIs) {
    // The name in the as parameter outweighs the path: the data is taken for ktx2 although the
    // path ends in png, so a valid PNG is refused and does not stay in the cache.
    const auto loading = Get("https://h/a.png?as=b.ktx2");
    Answer(200, Png(3));
    EXPECT_THAT(ErrorOf([&] { Result(loading); }), HasSubstr("Unable to load texture pic UnknownFileFormat"));
    EXPECT_FALSE(loader->IsInCache({"pic", "https://h/a.png"}));
}

}  // namespace
}  // namespace Kestrova::Assets
