/*
 * Collects the identifiers of the device and the installation into one AppIdentifiers object.
 * GetAsync takes the device id from the platform services, awaits the others in a single request,
 * passes each through read, which logs why one is missing, and hands them to the constructor.
 */
#include "host/api/app_identifiers.h"

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "platform/services.h"

namespace Kestrova::App::Identifiers {
namespace {

// A missing identifier is no error, but its reason is worth a line.
std::string read(const std::string& value, const std::string& error, const char* name) {
    // Warns only when the value is empty and a reason was given; an error text beside a usable
    // value is ignored.
    if (value.empty() && !error.empty())
        engine::logWarning("Failed to retrieve " + std::string(name) + ": " + error);
    return value;
}

}  // namespace

// An empty id is replaced, so Id isn't empty after construction.
AndroidAdvertisingId::AndroidAdvertisingId(std::string id, bool isLimitAdTrackingEnabled)
    : Id(id.empty() ? "00000000-0000-0000-0000-000000000000" : std::move(id)),
      IsLimitAdTrackingEnabled(isLimitAdTrackingEnabled) {}

// _advertisingId copies the parameter before _adid moves it away. Members are initialized in the
// order of their declaration, so _advertisingId must stay declared before _adid.
AppIdentifiers::AppIdentifiers(std::optional<std::string> deviceId, std::optional<std::string> androidId,
                               std::string advertisingId, bool limitAdTracking, AndroidAppSetId asid)
    : _deviceId(std::move(deviceId)),
      _androidId(std::move(androidId)),
      _advertisingId(advertisingId),
      _adid(std::move(advertisingId), limitAdTracking),
      _asid(std::move(asid)) {}

engine::Task<std::shared_ptr<AppIdentifiers>> AppIdentifiers::GetAsync(engine::CancelToken token) {
    token.throwIfCancelled();
    platform::Services& services = platform::Services::current();
    std::optional<std::string> deviceId = services.device.deviceId;
    // The text "n/a" counts as no device id.
    if (deviceId == "n/a") deviceId.reset();

    const platform::Identifiers found = co_await engine::withCancellation(
        services.identifiers->request(platform::IIdentifiers::Request::All), token);
    std::string androidId = read(found.androidId, found.androidIdError, "Android ID");
    std::string advertisingId = read(found.advertisingId, found.advertisingIdError, "Advertising ID");
    std::string appSetId = read(found.appSetId, found.appSetIdError, "App Set ID");
    // A missing Android ID arrives here as an empty string, not as an empty optional like the
    // device id.
    co_return std::shared_ptr<AppIdentifiers>(new AppIdentifiers(
        std::move(deviceId), std::move(androidId), std::move(advertisingId), found.limitAdTracking,
        {std::move(appSetId), static_cast<AndroidAppSetIdScopes>(found.appSetIdScope)}));
}

// Absent and empty ids print alike, and Idfv is always blank.
std::string AppIdentifiers::ToString() const {
    return "DeviceId=" + _deviceId.value_or("") + ", AndroidId=" + _androidId.value_or("") +
           ", Asid=" + _asid.Id + ", Idfv=, AdvertisingId=" + _advertisingId.value_or("") +
           ", IsAdvertisingTrackingEnabled=" + (IsAdvertisingTrackingEnabled() ? "True" : "False");
}

}  // namespace Kestrova::App::Identifiers
