/*
 * Brings a picture from its server into the file cache and from there into a texture.
 * GetOrDownloadAsync joins the two halves: it reads a cached file directly, and otherwise runs
 * Download first and then GetTextureAsync. Reading and decoding happen on a pool thread in
 * ReadPicture, which stores its errors in a Picture; GetTextureAsync looks at them after the wait
 * and decides what to throw and whether to drop the file. Files are keyed by Url and not by Id, so
 * ids with the same Url share one file.
 */
#include "data/images/image_files.h"

#include "data/http/stages.h"
#include "data/images/download_errors.h"
#include "data/images/ktx2.h"
#include "engine/base/async.h"
#include "engine/files/files.h"

namespace Kestrova::Assets {
namespace {

using Caching::IFileCache;
using engine::Bitmap;
using engine::Error;
using engine::ErrorKind;
using engine::Task;
using TexturePtr = engine::AssetPtr<engine::Texture>;

// What reading a picture's file came to; made on a worker thread.
struct Picture {
    // At most one of the two is set. Both can be empty while Pixels is empty too, when the decoder
    // returns nothing without throwing.
    std::optional<Error> ReadError, DecodeError;
    std::optional<Bitmap> Pixels;
    engine::Texture::Reader ReadAgain;
};

std::optional<Bitmap> DecodePicture(std::string_view bytes, const ImageId& id) {
    // Goes by the Url and finds ".ktx2" anywhere in it, so "a.ktx2?v=3" counts as well.
    const bool isKtx = id.GetUrl().find(".ktx2") != std::string::npos;
    return isKtx ? DecodeKtx2(bytes, id.Id) : Bitmap::decode(bytes);
}

std::shared_ptr<Picture> ReadPicture(const std::string& path, const ImageId& id) {
    auto picture = std::make_shared<Picture>();
    std::shared_ptr<engine::File> file;
    std::string bytes;
    // Reading and decoding are caught apart because they end differently: after a read error the
    // cache entry stays, after a decode error GetTextureAsync removes it.
    try {
        file = std::make_shared<engine::File>(path, engine::File::Mode::Read);
        bytes = file->read(static_cast<std::size_t>(file->size()));
    } catch (...) {
        picture->ReadError = Error::current();
        return picture;
    }
    try {
        picture->Pixels = DecodePicture(bytes, id);
    } catch (...) {
        picture->DecodeError = Error::current();
    }
    // What fills a screen needn't stay in memory. The open file outlives its place in the cache.
    constexpr std::size_t large = 500'000;
    // The limit itself still counts as small: 500'000 elements get no reader, 500'001 do.
    if (picture->Pixels && picture->Pixels->pixels.size() > large) {
        // Holds the open file and its own copy of the id, so it works without the path. The first
        // read left the position at the end, hence the seek.
        picture->ReadAgain = [file, id] {
            file->seek(0);
            return DecodePicture(file->read(static_cast<std::size_t>(file->size())), id);
        };
    }
    return picture;
}

}  // namespace

const std::string& ImageId::GetUrl() const {
    // Only an unset Url throws; an empty one is returned as it is.
    if (!Url) throw Error::invalidOperation("Url is not set for " + Id);
    return *Url;
}

std::string ImageId::ToString() const {
    return "ImageId(" + Id + (Url && !Url->empty() ? ", " + *Url : std::string()) + ")";
}

std::string GetCacheKey(const ImageId& imageId) {
    return Caching::GetKeyForString(imageId.GetUrl());
}

Task<TexturePtr> GetTextureAsync(std::shared_ptr<IFileCache> cache, ImageId imageId) {
    const std::string key = GetCacheKey(imageId);
    const std::string& id = imageId.Id;
    std::shared_ptr<Picture> picture;
    if (const std::optional<std::string> file = cache->TryGetFile(key)) {
        // The lambda takes copies of path and id, since it runs on another thread.
        picture = co_await engine::runOnPool([file = *file, imageId] { return ReadPicture(file, imageId); });
    } else {
        picture = std::make_shared<Picture>();
        picture->ReadError = Error(ErrorKind::FileNotFound, "File not found", key);
    }
    // Keeps the cause as an inner error, where TryGetFromCache looks for FileNotFound.
    const auto failed = [](const std::string& text, const Error& error) {
        return Error::invalidOperation(text + error.message()).withInner(error);
    };
    if (picture->ReadError) throw failed("Unable to open file stream for " + id + ". ", *picture->ReadError);
    // Has to come before the two throws below, as both leave the function. It stands after the
    // read error's throw, so a file that merely couldn't be opened is kept.
    if (!picture->Pixels) cache->Remove(key);
    if (picture->DecodeError) {
        throw failed("Unable to create a texture from stream from " + id + ". Removing file from cache. ",
                     *picture->DecodeError);
    }
    if (!picture->Pixels) {
        throw Error::invalidOperation("Read texture is invalid. Removing file from cache for " + id + ".");
    }
    co_return engine::Texture::create(std::move(*picture->Pixels), id, std::move(picture->ReadAgain));
}

Task<void> Download(std::shared_ptr<IFileCache> cache, std::shared_ptr<engine::HttpClient> httpClient,
                    ImageId imageId, Actions::AsyncActionPriority priority) {
    const std::string key = GetCacheKey(imageId);
    if (cache->Contains(key)) co_return;
    std::optional<Http::FileDownloadResult> result;
    try {
        result = co_await Http::GetFileAsync(*httpClient, engine::Uri::parse(imageId.GetUrl()),
                                             cache->GetTempDirectory(), std::nullopt,
                                             Http::ToHttpRequestPriority(priority));
    } catch (const Error& error) {
        // Download takes no token, so a cancellation here wasn't requested through its arguments;
        // it is reported as a download failure of the kind WeakInternet.
        if (error.isCancelled()) throw UnrecognizedCancellation(imageId.Id, error);
        throw RequestException(imageId.Id, error);
    }
    // 304 means Not Modified and brings no body, so it must leave before a file is demanded.
    if (result->StatusCode() == 304) co_return;
    try {
        const std::string& file = result->EnsureFileAndSuccessStatusCode();
        // Asked again because another download of the same Url may have finished during the wait.
        // Its file then stays, and this one is deleted.
        if (cache->Contains(key)) {
            engine::guarded("Deleting a second download", [&] { engine::files::remove(file); });
        } else {
            cache->Set(key, file, true);
        }
    } catch (const Error& error) {
        // An HttpRequest error is put down to the server's answer, so that 403 and 404 get their
        // own kinds. Others, also from storing the file, count as Validation.
        if (error.kind() == ErrorKind::HttpRequest) {
            throw ProtocolException(imageId.Id, error, result->StatusCode());
        }
        throw FileException(imageId.Id, error, result->StatusCode());
    }
}

Task<TexturePtr> GetOrDownloadAsync(std::shared_ptr<IFileCache> cache,
                                    std::shared_ptr<engine::HttpClient> httpClient, ImageId imageId,
                                    Actions::AsyncActionPriority priority) {
    // Errors on this path stay the InvalidOperation of GetTextureAsync; only after a download are
    // they turned into a DownloadFileException.
    if (cache->Contains(GetCacheKey(imageId))) co_return co_await GetTextureAsync(cache, imageId);
    co_await Download(cache, httpClient, imageId, priority);
    try {
        co_return co_await GetTextureAsync(cache, imageId);
    } catch (const Error& error) {
        if (error.isCancelled()) throw UnrecognizedCancellation(imageId.Id, error);
        throw ContentException(imageId.Id, "Failed after download.", error);
    }
}

}  // namespace Kestrova::Assets
