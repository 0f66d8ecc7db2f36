#pragma once

#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "engine/scene/node.h"
#include "engine/ui/canvas_group.h"

namespace Marrowtap {

class ObjectPool;

// Marks a node that belongs to a pool.
class PoolObject final : public engine::Component {
    ENGINE_TYPE(PoolObject, engine::Component)

public:
    ObjectPool* pool = nullptr;
    bool isInPool = false;
    engine::Ref<engine::CanvasGroup> canvasGroup;
};

// Copies of a template that are given back and used again. Free ones are switched off or, where switching would cost
// too much, made invisible by their canvas group.
class ObjectPool final {
public:
    enum class PoolBehaviour { SceneNode, CanvasGroup };

    // Free copies wait below `parent`.
    ObjectPool(const engine::Node& objectPrefab, int initialSize, engine::Node* parent,
               PoolBehaviour poolBehaviour = PoolBehaviour::SceneNode);
    ObjectPool(const ObjectPool&) = delete;
    // A node that is switched off.
    static engine::Node& CreatePoolContainer(engine::Node* parent, std::string name = "pool_container");

    // Below the parent, if one is given, with its own place there. `instantiated` tells whether a new one had to be
    // made.
    engine::Node& GetObject(engine::Node* newParent = nullptr, bool* instantiated = nullptr);
    template <class T>
    T* GetObject(engine::Node* newParent = nullptr) {
        return GetObject(newParent).get<T>();
    }
    void ReturnObjectToPool(engine::Node* object);
    void ReturnAllObjectsToPool();
    // The nodes stay; the pool forgets them.
    void DestroyAllObjects();

private:
    PoolObject& Create();
    void Return(PoolObject& object);
    void Show(PoolObject& object, bool on) const;

    engine::Ref<engine::Node> _objectPrefab, _parent;
    PoolBehaviour _poolBehaviour;
    std::vector<engine::Ref<PoolObject>> poolObjects;
};

}  // namespace Marrowtap
