#pragma once

#include <string>

#include "engine/http/transports.h"

namespace platform {

// Stands in for the partner who pays players for playing. Nobody takes part, unless the file cashout.json in the folder says
// so: {"status": "OK", "revShareCurrentValue": 7.5, "revShareTargetValue": 10}.
engine::LocalTransport::Service makeCashoutService(const std::string& folder);

}  // namespace platform
