/*
 * Runs one promotion at a time for each place, counts what the player buys from it and moves on
 * once everything is sold out. TryGetPromotion settles a place's current promotion, and GetOffers
 * and CanShowCurrentCampaign build on it. A purchase carries its promotion, offer and extra reward
 * as a JSON payload, which Consume reads to pay out and raise the count. Loading needs the
 * promotions that Initialize made, since Restore finds them by id.
 */
#include "store/features/store_promotion_feature.h"

#include <algorithm>

#include "data/api/url_resolver.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "player/api/player_inventory.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(StorePromotionTriggerState) {
    FIELD(_trigger);
    FIELD(_counter);
}
ENGINE_DESCRIBE(StorePromotionFeatureState) {
    FIELD(IdStore);
    FIELD(AvailableStore);
    FIELD(IdEndLevel);
    FIELD(AvailableEndLevel);
    FIELD(CmpStore);
    FIELD(CmpEndLevel);
    FIELD(TriggersCounters);
}

namespace {

// What a purchase is for, and what was promised on top of the option. Field names are keys of files.
struct StorePromotionPurchase {
    ENGINE_RECORD(StorePromotionPurchase)
    std::int32_t p = 0, o = 0;  // promotion and offer
    SkuBundle r;
};
ENGINE_DESCRIBE(StorePromotionPurchase) {
    FIELD(p);
    FIELD(o);
    FIELD(r);
}

}  // namespace

// The extra is filtered and added in the same way as Consume does on delivery, so the two must
// change together.
SkuBundle StorePromotionFeature::OfferOnSale::Bundle() const {
    SkuBundle bundle = Option->Bundle();
    bundle.Add(Offer->r.Filtered());
    return bundle;
}

StorePromotionFeature::StorePromotionFeature(FeatureContext& context, PaymentPageCollection& payments,
                                             IPurchasingApi& purchasing,
                                             Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, ProductFeatureAttribute("StorePromotionFeature")),
      _payments(payments),
      _purchasing(purchasing),
      _analytics(analytics) {}

engine::Task<void> StorePromotionFeature::InitializeAsync(std::shared_ptr<const StorePromotionConfig> config,
                                                          engine::CancelToken token) {
    return Initialize(*this, std::move(config), std::move(token));
}

engine::Task<void> StorePromotionFeature::Initialize(StorePromotionFeature& self,
                                                     std::shared_ptr<const StorePromotionConfig> config,
                                                     engine::CancelToken token) {
    // Registered before the first wait, so that purchases of this page type have a consumer while
    // payments load. The pointer must stay valid for as long as purchasing may use it.
    self._purchasing.SetConsumer(PaymentPageTypes::StorePromotion, &self);
    co_await self._payments.InitializeAsync(std::move(token));
    if (!config) co_return;
    for (const StorePromotionCampaignDto& record : config->c) {
        self._promotions.push_back(std::make_unique<StorePromotion>(self, record));
    }
}

// Promotions

StorePromotionFeature::Place* StorePromotionFeature::PlaceOf(StorePromotionTrigger trigger) {
    const auto found = std::ranges::find(_places, trigger, &Place::Trigger);
    return found == _places.end() ? nullptr : &*found;
}

const StorePromotion* StorePromotionFeature::TryGetPromotion(StorePromotionTrigger trigger) {
    Place* place = PlaceOf(trigger);
    if (!place || !IsInitializedAndEnabled()) return nullptr;
    // Its time may be up, and the player may have come to belong to another one.
    if (place->Current && !place->Current->Filter(engine::utcNow())) place->Current = nullptr;
    // A promotion dropped for its filter isn't put among the completed ones, so it can be chosen
    // again if the filter passes later.
    if (!place->Current) MoveOn(*place);
    return place->Current;
}

// Keeps a promotion that still has something to sell; otherwise records it as completed and picks
// the next. Repeated calls without a purchase keep the current promotion, so loading, reading and
// saving can all make them.
void StorePromotionFeature::MoveOn(Place& place) {
    if (place.Current) {
        const auto& offers = place.Current->Offers();
        // Counts belong to offers by position, so a list of another length can't be matched. If
        // two counts were saved and three offers are configured now, the promotion counts as
        // finished.
        bool isSoldOut = place.Bought.size() != offers.size();
        if (!isSoldOut) {
            // Each offer has to reach its limit: with limits 2 and 1, counts of 2 and 0 go on,
            // while 2 and 1 finish.
            isSoldOut = std::ranges::equal(offers, place.Bought,
                                           [](const auto& offer, int bought) { return bought >= offer.apc; });
        }
        if (!isSoldOut) return;
        place.Completed.push_back(place.Current->Id());
        place.Current = nullptr;
    }
    const engine::DateTime now = engine::utcNow();
    const Segments::ItemTest<StorePromotion> isNext = [&](const StorePromotion& promotion) {
        // A promotion without offers is left out, because comparing two empty lists gives true and
        // it would count as sold out at once.
        return promotion.Trigger() == place.Trigger && !promotion.Offers().empty() && promotion.Filter(now) &&
               std::ranges::find(place.Completed, promotion.Id()) == place.Completed.end();
    };
    place.Current = Segments::FilterOne(_promotions, *Context().SegmentQueryable.Query(), isNext);
    // One zero for each offer keeps both lists the same length, which GetOffers and Consume need
    // for their indexes.
    place.Bought.assign(place.Current ? place.Current->Offers().size() : 0, 0);
    if (!place.Current) return;
    const StorePromotion& begun = *place.Current;
    Logging::Info(Logger(),
                  engine::format("[{0}]: Started new Campaign: \"ID={1}\" in Segments ({2}) & Date ({3}-{4})",
                                 {Tag(), begun.Id(), AppTools::ToCsvString(begun.Segments()),
                                  begun.StartTime(), begun.EndTime()}));
}

bool StorePromotionFeature::CanShowCurrentCampaign(StorePromotionTrigger trigger) {
    const StorePromotion* promotion = TryGetPromotion(trigger);
    if (!promotion) return false;
    if (promotion->TriggerArgument() == 0) return true;
    // The place exists, since TryGetPromotion has found a promotion for it. With an argument of 3,
    // two calls give false, and the third gives true and sets the counter back to 0. The counter
    // belongs to the place and carries over when the promotion changes.
    std::int32_t& counter = PlaceOf(trigger)->Counter;
    const bool isDue = ++counter >= promotion->TriggerArgument();
    if (isDue) counter = 0;
    SaveFeatureState();
    return isDue;
}

std::vector<StorePromotionFeature::OfferOnSale> StorePromotionFeature::GetOffers(
    StorePromotionTrigger trigger) {
    std::vector<OfferOnSale> onSale;
    const StorePromotion* promotion = TryGetPromotion(trigger);
    // The player's segment has chosen the promotion already; what it sells is the same for all.
    const PaymentPage* page =
        promotion ? _payments.TryGetPaymentPage(PaymentPageTypes::StorePromotion) : nullptr;
    if (!page) return onSale;
    for (std::size_t i = 0; i < promotion->Offers().size(); ++i) {
        const StorePromotionOfferDto& offer = promotion->Offers()[i];
        const IPaymentPageOption* option = page->TryGetOptionByGroup(offer.ppoid);
        // A limit of 3 with 1 bought leaves 2. An offer with none left, or whose option isn't on
        // the page, is not shown.
        const std::int32_t left = offer.apc - PlaceOf(trigger)->Bought[i];
        if (option && left > 0)
            onSale.push_back({promotion, &offer, option, left,
                              offer.pbg.empty() ? "" : ContentUrlResolver().Resolve(offer.pbg)});
    }
    std::ranges::stable_sort(onSale, [](const OfferOnSale& a, const OfferOnSale& b) {
        return a.Option->Price().toDouble() < b.Option->Price().toDouble();
    });
    return onSale;
}

// Purchases

engine::Task<PurchaseResultPtr> StorePromotionFeature::PurchaseAsync(const OfferOnSale& offer,
                                                                     std::int32_t ordinal,
                                                                     const Tracking::FunnelPtr& funnel) {
    const PaymentOptionInfo info = InfoOf(*offer.Option);
    // Sent before the purchase begins, so it also counts clicks that come to nothing.
    auto event = GetEventBuilder(_analytics, "buy_clicked");
    AddPaymentOption(event, &info, true);
    if (funnel) event.AddParameter("purchase_funnel_id", funnel->Id());
    AddGameFunnel(event, &Context().AppInfo)
        .AddParameter("payment_page_SOURCE", _purchasing.StoreSource())
        .AddParameter("Promotion_id", offer.Offer->id)
        .AddParameter("ordinal", ordinal)
        .AddParameter("ribbon", offer.Offer->rt)
        .Send();
    StorePromotionPurchase purchase;
    purchase.p = offer.Promotion->Id();
    purchase.o = offer.Offer->id;
    // The extra travels with the purchase, so it can be paid out even if the promotion has ended
    // by then. It is stored as configured, and Consume filters it.
    purchase.r = offer.Offer->r;
    return _purchasing.PurchaseAsync(*offer.Option, funnel, std::any(engine::toJson(purchase)));
}

bool StorePromotionFeature::Consume(const PurchaseResultPtr& result) {
    StorePromotionPurchase purchase;
    engine::guarded("Store promotion",
                    [&] { purchase = engine::fromJson<StorePromotionPurchase>(result->Payload()); });
    SkuBundle reward = result->Reward();
    reward.Add(purchase.r.Filtered());
    // A failed hand-out returns before the result's reward or a count is changed.
    if (!Inventory().Add(reward, {Tag(), Tag(), result->Funnel(), SkuTransactionFlags::Purchase}))
        return false;
    result->SetReward(std::move(reward));
    for (Place& place : _places) {
        // If the place has moved to another promotion since the click, the reward stands but no
        // count is raised.
        if (!place.Current || place.Current->Id() != purchase.p) continue;
        const auto& offers = place.Current->Offers();
        const auto offer = std::ranges::find(offers, purchase.o, &StorePromotionOfferDto::id);
        if (offer != offers.end()) ++place.Bought[static_cast<std::size_t>(offer - offers.begin())];
    }
    SaveFeatureState();
    RaiseChanged();
    return true;
}

// The save

engine::Task<void> StorePromotionFeature::FetchAsync(std::optional<StorePromotionFeatureState> saved,
                                                     engine::CancelToken) {
    const StorePromotionFeatureState state = saved.value_or(StorePromotionFeatureState());
    // Place 0 takes the store's fields and place 1 the end-level ones, both here and in
    // GetFeatureState, so the order of the places must not change.
    Restore(_places[0], state.IdStore, state.AvailableStore, state.CmpStore);
    Restore(_places[1], state.IdEndLevel, state.AvailableEndLevel, state.CmpEndLevel);
    // Counters come after Restore, which sets them to 0. One saved for a trigger without a place
    // is ignored.
    for (const StorePromotionTriggerState& saved : state.TriggersCounters) {
        const auto place = std::ranges::find(_places, saved._trigger, &Place::Trigger);
        if (place != _places.end()) place->Counter = saved._counter;
    }
    return engine::doneTask();
}

void StorePromotionFeature::Restore(Place& place, std::int32_t id, std::vector<std::int32_t> bought,
                                    std::vector<std::int32_t> completed) {
    // Keeps the trigger and replaces the rest. If the saved promotion isn't found or its filter
    // fails, MoveOn starts the counts afresh, while the completed ids remain.
    place = {place.Trigger, nullptr, std::move(bought), std::move(completed), 0};
    const auto found = std::ranges::find(_promotions, id, [](const auto& each) { return each->Id(); });
    if (found != _promotions.end() && (*found)->Filter(engine::utcNow())) place.Current = found->get();
    MoveOn(place);
}

std::optional<StorePromotionFeatureState> StorePromotionFeature::GetFeatureState() {
    // A promotion that has sold out is moved to the completed ones before anything is written, so
    // the save doesn't name it as current.
    for (Place& place : _places) MoveOn(place);
    StorePromotionFeatureState state;
    const auto idOf = [](const Place& place) { return place.Current ? place.Current->Id() : 0; };
    state.IdStore = idOf(_places[0]);
    state.AvailableStore = _places[0].Bought;
    state.CmpStore = _places[0].Completed;
    state.IdEndLevel = idOf(_places[1]);
    state.AvailableEndLevel = _places[1].Bought;
    state.CmpEndLevel = _places[1].Completed;
    for (const Place& place : _places) {
        StorePromotionTriggerState counter;
        counter._trigger = place.Trigger;
        counter._counter = place.Counter;
        state.TriggersCounters.push_back(counter);
    }
    return state;
}

}  // namespace Kestrova::Tillwick
