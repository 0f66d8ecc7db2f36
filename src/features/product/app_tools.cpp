/*
 * Builds funnels for icon clicks, joins numbers or segment ids into text, and picks the value
 * meant for the player's segments out of a longer text. The pair version first finds the single
 * value and then splits it.
 */
#include "features/api/app_tools.h"

#include "engine/base/text.h"

namespace Kestrova::AppTools {

Tracking::FunnelPtr CreateIconClicked(std::string source, std::string type) {
    auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = std::move(source);
    funnel->Type = std::move(type);
    funnel->Trigger = "icon_clicked";
    return funnel;
}

std::string ToCsvString(std::span<const std::int32_t> numbers, char separator) {
    std::string text;
    for (const std::int32_t number : numbers) {
        // A written number is never empty, so empty text can only mean the first one.
        if (!text.empty()) text += separator;
        text += std::to_string(number);
    }
    return text;
}

std::string ToCsv(const Segments::SegmentQuery& query, std::string_view separator) {
    std::string text;
    for (const Segments::SegmentPtr& segment : query.Members()) {
        if (!text.empty()) text += separator;
        text += std::to_string(segment->Id());
    }
    return text;
}

// Entries have the form {segment,value} and the first match wins. For a player in segment 7,
// "{5,a}{7,b}" gives "b". Text outside the braces is passed over.
std::optional<std::string> TryGetSegmentedValue(std::string_view text, const Segments::SegmentQuery& query) {
    while (true) {
        const std::size_t open = text.find('{');
        if (open == text.npos) return {};
        const std::size_t comma = text.find(',', open);
        if (comma == text.npos) return {};
        const std::size_t close = text.find('}', comma);
        if (close == text.npos) return {};
        const std::optional<std::int32_t> segment = engine::parseInt(text.substr(open + 1, comma - open - 1));
        // An entry whose segment is no number is skipped like one that doesn't match, and the
        // search goes on.
        if (segment && query.Contains(*segment))
            return std::string(text.substr(comma + 1, close - comma - 1));
        text.remove_prefix(close + 1);
    }
}

std::optional<std::pair<std::string, std::string>> TryGetSegmentedValues(
    std::string_view text, const Segments::SegmentQuery& query) {
    const std::optional<std::string> value = TryGetSegmentedValue(text, query);
    // No value and a value without a comma both end up as npos, so one test covers them.
    const std::size_t comma = value ? value->find(',') : std::string::npos;
    if (comma == std::string::npos) return {};
    // Split at the first comma: "3,4,5" gives "3" and "4,5".
    return std::pair(value->substr(0, comma), value->substr(comma + 1));
}

}  // namespace Kestrova::AppTools
