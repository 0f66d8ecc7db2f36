#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <typeindex>
#include <utility>

#include "core/api/message.h"
#include "engine/base/error.h"
#include "engine/base/event.h"
#include "engine/base/ref.h"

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
//
// Components may register themselves instead. They need an operation `Receive` for the message, can register once for
// each type, and leave when they are destroyed:
//
//     messenger.Register<LoginMessage>(*this);
class IMessenger {
public:
    virtual ~IMessenger() = default;

    template <class TMessage>
    [[nodiscard]] engine::Subscription Register(std::function<void(const TMessage&)> handler) {
        return RegisterType(typeid(TMessage), [handler = std::move(handler)](const Message& message) {
            handler(static_cast<const TMessage&>(message));
        });
    }
    // An error of the kind InvalidOperation when the recipient is registered already.
    template <class TMessage, std::derived_from<engine::Referable> TRecipient>
    void Register(TRecipient& recipient) {
        RegisterRecipient(recipient, typeid(TMessage), [&recipient](const Message& message) {
            recipient.Receive(static_cast<const TMessage&>(message));
        });
    }
    template <class TMessage>
    bool IsRegistered(const engine::Referable& recipient) const {
        return IsRecipientRegistered(recipient, typeid(TMessage));
    }
    template <class TMessage>
    void Unregister(const engine::Referable& recipient) {
        UnregisterRecipient(recipient, typeid(TMessage));
    }
    virtual void UnregisterAll(const engine::Referable& recipient) = 0;

    template <class TMessage>
    void Send(const TMessage& message) {
        SendType(typeid(TMessage), message);
    }
    // Ends every registration.
    virtual void Reset() = 0;

protected:
    using Handler = std::function<void(const Message&)>;

    virtual engine::Subscription RegisterType(std::type_index type, Handler handler) = 0;
    virtual void RegisterRecipient(const engine::Referable& recipient, std::type_index type,
                                   Handler handler) = 0;
    virtual bool IsRecipientRegistered(const engine::Referable& recipient, std::type_index type) const = 0;
    virtual void UnregisterRecipient(const engine::Referable& recipient, std::type_index type) = 0;
    virtual void SendType(std::type_index type, const Message& message) = 0;
};

class Messenger {
public:
    // What `Send` uses: the session's bus, until the application puts one with a log in front of it.
    static IMessenger& Default();
    static void SetDefault(std::shared_ptr<IMessenger> messenger);
    // The session's bus for a sender with a log of its own: its messages and their failures are written there.
    static std::unique_ptr<IMessenger> Create(Logging::ILogger& logger);

    template <class TMessage>
    static void Send(const TMessage& message) {
        Default().Send(message);
    }
};

}  // namespace Kestrova::Messaging
