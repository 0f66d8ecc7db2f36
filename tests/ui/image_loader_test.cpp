/*
 * Checks an image view that loads pictures by address: which request wins, what is shown after a
 * failure, and how a picture is fitted to a size. Downloads are held back by a loader that answers
 * when the test sends a picture, so the moments between request and answer can be examined. The
 * loader counts the picture references handed out and not yet disposed of, which reveals leaks.
 * The view's events are gathered as text and taken after a short wait.
 */
#include <gtest/gtest.h>

#include "core/api/logging.h"
#include "engine/draw/bitmap.h"
#include "engine/scene/rect_transform.h"
#include "support.h"
#include "support/log_recorder.h"
#include "ui/api/image_loader.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using Tillwick::Presentation::ImageLoader;
using Tillwick::Presentation::ImageResizer;

namespace {

// The default size is twice as wide as high, and the fitting checks below depend on that ratio.
engine::AssetPtr<engine::Sprite> Picture(const std::string& name, int width = 200, int height = 100) {
    const auto sprite = engine::Sprite::create(engine::Texture::create(engine::Bitmap(width, height), name));
    return sprite;
}

// Pictures that come when the test sends them.
struct Images final : engine::Object, Assets::IImageLoader {
    struct Reference final : Assets::ISpriteReference {
        // The parameter has been moved from when the sprite is made, so the name is read from the
        // member. This relies on id being declared before sprite.
        Reference(Images& owner, Assets::ImageId id)
            : owner(owner), id(std::move(id)), sprite(Picture(this->id.Id)) {
            ++owner.held;
        }
        const Assets::ImageId& ImageId() const override { return id; }
        engine::Sprite* Sprite() const override { return sprite.get(); }
        void Dispose() override { --owner.held; }
        Images& owner;
        Assets::ImageId id;
        engine::AssetPtr<engine::Sprite> sprite;
    };

    bool IsInCache(const Assets::ImageId& id) override { return id.GetUrl() == cached; }
    engine::Task<Assets::SpriteReferencePtr> GetFromCache(Assets::ImageId id,
                                                          engine::CancelToken token) override {
        return Get(id, {}, {}, token);
    }
    // Keeps the pending answer under its address, and a later request for the same address
    // replaces it. Cancelling and sending both use the try form, so whichever comes second is
    // ignored.
    engine::Task<Assets::SpriteReferencePtr> Get(Assets::ImageId id, Actions::AsyncActionPriority,
                                                 engine::TimeSpan, engine::CancelToken token) override {
        engine::CompletionSource<Assets::SpriteReferencePtr> loading;
        requests[*id.Url] = loading;
        registrations.push_back(token.onCancel([loading, token] { loading.trySetCancelled(token); }));
        return loading.task();
    }
    // The reference is made and counted before the answer is tried, even if the request was
    // cancelled. The count returns to zero only when a refused reference is disposed of too.
    void Send(const std::string& url) {
        requests[url].trySetResult(
            Assets::SpriteReferencePtr(std::make_shared<Reference>(*this, Assets::ImageId{url, url})));
    }

    std::map<std::string, engine::CompletionSource<Assets::SpriteReferencePtr>> requests;
    std::vector<engine::CancelRegistration> registrations;
    std::string cached;
    int held = 0;
};

class RemoteImages : public testing::Test, protected Screens {
protected:
    RemoteImages() {
        services.AddSingleton<Assets::IImageLoader>(images);
        services.AddSingleton<Logging::ILoggerFactory>(log);
        Begin();
        // The view was created together with the members, before any service was registered. It is
        // switched on here, when the loader and log are in place.
        view.node().setActive(true);
        view.ImageLoaded.subscribe(view.life(), [this](ImageLoader& sender) {
            events.push_back("loaded " + sender.Image()->spriteName());
        });
        view.ImageLoadFailed.subscribe(view.life(), [this](ImageLoader&) { events.push_back("failed"); });
    }
    // Waits briefly so that pending events can arrive, then returns them and leaves the list empty
    // for the next check.
    std::vector<std::string> Take() {
        hand.wait(0.05);
        return std::exchange(events, {});
    }
    using Steps = std::vector<std::string>;

    Images images;
    LogRecorder log;
    ImageLoader& view = *engine::instantiate(*engine::findTemplate("remote_image")).get<ImageLoader>();
    std::vector<std::string> events;
};

TEST_F(RemoteImages, ShowTheLatestAddress) {
    const std::string a = "https://a.example/x/a.png", b = "https://a.example/b.png?size=2";
    // From an address, the path and the query are dropped. A text that is no address comes back
    // whole, folder included.
    EXPECT_EQ(ImageLoader::GetFileNameFromUrl(b), "b.png");
    EXPECT_EQ(ImageLoader::GetFileNameFromUrl("folder/b.png"), "folder/b.png");
    view.SetImageUrl(a);
    EXPECT_TRUE(Hand::find("Spinner").isActive());
    view.SetImageUrl(b);
    EXPECT_EQ(Take(), Steps{"failed"}) << "the first one was called off";
    // The spinner now belongs to the second request, so the end of the first must not hide it.
    EXPECT_TRUE(Hand::find("Spinner").isActive());
    images.Send(b);
    EXPECT_EQ(Take(), Steps{"loaded " + b});
    EXPECT_FALSE(view.node().find("Spinner")->isActive());
    // The address already shown is not loaded again. With the flag set it is, and the old
    // reference is released, so the count stays at 1.
    view.SetImageUrl(b);
    EXPECT_EQ(images.held, 1);

    view.SetImageUrl(b, true);
    images.Send(b);
    EXPECT_EQ(Take(), Steps{"loaded " + b});
    EXPECT_EQ(images.held, 1);
    view.SetImageUrl(a);
    // A sprite set directly ends the pending request without a "failed" event, unlike a new
    // address. The late answer changes nothing, and the reference to the earlier picture is given
    // back as well.
    view.SetSprite(Picture("own"));
    images.Send(a);
    EXPECT_EQ(Take(), Steps());
    EXPECT_EQ(view.Image()->spriteName(), "own");
    EXPECT_EQ(images.held, 0);
}

TEST_F(RemoteImages, KeepWhatTheyShowWhenADownloadFails) {
    view.SetSprite(Picture("own"));
    view.SetImageUrl("https://a.example/a.png");
    images.requests.begin()->second.trySetError(
        engine::Error(engine::ErrorKind::IO, "no network", {},
                      static_cast<int>(Assets::DownloadFileKind::WeakInternet))
            .withTypeName("DownloadFileException"));
    // A failed download over a weak connection raises no event. It leaves a line in the log, and
    // the old sprite stays.
    EXPECT_EQ(Take(), Steps());
    EXPECT_EQ(log.take(), Steps{"App: [ImageLoader] Unable to download il_a.png. no network"});
    EXPECT_EQ(view.Image()->spriteName(), "own");
    view.SetImageUrl("https://a.example/b.png");
    // The request is still pending here; destroying the view must neither raise an event nor leave
    // a reference held.
    view.node().destroy();
    EXPECT_EQ(Take(), Steps());
    EXPECT_EQ(images.held, 0);
}

TEST_F(RemoteImages, AreFittedToTheirPictures) {
    using Size = engine::Vec2;
    view.Image()->setSprite(Picture("wide"));
    // The side that is given sets the scale: width 50 gives 50 by 25, height 50 gives 100 by 50.
    // With neither, the picture's own size is used.
    const auto fit = [this](std::optional<float> width, std::optional<float> height) {
        ImageResizer::ImageAspectResize(view.Image(), width, height);
        return view.node().rectangle()->sizeDelta();
    };
    EXPECT_EQ(fit(50, {}), (Size{50, 25}));
    EXPECT_EQ(fit({}, 50), (Size{100, 50}));
    EXPECT_EQ(fit({}, {}), (Size{200, 100}));
    view.node().rectangle()->setSizeDelta({80, 80});
    // The height of 80 is kept and the width follows the ratio: 80 * 200 / 100 = 160.
    ImageResizer::AdjustAspectWidth(view.Image());
    EXPECT_EQ(view.node().rectangle()->sizeDelta(), (Size{160, 80}));
}

}  // namespace
