/*
 * Starts prewarming the picture behind each address that isn't empty, as background work, and
 * returns without waiting for the pictures.
 */
#include "promotions/offers/offer_pictures.h"

#include "data/api/images.h"
#include "host/api/service_provider.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick {

void PreparePictures(const Features::FeatureContext& context, const std::string& tag,
                     const std::vector<std::string>& addresses) {
    auto* images = context.ServiceProvider.Find<Assets::IImageLoader>();
    // With no image loader registered nothing is prepared, and the caller isn't told.
    if (!images) return;
    for (const std::string& address : addresses) {
        // Under the name by which the screens ask for it.
        if (!address.empty())
            Assets::StartImagePrewarming(
                *images, {"il_" + Presentation::ImageLoader::GetFileNameFromUrl(address), address},
                context.LoggerFactory.CreateLogger(tag), Actions::AsyncActionPriority::Background);
    }
}

}  // namespace Kestrova::Tillwick
