#pragma once

#include <string>
#include <vector>

#include "engine/scene/node.h"

namespace Crossloom {

// Copies of one template that are used again and again. A copy is free exactly while its own switch is off, so whoever
// switches one off gives it back. The pool never forgets a copy, except one that was destroyed.
class ObjectPool {
public:
    // `parent` is where free copies stay.
    ObjectPool(const engine::Node& objectPrefab, int initialSize, engine::Node& parent);
    static engine::Node& CreatePoolContainer(engine::Node& parent, std::string name = "pool_container");

    // Switched on; under the parent, with its own place there, when one is given.
    engine::Node& GetObject(engine::Node* newParent = nullptr);
    template <class T>
    T& GetObject(engine::Node* newParent = nullptr) {
        return *GetObject(newParent).get<T>();
    }
    void ReturnObjectToPool(engine::Node* object);
    void ReturnAllObjectsToPool();
    void DestroyAllObjects();

private:
    engine::Node& Create();

    engine::Ref<engine::Node> _objectPrefab, _parent;
    std::vector<engine::Ref<engine::Node>> _instantiatedObjects;
};

}  // namespace Crossloom
