/*
 * Takes a scene component from loading a template to a copy of it under a root, and back. TryLoad
 * raises the loading flag and calls Load, which ends in Loaded or Failed, at once or later. Both
 * lower the flag first, since TryLoad and TryRelease refuse while it is up.
 */
#include "core/api/prefab_loader.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"

namespace Kestrova {

using engine::Error;
using engine::guarded;
using engine::Node;

ENGINE_DESCRIBE(PrefabLoader) {
    FIELD(_loadOnAwake);
    OPTIONAL(_instantiateRoot);
}
ENGINE_DESCRIBE(AddressablePrefabLoader) {
    FIELD(_prefabReference);
}

void PrefabLoader::created() {
    if (_loadOnAwake) TryLoad();
}

void PrefabLoader::destroyed() {
    ReleasePrefab();
}

bool PrefabLoader::TryLoad() {
    if (_loading || IsLoaded()) return false;
    // Raised before Load, which may finish inside the call; raised afterwards, it would never be
    // lowered again.
    _loading = true;
    try {
        Load();
        return true;
    } catch (...) {
        // An exception ends like a failure reported later, so OnLoadError runs either way.
        Failed(Error::current());
        return false;
    }
}

void PrefabLoader::ReleasePrefab() {
    // The field is emptied before the hook runs, so a nested call can't release the same template
    // twice.
    if (Node* prefab = std::exchange(_prefabGo, nullptr).get()) {
        guarded("Release of a template", [&] { Release(*prefab); });
    }
}

bool PrefabLoader::TryRelease() {
    if (_loading) return false;
    const bool wasLoaded = IsLoaded();
    ReleasePrefab();
    Node* instance = std::exchange(_prefabInstance, nullptr).get();
    if (instance) instance->destroy();
    return wasLoaded || instance;
}

void PrefabLoader::Loaded(Node* prefab) {
    _loading = false;
    // Clears what an earlier load left behind. This also happens when there is no new template.
    TryRelease();
    if (!prefab) return;
    // The component ended during the load and its cleanup has already run, so the template is
    // handed back here.
    if (hasEnded()) {
        guarded("Release of a template", [&] { Release(*prefab); });
        return;
    }
    _prefabGo = prefab;
    // Listeners of LoadCompleted run before the copy exists; Instantiated comes after it.
    guarded("OnPrefabLoaded", [&] { OnPrefabLoaded(*prefab); });
    Node& instance = engine::instantiate(*prefab, _instantiateRoot ? _instantiateRoot.get() : &node());
    _prefabInstance = &instance;
    guarded("OnPrefabInstantiated", [&] { OnPrefabInstantiated(instance); });
}

void PrefabLoader::Failed(const Error& error) {
    _loading = false;
    guarded("OnLoadError", [&] { OnLoadError(error); });
}

void PrefabLoader::OnLoadError(const Error& error) {
    engine::logError(error.innermost().text());
    LoadCompleted.raise({nullptr, error, error.isCancelled()});
}

void PrefabLoader::OnPrefabLoaded(Node& prefab) {
    LoadCompleted.raise({&prefab, {}, false});
}
void PrefabLoader::OnPrefabInstantiated(Node&) {
    Instantiated.raise();
}

void AddressablePrefabLoader::Load() {
    // Without a key the load ends at once, and neither event is raised.
    if (!_prefabReference.isKeyValid()) return Loaded(nullptr);
    _op = _prefabReference.load<Node>();
    // The loader may go first; then nobody else lets go of what arrives.
    _op.whenDone([self = engine::Ref<AddressablePrefabLoader>(this), op = _op]() mutable {
        if (!self) {
            op.release();
        } else if (Node* prefab = op.result()) {
            self->Loaded(prefab);
        } else {
            self->Failed(op.error() ? *op.error() : Error::cancelled());
        }
    });
}

void AddressablePrefabLoader::Release(Node&) {
    if (_op.isValid() && _op.isDone()) _op.release();
}

}  // namespace Kestrova
