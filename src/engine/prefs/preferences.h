#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

namespace engine {

// Small values by name that outlive the program. They are kept in memory and written a few seconds after a
// change, when asked, and at the session's end. Main thread only. A value of another kind reads as the
// default.
//
//     Preferences::current().setInt("rate_us_stars", 4);
class Preferences {
public:
    // In the persistent folder of the session.
    Preferences();
    explicit Preferences(std::string path);
    Preferences(const Preferences&) = delete;
    ~Preferences();
    static Preferences& current();

    bool has(std::string_view key) const { return values_.contains(key); }
    std::int32_t getInt(std::string_view key, std::int32_t fallback = 0) const;
    float getFloat(std::string_view key, float fallback = 0) const;
    // An empty text reads as the fallback.
    std::string getText(std::string_view key, std::string_view fallback = {}) const;
    void setInt(std::string_view key, std::int32_t value) { set(key, value); }
    void setFloat(std::string_view key, float value) { set(key, value); }
    void setText(std::string_view key, std::string_view value) { set(key, std::string(value)); }
    // For what changes all the time: it reaches the disk with the next other change, with `flush` or at the end.
    void noteInt(std::string_view key, std::int32_t value);
    void remove(std::string_view key);
    void removeAll();
    // Returns when all is on the disk.
    void flush();

private:
    using Value = std::variant<std::int32_t, float, std::string>;
    struct Writer;
    // False when it had this value already.
    bool keep(std::string_view key, Value value);
    void set(std::string_view key, Value value);
    void changed();
    std::string toText() const;

    std::map<std::string, Value, std::less<>> values_;
    std::shared_ptr<Writer> writer_;
    bool isDirty_ = false;
    std::uint64_t timer_ = 0;
};

}  // namespace engine
