#include "host/api/network.h"

#include "data/api/connection_status.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

bool HasInternet() {
    const auto* connection = AM::Find<Http::IHttpConnectionStatusProvider>();
    return !connection || connection->ConnectionStatus() != Http::HttpConnectionStatus::NoNetwork;
}

}  // namespace Kestrova::Tillwick
