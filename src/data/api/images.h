#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/api/async_action_queue.h"
#include "core/api/disposable.h"
#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "engine/base/error.h"

namespace engine {
class AssetReference;
class Sprite;
}  // namespace engine
namespace Kestrova::Logging {
class ILogger;
}

namespace Kestrova::Assets {

// Names a picture and, for remote ones, the address that it is fetched from.
struct ImageId {
    std::string Id;
    std::optional<std::string> Url;

    // An error when there is none.
    const std::string& GetUrl() const;
    std::string ToString() const;
    bool operator==(const ImageId&) const = default;
};

// A picture in use. Disposing gives it back; it is freed in the frame after its last user has done so.
class ISpriteReference : public IDisposable {
public:
    virtual const Assets::ImageId& ImageId() const = 0;
    // An error after disposal.
    virtual engine::Sprite* Sprite() const = 0;
};
using SpriteReferencePtr = std::shared_ptr<ISpriteReference>;

ENGINE_ENUM(DownloadFileKind, std::int32_t, Unknown = 0, WeakInternet = 1, Forbidden = 2, NotFound = 3,
            Validation = 4)

// Why a picture couldn't be had. The kind travels in the error's code.
class DownloadFileException : public engine::Error {
public:
    explicit DownloadFileException(const engine::Error& error) : Error(error) {}
    // None when the error is of another type.
    static std::optional<DownloadFileException> From(const engine::Error& error);
    DownloadFileKind Kind() const { return static_cast<DownloadFileKind>(code()); }
    bool IsNoInternetException() const { return Kind() == DownloadFileKind::WeakInternet; }
    bool IsForbidden() const { return Kind() == DownloadFileKind::Forbidden; }
    bool IsNotFound() const { return Kind() == DownloadFileKind::NotFound; }
};

// Fetches remote pictures once and shares them among all who ask. Main thread only.
class IImageLoader {
public:
    virtual ~IImageLoader() = default;
    // On the device, without asking the network.
    virtual bool IsInCache(const ImageId& imageId) = 0;
    virtual engine::Task<SpriteReferencePtr> GetFromCache(ImageId imageId,
                                                          engine::CancelToken token = {}) = 0;
    // A time-out of 0 means none.
    virtual engine::Task<SpriteReferencePtr> Get(ImageId imageId, Actions::AsyncActionPriority priority,
                                                 engine::TimeSpan timeout = {},
                                                 engine::CancelToken token = {}) = 0;
};

// None instead of an error, which is logged as it deserves. Only the caller's own cancellation is an error.
engine::Task<SpriteReferencePtr> GetSpriteOrDefault(IImageLoader& loader, ImageId imageId,
                                                    std::shared_ptr<Logging::ILogger> logger,
                                                    Actions::AsyncActionPriority priority,
                                                    engine::TimeSpan timeout = {},
                                                    engine::CancelToken token = {});
// Brings the picture onto the device ahead of its first use.
engine::Task<void> PreWarmImageAsync(IImageLoader& loader, ImageId imageId,
                                     std::shared_ptr<Logging::ILogger> logger,
                                     Actions::AsyncActionPriority priority, engine::TimeSpan timeout = {},
                                     engine::CancelToken token = {});
// The same without a task; never an error.
void StartImagePrewarming(IImageLoader& loader, ImageId imageId, std::shared_ptr<Logging::ILogger> logger,
                          Actions::AsyncActionPriority priority, engine::TimeSpan timeout = {},
                          engine::CancelToken token = {});

// A picture that ships with the game, under a name of the caller's. Whoever holds it needn't know where it
// came from.
engine::Task<SpriteReferencePtr> LoadAsync(engine::AssetReference& sprite, std::string name,
                                           engine::CancelToken token = {});

}  // namespace Kestrova::Assets
