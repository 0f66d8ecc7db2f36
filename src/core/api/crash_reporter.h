#pragma once

#include <string>

#include "engine/base/error.h"

namespace Kestrova::Support::Crashlytics {

// The crash reporter: lines that tell what led to a crash, and errors that didn't end the application. Both may be
// given from the first moment on, and from any thread; they are kept until the reporter is ready.
class ICrashlyticsApi {
public:
    virtual ~ICrashlyticsApi() = default;
    virtual void Log(std::string message) = 0;
    virtual void LogException(const engine::Error& error) = 0;
};

}  // namespace Kestrova::Support::Crashlytics
