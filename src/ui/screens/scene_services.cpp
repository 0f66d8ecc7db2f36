/*
 * Answers service requests through AM::Services(), which is looked up again on each call, so
 * nothing is kept here.
 */
#include "ui/screens/scene_services.h"

#include "engine/base/type_builder.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(SceneServices) {}

std::shared_ptr<engine::Object> SceneServices::GetService(
    const DependencyInjection::ServiceIdentifier& identifier) {
    return AM::Services() ? AM::Services()->GetService(identifier) : nullptr;
}

std::vector<std::shared_ptr<engine::Object>> SceneServices::GetServices(
    const DependencyInjection::ServiceIdentifier& identifier) {
    // Before there is a provider, callers get an empty list, and a null pointer from GetService.
    if (!AM::Services()) return {};
    return AM::Services()->GetServices(identifier);
}

}  // namespace Kestrova::Tillwick
