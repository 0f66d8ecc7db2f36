/*
 * Fits a panel to the screen's safe area by its anchors, and leaves room for the banner by its
 * lower offset. The fit runs on creation, when the rectangle changes and when a message says that
 * the banner's room changed. As the fit itself changes the rectangle, _update keeps it from
 * starting again.
 */
#include "ui/toolkit/safe_area.h"

#include "ads/api/ads_feature.h"
#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/scene/node.h"
#include "engine/scene/rect_transform.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(SafeArea) {
    FIELD(_keepsBanner);
    OPERATION(ApplySafeArea);
}

void SafeArea::created() {
    if (node().rectangle()) {
        life().add(Messaging::Messenger::Default().Register<BannerRoomChangedMessage>(
            [this](const BannerRoomChangedMessage&) { ApplySafeArea(); }));
        return ApplySafeArea();
    }
    engine::logError("Cannot apply safe area - no RectTransform found on " + node().name());
    node().destroy();
}

void SafeArea::rectangleChanged() {
    if (!_update) ApplySafeArea();
}

void SafeArea::ApplySafeArea() {
    engine::RectTransform* panel = node().rectangle();
    if (!panel) return;
    _update = true;
    const engine::Screen& screen = engine::Screen::current();
    const engine::Rect& area = screen.safeArea();
    const auto* ads = AM::Find<IAdsFeature>();
    const auto shareOfScreen = [size = screen.size()](engine::Vec2 pixel) {
        return engine::Vec2{pixel.x / size.x, pixel.y / size.y};
    };
    // Anchors are shares of the screen: on a height of 2000, an area from 100 to 1900 gives 0.05
    // and 0.95.
    panel->setAnchors(shareOfScreen(area.min()), shareOfScreen(area.max()));
    panel->setAnchoredPosition({});
    // The banner's height counts from the safe area's lower edge, not the screen's. Without an ads
    // feature no room is kept.
    panel->setOffsetMin(
        {panel->offsetMin().x, _keepsBanner && ads && ads->BannerUiEnabled() ? BannerHeight : 0});
    panel->setOffsetMax({panel->offsetMax().x, 0});
    // Called while _update is still set, so a layout change made by the action doesn't start
    // another fit through rectangleChanged.
    if (SafeAreaAppliedAction) SafeAreaAppliedAction();
    _update = false;
}

}  // namespace Kestrova::Tillwick::Presentation
