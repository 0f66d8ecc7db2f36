#pragma once

#include <string>

#include "core/api/async_action_queue.h"
#include "data/api/assets.h"

// Work of the asset system for the application's queues.

namespace Kestrova::Actions {

// Brings onto the device what an asset needs.
class AddressableDownloadDependenciesAction final : public IAsyncAction {
public:
    // `name` is for log lines. With `checkDownloadSize`, nothing is started when nothing is missing.
    explicit AddressableDownloadDependenciesAction(std::string key, std::string name = {},
                                                   bool checkDownloadSize = false);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    std::string ToString() const override { return "AddressableDownloadDependenciesAction(" + _name + ")"; }

private:
    std::string _key, _name;
    bool _checkDownloadSize;
};

// The asset of a link, at once when it's loaded, otherwise through the queue. One of another type is an error. The
// link must live until then: cancel with its owner.
template <class T>
engine::Task<T*> LoadAssetAsync(engine::AssetReference& reference, IAsyncActionQueue& queue,
                                const std::string& name, engine::CancelToken token) {
    if (reference.asset()) return Assets::LoadAssetAsync<T>(reference, std::move(token));
    return InvokeAsync<T*>(
        queue, "AddressableLoadAssetReferenceAction(" + (name.empty() ? reference.key() : name) + ")",
        [&reference](engine::CancelToken running) {
            return Assets::LoadAssetAsync<T>(reference, std::move(running));
        },
        std::move(token));
}

}  // namespace Kestrova::Actions
