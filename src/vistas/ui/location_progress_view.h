#pragma once

#include <string>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick {

// How much of the location is restored that the player works on, and what restoring it pays.
class LocationProgressView final : public engine::Component {
    ENGINE_TYPE(LocationProgressView, engine::Component)

public:
    void created() override;
    void enabled() override { UpdateView(); }
    void update() override;

private:
    void UpdateView();

    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<engine::Text> _locationProgressText;
    engine::Ref<engine::Node> _view, _locationRewardChest;
    engine::Ref<engine::Button> _chestButton;
    engine::Ref<Presentation::GenericPrizeTooltip> _chestTooltip;
    std::string _location;
    double _nextUpdate = 0;
};

}  // namespace Kestrova::Tillwick
