/*
 * Lends out copies of a prefab and takes them back for reuse. Create marks each copy with a
 * PoolObject and passes it through Return, so new and returned copies wait in the same state:
 * below _parent, hidden and flagged isInPool. GetObject clears that flag and shows the copy.
 */
#include "ui/screens/object_pool.h"

#include <utility>

#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"

namespace Marrowtap {

ENGINE_DESCRIBE(PoolObject) {}

ObjectPool::ObjectPool(const engine::Node& objectPrefab, int initialSize, engine::Node* parent,
                       PoolBehaviour poolBehaviour)
    : _objectPrefab(const_cast<engine::Node*>(&objectPrefab)),
      _parent(parent),
      _poolBehaviour(poolBehaviour) {
    for (int i = 0; i < initialSize; ++i) Create();
}

engine::Node& ObjectPool::CreatePoolContainer(engine::Node* parent, std::string name) {
    engine::Node& container = engine::Node::create(std::move(name), parent);
    container.setActive(false);
    return container;
}

PoolObject& ObjectPool::Create() {
    PoolObject& object = engine::instantiate(*_objectPrefab).add<PoolObject>();
    // ReturnObjectToPool compares this raw pointer to recognise its own copies, so the pool must
    // stay at one address while they are in use.
    object.pool = this;
    if (_poolBehaviour == PoolBehaviour::CanvasGroup) {
        object.canvasGroup = object.node().get<engine::CanvasGroup>();
        if (!object.canvasGroup) object.canvasGroup = &object.node().add<engine::CanvasGroup>();
    }
    poolObjects.emplace_back(&object);
    Return(object);
    return object;
}

engine::Node& ObjectPool::GetObject(engine::Node* newParent, bool* instantiated) {
    PoolObject* object = nullptr;
    for (const auto& pooled : poolObjects) {
        if (!object && pooled && pooled->isInPool) object = pooled.get();
    }
    if (instantiated) *instantiated = !object;
    // The pool grows when no copy is free, so a request always yields a node.
    if (!object) object = &Create();
    object->isInPool = false;
    if (newParent) object->node().setParent(newParent, false);
    Show(*object, true);
    return object->node();
}

void ObjectPool::Show(PoolObject& object, bool on) const {
    // Only copies made with PoolBehaviour::CanvasGroup have this set; the others are switched on
    // and off as nodes.
    if (!object.canvasGroup) return object.node().setActive(on);
    object.canvasGroup->setAlpha(on ? 1 : 0);
    object.canvasGroup->setInteractable(on);
    // Alpha alone isn't enough, since an invisible copy that stays active could still catch
    // touches.
    object.canvasGroup->setBlocksTouches(on);
}

void ObjectPool::Return(PoolObject& object) {
    object.node().setParent(_parent.get(), false);
    Show(object, false);
    object.isInPool = true;
}

void ObjectPool::ReturnObjectToPool(engine::Node* object) {
    PoolObject* pooled = object ? object->get<PoolObject>() : nullptr;
    // Null, nodes without a mark and copies from another pool are ignored.
    if (pooled && pooled->pool == this) Return(*pooled);
}

void ObjectPool::ReturnAllObjectsToPool() {
    for (const auto& object : poolObjects) {
        if (object) Return(*object);
    }
}

void ObjectPool::DestroyAllObjects() {
    for (const auto& object : std::exchange(poolObjects, {})) {
        // Only the mark is destroyed. The nodes can't be returned after that, and the next
        // GetObject makes a new copy.
        if (object) object->destroy();
    }
}

}  // namespace Marrowtap
