/*
 * Runs the download of an asset's dependencies as a queued action, optionally asking for the size
 * first. Each asset operation is tied to a scope guard that releases it when the wait succeeds,
 * fails or is cancelled.
 */
#include "data/assets/asset_actions.h"

namespace Kestrova::Actions {
namespace {

// Gives an operation back, however the wait for it ends.
struct Release {
    engine::AssetOperation operation;
    ~Release() { operation.release(); }
};

engine::Task<void> Download(std::string key, std::string name, bool checkDownloadSize,
                            engine::CancelToken token) {
    if (checkDownloadSize) {
        const engine::AssetHandle<std::int64_t> size = engine::Assets::current().downloadSize(key);
        const Release release{size};
        // Size 0 means that nothing is missing, so no download is started. Otherwise the size
        // operation is released at the end of this block, before the download begins.
        if (co_await Assets::ToTask(size, name, token) == 0) co_return;
    }
    const Release release{engine::Assets::current().downloadDependencies(key)};
    co_await Assets::ToTask(release.operation, name, token);
}

}  // namespace

AddressableDownloadDependenciesAction::AddressableDownloadDependenciesAction(std::string key,
                                                                             std::string name,
                                                                             bool checkDownloadSize)
    : _key(std::move(key)),
      _name(name.empty() ? _key : std::move(name)),
      _checkDownloadSize(checkDownloadSize) {}

engine::Task<void> AddressableDownloadDependenciesAction::InvokeAsync(engine::CancelToken token) {
    return Download(_key, _name, _checkDownloadSize, std::move(token));
}

}  // namespace Kestrova::Actions
