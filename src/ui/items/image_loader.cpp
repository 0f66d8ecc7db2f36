/*
 * Fills an image from a web address or a given sprite, and holds the reference to the downloaded
 * sprite until it is replaced or the component goes. SetImageUrl starts a load, which runs as a
 * coroutine and passes its result to Accept only if the address is still the wanted one. A newer
 * load cancels the one before it. ImageResizer, apart from this, fits an image to a width or
 * height in its own proportions.
 */
#include "ui/api/image_loader.h"

#include <utility>

#include "core/api/logging.h"
#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/http/uri.h"
#include "engine/scene/rect_transform.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick::Presentation {

using Assets::DownloadFileException;
using Logging::LogLevel;

namespace {

// A lost connection or a forbidden file is expected in the field, so it is logged as information
// and without the error. Before a logger factory exists, the engine's log takes the failure.
void LogFailure(const Assets::ImageId& imageId, const engine::Error& error) {
    auto* factory = AM::Find<Logging::ILoggerFactory>();
    if (!factory) return engine::logException(error, "[ImageLoader] " + imageId.Id);
    const auto download = DownloadFileException::From(error);
    const bool isExpected = download && (download->IsNoInternetException() || download->IsForbidden());
    Logging::Log(*factory->CreateLogger("App"), isExpected ? LogLevel::Information : LogLevel::Error,
                 isExpected ? std::nullopt : std::optional(error),
                 "[ImageLoader] Unable to download {imageName}. {message}", imageId.Id, error.message());
}

}  // namespace

ENGINE_DESCRIBE(ImageLoader) {
    OPTIONAL(_image);
    FIELD(_imageUrl);
    FIELD(_loadTimeout);
    FIELD(_persist);
    OPTIONAL(_spinner);
}

void ImageLoader::created() {
    if (!_image) _image = node().get<engine::Image>();
}

// Catches up on an address that was set in the scene, or before the image was known, when
// LoadSprite could do nothing.
void ImageLoader::started() {
    if (!_busy && _imageUrl != _loadedUrl) LoadSprite();
}

void ImageLoader::destroyed() {
    if (_cts) _cts->cancel();
    Release();
}

// The path /a/b.png gives b.png. A path with no slash is returned whole, because npos + 1 wraps to
// 0, and text that isn't an absolute address comes back unchanged.
std::string ImageLoader::GetFileNameFromUrl(const std::string& url) {
    const auto uri = engine::Uri::tryParse(url);
    if (!uri || !uri->isAbsolute()) return url;
    return uri->path.substr(uri->path.rfind('/') + 1);
}

// An empty address loads nothing and keeps the current picture.
void ImageLoader::SetImageUrl(std::string url, bool force) {
    if (!force && url == _imageUrl) return;
    _imageUrl = std::move(url);
    LoadSprite();
}

void ImageLoader::SetSprite(engine::AssetPtr<engine::Sprite> sprite) {
    // What isn't shown yet gets its picture, too.
    if (!_image) _image = node().get<engine::Image>();
    if (!_image) return;
    Release();
    // A download still under way compares its address with this one, so clearing it keeps a late
    // result from replacing the sprite set here.
    _imageUrl.clear();
    _image->setSprite(std::move(sprite));
}

void ImageLoader::LoadSprite() {
    if (!_image || _imageUrl.empty()) return;
    if (_cts) std::exchange(_cts, std::nullopt)->cancel();
    auto* images = AM::Find<Assets::IImageLoader>();
    if (!images) return;
    _busy = true;
    // Each load remembers its number. If load 1 ends after load 2 has begun, 1 no longer equals 2,
    // and it leaves the token, busy flag and spinner to load 2.
    ++_loads;
    _cts.emplace();
    OnLoadStarted();
    ShowSpinner(true);
    Load(this, *images, {"il_" + GetFileNameFromUrl(_imageUrl), _imageUrl}, _loadTimeout, _cts->token())
        .forget();
}

engine::Task<void> ImageLoader::Load(engine::Ref<ImageLoader> self, Assets::IImageLoader& images,
                                     Assets::ImageId imageId, int timeout, engine::CancelToken token) {
    const int load = self->_loads;
    try {
        Assets::SpriteReferencePtr sprite;
        // A negative timeout means the cache only: nothing is downloaded, and a picture that isn't
        // there counts as failed.
        if (timeout >= 0) {
            sprite = co_await images.Get(imageId, Actions::AsyncActionPriority::Foreground,
                                         engine::TimeSpan::fromSeconds(timeout), token);
        } else if (images.IsInCache(imageId)) {
            sprite = co_await images.GetFromCache(imageId, token);
        } else if (self) {
            self->OnLoadFailed();
        }
        // The component may have been destroyed or given another address during the wait, so this
        // is checked after it.
        const bool isWanted = self && self->_image && self->_imageUrl == imageId.Url;
        if (sprite && isWanted) {
            self->Accept(std::move(sprite));
        } else if (sprite) {
            // An unwanted sprite still holds a reference, which has to be given back here as
            // nobody else will.
            sprite->Dispose();
        }
    } catch (...) {
        const engine::Error error = engine::Error::current();
        if (!error.isCancelled()) LogFailure(imageId, error);
        if (self && !DownloadFileException::From(error)) self->OnLoadFailed();
    }
    // A newer one may be on its way.
    if (!self || self->_loads != load) co_return;
    self->_cts.reset();
    self->_busy = false;
    self->ShowSpinner(false);
}

void ImageLoader::Accept(Assets::SpriteReferencePtr sprite) {
    Release();
    _sprite = std::move(sprite);
    // Must follow Release, which clears this address.
    _loadedUrl = _imageUrl;
    _image->setSprite(_sprite->Sprite());
    OnImageLoaded(*_sprite->Sprite());
}

void ImageLoader::Release() {
    if (const auto sprite = std::exchange(_sprite, nullptr)) sprite->Dispose();
    _loadedUrl.clear();
}

void ImageLoader::ShowSpinner(bool on) {
    if (_spinner) _spinner->setActive(on);
}

void ImageResizer::ImageAspectResize(engine::Image* image, std::optional<float> width,
                                     std::optional<float> height) {
    if (!image) return engine::logError("Provided image is null.");
    // The ratio is read from the native size, so this comes first. A 200 by 100 picture with a
    // width of 50 becomes 50 by 25. The width wins if both are given, and with neither the native
    // size stays.
    image->setNativeSize();
    engine::RectTransform& rectangle = *image->node().rectangle();
    const float ratio = rectangle.height() > 0 ? rectangle.width() / rectangle.height() : 1;
    if (width && *width > 0) {
        rectangle.setSizeDelta({*width, *width / ratio});
    } else if (height && *height > 0) {
        rectangle.setSizeDelta({ratio * *height, *height});
    }
}

// The height is read before the call, since ImageAspectResize overwrites it with the native one. A
// null image is passed on and reported there.
void ImageResizer::AdjustAspectWidth(engine::Image* image) {
    ImageAspectResize(image, {},
                      image ? std::optional(image->node().rectangle()->sizeDelta().y) : std::nullopt);
}

void ImageResizer::AdjustAspectHeight(engine::Image* image) {
    ImageAspectResize(image, image ? std::optional(image->node().rectangle()->sizeDelta().x) : std::nullopt,
                      {});
}

}  // namespace Kestrova::Tillwick::Presentation
