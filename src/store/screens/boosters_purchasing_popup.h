/*
 * Declares a popup that offers the packs of a booster campaign and the component that displays one
 * of them. The popup is opened with the campaign and its hint texts and holds the pack components
 * in a vector. A component is handed its pack with a ready-made price text and reports back
 * through an event, so pricing and collecting stay with the popup.
 */
#pragma once

#include <optional>
#include <vector>

#include "engine/base/event.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "store/api/store_popup.h"
#include "store/features/boosters_purchasing_feature.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

struct BoostersPurchasingPopupData : PopupData {
    // A raw pointer, so this data doesn't own the campaign. Null unless the opener sets it.
    const BoostersPurchasingCampaign* Campaign = nullptr;
    std::string HintTitle, HintDescription;
};

// One pack, with the button that its price needs.
class BoostersPurchasingItem final : public engine::Component {
    ENGINE_TYPE(BoostersPurchasingItem, engine::Component)

public:
    void created() override;
    void SetPurchasingItem(const BoostersPurchasingItemDto& item, const std::string& price);

    engine::Event<> Pressed;

private:
    engine::Ref<engine::Button> _coinsButton, _adsButton, _usdButton;
    engine::Ref<engine::Text> _coinsButtonText, _usdButtonText;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _reward;
    engine::Ref<ImageLoader> _imageLoader;
};

// Three packs of the booster that the player has run out of.
class BoostersPurchasingPopup final
    : public Marrowtap::GenericPopup<BoostersPurchasingPopupData, PurchaseResultOutData> {
    ENGINE_TYPE(BoostersPurchasingPopup, Marrowtap::APopup)

protected:
    void OnShowing(const BoostersPurchasingPopupData* data, engine::Completion<> completionAware) override;

private:
    // None for what can't be had now.
    std::optional<std::string> PriceOf(const BoostersPurchasingItemDto& item) const;
    void Collect(const BoostersPurchasingItemDto& item);
    // Takes the popup as a Ref and the pack by value: a coroutine keeps such parameters in its own
    // frame, whereas a reference to the pack could dangle after the first suspension.
    static engine::Task<void> WatchVideo(engine::Ref<BoostersPurchasingPopup> self,
                                         BoostersPurchasingItemDto item);

    engine::Ref<engine::Text> _titleText, _descriptionText;
    std::vector<engine::Ref<BoostersPurchasingItem>> _items;
    const BoostersPurchasingCampaign* _campaign = nullptr;
    Tracking::FunnelPtr _funnel;
};

}  // namespace Kestrova::Tillwick::Presentation
