/*
 * Reads settings from the configuration and turns their text into addresses, lists, numbers and
 * yes-or-no answers. Several settings depend on the player: their text names segments, and a
 * segment query decides which part applies or whether the player is meant at all. Missing or
 * unusable text mostly ends in a default or an empty result, not an exception.
 */
#include "features/api/config_accessors.h"

#include <algorithm>
#include <array>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {
namespace {

// Copies the pieces, because split gives views into the text and the result must not depend on how
// long that lives.
std::vector<std::string> Pieces(std::string_view text) {
    const std::vector<std::string_view> pieces = engine::split(text, ',');
    return {pieces.begin(), pieces.end()};
}

}  // namespace

std::vector<engine::Uri> GetPingUris(const IConfiguration& configuration) {
    std::vector<engine::Uri> addresses;
    for (const std::string& piece : Pieces(configuration.GetString("ping_uris"))) {
        const std::string_view text = engine::trim(piece);
        const std::optional<engine::Uri> address = engine::Uri::tryParse(text);
        // Relative addresses are refused too. Blank pieces, such as one after a trailing comma,
        // are dropped without a warning.
        if (address && address->isAbsolute()) {
            addresses.push_back(*address);
        } else if (!text.empty()) {
            engine::logWarning("\"ping_uris\" has a piece that is no address: " + piece);
        }
    }
    return addresses;
}

engine::TimeSpan GetWordNotificationDelay(const IConfiguration& configuration) {
    return engine::TimeSpan::fromHours(configuration.GetInt("word_notification_delay_hours", 24));
}

std::vector<std::string> GetCoreGameFeaturesDropdownOrder(const IConfiguration& configuration,
                                                          std::string_view defaultOrder) {
    return Pieces(configuration.GetString("core_game_dropdown_features_order", defaultOrder));
}

// All or nothing: a single bad piece rejects the whole list.
std::optional<std::vector<std::string>> TryParseAdUnits(std::string_view text) {
    std::vector<std::string> units = Pieces(text);
    const auto isUnit = [](const std::string& unit) {
        // The length includes blanks, so a space after a comma makes a piece of 17 characters and
        // fails the list. The second test turns down 16 blanks.
        return unit.size() == 16 && !engine::trim(unit).empty();
    };
    if (!std::ranges::all_of(units, isUnit)) return {};
    return units;
}

std::vector<std::string> GetAndroidAdUnits(const IConfiguration& configuration, AdUnitKind kind) {
    // Indexed by the value of AdUnitKind, so the order must match that enum, and a new kind needs
    // its key at the same position.
    constexpr std::array keys{"android_rv_ad_units", "android_inter_ad_units", "android_banner_ad_units",
                              "android_mrec_ad_units", "android_appopen_ad_units"};
    return TryParseAdUnits(configuration.GetString(keys[static_cast<std::size_t>(kind)]))
        .value_or(std::vector<std::string>());
}

// Items have the form segment:value. With ';' as separator and a player in segment 7, "5:a;7:b"
// gives "b". Items are read in order, so a malformed one ends the search with no value, but one
// after the match is never looked at.
std::optional<std::string> TryGetSegmentedValue(const IConfiguration& configuration, std::string_view key,
                                                const Segments::SegmentQuery& query, char separator) {
    const std::optional<std::string> value = configuration.TryGetValue(key);
    if (!value) return {};
    for (const std::string_view item : engine::split(*value, separator)) {
        const std::size_t colon = item.find(':');
        if (colon == item.npos) {
            engine::logError("Unable to parse " + *value + " from " + std::string(key));
            return {};
        }
        const std::optional<std::int32_t> segment = engine::parseInt(item.substr(0, colon));
        if (!segment) {
            engine::logError("Unable to parse segment id from " + std::string(item.substr(0, colon)) +
                             " from " + std::string(key));
            return {};
        }
        // The item was cut at its first colon, so the value may contain colons itself.
        if (query.Contains(*segment)) return std::string(item.substr(colon + 1));
    }
    return {};
}

std::int32_t GetSegmentedInt(const IConfiguration& configuration, std::string_view key,
                             const Segments::SegmentQuery& query, std::int32_t defaultValue) {
    const std::optional<std::string> value = TryGetSegmentedValue(configuration, key, query);
    // The default serves for a missing key, a player in none of the segments, and a value that is
    // no number.
    return value ? engine::parseInt(*value).value_or(defaultValue) : defaultValue;
}

std::int32_t GetMinVoteToStoreReview(const IConfiguration& configuration,
                                     const Segments::SegmentQuery& query) {
    return GetSegmentedInt(configuration, "min_vote_to_store_review", query, 5);
}

bool IsAnyPlayerSegment(const IConfiguration& configuration, std::string_view key,
                        const Segments::SegmentQuery& query, bool defaultValue) {
    const std::string list = configuration.GetString(key);
    // The default counts only while the list is empty. Once it names segments, they alone decide.
    return list.empty() ? defaultValue : query.ContainsCsvAny(list);
}

bool IsGoogleReviewEnabled(const IConfiguration& configuration, const Segments::SegmentQuery& query) {
    return IsAnyPlayerSegment(configuration, "google_play_in_app_review_ss", query, true);
}

bool IsPlayerIn(const TextSetting& segments) {
    const auto* configuration = AM::Find<IConfiguration>();
    auto* player = AM::Find<Segments::ISegmentQueryable>();
    // Unlike IsAnyPlayerSegment there is no default: a missing service or an empty list means no.
    const std::string ids = configuration ? segments(*configuration) : "";
    return player && !ids.empty() && player->Query()->ContainsCsvAny(ids);
}

bool IsPlayerIn(const OptionalSetting& segments) {
    // Only the key is carried over to the text setting.
    return IsPlayerIn(TextSetting{segments.key});
}

}  // namespace Kestrova::Tillwick
