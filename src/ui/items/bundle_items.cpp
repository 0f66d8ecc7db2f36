/*
 * Fills the views of shop offers from payment page options and starts what a click on them leads
 * to. The base SetupItem loads the picture, binds the buy button and shows amount and prices; the
 * store, pass and special views call it first and then add their badges and item lists. The ads
 * view goes its own way and gives coins for a watched video. Pictures and prices may arrive after
 * the setup, so the view keeps the sprite it owns and one pending wait for prices.
 */
#include "ui/api/bundle_items.h"

#include <utility>

#include "ads/api/ads_feature.h"
#include "app/api/am.h"
#include "app/api/game_manager.h"
#include "core/api/async_action_queue.h"
#include "core/api/logging.h"
#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "features/api/analytics_extensions.h"
#include "host/api/placement_collection.h"
#include "player/api/default_hints.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::TillwickShared::UI {

namespace UISafeTool = Tillwick::Presentation::UISafeTool;
using Tillwick::AM;
using Tillwick::IPaymentPageOption;
using Tillwick::IPurchasingApi;
using Tillwick::PaymentSaleModes;

ENGINE_DESCRIBE(UIBundleItem) {
    FIELD(isAdsType);
    FIELD(icon);
    FIELD(SetNativeSize);
    FIELD(countText);
    FIELD(buyButton);
    FIELD(buyButtonPriceText);
    FIELD(oldPriceText);
    FIELD(oldPriceGO);
}

namespace {

// What the option is about: its coins, or for how long there are no ads.
std::string Amount(const SkuBundle& bundle) {
    // NoInterstitials counts wherever it stands in the bundle, NoAds when it is the sole item;
    // other bundles show their coins. A bundle of just 500 coins reads "x500", and a lone NoAds
    // with a timer of 7 days reads "7" with the short word for days.
    const SkuItem ads = bundle.Contains(SkuId::NoInterstitials) ? bundle.GetSkuItem(SkuId::NoInterstitials)
                        : bundle.Count() == 1                   ? bundle.First()
                                                                : SkuItem();
    if (ads.Sku != SkuId::NoAds && ads.Sku != SkuId::NoInterstitials) {
        return "x" + std::to_string(bundle.GetSkuAmount(SkuId::Coins));
    }
    if (ads.IsInfinity()) return Localized("sku_value.unlimited", "Unlimited");
    return std::to_string(SkuItem::GetTimer(ads.Amount).days()) + Localized("TimeAbbreviation_d", "d");
}

}  // namespace

void UIBundleItem::SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                             std::any purchasePayload) {
    // The funnel is replaced even when there is no option; the rest of the view then stays as it
    // was.
    _purchaseFunnel = std::move(funnel);
    if (!option) return;
    if (const std::string image = option->BackgroundImage(); reloadImage && !image.empty()) {
        LoadImage(this, {"pp_option_" + std::to_string(option->Id()), image}, lifeToken()).forget();
    }
    // A view without a buy button ends here, so its amount and prices are not filled in either.
    if (!buyButton) return;
    // A view can be set up again for another option. Without this, one click would also buy the
    // earlier ones.
    buyButton->onClick.removeAll();
    if (!isAdsType) {
        buyButton->onClick.add(
            [this, option, payload = std::move(purchasePayload)] { Buy(*option, payload); });
    }
    SetLocalizedText(countText.get(), Amount(option->Bundle()));
    ShowPrices(*option);
}

// Shows the prices known so far and, if one is missing, waits for the store and runs again. The
// wait holds the option by reference, so the option must live until the wait ends or is reset.
void UIBundleItem::ShowPrices(const IPaymentPageOption& option) {
    const bool hasOldPrice = option.IsSale() && option.SaleMode() == PaymentSaleModes::WasPrice;
    const std::string price = option.PriceString(), oldPrice = hasOldPrice ? option.PrevPriceString() : "";
    if (buyButtonPriceText && !price.empty()) buyButtonPriceText->setText(price);
    UISafeTool::SetSceneNodeActive(oldPriceGO, !oldPrice.empty());
    if (oldPriceText && !oldPrice.empty()) oldPriceText->setText(oldPrice);
    // Drops the wait of an earlier setup, which would otherwise write the prices of the former
    // option into this view.
    _priceWait.reset();
    // An old price is required just for a sale in WasPrice mode. With a price but no old price in
    // that mode, the code goes on to wait.
    if (!price.empty() && (!hasOldPrice || !oldPrice.empty())) return;

    auto* purchasing = AM::Find<IPurchasingApi>();
    if (!purchasing) return engine::logError("<color=red>IapManager is null!</color>");
    // A store that is ready and still has no price will not raise InitializeCompleted for it
    // later, so this is logged instead of waited for.
    if (purchasing->IsInitialized()) return engine::logError("Product " + option.ProductId() + " is NULL.");
    // The store tells its prices when it is ready.
    _priceWait =
        purchasing->InitializeCompleted.subscribe([this, &option](const std::optional<engine::Error>& error) {
            if (!error) ShowPrices(option);
        });
}

// The click is reported before the purchase starts, so the event is sent whatever comes of the
// payment. PurchaseCompleted is handed on for the outcome, while PurchaseClicked is called as soon
// as the purchase has been asked for.
void UIBundleItem::Buy(const IPaymentPageOption& option, const std::any& payload) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    auto* purchasing = AM::Find<IPurchasingApi>();
    // The code below uses purchasing without a check of its own and so relies on this answer.
    if (!popups || !popups->ShowStoreErrorIfCannotPurchase(purchasing)) return;
    auto event = Analytics::GetEventBuilder(AM::Find<Analytics::IAnalyticsProvider>(), "buy_clicked");
    const Tillwick::PaymentOptionInfo info{
        option.PpId(),     option.PpType(),    option.Id(),    option.GroupId(),
        option.PriceUsd(), option.ProductId(), option.Price(), option.ProductCurrencyCode()};
    Tillwick::AddPaymentOption(event, &info, true);
    if (_purchaseFunnel) event.AddParameter("purchase_funnel_id", _purchaseFunnel->Id());
    if (const auto* session = AM::Find<Tillwick::IGameSession>()) {
        event.AddParameter("game_funnel_id", session->GameFunnelID());
    }
    event.AddParameter("payment_page_SOURCE", purchasing->StoreSource()).Send();
    purchasing->Purchase(option, _purchaseFunnel, payload, PurchaseCompleted);
    if (PurchaseClicked) PurchaseClicked();
}

// Static, with the view passed as a Ref, so that after the wait the code can tell whether the view
// still exists. The loaded sprite has to be disposed of once: here if the view or its icon is
// gone, on the next picture, or in destroyed().
engine::Task<void> UIBundleItem::LoadImage(engine::Ref<UIBundleItem> self, Assets::ImageId image,
                                           engine::CancelToken token) {
    auto* images = AM::Find<Assets::IImageLoader>();
    auto* loggers = AM::Find<Logging::ILoggerFactory>();
    if (!images || !loggers) co_return;
    Assets::SpriteReferencePtr sprite;
    try {
        sprite = co_await Assets::GetSpriteOrDefault(*images, image, loggers->CreateLogger("Store"),
                                                     Actions::AsyncActionPriority::Foreground, {}, token);
    } catch (const engine::Error& error) {
        // Cancelling is the normal end when the view goes away during the load, so it is not
        // logged.
        if (!error.isCancelled()) engine::logException(error, "Bundle picture");
    }
    if (!sprite) co_return;
    if (!self || !self->icon) {
        sprite->Dispose();
        co_return;
    }
    // The former picture is given back at the moment its successor is at hand, so a failed load
    // leaves the old one in place.
    if (self->_iconSprite) self->_iconSprite->Dispose();
    self->_iconSprite = sprite;
    self->icon->setSprite(sprite->Sprite());
    self->icon->setKeepsAspect(true);
    if (self->SetNativeSize) self->icon->setNativeSize();
}

void UIBundleItem::destroyed() {
    // The exchange empties the member, so the sprite cannot be disposed of a second time.
    if (const auto sprite = std::exchange(_iconSprite, nullptr)) sprite->Dispose();
}

ENGINE_DESCRIBE(StoreBundleItem) {
    FIELD(_saleBudgeHandler);
    FIELD(_saleText);
}

void StoreBundleItem::SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                                std::any purchasePayload) {
    // The option is passed on as a copy because it is still needed below; the funnel and the
    // payload are not, so they are moved.
    UIBundleItem::SetupItem(option, std::move(funnel), reloadImage, std::move(purchasePayload));
    if (!option) return;
    UISafeTool::SetSceneNodeActive(_saleBudgeHandler, option->SaleMode() != PaymentSaleModes::None ||
                                                          option->IsPopular() || option->IsBestValue());
    SetSaleModeView(*option);
}

// The first match decides the label: WasPrice keeps the plain sale word, then come a percentage of
// at least 1, popular and best value. With 25 percent it reads "SALE +25% "; with 0 percent a
// popular option reads "MOST POPULAR". Popular goes before best value here, the reverse of
// UIPassBundleItem.
void StoreBundleItem::SetSaleModeView(const IPaymentPageOption& option) {
    if (!option.IsSale() && !option.IsPopular() && !option.IsBestValue()) return;
    const std::string sale = Localized("store_bundle.sale", "SALE");
    std::string text = sale;
    if (option.SaleMode() == PaymentSaleModes::WasPrice) {
        if (oldPriceGO && oldPriceText) {
            oldPriceGO->setActive(true);
            // This runs after ShowPrices, so it replaces the old price text set there and shows
            // the old price even when PrevPriceString was empty.
            oldPriceText->setText(engine::toText(option.PrevPrice()));
        } else {
            engine::logError("_wasPriceGO or _wasText is NULL");
        }
    } else if (option.SaleMode() == PaymentSaleModes::Percent && option.MoreCoinsPercent() >= 1) {
        text = engine::format("{0} +{1}% ", {sale, option.MoreCoinsPercent()});
    } else if (option.IsPopular()) {
        text = Localized("personal_offer.most_popular", "MOST POPULAR");
    } else if (option.IsBestValue()) {
        text = Localized("personal_offer.best_value", "BEST VALUE");
    }
    SetLocalizedText(_saleText.get(), text);
}

ENGINE_DESCRIBE(PassItem) {
    FIELD(_skuItem);
    FIELD(_frame);
}

void PassItem::Setup(SkuId sku, int amount) {
    if (_skuItem) _skuItem->SetFromSkuAssets(sku, amount);
    const bool hasOwnForm = sku == SkuId::Tile || sku == SkuId::WheelOfFortune || sku == SkuId::ExclusiveItem;
    // The frame is switched off and not on again, so one view cannot go from such an item to a
    // framed one. UIPassBundleItem makes new views for each setup.
    if (_frame && hasOwnForm) _frame->setEnabled(false);
}

ENGINE_DESCRIBE(UIPassBundleItem) {
    FIELD(bundleNameText);
    FIELD(saleBadgeObject);
    FIELD(saleBadgeText);
    FIELD(bestValueBadgeObject);
    FIELD(bestValueBudgeText);
    FIELD(mostPopularBadgeObject);
    FIELD(mostPopularBudgeText);
    FIELD(_passItem);
    FIELD(_itemsGrid);
}

void UIPassBundleItem::SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                                 std::any purchasePayload) {
    UIBundleItem::SetupItem(option, std::move(funnel), reloadImage, std::move(purchasePayload));
    if (!option) return engine::logError("Paiment Option is NULL!!!");
    SetLocalizedText(bundleNameText.get(), option->Name());
    ShowBadge(*option);
    // The list is emptied before the views are destroyed, so a repeated setup replaces the items
    // instead of adding to them. This happens even if there is no _passItem to make new ones from.
    for (const auto& item : std::exchange(_items, {})) {
        if (item) item->node().destroy();
    }
    if (!_passItem) return;
    for (const SkuItem item : option->Bundle()) {
        PassItem& view = engine::instantiate(*_passItem, _itemsGrid.get());
        view.Setup(item.Sku, static_cast<int>(item.Amount));
        _items.emplace_back(&view);
    }
}

// Hides the three badges and then shows at most one: sale before best value before popular. A
// badge that lacks its node or label is passed over for the next that applies, and these checks
// are what lets the lambda use both without testing them.
void UIPassBundleItem::ShowBadge(const IPaymentPageOption& option) const {
    for (const auto& badge : {saleBadgeObject, bestValueBadgeObject, mostPopularBadgeObject}) {
        UISafeTool::SetSceneNodeActive(badge, false);
    }
    const auto show = [](const engine::Ref<engine::Node>& badge, const engine::Ref<engine::Text>& label,
                         const std::string& text) {
        badge->setActive(true);
        SetLocalizedText(label.get(), text);
    };
    const PaymentSaleModes mode = option.SaleMode();
    // A WasPrice sale gets no sale badge, as it is told by the old price; it can still show best
    // value or popular.
    if (option.IsSale() && saleBadgeObject && saleBadgeText && mode != PaymentSaleModes::WasPrice) {
        const bool hasPercent = mode == PaymentSaleModes::Percent && option.MoreCoinsPercent() >= 1;
        show(saleBadgeObject, saleBadgeText,
             Localized("lobby_sale", "SALE!") +
                 (hasPercent ? std::to_string(option.MoreCoinsPercent()) + "%" : ""));
    } else if (option.IsBestValue() && bestValueBadgeObject && bestValueBudgeText) {
        show(bestValueBadgeObject, bestValueBudgeText, Localized("personal_offer.best_value", "BEST VALUE"));
    } else if (option.IsPopular() && mostPopularBadgeObject && mostPopularBudgeText) {
        show(mostPopularBadgeObject, mostPopularBudgeText,
             Localized("personal_offer.most_popular", "MOST POPULAR"));
    }
}

ENGINE_DESCRIBE(UISpecialBundleItem) {
    FIELD(_bundleNameText);
    FIELD(_badgeObject);
    FIELD(_budgeText);
    FIELD(_skuItems);
}

void UISpecialBundleItem::SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                                    std::any purchasePayload) {
    UIBundleItem::SetupItem(option, std::move(funnel), reloadImage, std::move(purchasePayload));
    if (!option) return;
    SetLocalizedText(_bundleNameText.get(), option->Name());
    // Being popular or of best value is not enough here: without a sale mode there is no badge. If
    // both hold, best value wins.
    const bool hasBadge =
        option->SaleMode() != PaymentSaleModes::None && (option->IsPopular() || option->IsBestValue());
    UISafeTool::SetSceneNodeActive(_badgeObject, hasBadge);
    if (hasBadge) SetLocalizedText(_budgeText.get(), option->IsBestValue() ? "BEST VALUE" : "MOST POPULAR");

    // The views are a fixed set, so those left over from a bigger bundle must be hidden before the
    // new ones are filled.
    for (const auto& view : _skuItems) view->node().setActive(false);
    std::size_t shown = 0;
    for (SkuItem item : option->Bundle()) {
        // Coins take up no view, and items beyond the last view are left out. With 3 views, a
        // bundle of coins and 4 other items shows the first 3 of those 4.
        if (item.Sku == SkuId::Coins || shown == _skuItems.size()) continue;
        // The hint is settled on this copy before the view reads it; the bundle of the option
        // stays as it is.
        Tillwick::SetRandomDefaultHint(item, SkuId::Coins);
        UISkuItem& view = *_skuItems[shown++];
        view.node().setActive(true);
        view.SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
}

ENGINE_DESCRIBE(UIAdsBundleItem) {}

// Does not call the base setup, so no picture, price or purchase is bound, and a missing option
// does not matter.
void UIAdsBundleItem::SetupItem(PaymentPageOptionPtr, Tracking::FunnelPtr funnel, bool, std::any) {
    constexpr int usualReward = 20;
    _purchaseFunnel = std::move(funnel);
    const auto* configuration = AM::Find<IConfiguration>();
    const int coins =
        configuration ? configuration->GetInt("reward_for_ads_store_item", usualReward) : usualReward;
    // The amount is fixed here, so the label and the later reward agree: without a configuration
    // the label reads "x20" and 20 coins are given.
    _reward = SkuItem(SkuId::Coins, coins);
    if (buyButton) {
        buyButton->onClick.removeAll();
        if (isAdsType) buyButton->onClick.add([this] { BuyItemByAds(); });
    }
    if (countText) countText->setText("x" + std::to_string(coins));
}

void UIAdsBundleItem::BuyItemByAds() {
    static constexpr const char *placement = "StoreItem", *sender = "ads_store_item";
    auto* ads = AM::Find<Tillwick::IAdsFeature>();
    auto* placements = AM::Find<Tillwick::PlacementCollection>();
    // An offer that cannot be fulfilled removes itself, so the click ends here and the popup
    // stays.
    if (!ads || !placements || !ads->CanShowRewardedVideo(placement)) return node().destroy();
    // The view goes with its popup.
    const auto show = [](Tillwick::IAdsFeature& ads, SkuBundle reward,
                         Tracking::FunnelPtr funnel) -> engine::Task<bool> {
        const bool isEarned = co_await ads.ShowRewardedVideoAsync(placement, sender);
        auto* player = AM::Find<Tillwick::Player>();
        // The order of the conditions matters: Add runs only for an earned reward and a player
        // that was found. The result is true only if Add succeeds as well.
        co_return isEarned&& player && player->UserInventory().Add(reward, {placement, sender, funnel}, 0);
    };
    // The action carries its own copies of the reward and the funnel and does not capture this,
    // since it may run after the view is gone. The coroutine lambda takes its data as parameters,
    // which live in the coroutine itself, not in the lambda object.
    const auto action = std::make_shared<Actions::AsyncFunction<bool>>(
        "AdsRewardedVideo", [ads, show, reward = _reward, funnel = _purchaseFunnel](engine::CancelToken) {
            return show(*ads, reward, funnel);
        });
    // Hiding may end this view, so from here on just locals are used.
    if (ParentPopup) ParentPopup->Hide(true);
    placements->InvokeImmediate(action);
}

void UIAdsBundleItem::disabled() {
    // A view that gets disabled is not meant to come back. The check avoids destroying a node that
    // is already ending, as when destroy() itself leads here.
    if (!node().hasEnded()) node().destroy();
}

}  // namespace Kestrova::TillwickShared::UI
