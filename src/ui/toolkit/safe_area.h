#pragma once

#include <functional>

#include "engine/scene/component.h"

namespace Kestrova::Tillwick::Presentation {

// Keeps the panel on its node inside the part of the screen that no notch covers, and above the banner.
class SafeArea final : public engine::Component {
    ENGINE_TYPE(SafeArea, engine::Component)

public:
    static constexpr float BannerHeight = 170;

    // After every fit; the first one comes when the panel is first shown.
    std::function<void()> SafeAreaAppliedAction;

    void created() override;
    void rectangleChanged() override;
    // Also when the banner comes or goes.
    void ApplySafeArea();

private:
    bool _keepsBanner = true;  // off for what covers the banner
    bool _update = false;      // fitting changes the panel's size
};

}  // namespace Kestrova::Tillwick::Presentation
