#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/ref.h"
#include "engine/scene/component.h"

namespace engine {

class RectTransform;
class Scene;

// A named place in the scene's tree, with its components. Its parent owns it, the scene owns the roots.
// Templates are trees of nodes outside of the scene: they are never active, and `instantiate`
// (scene_data.h) makes copies that are.
//
// `destroy` runs the disabled and destroyed hooks of the whole branch inside the call. From then on the
// node is out of its parent, of all look-ups and of layout, and references to it read as none; only its
// memory waits for the frame's end, so that code of the node that is still running stays safe.
class Node final : public Referable {
    ENGINE_TYPE_ROOT(Node)

public:
    // At the root of the running scene, or under a parent as its last child. New nodes are active.
    static Node& create(std::string name, Node* parent = nullptr);
    ~Node() override;

    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }
    const std::string& tag() const { return tag_; }
    void setTag(std::string tag) { tag_ = std::move(tag); }
    // The names from the root down, with slashes.
    std::string path() const;

    bool isSelfActive() const { return selfActive_; }
    bool isActive() const { return active_; }  // in the hierarchy
    void setActive(bool active);
    void destroy();
    // In the running scene, not in a template.
    bool isInScene() const { return inScene_; }

    Node* parent() const { return parent_; }
    // The node becomes the last child. Keeps either its world place or its local values.
    void setParent(Node* parent, bool keepWorldPlace = true);
    int childCount() const { return static_cast<int>(children_.size()); }
    Node* child(int index) const { return children_[static_cast<std::size_t>(index)].get(); }
    // Copies of the pointers, for loops that destroy or move children.
    std::vector<Node*> children() const;
    // A child's name, or a path of names with slashes.
    Node* find(std::string_view path) const;
    int siblingIndex() const;
    void setSiblingIndex(int index);
    void setAsFirstSibling() { setSiblingIndex(0); }
    void setAsLastSibling();
    bool isChildOf(const Node& ancestor) const;  // also of itself

    Vec3 localPosition() const { return localPosition_; }
    void setLocalPosition(Vec3 position);
    Quaternion localRotation() const { return localRotation_; }
    void setLocalRotation(Quaternion rotation);
    Vec3 localEuler() const { return localRotation_.toEuler(); }
    void setLocalEuler(Vec3 degrees) { setLocalRotation(Quaternion::fromEuler(degrees)); }
    Vec3 localScale() const { return localScale_; }
    void setLocalScale(Vec3 scale);
    Vec3 position() const;
    void setPosition(Vec3 position);
    Quaternion rotation() const;
    void setRotation(Quaternion rotation);
    Vec3 worldScale() const;
    // Turns about the node's own axes.
    void rotate(Vec3 degrees) { setLocalRotation(localRotation_ * Quaternion::fromEuler(degrees)); }
    void resetLocalPose(Vec3 scale = {1, 1, 1});
    const Transform3& toWorld() const;
    Vec3 localToWorld(Vec3 point) const { return toWorld().apply(point); }
    Vec3 worldToLocal(Vec3 point) const { return toWorld().inverse().apply(point); }
    // None unless the node is a rectangle.
    RectTransform* rectangle() const { return rectangle_; }

    // An active node runs the component's `created` and `enabled` inside the call. Deactivate it before, or
    // add to an inactive node, where they need values that are set afterwards.
    template <class T>
    T& add() {
        return static_cast<T&>(add(std::make_unique<T>()));
    }
    Component& add(const TypeInfo& type);
    Component& add(std::unique_ptr<Component> component);
    // All components, in the order in which they were added.
    std::vector<Component*> components() const;

    // Calls for each of them, without making a copy: the call may not add or remove any.
    template <class Call>
    void forEachComponent(Call call) const {
        for (const auto& component : components_) {
            if (!component->hasEnded()) call(*component);
        }
    }

    // Components are found by their type, a base of it, or an interface that they implement. Destroyed ones
    // are not found again.
    template <class T>
    T* get() const {
        for (const auto& component : components_) {
            if (T* found = dynamic_cast<T*>(component.get()); found && !component->hasEnded()) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> getAll() const {
        std::vector<T*> found;
        collect(found);
        return found;
    }
    // Depth first, this node included.
    template <class T>
    T* getInChildren(bool includeInactive = false) const {
        if (!includeInactive && !active_) return nullptr;
        if (T* found = get<T>()) return found;
        for (const auto& child : children_) {
            if (T* found = child->getInChildren<T>(includeInactive)) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> getAllInChildren(bool includeInactive = false) const {
        std::vector<T*> found;
        collectInChildren(found, includeInactive);
        return found;
    }
    // This node included.
    template <class T>
    T* getInParents() const {
        for (const Node* node = this; node; node = node->parent_) {
            if (T* found = node->get<T>()) return found;
        }
        return nullptr;
    }

private:
    friend class Scene;
    friend class Component;
    friend class RectTransform;
    friend class NodeBuilder;

    explicit Node(std::string name);
    template <class T>
    void collect(std::vector<T*>& found) const {
        for (const auto& component : components_) {
            if (T* match = dynamic_cast<T*>(component.get()); match && !component->hasEnded()) {
                found.push_back(match);
            }
        }
    }
    template <class T>
    void collectInChildren(std::vector<T*>& found, bool includeInactive) const {
        if (!includeInactive && !active_) return;
        collect(found);
        for (const auto& child : children_) child->collectInChildren(found, includeInactive);
    }
    using Nodes = std::vector<std::unique_ptr<Node>>;
    Nodes& siblings() const;
    std::unique_ptr<Node> takeOut();
    // As the last child, or as a root of the scene.
    static Node& putUnder(Node* parent, std::unique_ptr<Node> node);
    void release(Component& component);
    // Switches the whole branch before it runs the hooks, so that they see the new state everywhere.
    void refreshActive();
    bool refreshFlags();
    void setInScene(bool inScene);
    void runSwitchHooks();
    void runDestroyedHooks();
    // Runs the hook `childrenChanged` of an active node.
    void tellChildrenChanged();
    void endBranch();
    void forgetPlace();

    std::string name_, tag_;
    Node* parent_ = nullptr;
    Nodes children_;
    std::vector<std::unique_ptr<Component>> components_;
    RectTransform* rectangle_ = nullptr;
    Vec3 localPosition_, localScale_{1, 1, 1};
    Quaternion localRotation_;
    mutable Transform3 toWorld_;
    mutable bool placeKnown_ = false;
    bool selfActive_ = true, active_ = false, inScene_ = false, ending_ = false;
};

}  // namespace engine
