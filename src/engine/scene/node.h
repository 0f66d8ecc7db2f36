#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/ref.h"
#include "engine/scene/component.h"

namespace engine {

class Scene;
class RectTransform;

// A named place in the scene's tree, with its components. Its parent owns it, the scene owns the roots.
//
// `destroy` runs the disabled and destroyed hooks of the whole branch inside the call. From then on the node is out of
// its parent, of all look-ups and of layout, and references to it read as none; only its memory waits for the frame's
// end, so that code of the node that is still running stays safe.
class Node final : public Referable {
public:
    // At the root of the running scene, or under a parent as its last child. New nodes are active.
    static Node& create(std::string name, Node* parent = nullptr);
    ~Node() override;

    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }
    const std::string& tag() const { return tag_; }
    void setTag(std::string tag);

    bool isSelfActive() const { return selfActive_; }
    bool isActive() const { return active_; }  // in the hierarchy
    void setActive(bool active);
    void destroy();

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
    bool isChildOf(const Node& ancestor) const;  // true for itself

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

    // Components are found by their type, a base of it, or an interface that they implement. Destroyed ones are not
    // found again.
    template <class T>
    T& add();
    Component& add(const TypeInfo& type);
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
    void attach(std::unique_ptr<Component> component);
    void placeChanged();

    std::string name_, tag_;
    Node* parent_ = nullptr;
    std::vector<std::unique_ptr<Node>> children_;
    std::vector<std::unique_ptr<Component>> components_;
    RectTransform* rectangle_ = nullptr;
    Vec3 localPosition_, localScale_{1, 1, 1};
    Quaternion localRotation_;
    mutable Transform3 toWorld_;
    mutable bool placeKnown_ = false;
    bool selfActive_ = true, active_ = false;
};

template <class T>
T& Node::add() {
    return static_cast<T&>(add(T::staticType()));
}

}  // namespace engine
