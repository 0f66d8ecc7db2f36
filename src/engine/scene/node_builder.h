#pragma once

#include <memory>
#include <string>

#include "engine/scene/node.h"

namespace engine {

// Makes branches outside of the scene and puts them into it whole, so that fields and links stand before any
// hook runs. Inside a branch, the ordinary operations of nodes serve.
class NodeBuilder {
public:
    static std::unique_ptr<Node> make(std::string name);
    // Frees a node of a branch; no hook has run or runs.
    static void drop(Node& node);
    // Fields of the node's rectangle were written directly.
    static void refreshRectangle(Node& node);
    // Under a node, or at the scene's root. `runHooks` follows when its place is right.
    static Node& place(std::unique_ptr<Node> branch, Node* parent);
    static void runHooks(Node& placed);

    // How many Refs there are into the branch.
    static int countReferences(const Node& branch);

    // With all components, their fields, and links inside the copy. Tells where the copy of `part` is.
    static std::unique_ptr<Node> copy(const Node& original, const Object* part = nullptr,
                                      Object** copyOfPart = nullptr);
};

}  // namespace engine
