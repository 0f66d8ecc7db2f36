#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace platform {

// The service that finds out where an install came from and hears of chosen events.
class IAttribution {
public:
    using Value = std::variant<std::string, std::int64_t, double>;
    using Attributes = std::vector<std::pair<std::string, Value>>;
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
    // How this install came about, as the service names it: "network", "campaign_name" and many more.
    using AttributionHandler = std::function<void(const Attributes&)>;

    virtual ~IAttribution() = default;
    virtual void start(const Settings& settings) = 0;
    virtual void sendEvent(const std::string& name, const Attributes& attributes = {}) = 0;
    virtual void sendPurchase(const Purchase& purchase) = 0;
    virtual void sendAdRevenue(const AdRevenue& revenue) = 0;
    virtual void setGlobalProperty(const std::string& key, const std::string& value, bool override) = 0;
    virtual void setCustomUserId(const std::optional<std::string>& id) = 0;
    // Whether the service finds out where installs come from. If so, the handler hears of it at any time
    // after the start, perhaps several times, on the main thread.
    virtual bool attributesInstalls() const = 0;
    virtual void setAttributionHandler(AttributionHandler handler) = 0;
};

// Accepts everything and sends nothing. Each installation counts as found without an ad, unless TILLWICK_INSTALL says where
// it came from: "network=Friends&campaign_name=Spring".
class DesktopAttribution final : public IAttribution {
public:
    // The file remembers that the game has been told.
    explicit DesktopAttribution(std::string toldFile) : _toldFile(std::move(toldFile)) {}
    void start(const Settings&) override;
    void sendEvent(const std::string&, const Attributes&) override {}
    void sendPurchase(const Purchase&) override {}
    void sendAdRevenue(const AdRevenue&) override {}
    void setGlobalProperty(const std::string&, const std::string&, bool) override {}
    void setCustomUserId(const std::optional<std::string>&) override {}
    bool attributesInstalls() const override { return true; }
    void setAttributionHandler(AttributionHandler handler) override;

private:
    void tell();

    std::string _toldFile;
    AttributionHandler _handler;
    bool _isStarted = false;
};

}  // namespace platform
