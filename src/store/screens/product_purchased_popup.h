#pragma once

#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

struct ProductPurchaseInData {
    bool IsSkipDelay = false;  // it stays until the player closes it
};

// The last word after a purchase. It goes by itself.
class ProductPurchasedPopup final
    : public Marrowtap::GenericPopup<ProductPurchaseInData, ProductPurchaseInData> {
    ENGINE_TYPE(ProductPurchasedPopup, Marrowtap::APopup)

protected:
    void OnShowing(const ProductPurchaseInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<engine::Button> _backButton;
    engine::Tween _delay;
};

}  // namespace Kestrova::Tillwick::Presentation
