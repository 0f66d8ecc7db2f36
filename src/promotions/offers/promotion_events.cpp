/*
 * Turns facts about a promotion and its offers into analytics events. PromotionEvent builds the
 * common part with funnel, timer and segments; AddProgress, AddOffer and OfferEvent put their own
 * parameters on top, and the Send functions combine these and send the result. Nothing is kept
 * between calls, so an event is as current as the facts passed in. The content of an opened popup
 * is the exception in shape: it starts from a bare event and is tied to its partner by an id.
 */
#include "promotions/offers/promotion_events.h"

#include "core/api/analytics_event.h"
#include "engine/base/format.h"
#include "engine/base/guid.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "store/api/payment_pages.h"

namespace Kestrova::Tillwick {
namespace {

using Kind = MultiPromotionOfferType;

// Events carry these texts, so changing one changes what is reported. A kind not named here goes
// out as "free".
std::string ActionOf(Kind kind) {
    return kind == Kind::Hard          ? "hc"
           : kind == Kind::Soft        ? "sc_coins"
           : kind == Kind::VideoReward ? "video_reward"
                                       : "free";
}

// The unit depends on the kind: a coin count for Soft, the option's PriceUsd for Hard. Free
// offers, videos and a Hard offer without an option give "0".
std::string CostOf(const OfferTerms& terms) {
    if (terms.Kind == Kind::Soft) return std::to_string(terms.Coins);
    return terms.Kind == Kind::Hard && terms.Option ? terms.Option->PriceUsd().text() : "0";
}

// Offers without a product send the word "null" as text, so the parameter is still there.
std::string ProductOf(const OfferTerms& terms) {
    return terms.Kind == Kind::Hard && terms.Option ? terms.Option->ProductId() : "null";
}

// "reward_1:Coins;reward_2:Hammer;", or the same with amounts.
std::string RewardText(const SkuBundle& reward, bool isAmount) {
    // For 100 Coins and 2 Hammer this gives "reward_1:Coins;reward_2:Hammer;", or
    // "reward_1:100;reward_2:2;" with amounts. The number is raised before it is used, so it
    // starts at 1. An empty reward gives an empty text.
    std::string text;
    int number = 0;
    for (const SkuItem item : reward) {
        text += engine::format(
            "reward_{0}:{1};",
            {++number, isAmount ? std::to_string(item.Amount) : std::string(engine::enumName(item.Sku))});
    }
    return text;
}

// "offer_1:free;offer_2:hc;"
template <class Value>
std::string OfferTexts(const std::vector<OfferFacts>& offers, Value value) {
    // The number is the offer's Id, not its place in the list: offers 4 and 7 give
    // "offer_4:free;offer_7:hc;". Texts built from the same list keep the same order and can be
    // matched by Id.
    std::string text;
    for (const OfferFacts& offer : offers) text += engine::format("offer_{0}:{1};", {offer.Id, value(offer)});
    return text;
}

AnalyticsEventBuilder PromotionEvent(const char* name, const PromotionFacts& promotion) {
    auto event = Event(name);
    AddGameFunnel(event.AddFunnel(promotion.Funnel), AM::Find<IAppInfo>());
    // The funnel may be null, and its id is then left out.
    if (promotion.Funnel) event.AddParameter("purchase_funnel_id", promotion.Funnel->Id());
    AddTimer(event, promotion.TimeLeft)
        .AddParameter("promotion_id", promotion.Id)
        .AddParameter("campaign_name", promotion.Name)
        .AddParameter("segment", AppTools::ToCsvString(promotion.Segments, ';'));
    // Not the same as "segment" above: that one holds the segments from the promotion's facts,
    // this one what the segment service answers at the time of sending. Without the service it is
    // left out.
    if (auto* segments = AM::Find<Segments::ISegmentQueryable>())
        event.AddParameter("segments", AppTools::ToCsv(*segments->Query(), ";"));
    return event.AddParameter("trigger_x_value", promotion.TriggerValue);
}

// Changes the builder it is given and returns it, so that Send can be chained. The caller's
// builder has to outlive the chain.
AnalyticsEventBuilder& AddProgress(AnalyticsEventBuilder& event, const PromotionFacts& promotion) {
    return event.AddParameter("type", promotion.Type)
        .AddParameter("offers_config", promotion.Offers)
        .AddParameter("offers_claimed", promotion.Claimed)
        .AddParameter("is_completed", promotion.IsCompleted ? 1 : 0);
}

// Returned by value, because the builder it is made from is local. An empty source is passed as
// nullopt instead of an empty text.
AnalyticsEventBuilder OfferEvent(const char* name, const PromotionFacts& promotion, const OfferFacts& offer) {
    auto event = PromotionEvent(name, promotion);
    return event.AddParameter("type", promotion.Type)
        .AddParameter("subtype", promotion.Subtype)
        .AddParameter("ordinal", offer.Ordinal)
        .AddParameter("product_id", ProductOf(offer.Terms))
        .AddParameter("action", ActionOf(offer.Terms.Kind))
        .AddParameter("source", promotion.Source.empty() ? std::nullopt : std::optional(promotion.Source));
}

// What goes out as "action" in OfferEvent is called "currency" here, with the same values. The 1
// in "offer_1_type" is fixed, since the event describes a single offer; its real number is in
// "offer_id".
AnalyticsEventBuilder& AddOffer(AnalyticsEventBuilder& event, const OfferFacts& offer) {
    event.AddParameter("ordinal", offer.Ordinal)
        .AddParameter("offer_id", offer.Id)
        .AddParameter("currency", ActionOf(offer.Terms.Kind))
        .AddParameter("cost", CostOf(offer.Terms))
        .AddParameter("product_id", ProductOf(offer.Terms))
        .AddParameter("offer_1_type", RewardText(offer.Terms.Reward, false))
        .AddParameter("offer_1_amount", RewardText(offer.Terms.Reward, true));
    // Other offers go without these two parameters, whereas cost and product_id are sent for them
    // as "0" and "null".
    if (offer.Terms.Kind == Kind::Hard && offer.Terms.Option) {
        event.AddParameter("payment_code", offer.Terms.Option->MarketingCode())
            .AddParameter("price_usd", offer.Terms.Option->PriceUsd());
    }
    return event;
}

}  // namespace

void SendIconClicked(const PromotionFacts& promotion) {
    PromotionEvent("icon_clicked", promotion).Send();
}

void SendPopupOpened(const PromotionFacts& promotion, const std::vector<OfferFacts>& offers) {
    // Opening a popup is reported in two events that share this random id. The second one gets no
    // promotion id, funnel or timer here, so the id is what joins its offers to the promotion.
    const std::string eventId = engine::Guid::random().text();
    auto opened = PromotionEvent("promotion_popup_opened_a", promotion);
    AddProgress(opened, promotion).AddParameter("event_id", eventId).Send();
    auto content = Event("promotion_popup_opened_b");
    content.AddParameter("event_id", eventId)
        .AddParameter("offer_id",
                      OfferTexts(offers, [](const OfferFacts& offer) { return std::to_string(offer.Id); }))
        .AddParameter("currency",
                      OfferTexts(offers, [](const OfferFacts& offer) { return ActionOf(offer.Terms.Kind); }))
        .AddParameter("cost", OfferTexts(offers, [](const OfferFacts& offer) { return CostOf(offer.Terms); }))
        .AddParameter(
            "available",
            OfferTexts(offers, [](const OfferFacts& offer) { return std::to_string(offer.Available); }))
        .AddParameter(
            "purchased",
            OfferTexts(offers, [](const OfferFacts& offer) { return std::to_string(offer.Bought); }))
        .AddParameter("status",
                      OfferTexts(offers, [](const OfferFacts& offer) { return std::string(offer.Status); }))
        .AddParameter("product_id",
                      OfferTexts(offers, [](const OfferFacts& offer) { return ProductOf(offer.Terms); }));
    // One pair of parameters per offer, named by its Id: offer 4 gives "offer_4_type" and
    // "offer_4_amount". Two offers with the same Id would use the same names.
    for (const OfferFacts& offer : offers) {
        content
            .AddParameter(engine::format("offer_{0}_type", {offer.Id}), RewardText(offer.Terms.Reward, false))
            .AddParameter(engine::format("offer_{0}_amount", {offer.Id}),
                          RewardText(offer.Terms.Reward, true));
    }
    content.Send();
}

void SendPopupClosed(const PromotionFacts& promotion) {
    // Carries the same progress as the first opening event, with the claims as they stand in the
    // facts given now.
    auto event = PromotionEvent("promotion_popup_closed", promotion);
    AddProgress(event, promotion).Send();
}

void SendOfferOpened(const PromotionFacts& promotion, const OfferFacts& offer) {
    OfferEvent("offer_opened", promotion, offer).Send();
}

void SendOfferClicked(const PromotionFacts& promotion, const OfferFacts& offer) {
    // One click sends two events. The first tells cost and reward, the second subtype and source,
    // so a change to one doesn't reach the other.
    auto clicked = PromotionEvent("promotion_offer_clicked", promotion);
    AddOffer(clicked, offer).Send();
    OfferEvent("offer_clicked", promotion, offer).Send();
}

// Has the same content as SendOfferWatched and differs in the event's name alone. The kind of the
// offer isn't checked, so the caller has to pick the right one.
void SendOfferPurchased(const PromotionFacts& promotion, const OfferFacts& offer) {
    auto event = PromotionEvent("promotion_purchased", promotion);
    AddOffer(event, offer).Send();
}

void SendOfferWatched(const PromotionFacts& promotion, const OfferFacts& offer) {
    auto event = PromotionEvent("promotion_watched", promotion);
    AddOffer(event, offer).Send();
}

// Shares its form with the opened and clicked offer events, so the three can be compared by
// ordinal and product.
void SendOfferCompleted(const PromotionFacts& promotion, const OfferFacts& offer) {
    OfferEvent("offer_completed", promotion, offer).Send();
}

}  // namespace Kestrova::Tillwick
