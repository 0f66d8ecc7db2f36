#include <map>
#include <set>

#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/files/paths.h"
#include "engine/scene/node_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/scene/scene_reader.h"

namespace engine {

ENGINE_DESCRIBE(DataAsset) {}

// What the session has read. What couldn't be read stands there as none, so that each problem is logged once.
class SceneFiles {
public:
    std::map<std::string, std::unique_ptr<Node>> templates;
    std::map<std::string, std::unique_ptr<DataAsset>> assets;

    static SceneFiles& current() { return Session::current().get<SceneFiles>(); }

    static std::unique_ptr<DataAsset> readAsset(const std::string& name) {
        std::unique_ptr<DataAsset> asset;
        guarded(name, [&] {
            Json data = read(name);
            const std::string typeName = data["type"].text();
            const TypeInfo* type = Session::current().get<TypeRegistry>().find(typeName);
            if (!type || !type->is(DataAsset::staticType()) || !type->canMake()) {
                throw Error(ErrorKind::InvalidData, "No data asset has the type " + typeName);
            }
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

std::unique_ptr<Node> readBranch(const std::string& name) {
    std::unique_ptr<Node> branch;
    guarded(name, [&] {
        const Json data = SceneFiles::read(name);
        branch = SceneReader(name).readBranch(data);
    });
    return branch;
}

Node* findTemplate(const std::string& name) {
    auto& templates = SceneFiles::current().templates;
    // The empty entry that stands there meanwhile ends circles of templates that contain each other.
    const auto [entry, isNew] = templates.try_emplace(name);
    if (isNew) entry->second = readBranch(name);
    return entry->second.get();
}

void releaseUnusedTemplates() {
    auto& templates = SceneFiles::current().templates;
    // Each that goes may have been the last to refer to others.
    while (std::erase_if(templates, [](const auto& entry) {
        return entry.second && !NodeBuilder::isReferredTo(*entry.second);
    })) {
    }
}

DataAsset* findDataAsset(const std::string& name) {
    auto& assets = SceneFiles::current().assets;
    const auto [entry, isNew] = assets.try_emplace(name);
    if (isNew) entry->second = SceneFiles::readAsset(name);
    return entry->second.get();
}

}  // namespace engine
