#pragma once

#include "core/api/async_action_queue.h"
#include "data/api/assets.h"
#include "engine/base/object.h"

namespace Kestrova::Assets {

// Loads and downloads through the application's queues, which bound how many run at once. Without a queue
// they start at once.
class AddressableAssetProvider final : public engine::Object, public IAssetProvider {
public:
    AddressableAssetProvider(Actions::IAsyncActionQueue* downloadQueue, Actions::IAsyncActionQueue* getQueue)
        : _downloadQueue(downloadQueue), _getQueue(getQueue) {}

    engine::Task<void> DownloadAsync(std::string key, engine::CancelToken token) override;
    void Release(engine::Object* asset) override;

protected:
    engine::Task<engine::Object*> GetObjectAsync(std::string key, Loader load,
                                                 engine::CancelToken token) override;

private:
    Actions::IAsyncActionQueue* _downloadQueue;
    Actions::IAsyncActionQueue* _getQueue;
};

}  // namespace Kestrova::Assets
