#pragma once

#include <functional>
#include <memory>
#include <typeindex>
#include <utility>

#include "core/api/message.h"
#include "engine/base/error.h"
#include "engine/base/event.h"

namespace Kestrova::Logging {
class ILogger;
}

namespace Kestrova::Messaging {

// The message bus, by which packages and screens talk that don't know each other. Whoever has registered for a type
// hears of every message that is sent as exactly that type, inside the call. A recipient's error is logged and
// disturbs neither the sender nor the other recipients. Main thread only.
//
//     _subscription = messenger.Register<LoginMessage>([this](const LoginMessage&) { Refresh(); });
//     Messenger::Send(LoginMessage());
class IMessenger {
public:
    virtual ~IMessenger() = default;

    template <class TMessage>
    [[nodiscard]] engine::Subscription Register(std::function<void(const TMessage&)> handler) {
        return RegisterType(typeid(TMessage), [handler = std::move(handler)](const Message& message) {
            handler(static_cast<const TMessage&>(message));
        });
    }
    template <class TMessage>
    void Send(const TMessage& message) {
        SendType(typeid(TMessage), message);
    }
    // Ends every registration.
    virtual void Reset() = 0;

protected:
    virtual engine::Subscription RegisterType(std::type_index type,
                                              std::function<void(const Message&)> handler) = 0;
    virtual void SendType(std::type_index type, const Message& message) = 0;
};

class Messenger {
public:
    // The session's bus.
    static IMessenger& Default();
    // The same bus for a sender with a log of its own: its messages and their failures are written there.
    static std::unique_ptr<IMessenger> Create(Logging::ILogger& logger);

    template <class TMessage>
    static void Send(const TMessage& message) {
        Default().Send(message);
    }
};

}  // namespace Kestrova::Messaging
