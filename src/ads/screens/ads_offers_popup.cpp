/*
 * Closes with the player's choice as its answer, true for offers and false for a video; it starts
 * neither itself.
 */
#include "ads/screens/ads_offers_popup.h"

#include "ads/api/ads_feature.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(AdsOffersPopup) {
    FIELD(_offersButton);
    FIELD(_watchButton);
}

void AdsOffersPopup::created() {
    GenericPopup::created();
    _offersButton->onClick.subscribe(life(), [this] { Hide(false, AdsOffersPopupOutData{true}); });
    _watchButton->onClick.subscribe(life(), [this] { Hide(false, AdsOffersPopupOutData{false}); });
}

void AdsOffersPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const auto* ads = AM::Find<IAdsFeature>();
    _offersButton->setInteractable(false);
    // Decided once, as the popup opens. Without an ads feature or a video for this placement the
    // button can't be pressed.
    _watchButton->setInteractable(ads && ads->CanShowRewardedVideo("StoreClose"));
}

}  // namespace Kestrova::Tillwick::Presentation
