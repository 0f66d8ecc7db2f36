#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/task.h"

namespace platform {

// The service that finds out where an install came from and hears of chosen events.
class IAttribution {
public:
    using Attributes = std::vector<std::pair<std::string, std::string>>;
    struct Settings {
        std::string apiKey, apiSecret, customUserId;
        bool enableLogging = false;
        std::int64_t sessionTimeoutSeconds = 0;         // 0: the service's own
        std::int32_t waitForTrackingAuthorization = 0;  // seconds; 0: the service's own
    };
    struct Purchase {
        std::string eventName, productId, currency, receipt;
        double price = 0;
        Attributes attributes;
        bool isRestored = false;
    };
    struct AdRevenue {
        std::string platform, currency, unitId, adType, networkName, placementName, precision, impressionId;
        double revenue = 0;
    };
    struct InstallReferrer {
        std::string url, version;
        std::int64_t clickSeconds = 0, installSeconds = 0;
    };

    virtual ~IAttribution() = default;
    virtual void start(const Settings& settings) = 0;
    virtual void sendEvent(const std::string& name, const Attributes& attributes = {}) = 0;
    virtual void sendPurchase(const Purchase& purchase) = 0;
    virtual void sendAdRevenue(const AdRevenue& revenue) = 0;
    virtual void setGlobalProperty(const std::string& key, const std::string& value, bool override) = 0;
    virtual void setCustomUserId(const std::optional<std::string>& id) = 0;
    // None when the install has no referrer.
    virtual engine::Task<std::optional<InstallReferrer>> installReferrer() = 0;
};

// Accepts everything and sends nothing.
class DesktopAttribution final : public IAttribution {
public:
    void start(const Settings&) override {}
    void sendEvent(const std::string&, const Attributes&) override {}
    void sendPurchase(const Purchase&) override {}
    void sendAdRevenue(const AdRevenue&) override {}
    void setGlobalProperty(const std::string&, const std::string&, bool) override {}
    void setCustomUserId(const std::optional<std::string>&) override {}
    engine::Task<std::optional<InstallReferrer>> installReferrer() override;
};

}  // namespace platform
