#include "ads/house/house_ads.h"

#include <cmath>
#include <string>
#include <utility>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(HouseAds) {
    FIELD(_fullScreen);
    FIELD(_banner);
    FIELD(_closeButton);
    FIELD(_time);
    FIELD(_pictures);
    OPERATION(Close);
}

void HouseAds::created() {
    if (auto* ads = platform::DesktopAds::current()) ads->setScreen(this);
}

void HouseAds::destroyed() {
    if (auto* ads = platform::DesktopAds::current()) ads->setScreen(nullptr);
}

void HouseAds::open(platform::AdFormat format, std::function<void(bool)> closed) {
    _closed = std::move(closed);
    _isRewarded = format == platform::AdFormat::Rewarded;
    _left = _isRewarded ? RewardSeconds : CloseSeconds;
    // Another picture each time.
    for (int i = 0; i < _pictures->childCount(); ++i) _pictures->child(i)->setActive(i == _next);
    _next = (_next + 1) % _pictures->childCount();
    // A video may be given up at any time.
    _closeButton->setActive(_isRewarded);
    _fullScreen->setActive(true);
    ShowTime();
}

void HouseAds::setBannerVisible(bool visible) {
    _banner->setActive(visible);
}

void HouseAds::update() {
    if (!_closed || _left <= 0) return;
    _left -= engine::Session::current().clock().deltaTime();
    ShowTime();
}

void HouseAds::ShowTime() {
    const int seconds = std::max(0, static_cast<int>(std::ceil(_left)));
    if (std::exchange(_shownSeconds, seconds) != seconds) _time->setText(std::to_string(seconds));
    _time->node().parent()->setActive(seconds > 0);
    if (seconds == 0) _closeButton->setActive(true);
}

void HouseAds::Close() {
    if (!_closed) return;
    _fullScreen->setActive(false);
    std::exchange(_closed, nullptr)(_left <= 0);
}

}  // namespace Kestrova::Tillwick::Presentation
