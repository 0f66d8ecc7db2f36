#pragma once

#include <functional>

#include "engine/draw/text.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "platform/ads.h"

namespace Kestrova::Tillwick::Presentation {

// Draws the ads in which the farm advertises itself. A video for a reward counts down, and is worth nothing when it is
// closed before; any other full-screen ad can be closed after a moment.
class HouseAds final : public engine::Component, public platform::IHouseAdScreen {
    ENGINE_TYPE(HouseAds, engine::Component)

public:
    static constexpr float RewardSeconds = 10, CloseSeconds = 3;

    void created() override;
    void destroyed() override;
    void update() override;

    void open(platform::AdFormat format, std::function<void(bool seen)> closed) override;
    void setBannerVisible(bool visible) override;
    void Close();

private:
    void ShowTime();

    engine::Ref<engine::Node> _fullScreen, _banner, _closeButton, _pictures;
    engine::Ref<engine::Text> _time;
    std::function<void(bool)> _closed;
    bool _isRewarded = false;
    float _left = 0;
    int _shownSeconds = -1, _next = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
