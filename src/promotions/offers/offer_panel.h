#pragma once

#include <vector>

#include "engine/base/event.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "promotions/offers/offer_payment.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/image_loader.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

// Where an offer stands in its promotion.
enum class OfferStep { Locked, Open, Claimed };

// One offer of a promotion, in all its windows: what is in it, and the button that its price needs. In place of the button
// stands a lock until its turn has come, and a tick once it is the player's.
class OfferPanelView final : public engine::Component {
    ENGINE_TYPE(OfferPanelView, engine::Component)

public:
    void created() override;

    void Show(const OfferTerms& terms);
    // `isNews`: the player sees it happen.
    void SetStep(OfferStep step, bool isNews = false);
    // Of an offer that can be had several times.
    void SetTimesLeft(int left, int of);
    // Addresses of pictures; empty for its own look.
    void SetBackground(const std::string& address) { _backgroundPicture.Show(_background.get(), address); }
    void SetLock(const std::string& address) { _lockPicture.Show(_lockLoader.get(), address); }
    // One picture for all that is in it, where there is one and the offer holds several things.
    void SetBundlePicture(const std::string& address);
    // What is special about it; none when empty.
    void SetBadge(const std::string& text);
    // Its name, and why it is a good one, where the panel has a place for them.
    void ShowOption(const IPaymentPageOption& option);
    // Why nothing happens, for a moment.
    void ShowNotice(const std::string& text);
    // Not while an earlier tap is being answered.
    void SetInteractable(bool isOn);
    OfferStep Step() const { return _step; }
    // The kind of price on its button.
    MultiPromotionOfferType Kind() const { return _kind; }
    const SkuBundle& Reward() const { return _reward; }

    engine::Event<> Pressed;        // the button, not the lock
    engine::Event<> BundlePressed;  // the picture of all that is in it: the player wants to know what that is

private:
    void ShowItems(const SkuBundle& reward);

    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _items;
    engine::Ref<engine::Text> _moreItems;  // how many have no place
    engine::Ref<engine::Button> _coinsButton, _watchButton, _buyButton, _lock;
    engine::Ref<engine::Text> _coinsText, _buyText, _timesLeft, _badgeText, _noticeText, _nameText,
        _oldPriceText;
    engine::Ref<engine::Node> _tick, _badge, _notice, _oldPrice;
    engine::Ref<engine::Node> _cover;  // what goes when the offer is claimed, with all that stands on it
    engine::Ref<engine::Image> _panel;
    engine::Ref<ImageLoader> _background, _lockLoader, _bundleLoader;
    engine::Ref<engine::Button> _bundleButton;
    BackgroundPicture _backgroundPicture, _lockPicture;

    SkuBundle _reward;
    OfferStep _step = OfferStep::Locked;
    MultiPromotionOfferType _kind = MultiPromotionOfferType::Free;
    engine::Ref<engine::Button> _button;  // that of the price
};

// "Ends in 2d 3h", or "Finished".
std::string EndsInText(engine::TimeSpan left);

}  // namespace Kestrova::Tillwick::Presentation
