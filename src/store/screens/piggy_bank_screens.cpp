#include "store/screens/piggy_bank_screens.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/api/am.h"
#include "app/api/game_manager.h"
#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/analytics_extensions.h"
#include "host/api/placement_collection.h"
#include "store/api/purchasing_api.h"
#include "store/features/store_feature.h"
#include "store/screens/purchase_reward.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(PiggyBank2Popup) {
    FIELD(_headerDescription);
    FIELD(_description);
    FIELD(_coinCounterText);
    FIELD(_priceText);
    FIELD(_ctaButton);
    FIELD(_skuGrids);
}
ENGINE_DESCRIBE(PiggyBankButtonController) {}

namespace {

constexpr int LastOfAll = std::numeric_limits<int>::min();
constexpr float CountSeconds = 1.2f;

std::string CoinsText(std::int64_t coins) {
    return engine::formatShown("{0:N0}", {coins});
}

}  // namespace

void PiggyBank2Popup::created() {
    GenericPopup::created();
    if (_ctaButton) _ctaButton->onClick.subscribe(life(), [this] { Buy(); });
}

void PiggyBank2Popup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _funnel = data && data->Funnel ? data->Funnel : std::make_shared<Tracking::Funnel>();
    _madePurchaseAttempt = false;
    auto& feature = AM::Get<PiggyBankFeature>();
    feature.SetPiggyIntroShown();
    PiggyBank* piggy = feature.TryGetPiggy();
    if (!piggy) {
        Hide(true);
        return;
    }
    const bool isFull = piggy->IsFull();
    SetLocalizedText(_headerDescription.get(),
                     isFull ? Localized("piggy2.popup.full_header", "Maxed Out!")
                            : Localized("piggy2.popup.header", "You've got a Piggy Bank!"));
    SetLocalizedText(
        _description.get(),
        isFull
            ? Localized("piggy2.popup.full_text",
                        "The Piggy Bank has saved enough coins for the best offer possible. Smash it open!")
            : Localized("piggy2.popup.text",
                        "Complete levels to add more coins to your Piggy Bank. Fill it up to get the most "
                        "coins for "
                        "your money!"));

    const IPaymentPageOption* option =
        AM::Get<StoreFeature>().TryGetPiggyPaymentOption(piggy->PaymentOption());
    SkuBundle bundle = piggy->Reward().Filtered();
    if (option && !feature.CanBreakForFree()) bundle.Add(option->Bundle());
    const std::int64_t coins = piggy->Coins() + bundle.GetSkuAmount(SkuId::Coins);
    bundle.Remove(SkuId::Coins);
    if (_coinCounterText) _coinCounterText->setText(CoinsText(coins));
    for (std::size_t i = 0; i < _skuGrids.size(); ++i) {
        const SkuItem item = bundle.ElementAtOrDefault(static_cast<int>(i));
        _skuGrids[i]->node().setActive(!item.IsNull());
        if (!item.IsNull()) _skuGrids[i]->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
    ShowPrice(option);

    whileShowing().add(Messaging::Messenger::Default().Register<PiggyBankRewardCollectedMessage>(
        [this](const PiggyBankRewardCollectedMessage& message) {
            if (!message.IsDeferredPurchase) {
                Hide(false, PiggyBank2PopupOutData{true, message.Reward, message.Funnel()});
            }
        }));
}

void PiggyBank2Popup::ShowPrice(const IPaymentPageOption* option) {
    const bool isFree = AM::Get<PiggyBankFeature>().CanBreakForFree();
    const std::string buy = Localized("piggy2.popup.cta_buy", "Buy");
    SetLocalizedText(_priceText.get(),
                     isFree ? buy + " FREE" : buy + " " + (option ? option->PriceString() : ""));
    if (_ctaButton) _ctaButton->setInteractable(isFree || option);
}

void PiggyBank2Popup::Buy() {
    auto& feature = AM::Get<PiggyBankFeature>();
    PiggyBank* piggy = feature.TryGetPiggy();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!piggy || !popups || !IsShowing()) return;
    const auto* option = AM::Get<StoreFeature>().TryGetPiggyPaymentOption(piggy->PaymentOption());
    if (!feature.CanBreakForFree() &&
        (!option || !popups->ShowStoreErrorIfCannotPurchase(AM::Find<IPurchasingApi>()))) {
        return;
    }
    auto event = GetEventBuilder(AM::Find<Analytics::IAnalyticsProvider>(), "buy_clicked");
    event.AddFunnel(_funnel);
    AddGameFunnel(event, AM::Find<IAppInfo>()).AddParameter("payment_page_SOURCE", "piggy").Send();
    _madePurchaseAttempt = true;
    feature.PurchaseAsync(*piggy, option ? option->Id() : 0, _funnel).forget();
}

void PiggyBank2Popup::OnHideButton() {
    if (_madePurchaseAttempt) {
        Hide(true, PiggyBank2PopupOutData{false, {}, _funnel});
    } else {
        Hide(true);
    }
}

void PiggyBank2PopupAction::RegisterPlacements(PlacementCollection& placements, PiggyBankFeature& feature) {
    for (const char* placement : {"AppLoaded", "BackToLobby"}) {
        placements[placement].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
            const PiggyBank* piggy = feature.TryGetPiggy();
            if (!piggy) return;
            const bool hasJustFilled = feature.OpenPopupAfterFilledEnabled() && piggy->IsFull() &&
                                       piggy->LastSeenCoins() < piggy->Coins();
            if (feature.PiggyIntroShown() && !hasJustFilled) return;
            queue.Add(std::make_shared<PiggyBank2PopupAction>(args.Placement(), args.Funnel()), LastOfAll);
        });
    }
}

void PiggyBank2PopupAction::OnPopupClosed(bool, const std::any& outData) {
    const auto* result = std::any_cast<PiggyBank2PopupOutData>(&outData);
    if (result && result->PurchaseSuccessful) ShowPurchaseReward(result->Reward, result->Funnel);
    InvokePlacement("PiggyBankClosed", PlacementArgs(!result                      ? 0
                                                     : result->PurchaseSuccessful ? 1
                                                                                  : 2,
                                                     Funnel()));
}

PiggyBankCampaign* PiggyBankButtonController::TryGetCampaign() {
    return Feature() && Feature()->TryGetPiggy() ? Feature()->TryGetCampaign() : nullptr;
}

void PiggyBankButtonController::OnUpdateState(PiggyBankCampaign& campaign) {
    FeatureButtonController::OnUpdateState(campaign);
    if (_count.isActive() || !node().isActive()) return;
    PiggyBank& piggy = *Feature()->TryGetPiggy();
    const auto from = static_cast<float>(piggy.LastSeenCoins()), to = static_cast<float>(piggy.Coins());
    Show(piggy, from);
    if (from == to) return;
    piggy.SetBalanceViewed();
    _shown = from;
    _count = engine::glide::value<float>(
                 *this, [this] { return _shown; },
                 [this](float coins) {
                     if (const PiggyBank* piggy = Feature()->TryGetPiggy()) Show(*piggy, _shown = coins);
                 },
                 to, CountSeconds)
                 .delay(0.5f);
    engine::glide::punchRotation(View()->node(), {0, 0, 12}, CountSeconds).delay(0.5f);
}

void PiggyBankButtonController::Show(const PiggyBank& piggy, float coins) {
    View()->SetText(CoinsText(std::lround(coins)));
    View()->SetProgress(coins / static_cast<float>(std::max(piggy.Capacity(), 1)));
}

void PiggyBankButtonController::OnButtonPressed(PiggyBankCampaign&) {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || placements->IsBusy()) return;
    const Tracking::FunnelPtr funnel = Feature()->CreateFunnel("PiggyBankButtonController", "button_clicked");
    auto event = GetEventBuilder(AM::Find<Analytics::IAnalyticsProvider>(), "icon_clicked");
    AddGameFunnel(event, AM::Find<IAppInfo>()).AddFunnel(funnel).AddParameter("type", "piggy").Send();
    placements->Invoke(std::make_shared<PiggyBank2PopupAction>(nullptr, funnel));
}

}  // namespace Kestrova::Tillwick::Presentation
