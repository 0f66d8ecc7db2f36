#pragma once

#include "engine/ui/button.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

struct AdsOffersPopupOutData {
    bool IsOfferwall = false;
};

// Two ways to earn something with ads: partners' offers, which this game has none of, and a video. Whoever opens it acts on
// the answer.
class AdsOffersPopup final
    : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData, AdsOffersPopupOutData> {
    ENGINE_TYPE(AdsOffersPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Button> _offersButton, _watchButton;
};

}  // namespace Kestrova::Tillwick::Presentation
