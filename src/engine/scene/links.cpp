/*
 * Resolves the names in scene data to nodes, components and data assets. `findNear` and
 * `findBelow` walk the tree and offer candidates to a callback, whose refusal sends the search on;
 * `LinkKind::read` uses that to pass by nodes of the right name but the wrong type. Copying
 * involves no names: the target is exchanged for its counterpart.
 */
#include "engine/scene/links.h"

#include <algorithm>
#include <string>
#include <utility>

#include "engine/base/json.h"
#include "engine/base/json_writer.h"
#include "engine/scene/scene_data.h"

namespace engine {
namespace {

bool offerBranch(Node& branch, const Node* skipped, std::string_view name, std::string_view below,
                 const std::function<bool(Node&)>& accept) {
    // `findNear` has searched this branch in the round before.
    if (&branch == skipped) return false;
    if (branch.name() == name) {
        Node* meant = below.empty() ? &branch : branch.find(below);
        if (meant && accept(*meant)) return true;
    }
    // Reached also when the name fits but the rest of the path or `accept` doesn't, since a node
    // further down may bear the same name.
    for (int i = 0; i < branch.childCount(); ++i) {
        if (offerBranch(*branch.child(i), skipped, name, below, accept)) return true;
    }
    return false;
}

std::pair<std::string_view, std::string_view> splitPath(std::string_view path) {
    const std::size_t slash = std::min(path.find('/'), path.size());
    // "Panel/Title" gives "Panel" and "Title". For "Panel" the start is held at 5, the size, as
    // `substr` throws beyond it.
    return {path.substr(0, slash), path.substr(std::min(slash + 1, path.size()))};
}

}  // namespace

bool findNear(Node* from, std::string_view path, const std::function<bool(Node&)>& accept) {
    if (path.starts_with('@')) {
        Node* root = findTemplate(std::string(path.substr(1)));
        return root && accept(*root);
    }
    if (path == ".") return from && accept(*from);
    const auto [name, below] = splitPath(path);
    const Node* searched = nullptr;
    // Seen from a button in a panel, the button's branch comes first, then the panel with its
    // other children, and so on upwards. Without `from` nothing is offered.
    for (Node* around = from; around; around = around->parent()) {
        if (offerBranch(*around, searched, name, below, accept)) return true;
        searched = around;
    }
    return false;
}

bool findBelow(Node& branch, std::string_view path, const std::function<bool(Node&)>& accept) {
    const auto [name, below] = splitPath(path);
    return offerBranch(branch, nullptr, name, below, accept);
}

void LinkKind::read(void* field, const Json& data, ReadContext& context) const {
    if (data.isNull()) {
        link_.set(field, nullptr);
        return;
    }
    const std::string* name = data.textIf();
    auto* scene = dynamic_cast<SceneContext*>(&context);
    if (!name || !scene) {
        return context.report("expected the name of " + std::string(isAsset_ ? "a data asset" : "a node") +
                              ", found " + data.write());
    }
    if (name->empty()) {
        link_.set(field, nullptr);
    } else if (isAsset_) {
        DataAsset* asset = findDataAsset(*name);
        if (!asset || !link_.set(field, asset)) scene->warn("no data asset of that kind: " + *name);
    } else {
        const bool found = findNear(scene->node(), *name, [&](Node& node) {
            // `set` leaves the field alone when the type doesn't fit, so the node and then its
            // components can be tried in turn.
            if (link_.set(field, &node)) return true;
            for (Component* component : node.components()) {
                if (link_.set(field, component)) return true;
            }
            return false;
        });
        if (!found) scene->warn("no node or component of that kind: " + *name);
    }
}

void LinkKind::write(const void*, JsonWriter& writer, RecordStyle) const {
    writer.null();
}

void LinkKind::copy(const void* from, void* to, CopyContext& context) const {
    Object* target = link_.get(from);
    link_.set(to, target ? context.counterpart(target) : nullptr);
}

}  // namespace engine
