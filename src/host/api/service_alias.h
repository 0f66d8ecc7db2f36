#pragma once

#include "host/api/service_collection.h"

namespace Kestrova::DependencyInjection {

// Lets a service that is registered by its class be asked for by an interface, too:
//
//     AddAlias<IWeather, Weather>(services);
template <class Service, class Registered>
void AddAlias(IServiceCollection& services) {
    services.AddSingleton<Service>(
        [](IServiceProvider& provider) -> Registered& { return provider.Get<Registered>(); });
}

}  // namespace Kestrova::DependencyInjection
