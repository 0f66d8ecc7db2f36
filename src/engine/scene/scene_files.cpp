/*
 * Reads JSON files by name and keeps templates and data assets for the session, so that users of
 * one name share one object. Both go through findOrRead, which enters the name before it reads the
 * file and takes it out again on failure. A branch from readBranch isn't kept: each call reads the
 * file anew and hands the result to the caller. For a template, the count of references among its
 * own parts is stored right after reading, and releaseUnusedTemplates later compares the present
 * count with it.
 */
#include <map>
#include <set>

#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/files/paths.h"
#include "engine/scene/node_builder.h"
#include "engine/scene/reread.h"
#include "engine/scene/scene_data.h"
#include "engine/scene/scene_reader.h"

namespace engine {

ENGINE_DESCRIBE(DataAsset) {}

// What the session has read.
class SceneFiles {
public:
    std::map<std::string, std::unique_ptr<Node>> templates;
    // How often a template's parts refer to each other.
    std::map<const Node*, int> innerReferences;
    std::map<std::string, std::unique_ptr<DataAsset>> assets;

    static SceneFiles& current() { return Session::current().get<SceneFiles>(); }

    static std::unique_ptr<DataAsset> readAsset(const std::string& name) {
        std::unique_ptr<DataAsset> asset;
        guarded(name, [&] {
            Json data = read(name);
            const std::string typeName = data["type"].text();
            const TypeInfo* type = Session::current().get<TypeRegistry>().find(typeName);
            // Checked before anything is made, so the cast below can't fail and lose the released
            // object.
            if (!type || !type->is(DataAsset::staticType()) || !type->canMake()) {
                throw Error(ErrorKind::InvalidData, "No data asset has the type " + typeName);
            }
            // The type chooses the class and isn't one of its fields.
            data.remove("type");
            asset.reset(dynamic_cast<DataAsset*>(type->make().release()));
            asset->name_ = name;
            SceneReader(name).readObject(*type, DescribedObject::of(*asset), data);
            asset->loaded();
        });
        return asset;
    }

    static Json read(const std::string& name) {
        return Json::parseWithComments(Paths::current().readShipped(name + ".json"));
    }
};

// What can't be read is asked for again the next time: its file may have come meanwhile.
template <class T, class TRead>
T* findOrRead(std::map<std::string, std::unique_ptr<T>>& known, const std::string& name, TRead read) {
    // The empty entry that stands there meanwhile ends circles of files that contain each other.
    const auto [entry, isNew] = known.try_emplace(name);
    // Reading can enter further names, but a map's entries stay where they are, so `entry` still
    // holds afterwards. If a has a child from b and b has a child from a, the inner request for a
    // finds the empty entry and gets null, which ends the circle.
    if (isNew) entry->second = read(name);
    T* const found = entry->second.get();
    // Only the call that made the entry removes it. An inner call that met it empty leaves it to
    // the outer one, which is still going to fill it.
    if (isNew && !found) known.erase(entry);
    return found;
}

std::unique_ptr<Node> readBranch(const std::string& name) {
    std::unique_ptr<Node> branch;
    guarded(name, [&] {
        const Json data = SceneFiles::read(name);
        branch = SceneReader(name).readBranch(data);
    });
    return branch;
}

Node* findTemplate(const std::string& name) {
    SceneFiles& files = SceneFiles::current();
    return findOrRead(files.templates, name, [&](const std::string& file) {
        std::unique_ptr<Node> branch = readBranch(file);
        // Nobody else knows it yet.
        if (branch) files.innerReferences[branch.get()] = NodeBuilder::countReferences(*branch);
        return branch;
    });
}

void releaseUnusedTemplates() {
    SceneFiles& files = SceneFiles::current();
    // Each that goes may have been the last to refer to others.
    while (std::erase_if(files.templates, [&](const auto& entry) {
        const Node* branch = entry.second.get();
        // An empty entry is still being read and stays. With 3 references among its own parts, a
        // count of 3 means that nobody outside refers to the template, while 4 means that somebody
        // does.
        if (!branch || NodeBuilder::countReferences(*branch) > files.innerReferences[branch]) return false;
        // The key is an address, which a later template could get again, so the count must go
        // along with its node.
        files.innerReferences.erase(branch);
        return true;
    })) {
    }
}

DataAsset* findDataAsset(const std::string& name) {
    return findOrRead(SceneFiles::current().assets, name, SceneFiles::readAsset);
}

// Fills the same object again, so pointers that findDataAsset gave out stay good. As `loaded` runs
// once more, it has to bear repeated calls.
void reread(DataAsset& asset) {
    guarded(asset.name(), [&] {
        Json data = SceneFiles::read(asset.name());
        data.remove("type");
        SceneReader(asset.name()).readObject(asset.type(), DescribedObject::of(asset), data);
        asset.loaded();
    });
}

}  // namespace engine
