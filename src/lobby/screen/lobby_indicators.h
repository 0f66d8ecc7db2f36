#pragma once

#include "engine/scene/component.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

// A mark while the device is offline. Who plays without ads misses nothing, and doesn't see it.
class NoInternetConnectionLobbyIndicatorView final : public engine::Component {
    ENGINE_TYPE(NoInternetConnectionLobbyIndicatorView, engine::Component)

public:
    void created() override;

private:
    engine::Ref<engine::Node> _noInternetConnectionIndicator;
};

// A badge on the way to the settings, while reminders are off: until the player has looked there, once a day.
class NotificationSettingsBadgeController final : public engine::Component {
    ENGINE_TYPE(NotificationSettingsBadgeController, engine::Component)

public:
    void enabled() override { UpdateState(); }
    void update() override;

private:
    void UpdateState();

    engine::Ref<engine::Node> _badge;
    double _nextUpdate = 0;
};

}  // namespace Kestrova::Tillwick
