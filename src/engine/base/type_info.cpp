/*
 * Answers questions about type tables by walking from a type up through its bases, and keeps the
 * registry that finds types by name. Types are compared by address, since each has a single table.
 * The nearest class wins in every search, so a derived type can replace a field, an operation or a
 * mark of its base.
 */
#include "engine/base/type_info.h"

#include "engine/base/error.h"

namespace engine {
namespace {

template <class Entry>
const Entry* findNamed(const std::vector<Entry>& entries, std::string_view name) {
    // With two entries of one name, the first wins.
    for (const Entry& entry : entries) {
        if (entry.name == name) return &entry;
    }
    return nullptr;
}

}  // namespace

bool TypeInfo::is(const TypeInfo& other) const {
    for (const TypeInfo* type = this; type; type = type->base_) {
        if (type == &other) return true;
    }
    return false;
}

const FieldInfo* TypeInfo::findField(std::string_view name) const {
    for (const TypeInfo* type = this; type; type = type->base_) {
        if (const FieldInfo* field = findNamed(type->fields_, name)) return field;
    }
    return nullptr;
}

const OperationInfo* TypeInfo::findOperation(std::string_view name) const {
    for (const TypeInfo* type = this; type; type = type->base_) {
        if (const OperationInfo* operation = findNamed(type->operations_, name)) return operation;
    }
    return nullptr;
}

std::optional<std::string_view> TypeInfo::mark(std::string_view name) const {
    for (const TypeInfo* type = this; type; type = type->base_) {
        for (const auto& [key, value] : type->marks_) {
            if (key == name) return value;
        }
    }
    return std::nullopt;
}

void TypeRegistry::add(const TypeInfo& type) {
    // Both containers hold pointers, and the key is a view into the type's own name, so the table
    // must outlive the registry. emplace leaves an existing entry alone: adding the same type
    // twice changes nothing.
    const auto [entry, isNew] = byName_.emplace(type.name(), &type);
    if (isNew) {
        types_.push_back(&type);
    } else if (entry->second != &type) {
        throw Error(ErrorKind::DuplicateKey, "Two types have the same name.", std::string(type.name()));
    }
}

const TypeInfo* TypeRegistry::find(std::string_view name) const {
    const auto found = byName_.find(name);
    return found == byName_.end() ? nullptr : found->second;
}

std::vector<const TypeInfo*> TypeRegistry::derivedFrom(const TypeInfo& base) const {
    std::vector<const TypeInfo*> found;
    // In the order of adding, with `base` itself if it was added. Types that can't be made are
    // among them.
    for (const TypeInfo* type : types_) {
        if (type->is(base)) found.push_back(type);
    }
    return found;
}

}  // namespace engine
