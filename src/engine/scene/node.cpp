/*
 * Keeps the tree of nodes: who owns whom, which are active, and where they stand in the world. A
 * node is owned by its parent or, as a root, by the scene, and moves by `takeOut` and `putUnder`.
 * Activity is settled in two steps, first the flags of the branch, then the hooks, so that hooks
 * find the flags up to date. World transforms are computed on demand and kept until a change of
 * pose or parent drops them. Destroyed nodes and components pass to the scene, which holds their
 * memory for a while.
 */
#include "engine/scene/node.h"

#include <algorithm>

#include "engine/base/error.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene.h"

namespace engine {
namespace {

// A parent that is flat on an axis leaves the child's own scale there.
float scaleInside(float world, float parent, float local) {
    // A world scale of 6 in a parent of 2 needs a local 3.
    return parent == 0 ? local : world / parent;
}

}  // namespace

ENGINE_DESCRIBE(Node) {
    // Found by name through `Node::staticType()`, so data can bind "Panel.setActive(false)"
    // without naming a component.
    OPERATION(setActive);
    OPERATION(destroy);
}

Node::Node(std::string name) : name_(std::move(name)) {}
Node::~Node() = default;

Node& Node::create(std::string name, Node* parent) {
    Node& node = putUnder(parent, std::unique_ptr<Node>(new Node(std::move(name))));
    node.refreshActive();
    return node;
}

std::string Node::path() const {
    return parent_ ? parent_->path() + "/" + name_ : name_;
}

// Place in the tree

Node::Nodes& Node::siblings() const {
    return parent_ ? parent_->children_ : Scene::current().roots_;
}

Node& Node::putUnder(Node* parent, std::unique_ptr<Node> node) {
    Node& placed = *node;
    // Has to come before `siblings()`, which picks the list by `parent_`.
    placed.parent_ = parent;
    placed.siblings().push_back(std::move(node));
    // A root belongs to the scene; a node under a template stays outside it and so can't become
    // active.
    placed.setInScene(!parent || parent->inScene_);
    return placed;
}

std::unique_ptr<Node> Node::takeOut() {
    Nodes& from = siblings();
    const auto place =
        std::find_if(from.begin(), from.end(), [this](const auto& node) { return node.get() == this; });
    // Without a parent `siblings()` gives the scene's roots, and a template's root isn't among
    // them.
    if (place == from.end())
        throw Error::invalidOperation("A template's root has no place in a tree: " + name_);
    std::unique_ptr<Node> self = std::move(*place);
    from.erase(place);
    return self;
}

void Node::setParent(Node* parent, bool keepWorldPlace) {
    // `isChildOf` is true for the node itself too, so it can't become its own parent.
    if (ending_ || (parent && (parent->ending_ || parent->isChildOf(*this)))) {
        throw Error::invalidOperation("A node can't move under itself or to one that is destroyed: " +
                                      path());
    }
    // Read before the move, as afterwards these would be measured through the new parent.
    const Vec3 place = position(), scale = worldScale();
    const Quaternion turn = rotation();
    Node* const before = parent_;
    putUnder(parent, takeOut());
    if (keepWorldPlace) {
        const Vec3 outer = parent ? parent->worldScale() : Vec3{1, 1, 1};
        localScale_ = {scaleInside(scale.x, outer.x, localScale_.x),
                       scaleInside(scale.y, outer.y, localScale_.y),
                       scaleInside(scale.z, outer.z, localScale_.z)};
        setRotation(turn);
        setPosition(place);
    }
    // Without `keepWorldPlace` nothing so far has dropped the transform computed under the old
    // parent.
    forgetPlace();
    if (rectangle_) rectangle_->refresh();
    refreshActive();
    if (before && before != parent_) before->tellChildrenChanged();
    if (parent_) parent_->tellChildrenChanged();
}

std::vector<Node*> Node::children() const {
    std::vector<Node*> children;
    children.reserve(children_.size());
    for (const auto& child : children_) children.push_back(child.get());
    return children;
}

Node* Node::find(std::string_view path) const {
    const std::size_t slash = path.find('/');
    for (const auto& child : children_) {
        if (child->name_ != path.substr(0, slash)) continue;
        Node* found = slash == path.npos ? child.get() : child->find(path.substr(slash + 1));
        // With two children named "Row", "Row/Icon" still finds the icon of the second when the
        // first has none.
        if (found) return found;
    }
    return nullptr;
}

int Node::siblingIndex() const {
    const Nodes& all = siblings();
    const auto place =
        std::find_if(all.begin(), all.end(), [this](const auto& node) { return node.get() == this; });
    return static_cast<int>(place - all.begin());
}

void Node::setSiblingIndex(int index) {
    Nodes& all = siblings();
    std::unique_ptr<Node> self = takeOut();
    // The index counts without the node itself: in A, B, C, index 1 for A gives B, A, C. One that
    // is too large means the end, which `setAsLastSibling` relies on.
    all.insert(all.begin() + std::clamp<std::ptrdiff_t>(index, 0, std::ssize(all)), std::move(self));
    if (parent_) parent_->tellChildrenChanged();
}

void Node::setAsLastSibling() {
    setSiblingIndex(static_cast<int>(siblings().size()));
}

bool Node::isChildOf(const Node& ancestor) const {
    for (const Node* node = this; node; node = node->parent_) {
        if (node == &ancestor) return true;
    }
    return false;
}

// Activity and end

void Node::setActive(bool active) {
    if (selfActive_ == active) return;
    selfActive_ = active;
    refreshActive();
}

void Node::refreshActive() {
    if (!refreshFlags()) return;
    runSwitchHooks();
    if (parent_) parent_->tellChildrenChanged();
}

void Node::tellChildrenChanged() {
    if (!active_) return;
    for (Component* component : components()) {
        if (component->isActive()) component->run("childrenChanged", &Component::childrenChanged);
    }
}

bool Node::refreshFlags() {
    const bool active = inScene_ && selfActive_ && !ending_ && (!parent_ || parent_->active_);
    if (active == active_) return false;
    active_ = active;
    // Children read this node's new flag, so it is set first. One that is switched off itself
    // doesn't change, and its branch is left alone.
    for (const auto& child : children_) child->refreshFlags();
    return true;
}

void Node::setInScene(bool inScene) {
    if (inScene_ == inScene) return;
    inScene_ = inScene;
    for (const auto& child : children_) child->setInScene(inScene);
}

void Node::runSwitchHooks() {
    // Over copies: hooks may add, move and destroy. Memory waits for the frame's end, so the pointers stay
    // good.
    for (Component* component : components()) {
        if (component->node_ == this) component->refreshActive();
    }
    for (Node* child : children()) {
        // An earlier hook may have moved the child elsewhere or destroyed it, which clears its
        // `parent_`.
        if (child->parent_ == this) child->runSwitchHooks();
    }
}

void Node::destroy() {
    if (ending_) return;
    if (!parent_ && !inScene_) throw Error::invalidOperation("A template is freed by its owner: " + name_);
    // Set first: it makes `refreshFlags` switch the branch off, and a hook that calls `destroy`
    // again returns at once.
    ending_ = true;
    refreshActive();
    runDestroyedHooks();
    // Comes after the hooks, so that references to the branch are ended only when those have run.
    endBranch();
    Scene::current().destroyedNodes_.push_back(takeOut());
    parent_ = nullptr;
}

void Node::runDestroyedHooks() {
    for (Component* component : components()) {
        if (!component->ending_) {
            component->ending_ = true;
            component->finish();
        }
    }
    for (Node* child : children()) {
        if (child->parent_ == this && !child->ending_) {
            child->ending_ = true;
            child->runDestroyedHooks();
        }
    }
}

void Node::endBranch() {
    // Needed for children too, as a hook may have added some that `runDestroyedHooks`, working on
    // a copy, hasn't seen.
    ending_ = true;
    endReferences();
    for (const auto& component : components_) component->endReferences();
    for (const auto& child : children_) child->endBranch();
}

// Components

Component& Node::add(const TypeInfo& type) {
    std::unique_ptr<Object> made = type.make();
    auto* component = dynamic_cast<Component*>(made.get());
    if (!component)
        throw Error::argument("type", std::string(type.name()) + " is no component that can be made.");
    // Given up only once the cast has succeeded; until then `made` frees an object that is no
    // component.
    made.release();
    return add(std::unique_ptr<Component>(component));
}

Component& Node::add(std::unique_ptr<Component> component) {
    if (ending_) throw Error::invalidOperation("The node is destroyed: " + name_);
    Component& added = *component;
    added.node_ = this;
    if (auto* rectangle = dynamic_cast<RectTransform*>(component.get())) {
        if (rectangle_) throw Error::invalidOperation("The node is a rectangle already: " + path());
        rectangle_ = rectangle;
    }
    components_.push_back(std::move(component));
    // Waits for `push_back`, so that the node owns the rectangle when `attached` runs.
    if (rectangle_ == &added) rectangle_->attached();
    if (active_) added.refreshActive();
    return added;
}

std::vector<Component*> Node::components() const {
    std::vector<Component*> components;
    components.reserve(components_.size());
    for (const auto& component : components_) components.push_back(component.get());
    return components;
}

void Node::release(Component& component) {
    const auto place = std::find_if(components_.begin(), components_.end(),
                                    [&](const auto& held) { return held.get() == &component; });
    if (rectangle_ == &component) rectangle_ = nullptr;
    // The component must be one of this node's. The scene takes over its memory, so pointers in a
    // running loop stay good.
    Scene::current().destroyedComponents_.push_back(std::move(*place));
    components_.erase(place);
}

// Pose

void Node::forgetPlace() {
    if (!placeKnown_) return;  // then no child knows its place either
    placeKnown_ = false;
    for (const auto& child : children_) child->forgetPlace();
}

void Node::setLocalPosition(Vec3 position) {
    localPosition_ = position;
    forgetPlace();
    if (rectangle_) rectangle_->nodeMoved();
}

void Node::setLocalRotation(Quaternion rotation) {
    localRotation_ = rotation;
    forgetPlace();
}

void Node::setLocalScale(Vec3 scale) {
    localScale_ = scale;
    forgetPlace();
}

const Transform3& Node::toWorld() const {
    if (!placeKnown_) {
        if (parent_ && localRotation_ == Quaternion()) {
            // The common case, without building a transform of its own.
            const Transform3& outer = parent_->toWorld();
            // If the parent's axes have length 2, a local scale of 3 and an x of 1 give axes of
            // length 6 and an origin 2 away from the parent's.
            toWorld_ = {outer.axisX * localScale_.x, outer.axisY * localScale_.y, outer.axisZ * localScale_.z,
                        outer.apply(localPosition_)};
        } else {
            const Transform3 local = Transform3::of(localPosition_, localRotation_, localScale_);
            toWorld_ = parent_ ? parent_->toWorld() * local : local;
        }
        // The parent has been asked first, so a node that knows its place has ancestors that know
        // theirs; `forgetPlace` stops early because of that.
        placeKnown_ = true;
    }
    return toWorld_;
}

Vec3 Node::position() const {
    return toWorld().origin;
}

void Node::setPosition(Vec3 position) {
    setLocalPosition(parent_ ? parent_->worldToLocal(position) : position);
}

Quaternion Node::rotation() const {
    return parent_ ? parent_->rotation() * localRotation_ : localRotation_;
}

void Node::setRotation(Quaternion rotation) {
    // Takes out the parent's turn, so that `rotation()`, parent times local, comes to the wanted
    // one again.
    setLocalRotation(parent_ ? parent_->rotation().inverse() * rotation : rotation);
}

Vec3 Node::worldScale() const {
    return parent_ ? parent_->worldScale() * localScale_ : localScale_;
}

void Node::resetLocalPose(Vec3 scale) {
    localRotation_ = {};
    localScale_ = scale;
    // Comes last, as it drops the kept transform for all three changes and tells the rectangle.
    setLocalPosition({});
}

}  // namespace engine
