#pragma once

#include "engine/scene/component.h"
#include "host/api/service_provider.h"

namespace Kestrova::Tillwick {

// Stands at the root of a scene that isn't part of the application's own, so that the controllers below it find the game's
// services and features.
class SceneServices final : public engine::Component, public IServiceProvider {
    ENGINE_TYPE(SceneServices, engine::Component)

public:
    std::shared_ptr<engine::Object> GetService(
        const DependencyInjection::ServiceIdentifier& identifier) override;
    std::vector<std::shared_ptr<engine::Object>> GetServices(
        const DependencyInjection::ServiceIdentifier& identifier) override;
};

}  // namespace Kestrova::Tillwick
