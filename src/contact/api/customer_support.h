#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/task.h"
#include "host/api/service_provider.h"

namespace Kestrova::Support {

// What a player turns to the support for; the name goes out.
ENGINE_ENUM(CustomerSupportCategory, std::int32_t, PaymentIssue, Bug, PrivacyRequest, GeneralIssue, Loading,
            AnrInLastSession, Feedback)

}  // namespace Kestrova::Support

namespace Kestrova::Support::Logs {

// Sends the last lines of the log, with what identifies the player, to the game's services.
class ICustomerSupportLogsService {
public:
    virtual ~ICustomerSupportLogsService() = default;
    // Ends well also when nothing could be sent: that is only logged.
    virtual engine::Task<void> SendReportAsync(CustomerSupportCategory category, std::string ticketId,
                                               engine::CancelToken token) = 0;
};

// What a report says of player and device. A game may know better.
class CustomerSupportLogServiceValues {
public:
    CustomerSupportLogServiceValues(IServiceProvider& serviceProvider,
                                    std::function<std::string()> servicesUrlGetter)
        : _serviceProvider(serviceProvider), _servicesUrlGetter(std::move(servicesUrlGetter)) {}
    virtual ~CustomerSupportLogServiceValues() = default;

    virtual std::string ServicesUrl() const { return _servicesUrlGetter(); }
    virtual std::string PlatformName() const;
    virtual std::string DeviceModel() const;
    // Two to four numbers with dots; an error when it's something else.
    virtual std::string Version() const;
    // In bytes; 0 or less for none of it.
    virtual int CurrentLogsSizeLimit() const;
    virtual int PreviousLogsSizeLimit() const;
    virtual std::string UserId() const;
    // In ascending order; none when nobody knows them.
    virtual std::optional<std::vector<std::int32_t>> UserSegments() const;

protected:
    IServiceProvider& _serviceProvider;

private:
    std::function<std::string()> _servicesUrlGetter;
};

// The logs, the token and the settings are found among the services.
std::unique_ptr<ICustomerSupportLogsService> MakeCustomerSupportLogsService(
    IServiceProvider& services, std::unique_ptr<CustomerSupportLogServiceValues> values);

}  // namespace Kestrova::Support::Logs
