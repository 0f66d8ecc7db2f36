/*
 * Starts loading pictures at background priority before they are needed, each under an id made
 * from its address.
 */
#include "ui/api/prepared_pictures.h"

#include "host/api/service_provider.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick {

// The first part is "il_" and the file name, the second the full address.
Assets::ImageId PictureIdOf(const std::string& address) {
    return {"il_" + Presentation::ImageLoader::GetFileNameFromUrl(address), address};
}

void PreparePictures(const Features::FeatureContext& context, const std::string& tag,
                     const std::vector<std::string>& addresses) {
    auto* images = context.ServiceProvider.Find<Assets::IImageLoader>();
    // Without a registered loader nothing is prepared.
    if (!images) return;
    for (const std::string& address : addresses) {
        if (!address.empty())
            Assets::StartImagePrewarming(*images, PictureIdOf(address),
                                         context.LoggerFactory.CreateLogger(tag),
                                         Actions::AsyncActionPriority::Background);
    }
}

}  // namespace Kestrova::Tillwick
