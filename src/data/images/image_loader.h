#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/api/logging.h"
#include "core/api/update.h"
#include "data/api/file_cache.h"
#include "data/api/http_client.h"
#include "data/api/images.h"
#include "engine/draw/sprite.h"
#include "engine/draw/texture.h"

namespace Kestrova::Assets {

// Shares one texture among all who want the same address, letter case ignored, and keeps the files for later
// starts. Each reference holds one count of its texture.
class ImageLoader final : public engine::Object,
                          public IImageLoader,
                          public IDisposable,
                          public std::enable_shared_from_this<ImageLoader> {
public:
    ImageLoader(Logging::ILoggerFactory& loggerFactory, Http::IHttpClientFactory& httpClientFactory,
                std::shared_ptr<Caching::IFileCache> cache, PlayerLoop::IUpdateProvider& updateProvider);
    // Over a cache in the folder, whose entries stay for 7 days after their last use.
    static std::shared_ptr<ImageLoader> Create(Http::IHttpClientFactory& httpClientFactory,
                                               Logging::ILoggerFactory& loggerFactory,
                                               PlayerLoop::IUpdateProvider& updateProvider,
                                               const std::string& cacheDirectory,
                                               std::string_view downloadFolderName);

    bool IsInCache(const ImageId& imageId) override;
    engine::Task<SpriteReferencePtr> GetFromCache(ImageId imageId, engine::CancelToken token) override;
    engine::Task<SpriteReferencePtr> Get(ImageId imageId, Actions::AsyncActionPriority priority,
                                         engine::TimeSpan timeout, engine::CancelToken token) override;
    void Dispose() override { _updatable.reset(); }

private:
    class SpriteReference;
    struct TextureData {
        int RefCounter = 0;
        engine::AssetPtr<engine::Texture> Texture;
        engine::AssetPtr<engine::Sprite> Sprite;
        engine::Task<void> Loading;  // shared by all who wait for it
    };
    using Self = std::shared_ptr<ImageLoader>;
    using TexturePtr = std::shared_ptr<TextureData>;

    static engine::Task<SpriteReferencePtr> Request(Self self, ImageId imageId, bool mayDownload,
                                                    Actions::AsyncActionPriority priority,
                                                    engine::TimeSpan timeout, engine::CancelToken token);
    static engine::Task<void> Load(Self self, TexturePtr data, ImageId imageId, bool mayDownload,
                                   Actions::AsyncActionPriority priority);
    // Frees what nobody holds any more.
    void Update();

    std::shared_ptr<Logging::ILogger> _logger;
    std::shared_ptr<Caching::IFileCache> _cache;
    std::shared_ptr<engine::HttpClient> _httpClient;
    std::map<std::string, TexturePtr> _textureMap;  // by address in upper case
    engine::Subscription _updatable;
};

}  // namespace Kestrova::Assets
