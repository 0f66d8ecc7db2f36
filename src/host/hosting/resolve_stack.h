#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/base/error.h"
#include "host/api/service_provider.h"

namespace Kestrova::DependencyInjection {

// The services that are being made right now, the outermost first. One that needs itself is an error with the whole
// way in its text, instead of a call without end.
class ResolveStack {
public:
    template <class Make>
    auto During(const ServiceIdentifier& identifier, Make&& make) {
        if (std::find(_identifiers.begin(), _identifiers.end(), identifier) != _identifiers.end()) {
            std::string path;
            for (const ServiceIdentifier& outer : _identifiers) path += outer.ToString() + " -> ";
            throw engine::Error::invalidOperation("Dependency loop detected: " + path +
                                                  identifier.ToString() + ".");
        }
        struct Frame {
            std::vector<ServiceIdentifier>& identifiers;
            ~Frame() { identifiers.pop_back(); }
        };
        _identifiers.push_back(identifier);
        const Frame frame{_identifiers};
        return make();
    }

private:
    std::vector<ServiceIdentifier> _identifiers;
};

}  // namespace Kestrova::DependencyInjection
