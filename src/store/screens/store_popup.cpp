/*
 * Builds the contents of the store popup at each showing, handles its purchases and rewarded
 * videos, and holds the queued action and the lobby button that lead to it. A press on the button
 * invokes the "Store" placement, whose listener queues a StoreAction; this checks the network and
 * the store before the popup opens. OnShowing then settles the funnel, places the head, makes the
 * rows and sends the analytics event, in an order that matters because later steps read members
 * set by earlier ones. Each row carries its own callback, which either buys in place or closes the
 * store in favour of another popup.
 */
#include "store/screens/store_popup.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "ads/api/no_ads.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "store/api/vip_benefits.h"
#include "store/screens/personal_offer_screens.h"
#include "store/screens/piggy_bank_screens.h"
#include "store/screens/purchase_popup.h"
#include "store/screens/vip_offer_popup.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(StorePopupRedesign) {
    FIELD(_scroll);
    FIELD(_mainContainer);
    FIELD(_smallContainer);
    FIELD(_simpleBundle);
    FIELD(_compositeBundle);
    FIELD(_noAdsBundle);
    FIELD(_videoRewardBundle);
    FIELD(_rollingShop);
    FIELD(_revUBundle);
    FIELD(_headerText);
    FIELD(_coinsText);
    FIELD(_promotion);
    FIELD(_headerImage);
}
ENGINE_DESCRIBE(OpenStoreButton) {
    // May stay unset, as created() then looks for a button on its own node.
    OPTIONAL(button);
    FIELD(inWordGame);
}

namespace {

// Shared by the check for a ready video and the call that shows it, so that both ask about the
// same placement.
constexpr const char* ItemVideoPlacement = "StoreItem";

// Either kind of ad removal counts, whatever else the bundle holds. Callers that want a bundle
// with nothing else in it also check that its count is 1.
bool HoldsNoAds(const SkuBundle& bundle) {
    return bundle.Contains(SkuId::NoAds) || bundle.Contains(SkuId::NoInterstitials);
}

// Decides whether a bundle that only removes ads is worth showing. Without an ads status the
// answer is false, and so it is for a player whose VIP benefits already remove the ads.
bool HasAdsToBeFreedFrom() {
    const auto* status = AM::Find<INoAdsStatus>();
    auto* vip = AM::Find<IVipBenefitsFeature>();
    return status && status->HasAds() && !(vip && vip->HasNoAds());
}

}  // namespace

// The funnel comes first, since the promotion, the rows and the event all use it. ShowPromotion
// must run before ShowHeader, which checks whether the promotion is active, and GenerateBundles
// before the event, which reports the payment page found there.
void StorePopupRedesign::OnShowing(const StorePopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _funnel = data ? data->Funnel : nullptr;
    if (!_funnel) _funnel = AM::Get<StoreFeature>().CreateFunnel("Store", "store_popup");
    data && data->IsTriggeredByOutOfCoins
        ? SetLocalizedTextId(_headerText.get(), "store.outofcoins.text", "You don't have enough coins")
        : SetLocalizedTextId(_headerText.get(), "store.title", "Store");
    const bool hasPromotion = ShowPromotion();
    ShowHeader();
    GenerateBundles();
    ShowCoins();
    // Coins can change while the store is open, by a purchase or a video, so the balance is read
    // again at each change for as long as this showing lasts.
    whileShowing().add(AM::Get<Player>().UserInventory().AddChangeListener(
        SkuId::Coins, [this](const SkuItemChangedEventArgs&) { ShowCoins(); }));
    _scroll->setVerticalPosition(1);
    if (data && data->ScrollTo == ScrollToEnum::NoAdsBundle) ScrollTo(_noAdsRow.get());
    if (data && data->ScrollTo == ScrollToEnum::RevUBundle) ScrollTo(_revURow.get());

    auto event = Event("store_shown");
    event.AddParameter("is_store_promo", hasPromotion);
    if (_funnel->Source && _funnel->Source->starts_with("BuyMultipleBoosters")) {
        event.AddParameter("trigger", "booster_multiple_offers");
    }
    event.Send();
}

void StorePopupRedesign::OnHiding() {
    Event("store_closed").Send();
    GenericPopup::OnHiding();
}

// Adds the funnel, store source and payment page to an event. It needs _funnel to be set. The
// page's id and type are empty strings when no regular rows were made, as with a campaign that
// doesn't list them.
Analytics::AnalyticsEventBuilder StorePopupRedesign::Event(const char* name) const {
    // The qualified name is needed: a plain Event would find this method again and call itself
    // without end.
    auto event = Tillwick::Event(name);
    event.AddParameter("purchase_funnel_id", _funnel->Id())
        .AddParameter("payment_page_SOURCE", AM::Get<IPurchasingApi>().StoreSource())
        .AddParameter("payment_page_ID", _paymentPage ? std::to_string(_paymentPage->Id()) : std::string())
        .AddParameter("payment_page_TYPE",
                      _paymentPage ? std::string(engine::enumName(_paymentPage->Type())) : std::string());
    return AddGameFunnel(event, AM::Find<IAppInfo>());
}

void StorePopupRedesign::ShowCoins() {
    _coinsText->setText(engine::formatShown("{0:N0}", {AM::Get<Player>().Coins()}));
}

// The callback copies the funnel, so a purchase keeps the one that belonged to this showing.
bool StorePopupRedesign::ShowPromotion() {
    return _promotion->Show([this](const StorePromotionFeature::OfferOnSale& offer, int ordinal) {
        BuyFrom(*this, [offer, ordinal, funnel = _funnel] {
            return AM::Get<StorePromotionFeature>().PurchaseAsync(offer, ordinal, funnel);
        });
    });
}

// The picture of the page, such as that of a sale, where no promotion stands.
void StorePopupRedesign::ShowHeader() {
    const std::string address = AM::Get<StoreFeature>().GetPaymentOptions().BackgroundImageUrl();
    // Run once right away and again when a picture has loaded. The promotion wins over the
    // picture, and the picture counts only if the one loaded last has this very address, so that
    // one from an earlier page doesn't show under a new campaign.
    const auto place = [this, address] {
        const bool hasPromotion = _promotion->node().isSelfActive();
        const bool hasPicture = !hasPromotion && !address.empty() && _shownHeader == address;
        _headerImage->node().setActive(hasPicture);
        const engine::Node* head = hasPromotion ? &_promotion->node()
                                   : hasPicture ? &_headerImage->node()
                                                : nullptr;
        // Lowers the upper edge of the scroll area by the height of the head: a head 300 high
        // gives an offset of -300, and no head gives 0, so the rows take up the free space.
        _scroll->node().rectangle()->setOffsetMax({0, head ? -head->rectangle()->height() : 0});
    };
    place();
    if (address.empty()) return;
    // Subscribed before the address is set, so that a picture that is ready at once isn't missed.
    // The address is remembered, and the next showing can place the same picture without waiting.
    _headerImage->ImageLoaded.subscribe(whileShowing(), [this, place](ImageLoader& loader) {
        _shownHeader = loader.ImageUrl();
        place();
    });
    _headerImage->SetImageUrl(address);
}

// Rows

void StorePopupRedesign::GenerateBundles() {
    for (const auto& row : _rows) {
        if (row) row->destroy();
    }
    _rows.clear();
    // These entries point to views of the rows just destroyed, and the row and page pointers below
    // are just as stale. A kind of row that isn't made this time must leave its pointer null.
    _timedRows.clear();
    _noAdsRow = _revURow = nullptr;
    _paymentPage = nullptr;

    const StoreCampaign* campaign = AM::Get<StoreFeature>().TryGetCampaign();
    if (campaign && !campaign->Bundles().empty()) {
        for (const StoreItemType type : campaign->Bundles()) AddRows(type);
        return;
    }
    for (const auto type : {StoreItemType::RollingShopOffer, StoreItemType::Piggy, StoreItemType::RevUOffer,
                            StoreItemType::RewardedVideo, StoreItemType::StoreOffer,
                            StoreItemType::RegularOffer, StoreItemType::Vip}) {
        AddRows(type);
    }
    // In the fixed order the VIP row comes after the regular ones, so the grid of coins is moved
    // to the end once more. With a campaign it stays where AddRegularRows put it.
    _smallContainer->setSiblingIndex(_mainContainer->childCount() - 1);
}

void StorePopupRedesign::AddRows(StoreItemType type) {
    switch (type) {
        case StoreItemType::Piggy:
            return AddPiggyRow();
        case StoreItemType::Vip:
            return AddVipRow();
        case StoreItemType::RewardedVideo:
            return AddVideoRow();
        case StoreItemType::RollingShopOffer:
            AddReadyRow(_rollingShop);
            return;
        case StoreItemType::RevUOffer:
            _revURow = AddReadyRow(_revUBundle);
            return;
        case StoreItemType::StoreOffer:
            return AddStoreOffers();
        case StoreItemType::RegularOffer:
            return AddRegularRows();
        default:
            return;
    }
}

// Makes a row from a payment option and records it in _rows, by which the next GenerateBundles
// destroys it. Returns null if the prefab or the parent is missing, so callers check before they
// set a callback.
NewStoreBundleView* StorePopupRedesign::AddRow(const engine::Ref<NewStoreBundleView>& prefab,
                                               engine::Node* parent, const IPaymentPageOption& option,
                                               const SkuBundle* customReward) {
    if (!prefab || !parent) return nullptr;
    NewStoreBundleView& row = engine::instantiate(*prefab, parent);
    row.Setup(option, customReward);
    _rows.push_back(&row.node());
    return &row;
}

// A personal offer for the piggy bank takes precedence and sends the player to its own popup.
// Otherwise the row sells the bank itself, or gives it away if it can be broken for free.
void StorePopupRedesign::AddPiggyRow() {
    if (PersonalOffer* offer = TryGetPiggyOffer()) {
        NewStoreBundleView* row = AddRow(_compositeBundle, _mainContainer.get(), *offer->PpOption());
        if (!row) return;
        row->ShowPiggyIcon();
        AddTimer(*row, [offer] { return offer->TimeLeftSmart(); });
        row->BuyAction = [this, offer] {
            LeaveFor(std::make_shared<PersonalOfferAction>(*offer, nullptr, _funnel));
        };
        return;
    }
    auto* feature = AM::Find<PiggyBankFeature>();
    const PiggyBank* piggy = feature ? feature->TryGetPiggy() : nullptr;
    const bool isFree = feature && feature->CanBreakForFree();
    // A free break counts even if the bank can't be bought yet. Without a bank or a payment option
    // there is no row.
    const bool isForSale = piggy && (isFree || piggy->CanBeBought());
    const auto* option = isForSale ? feature->TryGetPaymentOption(*piggy) : nullptr;
    if (!option) return;
    // The row shows what the player would get in all: the saved coins, the bank's filtered reward
    // and, when paid for, the bundle of the option. A bank of 500 coins with an option of 100 more
    // gives both when bought, but the 100 are left out of a free break.
    SkuBundle reward(SkuItem(SkuId::Coins, piggy->Coins()));
    reward.Add(piggy->Reward().Filtered());
    if (!isFree) reward.Add(option->Bundle());
    NewStoreBundleView* row = AddRow(_compositeBundle, _mainContainer.get(), *option, &reward);
    if (!row) return;
    row->BuyAction = [this] { BuyPiggy(*this, _funnel); };
    // Returns here, so a free bank never gets the sale ribbon below.
    if (isFree) return row->SetPriceText(Localized("store.free", "Free"));
    // The campaign's forced sale only fills an empty place: an option that is already marked as
    // sale, popular or best value, or has a badge text, keeps its own mark.
    if (!option->IsSale() && !option->IsPopular() && !option->IsBestValue() && option->BadgeText().empty() &&
        feature->TryGetCampaign()->IsForceSale(piggy->Ordinal())) {
        row->SetBadgeText(Localized("piggy2.ribbon.sale", "Sale"));
    }
}

// Shown only to players without an active subscription, and only if the campaign wants it in the
// store. It presents one plan, while the press leads to the VIP popup.
void StorePopupRedesign::AddVipRow() {
    auto* vip = AM::Find<VipBenefitsFeature>();
    VipBenefitsCampaign* campaign =
        vip && !vip->TryGetActiveVipSubscription() ? vip->TryGetCampaign() : nullptr;
    if (!campaign || !campaign->ShowsStoreOffer()) return;
    // The plan that looks best: a sale before a badge, before the best value.
    const auto appeal = [](const IPaymentPageOption& plan) {
        return plan.IsSale() ? 3 : !plan.BadgeText().empty() ? 2 : plan.IsBestValue() ? 1 : 0;
    };
    const IPaymentPageOption* pick = nullptr;
    for (const std::int32_t group : campaign->PaymentOptions()) {
        const auto* plan =
            AM::Get<IPaymentPages>().GetPaymentOption(PaymentPageTypes::VIPSubscription, group);
        // Only a strictly higher appeal replaces the pick, so the earlier plan wins a tie: with
        // appeals 1, 2 and 2 the second plan is taken. Groups without a payment option are passed
        // over.
        if (plan && (!pick || appeal(*plan) > appeal(*pick))) pick = plan;
    }
    if (!pick) return;
    NewStoreBundleView* row = AddRow(_compositeBundle, _mainContainer.get(), *pick);
    if (!row) return;
    row->SetPriceText(PriceWithPeriod(*pick));
    row->SetTerms(
        Localized("vip_subscription.renews", "Coins once. Renews until you cancel it in your store."));
    row->BuyAction = [this, vip] { LeaveFor(std::make_shared<VipOfferPopupAction>(*vip, nullptr, _funnel)); };
}

// Hands the next popup to the placements and closes the store. Purchased is set though nothing has
// been paid here, so don't read this result as proof of a payment.
void StorePopupRedesign::LeaveFor(ActionPtr offer) {
    if (auto* placements = AM::Find<PlacementCollection>()) placements->InvokeNext(std::move(offer));
    // He goes on to pay: nothing else is offered to him on the way.
    Hide(false, PurchaseResultOutData{.Purchased = true});
}

void StorePopupRedesign::AddVideoRow() {
    const auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !ads->CanShowRewardedVideo(ItemVideoPlacement)) return;
    auto& row = engine::instantiate(*_videoRewardBundle, _mainContainer.get());
    row.Setup(GetAmountOfCoinsForStoreAds(AM::Get<IConfiguration>()));
    // Asks again at the press whether a video is ready, because the row may have stood there for a
    // while since the check above.
    row.Watch = [this, &row] { WatchAdsIfReady(row.node()); };
    _rows.push_back(&row.node());
}

// For rows that need no payment option from here. A missing prefab gives null, which ScrollTo
// accepts.
engine::Node* StorePopupRedesign::AddReadyRow(const engine::Ref<engine::Node>& row) {
    if (!row) return nullptr;
    _rows.push_back(&engine::instantiate(*row, _mainContainer.get()));
    return _rows.back().get();
}

void StorePopupRedesign::AddStoreOffers() {
    auto* offers = AM::Find<StoreOfferFeature>();
    if (!offers) return;
    for (StoreOffer* offer : offers->GetStoreOffers(_funnel)) {
        const SkuBundle bundle = offer->PaymentPage()->Bundle();
        // Only a bundle with ad removal and nothing else gets the no-ads look and is skipped for
        // players without ads. One that holds coins as well has a count of 2 and stays as a
        // composite row.
        const bool isNoAds = bundle.Count() == 1 && HoldsNoAds(bundle);
        if (isNoAds && !HasAdsToBeFreedFrom()) continue;
        NewStoreBundleView* row =
            AddRow(isNoAds ? _noAdsBundle : _compositeBundle, _mainContainer.get(), *offer->PaymentPage());
        if (!row) continue;
        AddTimer(*row, [offer] { return offer->TimeLeft(); });
        // The callbacks hold the offer by pointer, so it has to live as long as the row.
        row->BuyAction = [this, offer] { BuyStoreOffer(*offer); };
    }
}

// The first value is set at once, as the row would otherwise show none until the next
// UpdateEverySecond.
void StorePopupRedesign::AddTimer(NewStoreBundleView& row, std::function<engine::TimeSpan()> timeLeft) {
    row.SetTimerVisible(true);
    row.UpdateTimer(timeLeft());
    _timedRows.push_back({&row, std::move(timeLeft)});
}

void StorePopupRedesign::AddRegularRows() {
    const PaymentPageQuery query = AM::Get<StoreFeature>().GetPaymentOptions();
    // Kept for the analytics events, which report this page.
    _paymentPage = query.Pp();
    std::vector<const PaymentPageOption*> options = query.Options();
    // Lower ordinals come first, and within one ordinal a sale goes before the rest; equal ones
    // keep the order of the query. Ordinals 2, 1 and 2 on sale become 1, 2 on sale, 2.
    std::ranges::stable_sort(options, [](const PaymentPageOption* a, const PaymentPageOption* b) {
        return a->Ordinal() != b->Ordinal() ? a->Ordinal() < b->Ordinal() : a->IsSale() && !b->IsSale();
    });

    const PlayerInventory& inventory = AM::Get<Player>().UserInventory();
    const bool hasNoAdsForEver =
        IsHeldForEver(inventory, SkuId::NoAds) || IsHeldForEver(inventory, SkuId::NoInterstitials);
    for (const PaymentPageOption* option : options) {
        const SkuBundle bundle = option->Bundle();
        const bool isSingle = bundle.Count() == 1;
        if (isSingle && HoldsNoAds(bundle) && !HasAdsToBeFreedFrom()) continue;
        // Endless ad removal isn't sold to someone who holds either kind for ever. One for a
        // limited time isn't stopped by this check.
        if (isSingle && bundle.First() == SkuItem(SkuId::NoAds, SkuItem::InfiniteAmount) && hasNoAdsForEver)
            continue;
        NewStoreBundleView* row = nullptr;
        if (isSingle && HoldsNoAds(bundle)) {
            row = AddRow(_noAdsBundle, _mainContainer.get(), *option);
            // Remembered as the goal for a showing that asks to scroll to the no-ads bundle.
            if (row) _noAdsRow = &row->node();
        } else if (isSingle && bundle.Contains(SkuId::Coins)) {
            // Bundles of coins alone go to the small grid; mixed ones and those of other items get
            // a wide row in the main container.
            row = AddRow(_simpleBundle, _smallContainer.get(), *option);
        } else {
            row = AddRow(_compositeBundle, _mainContainer.get(), *option);
        }
        if (row) row->BuyAction = [this, option] { BuyBundle(*option); };
    }
    // The grid of coins ends these rows; what comes later stands below it.
    _smallContainer->setSiblingIndex(_mainContainer->childCount() - 1);
}

void StorePopupRedesign::ScrollTo(engine::Node* target) {
    if (!target) return;
    // Rows above it may still turn out to have nothing to offer.
    delayedCall(animDuration + 0.15f, [this, row = engine::Ref(target->get<engine::RectTransform>())] {
        if (!row || !IsShowing()) return;
        // The layout has to be current before positions are read, or the goal would be that of an
        // older arrangement.
        engine::layout::updateAll();
        // The distance from the top of the content to the upper edge of the row, for a row whose
        // pivot is in its middle: y of -500 and a height of 200 give 500 - 100 = 400.
        const float above = -row->anchoredPosition().y - row->height() / 2;
        engine::glide::moveAnchoredY(*_scroll->content(), above, 0.75f);
    });
}

// A row whose time has run out is hidden, not destroyed, so it stays in both lists until the rows
// are made again.
void StorePopupRedesign::UpdateEverySecond() {
    for (const TimedRow& row : _timedRows) {
        if (!row.View) continue;
        const engine::TimeSpan left = row.TimeLeft();
        if (left <= engine::TimeSpan::zero()) row.View->node().setActive(false);
        row.View->UpdateTimer(left);
    }
}

// Purchases

void StorePopupRedesign::BuyBundle(const IPaymentPageOption& option) {
    // The funnel is copied but the option is only referred to, so the option must outlive the
    // purchase. The click is reported before the purchase starts.
    BuyFrom(*this, [&option, funnel = _funnel] {
        SendBuyClicked(option, funnel);
        return AM::Get<IPurchasingApi>().PurchaseAsync(option, funnel);
    });
}

void StorePopupRedesign::BuyStoreOffer(const StoreOffer& offer) {
    // Makes a funnel under the offer feature's own tag in place of the store's, so that the
    // purchase is counted for the offer.
    BuyFrom(*this, [&offer] {
        auto& feature = AM::Get<StoreOfferFeature>();
        return feature.PurchaseAsync(offer, feature.CreateFunnel(feature.Tag(), "store_popup"));
    });
}

void StorePopupRedesign::WatchAdsIfReady(engine::Node& row) {
    const auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !ads->CanShowRewardedVideo(ItemVideoPlacement)) {
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ShowAdsNotReadyPopup();
        return;
    }
    WatchAds(_funnel, &row).forget();
}

// Static, with its arguments taken by value, so it doesn't depend on the popup while the video
// plays. The reward is settled before the video starts, and the same bundle is announced and
// given.
engine::Task<void> StorePopupRedesign::WatchAds(Tracking::FunnelPtr funnel, engine::Ref<engine::Node> row) {
    const SkuBundle reward({SkuId::Coins, GetAmountOfCoinsForStoreAds(AM::Get<IConfiguration>())});
    // Without a true result the player gets nothing.
    if (!co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(ItemVideoPlacement, "ads_store_item", reward))
        co_return;
    GiveReward(reward, {"RewardedVideo", "ads_store_item", funnel, SkuTransactionFlags::Rv},
               {.From = row.get(), .Funnel = funnel});
}

// The way to the store

StoreAction::StoreAction(StoreFeature& store, StorePopupInData data, const Tillwick::Placement* placement,
                         Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::store, std::move(data), placement, std::move(funnel)), _store(store) {}

// The listener keeps references to both services, which must therefore outlive the placements.
void StoreAction::RegisterPlacements(PlacementCollection& placements, StoreFeature& store,
                                     const IPurchasingApi& purchasing) {
    placements["Store"].AddListener([&store, &purchasing](IUiActionQueue& queue, PlacementArgs& args) {
        // Without a network or a store the action tells the player so.
        if (IsInitializedAndAvailable(&purchasing) && !store.IsInitializedAndEnabled()) return;
        // Data sent along with the placement is copied and may be absent; the source is set to the
        // lobby in either case.
        const auto* asked = args.ObjectParam<StorePopupInData>();
        StorePopupInData data = asked ? *asked : StorePopupInData();
        data.Source = ScreenSource::Lobby;
        queue.Add(std::make_shared<StoreAction>(store, std::move(data), args.Placement(), args.Funnel()),
                  1000);
    });
}

// The network is checked first, so a player who is offline is told that and not that the store is
// still starting. Either message takes the place of the popup.
engine::Task<void> StoreAction::InvokeAsync(engine::CancelToken token) {
    if (!HasInternet()) {
        return ShowMessageAsync(
            Localized("message.popup_bad.internet.text", "In order to purchase connect to the Internet."),
            Localized("message.popup_bad.internet.title", "No Internet connection"));
    }
    if (!_store.IsStoreAvailable()) {
        return ShowMessageAsync(Localized("message.popup.store_not_init",
                                          "Store is not initialized yet. Please try again a bit later."),
                                Localized("message.popup.slow_connection", "Slow connection"));
    }
    return PopupAction::InvokeAsync(std::move(token));
}

// Reports the outcome with the funnel of this action, unless GoesBackToPrice holds for this
// outcome and placement.
void StoreAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    const int outcome = PurchaseResultOutData::OutcomeOf(cancelled, outData);
    if (!GoesBackToPrice(outcome, Placement()))
        InvokePlacement("StoreClosed", PlacementArgs(outcome, Funnel()));
}

void OpenStoreButton::created() {
    if (!button) button = node().get<engine::Button>();
    if (!button) {
        engine::logWarning("[OpenStoreButton] button is null");
        return;
    }
    // Decided once, at creation: without a won level the button gets no click handler here.
    if (inWordGame && AM::Get<Player>().LastLevelWon() == 0) return;
    button->onClick.subscribe(life(), [] { OpenStore(); });
}

void OpenStoreButton::OpenStore() {
    const Tracking::FunnelPtr funnel = AppTools::CreateIconClicked("OpenStoreButton", "store");
    // Set before the placement is invoked, since the popup's events read the source when it shows.
    if (auto* purchasing = AM::Find<IPurchasingApi>()) purchasing->SetStoreSource("main_menu");
    auto event = Event("icon_clicked");
    AddGameFunnel(event.AddFunnel(funnel), AM::Find<IAppInfo>()).Send();
    // The same funnel goes into the click event and the placement, which ties the press to what
    // happens in the store.
    if (auto* placements = AM::Find<PlacementCollection>())
        placements->InvokeImmediate("Store", PlacementArgs(funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
