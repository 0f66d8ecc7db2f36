/*
 * Turns one event into a JSON object for the back end. WriteEntry opens the object, writes the
 * event's own members and its parameters, then has one helper each fill the nested objects for the
 * device, the player and the inventory. They all write to the same writer, so each must close the
 * object it opens before the next name is written. Nothing is kept between calls: whatever isn't
 * in the event is read from the app info and the player during the call.
 */
#include "analytics/clogger/analytics_entry.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "analytics/api/analytics_app_info.h"
#include "core/api/utilities.h"
#include "engine/base/json_writer.h"
#include "player/api/player2.h"
#include "player/api/sku_catalog.h"

namespace Kestrova::Analytics::CLogger {
namespace {

// The same names that WriteUserData writes by itself. A member added there has to be added here
// too, or a user property could put a second member of that name into the same object.
constexpr const char* reservedNames[] = {"user_id",    "ouid",  "dgroup",    "language",     "session_id",
                                         "install_ts", "level", "is_paying", "is_AT_Enabled"};

void WriteText(engine::JsonWriter& json, std::string_view name, std::string_view text) {
    json.name(name);
    json.text(text);
}
void WriteNumber(engine::JsonWriter& json, std::string_view name, std::int64_t number) {
    json.name(name);
    json.integer(number);
}
void WriteFlag(engine::JsonWriter& json, std::string_view name, bool flag) {
    json.name(name);
    json.flag(flag);
}

// Numbers stand bare; one that isn't finite has no such form.
void WriteParameter(engine::JsonWriter& json, const AnalyticsEventParameter& parameter) {
    json.name(parameter.Name());
    const std::string text = parameter.ToString();
    // The parameter's own text is used in both cases, only the quotes differ: 12 stands as 12,
    // while a NaN goes out as quoted text, since JSON has no number for it. A number that yields
    // no float counts as finite here and stays bare.
    if (parameter.IsNumber() && std::isfinite(parameter.TryGetFloat().value_or(0))) {
        json.raw(text);
    } else {
        json.text(text);
    }
}

void WriteStaticData(engine::JsonWriter& json, const AnalyticsAppInfo& appInfo) {
    json.beginObject();
    WriteText(json, "DeviceID", appInfo.DeviceUniqueIdentifier());
    WriteText(json, "OS", appInfo.OperatingSystem());
    WriteText(json, "DeviceModel", appInfo.DeviceModel());
    WriteText(json, "ClientVersion", appInfo.Version());
    WriteText(json, "Platform", appInfo.PlatformName());
    WriteNumber(json, "VersionCode", appInfo.VersionCode());
    WriteText(json, "SystemLanguage", appInfo.SystemLanguageIsoCode());
    // With an unknown resolution the member is left out, not written empty. 1080 and 1920 give
    // "1080x1920".
    if (const auto resolution = appInfo.ScreenResolution()) {
        WriteText(json, "ScreenResolution",
                  std::to_string(resolution->first) + "x" + std::to_string(resolution->second));
    }
    WriteNumber(json, "ram", appInfo.SystemMemorySize());
    WriteNumber(json, "graphic_ram", appInfo.GraphicMemorySize());
    WriteText(json, "graphic_device", appInfo.GraphicDeviceName());
    // The same value as "cn" in WriteEntry, but as text: where that has 2, this has "2".
    WriteText(json, "ConnectionType", std::to_string(static_cast<int>(appInfo.InternetReachability())));
    if (!appInfo.IsRelease()) WriteText(json, "env", "qa");
    json.endObject();
}

void WriteUserData(engine::JsonWriter& json, const AnalyticsAppInfo& appInfo, const Player2& player,
                   const UserProperties& userProperties) {
    json.beginObject();
    WriteText(json, "user_id", player.UserId());
    WriteText(json, "ouid", player.OriginalUserId());
    WriteText(json, "dgroup", player.DiffGroup());
    WriteText(json, "language", player.Language());
    WriteText(json, "session_id", appInfo.SessionId());
    WriteNumber(json, "install_ts", DateTimeUtility::ToUnixTimestamp(player.InstallTime()));
    WriteNumber(json, "level", player.Level());
    WriteFlag(json, "is_paying", player.IsPayer());
    WriteFlag(json, "is_AT_Enabled", appInfo.IsAdvertisingTrackingEnabled());
    // These follow the fixed members in the same object, and no name is checked here. Whoever
    // fills the properties has to keep the reserved ones out with IsReservedUserProperty.
    for (const auto& [name, value] : userProperties) {
        // Flags are taken out first so that they stand as bare true or false; WriteParameter
        // leaves only numbers without quotes.
        if (const bool* flag = std::get_if<bool>(&value)) {
            WriteFlag(json, name, *flag);
        } else {
            WriteParameter(json, AnalyticsEventParameter(name, value));
        }
    }
    json.endObject();
}

void WriteInventory(engine::JsonWriter& json, const PlayerInventory& inventory) {
    json.beginObject();
    for (const SkuItem item : inventory.SkuItems()) {
        const SkuCatalogItem* known = SkuCatalog::TryGetItem(item.Sku);
        // An item the catalog doesn't know has no name to be written under, so it is passed over
        // and the rest still go out.
        if (!known) continue;
        // For a timer the amount isn't a count, so what goes out is whether IsSkuTimerActive finds
        // it running, and not the amount itself.
        const bool isTimer = known->Is(SkuFlags::Timer);
        WriteNumber(json, known->Name(),
                    isTimer ? PlayerInventory::IsSkuTimerActive(item.Amount) : item.Amount);
    }
    json.endObject();
}

}  // namespace

// Compares whole names without regard to case: "Level" is reserved, "level_max" isn't.
bool IsReservedUserProperty(std::string_view name) {
    return std::ranges::any_of(reservedNames, [name](std::string_view reserved) {
        return engine::equalsIgnoreCase(name, reserved);
    });
}

std::string WriteEntry(const AnalyticsEvent& event, const AnalyticsAppInfo& appInfo, const Player2& player,
                       const UserProperties& userProperties) {
    engine::JsonWriter json;
    json.beginObject();
    // The time is the event's own, while the player, his inventory and the device are read now. An
    // event that has waited is therefore written with the state of the moment of writing.
    WriteNumber(json, "ts", DateTimeUtility::ToUnixTimestamp(event.Timestamp));
    WriteNumber(json, "cn", static_cast<int>(appInfo.InternetReachability()));
    WriteText(json, "e", event.Name);
    WriteText(json, "xguid", event.Xguid);
    json.name("p");
    json.beginObject();
    for (const AnalyticsEventParameter& parameter : event.Parameters) WriteParameter(json, parameter);
    json.endObject();
    json.name("s");
    WriteStaticData(json, appInfo);
    json.name("u");
    WriteUserData(json, appInfo, player, userProperties);
    json.name("i");
    WriteInventory(json, player.Inventory());
    json.endObject();
    return json.take();
}

}  // namespace Kestrova::Analytics::CLogger
