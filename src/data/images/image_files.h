#pragma once

#include <string>

#include "data/api/file_cache.h"
#include "data/api/http_client.h"
#include "data/api/images.h"
#include "engine/draw/texture.h"

// How a picture gets from its server into the cache and from there into a texture.

namespace Kestrova::Assets {

// The key of a picture's file.
std::string GetCacheKey(const ImageId& imageId);

// The file of a picture that is in the cache. One that can't be read as a picture is taken out, so that the
// next request fetches it again.
engine::Task<engine::AssetPtr<engine::Texture>> GetTextureAsync(std::shared_ptr<Caching::IFileCache> cache,
                                                                ImageId imageId);
// Fetches a picture that isn't. Failures are of the type DownloadFileException.
engine::Task<void> Download(std::shared_ptr<Caching::IFileCache> cache,
                            std::shared_ptr<engine::HttpClient> httpClient, ImageId imageId,
                            Actions::AsyncActionPriority priority);
engine::Task<engine::AssetPtr<engine::Texture>> GetOrDownloadAsync(
    std::shared_ptr<Caching::IFileCache> cache, std::shared_ptr<engine::HttpClient> httpClient,
    ImageId imageId, Actions::AsyncActionPriority priority);

}  // namespace Kestrova::Assets
