#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/ui/button.h"
#include "hud/api/level_completed.h"
#include "promotions/banners/rolling_banners_feature.h"
#include "store/features/store_promotion_feature.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/image_loader.h"
#include "ui/toolkit/turning_pages.h"

namespace Kestrova::Tillwick::Presentation {

// A banner of the carousel below. It's there once its picture is.
class EndLevelPromoSimpleBannerView final : public engine::Component {
    ENGINE_TYPE(EndLevelPromoSimpleBannerView, engine::Component)

public:
    void created() override;
    bool HasPicture() const { return !_picture.empty() && _picture == _backgroudImageLoader->ImageUrl(); }
    void SetupPromoData(const std::string& picture, const std::string& buttonText, bool isVideo);

    engine::Event<> Pressed, PictureShown;

private:
    engine::Ref<ImageLoader> _backgroudImageLoader;
    engine::Ref<engine::Button> _mainButton, _ctaButton;
    engine::Ref<engine::Text> _ctaButtonText;
    engine::Ref<engine::Node> _adsHolder;  // marks what a video pays
    std::string _picture;                  // the address of the one that is there
    engine::Subscription _loaded;
};

// After a won level: banners that lead to what goes on, and offers of the store. They turn by themselves, back and forth.
// There is nothing to be seen while nothing has its turn.
class EndLevelPromotionContainerView final : public engine::Component, public IEndLevelPromotions {
    ENGINE_TYPE(EndLevelPromotionContainerView, engine::Component)

public:
    void started() override;
    void enabled() override;
    bool HasAny() const override { return !_shown.Offers.empty() || HasOffers(); }

private:
    void ShowBanners();
    void HideBanner(RollingBannersCTAType type);
    // At each so-manieth level; once they are there, they stay for as long as he looks.
    void ShowOffers(bool areThere);
    void HideOffers();
    bool HasOffers() const;
    void RefreshOffers();
    void ShowTimers();
    void Arrange();
    void Open(const RollingBannersOfferDto& banner);
    static engine::Task<void> Buy(engine::Ref<EndLevelPromotionContainerView> self,
                                  StorePromotionFeature::OfferOnSale offer, int ordinal);

    engine::Ref<engine::Node> _content;
    engine::Ref<TurningPages> _pages;
    engine::Ref<GenericPrizeTooltip> _tooltip;
    std::vector<engine::Ref<EndLevelPromoSimpleBannerView>> _banners;
    std::vector<engine::Ref<NewStoreBundleView>> _bundles;

    RollingBannersFeature::Banners _shown;
    engine::DateTime _offersEnd;
    double _secondsForEach = 5;
};

}  // namespace Kestrova::Tillwick::Presentation
