#pragma once

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "store/api/store_popup.h"
#include "store/features/personal_offer_feature.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick {
class PiggyBankFeature;
class PlacementCollection;
class StoreFeature;
}  // namespace Kestrova::Tillwick

namespace Kestrova::Tillwick::Presentation {

struct PersonalOfferPopupInData : PopupData {
    PersonalOffer* Po = nullptr;
    std::string Placement;  // where it was opened
};

class PersonalOfferPopup final
    : public Marrowtap::GenericPopup<PersonalOfferPopupInData, PurchaseResultOutData> {
    ENGINE_TYPE(PersonalOfferPopup, Marrowtap::APopup)

protected:
    void OnShowing(const PersonalOfferPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void Buy();

    engine::Ref<NewStoreBundleView> _bundle;
    engine::Ref<ImageLoader> _imageLoader;                  // behind the offer
    engine::Ref<engine::Node> _backgroundImage, _adsBadge;  // each only where the offer asks for it
    engine::Ref<engine::RectTransform> _panel;
    PersonalOffer* _po = nullptr;
    bool _isTimed = false;  // it ends while he looks at it
    std::string _source;
    Tracking::FunnelPtr _funnel;
};

// Shows an offer, and tells by the placement "PersonalOfferClosed" how it was left: 1 bought, 2 tried to, 0 neither.
class PersonalOfferAction final : public Marrowtap::PopupAction {
public:
    PersonalOfferAction(PersonalOffer& offer, const Tillwick::Placement* placement,
                        Tracking::FunnelPtr funnel);
    // Waits for the offer's picture first.
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    static void RegisterPlacements(PlacementCollection& placements, PersonalOfferFeature& feature,
                                   StoreFeature& store, PiggyBankFeature& piggies,
                                   const IPurchasingApi& purchasing);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    using Self = std::shared_ptr<PersonalOfferAction>;
    static engine::Task<void> ShowWithPicture(Self self, engine::CancelToken token);

    PersonalOffer& _offer;
};

// The one that sells the player's full piggy for less than it costs otherwise.
PersonalOffer* TryGetPiggyOffer();

// The button of the offer that runs.
class PersonalOfferButtonController final
    : public FeatureController<PersonalOfferFeature, FeatureButtonView> {
    ENGINE_TYPE(PersonalOfferButtonController, engine::Component)

protected:
    void OnViewLoaded() override;
    void UpdateState() override;

private:
    void Open();
};

}  // namespace Kestrova::Tillwick::Presentation
