#pragma once

#include <functional>
#include <string>

#include "engine/assets/assets.h"
#include "engine/scene/node.h"

namespace Kestrova {

// Holds one template and at most one copy of it in the scene.
class AssetInfo final {
    ENGINE_RECORD(AssetInfo)

public:
    // Called once for each request: with the copy, or with none when the template can't be had.
    using LoadFinishedHandler = std::function<void(engine::Node* instance)>;

    // Begins to load the template, so that the first copy is there at once.
    void Preload();
    // The copy that is there already, or a new one below `parent`, which may be none. While the template is being loaded,
    // a second request waits for the same copy.
    void LoadInstance(engine::Node* parent, LoadFinishedHandler handler);
    // Destroys the copy and, with `releaseOnClose`, gives the template back.
    void Release();

    engine::Node* Instance() const { return _assetInstance.get(); }

private:
    engine::Node* Instantiate(engine::Node* parent);

    std::string assetName;
    bool releaseOnClose = false;
    engine::AssetReference assetRef;
    engine::Ref<engine::Node> _assetInstance;
    // Requests that were made before a release don't bring the copy back.
    std::shared_ptr<bool> _isWanted = std::make_shared<bool>(true);
};

}  // namespace Kestrova
