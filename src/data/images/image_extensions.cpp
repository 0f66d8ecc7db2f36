/*
 * Puts forgiving wrappers around an image loader, so that a picture that fails to load becomes
 * null and a log line instead of an exception. Prewarming builds on this: StartImagePrewarming
 * calls PreWarmImageAsync, which loads through GetSpriteOrDefault and OrNone and gives the sprite
 * back at once in Returned. Separately, LoadAsync loads a sprite through an asset handle and wraps
 * it in a reference that releases the handle when disposed or destroyed.
 */
#include <algorithm>

#include "core/api/logging.h"
#include "data/api/assets.h"
#include "data/api/cached_images.h"
#include "data/api/images.h"
#include "engine/draw/sprite.h"

namespace Kestrova::Assets {
namespace {

using Actions::AsyncActionPriority;
using engine::CancelToken;
using engine::Error;
using engine::Task;
using Logging::LogLevel;

void LogFailure(Logging::ILogger& logger, const std::string& name, const Error& error) {
    const std::optional<DownloadFileException> download = DownloadFileException::From(error);
    // Cancellation is tested first, so it wins even if the error is also a download failure. The
    // test for a missing download must stay ahead of the branches that dereference it. No internet
    // and Forbidden are expected outcomes, logged as Information without the error.
    if (error.isCancelled()) {
        Log(logger, LogLevel::Information, error, "Downloading of {Name} was failed. OCE.", name);
    } else if (!download) {
        Log(logger, LogLevel::Error, error, "Downloading of {Name} was failed with unexpected exception.",
            name);
    } else if (download->IsNoInternetException()) {
        Log(logger, LogLevel::Information, {}, "Downloading of {Name} was failed. No internet.", name);
    } else if (download->IsForbidden()) {
        Log(logger, LogLevel::Information, {}, "Downloading of {Name} was failed. Forbidden.", name);
    } else {
        Log(logger, LogLevel::Error, error, "Downloading of {Name} was failed.", name);
    }
}

Task<SpriteReferencePtr> OrNone(Task<SpriteReferencePtr> loading, std::shared_ptr<Logging::ILogger> logger,
                                std::string name, CancelToken token) {
    try {
        co_return co_await loading;
    } catch (const Error& error) {
        // Both halves are needed: a cancellation the caller asked for goes up to it, while one
        // that arises elsewhere, with the caller's token untouched, counts as a failed load and
        // gives null.
        if (error.isCancelled() && token.isCancelled()) throw;
        LogFailure(*logger, name, error);
        co_return nullptr;
    }
}

Task<void> Returned(Task<SpriteReferencePtr> loading) {
    // OrNone returns null for a failed load, and then there is nothing to give back.
    if (const SpriteReferencePtr reference = co_await loading) reference->Dispose();
}

// A picture that ships with the game.
class AddressablesSpriteRef final : public ISpriteReference {
public:
    // The id gets no Url, so calling GetUrl on it throws.
    AddressablesSpriteRef(std::string name, engine::AssetHandle<engine::Sprite> handle)
        : _imageId{std::move(name), {}}, _handle(std::move(handle)) {}
    ~AddressablesSpriteRef() override { AddressablesSpriteRef::Dispose(); }
    const Assets::ImageId& ImageId() const override { return _imageId; }
    engine::Sprite* Sprite() const override {
        if (!_handle.isValid()) throw Error::disposed("Addressable image " + _imageId.Id + " was destroyed.");
        return _handle.result();
    }
    void Dispose() override {
        // The destructor comes here again after an explicit Dispose, so a handle that is no longer
        // valid is left alone.
        if (!_handle.isValid()) return;
        engine::logInfo("Releasing sprite: " + _imageId.Id);
        _handle.release();
    }

private:
    Assets::ImageId _imageId;
    engine::AssetHandle<engine::Sprite> _handle;
};

Task<SpriteReferencePtr> Loaded(engine::AssetHandle<engine::Sprite> handle, std::string name,
                                CancelToken token) {
    try {
        co_await ToTask(handle, {}, token);
    } catch (...) {
        // Until the reference below exists nobody else owns the handle, so a failed or cancelled
        // load has to release it here.
        handle.release();
        throw;
    }
    co_return std::make_shared<AddressablesSpriteRef>(std::move(name), handle);
}

}  // namespace

Task<SpriteReferencePtr> GetSpriteOrDefault(IImageLoader& loader, ImageId imageId,
                                            std::shared_ptr<Logging::ILogger> logger,
                                            AsyncActionPriority priority, engine::TimeSpan timeout,
                                            CancelToken token) {
    // Copied before imageId is moved into the call: the order in which arguments are evaluated
    // isn't fixed, so reading the id there could find it already emptied.
    std::string name = imageId.Id;
    return OrNone(loader.Get(std::move(imageId), priority, timeout, token), std::move(logger),
                  std::move(name), token);
}

Task<SpriteReferencePtr> TryGetFromCache(IImageLoader& loader, ImageId imageId, CancelToken token) {
    if (!loader.IsInCache(imageId)) co_return nullptr;
    try {
        co_return co_await loader.GetFromCache(std::move(imageId), std::move(token));
    } catch (const Error& error) {
        // Unlike OrNone, this passes on a cancellation no matter whose token caused it.
        if (error.isCancelled()) throw;
        // Old files are cleared away at the start: one that was still there a moment ago is no fault.
        const auto isGone = [](const Error& inner) {
            return inner.kind() == engine::ErrorKind::FileNotFound;
        };
        // Looks at the inner errors because GetTextureAsync, for one, wraps a missing file in an
        // InvalidOperation. For an empty list none_of is true, so an error without a cause is
        // logged.
        if (std::ranges::none_of(error.inner(), isGone))
            engine::logWarning("[ImageLoader] " + error.message());
    }
    co_return nullptr;
}

Task<void> PreWarmImageAsync(IImageLoader& loader, ImageId imageId, std::shared_ptr<Logging::ILogger> logger,
                             AsyncActionPriority priority, engine::TimeSpan timeout, CancelToken token) {
    return Returned(GetSpriteOrDefault(loader, std::move(imageId), std::move(logger), priority, timeout,
                                       std::move(token)));
}

void StartImagePrewarming(IImageLoader& loader, ImageId imageId, std::shared_ptr<Logging::ILogger> logger,
                          AsyncActionPriority priority, engine::TimeSpan timeout, CancelToken token) {
    const Task<void> warming =
        PreWarmImageAsync(loader, std::move(imageId), std::move(logger), priority, timeout, std::move(token));
    warming.whenDone([] {});  // its end is of no interest, also when it was cancelled
}

Task<SpriteReferencePtr> LoadAsync(engine::AssetReference& sprite, std::string name, CancelToken token) {
    // The asset reference is used only before this returns; the coroutine gets the handle and its
    // own name, so it doesn't depend on the caller's object.
    return Loaded(sprite.load<engine::Sprite>(), std::move(name), std::move(token));
}

}  // namespace Kestrova::Assets
