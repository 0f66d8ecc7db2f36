#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/geometry.h"

namespace platform {

ENGINE_ENUM(AdFormat, int, AppOpen, Interstitial, Rewarded, Banner, Mrec, AudioIcon, Native,
            RewardedInterstitial, Offerwall)

// What one of the networks has answered that were asked for an ad.
struct AdAnswer {
    std::string network;
    int code = 0;  // of its error; 0 for none
    std::string message, status;
    std::int64_t latencyMs = 0;
};

// What the network says of one ad.
struct AdRecord {
    std::string unitId, format, networkName, networkPlacement, placement, creativeId, revenuePrecision,
        dspName, waterfallName;
    double revenue = 0;
    std::int64_t latencyMs = 0;
    std::vector<AdAnswer> answers;  // of the waterfall, in its order
};

struct AdFailure {
    int code = 0;
    std::string message, mediatedMessage;
    std::vector<AdAnswer> answers;
};

struct AdEvent {
    ENGINE_MEMBER_ENUM(Kind, int, Loaded, LoadFailed, Displayed, DisplayFailed, Hidden, Rewarded, Clicked,
                       RevenuePaid, Expanded, Collapsed, ReviewIdGenerated)
    Kind kind;
    AdFormat format;
    std::string unitId;
    AdRecord ad;
    AdFailure failure;     // of LoadFailed and DisplayFailed
    std::string reviewId;  // of ReviewIdGenerated
};

// A market that names its price before the mediation looks for an ad, so that its bid takes part in the search.
class IAdBidder {
public:
    struct Request {
        AdFormat format;
        std::string slotId;
        int width = 0, height = 0;  // 0 for ads that cover the screen
    };
    struct Answer {
        bool isBid = false;
        std::string text;  // what the mediation reads: the bid, or why there is none
    };
    virtual ~IAdBidder() = default;
    virtual void initialize(const std::string& appId) = 0;
    virtual bool isInitialized() const = 0;
    // Answers once, in a later pass of the main queue.
    virtual void ask(const Request& request, std::function<void(const Answer&)> answered) = 0;
};

// The network that mediates between ad networks. Answers come as events, never inside the call, and on the main thread.
class IAdMediation {
public:
    enum ErrorCode {
        NoFill = 204,
        AdLoadFailed = -5001,  // the answers of the networks tell more
        AdDisplayFailed = -4205,
        AdExpired = -5213,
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
    // None where no market bids.
    virtual IAdBidder* bidder() { return nullptr; }
    // Goes along with the unit's next search for an ad.
    virtual void setExtra(AdFormat format, const std::string& unitId, const std::string& name,
                          const std::string& value) {}

    // Full-screen formats. Of the others, a view looks for its next ad.
    virtual void load(AdFormat format, const std::string& unitId) = 0;
    virtual bool isReady(AdFormat format, const std::string& unitId) const = 0;
    virtual void show(AdFormat format, const std::string& unitId, const std::string& placement,
                      const std::string& customData) = 0;
    // Whether the player has the ad before him. Networks that don't know say no.
    virtual bool isShowing(AdFormat format, const std::string& unitId) const { return false; }

    // Of formats that stay in a place of the screen. They load and refresh by themselves once made.
    virtual void createView(AdFormat format, const std::string& unitId) = 0;
    virtual void showView(AdFormat format, const std::string& unitId, const std::string& placement,
                          const std::string& customData) = 0;
    virtual void hideView(AdFormat format, const std::string& unitId) = 0;
    virtual void destroyView(AdFormat format, const std::string& unitId) = 0;
    // Where it lies on the screen, in pixels from the lower left corner; nothing while nobody sees it.
    virtual engine::Rect viewPlace(AdFormat format, const std::string& unitId) const { return {}; }

    engine::Event<const AdEvent&> adEvent;

protected:
    // For those who answer from threads of their own: the event is raised in a later pass of the main queue, as long as the
    // network is there.
    void tell(AdEvent event) const;

private:
    const std::shared_ptr<const IAdMediation*> self_ = std::make_shared<const IAdMediation*>(this);
};

// Where the house ads are drawn. For a full-screen ad, `seen` is called when the player has seen it to its end, and
// `closed` once, when he has closed it.
class IHouseAdScreen {
public:
    virtual ~IHouseAdScreen() = default;
    virtual void open(AdFormat format, std::function<void()> seen, std::function<void()> closed) = 0;
    // Of those that stay in a place of the screen.
    virtual void setVisible(AdFormat format, bool visible) = 0;
    virtual engine::Rect placeOf(AdFormat format) const = 0;  // in pixels
};

// The market of a desktop: it bids for each slot as long as there are ads at all.
class DesktopBidder final : public IAdBidder {
public:
    bool hasBids = false;

    void initialize(const std::string& appId) override { isInitialized_ = !appId.empty(); }
    bool isInitialized() const override { return isInitialized_; }
    void ask(const Request& request, std::function<void(const Answer&)> answered) override;

private:
    bool isInitialized_ = false;
};

// The ads of a desktop: the game advertises itself. Whoever wants to see how the game copes with a network tells it how
// to behave. Without a screen, ads are seen to their end at once.
class DesktopAds final : public IAdMediation {
public:
    enum class Behaviour {
        Nothing,      // no ad for any request
        Ready,        // always an ad, at once
        Slow,         // an ad some seconds later
        Fails,        // ads that can't be shown
        ClosesEarly,  // ads that go before their end
        RewardsLate,  // the reward comes when the ad has gone
        Repeats,      // each answer comes twice
        Silent,       // no answer to a request to show an ad
        Forgets,      // no word of it when an ad has gone
    };
    void setBehaviour(Behaviour behaviour);
    // "ready", "slow", ...; false when there is no such behaviour.
    bool setBehaviour(std::string_view name);
    void setScreen(IHouseAdScreen* screen) { screen_ = screen; }
    // Those of the running session; none when another network has taken their place.
    static DesktopAds* current();

    std::string version() const override { return "desktop"; }
    void initialize(std::vector<std::string> unitIds, std::string userId) override;
    void setHasConsent(bool consent) override { consent_ = consent; }
    std::optional<bool> hasConsent() const override { return consent_; }
    void setMuted(bool) override {}
    IAdBidder* bidder() override { return &bidder_; }
    void setExtra(AdFormat, const std::string& unitId, const std::string& name,
                  const std::string& value) override;
    void load(AdFormat format, const std::string& unitId) override;
    bool isReady(AdFormat format, const std::string& unitId) const override;
    void show(AdFormat format, const std::string& unitId, const std::string& placement,
              const std::string& customData) override;
    bool isShowing(AdFormat, const std::string& unitId) const override { return shown_ == unitId; }
    void createView(AdFormat format, const std::string& unitId) override { load(format, unitId); }
    void showView(AdFormat format, const std::string& unitId, const std::string& placement,
                  const std::string& customData) override;
    void hideView(AdFormat format, const std::string& unitId) override;
    void destroyView(AdFormat format, const std::string& unitId) override { hideView(format, unitId); }
    engine::Rect viewPlace(AdFormat format, const std::string& unitId) const override {
        return screen_ && views_.contains(unitId) ? screen_->placeOf(format) : engine::Rect();
    }

private:
    void post(AdEvent event, double seconds = 0);
    void reward(AdEvent event);
    void close(AdEvent event);
    // What stays on the screen is followed by another ad after a while.
    void refreshView(AdFormat format, const std::string& unitId, const std::string& placement);
    void payView(AdFormat format, const std::string& unitId, const std::string& placement);

    Behaviour behaviour_ = Behaviour::Nothing;
    IHouseAdScreen* screen_ = nullptr;
    std::optional<bool> consent_;
    DesktopBidder bidder_;
    std::map<std::string, std::string> bids_;  // by unit, until its next search
    std::map<std::string, AdRecord> ready_;
    std::map<std::string, int> views_;  // those that are seen, by unit, with the number of their showing
    int showings_ = 0;
    std::string shown_;            // the unit whose ad covers the game; empty for none
    std::optional<AdEvent> late_;  // a reward that comes when the ad has gone
    int loaded_ = 0;
    std::shared_ptr<int> alive_ = std::make_shared<int>(0);
};

}  // namespace platform
