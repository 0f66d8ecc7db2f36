/*
 * Stands in for an ad network on the desktop: it answers requests with events of its own making,
 * and `behaviour_` decides whether they fail, come late, come twice or stay away. A loaded ad
 * waits in `ready_` until a fullscreen showing or the payment for a view takes it out. Ad events
 * go through `post`, which may delay or double them, and on to `tell`. Fullscreen ads use
 * `screen_`, if there is one, which calls back `reward` and `close`; views are refreshed by a
 * timer until they are hidden.
 */
#include "platform/ads.h"

#include <utility>

#include "engine/base/async.h"
#include "platform/services.h"

namespace platform {
namespace {

constexpr std::pair<std::string_view, DesktopAds::Behaviour> behaviours[] = {
    {"nothing", DesktopAds::Behaviour::Nothing},
    {"ready", DesktopAds::Behaviour::Ready},
    {"slow", DesktopAds::Behaviour::Slow},
    {"fails", DesktopAds::Behaviour::Fails},
    {"closes_early", DesktopAds::Behaviour::ClosesEarly},
    {"rewards_late", DesktopAds::Behaviour::RewardsLate},
    {"repeats", DesktopAds::Behaviour::Repeats},
    {"silent", DesktopAds::Behaviour::Silent},
    {"forgets", DesktopAds::Behaviour::Forgets},
};

// `lateSeconds` has to stay above zero, because the delay is what puts a late reward behind the
// Hidden event.
constexpr double slowSeconds = 8, earlySeconds = 2, lateSeconds = 0.6, refreshSeconds = 45;

}  // namespace

DesktopAds* DesktopAds::current() {
    // Null when there is no ad service or when it is of another class, so callers have to check.
    return dynamic_cast<DesktopAds*>(Services::current().ads.get());
}

void DesktopBidder::ask(const Request& request, std::function<void(const Answer&)> answered) {
    const Answer answer = hasBids ? Answer{true, "House bid for " + request.slotId} : Answer{false, "No bid"};
    // The answer is known already but is posted, so that the caller isn't called back from within
    // `ask`.
    engine::postToMain([answer, answered = std::move(answered)] { answered(answer); });
}

void DesktopAds::setBehaviour(Behaviour behaviour) {
    behaviour_ = behaviour;
    bidder_.hasBids = behaviour != Behaviour::Nothing;
}

bool DesktopAds::setBehaviour(std::string_view name) {
    for (const auto& [known, behaviour] : behaviours) {
        if (known != name) continue;
        setBehaviour(behaviour);
        return true;
    }
    return false;
}

void DesktopAds::post(AdEvent event, double seconds) {
    const int times = behaviour_ == Behaviour::Repeats ? 2 : 1;
    // A timer may fire when this object is gone. The weak pointer tells, and is asked before each
    // repetition.
    const auto answer = [this, times, alive = std::weak_ptr(alive_), event = std::move(event)] {
        for (int i = 0; i < times && !alive.expired(); ++i) tell(event);
    };
    // Even without a delay, listeners aren't called from within `load` or `show`, since `tell`
    // posts to the main loop.
    if (seconds <= 0) return answer();
    engine::Session::current().timers().add(engine::TimeSpan::fromSeconds(seconds), engine::ClockKind::Real,
                                            answer);
}

void DesktopAds::initialize(std::vector<std::string>, std::string) {
    engine::postToMain([this, alive = std::weak_ptr(alive_)] {
        if (!alive.expired()) initialized.raise(true, {{"House", "DesktopAds", "1", "Ready"}});
    });
}

void DesktopAds::setExtra(AdFormat, const std::string& unitId, const std::string& name,
                          const std::string& value) {
    // Kept until the next load of this unit that brings an ad, which takes it out and names it as
    // `dspName`. Other names are ignored.
    if (name == "amazon_ad_response") bids_[unitId] = value;
}

void DesktopAds::load(AdFormat format, const std::string& unitId) {
    AdEvent event{AdEvent::Kind::LoadFailed, format, unitId, {}, {}, {}};
    event.ad.unitId = unitId;
    if (behaviour_ == Behaviour::Nothing) {
        event.failure = {NoFill, "No fill", {}};
        return post(std::move(event));
    }
    event.kind = AdEvent::Kind::Loaded;
    event.ad.networkName = "House";
    event.ad.format = engine::enumName(format);
    event.ad.creativeId = "house-" + std::to_string(++loaded_);
    if (auto bid = bids_.extract(unitId)) event.ad.dspName = std::move(bid.mapped());
    event.ad.revenue = 0.01;
    event.ad.revenuePrecision = "exact";
    event.ad.waterfallName = "desktop";
    event.ad.answers = {{.network = "House", .status = "Loaded"}};
    // There is one ad for each unit, so loading again replaces the one that waits. It is stored
    // before Loaded is posted, so a listener can show it right away.
    ready_[unitId] = event.ad;
    post(std::move(event), behaviour_ == Behaviour::Slow ? slowSeconds : 0);
}

bool DesktopAds::isReady(AdFormat, const std::string& unitId) const {
    return ready_.contains(unitId);
}

void DesktopAds::show(AdFormat format, const std::string& unitId, const std::string& placement,
                      const std::string&) {
    AdEvent event{AdEvent::Kind::DisplayFailed, format, unitId, {}, {}, {}};
    // The ad is taken out even if showing it then fails, so the unit has to be loaded again before
    // the next try. If none was there, the record holds just the unit and the placement.
    const auto ready = ready_.extract(unitId);
    event.ad = ready ? ready.mapped() : AdRecord{.unitId = unitId};
    event.ad.placement = placement;
    if (!ready) {
        event.failure = {FullscreenAdNotReady, "The ad isn't ready.", {}};
        return post(std::move(event));
    }
    // The ad is used up, but no event tells of it.
    if (behaviour_ == Behaviour::Silent) return;
    if (behaviour_ == Behaviour::Fails) {
        event.failure = {NoFill, "The ad can't be shown.", {}};
        return post(std::move(event));
    }
    event.kind = AdEvent::Kind::Displayed;
    post(event);
    event.kind = AdEvent::Kind::RevenuePaid;
    post(event);
    // The screen isn't opened and no reward is given: Hidden follows after 2 seconds.
    if (behaviour_ == Behaviour::ClosesEarly) {
        event.kind = AdEvent::Kind::Hidden;
        return post(std::move(event), earlySeconds);
    }
    // Without a screen the ad counts as watched to its end. The reward has to come first, because
    // `close` sends the one that is held back in `late_`.
    if (!screen_) {
        reward(event);
        return close(std::move(event));
    }
    // Makes a callback from a method. Each has its own copy of the event and does nothing once
    // this object is gone.
    const auto whileAlive = [this, event = std::move(event)](void (DesktopAds::*call)(AdEvent)) {
        return [this, call, alive = std::weak_ptr(alive_), event] {
            if (!alive.expired()) (this->*call)(event);
        };
    };
    shown_ = unitId;
    screen_->open(format, whileAlive(&DesktopAds::reward), whileAlive(&DesktopAds::close));
}

void DesktopAds::reward(AdEvent event) {
    // Other formats pass through here too, as `show` doesn't tell them apart; they get no reward.
    if (event.format != AdFormat::Rewarded && event.format != AdFormat::RewardedInterstitial) return;
    event.kind = AdEvent::Kind::Rewarded;
    if (behaviour_ == Behaviour::RewardsLate) {
        late_ = std::move(event);
    } else {
        post(std::move(event));
    }
}

void DesktopAds::close(AdEvent event) {
    shown_.clear();
    if (behaviour_ == Behaviour::Forgets) return;
    // Posted before Hidden but told after it: the reward waits 0.6 seconds, Hidden doesn't. The
    // exchange empties `late_`, so the next ad that closes can't send it again.
    if (late_) post(*std::exchange(late_, std::nullopt), lateSeconds);
    event.kind = AdEvent::Kind::Hidden;
    post(std::move(event));
}

void DesktopAds::showView(AdFormat format, const std::string& unitId, const std::string& placement,
                          const std::string&) {
    if (screen_) screen_->setVisible(format, true);
    // Each showing gets a new number, by which its timer knows whether it still counts. If a unit
    // is shown as 1, hidden, and shown again as 2, the timer of 1 finds a 2 and ends, so only one
    // chain of refreshes goes on.
    views_[unitId] = ++showings_;
    payView(format, unitId, placement);
    refreshView(format, unitId, placement);
}

void DesktopAds::refreshView(AdFormat format, const std::string& unitId, const std::string& placement) {
    const auto next = [this, alive = std::weak_ptr(alive_), showing = views_[unitId], format, unitId,
                       placement] {
        if (alive.expired()) return;
        const auto view = views_.find(unitId);
        if (view == views_.end() || view->second != showing) return;
        // `load` stores its ad at once, so `payView` finds it in the same step, without waiting
        // for the Loaded event.
        load(format, unitId);
        payView(format, unitId, placement);
        refreshView(format, unitId, placement);
    };
    engine::Session::current().timers().add(engine::TimeSpan::fromSeconds(refreshSeconds),
                                            engine::ClockKind::Real, next);
}

// Each ad pays once, when it is seen.
void DesktopAds::payView(AdFormat format, const std::string& unitId, const std::string& placement) {
    // Taking the ad out is what keeps it from paying twice: showing the view again without a new
    // load pays nothing.
    auto ready = ready_.extract(unitId);
    if (!ready) return;
    ready.mapped().placement = placement;
    post({AdEvent::Kind::RevenuePaid, format, unitId, std::move(ready.mapped()), {}, {}});
}

void DesktopAds::hideView(AdFormat format, const std::string& unitId) {
    // This also ends the refreshes. The pending timer isn't cancelled, but finds no entry when it
    // fires and doesn't set another.
    views_.erase(unitId);
    if (screen_) screen_->setVisible(format, false);
}

}  // namespace platform
