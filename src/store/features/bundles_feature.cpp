/*
 * Keeps the configured store bundles by id and fetches their pictures in the background.
 * Initialisation fills the bundle map at once and starts the image loads without waiting for them,
 * so a bundle can be found before its picture. The loads share the object's cancel token, which
 * decides whether a finished one may still touch the maps.
 */
#include "store/features/bundles_feature.h"

#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(BundleItem) {
    FIELD(id);
    FIELD(n);
    FIELD(b);
    FIELD(img);
}
ENGINE_DESCRIBE(BundlesConfig) {
    FIELD(bundles);
    MARK("tag", "bundles");
}

BundlesFeature::BundlesFeature(FeatureContext& context, Assets::IImageLoader& images)
    : AbstractFeature(context, ProductFeatureAttribute("BundlesFeature")), _images(images) {}

engine::Task<void> BundlesFeature::InitializeAsync(std::shared_ptr<const BundlesConfig> config,
                                                   engine::CancelToken) {
    if (!config) return engine::doneTask();
    for (const BundleItem& bundle : config->bundles) {
        // The first entry with an id stays; a repeat doesn't overwrite it.
        if (!_bundles.try_emplace(bundle.id, bundle).second)
            Logging::Warning(Logger(), "[" + Tag() + "] Duplicate bundle id=" + std::to_string(bundle.id));
        if (!bundle.img.empty()) LoadBundleImage(this, bundle.id, bundle.img).forget();
    }
    return engine::doneTask();
}

engine::Task<void> BundlesFeature::LoadBundleImage(BundlesFeature* self, std::int32_t id,
                                                   std::string address) {
    // Taken before the co_await, since self may be gone once the coroutine resumes.
    const engine::CancelToken life = self->_life.token();
    try {
        const auto picture = co_await Assets::GetSpriteOrDefault(
            self->_images, {"bundle_" + std::to_string(id), std::move(address)},
            self->Context().LoggerFactory.CreateLogger(self->Tag()), Actions::AsyncActionPriority::Background,
            {}, life);
        if (!picture) co_return;
        // Cancellation is tested first, so that a destroyed self isn't dereferenced. A picture
        // that comes too late, or as the second for its id, finds no place in the map and is
        // disposed of here.
        if (life.isCancelled() || !self->_pictures.try_emplace(id, picture).second) picture->Dispose();
    } catch (...) {
        if (!life.isCancelled()) self->LogException(engine::Error::current());
    }
}

std::optional<SkuBundle> BundlesFeature::GetBundle(std::int32_t id) const {
    const auto found = _bundles.find(id);
    return found == _bundles.end() ? std::nullopt : std::optional(found->second.b);
}

engine::AssetPtr<engine::Sprite> BundlesFeature::GetSpriteForBundleId(std::int32_t id) const {
    const auto found = _pictures.find(id);
    engine::Sprite* sprite = found == _pictures.end() ? nullptr : found->second->Sprite();
    // Null stands for an unknown id, a picture still on its way and a failed load alike.
    return sprite ? std::dynamic_pointer_cast<engine::Sprite>(sprite->shared_from_this()) : nullptr;
}

}  // namespace Kestrova::Tillwick
