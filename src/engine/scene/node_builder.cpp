/*
 * Copies branches of nodes outside of the scene and puts them into it in steps: copy, place, run
 * the hooks. BranchCopy first makes the nodes and components and notes which copy belongs to which
 * original, then writes the components' fields with links turned to the copies. The instantiate
 * functions set a wanted world place before the hooks run, so that these find fields, links and
 * place finished.
 */
#include "engine/scene/node_builder.h"

#include <typeinfo>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/field_kind.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene.h"

namespace engine {
namespace {

class BranchCopy final : public CopyContext {
public:
    explicit BranchCopy(const Node& original) : root_(NodeBuilder::make(original.name())) {
        copyNode(original, *root_);
        // Fields wait until the whole tree is made: a component may link to one further on in the
        // branch, whose copy must be in `copies_` by then.
        for (const auto& [from, to] : components_) {
            copyFields(from->type(), DescribedObject::of(*const_cast<Component*>(from)),
                       DescribedObject::of(*to), *this);
        }
        // The fields were written past the setters, so rectangles worked out earlier no longer fit
        // them.
        refreshRectangles(*root_);
    }

    // Links to what was copied lead to the copy. Links out of the branch, or to a component that
    // was left out, keep the original; null stays null.
    Object* counterpart(Object* original) override {
        const auto copy = copies_.find(original);
        return copy == copies_.end() ? original : copy->second;
    }
    std::unique_ptr<Node> take() { return std::move(root_); }

private:
    void copyNode(const Node& from, Node& to) {
        copies_[&from] = &to;
        to.setTag(from.tag());
        to.setActive(from.isSelfActive());
        to.setLocalPosition(from.localPosition());
        to.setLocalRotation(from.localRotation());
        to.setLocalScale(from.localScale());
        for (const Component* component : from.components()) copyComponent(*component, to);
        for (const Node* child : from.children()) copyNode(*child, Node::create(child->name(), &to));
    }

    void copyComponent(const Component& from, Node& to) {
        std::unique_ptr<Object> made = from.type().make();
        Object* madeObject = made.get();
        // A class without type facts of its own reports those of a base, and `make` then returns a
        // base object. Comparing the exact types notices this; the component is left out and the
        // rest of the branch is still copied.
        if (!madeObject || typeid(*madeObject) != typeid(from)) {
            logError("Components without type facts of their own can't be copied: " + classNameOf(from) +
                     " on " + from.node().path());
            return;
        }
        auto& copy = to.add(std::unique_ptr<Component>(dynamic_cast<Component*>(made.release())));
        copies_[&from] = &copy;
        components_.emplace_back(&from, &copy);
    }

    // Parents come first, since a rectangle is measured against its parent's. The walk visits the
    // nodes itself because RectTransform::refresh stops where a rectangle stays the same, although
    // fields further down were rewritten too.
    static void refreshRectangles(Node& node) {
        NodeBuilder::refreshRectangle(node);
        for (Node* child : node.children()) refreshRectangles(*child);
    }

    std::unique_ptr<Node> root_;
    std::unordered_map<const Object*, Object*> copies_;
    std::vector<std::pair<const Component*, Component*>> components_;
};

}  // namespace

std::unique_ptr<Node> NodeBuilder::make(std::string name) {
    return std::unique_ptr<Node>(new Node(std::move(name)));
}

void NodeBuilder::drop(Node& node) {
    node.takeOut();
}

void NodeBuilder::refreshRectangle(Node& node) {
    if (node.rectangle_) node.rectangle_->refresh();
}

Node& NodeBuilder::place(std::unique_ptr<Node> branch, Node* parent) {
    Node& placed = Node::putUnder(parent, std::move(branch));
    // Until now the branch's top had no parent to be measured against.
    refreshRectangle(placed);
    return placed;
}

void NodeBuilder::runHooks(Node& placed) {
    placed.refreshActive();
}

int NodeBuilder::countReferences(const Node& branch) {
    int count = branch.referenceCount();
    for (const Component* component : branch.components()) count += component->referenceCount();
    for (const Node* child : branch.children()) count += countReferences(*child);
    return count;
}

std::unique_ptr<Node> NodeBuilder::copy(const Node& original, const Object* part, Object** copyOfPart) {
    BranchCopy copy(original);
    // Yields `part` itself when it has no copy, which is how instantiateComponent notices failure.
    // `copyOfPart` must not be null when `part` is given.
    if (part) *copyOfPart = copy.counterpart(const_cast<Object*>(part));
    return copy.take();
}

Node& instantiate(const Node& original, Node* parent, bool keepWorldPlace) {
    if (!keepWorldPlace) {
        Node& copy = NodeBuilder::place(NodeBuilder::copy(original), parent);
        NodeBuilder::runHooks(copy);
        return copy;
    }
    // At the root, local and world values are the same; setParent then keeps the world place by
    // default. An original at world x 5, put under an unturned, unscaled parent at x 2, ends at
    // local x 3.
    Node& copy = NodeBuilder::place(NodeBuilder::copy(original), nullptr);
    copy.setLocalScale(original.worldScale());
    copy.setRotation(original.rotation());
    copy.setPosition(original.position());
    parent ? copy.setParent(parent) : NodeBuilder::runHooks(copy);
    return copy;
}

Node& instantiate(const Node& original, Vec3 position, Quaternion rotation, Node* parent) {
    Node& copy = NodeBuilder::place(NodeBuilder::copy(original), parent);
    // These are world values, so the parent has to be in place before they are set.
    copy.setRotation(rotation);
    copy.setPosition(position);
    NodeBuilder::runHooks(copy);
    return copy;
}

Component& instantiateComponent(const Component& original, Node* parent) {
    Object* copied = nullptr;
    Node& copy = NodeBuilder::place(NodeBuilder::copy(original.node(), &original, &copied), parent);
    auto* component = dynamic_cast<Component*>(copied);
    if (!component || component == &original) {
        copy.destroy();
        throw Error::argument("original", "The component can't be copied.");
    }
    NodeBuilder::runHooks(copy);
    return *component;
}

}  // namespace engine
