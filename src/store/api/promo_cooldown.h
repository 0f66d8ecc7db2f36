#pragma once

#include <string>

namespace Kestrova::Features {
class FeatureTrigger;
}
namespace Kestrova::Filters {
class ImpressionFilter;
}

namespace Kestrova::Tillwick {

// Keeps promotions apart: features pass the triggers of what would open by itself through here. The answer is the
// trigger's own, unless another promotion was let through a short time or a few levels ago; then nothing is counted.
class IPromoGlobalCooldownProvider {
public:
    virtual ~IPromoGlobalCooldownProvider() = default;
    virtual bool TryUpdate(const std::string& featureTag, Features::FeatureTrigger& trigger) = 0;
    virtual bool TryUpdate(const std::string& featureTag, const std::string& triggerId,
                           Filters::ImpressionFilter& filter) = 0;
};

}  // namespace Kestrova::Tillwick
