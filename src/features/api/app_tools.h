#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "core/api/funnel.h"
#include "engine/base/datetime.h"
#include "features/api/segments.h"

// Small things that many screens and services share. See player/api/packing.h for the packing of saves.

namespace Kestrova::AppTools {

// The platform's folder in addresses of content.
inline constexpr std::string_view ContentPlatformTag = "android";

// The flow that begins with a tap on an icon.
Tracking::FunnelPtr CreateIconClicked(std::string source, std::string type);

std::string ToCsvString(std::span<const std::int32_t> numbers, char separator = ',');
// The player's segments, the most important first.
std::string ToCsv(const Segments::SegmentQuery& query, std::string_view separator);

// Settings by segment in groups such as "{12,1.5}{0,1}": the value of the first segment that the player is in. What
// isn't a group is skipped.
std::optional<std::string> TryGetSegmentedValue(std::string_view text, const Segments::SegmentQuery& query);
// For groups with two values, "{12,1.5,30}".
std::optional<std::pair<std::string, std::string>> TryGetSegmentedValues(std::string_view text,
                                                                         const Segments::SegmentQuery& query);

}  // namespace Kestrova::AppTools
