#pragma once

#include <string>

#include "contact/api/customer_support.h"
#include "engine/base/datetime.h"
#include "engine/base/task.h"

namespace Kestrova::Tillwick {

// The subject of a message to support.
std::string GetTag(Support::CustomerSupportCategory category);

// Writes to support, with the logs of the device. It works before the game has started, too, when it can't: what it needs
// is remembered from the last start.
class ICustomerSupportService {
public:
    virtual ~ICustomerSupportService() = default;
    // The button of the loading screen.
    virtual bool IsPreloaderButtonEnabled() = 0;
    virtual engine::TimeSpan PreloaderButtonDelay() = 0;
    virtual std::string PreloaderButtonText() = 0;
    // Sends the logs and then opens a message, also when the logs couldn't be sent. `services` may be none.
    virtual engine::Task<void> ContactSupport(IServiceProvider* services,
                                              Support::CustomerSupportCategory category) = 0;

    // The session's only one.
    static ICustomerSupportService& Instance();
};

// Opens a message with what support needs to know below the player's text. Where it becomes a file, the player is told.
class EmailSender {
public:
    explicit EmailSender(IServiceProvider* services) : _services(services) {}
    void SendEmail(const std::string& address, const std::string& subject, const std::string& body,
                   const std::string& ticketId = {}) const;

private:
    std::string DataBlock(const std::string& ticketId) const;

    IServiceProvider* _services;
};

}  // namespace Kestrova::Tillwick
