#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/links.h"
#include "engine/scene/node.h"

namespace engine {

class Json;

// The branch of a file, such as "ui/button" for content/ui/button.json. None when it can't be read, which is
// logged.
std::unique_ptr<Node> readBranch(const std::string& name);

// Turns the data of one file into a branch outside of the scene. First all nodes and components are made,
// then their fields are read, so that links find everything. A node with a mistake is left out; the log names
// file, node and field.
class SceneReader final : public SceneContext {
public:
    explicit SceneReader(std::string file) : file_(std::move(file)) {}
    // None when the root itself is left out.
    std::unique_ptr<Node> readBranch(const Json& data);
    void readObject(const TypeInfo& type, void* object, const Json& fields);

    void misfit(const std::string& place, const std::string& problem) override;
    void unknownMember(const std::string& place) override;
    void warn(const std::string& problem) override;
    Node* node() const override { return node_; }

private:
    struct Part {
        Component* component;
        const Json* fields;
    };

    std::unique_ptr<Node> makeNode(const Json& data, bool isInRectangle);
    void fill(Node& node, const Json& data);
    void readPose(Node& node, const Json& data);
    void readRectangle(Node& node, const Json& data);
    void readComponents(Node& node, std::string_view type, const Json& data);
    void readChanges(Node& node, const Json& data);
    void checkLinks(Component& component);
    template <class T>
    T readValue(const Json& data, std::string_view key, T value);
    std::string where(const std::string& place) const;

    std::string file_;
    Node* node_ = nullptr;  // being read
    std::vector<Part> parts_;
    std::vector<Ref<Node>> broken_;
};

}  // namespace engine
