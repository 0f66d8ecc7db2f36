#pragma once

#include "engine/assets/assets.h"
#include "engine/base/event.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"

namespace Kestrova {

// How a load ended: with a template, or with an error.
struct PrefabLoadedEventArgs {
    engine::Node* Prefab = nullptr;
    std::optional<engine::Error> Error;
    bool Cancelled = false;
};

// Stands in a scene in place of a piece of screen: it loads the template of that piece, when it is created or when it
// is asked to, and puts a copy under a root. Whoever works with the piece waits for `Instantiated`. Errors of listeners
// and hooks are logged and stop nothing.
class PrefabLoader : public engine::Component {
    ENGINE_TYPE(PrefabLoader, engine::Component)

public:
    engine::Node* Prefab() const { return _prefabGo.get(); }
    // The copy.
    engine::Node* Go() const { return _prefabInstance.get(); }
    bool IsLoading() const { return _loading; }
    bool IsLoaded() const { return static_cast<bool>(_prefabGo); }

    // False when there is a template, or one is on its way.
    bool TryLoad();
    // Destroys the copy and lets go of the template. False while loading, and when there was nothing.
    bool TryRelease();

    engine::Event<const PrefabLoadedEventArgs&> LoadCompleted;
    engine::Event<> Instantiated;

    void created() override;
    void destroyed() override;

protected:
    // Ends with one call of `Loaded` or `Failed`, now or later.
    virtual void Load() = 0;
    virtual void Release(engine::Node& prefab) = 0;
    virtual void OnLoadError(const engine::Error& error);
    virtual void OnPrefabLoaded(engine::Node& prefab);
    virtual void OnPrefabInstantiated(engine::Node& instance);

    // None when there is nothing to load.
    void Loaded(engine::Node* prefab);
    void Failed(const engine::Error& error);

private:
    void ReleasePrefab();

    bool _loadOnAwake = true;
    engine::Ref<engine::Node> _instantiateRoot;  // the loader's own node when there is none
    engine::Ref<engine::Node> _prefabGo, _prefabInstance;
    bool _loading = false;
};

// Loads the template by its key.
class AddressablePrefabLoader : public PrefabLoader {
    ENGINE_TYPE(AddressablePrefabLoader, PrefabLoader)

protected:
    void Load() override;
    void Release(engine::Node& prefab) override;

private:
    engine::AssetReference _prefabReference;
    engine::AssetHandle<engine::Node> _op;
};

}  // namespace Kestrova
