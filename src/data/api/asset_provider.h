#pragma once

#include "core/api/async_action_queue.h"
#include "data/api/assets.h"
#include "engine/base/object.h"

namespace Kestrova::Assets {

// Loads through the application's queue, which bounds how many run at once; without one they start at once. What has to be
// there before comes with the game, and never waits behind requests to a server.
class AddressableAssetProvider final : public engine::Object, public IAssetProvider {
public:
    explicit AddressableAssetProvider(Actions::IAsyncActionQueue* getQueue) : _getQueue(getQueue) {}

    engine::Task<void> DownloadAsync(std::string key, engine::CancelToken token) override;
    void Release(engine::Object* asset) override;

protected:
    engine::Task<engine::Object*> GetObjectAsync(std::string key, Loader load,
                                                 engine::CancelToken token) override;

private:
    Actions::IAsyncActionQueue* _getQueue;
};

}  // namespace Kestrova::Assets
