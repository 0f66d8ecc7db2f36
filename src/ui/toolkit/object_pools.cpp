/*
 * Two pools that reuse copies of a prefab instead of destroying them. ContinuousObjectPool keeps
 * the taken copies as one unbroken run in its list and the siblings in the same order, so that a
 * scrolling list can grow and shrink at both ends; _firstTakenIndex and _takenCount describe the
 * run. SceneNodesPool has no order and moves nodes between a free and a taken list. Both fill a
 * node before switching it on, tolerate nodes destroyed from outside, and refuse Clear while
 * something is taken.
 */
#include "ui/toolkit/object_pools.h"

#include <algorithm>
#include <utility>

#include "engine/base/error.h"
#include "engine/scene/scene_data.h"

namespace Kestrova::UI {

using engine::Error;
using engine::Node;

namespace {

Node& CopySwitchedOff(const Node& prefab, Node* container) {
    Node& node = engine::instantiate(prefab, container);
    node.setActive(false);
    return node;
}

}  // namespace

ContinuousObjectPool::ContinuousObjectPool(Node& container, const Node& prefab, Fill onGenerate)
    : _container(&container), _prefab(&prefab), _name(prefab.name()), _onGenerate(std::move(onGenerate)) {}

Node& ContinuousObjectPool::Create() {
    return CopySwitchedOff(*_prefab, _container.get());
}

int ContinuousObjectPool::SiblingIndex(int place) const {
    const auto& instance = _instances[static_cast<std::size_t>(place)];
    return instance ? instance->siblingIndex() : 0;
}

// The caller must have set _firstTakenIndex so that the run includes this place. The pool's own
// fill runs before the one of this call, which can thus override it, and the node is switched on
// last, already filled.
Node& ContinuousObjectPool::HandOut(int place, int externalIndex, const Fill& onGenerate) {
    ++_takenCount;
    Node& node = *_instances[static_cast<std::size_t>(place)];
    if (_onGenerate) _onGenerate(node, externalIndex);
    if (onGenerate) onGenerate(node, externalIndex);
    node.setActive(true);
    return node;
}

void ContinuousObjectPool::ForgetDestroyed() {
    // Goes backwards so that erasing doesn't shift places still to be visited. Destroyed copies
    // inside the run stay, since removing them would upset its count; ReturnEnd drops them later.
    // An erased place before the run moves its start down by one.
    for (int place = Capacity() - 1; place >= 0; --place) {
        const bool isTaken = _takenCount > 0 && place >= _firstTakenIndex && place <= LastTakenIndex();
        if (isTaken || _instances[static_cast<std::size_t>(place)]) continue;
        _instances.erase(_instances.begin() + place);
        if (place < _firstTakenIndex) --_firstTakenIndex;
    }
}

Node& ContinuousObjectPool::GetBeforeFirst(int externalIndex, const Fill& onGenerate) {
    ForgetDestroyed();
    if (_firstTakenIndex > 0) return HandOut(--_firstTakenIndex, externalIndex, onGenerate);
    // With nothing taken the run starts at the last copy, which leaves the free ones before it for
    // further calls in this direction.
    if (_takenCount == 0 && !_instances.empty()) {
        return HandOut(_firstTakenIndex = Capacity() - 1, externalIndex, onGenerate);
    }
    // The run begins the list: the copy farthest behind it, or a new one, comes before it.
    Node* node = nullptr;
    // The run starts at place 0 here, so any free copy lies behind it and the last one is free.
    // With places 0 to 2 of 4 taken, the copy at 3 moves to the front and the run becomes 0 to 3.
    if (FreeCount() > 0) {
        node = _instances.back().get();
        _instances.pop_back();
    } else {
        node = &Create();
    }
    node->setSiblingIndex(_instances.empty() ? 0 : SiblingIndex(0));
    _instances.insert(_instances.begin(), node);
    return HandOut(_firstTakenIndex = 0, externalIndex, onGenerate);
}

Node& ContinuousObjectPool::GetAfterLast(int externalIndex, const Fill& onGenerate) {
    ForgetDestroyed();
    const int last = LastTakenIndex();
    if (last < Capacity() - 1) {
        if (_takenCount == 0) _firstTakenIndex = 0;
        return HandOut(last + 1, externalIndex, onGenerate);
    }
    // The run ends the list: the copy farthest before it, or a new one, comes after it.
    Node* node = nullptr;
    if (FreeCount() > 0) {
        node = _instances.front().get();
        _instances.erase(_instances.begin());
        // Erasing the front entry has moved the whole run down by one place.
        --_firstTakenIndex;
    } else {
        node = &Create();
    }
    if (_instances.empty()) {
        node->setAsFirstSibling();
        _firstTakenIndex = 0;
    } else {
        // With the last copy at sibling 5, a node from sibling 2 goes to 5, because its removal
        // moves the last to 4. A new node from behind, say at 9, goes to 6.
        const int end = SiblingIndex(Capacity() - 1);
        // Taking it away from before has moved the others up.
        node->setSiblingIndex(node->siblingIndex() < end ? end : end + 1);
    }
    _instances.emplace_back(node);
    return HandOut(Capacity() - 1, externalIndex, onGenerate);
}

// The place must be an end of the run. Returning the first of a run from 2 to 4 moves the start to
// 3; if that copy was destroyed, its entry is erased instead and the start stays 2, where the next
// copy now is.
void ContinuousObjectPool::ReturnEnd(int place) {
    const auto instance = _instances.begin() + place;
    const bool isFirst = place == _firstTakenIndex;
    --_takenCount;
    if (*instance) {
        (*instance)->setActive(false);
        if (isFirst) ++_firstTakenIndex;
    } else {
        _instances.erase(instance);
    }
    if (_takenCount == 0) _firstTakenIndex = -1;
}

void ContinuousObjectPool::ReturnFirst() {
    if (_takenCount == 0) throw Error::invalidOperation("Nothing is instantiated.");
    ReturnEnd(_firstTakenIndex);
}

void ContinuousObjectPool::ReturnLast() {
    if (_takenCount == 0) throw Error::invalidOperation("Nothing is instantiated.");
    ReturnEnd(LastTakenIndex());
}

void ContinuousObjectPool::ReturnInTheMiddle(const Node& instance) {
    // The start is -1 when nothing is taken; raising it to 0 keeps the iterator valid, and the
    // empty range then leads to the error.
    const auto begin = _instances.begin() + std::max(_firstTakenIndex, 0), end = begin + _takenCount;
    const auto found = std::find_if(begin, end, [&](const auto& taken) { return taken == &instance; });
    if (found == end) throw Error::invalidOperation("Not from pool.");
    const int place = static_cast<int>(found - _instances.begin());
    if (place == _firstTakenIndex || place == LastTakenIndex()) return ReturnEnd(place);
    Node& node = **found;
    node.setActive(false);
    // A gap would break the run, so the copy goes to the end of both siblings and list. From a run
    // of 1 to 4, returning 2 closes it up to 1 to 3; the start stays, as it lies before the gap.
    node.setSiblingIndex(SiblingIndex(Capacity() - 1));
    _instances.erase(found);
    _instances.emplace_back(&node);
    --_takenCount;
}

void ContinuousObjectPool::ReturnAll() {
    // Comes before the reset, because GetTakenObjects reads the run from the two members. The
    // copies keep their places in the list.
    for (Node* node : GetTakenObjects()) node->setActive(false);
    _firstTakenIndex = -1;
    _takenCount = 0;
}

void ContinuousObjectPool::Prewarm(int size) {
    int place = _instances.empty() ? 0 : SiblingIndex(Capacity() - 1) + 1;
    // The size is a total, not an addition: with 3 copies present, 5 creates 2 more, placed behind
    // the last sibling.
    while (Capacity() < size) {
        Node& node = Create();
        node.setSiblingIndex(place++);
        _instances.emplace_back(&node);
    }
}

void ContinuousObjectPool::Clear() {
    if (_takenCount > 0) {
        throw Error::invalidOperation("Before clear all instances should be returned for " + _name);
    }
    // The list is emptied before the first node is destroyed, so the loop doesn't depend on the
    // member.
    for (const auto& instance : std::exchange(_instances, {})) {
        if (instance) instance->destroy();
    }
}

// Leaves out destroyed copies, so the result may be shorter than _takenCount.
std::vector<Node*> ContinuousObjectPool::GetTakenObjects() const {
    std::vector<Node*> taken;
    for (int i = 0; i < _takenCount; ++i) {
        const auto& instance = _instances[static_cast<std::size_t>(_firstTakenIndex + i)];
        if (instance) taken.push_back(instance.get());
    }
    return taken;
}

Node& SceneNodesPool::Get(const std::function<void(Node&)>& beforeEnable) {
    std::erase_if(_free, [](const auto& node) { return !node; });
    Node* node = nullptr;
    if (_free.empty()) {
        node = &CopySwitchedOff(*_prefab, _container.get());
    } else {
        // Takes the copy returned last, which makes the removal cheap.
        node = _free.back().get();
        _free.pop_back();
    }
    _taken.emplace_back(node);
    if (beforeEnable) beforeEnable(*node);
    node->setActive(true);
    return *node;
}

void SceneNodesPool::Return(Node& node) {
    const auto found = std::ranges::find_if(_taken, [&](const auto& taken) { return taken == &node; });
    // Also catches a node returned twice, since the first return has moved it out of _taken.
    if (found == _taken.end()) throw Error::invalidOperation("Game object in not in pool.");
    _taken.erase(found);
    _free.emplace_back(&node);
    node.setActive(false);
}

void SceneNodesPool::ReturnAll() {
    // The loop owns the former list, so a callback on switching off can't change it underway.
    // Destroyed nodes are dropped from both lists.
    for (const auto& node : std::exchange(_taken, {})) {
        if (!node) continue;
        node->setActive(false);
        _free.push_back(node);
    }
}

void SceneNodesPool::Clear() {
    if (!_taken.empty()) {
        throw Error::invalidOperation("Before clear all instances should be returned");
    }
    for (const auto& node : std::exchange(_free, {})) {
        if (node) node->destroy();
    }
}

}  // namespace Kestrova::UI
