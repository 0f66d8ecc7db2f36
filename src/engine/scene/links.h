#pragma once

#include <functional>
#include <string_view>
#include <type_traits>

#include "engine/base/field_kind.h"
#include "engine/base/ref.h"

namespace engine {

class DataAsset;
class Node;

// What reading scene data knows beside the fields.
class SceneContext : public ReadContext {
public:
    // The one that the fields belong to; none for data assets.
    virtual Node* node() const = 0;
    // Something named is missing: logged as a warning; the field stays empty.
    virtual void warn(const std::string& problem) = 0;
};

// Offers the nodes that `path` may mean, the nearest first, until one is accepted: those of the branch of
// `from`, then around its parent, up to the root. "." is `from` itself, "@ui/button" the template of a file.
bool findNear(Node* from, std::string_view path, const std::function<bool(Node&)>& accept);
// Only those of the branch.
bool findBelow(Node& branch, std::string_view path, const std::function<bool(Node&)>& accept);

// A link to a node, to a component (by its type, a base of it or an interface) or to a data asset. In data it
// is the name of the node or of the asset's file.
class LinkKind final : public FieldKind {
public:
    struct Operations {
        Object* (*get)(const void* link);
        // False when the object is of another type.
        bool (*set)(void* link, Object* object);
    };
    LinkKind(Operations link, bool isAsset) : link_(link), isAsset_(isAsset) {}
    void read(void* field, const Json& data, ReadContext& context) const override;
    void write(const void* field, JsonWriter& writer, RecordStyle style) const override;
    void copy(const void* from, void* to, CopyContext& context) const override;
    bool holdsNull() const override { return true; }
    bool isLoose(const void* field) const override { return !link_.get(field); }

private:
    Operations link_;
    bool isAsset_;
};

template <class T>
const FieldKind& fieldKind(FieldType<Ref<T>>) {
    static const LinkKind kind({[](const void* link) -> Object* {
                                    return dynamic_cast<Object*>(static_cast<const Ref<T>*>(link)->get());
                                },
                                [](void* link, Object* object) {
                                    T* target = dynamic_cast<T*>(object);
                                    if (target || !object) *static_cast<Ref<T>*>(link) = target;
                                    return target != nullptr;
                                }},
                               std::is_base_of_v<DataAsset, T>);
    return kind;
}

}  // namespace engine
