#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/geometry.h"

namespace platform {

enum class AdFormat { AppOpen, Interstitial, Rewarded, Banner, Mrec };

// What the network says of one ad.
struct AdRecord {
    std::string unitId, format, networkName, networkPlacement, placement, creativeId, revenuePrecision,
        dspName, waterfallName;
    double revenue = 0;
    std::int64_t latencyMs = 0;
};

struct AdFailure {
    int code = 0;
    std::string message, mediatedMessage;
};

struct AdEvent {
    enum class Kind {
        Loaded,
        LoadFailed,
        Displayed,
        DisplayFailed,
        Hidden,
        Rewarded,
        Clicked,
        RevenuePaid,
        Expanded,
        Collapsed,
        ReviewIdGenerated,
    };
    Kind kind;
    AdFormat format;
    std::string unitId;
    AdRecord ad;
    AdFailure failure;     // of LoadFailed and DisplayFailed
    std::string reviewId;  // of ReviewIdGenerated
};

// The network that mediates between ad networks. Answers come as events, never inside the call.
class IAdMediation {
public:
    enum ErrorCode {
        NoFill = 204,
        AdLoadFailed = -5001,
        InvalidAdUnitId = -5603,
        NoNetwork = -1009,
        NetworkTimeout = -1001,
        NetworkError = -1000,
        FullscreenAdAlreadyLoading = -26,
        FullscreenAdNotReady = -24,
        FullscreenAdAlreadyShowing = -23,
    };
    struct NetworkAdapter {
        std::string networkName, className, version, status;
    };

    virtual ~IAdMediation() = default;
    virtual std::string version() const = 0;
    virtual void initialize(std::vector<std::string> unitIds, std::string userId) = 0;
    engine::Event<bool, const std::vector<NetworkAdapter>&> initialized;  // successfully or not
    virtual void setHasConsent(bool consent) = 0;
    // None until it has been set.
    virtual std::optional<bool> hasConsent() const { return std::nullopt; }
    // Which privacy rules hold where the player is: "Unknown", "Gdpr" or "Other".
    virtual std::string userGeography() const { return "Unknown"; }
    virtual void setMuted(bool muted) = 0;

    // Full-screen formats.
    virtual void load(AdFormat format, const std::string& unitId) = 0;
    virtual bool isReady(AdFormat format, const std::string& unitId) const = 0;
    virtual void show(AdFormat format, const std::string& unitId, const std::string& placement,
                      const std::string& customData) = 0;

    // Banner and MREC views. They load and refresh by themselves once made.
    virtual void createView(AdFormat format, const std::string& unitId) = 0;
    virtual void showView(AdFormat format, const std::string& unitId, const std::string& placement,
                          const std::string& customData) = 0;
    virtual void hideView(AdFormat format, const std::string& unitId) = 0;
    virtual void destroyView(AdFormat format, const std::string& unitId) = 0;
    virtual engine::Rect viewLayout(AdFormat format, const std::string& unitId) const = 0;  // in pixels

    engine::Event<const AdEvent&> adEvent;
};

// There are no ads for a desktop: initialising works, each load ends with "no fill". A test can let the next
// loads succeed and say how a shown ad ends.
class DesktopAds final : public IAdMediation {
public:
    enum class Outcome { NoFill, Watched, ClosedEarly };
    void setOutcome(Outcome outcome) { outcome_ = outcome; }

    std::string version() const override { return "desktop"; }
    void initialize(std::vector<std::string> unitIds, std::string userId) override;
    void setHasConsent(bool) override {}
    void setMuted(bool) override {}
    void load(AdFormat format, const std::string& unitId) override;
    bool isReady(AdFormat format, const std::string& unitId) const override;
    void show(AdFormat format, const std::string& unitId, const std::string& placement,
              const std::string& customData) override;
    void createView(AdFormat format, const std::string& unitId) override { load(format, unitId); }
    void showView(AdFormat, const std::string&, const std::string&, const std::string&) override {}
    void hideView(AdFormat, const std::string&) override {}
    void destroyView(AdFormat, const std::string&) override {}
    engine::Rect viewLayout(AdFormat, const std::string&) const override { return {}; }

private:
    void post(AdEvent event);

    Outcome outcome_ = Outcome::NoFill;
    std::set<std::string> ready_;
    std::shared_ptr<int> alive_ = std::make_shared<int>(0);
};

}  // namespace platform
