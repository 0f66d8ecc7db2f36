#pragma once

#include <string>
#include <vector>

#include "engine/base/session.h"
#include "features/api/feature.h"

namespace Kestrova::Tillwick {

// Brings the pictures of offers onto the device, so that they are there when the offers open. Empty addresses are none.
void PreparePictures(const Features::FeatureContext& context, const std::string& tag,
                     const std::vector<std::string>& addresses);

// The same for all campaigns of a feature that may run now. `pictures` names those of one.
template <class Feature, class Pictures>
void PreparePicturesOf(const Feature& feature, const Features::FeatureContext& context, Pictures pictures) {
    for (auto* campaign : feature.Campaigns()) {
        if (campaign->Filter(engine::utcNow())) PreparePictures(context, feature.Tag(), pictures(*campaign));
    }
}

}  // namespace Kestrova::Tillwick
