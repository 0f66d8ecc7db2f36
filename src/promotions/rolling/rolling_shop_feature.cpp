/*
 * Runs a shop of several slots, each with its own chain of offers, from checking the configuration
 * to handing out what was bought. A campaign is created only if its check finds no faults, and its
 * progress is saved as one offer number per slot. BuyAsync finishes free, coin and video offers
 * itself, while real-money purchases are finished in OnPurchase from the numbers in their payload.
 * Both ways meet in Collected, which reports the offer and moves the slot on.
 */
#include "promotions/rolling/rolling_shop_feature.h"

#include <algorithm>
#include <set>

#include "engine/base/type_builder.h"
#include "player/api/payments.h"
#include "promotions/rolling/rolling_events.h"
#include "ui/api/prepared_pictures.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RollingShopSlotDto) {
    FIELD(id);
    FIELD(offers);
}
ENGINE_DESCRIBE(RollingShopOfferCampaignDto) {
    FIELD(bi);
    FIELD(sht);
    FIELD(slots);
}
ENGINE_DESCRIBE(RollingShopOfferConfig) {
    FIELD(c);
    MARK("tag", "rolling_shop");
}
ENGINE_DESCRIBE(RollingShopCampaignState) {
    FIELD(cao);
}
ENGINE_DESCRIBE(RollingShopFeatureState) {
    FIELD(c);
}

namespace {

// Shared by the check of a whole configuration and by CreateCampaign, so both judge a campaign by
// the same rules. An empty result means that it can be used.
std::vector<std::string> FaultsOfShop(const RollingShopOfferCampaignDto& campaign) {
    const std::string name = "campaign " + std::to_string(campaign.id);
    std::vector<std::string> faults;
    if (campaign.slots.empty()) faults.push_back(name + " has no slots");
    std::set<std::int32_t> ids;
    for (const RollingShopSlotDto& slot : campaign.slots) {
        const std::string place = name + ", slot " + std::to_string(slot.id);
        // Ids have to be unique because a payment names its slot by id and the lookup returns the
        // first match. Slots 1, 2, 1 give one fault, for the third.
        if (!ids.insert(slot.id).second) faults.push_back(place + " stands twice");
        // The place leads each text, as in "campaign 7, slot 2", so a fault can be found in the
        // configuration.
        for (std::string& fault : RollingOffers::FaultsOf(slot.offers, place))
            faults.push_back(std::move(fault));
    }
    return faults;
}

}  // namespace

// Adds the one check that needs all campaigns at once: no id may be used twice.
std::vector<std::string> FaultsOf(const RollingShopOfferConfig& config) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const RollingShopOfferCampaignDto& campaign : config.c) {
        if (!ids.insert(campaign.id).second)
            faults.push_back("campaign " + std::to_string(campaign.id) + " stands twice");
        for (std::string& fault : FaultsOfShop(campaign)) faults.push_back(std::move(fault));
    }
    return faults;
}

// The pointer leads into the vector of slots and is valid only as long as that isn't resized.
RollingShopSlot* RollingShopCampaign::TryGetSlotById(std::int32_t id) {
    const auto found = std::ranges::find(_slots, id, &RollingShopSlot::Id);
    return found == _slots.end() ? nullptr : &*found;
}

void RollingShopCampaign::Serialize(RollingShopCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    // Only the numbers are written, without slot ids: the position in the list is what ties a
    // number to its slot when it is read back.
    for (const RollingShopSlot& slot : _slots) state.cao.push_back(slot.Offers.CurrentId());
}

bool RollingShopCampaign::TryDeserialize(engine::DateTime now, const RollingShopCampaignState& state) {
    // Refuses a save that is out of time or has too few numbers. With three slots, two saved
    // numbers are refused; of four, the last is ignored. The check comes before the loop, so a
    // refused save changes no slot.
    if (now >= EndTime() || state.cao.size() < _slots.size()) return false;
    for (std::size_t i = 0; i < _slots.size(); ++i) _slots[i].Offers.SetCurrent(state.cao[i]);
    return true;
}

// The payment page named here is the same one TermsOf asks for its options.
RollingShopFeature::RollingShopFeature(Features::FeatureContext& context, IPurchasingApi& purchasing,
                                       IPaymentPages& payments)
    : AbstractFeature(
          context,
          {.Tag = "RollingShop", .PaymentPageId = static_cast<std::int32_t>(PaymentPageTypes::RollingShop)},
          -1),
      _purchasing(purchasing),
      _payments(payments) {}

// The check runs before anything is built. One fault is enough for null, but each is logged, so
// they can be mended in one go.
std::unique_ptr<RollingShopCampaign> RollingShopFeature::CreateCampaign(
    const RollingShopOfferCampaignDto& config) {
    const std::vector<std::string> faults = FaultsOfShop(config);
    for (const std::string& fault : faults) Logging::Warning(Logger(), "[" + Tag() + "] " + fault);
    return faults.empty() ? std::make_unique<RollingShopCampaign>(*this, config) : nullptr;
}

engine::Task<void> RollingShopFeature::FetchAsync(std::optional<RollingShopFeatureState> state,
                                                  engine::CancelToken token) {
    // Set up before the base fetches. It collects the pictures of all offers and not just the
    // current ones, because the next offer appears right after a sale.
    PreparePicturesOf(*this, Context(), [](RollingShopCampaign& campaign) {
        std::vector<std::string> pictures = {campaign.BackgroundUrl()};
        for (const RollingShopSlot& slot : campaign.Slots()) {
            for (const RollingOfferDto& offer : slot.Offers.All()) pictures.push_back(offer.backUrl);
        }
        return pictures;
    });
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

std::optional<RollingShopFeatureState> RollingShopFeature::GetSerializableState() {
    // Without an active campaign there is nothing to save, and the result is empty.
    if (!ActiveCampaign()) return {};
    RollingShopFeatureState state;
    state.c = ActiveCampaign()->GetSerializableState();
    return state;
}

RollingShopCampaign* RollingShopFeature::TryGetShop() {
    RollingShopCampaign* campaign = TryGetCampaign();
    // An expired campaign may have a successor, so one update is tried. The result is checked
    // again, as it may be null or over as well.
    if (campaign && campaign->IsExpired()) campaign = TryUpdateCampaign();
    return campaign && !campaign->IsExpired() ? campaign : nullptr;
}

// Only looks at the active campaign and, unlike TryGetShop, doesn't try to replace an expired one.
bool RollingShopFeature::HasFreeOffer() const {
    RollingShopCampaign* campaign = ActiveCampaign();
    return IsInitializedAndEnabled() && campaign && !campaign->IsExpired() &&
           std::ranges::any_of(campaign->Slots(), [](const RollingShopSlot& slot) {
               return slot.Offers.At()->t == MultiPromotionOfferType::Free;
           });
}

OfferTerms RollingShopFeature::TermsOf(const RollingOfferDto& offer) const {
    return Tillwick::TermsOf(offer, _payments.GetPaymentOption(PaymentPageTypes::RollingShop, offer.ppo),
                             VideoPlacement);
}

// Pays for the offer and returns its content. If the payment throws, nothing is collected and the
// slot stays where it is.
engine::Task<SkuBundle> RollingShopFeature::BuyAsync(RollingShopCampaign& campaign, RollingShopSlot& slot,
                                                     OfferTerms terms, Tracking::FunnelPtr funnel) {
    // Indexed by the number of the offer's kind, so the order must match the enum and a new kind
    // needs an entry here.
    static constexpr const char* senders[] = {"RollingShop_Free", "RollingShop_Soft", "RollingShop_Hard",
                                              "RollingShop_RV"};
    // Taken before the wait: the slot may move on meanwhile, and Collected needs the number of the
    // offer that was paid for.
    const std::int32_t offer = slot.Offers.CurrentId();
    // Campaign 7, slot 2 and offer 31 give "7, 2, 31". OnPurchase reads the three numbers back in
    // this order.
    const std::string payload =
        std::to_string(campaign.Id()) + ", " + std::to_string(slot.Id) + ", " + std::to_string(offer);
    const char* sender = senders[static_cast<std::size_t>(terms.Kind)];
    const SkuBundle reward =
        co_await PayOffer(Inventory(), _purchasing, terms, {Tag(), sender, funnel}, payload);
    // Real-money offers are left to OnPurchase, which collects them; doing it here too would
    // report them twice.
    if (terms.Kind != MultiPromotionOfferType::Hard) Collected(campaign, slot, offer, terms, funnel);
    co_return reward;
}

// Finds the offer by the payload alone, without relying on the BuyAsync that began the purchase.
// Each step of the lookup can end in null, and the later ones then stay null too.
void RollingShopFeature::OnPurchase(const Purchasing::PurchaseResultPtr& result) {
    const auto numbers = PayloadNumbers(result->Payload(), 3);
    RollingShopCampaign* campaign = numbers ? GetCampaign(numbers->front()) : nullptr;
    RollingShopSlot* slot = campaign ? campaign->TryGetSlotById((*numbers)[1]) : nullptr;
    // Searches the whole chain by id, since the slot may already show another offer.
    const RollingOfferDto* offer = slot ? slot->Offers.Find((*numbers)[2]) : nullptr;
    // What has left the configuration is paid as the payment page described it.
    if (offer && !offer->r.IsEmpty()) result->SetReward(offer->r.Filtered());
    // An error keeps the transaction open.
    if (!Inventory().Add(result->Reward(),
                         {Tag(), "RollingShop_Hard", result->Funnel(), SkuTransactionFlags::Purchase}))
        throw engine::Error("What was bought couldn't be handed out.");
    // Reached only after the content was handed out. If the offer wasn't found, the player still
    // gets the reward, but there is no event and no slot to move.
    if (offer) Collected(*campaign, *slot, offer->id, TermsOf(*offer), result->Funnel());
}

void RollingShopFeature::Collected(const RollingShopCampaign& campaign, RollingShopSlot& slot,
                                   std::int32_t offer, const OfferTerms& terms,
                                   const Tracking::FunnelPtr& funnel) {
    auto event = RollingEvent("rolling_shop_collected", campaign, funnel);
    event.AddParameter("slot_id", slot.Id)
        .AddParameter("item_id", offer)
        .AddParameter("offer_type", std::string(engine::enumName(terms.Kind)));
    // The price is in coins here and in dollars for real money; free and video offers report none.
    if (terms.Kind == MultiPromotionOfferType::Soft) event.AddParameter("price", terms.Coins);
    if (terms.Kind == MultiPromotionOfferType::Hard && terms.Option)
        event.AddParameter("option_ID", terms.Option->Id()).AddParameter("price", terms.Option->PriceUsd());
    event.Send();
    // One that is paid for late may have had its turn.
    if (slot.Offers.CurrentId() == offer) slot.Offers.MoveOn();
    SetChangedAndDirty();
}

}  // namespace Kestrova::Tillwick
