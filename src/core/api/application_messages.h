#pragma once

#include "core/api/message.h"

// What happens to the application as a whole, on the message bus.

namespace Kestrova::Messaging {

struct LowMemoryMessage final : Message {
    using Message::Message;
};

struct OnApplicationFocusMessage final : Message {
    explicit OnApplicationFocusMessage(bool focus, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), Focus(focus) {}
    std::string ToString() const override { return ClassName() + (Focus ? "(True)" : "(False)"); }

    const bool Focus;
};

struct OnApplicationPauseMessage final : Message {
    explicit OnApplicationPauseMessage(bool pause, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), Pause(pause) {}
    std::string ToString() const override { return ClassName() + (Pause ? "(True)" : "(False)"); }

    const bool Pause;
};

// The root is going down; after this message the bus is empty.
struct OnApplicationQuitMessage final : Message {
    using Message::Message;
};

}  // namespace Kestrova::Messaging
