/*
 * Requests find or make the map entry for their address, add one to its count, start or join its
 * load, and pass that count on to the reference they return. Disposing of a reference only lowers
 * the count; Update, run through the subscription, later destroys whatever has a count of zero.
 * The count is a plain int and the map has no lock, so requests, loads, disposals and updates must
 * all run on one thread.
 */
#include "data/images/image_loader.h"

#include "data/archives/file_cache.h"
#include "data/images/download_errors.h"
#include "data/images/image_files.h"
#include "engine/base/async.h"
#include "engine/base/text.h"
#include "engine/files/files.h"

namespace Kestrova::Assets {
namespace {

using Actions::AsyncActionPriority;
using engine::CancelToken;
using engine::Error;
using engine::ErrorKind;
using engine::Task;
using engine::TimeSpan;

}  // namespace

class ImageLoader::SpriteReference final : public ISpriteReference {
public:
    // Adds nothing to the count: Request has already added the one that this reference gives back.
    SpriteReference(Assets::ImageId imageId, TexturePtr data)
        : _imageId(std::move(imageId)), _data(std::move(data)) {}
    ~SpriteReference() override { SpriteReference::Dispose(); }
    const Assets::ImageId& ImageId() const override { return _imageId; }
    engine::Sprite* Sprite() const override {
        if (!_data) throw Error::disposed("ISpriteReference " + _imageId.Id);
        return _data->Sprite.get();
    }
    // The exchange leaves null behind, so a second call, or the destructor after a call, can't
    // lower the count twice.
    void Dispose() override {
        if (const TexturePtr data = std::exchange(_data, nullptr)) --data->RefCounter;
    }

private:
    Assets::ImageId _imageId;
    TexturePtr _data;
};

ImageLoader::ImageLoader(Logging::ILoggerFactory& loggerFactory, Http::IHttpClientFactory& httpClientFactory,
                         std::shared_ptr<Caching::IFileCache> cache,
                         PlayerLoop::IUpdateProvider& updateProvider)
    : _logger(loggerFactory.CreateLogger("ImageLoader")),
      _cache(std::move(cache)),
      _httpClient(httpClientFactory.CreateClient("ImageLoader")) {
    if (!_cache) throw Error::argumentNull("cache");
    // The callback holds a bare `this`, so the subscription must not outlive the loader.
    _updatable = updateProvider.Subscribe([this] { Update(); });
    Trace(*_logger, "Download folder: " + _cache->Directory());
}

std::shared_ptr<ImageLoader> ImageLoader::Create(Http::IHttpClientFactory& httpClientFactory,
                                                 Logging::ILoggerFactory& loggerFactory,
                                                 PlayerLoop::IUpdateProvider& updateProvider,
                                                 const std::string& cacheDirectory,
                                                 std::string_view downloadFolderName) {
    const auto cache = std::make_shared<Caching::FileCache>(
        loggerFactory.CreateLogger("ImageCache"), engine::files::join(cacheDirectory, downloadFolderName),
        TimeSpan::fromDays(7));
    engine::guarded("Compacting the image cache", [&] { cache->CompactAsync().forget(); });
    // Get and GetFromCache use shared_from_this, which throws unless a shared_ptr owns the loader.
    return std::make_shared<ImageLoader>(loggerFactory, httpClientFactory, cache, updateProvider);
}

bool ImageLoader::IsInCache(const ImageId& imageId) {
    const auto found = _textureMap.find(engine::toUpperInvariant(imageId.GetUrl()));
    // An entry that is still loading has no sprite yet, so then the file cache alone decides.
    return (found != _textureMap.end() && found->second->Sprite) || _cache->Contains(GetCacheKey(imageId));
}

Task<SpriteReferencePtr> ImageLoader::GetFromCache(ImageId imageId, CancelToken token) {
    if (!IsInCache(imageId)) {
        return Task<SpriteReferencePtr>::fromError(
            Error::invalidOperation("[Cache] There is no entry " + imageId.Id + " in loader cache."));
    }
    return Request(shared_from_this(), std::move(imageId), false, AsyncActionPriority::Background, {},
                   std::move(token));
}

Task<SpriteReferencePtr> ImageLoader::Get(ImageId imageId, AsyncActionPriority priority, TimeSpan timeout,
                                          CancelToken token) {
    return Request(shared_from_this(), std::move(imageId), true, priority, timeout, std::move(token));
}

Task<SpriteReferencePtr> ImageLoader::Request(Self self, ImageId imageId, bool mayDownload,
                                              AsyncActionPriority priority, TimeSpan timeout,
                                              CancelToken token) {
    TexturePtr& entry = self->_textureMap[engine::toUpperInvariant(imageId.GetUrl())];
    if (!entry) entry = std::make_shared<TextureData>();
    const TexturePtr data = entry;
    // Counted before the first wait, since Update erases entries at zero. A lone request makes it
    // 1 and its load 2; the load's end brings it back to 1, and Dispose to 0.
    ++data->RefCounter;
    try {
        // A load still running is joined as it is, with the priority and `mayDownload` of whoever
        // started it. One that ended without a texture, as after an error, is started anew.
        if (!data->Texture) {
            // The load belongs to nobody: each who waits has a token and a time of his own.
            if (data->Loading.isDone()) data->Loading = Load(self, data, imageId, mayDownload, priority);
            const Task<void> wait = engine::withCancellation(data->Loading, token);
            // A timeout of zero or less means waiting without a limit.
            co_await (timeout > TimeSpan::zero() ? engine::withTimeout(wait, timeout) : wait);
        }
        if (!data->Sprite)
            throw ContentException(imageId.Id, "Sprite is invalid or null when texture is alive.");
        // The count stays as it is here, because the reference now owns it.
        co_return std::make_shared<SpriteReference>(imageId, data);
    } catch (const Error& error) {
        --data->RefCounter;
        if (error.kind() == ErrorKind::Timeout) throw TimeoutException(imageId.Id, timeout);
        throw;
    }
}

Task<void> ImageLoader::Load(Self self, TexturePtr data, ImageId imageId, bool mayDownload,
                             AsyncActionPriority priority) {
    // The load has a count of its own. If all who wait gave up, Update would otherwise erase the
    // entry, and the finished texture would land in data that the map no longer knows and that
    // nobody destroys.
    ++data->RefCounter;
    try {
        const engine::AssetPtr<engine::Texture> texture =
            mayDownload ? co_await GetOrDownloadAsync(self->_cache, self->_httpClient, imageId, priority)
                        : co_await GetTextureAsync(self->_cache, imageId);
        if (!texture) throw ContentException(imageId.Id, "Texture is null or invalid after success get.");
        const engine::AssetPtr<engine::Sprite> sprite = engine::Sprite::create(texture, {.pivot = {0, 0}});
        if (!sprite) throw ContentException(imageId.Id, "Create retrieves invalid sprite.");
        // Set only when both exist, so a failed load leaves the entry empty and the next request
        // can try again.
        data->Texture = texture;
        data->Sprite = sprite;
    } catch (...) {
        --data->RefCounter;
        throw;
    }
    --data->RefCounter;
}

void ImageLoader::Update() {
    std::erase_if(_textureMap, [](const auto& entry) {
        TextureData& data = *entry.second;
        if (data.RefCounter > 0) return false;
        // The sprite was made over the texture, so it goes first. Entries left empty by a failed
        // load have neither and are just erased.
        if (data.Sprite) data.Sprite->destroy();
        if (data.Texture) data.Texture->destroy();
        return true;
    });
}

}  // namespace Kestrova::Assets
