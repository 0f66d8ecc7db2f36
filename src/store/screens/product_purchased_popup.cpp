/*
 * Shows a note that closes on the back button with Hide(true), or after ShownSeconds with
 * Hide(false) unless its data skips the delay.
 */
#include "store/screens/product_purchased_popup.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(ProductPurchasedPopup) {
    FIELD(_backButton);
}

namespace {
constexpr float ShownSeconds = 1.8f;
}

void ProductPurchasedPopup::OnShowing(const ProductPurchaseInData* data,
                                      engine::Completion<> completionAware) {
    _backButton->onClick.subscribe(whileShowing(), [this] { Hide(true); });
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (data && data->IsSkipDelay) return;
    _delay = engine::glide::call(*this, ShownSeconds, [this] { Hide(false); });
}

void ProductPurchasedPopup::OnHiding() {
    // The player may close it first, and a timer left running could then hide a later showing.
    _delay.kill();
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Tillwick::Presentation
