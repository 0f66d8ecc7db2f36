/*
 * Reads JSON text into a tree of values, looks things up in it, changes it and writes it out. The
 * library's parser reports each piece to TreeBuilder, which keeps the unfinished containers on a
 * stack and hands the root over at the end. Lookups that fail return shared empty values, so
 * chains of them need no checks in between. Writing walks the tree and passes it to a JsonWriter.
 */
#include "engine/base/json.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/base/error.h"
#include "engine/base/json_writer.h"
#include "engine/base/text.h"

namespace engine {
namespace {

using Parser = nlohmann::json;

// Deeper texts are refused: reading, writing and destroying a tree take stack for each level.
constexpr std::size_t maxDepth = 256;

// Stands in for missing members and elements. The lookups return references, so it has to outlive
// every call.
const Json nothing;

// Builds the tree from the parser's calls.
class TreeBuilder {
public:
    // Returning false from one of these calls stops the parser and makes sax_parse() return false.
    bool null() { return put({}); }
    bool boolean(bool value) { return put(value); }
    bool number_integer(std::int64_t value) { return put(static_cast<long long>(value)); }
    bool number_unsigned(std::uint64_t value) {
        // Whole numbers above INT64_MAX don't fit the integer kind and become doubles, which
        // rounds them to about 16 digits.
        return value > INT64_MAX ? put(static_cast<double>(value)) : put(static_cast<long long>(value));
    }
    bool number_float(double value, const std::string&) { return put(value); }
    bool string(std::string& value) { return put(std::move(value)); }
    // The parser's interface asks for this one, but JSON text has no binary values.
    bool binary(std::vector<std::uint8_t>&) { return false; }
    bool key(std::string& name) {
        // Kept in the slot of the innermost object until its value is complete, which may be a
        // whole subtree later.
        names_.back() = std::move(name);
        return true;
    }
    bool start_object(std::size_t) { return open(Json::object()); }
    bool start_array(std::size_t) { return open(Json::array()); }
    bool end_object() { return close(); }
    bool end_array() { return close(); }
    bool parse_error(std::size_t position, const std::string&, const nlohmann::detail::exception& error) {
        position_ = position;
        problem_ = error.what();
        // "[json.exception.parse_error.101] parse error at line 1, column 2: ..."
        const std::size_t detail = problem_.find(": ");
        // Drops the library's prefix up to the first ": ", since error() puts its own line and
        // column in front.
        problem_ = problem_.substr(detail == std::string::npos ? problem_.find("] ") + 2 : detail + 2);
        return false;
    }

    Json take() { return std::move(root_); }
    Error error(std::string_view text) const {
        const std::string_view before = text.substr(0, std::min(position_, text.size()));
        const auto line = 1 + std::count(before.begin(), before.end(), '\n');
        const std::size_t lineStart = before.rfind('\n') + 1;  // 0 without one
        return Error(ErrorKind::Format, "JSON line " + std::to_string(line) + ", column " +
                                            std::to_string(before.size() - lineStart) + ": " + problem_);
    }

private:
    bool open(Json value) {
        // 256 containers may be open at once; the next one ends the parsing.
        if (open_.size() == maxDepth) {
            problem_ = "nested too deeply";
            return false;
        }
        open_.push_back(std::move(value));
        // Arrays get an unused slot too, so that both stacks have the same height and
        // names_.back() belongs to open_.back().
        names_.emplace_back();
        return true;
    }
    bool close() {
        // The container must leave the stack before put() runs, or it would be put into itself.
        // Popping its name slot uncovers the parent's, which still holds the name for this value.
        Json value = std::move(open_.back());
        open_.pop_back();
        names_.pop_back();
        return put(std::move(value));
    }
    bool put(Json value) {
        if (open_.empty()) {
            root_ = std::move(value);
        } else if (open_.back().isArray()) {
            open_.back().add(std::move(value));
        } else {
            // Adds without searching, so names that occur twice are both kept, in their order. The
            // moved name is replaced by the next key().
            open_.back().append(std::move(names_.back()), std::move(value));
        }
        return true;
    }

    Json root_;
    // Containers begun but not ended, the outermost first.
    std::vector<Json> open_;
    std::vector<std::string> names_;
    std::string problem_;
    std::size_t position_ = 0;
};

// Cuts off the fraction, so -3.7 gives -3. Casting a double outside the range of the integer would
// be undefined, hence the tests before it.
std::int64_t saturated(double value) {
    if (std::isnan(value)) return 0;
    // This bound is 2^63, one more than INT64_MAX, which a double can't hold exactly. The lower
    // bound does fit, so only values below it are cut.
    if (value >= 9223372036854775808.0) return INT64_MAX;
    if (value < -9223372036854775808.0) return INT64_MIN;
    return static_cast<std::int64_t>(value);
}

// Calls itself for each element and member, so the stack it takes grows with the depth of the
// tree.
void writeTo(JsonWriter& writer, const Json& value) {
    switch (value.kind()) {
        case Json::Kind::Null:
            writer.null();
            break;
        case Json::Kind::Flag:
            writer.flag(value.flag());
            break;
        case Json::Kind::Integer:
            writer.integer(value.integer());
            break;
        case Json::Kind::Number:
            writer.number(value.number());
            break;
        case Json::Kind::Text:
            writer.text(*value.textIf());
            break;
        case Json::Kind::Array:
            writer.beginArray();
            for (const Json& element : value.elements()) writeTo(writer, element);
            writer.endArray();
            break;
        case Json::Kind::Object:
            writer.beginObject();
            for (const Json::Member& member : value.members()) {
                writer.name(member.first);
                writeTo(writer, member.second);
            }
            writer.endObject();
            break;
    }
}

}  // namespace

Json Json::parse(std::string_view text) {
    TreeBuilder builder;
    // Text left over after the value also counts as an error.
    if (!Parser::sax_parse(text.begin(), text.end(), &builder)) throw builder.error(text);
    return builder.take();
}

Json Json::parseWithComments(std::string_view text) {
    TreeBuilder builder;
    // The last two arguments refuse text after the value and skip comments.
    const bool isRead = Parser::sax_parse(text.begin(), text.end(), &builder,
                                          nlohmann::json::input_format_t::json, true, true);
    if (!isRead) throw builder.error(text);
    return builder.take();
}

std::optional<Json> Json::tryParse(std::string_view text) {
    TreeBuilder builder;
    if (!Parser::sax_parse(text.begin(), text.end(), &builder)) return std::nullopt;
    return builder.take();
}

bool Json::flag(bool fallback) const {
    if (const bool* value = std::get_if<bool>(&value_)) return *value;
    const std::string* kept = textIf();
    // Numbers don't count as flags: a 1 kept as a number gives the fallback.
    return kept ? parseBool(*kept).value_or(fallback) : fallback;
}

std::int64_t Json::integer(std::int64_t fallback) const {
    if (const std::int64_t* value = std::get_if<std::int64_t>(&value_)) return *value;
    if (const double* value = std::get_if<double>(&value_)) return saturated(*value);
    if (const std::string* kept = textIf()) {
        // Tried before the double, so that long numbers keep all their digits: 9007199254740993
        // would lose its last one there.
        if (const auto value = parseInt64(*kept)) return *value;
        if (const auto value = parseDouble(*kept)) return saturated(*value);
    }
    return fallback;
}

double Json::number(double fallback) const {
    // Integers beyond 2^53 may be rounded here.
    if (const std::int64_t* value = std::get_if<std::int64_t>(&value_)) return static_cast<double>(*value);
    if (const double* value = std::get_if<double>(&value_)) return *value;
    if (const std::string* kept = textIf()) return parseDouble(*kept).value_or(fallback);
    return fallback;
}

std::string Json::text(std::string_view fallback) const {
    const std::string* value = textIf();
    return value ? *value : std::string(fallback);
}

std::size_t Json::size() const {
    return isObject() ? members().size() : elements().size();
}

const Json::Array& Json::elements() const& {
    // Static, so that the returned reference stays valid after the call.
    static const Array none;
    const Array* array = std::get_if<Array>(&value_);
    return array ? *array : none;
}

const Json::Members& Json::members() const& {
    static const Members none;
    const Members* members = std::get_if<Members>(&value_);
    return members ? *members : none;
}

const Json* Json::find(std::string_view key) const {
    const Members& all = members();
    // From the end: where a name stands twice, the last one counts.
    const auto found =
        std::find_if(all.rbegin(), all.rend(), [&](const Member& m) { return m.first == key; });
    // Points into the vector of members, so adding or removing members can make it invalid.
    return found == all.rend() ? nullptr : &found->second;
}

const Json& Json::operator[](std::string_view key) const& {
    const Json* found = find(key);
    return found ? *found : nothing;
}

const Json& Json::operator[](std::size_t index) const& {
    // A negative index arrives here as a huge number and so gives null as well.
    return index < elements().size() ? elements()[index] : nothing;
}

Json& Json::set(std::string_view key, Json value) {
    // Where a name stands twice, this replaces the last one, which is also the one that find()
    // sees.
    member(key) = std::move(value);
    return *this;
}

Json& Json::member(std::string_view key) {
    // The cast only takes back the const that find() added; this object itself isn't const here.
    if (const Json* found = find(key)) return const_cast<Json&>(*found);
    return append(std::string(key), {});
}

Json& Json::append(std::string key, Json value) {
    if (isNull()) value_ = Members();
    Members* members = std::get_if<Members>(&value_);
    if (!members) throw Error::invalidOperation("The JSON value isn't an object.");
    // The reference holds until the next member is added, since the vector may then move its
    // contents. Repeated names aren't noticed; set() and member() look first.
    return members->emplace_back(std::move(key), std::move(value)).second;
}

Json& Json::add(Json value) {
    // Done before the kind is tested, so a default value becomes an array with its first element.
    if (isNull()) value_ = Array();
    Array* array = std::get_if<Array>(&value_);
    if (!array) throw Error::invalidOperation("The JSON value isn't an array.");
    return array->emplace_back(std::move(value));
}

void Json::remove(std::string_view key) {
    if (Members* members = std::get_if<Members>(&value_)) {
        // Removes every member of that name; taking out only the last would bring an earlier one
        // back to light. Values that aren't objects stay as they are.
        std::erase_if(*members, [&](const Member& member) { return member.first == key; });
    }
}

std::string Json::write(int indent) const {
    JsonWriter writer(indent);
    writeTo(writer, *this);
    return writer.take();
}

void Json::write(JsonWriter& writer) const {
    // Writes into a document that the caller has begun, so the layout is that of its writer.
    writeTo(writer, *this);
}

}  // namespace engine
