#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/base/type_info.h"

namespace engine {

class Json;
class JsonWriter;
class Object;

// What reading knows beside the data: the place that it has reached, and what to do with data that doesn't
// fit. A reader that resolves links derives from it, and its own field kinds cast to it.
class ReadContext {
public:
    ReadContext() = default;
    ReadContext(const ReadContext&) = delete;
    virtual ~ReadContext() = default;

    // For field kinds: the data at the present place doesn't fit. The field keeps its value and reading goes
    // on.
    void report(const std::string& problem) { misfit(path(), problem); }

    // Logs a warning unless overridden.
    virtual void misfit(const std::string& place, const std::string& problem);
    // Told of each member that no field has; such members are ignored.
    virtual void unknownMember(const std::string& place) {}

    // "words[3].text"
    std::string path() const;

    // One step down into the data, for the time of its life.
    class Step {
    public:
        Step(ReadContext& context, std::string_view name) : Step(context, name, 0) {}
        Step(ReadContext& context, std::size_t index) : Step(context, {}, index) {}
        Step(const Step&) = delete;
        ~Step() { context_.last_ = outer_; }

    private:
        friend class ReadContext;
        Step(ReadContext& context, std::string_view name, std::size_t index)
            : context_(context), outer_(context.last_), name_(name), index_(index) {
            context.last_ = this;
        }
        ReadContext& context_;
        const Step* outer_;
        std::string_view name_;
        std::size_t index_;
    };

private:
    const Step* last_ = nullptr;
};

// What copying one object's fields to another knows of the objects around them.
class CopyContext {
public:
    virtual ~CopyContext() = default;
    // The copy that a link to `original` shall point to, or `original` itself.
    virtual Object* counterpart(Object* original) { return original; }
};

// How a text that is missing is written: as "", or as null.
enum class RecordStyle { Simple, Full };

// What a field of some type can do: be read from data, written and copied. One object serves all fields of a
// type.
class FieldKind {
public:
    virtual ~FieldKind() = default;
    // Data of another kind is reported and leaves the field as it is.
    virtual void read(void* field, const Json& data, ReadContext& context) const = 0;
    virtual void write(const void* field, JsonWriter& writer, RecordStyle style) const = 0;
    virtual void copy(const void* from, void* to, CopyContext& context) const = 0;

    // Whether null is a value of its own for the field, and how a missing one is written.
    virtual bool holdsNull() const { return false; }
    // Whether the field is a link that leads nowhere.
    virtual bool isLoose(const void* field) const { return false; }
    virtual void writeMissing(JsonWriter& writer, RecordStyle style) const;
};

// Read, write and copy everything that the table of `type` names, base fields first. `object` is what
// `DescribedObject::of` gives.
void readFields(const TypeInfo& type, void* object, const Json& members, ReadContext& context);
void writeFields(const TypeInfo& type, const void* object, JsonWriter& writer, RecordStyle style);
void copyFields(const TypeInfo& type, const void* from, void* to, CopyContext& context);

// The kind of a field is found by overload: `fieldKind(FieldType<T>())`. A layer adds its own types by
// declaring an overload in the namespace `engine` or in that of the type.
template <class T>
struct FieldType {
    using type = T;
};

}  // namespace engine
