#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/random.h"

// Small helpers that every package uses.

namespace Kestrova {

// Moments as servers and configurations write them: counted from 1970, where 0 or less means "none". Nothing here fails.
namespace DateTimeUtility {

// None for 0 or less, and for what lies behind year 9999.
std::optional<engine::DateTime> FromUnixTimestamp(std::int64_t seconds);
std::optional<engine::DateTime> FromUnixTimestampMs(std::int64_t milliseconds);
inline engine::DateTime FromUnixTimestamp(std::int64_t seconds, engine::DateTime defaultTime) {
    return FromUnixTimestamp(seconds).value_or(defaultTime);
}
inline engine::DateTime FromUnixTimestampMs(std::int64_t milliseconds, engine::DateTime defaultTime) {
    return FromUnixTimestampMs(milliseconds).value_or(defaultTime);
}
// 0 up to 1970.
std::int64_t ToUnixTimestamp(engine::DateTime time);
std::int64_t ToUnixTimestampMs(engine::DateTime time);

}  // namespace DateTimeUtility

// Lists in one text. Quotes mean nothing.
namespace StringUtility {

// Pieces keep their blanks. An empty text has none.
std::vector<std::string> SplitCsv(std::string_view text, bool removeEmptyEntries = false);
// Without the pieces that are no whole numbers.
std::vector<std::int32_t> SplitCsvInt(std::string_view text);

}  // namespace StringUtility

namespace Collections {

// In an order that nobody can foretell.
template <class List>
void Shuffle(List& list) {
    for (std::size_t left = list.size(); left > 1; --left) {
        std::swap(list[engine::strongRandom(static_cast<std::uint32_t>(left))], list[left - 1]);
    }
}

}  // namespace Collections
}  // namespace Kestrova
