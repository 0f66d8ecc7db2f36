#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/cancel.h"
#include "engine/base/field_types.h"
#include "engine/base/task.h"

namespace Kestrova::Data {

// What every record of the configuration may carry. Records derive from it, describe their fields, and name
// their section with MARK("tag", "wordGame").
struct StructuredData {
    ENGINE_RECORD(StructuredData)
    std::int32_t vf = 0;
    std::string vh;
    std::int64_t ts = 0;
};

// The section that a record type is read from: its mark "tag", else its mark "FileName", else its name
// without "Config" or "Data" at the end.
std::string GetTag(const engine::TypeInfo& type);
template <class T>
std::string GetTag() {
    return GetTag(T::staticType());
}

// Asked for as a type: the section's bytes as they are.
struct RawData {
    std::string Bytes;
};

// The type of what is asked for, made known to code that isn't a template.
struct DataType {
    enum class Form { Record, Text, Bytes };
    DataType::Form Form = Form::Bytes;
    std::shared_ptr<void> (*Make)() = nullptr;
    const engine::FieldKind* Kind = nullptr;   // of records and lists of them
    const engine::TypeInfo* Record = nullptr;  // of single records

    template <class T>
    static DataType Of() {
        DataType type;
        type.Make = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        if constexpr (std::is_same_v<T, std::string>) {
            type.Form = Form::Text;
        } else if constexpr (!std::is_same_v<T, RawData>) {
            type.Form = Form::Record;
            type.Kind = &engine::kindOf<T>();
            if constexpr (requires { T::staticType(); }) type.Record = &T::staticType();
        }
        return type;
    }
};

namespace detail {

template <class T>
engine::Task<std::shared_ptr<T>> typed(engine::Task<std::shared_ptr<void>> reading) {
    co_return std::static_pointer_cast<T>(co_await reading);
}

}  // namespace detail

// Where records of configuration and content come from, each found by its tag.
//
//     const auto config = co_await provider.GetDataAsync<WordGameConfig>(token);
//
// T is a record, a std::string for the text, or RawData for the bytes. Every call gives an object of its own;
// none when the section holds null.
class IDataProvider {
public:
    virtual ~IDataProvider() = default;
    virtual engine::Task<std::shared_ptr<void>> ReadAsync(std::string tag, DataType type,
                                                          engine::CancelToken token) = 0;

    template <class T>
    engine::Task<std::shared_ptr<T>> GetDataAsync(std::string tag, engine::CancelToken token = {}) {
        return detail::typed<T>(ReadAsync(std::move(tag), DataType::Of<T>(), std::move(token)));
    }
    template <class T>
    engine::Task<std::shared_ptr<T>> GetDataAsync(engine::CancelToken token = {}) {
        return GetDataAsync<T>(GetTag<T>(), std::move(token));
    }
};

// Turns the bytes of a section into what was asked for.
using DataDeserializer = std::function<std::shared_ptr<void>(const std::string& bytes, const DataType& type)>;
std::shared_ptr<void> DeserializeJson(const std::string& bytes, const DataType& type);
// From a tag to the name of the section; an empty answer stands for the tag itself.
using DataRouter = std::function<std::string(const std::string& tag)>;

}  // namespace Kestrova::Data
