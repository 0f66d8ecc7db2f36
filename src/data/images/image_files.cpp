#include "data/images/image_files.h"

#include <zlib.h>
#include <zstd.h>

#include "data/http/stages.h"
#include "data/images/download_errors.h"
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
    std::optional<Error> ReadError, DecodeError;
    std::optional<Bitmap> Pixels;
    engine::Texture::Reader ReadAgain;
};

std::optional<Bitmap> DecodePicture(std::string_view bytes, bool isKtx) {
    return isKtx ? DecodeKtx2(bytes) : Bitmap::decode(bytes);
}

std::shared_ptr<Picture> ReadPicture(const std::string& path, bool isKtx) {
    auto picture = std::make_shared<Picture>();
    std::shared_ptr<engine::File> file;
    std::string bytes;
    try {
        file = std::make_shared<engine::File>(path, engine::File::Mode::Read);
        bytes = file->read(static_cast<std::size_t>(file->size()));
    } catch (...) {
        picture->ReadError = Error::current();
        return picture;
    }
    try {
        picture->Pixels = DecodePicture(bytes, isKtx);
    } catch (...) {
        picture->DecodeError = Error::current();
    }
    // What fills a screen needn't stay in memory. The open file outlives its place in the cache.
    constexpr std::size_t large = 500'000;
    if (picture->Pixels && picture->Pixels->pixels.size() > large) {
        picture->ReadAgain = [file, isKtx] {
            file->seek(0);
            return DecodePicture(file->read(static_cast<std::size_t>(file->size())), isKtx);
        };
    }
    return picture;
}

}  // namespace

const std::string& ImageId::GetUrl() const {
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
        const bool isKtx = imageId.GetUrl().find(".ktx2") != std::string::npos;
        picture = co_await engine::runOnPool([file = *file, isKtx] { return ReadPicture(file, isKtx); });
    } else {
        picture = std::make_shared<Picture>();
        picture->ReadError = Error(ErrorKind::FileNotFound, "File not found", key);
    }
    const auto failed = [](const std::string& text, const Error& error) {
        return Error::invalidOperation(text + error.message()).withInner(error);
    };
    if (picture->ReadError) throw failed("Unable to open file stream for " + id + ". ", *picture->ReadError);
    // A good file of a kind that isn't read here stays: fetching it again would bring the same.
    if (picture->DecodeError && picture->DecodeError->kind() == ErrorKind::NotSupported) {
        throw Error(ErrorKind::NotSupported, picture->DecodeError->message(), id);
    }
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
        if (error.isCancelled()) throw UnrecognizedCancellation(imageId.Id, error);
        throw RequestException(imageId.Id, error);
    }
    if (result->StatusCode() == 304) co_return;
    try {
        const std::string& file = result->EnsureFileAndSuccessStatusCode();
        if (cache->Contains(key)) {
            engine::guarded("Deleting a second download", [&] { engine::files::remove(file); });
        } else {
            cache->Set(key, file, true);
        }
    } catch (const Error& error) {
        if (error.kind() == ErrorKind::HttpRequest) {
            throw ProtocolException(imageId.Id, error, result->StatusCode());
        }
        throw FileException(imageId.Id, error, result->StatusCode());
    }
}

Task<TexturePtr> GetOrDownloadAsync(std::shared_ptr<IFileCache> cache,
                                    std::shared_ptr<engine::HttpClient> httpClient, ImageId imageId,
                                    Actions::AsyncActionPriority priority) {
    if (cache->Contains(GetCacheKey(imageId))) co_return co_await GetTextureAsync(cache, imageId);
    co_await Download(cache, httpClient, imageId, priority);
    try {
        co_return co_await GetTextureAsync(cache, imageId);
    } catch (const Error& error) {
        if (error.isCancelled()) throw UnrecognizedCancellation(imageId.Id, error);
        throw ContentException(imageId.Id, "Failed after download.", error);
    }
}

namespace {

// How a picture is packed, as the file names it.
enum class Ktx2Packing { Zstandard = 2, Zlib = 3 };

std::string Unpacked(std::string_view packed, Ktx2Packing packing, std::size_t size) {
    std::string pixels(size, '\0');
    std::size_t length = 0;
    if (packing == Ktx2Packing::Zstandard) {
        length = ZSTD_decompress(pixels.data(), size, packed.data(), packed.size());
    } else {
        uLongf written = size;
        const auto* source = reinterpret_cast<const Bytef*>(packed.data());
        if (uncompress(reinterpret_cast<Bytef*>(pixels.data()), &written, source, packed.size()) == Z_OK)
            length = written;
    }
    if (length != size) throw Error::invalidOperation("Unable to load texture: FileDataError");
    return pixels;
}

}  // namespace

Bitmap DecodeKtx2(std::string_view bytes) {
    constexpr std::string_view identifier("\xABKTX 20\xBB\r\n\x1A\n", 12);
    constexpr std::uint32_t largest = 4096;
    const auto number = [&](std::size_t offset, int size) {
        std::uint64_t value = 0;
        for (int i = size; i-- > 0;) value = value << 8 | static_cast<unsigned char>(bytes[offset + i]);
        return value;
    };
    const auto fail = [](const char* problem) -> Bitmap {
        throw Error::invalidOperation(std::string("Unable to load texture: ") + problem);
    };
    if (bytes.size() < 104 || !bytes.starts_with(identifier)) return fail("UnknownFileFormat");
    const std::uint64_t format = number(12, 4), width = number(20, 4), height = number(24, 4),
                        packing = number(44, 4);
    const bool hasAlpha = format == 37 || format == 43;  // linear or sRGB, 4 or 3 channels
    const bool isKnown = hasAlpha || format == 23 || format == 29;
    if (!isKnown || packing == 1 || packing > 3) {
        throw Error(ErrorKind::NotSupported,
                    "Unable to load texture: UnsupportedTextureType. Only 8-bit RGB and RGBA pixels can be read, plain "
                    "or packed with Zstandard or zlib; this file has format " +
                        std::to_string(format) + " and packing " + std::to_string(packing) + ".");
    }
    if (width == 0 || height == 0 || width > largest || height > largest) return fail("InvalidSize");
    const std::uint64_t start = number(80, 8), length = number(88, 8), channels = hasAlpha ? 4 : 3,
                        size = width * height * channels;
    if (start > bytes.size() || length > bytes.size() - start) return fail("FileDataError");
    std::string_view pixels = bytes.substr(start, length);
    std::string unpacked;
    if (packing != 0) pixels = unpacked = Unpacked(pixels, static_cast<Ktx2Packing>(packing), size);
    if (pixels.size() < size) return fail("FileDataError");

    Bitmap bitmap(static_cast<int>(width), static_cast<int>(height));
    const auto* source = reinterpret_cast<const unsigned char*>(pixels.data());
    for (std::uint32_t& pixel : bitmap.pixels) {
        const std::uint32_t alpha = hasAlpha ? source[3] : 255;
        const auto shaded = [alpha](std::uint32_t channel) { return (channel * alpha + 127) / 255; };
        pixel = shaded(source[0]) | shaded(source[1]) << 8 | shaded(source[2]) << 16 | alpha << 24;
        source += channels;
    }
    return bitmap;
}

}  // namespace Kestrova::Assets
