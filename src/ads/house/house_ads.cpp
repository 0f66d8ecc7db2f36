/*
 * Shows the game's own ads, either over the full screen with a countdown or as views that are
 * switched on and off. Both ways of opening a full-screen ad meet in Open, which stores the
 * callbacks and starts the countdown; update runs it down, and ShowTime reports the ad as seen and
 * frees the close button. A set _closed callback is what marks an ad as open, for the back key and
 * the window pause as well. Close ends the ad and calls it.
 */
#include "ads/house/house_ads.h"

#include <cmath>
#include <string>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/draw/text.h"
#include "engine/input/input.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/layout.h"
#include "host/api/am.h"
#include "host/api/window_pause.h"
#include "platform/services.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(HouseAds) {
    FIELD(_fullScreen);
    FIELD(_banner);
    FIELD(_card);
    FIELD(_song);
    FIELD(_film);
    FIELD(_linkButton);
    FIELD(_closeButton);
    FIELD(_time);
    FIELD(_pictures);
    OPERATION(Close);
}

void HouseAds::created() {
    AM::Register<HouseAds>(*this);
    _linkButton->onClick.subscribe(life(), [this] {
        auto* desktop = platform::Services::current().desktop.get();
        if (desktop && !_address.empty()) desktop->openAddress(_address);
    });
    _film->failed.subscribe(life(), [this](const std::string& reason) {
        engine::logWarning("[Ads] The picture stands in for the film: " + reason);
        // Open has already switched on a picture, so hiding the film is enough to reveal it.
        _film->node().setActive(false);
    });
    // The reference is tested first because the function may be called after this component is
    // gone.
    WindowPause::Current().IsAdOpen = [self = engine::Ref(this)] { return self && self->_closed; };
    if (auto* ads = platform::DesktopAds::current()) ads->setScreen(this);
}

void HouseAds::destroyed() {
    if (auto* ads = platform::DesktopAds::current()) ads->setScreen(nullptr);
}

void HouseAds::open(platform::AdFormat format, std::function<void()> seen, std::function<void()> closed) {
    using enum platform::AdFormat;
    // What pays may be given up at any time, and offers are left as one likes.
    const bool isRewarded = format == Rewarded || format == RewardedInterstitial;
    // Rewarded kinds run 10 seconds, an offerwall 0 and the others 3. With 0 the seen callback
    // runs before this method returns.
    const float seconds = isRewarded ? RewardSeconds : format == Offerwall ? 0 : CloseSeconds;
    Open(_next, seconds, isRewarded, std::move(seen), std::move(closed));
    // Another picture each time.
    _next = (_next + 1) % _pictures->childCount();
}

engine::Task<bool> HouseAds::PresentVideoAsync(AdsVideoDto video, std::optional<std::string> file,
                                               bool isRewarded, std::function<void()> earned) {
    if (video.img < 0 || video.img >= _pictures->childCount()) {
        engine::logError("[Ads] Invalid fallback image index: " + std::to_string(video.img));
        video.img = 0;
    }
    engine::CompletionSource<bool> closed;
    // Shared, because both callbacks need it after this method has returned.
    const auto isSeen = std::make_shared<bool>(false);
    // Must be set before Open, which shows the link button only if there is an address.
    _address = video.surl_android;
    Open(
        video.img, static_cast<float>(isRewarded ? video.rvt : video.st), false,
        [isSeen, earned = std::move(earned)] {
            *isSeen = true;
            if (earned) earned();
        },
        [closed, isSeen] { closed.trySetResult(bool(*isSeen)); });
    if (file) {
        // Has to follow Open, which hides the film.
        _film->node().setActive(true);
        _film->setAddress("file://" + *file);
        _film->play();
    }
    return closed.task();
}

void HouseAds::Open(int index, float seconds, bool canGiveUp, std::function<void()> seen,
                    std::function<void()> closed) {
    _seen = std::move(seen);
    _closed = std::move(closed);
    _left = seconds;
    for (int i = 0; i < _pictures->childCount(); ++i) _pictures->child(i)->setActive(i == index);
    // Set before ShowTime, which turns the button on again at once when there is no time to wait.
    _closeButton->setActive(canGiveUp);
    _linkButton->node().setActive(!_address.empty());
    _film->node().setActive(false);
    _fullScreen->setActive(true);
    ShowTime();
}

const engine::Ref<engine::Node>& HouseAds::ViewOf(platform::AdFormat format) const {
    return format == platform::AdFormat::Banner      ? _banner
           : format == platform::AdFormat::AudioIcon ? _song
                                                     : _card;
}

void HouseAds::setVisible(platform::AdFormat format, bool visible) {
    if (const auto& view = ViewOf(format)) view->setActive(visible);
}

engine::Rect HouseAds::placeOf(platform::AdFormat format) const {
    const auto& view = ViewOf(format);
    // A hidden or empty view takes no room, so the answer is an empty rectangle.
    if (!view || !view->isActive() || view->childCount() == 0) return {};
    // Brings the layout up to date before the corners are read. Opposite corners at (10, 20) and
    // (330, 70) give a place 320 wide and 50 high.
    engine::layout::updateAll();
    engine::Vec3 corners[4];
    view->child(0)->get<engine::RectTransform>()->worldCorners(corners);
    const engine::Vec3 from = corners[0], to = corners[2];
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

void HouseAds::update() {
    if (!_closed) return;
    engine::Screen::current().keepMoving();
    // Once the time is up ShowTime isn't called from here again, though the screen is kept moving
    // until the ad closes.
    if (_left <= 0) return;
    _left -= engine::Session::current().clock().deltaTime();
    ShowTime();
}

void HouseAds::ShowTime() {
    // Rounded up, so 2.1 seconds left reads 3, and 0 appears only when the wait is really over.
    const int seconds = std::max(0, static_cast<int>(std::ceil(_left)));
    if (std::exchange(_shownSeconds, seconds) != seconds) _time->setText(std::to_string(seconds));
    _time->node().parent()->setActive(seconds > 0);
    if (_left > 0) return;
    _closeButton->setActive(true);
    // Emptied before the call, so the ad is reported as seen once at most.
    if (const auto seen = std::exchange(_seen, nullptr)) seen();
}

void HouseAds::TakeBackKey() {
    auto& input = engine::Input::current();
    if (!_closed || !input.wasBackPressed()) return;
    // Taken even while the ad can't be closed yet, so that windows below don't react to it.
    input.take(engine::Key::Back);
    if (_closeButton->isSelfActive()) Close();
}

void HouseAds::Close() {
    if (!_closed) return;
    _fullScreen->setActive(false);
    // An ad closed before its time must not be reported as seen later.
    _seen = nullptr;
    _address.clear();
    // Emptied before the call, so the callback finds no ad open and may open the next one without
    // its state being wiped here.
    std::exchange(_closed, nullptr)();
}

}  // namespace Kestrova::Tillwick::Presentation
