/*
 * Registers the property names that segment expressions can use, each with a factory that connects
 * it to the player, the settings or the device. Player and settings values are read again at each
 * evaluation, so they follow later changes. Device properties are decided when the expression is
 * parsed and become constants. The lambdas hold player and settings by reference, so both must
 * outlive the factory and the expressions made with it.
 */
#include "features/api/segment_catalogue.h"

#include <algorithm>

#include "core/api/sem_version.h"
#include "engine/base/decimal.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Segments::PropertyExpressions {
namespace {

using engine::DateTime;
using engine::TimeSpan;

// Turns an empty text into no value, which makes a term false. Otherwise PartOf would search its
// arguments for an empty text.
std::optional<std::string> NotEmpty(std::string value) {
    return value.empty() ? std::nullopt : std::optional(std::move(value));
}

// None for a moment that never was, and for one that is still to come.
std::optional<TimeSpan> TimeSince(DateTime moment) {
    // Read once, so the test and the subtraction use the same moment and the result cannot be
    // negative.
    const DateTime now = engine::utcNow();
    if (moment == DateTime::min() || moment > now) return {};
    return now - moment;
}

// Decides at once by an include and an exclude list, such as "Pixel,Galaxy/Nexus". Without an include list only a
// match in the exclude list says something.
SegmentPropertyFactoryDelegate Known(std::function<bool(std::string_view item)> matches) {
    return [matches = std::move(matches)](const std::string& name,
                                          std::string_view arguments) -> SegmentPropertyPtr {
        // Without a slash the position is npos, and substr(0, npos) takes the whole text as the
        // include list.
        const std::size_t slash = arguments.find('/');
        const std::string_view include = engine::trim(arguments.substr(0, slash));
        const std::string_view exclude =
            slash == arguments.npos ? std::string_view() : engine::trim(arguments.substr(slash + 1));
        const auto matchesAny = [&](std::string_view list) {
            // The list is tested for being empty first, so an absent list is never split and
            // matched against an empty item.
            return !list.empty() && std::ranges::any_of(engine::split(list, ','), [&](std::string_view item) {
                return matches(engine::trim(item));
            });
        };
        // The exclude list goes first, so an item that stands in both lists gives false.
        if (matchesAny(exclude)) return SegmentPropertyExpression::FromConstant(name, false);
        // Null makes TryParse drop the term, so the other terms decide. For "/Nexus" on another
        // device that means no verdict, not true.
        if (include.empty()) return nullptr;
        return SegmentPropertyExpression::FromConstant(name, matchesAny(include));
    };
}

// Compares version codes, not dotted text, so the arguments are whole numbers such as 100-200 with
// both ends included. A version or range that cannot be read gives null, and the term is dropped.
SegmentPropertyFactoryDelegate SystemVersion(std::string version) {
    return [version = std::move(version)](const std::string& name,
                                          std::string_view arguments) -> SegmentPropertyPtr {
        const auto parsed = Versioning::SemVersion::TryParse(version);
        const auto range = TryParseRangeInt(arguments);
        if (!parsed || !range) return nullptr;
        const int code = parsed->ToVersionCode();
        return SegmentPropertyExpression::FromConstant(name, range->first <= code && code <= range->second);
    };
}

}  // namespace

void AddCommonAppProperties(SegmentPropertyExpressionFactory& factory, IPlayer& player,
                            const KeyValue::IReadOnlyKeyValueStorage& settings, const DeviceFacts& device) {
    constexpr int likelyBlocked = 2;

    factory.Add("Payer", Flag([&player] { return player.IsPayer(); }));
    // The arguments hold the list and the player's group is searched for in it: group "b"
    // satisfies "a,b".
    factory.Add("DiffGroup", PartOf([&player] { return NotEmpty(player.DiffGroup()); }));
    factory.Add("DaysActive", IntegerRange([&player] {
                    const int days = player.DaysActive();
                    // A negative count is passed on as no value, so the term is false.
                    return days < 0 ? std::nullopt : std::optional(days);
                }));
    factory.Add("LevelRange", IntegerRange([&player] { return player.Level(); }));
    // The amount is narrowed to a float, which keeps about seven significant digits, so large
    // amounts meet their bounds only roughly.
    factory.Add("Ltv",
                FloatRange([&player] { return static_cast<float>(player.LifetimeValue().toDouble()); }));
    factory.Add("MedianPurchase",
                FloatRange([&player] { return static_cast<float>(player.MedianPurchase().toDouble()); }));
    factory.Add("NumberOfDeposits", IntegerRange([&player] { return player.DepositCount(); }));
    factory.Add("InstallTime", DateTimeRange([&player] {
                    const DateTime time = player.InstallTime();
                    // An unset time becomes no value; otherwise it would be compared as a real,
                    // very early moment.
                    return time == DateTime::min() ? std::nullopt : std::optional(time);
                }));
    factory.Add("CountryCode", TextList([&player] { return NotEmpty(player.Country()); }, Letters::AnyCase));
    factory.Add("LanguageList",
                TextList([&player] { return NotEmpty(player.Language()); }, Letters::AnyCase));
    // User ids must match letter for letter, unlike the country and language above.
    factory.Add("UserList", TextList([&player] { return NotEmpty(player.UserId()); }, Letters::Exact));
    // A platform has to equal the whole item, apart from case. DeviceList below accepts an item
    // that is only part of the model, so "Pixel" matches "Pixel 7".
    factory.Add("PlatformList", Known([platform = device.platformName](std::string_view item) {
                    return engine::equalsIgnoreCase(item, platform);
                }));
    factory.Add("SystemVersionRange", SystemVersion(device.systemVersion));
    factory.Add("SessionCount", IntegerRange([&player] { return player.SessionCount(); }));
    factory.Add("isJoinedToMailingList", Flag([&player] { return IsJoinedToMailingList(player); }));
    // The range is in minutes: 60-1440 holds from one hour to one day after the install, both ends
    // included.
    factory.Add("TimeSinceInstall", TimeSpanRange([&player] { return TimeSince(player.InstallTime()); }));
    factory.Add("TimeSinceLogin",
                TimeSpanRange([&player] { return TimeSince(player.LastSessionStartTime()); }));
    // The setting is read at evaluation, so a campaign stored after the expression was parsed
    // still counts.
    factory.Add("install_campaigns",
                PartOf([&settings] { return NotEmpty(settings.GetString("InstallReferrer:Campaign")); }));
    factory.Add("install_networks",
                PartOf([&settings] { return NotEmpty(settings.GetString("InstallReferrer:Source")); }));
    factory.Add("DeviceList", Known([model = device.model](std::string_view item) {
                    return engine::containsIgnoreCase(model, item);
                }));
    // A purchase time of DateTime::min() gives no value, so the term is false even for a range
    // that starts at 0.
    factory.Add("TimeSincePurchase",
                TimeSpanRange([&player] { return TimeSince(player.LastPurchaseTime()); }));
    factory.Add("AdBlock", Flag([&settings] { return settings.GetInt("_ks_abds") == likelyBlocked; }));
}

}  // namespace Kestrova::Segments::PropertyExpressions
