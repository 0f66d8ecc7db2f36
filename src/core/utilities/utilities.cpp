/*
 * Converts between Unix timestamps and dates, and splits comma-separated text, dropping unusable
 * input instead of raising errors.
 */
#include "core/api/utilities.h"

#include "engine/base/text.h"

namespace Kestrova {

using engine::DateTime;

namespace DateTimeUtility {

std::optional<DateTime> FromUnixTimestamp(std::int64_t seconds) {
    // Zero counts as no time, and the upper bound keeps the conversion within what DateTime can
    // hold.
    if (seconds <= 0 || seconds > DateTime::max().toUnixSeconds()) return {};
    return DateTime::fromUnixSeconds(seconds);
}

std::optional<DateTime> FromUnixTimestampMs(std::int64_t milliseconds) {
    if (milliseconds <= 0 || milliseconds > DateTime::max().toUnixMilliseconds()) return {};
    return DateTime::fromUnixMilliseconds(milliseconds);
}

std::int64_t ToUnixTimestamp(DateTime time) {
    // Times before 1970 become 0, which FromUnixTimestamp reads back as none. The template
    // argument is needed because 0 is an int.
    return std::max<std::int64_t>(0, time.toUnixSeconds());
}
std::int64_t ToUnixTimestampMs(DateTime time) {
    return std::max<std::int64_t>(0, time.toUnixMilliseconds());
}

}  // namespace DateTimeUtility

namespace StringUtility {

std::vector<std::string> SplitCsv(std::string_view text, bool removeEmptyEntries) {
    std::vector<std::string> pieces;
    // Empty text gives no pieces, even when empty entries are kept.
    if (text.empty()) return pieces;
    for (const std::string_view piece : engine::split(text, ',')) {
        if (!piece.empty() || !removeEmptyEntries) pieces.emplace_back(piece);
    }
    return pieces;
}

std::vector<std::int32_t> SplitCsvInt(std::string_view text) {
    std::vector<std::int32_t> numbers;
    for (const std::string_view piece : engine::split(text, ',')) {
        // Pieces that aren't numbers are skipped, so "1,x,3" gives 1 and 3, and positions may
        // shift.
        if (const std::optional<int> number = engine::parseInt(piece)) numbers.push_back(*number);
    }
    return numbers;
}

}  // namespace StringUtility
}  // namespace Kestrova
