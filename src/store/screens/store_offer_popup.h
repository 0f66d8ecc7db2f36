#pragma once

#include "store/api/store_popup.h"
#include "store/features/store_offer_feature.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova {
class PlayerInventory;
namespace Tillwick {
class PlacementCollection;
}
}  // namespace Kestrova

namespace Kestrova::Tillwick::Presentation {

struct StoreOfferPopupInData : PopupData {
    StoreOffer* Offer = nullptr;
    bool ShouldActivate = false;
};

// One offer, with the time that it is still there.
class StoreOfferPopup final : public Marrowtap::GenericPopup<StoreOfferPopupInData, PurchaseResultOutData> {
    ENGINE_TYPE(StoreOfferPopup, Marrowtap::APopup)

protected:
    void OnShowing(const StoreOfferPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;
    // It flies to the coins: from there the player finds it again.
    void OnHideButton() override;

private:
    void Buy();

    engine::Ref<NewStoreBundleView> _compositePrefab, _noAdsPrefab;
    engine::Ref<engine::Node> _root;
    engine::Ref<NewStoreBundleView> _bundle;
    StoreOffer* _offer = nullptr;
    engine::Sequence _flight;
    std::optional<engine::Vec2> _place;  // of the panel, before it flew
};

class StoreOfferAction final : public Marrowtap::PopupAction {
public:
    // An offer that runs already isn't activated again.
    StoreOfferAction(StoreOfferFeature& feature, StoreOffer& offer, const Tillwick::Placement* placement,
                     Tracking::FunnelPtr funnel, bool shouldActivate = true);

    // Asks for an offer at all moments that may have one. What runs low during a level is offered after it.
    static void RegisterPlacements(PlacementCollection& placements, StoreOfferFeature& feature,
                                   PlayerInventory& inventory);

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    StoreOfferFeature& _feature;
    StoreOffer& _offer;
    const bool _shouldActivate;
};

// The button of the latest offer that runs, on the farm.
class StoreOfferLobbyButtonController final : public FeatureController<StoreOfferFeature, FeatureButtonView> {
    ENGINE_TYPE(StoreOfferLobbyButtonController, engine::Component)

protected:
    void OnViewLoaded() override;
    void UpdateState() override;

private:
    void Open();

    engine::Ref<ImageLoader> _iconImageLoader;
};

}  // namespace Kestrova::Tillwick::Presentation
