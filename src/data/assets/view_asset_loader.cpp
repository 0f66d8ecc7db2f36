/*
 * Creates view instances from prefabs that are loaded once per view type and shared by counting
 * references. A request takes a reference before loading starts; a successful one passes it to the
 * returned view, whose Dispose gives it back, and a failed one returns it at once. When the count
 * reaches zero, the prefab is released and its entry removed, so the next request loads anew.
 */
#include "data/api/view_asset_loader.h"

#include "engine/scene/scene_data.h"

namespace Kestrova::Assets {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Node;
using engine::Ref;
using engine::Task;
using Logging::LogLevel;

}  // namespace

std::string GetAssetKey(const engine::TypeInfo& viewType) {
    if (const auto key = viewType.mark("viewKey")) return std::string(*key);
    throw Error::invalidOperation("Unable to get view key for " + std::string(viewType.name()));
}

class ViewAssetLoader::ViewReference final : public IViewInstance {
public:
    ViewReference(engine::Node& node, std::weak_ptr<ViewAssetLoader> loader, PrefabPtr prefab)
        : _node(&node), _loader(std::move(loader)), _prefab(std::move(prefab)) {}
    engine::Node& Node() const override { return *_node; }
    void Dispose() override {
        // Emptying the field first makes a second Dispose do nothing, so the reference can't be
        // given back twice.
        const PrefabPtr prefab = std::exchange(_prefab, nullptr);
        if (!prefab) return;
        if (_node) _node->destroy();
        // The view holds its loader weakly and so doesn't prolong its life; with the loader gone,
        // there is no count left to lower.
        if (const auto loader = _loader.lock()) loader->DecreaseRef(prefab);
    }

private:
    Ref<engine::Node> _node;
    std::weak_ptr<ViewAssetLoader> _loader;
    PrefabPtr _prefab;
};

Task<std::shared_ptr<IViewInstance>> ViewAssetLoader::GetInstance(ViewType type, std::string key,
                                                                  Ref<Node> parent, CancelToken token) {
    PrefabPtr& prefab = _prefabs[type.Type];
    if (!prefab) prefab = std::make_shared<PrefabRef>(PrefabRef{type});
    // Counted before Load runs, because its error path takes one off again. The key matters just
    // to the request that starts the load; while the prefab is loaded or loading, later ones share
    // it whatever key they pass.
    ++prefab->References;
    return Load(shared_from_this(), prefab, std::move(key), std::move(parent), std::move(token));
}

Task<std::shared_ptr<IViewInstance>> ViewAssetLoader::Load(Self self, PrefabPtr prefab, std::string key,
                                                           Ref<Node> parent, CancelToken token) {
    try {
        token.throwIfCancelled();
        if (!prefab->Prefab) {
            // A finished task without a prefab means that no load has started or the last one
            // failed, so a new one begins. A running task is joined.
            if (prefab->PrefabTask.isDone()) prefab->PrefabTask = LoadPrefab(self, prefab, std::move(key));
            co_await engine::withCancellation(prefab->PrefabTask, token);
        }
        Node& instance = engine::instantiate(*prefab->Prefab, parent.get());
        instance.setActive(true);
        co_return std::make_shared<ViewReference>(instance, self, prefab);
    } catch (...) {
        self->DecreaseRef(prefab);
        throw;
    }
}

Task<void> ViewAssetLoader::LoadPrefab(Self self, PrefabPtr prefab, std::string key) {
    const std::string type = engine::simpleTypeName(prefab->Type.Type);
    prefab->AssetKey = key;
    Log(*self->_logger, LogLevel::Information, {}, "Loading of {vietType} ({assetKey})", type, key);
    // The load holds a reference of its own. If its single requester cancels, the count goes from
    // 2 to 1, and the entry survives until the load ends and drops it to 0, which releases the
    // prefab that has just arrived.
    ++prefab->References;
    try {
        Node* node = co_await self->_assetProvider.GetAsync<Node>(key, prefab->Cts.token());
        if (!node) {
            throw Error::invalidOperation("Prefab for key " + key +
                                          " is null after loading from content provider.");
        }
        if (!prefab->Type.IsOn(*node)) {
            // Released by hand, since the node isn't stored in the entry yet and DecreaseRef
            // wouldn't find it.
            self->_assetProvider.Release(node);
            throw Error::invalidOperation("Prefab for key " + key + " does not have component of type " +
                                          type + ".");
        }
        prefab->Prefab = node;
    } catch (...) {
        self->DecreaseRef(prefab);
        throw;
    }
    self->DecreaseRef(prefab);
}

// Callers must pass a pointer of their own, not the one inside the map: the erase below destroys
// that one, and the entry is still used afterwards.
void ViewAssetLoader::DecreaseRef(const PrefabPtr& prefab) {
    if (--prefab->References > 0) return;
    Log(*_logger, LogLevel::Information, {}, "Clearing of {vietType} ({assetKey})",
        engine::simpleTypeName(prefab->Type.Type), prefab->AssetKey);
    _prefabs.erase(prefab->Type.Type);
    if (prefab->Prefab) _assetProvider.Release(prefab->Prefab.get());
    prefab->Prefab = nullptr;
    prefab->Cts.cancel();
}

std::string ViewAssetLoader::ToString() const {
    std::string text;
    for (const auto& [type, prefab] : _prefabs) {
        text += "Type: " + engine::simpleTypeName(type) +
                ", References: " + std::to_string(prefab->References) + ", State: " +
                (prefab->Prefab                 ? "Loaded"
                 : !prefab->PrefabTask.isDone() ? "Loading"
                                                : "NotLoaded") +
                "\n";
    }
    return text;
}

}  // namespace Kestrova::Assets
