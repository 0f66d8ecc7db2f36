#pragma once

#include <memory>
#include <string>

#include "engine/http/transports.h"

namespace platform {

// How the services of the world misbehave, for those who want to see what the game makes of it.
enum class WorldFault {
    None,
    Slow,      // answers after five seconds
    Refusing,  // status 503
    Garbage,   // status 200 with something that isn't an answer
    Late,      // does what was asked, but answers when every client has given up
};

// The game's servers on a machine without one. They stand under the HTTP client, so that the game's own clients,
// records, signatures and error codes run unchanged; real addresses in the settings take their place.
class World {
public:
    // Answers at `address` of the transport, unless a fault is wanted.
    void add(engine::LocalTransport& transport, std::string address,
             engine::LocalTransport::Service service) const;
    // Gives out the archives at "<address>Configs/...": the configuration as it ships, with the live events of today, and
    // the texts of each farm.
    void addConfiguration(engine::LocalTransport& transport, const std::string& address) const;

    void setFault(WorldFault fault) { *fault_ = fault; }

private:
    std::shared_ptr<WorldFault> fault_ = std::make_shared<WorldFault>(WorldFault::None);
};

}  // namespace platform
