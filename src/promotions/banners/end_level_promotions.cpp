/*
 * Fills the carousel after a won level with two kinds of pages: picture banners and store bundles.
 * Each time the container is enabled it takes the banners whose turn it is and the store's offers,
 * and switches page nodes on or off to match. Whatever changes a page's visibility must be
 * followed by Arrange(), which counts the active pages and starts the turning again. A tap on a
 * banner goes through Open() to its target, one on a bundle through Buy(), and a change in the
 * store promotions through RefreshOffers().
 */
#include "promotions/banners/end_level_promotions.h"

#include <algorithm>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "lobby/api/in_app_messages.h"
#include "promotions/multiple/multiple_promotion_screens.h"
#include "promotions/offers/offer_sale.h"
#include "promotions/three_parted/three_parted_promotion_screens.h"
#include "rewards/api/level_reward.h"
#include "store/api/piggy_bank.h"
#include "tournaments/api/tournament_links.h"
#include "ui/api/localized_text.h"
#include "ui/api/stands_still.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(EndLevelPromoSimpleBannerView) {
    FIELD(_backgroudImageLoader);
    FIELD(_mainButton);
    FIELD(_ctaButton);
    FIELD(_ctaButtonText);
    FIELD(_adsHolder);
}
ENGINE_DESCRIBE(EndLevelPromotionContainerView) {
    FIELD(_content);
    FIELD(_pages);
    FIELD(_banners);
    FIELD(_bundles);
    FIELD(_tooltip);
}

// Both buttons raise the same event, so the container handles a tap on the picture and one on the
// call button alike.
void EndLevelPromoSimpleBannerView::created() {
    for (const auto& button : {_mainButton, _ctaButton})
        button->onClick.subscribe(life(), [this] { Pressed.raise(); });
}

void EndLevelPromoSimpleBannerView::SetupPromoData(const std::string& picture, const std::string& buttonText,
                                                   bool isVideo) {
    _ctaButton->node().setActive(!buttonText.empty());
    _adsHolder->setActive(isVideo);
    // Subscribed before SetImageUrl() below, so that a picture that is there at once isn't missed.
    // _picture keeps the address that has loaded; HasPicture() compares it with the address the
    // loader has now, so the picture of an earlier banner doesn't count for a new one.
    _loaded = _backgroudImageLoader->ImageLoaded.subscribe([this](ImageLoader& loader) {
        _picture = loader.ImageUrl();
        PictureShown.raise();
        engine::glide::tint(*loader.Image(), engine::Color::white(), 0.3f);
    });
    SetLocalizedTextId(_ctaButtonText.get(), buttonText, "Free");
    _backgroudImageLoader->SetImageUrl(picture);
}

void EndLevelPromotionContainerView::started() {
    // HasOffers() is asked first because _offersEnd means something only after ShowOffers() has
    // set it. HideOffers() rearranges too, so the remaining pages close up when the offers run
    // out.
    repeatedCall(0, 1, [this] {
        if (HasOffers() && engine::utcNow() >= _offersEnd) HideOffers();
        ShowTimers();
    });
}

// The same views serve one level after another, so everything from the last time is cleared before
// anything is shown. An old _shown would keep HasAny() true even when there are no banners now.
void EndLevelPromotionContainerView::enabled() {
    for (const auto& banner : _banners) banner->node().setActive(false);
    HideOffers();
    _shown = {};
    _secondsForEach = 5;
    // This uses up one turn of the banners' group, so each enabling counts as a showing.
    ShowBanners();
    ShowOffers(false);
    Arrange();
    // What is sold out makes room, also when it was ordered earlier and is paid for now.
    if (auto* offers = AM::Find<StorePromotionFeature>())
        offers->Changed.subscribe(whileEnabled(), [this] { RefreshOffers(); });
}

void EndLevelPromotionContainerView::ShowBanners() {
    auto* feature = AM::Find<RollingBannersFeature>();
    if (!feature) return;
    _shown = feature->TakeBanners("LevelCompletedPopup");
    // Zero or less in the config keeps the 5 seconds set in enabled().
    if (_shown.SecondsForEach > 0) _secondsForEach = _shown.SecondsForEach;
    // Banner i of _shown.Offers always sits in view i, and HideBanner() relies on that pairing.
    // Banners beyond the number of views are left out.
    for (std::size_t i = 0; i < std::min(_shown.Offers.size(), _banners.size()); ++i) {
        const RollingBannersOfferDto& banner = _shown.Offers[i];
        EndLevelPromoSimpleBannerView& view = *_banners[i];
        // The banner is copied into the handler, which thus doesn't depend on _shown staying as it
        // is. Bound to the enabled time, the handlers don't pile up from level to level.
        view.Pressed.subscribe(whileEnabled(), [this, banner] { Open(banner); });
        // A picture may arrive long after the carousel has started, so its page is added then and
        // the pages are counted anew.
        view.PictureShown.subscribe(whileEnabled(), [this, shown = engine::Ref(&view)] {
            shown->node().setActive(true);
            Arrange();
        });
        view.SetupPromoData(feature->PictureOf(banner), banner.ctatxt,
                            banner.ctat == RollingBannersCTAType::LevelReward);
        // One whose picture never comes has no page.
        view.node().setActive(view.HasPicture());
    }
}

// What it has offered is used up.
void EndLevelPromotionContainerView::HideBanner(RollingBannersCTAType type) {
    for (std::size_t i = 0; i < std::min(_shown.Offers.size(), _banners.size()); ++i) {
        if (_shown.Offers[i].ctat == type) _banners[i]->node().setActive(false);
    }
    Arrange();
}

// With `areThere` the check of the campaign's turn is skipped: offers already on display are only
// brought up to date. The caller has to call Arrange() afterwards.
void EndLevelPromotionContainerView::ShowOffers(bool areThere) {
    auto* feature = AM::Find<StorePromotionFeature>();
    if (!feature) return;
    const auto offers = feature->GetOffers(StorePromotionTrigger::LevelCompleted);
    if (offers.empty() ||
        (!areThere && !feature->CanShowCurrentCampaign(StorePromotionTrigger::LevelCompleted)))
        return;
    // The end of the first offer stands for all of them, both for the timers and for the moment
    // they are hidden.
    _offersEnd = offers.front().Promotion->EndTime();
    for (std::size_t i = 0; i < std::min(offers.size(), _bundles.size()); ++i) {
        NewStoreBundleView& view = *_bundles[i];
        view.node().setActive(true);
        view.SetChest(offers[i].Offer->r.Filtered(), _tooltip.get());
        view.Setup(*offers[i].Option);
        const StorePromotionOfferDto& offer = *offers[i].Offer;
        // The ribbon is the localized text if there is a key, otherwise the plain text of the
        // config; if both are empty, the general limited-time text is used.
        const std::string ribbon = offer.lt.empty() ? offer.rt : Localized(offer.lt, offer.rt);
        view.SetBadgeText(ribbon.empty() ? Localized("store_promotion.limited_time", "LIMITED TIME!")
                                         : ribbon);
        view.SetBackground(offers[i].Background);
        view.SetAvailable(offers[i].Left, offer.apc);
        // The greatest date stands for a promotion without an end, which has nothing to count down
        // to.
        view.SetTimerVisible(offers[i].Promotion->EndTime() != engine::DateTime::max());
        // The offer is copied because the list ends with this method, while the tap comes later.
        // The ordinal counts from 1: the bundle at index 0 is bought as number 1.
        view.BuyAction = [this, sold = offers[i], i] { Buy(this, sold, static_cast<int>(i) + 1).forget(); };
    }
}

bool EndLevelPromotionContainerView::HasOffers() const {
    return std::ranges::any_of(_bundles, [](const auto& bundle) { return bundle->node().isSelfActive(); });
}

// Does nothing when no bundle is on display, so a change in the store never brings offers into a
// carousel that had none. All bundles are hidden first, since fewer offers may be left than
// before.
void EndLevelPromotionContainerView::RefreshOffers() {
    if (!HasOffers()) return;
    HideOffers();
    ShowOffers(true);
    Arrange();
    // Who taps twice has bought one: the next one stands where he has just tapped.
    StandsStill::Await(*_content);
}

void EndLevelPromotionContainerView::HideOffers() {
    for (const auto& bundle : _bundles) bundle->node().setActive(false);
    Arrange();
}

void EndLevelPromotionContainerView::ShowTimers() {
    for (const auto& bundle : _bundles) {
        // The time left stops at zero, as the end may pass before the offers are hidden.
        if (bundle->node().isSelfActive())
            bundle->UpdateTimer(std::max(_offersEnd - engine::utcNow(), engine::TimeSpan::zero()));
    }
}

// Counts the pages by their own active flag. With two banners and one bundle active and 5 seconds
// each, the turning begins with Begin(3, 5, 5); with no page the whole content is hidden.
void EndLevelPromotionContainerView::Arrange() {
    const auto isShown = [](const auto& page) { return page->node().isSelfActive(); };
    const auto count = std::ranges::count_if(_banners, isShown) + std::ranges::count_if(_bundles, isShown);
    _content->setActive(count > 0);
    if (count == 0) return;
    ShowTimers();
    _pages->Begin(static_cast<int>(count), _secondsForEach, _secondsForEach);
}

void EndLevelPromotionContainerView::Open(const RollingBannersOfferDto& banner) {
    auto* placements = AM::Find<PlacementCollection>();
    auto* feature = AM::Find<RollingBannersFeature>();
    // Without a campaign the click below couldn't be reported, so nothing is opened either.
    if (!placements || !feature || !_shown.Campaign) return;
    const auto funnel = AppTools::CreateIconClicked("EndLevelPromotion", feature->AnalyticsTag());
    // Reported before the switch, so a click counts whatever its target does. The event has a
    // funnel of its own; the other one goes along to the target.
    feature->SendOfferCtaTypeClicked(*_shown.Campaign, banner,
                                     feature->CreateFunnel(feature->Tag(), "RollingBannersOfferClicked"));
    // An action may come back empty, and then the tap opens nothing.
    const auto open = [placements](ActionPtr action) {
        if (action) placements->InvokeImmediate(std::move(action));
    };
    switch (banner.ctat) {
        case RollingBannersCTAType::Mp:
            return open(
                MultiplePromotionAction::Create(AM::Get<MultiplePromotionFeature>(), nullptr, funnel));
        case RollingBannersCTAType::ThreePo:
            return open(
                ThreePartedPromotionAction::Create(AM::Get<ThreePartedPromotionFeature>(), nullptr, funnel));
        case RollingBannersCTAType::PiggyBank:
            return open(AM::Get<IPiggyBankFeature>().CreateOpenAction(nullptr, funnel));
        case RollingBannersCTAType::Tournament:
            return open(AM::Get<ITournamentLinks>().OpenTournament(nullptr, funnel));
        case RollingBannersCTAType::TeamsTournament:
            return open(AM::Get<ITournamentLinks>().OpenTeamTournament(nullptr, funnel));
        case RollingBannersCTAType::Inapp:
            return AM::Get<IInAppMessages>().RunImmediate(banner.ctaid, funnel, true);
        case RollingBannersCTAType::Po:
            placements->InvokeImmediate("PersonalOffer", PlacementArgs(banner.ctaid, funnel));
            return;
        case RollingBannersCTAType::Store:
            placements->InvokeImmediate("Store", PlacementArgs(funnel));
            return;
        case RollingBannersCTAType::SeasonalQuest:
            placements->InvokeImmediate("SeasonalQuest", PlacementArgs(funnel));
            return;
        case RollingBannersCTAType::Wordle:
            placements->InvokeImmediate("Wordle", PlacementArgs(funnel));
            return;
        case RollingBannersCTAType::LevelReward:
            // The callback may come after the container is gone, so it holds a reference that is
            // checked, and a copy of the type instead of the banner.
            return AM::Get<ILevelRewardFeature>().Watch(funnel,
                                                        [self = engine::Ref(this), type = banner.ctat] {
                                                            if (self) self->HideBanner(type);
                                                        });
        default:
            return;
    }
}

// Static, with `self` taken by value: the coroutine keeps its own reference across the wait and
// can tell afterwards whether the container still exists.
engine::Task<void> EndLevelPromotionContainerView::Buy(engine::Ref<EndLevelPromotionContainerView> self,
                                                       StorePromotionFeature::OfferOnSale offer,
                                                       int ordinal) {
    const auto funnel = AppTools::CreateIconClicked("EndLevelPromotion", "store_promotion");
    const OfferSale sale{.Terms = {.Kind = MultiPromotionOfferType::Hard,
                                   .Coins = 0,
                                   .Option = offer.Option,
                                   .Reward = offer.Bundle()},
                         .Sender = "EndLevelPromotion",
                         .Funnel = funnel,
                         .Buy = [offer, ordinal, funnel]() -> engine::Task<SkuBundle> {
                             // A copy: the lambda may be gone when the store answers.
                             return [](StorePromotionFeature::OfferOnSale sold, int number,
                                       Tracking::FunnelPtr flow) -> engine::Task<SkuBundle> {
                                 co_await AM::Get<StorePromotionFeature>().PurchaseAsync(sold, number, flow);
                                 // The reward comes from the copy made at the tap, so it stays the
                                 // same even if the store's offers have changed during the
                                 // purchase.
                                 co_return sold.Bundle().Filtered();
                             }(offer, ordinal, funnel);
                         },
                         .PaysLater =
                             [self] {
                                 // With the bundles hidden, RefreshOffers() returns at once, so
                                 // they stay away until the container is enabled again.
                                 if (self) self->HideOffers();
                             }};
    const auto [end, reward] = co_await SellFrom(self->node().getInParents<Marrowtap::APopup>(), sale);
    // The view may have been closed during the sale. Then, or without a payment, there is nothing
    // to present.
    if (end != SaleEnd::Paid || !self) co_return;
    ShowBought(sale, reward, self->node());
}

}  // namespace Kestrova::Tillwick::Presentation
