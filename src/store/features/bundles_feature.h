/*
 * Declares a catalogue of store bundles looked up by id, where the bundle is at hand once the
 * config has been read and its picture may follow later or not at all.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "data/api/images.h"
#include "engine/base/cancel.h"
#include "features/api/product_feature.h"
#include "store/api/bundles.h"

namespace Kestrova::Tillwick {

struct BundleItem {
    ENGINE_RECORD(BundleItem)
    std::int32_t id = 0;
    std::string n;
    SkuBundle b;
    std::string img;  // the address of its picture; may be empty
};
struct BundlesConfig : Data::StructuredData {
    ENGINE_RECORD_OF(BundlesConfig, Data::StructuredData)
    std::vector<BundleItem> bundles;
};

class BundlesFeature final : public AbstractFeature<BundlesConfig, NoRecord>, public IBundlesFeature {
public:
    BundlesFeature(FeatureContext& context, Assets::IImageLoader& images);
    // Tells the loads still under way that self may no longer be used. Each holds its own token,
    // so it can check this without reading the destroyed object.
    ~BundlesFeature() override { _life.cancel(); }

    std::optional<SkuBundle> GetBundle(std::int32_t id) const override;
    engine::AssetPtr<engine::Sprite> GetSpriteForBundleId(std::int32_t id) const override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const BundlesConfig> config,
                                       engine::CancelToken token) override;

private:
    // Static, with the address by value, because the coroutine can outlive both the object and the
    // config it came from.
    static engine::Task<void> LoadBundleImage(BundlesFeature* self, std::int32_t id, std::string address);

    Assets::IImageLoader& _images;
    std::map<std::int32_t, BundleItem> _bundles;
    std::map<std::int32_t, Assets::SpriteReferencePtr> _pictures;  // kept for the whole run
    engine::CancelSource _life;
};

}  // namespace Kestrova::Tillwick
