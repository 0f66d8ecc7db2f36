/*
 * Takes the player from the piggy bank button to the smashed piggy. The button counts newly saved
 * coins up and, when pressed, opens a PiggyBank2PopupAction, which may give way to a personal
 * offer. Its popup shows the contents and price, and BuyPiggy either breaks the piggy for free or
 * starts a purchase. After a free break the contents pass through the hammer popup, whose closing
 * data feeds the reward action. What the player has already seen is kept in the feature and the
 * piggy, and decides when the popup opens by itself.
 */
#include "store/screens/piggy_bank_screens.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/analytics_extensions.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "features/api/segments.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "store/payments/payment_page_collection.h"
#include "store/screens/personal_offer_screens.h"
#include "store/screens/purchase_popup.h"
#include "store/screens/store_bundle_views.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(PiggyBank2Popup) {
    FIELD(_headerDescription);
    FIELD(_description);
    FIELD(_coinCounterText);
    FIELD(_priceText);
    FIELD(_oldPrice);
    FIELD(_oldPriceText);
    FIELD(_ctaButton);
    FIELD(_fullState);
    FIELD(_skuGrids);
}
ENGINE_DESCRIBE(PiggyBreakAwardPopup) {
    FIELD(_actionButton);
    FIELD(_piggy);
    FIELD(_hammer);
    FIELD(_treasure);
    FIELD(_hint);
    FIELD(_hideDelay);
}
ENGINE_DESCRIBE(PiggyBankButtonController) {
    FIELD(_isLevelCompletedButton);
    FIELD(_saleRibbon);
    FIELD(_coin);
}

namespace {

// The smallest int, so no other action can have a lower priority.
constexpr int LastOfAll = std::numeric_limits<int>::min();
constexpr float CountSeconds = 1.2f;
// Angles about z: the blow swings the hammer from -20 to 55, a turn of 75.
constexpr engine::Vec3 HammerRaised{0, 0, -20}, HammerDown{0, 0, 55};

std::string CoinsText(std::int64_t coins) {
    return engine::formatShown("{0:N0}", {coins});
}

}  // namespace

void PiggyBank2Popup::created() {
    GenericPopup::created();
    _ctaButton->onClick.subscribe(life(), [this] {
        // Set before the purchase starts, so an attempt that fails or is given up still counts
        // when the popup is closed.
        _madePurchaseAttempt = true;
        BuyPiggy(*this, _funnel, "piggy");
    });
}

void PiggyBank2Popup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _funnel = data && data->Funnel ? data->Funnel : std::make_shared<Tracking::Funnel>();
    // Reset on each showing, so an attempt from an earlier one isn't reported again.
    _madePurchaseAttempt = false;
    auto& feature = AM::Get<PiggyBankFeature>();
    // Read by RegisterPlacements: once set, the popup opens by itself only for a piggy that has
    // just filled.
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

    _fullState->setActive(isFull);
    piggy->SetFullShown();

    const IPaymentPageOption* option = feature.TryGetPaymentOption(*piggy);
    SkuBundle bundle = piggy->Reward().Filtered();
    // The option's bundle comes only with a purchase, so it is left out when the piggy breaks for
    // free.
    if (option && !feature.CanBreakForFree()) bundle.Add(option->Bundle());
    // Joins the piggy's own coins with those of the bundle: 500 saved and 200 in the bundle show
    // as 700. The coins are then removed from the bundle, or they would appear a second time in a
    // grid.
    const std::int64_t coins = piggy->Coins() + bundle.GetSkuAmount(SkuId::Coins);
    bundle.Remove(SkuId::Coins);
    _coinCounterText->setText(CoinsText(coins));
    // With three grids and two items the third grid is hidden. Items beyond the number of grids
    // aren't shown.
    for (std::size_t i = 0; i < _skuGrids.size(); ++i) {
        const SkuItem item = bundle.ElementAtOrDefault(static_cast<int>(i));
        _skuGrids[i]->node().setActive(!item.IsNull());
        if (!item.IsNull()) _skuGrids[i]->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
    ShowPrice(*piggy, option);
}

// Settles on one of three states, with free ahead of for sale. If neither holds, the label tells
// how many coins are needed and the button is disabled.
void PiggyBank2Popup::ShowPrice(const PiggyBank& piggy, const IPaymentPageOption* option) {
    const bool isFree = AM::Get<PiggyBankFeature>().CanBreakForFree();
    const bool isForSale = option && piggy.CanBeBought();
    const std::string buy = Localized("piggy2.popup.cta_buy", "Buy");
    SetLocalizedText(_priceText.get(),
                     isFree      ? Localized("piggy2.popup.cta_free", "Buy FREE")
                     : isForSale ? buy + " " + option->PriceString()
                                 : engine::formatShown(Localized("piggy2.popup.not_yet", "From {0:N0} coins"),
                                                       {piggy.CoinsToBeBought()}));
    // isForSale already implies an option, and it is tested before the option is dereferenced. The
    // order of these conditions therefore matters.
    const bool wasDearer = !isFree && isForSale && option->SaleMode() == PaymentSaleModes::WasPrice &&
                           option->IsSale() && !option->PrevPriceString().empty();
    _oldPrice->setActive(wasDearer);
    if (wasDearer) _oldPriceText->setText(option->PrevPriceString());
    _ctaButton->setInteractable(isFree || isForSale);
}

// Both ways close as cancelled. The extra data lets OutcomeOf tell a player who tried to buy from
// one who just left.
void PiggyBank2Popup::OnHideButton() {
    if (_madePurchaseAttempt) {
        Hide(true, PurchaseResultOutData{true});
    } else {
        Hide(true);
    }
}

void ShowPiggyToBreak(const SkuBundle& content, const Tracking::FunnelPtr& funnel) {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements) return;
    // Comes after the null check, so counters aren't held when the hammer popup can't be queued.
    HoldCounters(content);
    placements->InvokeNext(std::make_shared<PiggyBreakPopupAction>(content, nullptr, funnel));
}

void BuyPiggy(Marrowtap::APopup& popup, const Tracking::FunnelPtr& funnel, const char* source) {
    auto& piggies = AM::Get<PiggyBankFeature>();
    if (piggies.CanBreakForFree()) {
        // If the popup is no longer showing, the piggy isn't broken, and the empty bundle ends the
        // call on the next line.
        const SkuBundle content = popup.IsShowing() ? piggies.BreakForFree(funnel) : SkuBundle();
        if (content.IsEmpty()) return;
        popup.Hide(false, PurchaseResultOutData{true, nullptr, content});
        return ShowPiggyToBreak(content, funnel);
    }
    // The source is captured as a bare pointer, so callers must pass text that outlives the call,
    // such as a string literal.
    BuyFrom(popup, [funnel, source] {
        auto& feature = AM::Get<PiggyBankFeature>();
        // Looked up when the purchase starts instead of being captured, because the piggy seen by
        // the popup may be gone. The throw then stops the purchase before a click is reported.
        const PiggyBank* piggy = feature.TryGetPiggy();
        if (!piggy) throw engine::Error::invalidOperation("There is no piggy bank at the moment.");
        if (const auto* option = feature.TryGetPaymentOption(*piggy)) SendBuyClicked(*option, funnel, source);
        return feature.PurchaseAsync(*piggy, funnel);
    });
}

// Puts back what Break changed, such as the shrunken piggy and the lowered hammer, so the popup
// can be shown again. The base is called last, after the scene is in its starting state.
void PiggyBreakAwardPopup::OnShowing(const PiggyBreakPopupInOutData* data,
                                     engine::Completion<> completionAware) {
    _data = data ? *data : PiggyBreakPopupInOutData();
    _isBroken = false;
    _treasure->setActive(false);
    _hint->setActive(true);
    _hammer->setActive(true);
    _piggy->setLocalScale({1, 1, 1});
    _hammer->setLocalEuler(HammerRaised);
    _actionButton->onClick.subscribe(whileShowing(), [this] { Break(); });
    GenericPopup::OnShowing(data, std::move(completionAware));
}

void PiggyBreakAwardPopup::Break() {
    // The exchange returns the old value: the first tap gets false and goes on, while further taps
    // get true and leave.
    if (std::exchange(_isBroken, true)) return;
    _hint->setActive(false);
    // The hammer falls for 0.16 seconds, then the treasure grows for 0.3 while the piggy shrinks
    // away in the first 0.2 of them. The hammer is hidden at 0.46.
    _blow = engine::glide::sequence();
    _blow.append(engine::glide::rotateLocal(*_hammer, HammerDown, 0.16f).ease(engine::Ease::InQuad));
    _blow.append([this] {
        _treasure->setActive(true);
        _treasure->setLocalScale({0.3f, 0.3f, 1});
    });
    _blow.append(engine::glide::scale(*_treasure, 1, 0.3f).ease(engine::Ease::OutBack));
    _blow.join(engine::glide::scale(*_piggy, 0, 0.2f).ease(engine::Ease::InQuad));
    _blow.append([this] { _hammer->setActive(false); });
    // Counted from the tap and not part of the sequence, so a delay under 0.46 seconds cuts the
    // blow short. Killing the sequence doesn't stop this call, hence the check for IsShowing.
    engine::glide::call(*this, _hideDelay, [this] {
        if (IsShowing()) Hide(false, _data);
    });
}

void PiggyBreakAwardPopup::OnHiding() {
    // The steps still to come act on this popup's nodes, so they are stopped before the base goes
    // on hiding.
    _blow.kill();
    GenericPopup::OnHiding();
}

void PiggyBreakPopupAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    PopupAction::OnPopupClosed(cancelled, outData);
    // The pointer form of any_cast gives null for empty or different data instead of throwing, so
    // closing without a broken piggy schedules no reward.
    const auto* broken = std::any_cast<PiggyBreakPopupInOutData>(&outData);
    if (!broken || broken->Reward.IsEmpty()) return;
    ScheduleNextAction(std::make_shared<SkuBundleRewardAction>(
        broken->Reward, Placement(), Funnel(),
        SkuBundleRewardAction::Options{.HeaderText = StoreLocalization::StorePurchaseText(),
                                       .AutoCollect = true}));
}

void PiggyBank2PopupAction::RegisterPlacements(PlacementCollection& placements, PiggyBankFeature& feature) {
    for (const char* placement : {"AppLoaded", "BackToLobby"}) {
        placements[placement].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
            const PiggyBank* piggy = feature.TryGetPiggy();
            if (!piggy) return;
            const bool hasJustFilled = feature.OpenPopupAfterFilledEnabled() && piggy->HasJustFilled();
            // Goes on in two cases: the intro hasn't been shown yet, or the piggy has just filled
            // and the feature allows opening for that.
            if (feature.PiggyIntroShown() && !hasJustFilled) return;
            // First the player sees its coins being counted.
            if (hasJustFilled) {
                const auto counted = engine::delay(engine::TimeSpan::fromMilliseconds(2000));
                // Wait and popup share one priority, so the wait comes first only if the queue
                // keeps equal ones in the order they were added.
                queue.Add(std::make_shared<WaitAction>(counted, args.Placement(), args.Funnel()), LastOfAll);
            }
            queue.Add(std::make_shared<PiggyBank2PopupAction>(args.Placement(), args.Funnel()), LastOfAll);
        });
    }
}

// When a piggy offer applies, it is scheduled with the same placement and funnel, and this action
// finishes at once without opening its own popup.
engine::Task<void> PiggyBank2PopupAction::InvokeAsync(engine::CancelToken token) {
    PersonalOffer* offer = TryGetPiggyOffer();
    if (!offer) return PopupAction::InvokeAsync(std::move(token));
    ScheduleNextAction(std::make_shared<PersonalOfferAction>(*offer, Placement(), Funnel()));
    return engine::doneTask();
}

void PiggyBank2PopupAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    InvokePlacement("PiggyBankClosed",
                    PlacementArgs(PurchaseResultOutData::OutcomeOf(cancelled, outData), Funnel()));
}

PiggyBankCampaign* PiggyBankButtonController::TryGetCampaign() {
    // IsMeantHere also checks that the feature exists, so it has to come first.
    return IsMeantHere() && Feature()->TryGetPiggy() ? Feature()->TryGetCampaign() : nullptr;
}

// The button of a won level depends on its own setting alone. Elsewhere Vistas mode always has the
// button, Word mode only for players in the configured segments, and other modes never.
bool PiggyBankButtonController::IsMeantHere() const {
    const auto* game = AM::Find<IGameManager>();
    if (!Feature() || !game) return false;
    if (_isLevelCompletedButton) return Feature()->LevelCompletedButtonEnabled();
    if (game->CurrentGameMode() != GameMode::Word) return game->CurrentGameMode() == GameMode::Vistas;
    auto* segments = AM::Find<Segments::ISegmentQueryable>();
    return segments && segments->Query()->ContainsCsvAny(Feature()->WordGameButtonEnabled());
}

void PiggyBankButtonController::OnUpdateState(PiggyBankCampaign& campaign) {
    FeatureButtonController::OnUpdateState(campaign);
    // A running count writes the text and progress itself, so an update in between would disturb
    // it.
    if (_count.isActive() || !node().isActive()) return;
    PiggyBank& piggy = *Feature()->TryGetPiggy();
    _saleRibbon->setActive(Feature()->IsOnSale(piggy));
    View()->SetNotificationBadgeActive(piggy.IsFull());
    // With 120 coins last seen and 150 now, the button first shows 120, then waits half a second
    // and counts up to 150 in 1.2 seconds.
    const auto from = static_cast<float>(piggy.LastSeenCoins()), to = static_cast<float>(piggy.Coins());
    Show(piggy, from);
    // What a level has brought is counted after it.
    const bool isInLevel = !_isLevelCompletedButton && IsInLevel();
    // The old balance stays on show and isn't marked as viewed, so the difference is still there
    // to count after the level.
    if (isInLevel) return;
    if (from == to) {
        // Without a difference a coin drops only if TakeOverflow reports one, and it then tumbles
        // off to the side.
        if (Feature()->TakeOverflow()) DropCoin(true);
        return;
    }
    // Both ends of the count were copied above, so marking the balance as viewed doesn't shorten
    // it.
    piggy.SetBalanceViewed();
    DropCoin(false);
    _shown = from;
    _count = engine::glide::value<float>(
                 *this, [this] { return _shown; },
                 [this](float coins) {
                     // Asks for the piggy at each step, because it may disappear while the count
                     // runs.
                     if (const PiggyBank* piggy = Feature()->TryGetPiggy()) Show(*piggy, _shown = coins);
                 },
                 to, CountSeconds)
                 .delay(0.5f);
    engine::glide::punchRotation(View()->node(), {0, 0, 12}, CountSeconds).delay(0.5f);
}

void PiggyBankButtonController::DropCoin(bool isFull) {
    using namespace engine::glide;
    // An earlier drop would move the same coin, so it is stopped before the coin is put back at
    // its start.
    _drop.kill();
    _coin->setAnchoredPosition({0, 130});
    _coin->node().setLocalScale({0, 0, 1});
    _drop = sequence();
    _drop.appendWait(0.3f);
    _drop.append(scale(_coin->node(), 1, 0.2f).ease(engine::Ease::OutBack));
    _drop.append(moveAnchored(*_coin, {0, 44}, 0.25f).ease(engine::Ease::InQuad));
    if (isFull) {
        // The coin moves left for 0.6 seconds while it rises for 0.25 and falls for 0.35, which
        // add up to the same 0.6. Its shrinking starts at 0.45 and takes 0.15, so it vanishes just
        // as the fall ends.
        _drop.append(moveAnchoredX(*_coin, -110, 0.6f));
        _drop.join(moveAnchoredY(*_coin, 110, 0.25f).ease(engine::Ease::OutQuad));
        _drop.join(moveAnchoredY(*_coin, -60, 0.35f).ease(engine::Ease::InQuad), 0.25f);
        _drop.join(scale(_coin->node(), 0, 0.15f), 0.45f);
    } else {
        _drop.append(scale(_coin->node(), 0, 0.15f));
    }
}

void PiggyBankButtonController::Show(const PiggyBank& piggy, float coins) {
    // The count passes through fractions, so the text is rounded: 120.6 shows as 121.
    View()->SetText(CoinsText(std::lround(coins)));
    // The lower bound of 1 avoids dividing by a capacity of zero. 150 coins of 600 give 0.25.
    View()->SetProgress(coins / static_cast<float>(std::max(piggy.Capacity(), 1)));
}

void PiggyBankButtonController::OnButtonPressed(PiggyBankCampaign&) {
    auto* placements = AM::Find<PlacementCollection>();
    // The window of a won level belongs to a placement itself.
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // The order matters: an early tap returns before a store error can be shown, and the callback
    // raises the press again. The button of a won level skips the early tap check.
    if (!placements ||
        (!_isLevelCompletedButton && IsTapEarly(*this, [this] { View()->Pressed().raise(); })) || !popups ||
        !popups->ShowStoreErrorIfCannotPurchase(AM::Find<IPurchasingApi>()))
        return;
    const Tracking::FunnelPtr funnel = Feature()->CreateFunnel("PiggyBankButtonController", "button_clicked");
    auto event = Event("icon_clicked");
    AddGameFunnel(event, AM::Find<IAppInfo>()).AddFunnel(funnel).AddParameter("type", "piggy").Send();
    const auto open = std::make_shared<PiggyBank2PopupAction>(nullptr, funnel);
    // That button sits in a window which is part of a placement, so its action goes through
    // InvokeImmediate.
    if (_isLevelCompletedButton) {
        placements->InvokeImmediate(open);
    } else {
        placements->Invoke(open);
    }
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

// Null tells the caller that there is no piggy to open.
ActionPtr PiggyBankFeature::CreateOpenAction(const Placement* placement, Tracking::FunnelPtr funnel) {
    if (!TryGetPiggy()) return nullptr;
    return std::make_shared<Presentation::PiggyBank2PopupAction>(placement, std::move(funnel));
}

}  // namespace Kestrova::Tillwick
