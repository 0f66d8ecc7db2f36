#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/node.h"

// Pools of copies of one template. Copies that nobody uses stay in the pool's container, switched off. A
// copy is filled while it is still off. They grow without a limit and shrink only when they are cleared.
namespace Kestrova::UI {

// Keeps the copies in use side by side, in the order of the container's children: a list can grow and
// shrink at either end, and a layout group shows it in order.
class ContinuousObjectPool {
public:
    // Fills a copy for the caller's own index.
    using Fill = std::function<void(engine::Node& node, int index)>;

    ContinuousObjectPool(engine::Node& container, const engine::Node& prefab, Fill onGenerate = {});

    engine::Node& GetBeforeFirst(int externalIndex, const Fill& onGenerate = {});
    engine::Node& GetAfterLast(int externalIndex, const Fill& onGenerate = {});
    // All errors are those of the caller, and change nothing.
    void ReturnFirst();
    void ReturnLast();
    void ReturnInTheMiddle(const engine::Node& instance);
    void ReturnAll();
    // Makes copies until there are so many.
    void Prewarm(int size);
    bool IsSamePrefab(const engine::Node& prefab) const { return _prefab == &prefab; }
    // Destroys all copies; none may be in use.
    void Clear();

    int TakenCount() const { return _takenCount; }
    // Its place among all copies; -1 when none is in use.
    int LastTakenIndex() const { return _takenCount > 0 ? _firstTakenIndex + _takenCount - 1 : -1; }
    int Capacity() const { return static_cast<int>(_instances.size()); }
    int FreeCount() const { return Capacity() - _takenCount; }
    std::vector<engine::Node*> GetTakenObjects() const;

private:
    using Instances = std::vector<engine::Ref<engine::Node>>;
    engine::Node& Create();
    // Copies that somebody destroyed while they were free.
    void ForgetDestroyed();
    // Where the copy at a place of the list stands among the container's children.
    int SiblingIndex(int place) const;
    engine::Node& HandOut(int place, int externalIndex, const Fill& onGenerate);
    // One of the ends of the run: a copy that was destroyed meanwhile leaves the list.
    void ReturnEnd(int place);

    engine::Ref<engine::Node> _container;
    engine::Ref<const engine::Node> _prefab;
    std::string _name;
    Fill _onGenerate;
    Instances _instances;
    int _firstTakenIndex = -1, _takenCount = 0;
};

// Keeps them in no order.
class SceneNodesPool {
public:
    SceneNodesPool(engine::Node& container, const engine::Node& prefab)
        : _container(&container), _prefab(&prefab) {}

    engine::Node& Get(const std::function<void(engine::Node&)>& beforeEnable = {});
    void Return(engine::Node& node);
    void ReturnAll();
    // Destroys all copies; none may be in use.
    void Clear();

private:
    engine::Ref<engine::Node> _container;
    engine::Ref<const engine::Node> _prefab;
    std::vector<engine::Ref<engine::Node>> _taken, _free;
};

}  // namespace Kestrova::UI
