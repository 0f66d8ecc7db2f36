#pragma once

#include <string>
#include <string_view>

#include "engine/base/field_types.h"
#include "engine/base/json.h"

// Records as JSON text: whatever a table of type facts describes, and arrays of it.
//
//     ChunkRecord chunk = fromJson<ChunkRecord>(text);
//     auto chunks = fromJson<std::vector<ChunkRecord>>("[{\"id\":1},{\"id\":2}]");
//     overlayJson(chunk, "{\"id\":3}");                 // only `id` changes
//     std::string kept = toJson(chunk);                 // equal records give equal text
//
// Members have the fields' names, in exact case. Unknown ones are ignored, and what the text leaves out keeps
// its value. A member that doesn't fit its field is logged and left out. Enums are written as numbers.

namespace engine {

// For code that knows the type only by its kind; see below.
void overlayJson(void* value, const FieldKind& kind, const Json& data, ReadContext* context = nullptr);
std::string toJson(const void* value, const FieldKind& kind, RecordStyle style);

// `Data` is a text or a Json. A text that isn't JSON, or is of another kind than the value, is an error of
// the kind Format. A context hears of members that don't fit; without one they are logged.
template <class T, class Data>
void overlayJson(T& value, const Data& data, ReadContext* context = nullptr) {
    if constexpr (std::is_convertible_v<const Data&, std::string_view>) {
        overlayJson(&value, kindOf<T>(), Json::parse(data), context);
    } else {
        overlayJson(&value, kindOf<T>(), data, context);
    }
}

template <class T, class Data>
T fromJson(const Data& data, ReadContext* context = nullptr) {
    T value{};
    overlayJson(value, data, context);
    return value;
}

// Without white space, in declared order. The style decides whether a missing text is "" (`Simple`) or null.
template <class T>
std::string toJson(const T& value, RecordStyle style = RecordStyle::Simple) {
    return toJson(&value, kindOf<T>(), style);
}

template <class T>
Json toJsonTree(const T& value, RecordStyle style = RecordStyle::Simple) {
    return Json::parse(toJson(value, style));
}

}  // namespace engine
