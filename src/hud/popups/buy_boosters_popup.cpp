/*
 * Sells a bundle of one booster for coins, or gives a single one for a rewarded video. OnShowing
 * sets the item, the price and the funnel id, which the purchase and the analytics events then
 * share. Both ways of getting the booster raise BoosterBought, so listeners needn't know how it
 * was come by. Closing runs in two steps: OnHiding reports it and fires a placement, and
 * disabled() then calls back whoever opened the popup.
 */
#include "hud/popups/buy_boosters_popup.h"

#include "ads/api/ads_feature.h"
#include "engine/base/format.h"
#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "hud/popups/level_event.h"
#include "player/api/player.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"

namespace Kestrova::TillwickShared::UI {

using Tillwick::AM;
using Tillwick::Event;

ENGINE_DESCRIBE(BuyBoostersByCoinsPopup) {
    FIELD(_headerText);
    FIELD(_descriptionText);
    FIELD(_boosters_Count_Text_Value);
    FIELD(_boosters_Cost_Text_Value);
    FIELD(_icon);
    FIELD(_buyButton);
    FIELD(rewardedVideoButton);
}

namespace {

// The name under which videos for the booster are known.
std::string VideoPlacementOf(SkuId sku) {
    switch (sku) {
        case SkuId::Hammer:
        case SkuId::Fireworks:
        case SkuId::Ant:
        case SkuId::InGamePecker:
        case SkuId::Bomb:
            return "Boosters" + std::string(engine::enumName(sku));
        case SkuId::Pecker:
            // Named by hand, because the enum name would not give "Woodpecker".
            return "BoostersWoodpecker";
        case SkuId::MagicWand:
        case SkuId::PreGameMagicWand:
        case SkuId::Tile:
        case SkuId::PreGameFireworks:
            return std::string(engine::enumName(sku));
        default:
            return "";
    }
}

}  // namespace

void BuyBoostersByCoinsPopup::created() {
    GenericPopup::created();
    _buyButton->onClick.subscribe(life(), [this] { Buy(); });
    rewardedVideoButton->onClick.subscribe(life(), [this] { WatchVideo(); });
}

void BuyBoostersByCoinsPopup::OnShowing(const BuyBoostersByCoinsPopupInData* data,
                                        engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The caller's funnel goes on if there is one; otherwise this showing starts its own.
    _purchaseFunnel = data && !data->Funnel.empty() ? data->Funnel : engine::newId32();
    // Cleared first, as the popup may be shown again: after either early return below, Buy finds
    // no item and no price and does nothing.
    _skuToBuy = {};
    _price = 0;
    // Without a price there is nothing to buy.
    _buyButton->setInteractable(data && data->SkuCost);
    rewardedVideoButton->node().setActive(false);
    if (!data) return;
    _onHidingCallback = data->Action;
    _icon->setSprite(data->Sprite);
    _headerText->setText(data->HintData.Name());
    _descriptionText->setText(data->HintData.Description());
    if (!data->SkuCost) return;
    const Tillwick::SkuCost& cost = *data->SkuCost;
    _skuToBuy = {cost.skuId, cost.bundleAmount};
    _price = cost.bundleCoinCost;
    _boosters_Cost_Text_Value->setText(engine::formatShown("{0:N0}", {_price}));
    _boosters_Count_Text_Value->setText(engine::formatShown("x{0}", {_skuToBuy.Amount}));
    // Sent after the item and price are set, since Event reads both from the members.
    Event("buy_booster_dialog").Send();
    if (const std::string placement = VideoPlacementOf(cost.skuId); !placement.empty())
        boosterType = placement;
    const auto* ads = AM::Find<Tillwick::IAdsFeature>();
    rewardedVideoButton->node().setActive(ads && ads->CanShowRewardedVideo(boosterType));
}

Analytics::AnalyticsEventBuilder BuyBoostersByCoinsPopup::Event(const char* name) const {
    // The qualified name is needed: inside the class, plain `Event` means this method and would
    // not find the free function.
    auto event = Tillwick::Event(name);
    event.AddParameter("sku_id", std::string(engine::enumName(_skuToBuy.Sku)))
        .AddParameter("sku_cost", _price)
        .AddParameter("sku_amount", _skuToBuy.Amount)
        .AddParameter("purchase_funnel_id", _purchaseFunnel)
        .AddParameter("game_mode", CurrentGameModeName());
    AddLevelParameters(event);
    return event;
}

Tracking::FunnelPtr BuyBoostersByCoinsPopup::Funnel() const {
    return std::make_shared<Tracking::Funnel>(_purchaseFunnel);
}

void BuyBoostersByCoinsPopup::Buy() {
    // One tap, one purchase: the popup is still there while it fades.
    if (!IsShowing() || _skuToBuy.IsNull() || _price <= 0) return;
    auto& player = AM::Get<Tillwick::Player>();
    // Read before the trade, so that the success event can report the coins on both sides of it.
    const std::int64_t before = player.Coins();
    // Tells of the wish to buy whatever comes of it; whether the purchase succeeds is left to
    // Trade.
    Event("buy_booster_dialog_buy").AddParameter("has_coins", before >= _price ? "True" : "False").Send();
    const std::string name(engine::enumName(_skuToBuy.Sku));
    const bool isBought = player.UserInventory().Trade(
        {SkuId::Coins, _price}, _skuToBuy, {"UsageInGame", "BuyBoostersWithCoins__" + name, Funnel()});
    if (isBought) {
        BoosterEvents::Current().BoosterBought.raise();
        Event("buy_booster_succeeded")
            .AddParameter("coins_before", before)
            .AddParameter("coins_after", player.Coins())
            .Send();
        Hide(true);
    } else {
        // Whoever has got coins meanwhile finds the price where it was.
        Event("buy_booster_failed").AddParameter("payment_page_SOURCE", "Buy_Booster__" + name).Send();
    }
}

void BuyBoostersByCoinsPopup::WatchVideo() {
    if (!Tillwick::HasInternet()) {
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
            popups->ShowMessagePopup(
                Localized("message.popup_bad.internet.title", "No Internet connection"),
                Localized("message.popup.connect_to_internet", "In order to play turn on the Internet..."));
        }
        return;
    }
    WatchVideoAsync(engine::Ref(this)).forget();
}

// Everything the reward needs is copied from the popup before the wait, and afterwards `self` is
// tested before use. A video brings one booster whatever the bundle holds: where coins buy 3, it
// gives 1.
engine::Task<void> BuyBoostersByCoinsPopup::WatchVideoAsync(engine::Ref<BuyBoostersByCoinsPopup> self) {
    auto* ads = AM::Find<Tillwick::IAdsFeature>();
    if (!ads) co_return;
    // The reward is his also when the popup is gone by then.
    const SkuItem reward{self->_skuToBuy.Sku, 1};
    const SkuTransactionContext reason{"RewardedVideo", "BuyBoostersByCoinsPopup", self->Funnel()};
    // A false answer ends it here: no booster, no event, and the popup stays as it is.
    if (!co_await ads->ShowRewardedVideoAsync(self->boosterType, "BuyBoostersByCoinsPopup", reward))
        co_return;
    AM::Get<Tillwick::Player>().UserInventory().Add(reward, reason,
                                                    static_cast<int>(Marrowtap::PopupID::booster_buy));
    BoosterEvents::Current().BoosterBought.raise();
    if (self && self->IsShowing()) self->Hide(false);
}

void BuyBoostersByCoinsPopup::OnHiding() {
    // Sent for every way of closing, after a purchase too; the "cancelled" parameter tells them
    // apart.
    Event("buy_booster_dialog_closed").AddParameter("cancelled", WasCancelled()).Send();
    if (auto* placements = AM::Find<Tillwick::PlacementCollection>())
        placements->Invoke("OutOfBoostersClosed");
    GenericPopup::OnHiding();
}

void BuyBoostersByCoinsPopup::disabled() {
    // The callback is taken out before it runs, so it runs once for a showing, and one that opens
    // this popup again can leave a new callback behind without its being wiped.
    if (const auto callback = std::exchange(_onHidingCallback, {})) callback();
    GenericPopup::disabled();
}

}  // namespace Kestrova::TillwickShared::UI
