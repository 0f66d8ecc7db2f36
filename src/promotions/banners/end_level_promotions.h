#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/ui/button.h"
#include "engine/ui/paged_view.h"
#include "promotions/banners/rolling_banners_feature.h"
#include "store/features/store_promotion_feature.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick::Presentation {

// A banner of the carousel below. It's there once its picture is.
class EndLevelPromoSimpleBannerView final : public engine::Component {
    ENGINE_TYPE(EndLevelPromoSimpleBannerView, engine::Component)

public:
    void created() override;
    bool HasPicture() const { return node().isSelfActive() && _backgroudImageLoader->Image()->sprite() != nullptr; }
    void SetupPromoData(const std::string& picture, const std::string& buttonText);

    engine::Event<> Pressed, PictureShown;

private:
    engine::Ref<ImageLoader> _backgroudImageLoader;
    engine::Ref<engine::Button> _mainButton, _ctaButton;
    engine::Ref<engine::Text> _ctaButtonText;
    bool _hasButton = false;
};

// After a won level: banners that lead to what goes on, and offers of the store. They turn by themselves, back and forth.
// There is nothing to be seen while nothing has its turn.
class EndLevelPromotionContainerView final : public engine::Component {
    ENGINE_TYPE(EndLevelPromotionContainerView, engine::Component)

public:
    void enabled() override;
    void update() override;

private:
    void ShowBanners();
    void HideBanner(RollingBannersCTAType type);
    void ShowOffers();
    void Arrange();
    void ShowDots(int page);
    void Open(const RollingBannersOfferDto& banner);
    static engine::Task<void> Buy(engine::Ref<EndLevelPromotionContainerView> self,
                                  StorePromotionFeature::OfferOnSale offer, int ordinal);

    engine::Ref<engine::Node> _content;
    engine::Ref<engine::PagedView> _pages;
    std::vector<engine::Ref<EndLevelPromoSimpleBannerView>> _banners;
    std::vector<engine::Ref<NewStoreBundleView>> _bundles;
    std::vector<engine::Ref<engine::Image>> _dots;
    engine::AssetPtr<engine::Sprite> _selected, _unselected;

    RollingBannersFeature::Banners _shown;
    int _count = 0, _direction = 1;
    double _secondsForEach = 5, _nextTurn = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
