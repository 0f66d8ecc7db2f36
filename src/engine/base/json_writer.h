#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Writes JSON text piece by piece: members and elements follow each other, the writer sets commas, names and
// line breaks. Numbers are written in the invariant form, not-a-number and infinity as 0.
class JsonWriter {
public:
    // Without white space, or with `indent` blanks for each level.
    explicit JsonWriter(int indent = -1) : indent_(indent) {}

    void beginObject() { begin('{'); }
    void endObject() { end('}'); }
    void beginArray() { begin('['); }
    void endArray() { end(']'); }
    void name(std::string_view name);

    void null() { raw("null"); }
    void flag(bool value) { raw(value ? "true" : "false"); }
    void integer(std::int64_t value);
    void unsignedInteger(std::uint64_t value);
    // The shortest text that reads back as the same value.
    void number(double value);
    void number(float value);
    // Bytes that aren't UTF-8 become the replacement character.
    void text(std::string_view value);
    // A value that is JSON already.
    void raw(std::string_view json);

    // Makes room for so much more.
    void reserve(std::size_t bytes) { out_.reserve(out_.size() + bytes); }
    const std::string& result() const { return out_; }
    std::string take() { return std::move(out_); }

private:
    void begin(char bracket);
    void end(char bracket);
    void beforeValue();
    void breakLine();
    void quote(std::string_view value);

    std::string out_;
    std::vector<bool> hasItems_;
    int indent_;
    bool afterName_ = false;
};

}  // namespace engine
