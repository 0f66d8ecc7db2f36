/*
 * Runs a promotion whose offers follow each other in an endless round, from configuration through
 * payment to saved state. A campaign is created only from offers without faults, and
 * TryGetPromotion hands it out while it lasts. BuyAsync pays for the offer in turn and books free,
 * coin and video offers itself, while purchases with money are booked in OnPurchase. Both ways end
 * in Collected, which sends the event and moves the round on. `_seen` keeps the campaigns already
 * shown and is saved with the state.
 */
#include "promotions/rolling/rolling_puzzle_feature.h"

#include "engine/base/type_builder.h"
#include "player/api/payments.h"
#include "promotions/rolling/rolling_events.h"
#include "ui/api/prepared_pictures.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(RollingPuzzleOfferCampaignDto) {
    FIELD(sil);
    FIELD(li);
    FIELD(offers);
}
ENGINE_DESCRIBE(RollingPuzzleOfferConfig) {
    FIELD(c);
    MARK("tag", "rolling_puzzle");
}
ENGINE_DESCRIBE(RollingPuzzleCampaignState) {
    FIELD(fao);
}
ENGINE_DESCRIBE(RollingPuzzleFeatureState) {
    FIELD(c);
    FIELD(cps);
}

std::vector<std::string> FaultsOf(const RollingPuzzleOfferConfig& config) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const RollingPuzzleOfferCampaignDto& campaign : config.c) {
        const std::string name = "campaign " + std::to_string(campaign.id);
        if (!ids.insert(campaign.id).second) faults.push_back(name + " stands twice");
        for (std::string& fault : RollingOffers::FaultsOf(campaign.offers, name))
            faults.push_back(std::move(fault));
    }
    return faults;
}

void RollingPuzzleCampaign::Serialize(RollingPuzzleCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    _trigger.Save(state);
    state.fao = _offers.CurrentId();
}

bool RollingPuzzleCampaign::TryDeserialize(engine::DateTime now, const RollingPuzzleCampaignState& state) {
    // A campaign that has reached its end isn't restored, and its trigger and offers stay
    // untouched.
    if (now >= EndTime()) return false;
    _trigger.Restore(state);
    _offers.SetCurrent(state.fao);
    return true;
}

RollingPuzzleFeature::RollingPuzzleFeature(Features::FeatureContext& context, IPurchasingApi& purchasing,
                                           IPaymentPages& payments, IPromoGlobalCooldownProvider& cooldown)
    : AbstractFeature(context,
                      {.Tag = "RollingPuzzle",
                       .AnalyticsTag = "rolling_puzzle",
                       .ContentKey = "RollingPuzzle",
                       .PaymentPageId = static_cast<std::int32_t>(PaymentPageTypes::RollingPuzzle)},
                      -1),
      _purchasing(purchasing),
      _payments(payments),
      _cooldown(cooldown) {}

std::unique_ptr<RollingPuzzleCampaign> RollingPuzzleFeature::CreateCampaign(
    const RollingPuzzleOfferCampaignDto& config) {
    // One fault is enough for no campaign at all; all of them are logged first, so the log tells
    // them at once.
    const std::vector<std::string> faults =
        RollingOffers::FaultsOf(config.offers, "campaign " + std::to_string(config.id));
    for (const std::string& fault : faults) Logging::Warning(Logger(), "[" + Tag() + "] " + fault);
    if (!faults.empty()) return nullptr;
    return std::make_unique<RollingPuzzleCampaign>(*this, config, Player());
}

engine::Task<void> RollingPuzzleFeature::FetchAsync(std::optional<RollingPuzzleFeatureState> state,
                                                    engine::CancelToken token) {
    // Lists the header and two pictures for each offer: four offers make nine addresses.
    PreparePicturesOf(*this, Context(), [](const RollingPuzzleCampaign& campaign) {
        std::vector<std::string> pictures = {campaign.HeaderUrl()};
        for (const RollingOfferDto& offer : campaign.Offers().All())
            pictures.insert(pictures.end(), {offer.backUrl, offer.biUrl});
        return pictures;
    });
    // Has to come before the base class gets the state: TryDeserializeCampaign refills the set
    // from `cps`, and clearing it later would make shown campaigns look new.
    _seen.clear();
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

std::optional<RollingPuzzleFeatureState> RollingPuzzleFeature::GetSerializableState() {
    RollingPuzzleFeatureState state;
    // Without a campaign `c` stays empty, but the shown ids are still saved.
    if (ActiveCampaign()) state.c = ActiveCampaign()->GetSerializableState();
    state.cps.assign(_seen.begin(), _seen.end());
    return state;
}

std::optional<RollingPuzzleCampaignState> RollingPuzzleFeature::TryDeserializeCampaign(
    const RollingPuzzleFeatureState& state) {
    _seen = {state.cps.begin(), state.cps.end()};
    return state.c;
}

RollingPuzzleCampaign* RollingPuzzleFeature::TryGetPromotion() {
    RollingPuzzleCampaign* campaign = TryGetCampaign();
    // An expired campaign gives way to whatever the update finds, and that is tested for expiry
    // again before it's returned.
    if (campaign && campaign->IsExpired()) campaign = TryUpdateCampaign();
    return campaign && !campaign->IsExpired() ? campaign : nullptr;
}

bool RollingPuzzleFeature::TryTrigger(ThreePartedPromotionTrigger moment, const std::string* text) {
    RollingPuzzleCampaign* campaign = TryGetPromotion();
    if (!campaign || !campaign->Trigger().TryUpdate(moment, text, Tag(), _cooldown)) return false;
    SetDirty();
    return true;
}

OfferTerms RollingPuzzleFeature::TermsOf(const RollingOfferDto& offer) const {
    // The name needs Tillwick:: because this method hides the free function. The option is looked
    // up for every kind, and the free function drops it unless the offer is Hard now.
    return Tillwick::TermsOf(offer, _payments.GetPaymentOption(PaymentPageTypes::RollingPuzzle, offer.ppo),
                             VideoPlacement);
}

engine::Task<SkuBundle> RollingPuzzleFeature::BuyAsync(RollingPuzzleCampaign& campaign, OfferTerms terms,
                                                       Tracking::FunnelPtr funnel) {
    // Indexed by the kind's number, so the order must follow MultiPromotionOfferType from 0 to 3.
    static constexpr const char* senders[] = {"RollingPuzzle_Free", "RollingPuzzle_Soft",
                                              "RollingPuzzle_Hard", "RollingPuzzle_RV"};
    // Noted before the wait, as another offer may have its turn by the time payment is done.
    const std::int32_t offer = campaign.Offers().CurrentId();
    // Campaign 12 and offer 3 give "12, 3", which OnPurchase takes apart again in this order.
    const std::string payload = std::to_string(campaign.Id()) + ", " + std::to_string(offer);
    const char* sender = senders[static_cast<std::size_t>(terms.Kind)];
    const SkuBundle reward =
        co_await PayOffer(Inventory(), _purchasing, terms, {Tag(), sender, funnel}, payload);
    // Hard offers are booked by OnPurchase; doing it here too would send the event twice.
    if (terms.Kind != MultiPromotionOfferType::Hard) Collected(campaign, offer, terms, funnel);
    co_return reward;
}

void RollingPuzzleFeature::OnPurchase(const Purchasing::PurchaseResultPtr& result) {
    // Without both numbers neither campaign nor offer is looked up, and the reward already in the
    // result is paid.
    const auto numbers = PayloadNumbers(result->Payload(), 2);
    RollingPuzzleCampaign* campaign = numbers ? GetCampaign(numbers->front()) : nullptr;
    const RollingOfferDto* offer = campaign ? campaign->Offers().Find((*numbers)[1]) : nullptr;
    // What has left the configuration is paid as the payment page described it.
    if (offer && !offer->r.IsEmpty()) result->SetReward(offer->r.Filtered());
    // An error keeps the transaction open.
    if (!Inventory().Add(result->Reward(),
                         {Tag(), "RollingPuzzle_Hard", result->Funnel(), SkuTransactionFlags::Purchase}))
        throw engine::Error("What was bought couldn't be handed out.");
    // Booked only after the reward is in the inventory, so a throw above leaves the round where it
    // was.
    if (offer) Collected(*campaign, offer->id, TermsOf(*offer), result->Funnel());
}

void RollingPuzzleFeature::SendPopupShown(const RollingPuzzleCampaign& campaign, bool fromLobbyIcon,
                                          const Tracking::FunnelPtr& funnel) {
    // The insert answers whether the id is new: campaign 12 shown twice reports true, then false.
    // The set is part of the state, hence SetDirty below.
    RollingEvent("rolling_puzzle_shown", campaign, funnel)
        .AddParameter("is_popup", !fromLobbyIcon)
        .AddParameter("is_first_impression", _seen.insert(campaign.Id()).second)
        .Send();
    SetDirty();
}

// Moves on only when the offer paid for is still in turn: if 3 is settled while 4 is current, the
// round stays at 4.
void RollingPuzzleFeature::Collected(RollingPuzzleCampaign& campaign, std::int32_t offer,
                                     const OfferTerms& terms, const Tracking::FunnelPtr& funnel) {
    auto event = RollingEvent("rolling_puzzle_step_collected", campaign, funnel);
    event.AddParameter("step", offer).AddParameter("offer_type", std::string(engine::enumName(terms.Kind)));
    if (terms.Kind == MultiPromotionOfferType::Soft) event.AddParameter("soft_price", terms.Coins);
    if (terms.Kind == MultiPromotionOfferType::Hard && terms.Option) {
        const PaymentOptionInfo info = InfoOf(*terms.Option);
        AddPaymentOption(event, &info, false);
    }
    event.Send();
    // One that is paid for late may have had its turn.
    if (campaign.Offers().CurrentId() == offer) campaign.Offers().MoveOn();
    SetChangedAndDirty();
}

}  // namespace Kestrova::Tillwick
