#include "engine/scene/links.h"

#include <string>

#include "engine/base/json.h"
#include "engine/base/json_writer.h"
#include "engine/scene/scene_data.h"

namespace engine {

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
        const bool found = scene->findNode(*name, [&](Node& node) {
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
