#include "core/api/messenger.h"

#include <map>

#include "core/api/logging.h"
#include "engine/base/log.h"
#include "engine/base/object.h"
#include "engine/base/session.h"

namespace Kestrova::Messaging {
namespace {

using FailureHandler = std::function<void(const engine::Error&)>;

constexpr Logging::EventId MessageSent{1374758524, "Message"};
constexpr Logging::EventId MessageFailed{1675045063, "MessageFailed"};

class MessageBus final : public engine::Object, public IMessenger {
public:
    void Reset() override {
        for (auto& [type, recipients] : _recipients) recipients.clear();
    }
    void Deliver(std::type_index type, const Message& message, const FailureHandler& failed) {
        if (const auto found = _recipients.find(type); found != _recipients.end())
            found->second.raise(message, failed);
    }

    engine::Subscription RegisterType(std::type_index type,
                                      std::function<void(const Message&)> handler) override {
        return _recipients[type].subscribe(
            [handler = std::move(handler)](const Message& message, const FailureHandler& failed) {
                try {
                    handler(message);
                } catch (...) {
                    failed(engine::Error::current());
                }
            });
    }

protected:
    void SendType(std::type_index type, const Message& message) override {
        Deliver(type, message, [&](const engine::Error& error) {
            engine::logException(error, message.ToString() + " failed");
        });
    }

private:
    std::map<std::type_index, engine::Event<const Message&, const FailureHandler&>> _recipients;
};

MessageBus& Bus() {
    return engine::Session::current().get<MessageBus>();
}

class LoggerMessenger final : public engine::Object, public IMessenger {
public:
    explicit LoggerMessenger(Logging::ILogger& logger) : _logger(logger) {}
    void Reset() override { Bus().Reset(); }

protected:
    engine::Subscription RegisterType(std::type_index type,
                                      std::function<void(const Message&)> handler) override {
        return Bus().RegisterType(type, std::move(handler));
    }
    void SendType(std::type_index type, const Message& message) override {
        if (_logger.IsEnabled(Logging::LogLevel::Debug)) {
            Logging::Log(_logger, Logging::LogLevel::Debug, MessageSent, {}, "{Message}", message.ToString());
        }
        Bus().Deliver(type, message, [&](const engine::Error& error) {
            Logging::Log(_logger, Logging::LogLevel::Error, MessageFailed, error, "{Message} failed",
                         message.ToString());
        });
    }

private:
    Logging::ILogger& _logger;
};

}  // namespace

IMessenger& Messenger::Default() {
    return Bus();
}

std::unique_ptr<IMessenger> Messenger::Create(Logging::ILogger& logger) {
    return std::make_unique<LoggerMessenger>(logger);
}

}  // namespace Kestrova::Messaging
