/*
 * Keeps the running roots and frees nodes in two steps: what is destroyed waits in lists until
 * freeDestroyed lets go of it, so pointers in use during a frame stay good. Loading is put off in
 * the same way. A call to load notes only the name, and finishLoading later reads the branch,
 * destroys the roots that aren't kept and places the new one. The end of the session clears
 * everything through the callback set in the constructor.
 */
#include "engine/scene/scene.h"

#include <algorithm>
#include <utility>

#include "engine/base/session.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/node_builder.h"
#include "engine/scene/scene_reader.h"

namespace engine {
namespace {

Node* activeWithTag(const Node& node, std::string_view tag) {
    // An inactive node hides its whole subtree from the search.
    if (!node.isActive()) return nullptr;
    if (node.tag() == tag) return const_cast<Node*>(&node);
    for (int i = 0; i < node.childCount(); ++i) {
        if (Node* found = activeWithTag(*node.child(i), tag)) return found;
    }
    return nullptr;
}

}  // namespace

Scene& Scene::current() {
    return Session::current().get<Scene>();
}

Scene::Scene() {
    // The loop is there as long as the nodes are.
    MainLoop::current();
    sessionEnd_ = Session::current().token().onCancel([this] { clear(); });
}

Scene::~Scene() = default;

std::vector<Node*> Scene::roots() const {
    std::vector<Node*> roots;
    for (const auto& root : roots_) roots.push_back(root.get());
    return roots;
}

Node* Scene::find(std::string_view path) const {
    const std::size_t slash = path.find('/');
    for (const auto& root : roots_) {
        if (root->name() != path.substr(0, slash)) continue;
        // For "menu/play" the root must be called "menu", and "play" is looked for below it. Roots
        // can share a name, so a miss goes on to the next one.
        Node* found = slash == path.npos ? root.get() : root->find(path.substr(slash + 1));
        if (found) return found;
    }
    return nullptr;
}

Node* Scene::findWithTag(std::string_view tag) const {
    for (const auto& root : roots_) {
        if (Node* found = activeWithTag(*root, tag)) return found;
    }
    return nullptr;
}

void Scene::keep(Node& node) {
    // finishLoading compares only roots with kept_, so a node further down has to become one
    // first.
    if (node.parent()) node.setParent(nullptr);
    kept_.push_back(&node);
}

void Scene::finishLoading() {
    if (nextName_.empty()) return;
    // Emptied before reading, so a file that fails isn't tried again every frame, and a load asked
    // for by a hook below waits for the next call.
    const std::string name = std::exchange(nextName_, {});
    std::unique_ptr<Node> branch = readBranch("scenes/" + name);
    if (!branch) return;
    // Goes through a copy of the list, because destroying a root changes roots_.
    for (Node* root : roots()) {
        if (std::find(kept_.begin(), kept_.end(), root) == kept_.end()) root->destroy();
    }
    name_ = name;
    NodeBuilder::runHooks(NodeBuilder::place(std::move(branch), nullptr));
}

void Scene::freeDestroyed() {
    if (destroyedNodes_.empty() && destroyedComponents_.empty()) return;
    MainLoop::current().hooks().dropEnded();
    // Freeing can destroy more, which then waits for the next call.
    const auto nodes = std::move(destroyedNodes_);
    // The locals go in reverse order at the end of the call: components first, then nodes.
    const auto components = std::move(destroyedComponents_);
    destroyedNodes_.clear();
    destroyedComponents_.clear();
}

void Scene::clear() {
    while (!roots_.empty()) roots_.back()->destroy();
    freeDestroyed();
}

}  // namespace engine
