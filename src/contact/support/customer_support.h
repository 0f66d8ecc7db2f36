#pragma once

#include "contact/api/support.h"
#include "data/api/configuration.h"
#include "engine/base/record.h"
#include "host/api/service_collection.h"

namespace Kestrova::Tillwick {

// What the loading screen's button needs before the configuration is there.
struct ContactSupportSettings {
    ENGINE_RECORD(ContactSupportSettings)
    bool e = false;       // there is a button
    std::int32_t d = 0;   // milliseconds until it appears
    std::string m, t, u;  // support's address, the button's text, the player's id
    bool sl = false;      // kept for the log service
    bool operator==(const ContactSupportSettings&) const = default;
};

class CustomerSupportService final : public ICustomerSupportService {
public:
    // The session's only one.
    static CustomerSupportService& Instance();

    bool IsPreloaderButtonEnabled() override { return Settings().e; }
    engine::TimeSpan PreloaderButtonDelay() override {
        return engine::TimeSpan::fromMilliseconds(Settings().d);
    }
    std::string PreloaderButtonText() override { return Settings().t; }
    engine::Task<void> ContactSupport(IServiceProvider* services,
                                      Support::CustomerSupportCategory category) override;

    const std::string& SavedUserId() { return Settings().u; }
    const std::string& Email() { return Settings().m; }
    // Keeps what the next start needs.
    void RefreshData(const IConfiguration& configuration, const std::string& userId);

private:
    const ContactSupportSettings& Settings();

    std::optional<ContactSupportSettings> _settings;
};

void AddSupport(IServiceCollection& services);

}  // namespace Kestrova::Tillwick
