#pragma once

#include <optional>
#include <string>

#include "engine/base/cancel.h"
#include "engine/base/enum.h"
#include "engine/base/object.h"
#include "engine/base/task.h"

// The identifiers of the device and of this install. One record is a service under four types once start-up has
// collected it: AppIdentifiers, IDeviceId, IAdvertisingId and IAppSetId.

namespace Kestrova::App::Identifiers {

// Never empty: zeros stand for a missing id.
struct AndroidAdvertisingId {
    AndroidAdvertisingId(std::string id, bool isLimitAdTrackingEnabled);
    bool operator==(const AndroidAdvertisingId& other) const { return Id == other.Id; }

    std::string Id;
    bool IsLimitAdTrackingEnabled;
};

ENGINE_ENUM(AndroidAppSetIdScopes, std::int32_t, Undefined, App, Developer)

struct AndroidAppSetId {
    bool operator==(const AndroidAppSetId& other) const { return Id == other.Id; }

    std::string Id;
    AndroidAppSetIdScopes Scope = AndroidAppSetIdScopes::Undefined;
};

class IDeviceId {
public:
    virtual ~IDeviceId() = default;
    virtual const std::optional<std::string>& DeviceId() const = 0;
};
class IAdvertisingId {
public:
    virtual ~IAdvertisingId() = default;
    // As the platform gave it, perhaps empty.
    virtual const std::optional<std::string>& AdvertisingId() const = 0;
    virtual bool IsAdvertisingTrackingEnabled() const = 0;
    virtual const AndroidAdvertisingId& Adid() const = 0;
};
class IAppSetId {
public:
    virtual ~IAppSetId() = default;
    virtual const AndroidAppSetId& Asid() const = 0;
};

class AppIdentifiers final : public engine::Object,
                             public IDeviceId,
                             public IAdvertisingId,
                             public IAppSetId {
public:
    // Asks the platform. There is no time-out.
    static engine::Task<std::shared_ptr<AppIdentifiers>> GetAsync(engine::CancelToken token);

    const std::optional<std::string>& DeviceId() const override { return _deviceId; }
    const std::optional<std::string>& AndroidId() const { return _androidId; }
    const std::optional<std::string>& AdvertisingId() const override { return _advertisingId; }
    bool IsAdvertisingTrackingEnabled() const override { return !_adid.IsLimitAdTrackingEnabled; }
    const AndroidAdvertisingId& Adid() const override { return _adid; }
    const AndroidAppSetId& Asid() const override { return _asid; }
    std::string ToString() const;

private:
    AppIdentifiers(std::optional<std::string> deviceId, std::optional<std::string> androidId,
                   std::string advertisingId, bool limitAdTracking, AndroidAppSetId asid);

    std::optional<std::string> _deviceId, _androidId, _advertisingId;
    AndroidAdvertisingId _adid;
    AndroidAppSetId _asid;
};

}  // namespace Kestrova::App::Identifiers
