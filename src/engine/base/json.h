#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

class JsonWriter;

// A JSON value. Objects keep the order of their members. Reading is tolerant: a missing member is null, a
// getter of another kind gives its fallback, and numbers and flags kept as text are read as such.
class Json {
public:
    using Array = std::vector<Json>;
    using Member = std::pair<std::string, Json>;
    using Members = std::vector<Member>;
    enum class Kind { Null, Flag, Integer, Number, Text, Array, Object };

    Json() = default;
    Json(std::nullptr_t) {}
    Json(bool value) : value_(value) {}
    Json(int value) : value_(std::int64_t{value}) {}
    Json(unsigned value) : value_(std::int64_t{value}) {}
    Json(long value) : value_(std::int64_t{value}) {}
    Json(long long value) : value_(static_cast<std::int64_t>(value)) {}
    Json(double value) : value_(value) {}
    Json(const char* value) : value_(std::string(value)) {}
    Json(std::string value) : value_(std::move(value)) {}
    Json(std::string_view value) : value_(std::string(value)) {}
    Json(Array value) : value_(std::move(value)) {}
    Json(Members value) : value_(std::move(value)) {}
    static Json array() { return Json(Array()); }
    static Json object() { return Json(Members()); }

    // An error of the kind Format names line and column.
    static Json parse(std::string_view text);
    static std::optional<Json> tryParse(std::string_view text);
    // Also allows comments, // and /* */: for what people write by hand.
    static Json parseWithComments(std::string_view text);

    Kind kind() const { return static_cast<Kind>(value_.index()); }
    bool isNull() const { return kind() == Kind::Null; }
    bool isText() const { return kind() == Kind::Text; }
    bool isNumber() const { return kind() == Kind::Integer || kind() == Kind::Number; }
    bool isArray() const { return kind() == Kind::Array; }
    bool isObject() const { return kind() == Kind::Object; }

    bool flag(bool fallback = false) const;
    std::int64_t integer(std::int64_t fallback = 0) const;
    double number(double fallback = 0) const;
    std::string text(std::string_view fallback = {}) const;
    const std::string* textIf() const { return std::get_if<std::string>(&value_); }

    // Elements of an array or members of an object; empty for other kinds. What is taken from a temporary
    // value is a value of its own, so that loops over it are safe.
    std::size_t size() const;
    const Array& elements() const&;
    Array elements() && { return std::as_const(*this).elements(); }
    const Members& members() const&;
    Members members() && { return std::as_const(*this).members(); }
    bool has(std::string_view key) const { return find(key) != nullptr; }
    const Json* find(std::string_view key) const;
    const Json& operator[](std::string_view key) const&;  // null when missing
    const Json& operator[](std::size_t index) const&;     // null when missing
    const Json& operator[](const char* key) const& { return (*this)[std::string_view(key)]; }
    const Json& operator[](int index) const& { return (*this)[static_cast<std::size_t>(index)]; }
    template <class Key>
    Json operator[](Key key) && {
        return std::as_const(*this)[key];
    }

    // These make an object or array of a null value; on another kind they raise an error.
    Json& set(std::string_view key, Json value);
    Json& member(std::string_view key);         // made when missing
    Json& append(std::string key, Json value);  // without looking for the key
    Json& add(Json value);
    void remove(std::string_view key);

    // Without white space, or with `indent` blanks for each level.
    std::string write(int indent = -1) const;
    void write(JsonWriter& writer) const;
    bool operator==(const Json&) const = default;

private:
    std::variant<std::monostate, bool, std::int64_t, double, std::string, Array, Members> value_;
};

}  // namespace engine
