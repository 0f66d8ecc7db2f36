#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/node.h"

namespace engine {

// The tree of nodes that is running; each session has one. It can be replaced by loading another scene,
// which keeps the roots that ask for it.
class Scene {
public:
    static Scene& current();
    Scene();
    Scene(const Scene&) = delete;
    ~Scene();

    std::vector<Node*> roots() const;
    // A root's name, or a path that begins with it.
    Node* find(std::string_view path) const;
    // Active nodes only, depth first.
    Node* findWithTag(std::string_view tag) const;
    template <class T>
    T* find(bool includeInactive = false) const {
        for (const auto& root : roots_) {
            if (T* found = root->getInChildren<T>(includeInactive)) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> findAll(bool includeInactive = false) const {
        std::vector<T*> found;
        for (const auto& root : roots_) root->collectInChildren(found, includeInactive);
        return found;
    }

    // Replaces everything but the kept nodes by the tree of content/scenes/<name>.json, at the next frame's
    // start. When that can't be read, the present scene stays.
    void load(std::string name) { nextName_ = std::move(name); }
    // Of the scene that was loaded last.
    const std::string& name() const { return name_; }
    // The node becomes a root that stays when another scene is loaded.
    void keep(Node& node);
    void finishLoading();

    // Frees what was destroyed since the last call. The main loop calls it at each frame's end.
    void freeDestroyed();
    // Destroys all nodes, the newest root first.
    void clear();

private:
    friend class Node;

    std::vector<std::unique_ptr<Node>> roots_;
    std::vector<std::unique_ptr<Node>> destroyedNodes_;
    std::vector<std::unique_ptr<Component>> destroyedComponents_;
    std::vector<Ref<Node>> kept_;
    std::string name_, nextName_;
    CancelRegistration sessionEnd_;
};

}  // namespace engine
