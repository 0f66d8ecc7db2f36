/*
 * Hands out copies of a template and takes them back. The active switch of each node is the only
 * record of whether it is in use, so GetObject searches for one that is off and creates another
 * when none is left.
 */
#include "level/object_pool.h"

#include "engine/scene/scene_data.h"

namespace Crossloom {

ObjectPool::ObjectPool(const engine::Node& objectPrefab, int initialSize, engine::Node& parent)
    : _objectPrefab(const_cast<engine::Node*>(&objectPrefab)), _parent(&parent) {
    for (int i = 0; i < initialSize; ++i) Create();
}

engine::Node& ObjectPool::CreatePoolContainer(engine::Node& parent, std::string name) {
    return engine::Node::create(std::move(name), &parent);
}

engine::Node& ObjectPool::Create() {
    engine::Node& copy = engine::instantiate(*_objectPrefab, _parent.get());
    copy.setActive(false);
    _instantiatedObjects.emplace_back(&copy);
    return copy;
}

engine::Node& ObjectPool::GetObject(engine::Node* newParent) {
    // Destroyed copies leave empty references, which the search below would otherwise dereference.
    std::erase_if(_instantiatedObjects, [](const engine::Ref<engine::Node>& object) { return !object; });
    engine::Node* free = nullptr;
    for (const auto& object : _instantiatedObjects) {
        if (!object->isSelfActive()) {
            free = object.get();
            break;
        }
    }
    if (!free) free = &Create();
    if (newParent) free->setParent(newParent, false);
    // Switched on only after the move, so the copy becomes active under its new parent.
    free->setActive(true);
    return *free;
}

void ObjectPool::ReturnObjectToPool(engine::Node* object) {
    // Empty references from ReturnAllObjectsToPool end here too.
    if (!object || object->hasEnded()) return;
    object->setActive(false);
    object->setParent(_parent.get(), false);
}

void ObjectPool::ReturnAllObjectsToPool() {
    const auto objects = _instantiatedObjects;
    for (const auto& object : objects) ReturnObjectToPool(object.get());
}

void ObjectPool::DestroyAllObjects() {
    // The list is emptied first, so the pool no longer knows these nodes while they are being
    // destroyed.
    const auto objects = std::exchange(_instantiatedObjects, {});
    for (const auto& object : objects) {
        if (object) object->destroy();
    }
}

}  // namespace Crossloom
