/*
 * Offers boosters in a popup for coins, for a watched video or for money. TryOffer finds the
 * campaign and opens the popup, OnShowing fills its slots, and PriceOf decides which of them can
 * be shown. A press goes from a button through the slot's Pressed signal to Collect, which chooses
 * the way by item.pt. Coins and videos end in Trade, money in the purchasing API. _campaign and
 * _funnel are set anew at each showing, and the later steps read them.
 */
#include "store/screens/boosters_purchasing_popup.h"

#include "ads/api/ads_feature.h"
#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "store/screens/purchase_popup.h"
#include "ui/api/actions.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(BoostersPurchasingItem) {
    FIELD(_coinsButton);
    FIELD(_adsButton);
    FIELD(_usdButton);
    FIELD(_coinsButtonText);
    FIELD(_usdButtonText);
    FIELD(_reward);
    FIELD(_imageLoader);
}
ENGINE_DESCRIBE(BoostersPurchasingPopup) {
    FIELD(_titleText);
    FIELD(_descriptionText);
    FIELD(_items);
}

namespace {
constexpr const char *VideoPlacement = "BoostersPurchasing", *VideoSender = "ads_boostersPurchasing_item";
}

void BoostersPurchasingItem::created() {
    // The three buttons raise the same signal. Which one was pressed needn't be told, because
    // SetPurchasingItem leaves only the one that fits the item's type active.
    for (const auto& button : {_coinsButton, _adsButton, _usdButton}) {
        if (button) button->onClick.subscribe(life(), [this] { Pressed.raise(); });
    }
}

void BoostersPurchasingItem::SetPurchasingItem(const BoostersPurchasingItemDto& item,
                                               const std::string& price) {
    const auto show = [&](const engine::Ref<engine::Button>& button, BoostersPurchasingType type) {
        if (button) button->node().setActive(item.pt == type);
    };
    show(_coinsButton, BoostersPurchasingType::Coins);
    show(_adsButton, BoostersPurchasingType::ADS);
    show(_usdButton, BoostersPurchasingType::USD);
    // Both texts get the price, as the one that doesn't apply is on a hidden button. For a video
    // the price is an empty text.
    _coinsButtonText->setText(price);
    _usdButtonText->setText(price);
    _reward->SetFromSkuAssets(static_cast<SkuId>(item.r.s), static_cast<int>(item.r.a));
    if (!item.l.empty()) _imageLoader->SetImageUrl(item.l);
}

void BoostersPurchasingPopup::OnShowing(const BoostersPurchasingPopupData* data,
                                        engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _campaign = data ? data->Campaign : nullptr;
    _funnel = data && data->Funnel ? data->Funnel : std::make_shared<Tracking::Funnel>();
    // Also covers data being null, so the lines below may read data without a test.
    if (!_campaign) {
        Hide(true);
        return;
    }
    SetLocalizedText(_titleText.get(), data->HintTitle);
    SetLocalizedText(_descriptionText.get(), data->HintDescription);
    // The number of slots is fixed by the popup. With three slots and two items the third gets no
    // item, so no price, and is hidden; items beyond the last slot aren't shown.
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const BoostersPurchasingItemDto* item =
            i < _campaign->Items().size() ? &_campaign->Items()[i] : nullptr;
        const std::optional<std::string> price = item ? PriceOf(*item) : std::nullopt;
        _items[i]->node().setActive(price.has_value());
        if (!price) continue;
        _items[i]->SetPurchasingItem(*item, *price);
        // The handler keeps a pointer into the campaign's items, so these must stay in place while
        // the popup is showing. Binding it to the showing keeps a slot from collecting twice after
        // the popup is opened again.
        _items[i]->Pressed.subscribe(whileShowing(), [this, item] { Collect(*item); });
    }
}

// No value means that the item can't be had now and its slot is hidden. An empty text is
// different: a video that is available has no price, but its slot is shown. For coins item.re is
// the amount, for money the group of the payment option.
std::optional<std::string> BoostersPurchasingPopup::PriceOf(const BoostersPurchasingItemDto& item) const {
    if (item.pt == BoostersPurchasingType::Coins) return engine::formatShown("{0:N0}", {item.re});
    if (item.pt == BoostersPurchasingType::ADS) {
        const auto* ads = AM::Find<IAdsFeature>();
        return ads && ads->CanShowRewardedVideo(VideoPlacement) ? std::optional<std::string>("")
                                                                : std::nullopt;
    }
    const auto* option = AM::Get<BoostersPurchasingFeature>().GetPaymentOption(item.re);
    return option ? std::optional(option->PriceString()) : std::nullopt;
}

void BoostersPurchasingPopup::Collect(const BoostersPurchasingItemDto& item) {
    // A press that arrives once the popup is closing mustn't buy or trade anything.
    if (!IsShowing()) return;
    switch (item.pt) {
        case BoostersPurchasingType::USD:
            // Copies the group and the funnel, so the purchase doesn't depend on the item still
            // being there.
            BuyFrom(*this, [group = item.re, funnel = _funnel] {
                const auto& option = *AM::Get<BoostersPurchasingFeature>().GetPaymentOption(group);
                SendBuyClicked(option, funnel);
                return AM::Get<IPurchasingApi>().PurchaseAsync(option, funnel);
            });
            return;
        case BoostersPurchasingType::ADS:
            WatchVideo(this, item).forget();
            return;
        default:
            const SkuBundle pack = AM::Get<BoostersPurchasingFeature>().Trade(item, _funnel);
            // Whoever has got coins meanwhile finds the price where it was.
            if (pack.IsEmpty()) return;
            AM::Get<PlacementCollection>().InvokeImmediate(std::make_shared<SkuBundleRewardAction>(
                pack, nullptr, _funnel, SkuBundleRewardAction::Options{.AutoCollect = true}));
            Hide(false);
    }
}

// Takes the item by value, because the coroutine goes on after Collect has returned and a
// reference could dangle.
engine::Task<void> BoostersPurchasingPopup::WatchVideo(engine::Ref<BoostersPurchasingPopup> self,
                                                       BoostersPurchasingItemDto item) {
    // The pack is his also when the popup is gone by then.
    const bool isForUse = self->_campaign->IsInstantUseAfterAds();
    // What is needed of the popup is read before the first co_await. Afterwards self may be empty,
    // so it's tested before it's used again.
    const Tracking::FunnelPtr funnel = self->_funnel;
    const SkuBundle pack(SkuItem(static_cast<SkuId>(item.r.s), item.r.a));
    if (!co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(VideoPlacement, VideoSender, pack)) co_return;
    // Trading only after the video has been watched means that one broken off gives nothing. If
    // Trade gives nothing, no message is sent and the popup stays open.
    if (AM::Get<BoostersPurchasingFeature>().Trade(item, funnel).IsEmpty()) co_return;
    if (isForUse) {
        Messaging::Messenger::Send(BoostersPurchasingReceivedMessage(static_cast<SkuId>(item.r.s)));
    }
    if (self && self->IsShowing()) self->Hide(false);
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

// False when the booster has no campaign, there is no popup manager or the popup wasn't shown. No
// funnel is handed over, so OnShowing starts a new one.
bool BoostersPurchasingFeature::TryOffer(SkuId booster, std::string title, std::string description) {
    const BoostersPurchasingCampaign* campaign = TryGetCampaign(booster);
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    return campaign && popups &&
           popups->Show(
               PopupID::boostersPurchasing_popup,
               Presentation::BoostersPurchasingPopupData{
                   {}, campaign, std::move(title), std::move(description)},
               {"boostersPurchasing_popup", false, "BoostersPurchasingFeature::TryOffer", "icon_clicked"});
}

}  // namespace Kestrova::Tillwick
