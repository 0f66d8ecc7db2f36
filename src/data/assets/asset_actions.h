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

}  // namespace Kestrova::Actions
