/*
 * Carries messages from senders to handlers through one bus per session, keyed by the exact
 * message type. Handlers subscribe either bare, with the caller holding the subscription, or for a
 * recipient, with the bus holding it until the recipient is unregistered or gone. The logging
 * messenger keeps no handlers itself: it forwards to the same bus and adds log entries, so a
 * handler registered through one messenger also hears messages sent through another. Sending hands
 * the bus a failure callback, which decides how a handler's error is reported.
 */
#include "core/api/messenger.h"

#include <map>
#include <vector>

#include "core/api/logging.h"
#include "engine/base/log.h"
#include "engine/base/object.h"
#include "engine/base/session.h"

namespace Kestrova::Messaging {
namespace {

using engine::Error;
using engine::Referable;
using FailureHandler = std::function<void(const Error&)>;

constexpr Logging::EventId MessageSent{1374758524, "Message"}, MessageFailed{1675045063, "MessageFailed"},
    RecipientAlreadySubscribed{2015768640, "RecipientAlreadySubscribed"};

class MessageBus final : public engine::Object, public IMessenger {
public:
    using IMessenger::Handler;

    void Reset() override {
        // Bare subscriptions have no entry here, so the events below must be cleared as well.
        _registrations.clear();
        for (auto& [type, recipients] : _recipients) recipients.clear();
    }
    void Deliver(std::type_index type, const Message& message, const FailureHandler& failed) {
        // The lookup uses find, so sending a type nobody subscribed to does nothing and adds no
        // entry. A message sent as a derived type doesn't reach handlers of its base.
        if (const auto found = _recipients.find(type); found != _recipients.end())
            found->second.raise(message, failed);
    }

    engine::Subscription RegisterType(std::type_index type, Handler handler) override {
        // The first subscription to a type creates its event.
        return _recipients[type].subscribe(
            [handler = std::move(handler)](const Message& message, const FailureHandler& failed) {
                // Each handler is guarded on its own, so one that throws doesn't keep the message
                // from the next, and the sender gets no exception from it.
                try {
                    handler(message);
                } catch (...) {
                    failed(Error::current());
                }
            });
    }

    void RegisterRecipient(const Referable& recipient, std::type_index type, Handler handler) override {
        // Those who are gone make room: a new recipient may stand where an old one stood.
        std::erase_if(_registrations, [](const Registration& entry) { return !entry.recipient; });
        // One recipient may subscribe to several types, but once to each.
        if (IsRecipientRegistered(recipient, type)) {
            throw Error::invalidOperation(
                "The target recipient has already subscribed to the target message.");
        }
        // The handler holds a weak reference, not the recipient itself. After the recipient is
        // gone its entry stays until a later registration sweeps it out, and this check keeps the
        // handler from running meanwhile.
        const engine::Ref<const Referable> alive(&recipient);
        engine::Subscription subscription =
            RegisterType(type, [alive, handler = std::move(handler)](const Message& message) {
                if (alive) handler(message);
            });
        _registrations.push_back({alive, type, std::move(subscription)});
    }
    bool IsRecipientRegistered(const Referable& recipient, std::type_index type) const override {
        for (const Registration& entry : _registrations) {
            if (entry.recipient == &recipient && entry.type == type) return true;
        }
        return false;
    }
    void UnregisterRecipient(const Referable& recipient, std::type_index type) override {
        // Dropping the entry drops its subscription, which is all that unsubscribing takes. Bare
        // subscriptions made with RegisterType are not found here.
        std::erase_if(_registrations, [&](const Registration& entry) {
            return entry.recipient == &recipient && entry.type == type;
        });
    }
    void UnregisterAll(const Referable& recipient) override {
        std::erase_if(_registrations,
                      [&](const Registration& entry) { return entry.recipient == &recipient; });
    }

protected:
    void SendType(std::type_index type, const Message& message) override {
        Deliver(type, message,
                [&](const Error& error) { engine::logException(error, message.ToString() + " failed"); });
    }

private:
    struct Registration {
        engine::Ref<const Referable> recipient;
        std::type_index type;
        engine::Subscription subscription;
    };

    std::map<std::type_index, engine::Event<const Message&, const FailureHandler&>> _recipients;
    std::vector<Registration> _registrations;
};

// Looked up on each call and not stored, so messengers follow the current session.
MessageBus& Bus() {
    return engine::Session::current().get<MessageBus>();
}

// Every sender may have one: all of them stand before the same bus.
class LoggerMessenger final : public engine::Object, public IMessenger {
public:
    // The logger is kept by reference and must outlive the messenger.
    explicit LoggerMessenger(Logging::ILogger& logger) : _logger(logger) {}
    void Reset() override { Bus().Reset(); }
    void UnregisterAll(const Referable& recipient) override { Bus().UnregisterAll(recipient); }

protected:
    engine::Subscription RegisterType(std::type_index type, Handler handler) override {
        return Bus().RegisterType(type, std::move(handler));
    }
    void RegisterRecipient(const Referable& recipient, std::type_index type, Handler handler) override {
        // A duplicate is logged here because this is where the logger is known; the error still
        // reaches the caller, as does any other kind, unlogged.
        try {
            Bus().RegisterRecipient(recipient, type, std::move(handler));
        } catch (const Error& error) {
            if (error.kind() == engine::ErrorKind::InvalidOperation) {
                Logging::Log(_logger, Logging::LogLevel::Error, RecipientAlreadySubscribed, error,
                             "The recipient {Recipient} has already subscribed to message {Message}",
                             engine::classNameOf(recipient), engine::simpleTypeName(type));
            }
            throw;
        }
    }
    bool IsRecipientRegistered(const Referable& recipient, std::type_index type) const override {
        return Bus().IsRecipientRegistered(recipient, type);
    }
    void UnregisterRecipient(const Referable& recipient, std::type_index type) override {
        Bus().UnregisterRecipient(recipient, type);
    }
    void SendType(std::type_index type, const Message& message) override {
        // The message text is built just when debug logging is on.
        if (_logger.IsEnabled(Logging::LogLevel::Debug)) {
            Logging::Log(_logger, Logging::LogLevel::Debug, MessageSent, {}, "{Message}", message.ToString());
        }
        // Deliver is used in place of SendType, so that failures go to this logger and not to the
        // engine's log.
        Bus().Deliver(type, message, [&](const Error& error) {
            Logging::Log(_logger, Logging::LogLevel::Error, MessageFailed, error, "{Message} failed",
                         message.ToString());
        });
    }

private:
    Logging::ILogger& _logger;
};

// One per session; empty until SetDefault is called.
struct DefaultMessenger {
    std::shared_ptr<IMessenger> messenger;
};

}  // namespace

IMessenger& Messenger::Default() {
    // The result is a plain reference. Don't keep it across SetDefault, which may release the
    // messenger it points to.
    const auto& chosen = engine::Session::current().get<DefaultMessenger>().messenger;
    return chosen ? *chosen : Bus();
}

void Messenger::SetDefault(std::shared_ptr<IMessenger> messenger) {
    // Null is refused, so a chosen default can be replaced but not taken back to the bare bus this
    // way.
    if (!messenger) throw Error::argumentNull("Default");
    engine::Session::current().get<DefaultMessenger>().messenger = std::move(messenger);
}

std::unique_ptr<IMessenger> Messenger::Create(Logging::ILogger& logger) {
    return std::make_unique<LoggerMessenger>(logger);
}

}  // namespace Kestrova::Messaging
