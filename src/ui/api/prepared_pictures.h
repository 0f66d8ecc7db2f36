#pragma once

#include <string>
#include <vector>

#include "data/api/images.h"
#include "engine/base/session.h"
#include "features/api/feature.h"

namespace Kestrova::Tillwick {

// By which `ImageLoader` finds the picture of an address on the device.
Assets::ImageId PictureIdOf(const std::string& address);

// Brings pictures onto the device, so that they are there when the screens that show them open. Empty addresses are none.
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
