#pragma once

#include "data/api/images.h"
#include "engine/base/task.h"

namespace Kestrova::Assets {

// What lies on the device; none when nothing does, or it can't be read. Only a cancellation is an error.
engine::Task<SpriteReferencePtr> TryGetFromCache(IImageLoader& loader, ImageId imageId,
                                                 engine::CancelToken token = {});

}  // namespace Kestrova::Assets
