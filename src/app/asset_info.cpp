/*
 * Loads a template by its reference, makes one copy of it in the scene and hands that copy to
 * whoever asks. LoadInstance answers at once when the copy exists and otherwise when loading ends;
 * Release drops the copy and cuts off the requests that still wait.
 */
#include "app/asset_info.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"

namespace Kestrova {

ENGINE_DESCRIBE(AssetInfo) {
    FIELD(assetName);
    FIELD(releaseOnClose);
    FIELD(assetRef);
}

void AssetInfo::Preload() {
    if (!assetRef.isKeyValid()) return engine::logError("Asset reference is NULL");
    assetRef.load<engine::Node>();
}

engine::Node* AssetInfo::Instantiate(engine::Node* parent) {
    // Null when the template isn't loaded or isn't a node; no copy is made then.
    const auto* original = dynamic_cast<engine::Node*>(assetRef.asset());
    if (original) _assetInstance = &engine::instantiate(*original, parent);
    return _assetInstance.get();
}

void AssetInfo::LoadInstance(engine::Node* parent, LoadFinishedHandler handler) {
    const auto finish = [](const LoadFinishedHandler& call, engine::Node* instance) {
        engine::guarded("AssetInfo", [&] { call(instance); });
    };
    if (_assetInstance) return finish(handler, _assetInstance.get());
    if (!assetRef.isKeyValid()) {
        engine::logError("Asset reference is NULL");
        return finish(handler, nullptr);
    }
    const engine::AssetHandle<engine::Node> loading = assetRef.load<engine::Node>();
    loading.whenDone([this, isWanted = std::weak_ptr<bool>(_isWanted), loading, finish,
                      hasParent = parent != nullptr, parent = engine::Ref(parent),
                      handler = std::move(handler)] {
        // The flag has expired once Release has replaced it, so it is checked before `this` is
        // touched. Such a request, or one whose parent is gone, ends without its handler being
        // called.
        if (isWanted.expired() || (hasParent && !parent)) return;
        if (!_assetInstance && !loading.result()) {
            engine::logError("Addressable object not found for :" + assetName + " " +
                             (loading.error() ? loading.error()->message() : ""));
            // A later request may try again.
            assetRef.release();
            return finish(handler, nullptr);
        }
        // Of several waiting requests the first makes the copy, below its own parent, and the
        // later ones get that copy whatever parent they named.
        finish(handler, _assetInstance ? _assetInstance.get() : Instantiate(parent.get()));
    });
}

void AssetInfo::Release() {
    _isWanted = std::make_shared<bool>(true);
    if (_assetInstance) _assetInstance->destroy();
    _assetInstance = {};
    if (releaseOnClose) assetRef.release();
}

}  // namespace Kestrova
