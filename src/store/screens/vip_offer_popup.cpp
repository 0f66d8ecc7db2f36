/*
 * Decides when the VIP offer is due, fills its popup with a campaign's plans and starts the
 * purchase. Placement listeners ask the feature whether a trigger fires and, if so, make a
 * VipOfferPopupAction, which finishes at once for a player who already subscribes. OnShowing gives
 * the buttons their plans and selects one; Select stores the plan that BuyVipAccess later buys.
 * The funnel made in OnShowing goes with the events and the purchase, and a successful result
 * invokes VipSubscribed.
 */
#include "store/screens/vip_offer_popup.h"

#include <algorithm>

#include "ads/api/no_ads.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/analytics_extensions.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "player/api/player_inventory.h"
#include "seasonal/api/level_features.h"
#include "store/screens/purchase_popup.h"
#include "ui/api/invitation.h"
#include "ui/api/item_looks.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(SubscriptionOfferButton) {
    FIELD(_purchaseButton);
    FIELD(_mover);
    FIELD(_selectedBorder);
    FIELD(_badge);
    FIELD(_priceText);
    FIELD(_pricePeriod);
    FIELD(_pricePerPeriod);
    FIELD(_badgeText);
}
ENGINE_DESCRIBE(SubscriptionOfferPopup) {
    FIELD(_subscriptionOfferButtons);
    FIELD(_mainBuyVIPButton);
    FIELD(_headerText);
    FIELD(_levels);
    FIELD(_textLevels);
    FIELD(_plans);
    FIELD(_singlePlanPriceText);
    FIELD(_noAds);
    FIELD(_textNoAds);
    FIELD(_textSkus);
    FIELD(_coinsRewardText);
    FIELD(_coinsReward);
    FIELD(_tileReward);
    FIELD(_vipTileDescription);
}

namespace {

constexpr float SelectedSize = 1.08f, SelectSeconds = 0.24f;
// What the texts praise stands out.
constexpr const char *Praise = "<color=#C8364A><b>", *PraiseEnd = "</b></color>";

struct Period {
    std::string Text;
    double Weeks;
};

// Weeks is what SetPriceText divides the price by. A period other than yearly or monthly is
// treated as weekly.
Period PeriodOf(const IPaymentPageOption& option) {
    switch (option.SubscriptionBillingPeriod()) {
        case SubscriptionBillingPeriod::Yearly:
            return {Localized("vip_subscription.offer.plan.yearly", "Per Year"), 52};
        case SubscriptionBillingPeriod::Monthly:
            return {Localized("vip_subscription.offer.plan.monthly", "Per Month"), 4};
        default:
            return {Localized("vip_subscription.offer.plan.weekly", "Per Week"), 1};
    }
}

// Another amount, written as the store writes its price: "$9.99" and 2.5 give "$2.50".
std::string WrittenLike(const std::string& price, double amount) {
    // Keeps what stands before the first digit and after the last, and puts the new number between
    // them. In "9,99 €" the third character from the end of the number is a comma, so 2.5 gives
    // "2,50 €". A price like "$1200" has no mark there and gets a whole number.
    constexpr const char* digits = "0123456789";
    const std::size_t first = price.find_first_of(digits), end = price.find_last_of(digits) + 1;
    // Without a digit, find_last_of gives npos and end wraps round to 0, so neither position may
    // be used: the amount is written alone.
    if (first == std::string::npos) return engine::formatShown("{0:F2}", {amount});
    constexpr std::size_t cents = 3;  // with their mark
    // The length test keeps the index within the number. For "99", end is 2, and end - cents would
    // wrap below zero.
    const char mark = end - first > cents ? price[end - cents] : '0';
    const bool hasCents = mark == '.' || mark == ',';
    std::string number = engine::format(hasCents ? "{0:F2}" : "{0:F0}", {amount});
    if (hasCents) number[number.size() - cents] = mark;
    return price.substr(0, first) + number + price.substr(end);
}

// A null plan means that none is chosen yet: the event then goes without the payment option and
// the subtype. Without an active campaign its name is sent empty.
void SendOffer(const char* name, const Tracking::FunnelPtr& funnel, const IPaymentPageOption* plan) {
    auto event = Event(name);
    event.AddFunnel(funnel);
    if (plan) {
        const PaymentOptionInfo info = InfoOf(*plan);
        AddPaymentOption(event, &info, false);
        event.AddParameter("subtype", engine::enumName(plan->SubscriptionBillingPeriod()));
    }
    const auto* campaign = AM::Get<VipBenefitsFeature>().ActiveCampaign();
    event.AddParameter("type", "VIPSubscription")
        .AddParameter("campaign_name", campaign ? campaign->Name() : std::string())
        .Send();
}

}  // namespace

std::string PriceWithPeriod(const IPaymentPageOption& plan) {
    return plan.PriceString() + " " + PeriodOf(plan).Text;
}

// The button only reports the press. Which button is selected is up to the popup, since choosing
// one must also release the others.
void SubscriptionOfferButton::created() {
    _purchaseButton->onClick.subscribe(life(), [this] { Pressed.raise(*this); });
}

// Keeps the address of the option, not a copy, so the option must outlive its use here. Select
// reads it back through Option().
void SubscriptionOfferButton::SetPriceText(const IPaymentPageOption& option, std::int32_t savingPercent) {
    _option = &option;
    const Period period = PeriodOf(option);
    _priceText->setText(option.PriceString());
    SetLocalizedText(_pricePeriod.get(), period.Text);
    // A weekly plan would only repeat its price, so the line is hidden. For "$9.99" a month it
    // shows 9.99 / 4 = 2.4975, written as "$2.50/week".
    _pricePerPeriod->node().setActive(period.Weeks > 1);
    SetLocalizedText(_pricePerPeriod.get(),
                     WrittenLike(option.PriceString(), option.Price().toDouble() / period.Weeks) + "/" +
                         Localized("vip_subscription.offer.plan.week", "week"));
    _badge->setActive(savingPercent > 0);
    SetLocalizedText(
        _badgeText.get(),
        engine::formatShown(Localized("vip_subscription.offer.save", "Save {0}%"), {savingPercent}));
}

void SubscriptionOfferButton::SetSelected(bool selected) {
    engine::glide::scale(*_mover, selected ? SelectedSize : 1, SelectSeconds);
    _selectedBorder->setActive(selected);
}

// Subscribes once to all linked buttons, including those that OnShowing may hide for want of a
// plan.
void SubscriptionOfferPopup::created() {
    GenericPopup::created();
    _mainBuyVIPButton->onClick.subscribe(life(), [this] { BuyVipAccess(); });
    for (const auto& button : _subscriptionOfferButtons) {
        button->Pressed.subscribe(life(), [this](SubscriptionOfferButton& pressed) { Select(pressed); });
    }
}

void SubscriptionOfferPopup::OnShowing(const SubscriptionOfferPopupInData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _funnel = std::make_shared<Tracking::Funnel>();
    _funnel->Source = "SubscriptionOfferPopup";
    _funnel->Trigger = "button_clicked";
    _funnel->Type = "VIPSubscription";
    // Forgets the plan of an earlier showing. If no plan is found this time, Select isn't called,
    // and BuyVipAccess must find null here.
    _selectedPpo = nullptr;
    data && data->IsTrialCompleted
        ? SetLocalizedTextId(_headerText.get(), "vip_subscription.trial_completed", "Trial completed!")
        : SetLocalizedTextId(_headerText.get(), "vip_subscription.title", "VIP");
    const auto* saga = AM::Find<ISagaFeature>();
    const int levels = saga ? saga->MaxLevel() : 0;
    _levels->setActive(levels > 0);
    // The text is built in two steps so that only the inner part is highlighted: 120 levels give
    // "120 VIP", which then goes into "Unlock 120 VIP levels".
    const std::string count =
        engine::formatShown(Localized("vip_subscription.offer.levels", "{0} VIP"), {levels});
    SetLocalizedText(
        _textLevels.get(),
        engine::formatShown(Localized("vip_subscription.offer.description_levels", "Unlock {0} levels"),
                            {Praise + count + PraiseEnd}));
    // A game without ads has none to take away.
    const auto* noAds = AM::Find<INoAdsStatus>();
    _noAds->setActive(noAds && noAds->HasAds());
    SetLocalizedText(_textNoAds.get(),
                     engine::formatShown(Localized("vip_subscription.offer.description_noads",
                                                   "{0}No Ads{1} anytime anywhere"),
                                         {Praise, PraiseEnd}));
    SetLocalizedText(_textSkus.get(), engine::formatShown(Localized("vip_subscription.offer.description_x2",
                                                                    "VIPs get {0}DOUBLE{1} rewards"),
                                                          {Praise, PraiseEnd}));
    SendOffer("offer_opened", _funnel, nullptr);

    const VipBenefitsCampaign* campaign = AM::Get<VipBenefitsFeature>().TryGetCampaign();
    auto& pages = AM::Get<IPaymentPages>();
    const SubscriptionOfferButton* first = nullptr;
    // Counts the campaign's options, not those that the payment pages can find. With two options
    // of which one is found, the plans stay visible with a single button.
    const bool isOnlyPlan = campaign && campaign->PaymentOptions().size() == 1;
    _plans->setActive(!isOnlyPlan);
    _singlePlanPriceText->node().setActive(isOnlyPlan);
    // Button i stands for option i, and SavingOf uses the same index. An option that isn't found
    // leaves its own button hidden instead of moving the next one up, and options beyond the last
    // button aren't shown.
    for (std::size_t i = 0; i < _subscriptionOfferButtons.size(); ++i) {
        SubscriptionOfferButton& button = *_subscriptionOfferButtons[i];
        const IPaymentPageOption* plan =
            campaign && i < campaign->PaymentOptions().size()
                ? pages.GetPaymentOption(PaymentPageTypes::VIPSubscription, campaign->PaymentOptions()[i])
                : nullptr;
        button.node().setActive(plan != nullptr);
        if (!plan) continue;
        button.SetPriceText(*plan, campaign->SavingOf(i));
        if (isOnlyPlan) SetLocalizedText(_singlePlanPriceText.get(), PriceWithPeriod(*plan));
        // The one in the middle, where there are several.
        if (!first || i == 1) first = &button;
    }
    _mainBuyVIPButton->setInteractable(first != nullptr);
    if (first) Select(*first);
}

// Runs for the first choice in OnShowing and for each press after it. Buttons are compared by
// address, so chosen must be one of the popup's own, and SetPriceText must have run on it, or
// Option() is still null.
void SubscriptionOfferPopup::Select(const SubscriptionOfferButton& chosen) {
    for (const auto& button : _subscriptionOfferButtons) button->SetSelected(button.get() == &chosen);
    _selectedPpo = chosen.Option();
    const std::int64_t coins = _selectedPpo ? _selectedPpo->Bundle().GetSkuAmount(SkuId::Coins) : 0;
    _coinsReward->setActive(coins > 0);
    SetLocalizedText(
        _coinsRewardText.get(),
        engine::formatShown(
            Localized("vip_subscription.offer.description_coins_bonus2", "{0}Sign up Bonus {1}{2}{3} coins!"),
            {"+ ", std::string("<size=120%>") + Praise, engine::formatShown("{0:n0}", {coins}),
             std::string(PraiseEnd) + "</size>"}));
    // The amount of this item is the number of the look.
    const auto tile = _selectedPpo ? static_cast<int>(_selectedPpo->Bundle().GetSkuAmount(SkuId::Tile)) : 0;
    _tileReward->setActive(tile > 0);
    // Without a tile the block is already hidden, so its text and look are left as they were.
    if (tile <= 0) return;
    SetLocalizedText(_vipTileDescription.get(),
                     engine::formatShown(
                         Localized("vip_subscription.offer.description_vip_tile", "VIP exclusive {0}tile{1}"),
                         {Praise, PraiseEnd}));
    if (auto* look = _tileReward->getInChildren<ITileImage>()) look->SetTileId(tile);
}

void SubscriptionOfferPopup::BuyVipAccess() {
    if (!_selectedPpo) return;
    // The plan and the funnel are copied into the callback, so a later choice or showing doesn't
    // change what is bought and reported. The click is sent before the purchase starts, so it
    // counts even if the purchase then fails.
    BuyFrom(*this, [plan = _selectedPpo, funnel = _funnel] {
        SendOffer("offer_clicked", funnel, plan);
        return AM::Get<IPurchasingApi>().PurchaseAsync(*plan, funnel);
    });
}

// The listeners keep the feature by reference, and the inventory subscription keeps the placements
// too, so both must outlive them.
void VipOfferPopupAction::RegisterPlacements(PlacementCollection& placements, VipBenefitsFeature& feature,
                                             PlayerInventory& inventory) {
    // What runs low during a level is a reason for an offer after it. Lives as long as the listeners.
    struct Held {
        // Set when an item runs low in a level. It is cleared by the first listener that takes it,
        // or by the start of the next level.
        bool IsPending = false;
        engine::Subscription ItemConsumed;
    };
    const auto held = std::make_shared<Held>();
    // Adds one listener that offers the subscription when a trigger fires or, with takesHeld, when
    // an offer is waiting from the level.
    const auto listen = [&](const char* placement, bool takesHeld, std::vector<std::string> triggers) {
        placements[placement].AddListener([&feature, held, takesHeld, triggers = std::move(triggers)](
                                              IUiActionQueue& queue, PlacementArgs& args) {
            // The callback has its own copies of the arguments and triggers, so it doesn't depend
            // on the listener's references still being there.
            Marrowtap::Invite(queue, args, [=, &feature, args = args]() mutable -> ActionPtr {
                // Reading and clearing in one step spends a waiting offer once. The feature isn't
                // asked at all in that case. Otherwise the triggers are tried in order up to the
                // first that fires: after AFTER_LEVEL_X succeeds, EVERY_X_LEVELS isn't tried.
                const bool isDue = (takesHeld && std::exchange(held->IsPending, false)) ||
                                   std::ranges::any_of(triggers, [&](const std::string& trigger) {
                                       return feature.TryTriggerOffer(trigger);
                                   });
                if (!isDue) return nullptr;
                return std::make_shared<VipOfferPopupAction>(feature, args.Placement(), args.Funnel());
            });
        });
    };
    listen("AppLoaded", false, {"LOGIN"});
    listen("BackToLobby", true, {"BACK_TO_LOBBY"});
    listen("LevelCompleted", true, {"AFTER_LEVEL_X", "EVERY_X_LEVELS"});
    listen("InterstitialAdsClosed", false, {"AFTER_X_INTERSTITIAL_ADS_CLOSED"});
    // An offer that found no moment before the next level is dropped, so it can't turn up after a
    // level it has nothing to do with.
    placements["LevelStarted"].AddListener(
        [held](IUiActionQueue&, PlacementArgs&) { held->IsPending = false; });

    // Held owns this subscription, so the callback takes a plain pointer: a shared one would make
    // a circle that keeps Held alive for good. The placement listeners hold the shared ones.
    held->ItemConsumed = inventory.ItemConsumed.subscribe(
        [held = held.get(), &feature, &placements](const SkuItemConsumedEventArgs& args) {
            const auto* game = AM::Find<IGameManager>();
            // The waiting offer is checked before the trigger is tried, so further items used in
            // the same level don't ask the feature again.
            if (!game || held->IsPending || !feature.TryTriggerOffer("LESS_X_SKU_Y")) return;
            // In Vistas the offer is invoked right away; in the other modes it waits, so as not to
            // break into a level.
            if (game->CurrentGameMode() == GameMode::Vistas) {
                placements.Invoke(std::make_shared<VipOfferPopupAction>(feature, nullptr, args.Funnel));
            } else {
                held->IsPending = true;
                engine::logInfo(
                    "[" + feature.Tag() +
                    "] Caching in-Game VIP offer to be called after the level/back to lobby. No other "
                    "VIP offer will be shown.");
            }
        });
}

void VipOfferPopupAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    PopupAction::OnPopupClosed(cancelled, outData);
    // The pointer form of any_cast gives null for an empty or different result, where the
    // reference form would throw.
    const auto* purchase = std::any_cast<PurchaseResultOutData>(&outData);
    if (purchase && purchase->Result) InvokePlacement("VipSubscribed", PlacementArgs(Funnel()));
}

// Checked when the action runs, not when it is made, so a subscription gained in between still
// stops the popup.
engine::Task<void> VipOfferPopupAction::InvokeAsync(engine::CancelToken token) {
    if (_feature.TryGetActiveVipSubscription()) return engine::doneTask();
    return PopupAction::InvokeAsync(std::move(token));
}

}  // namespace Kestrova::Tillwick::Presentation
