#pragma once

#include <string>

#include "engine/base/task.h"

namespace platform {

// The identifiers of the device and of this install. For each one either the value or the error is filled.
struct Identifiers {
    std::string androidId, androidIdError;
    std::string advertisingId, advertisingIdError;
    std::string appSetId, appSetIdError;
    bool limitAdTracking = false;
    int appSetIdScope = 0;
};

class IIdentifiers {
public:
    enum class Request { AdvertisingId, AppSetId, All };
    virtual ~IIdentifiers() = default;
    virtual engine::Task<Identifiers> request(Request what) = 0;
};

// A desktop has none of them: the values stay empty, without an error.
class DesktopIdentifiers final : public IIdentifiers {
public:
    engine::Task<Identifiers> request(Request what) override;
};

}  // namespace platform
