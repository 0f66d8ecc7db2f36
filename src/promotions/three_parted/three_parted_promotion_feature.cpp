/*
 * Runs a promotion of two or three offers in which claiming some can open others that are free.
 * The feature builds campaigns from checked configuration, works out the terms of their offers and
 * takes payments; the campaign counts claims, locks and unlocks the free offers and keeps what is
 * owed. A purchase for money goes from BuyAsync through a text payload to OnPurchase, which claims
 * it, while free and video offers are claimed in BuyAsync itself. Claim renews the owed reward,
 * which is saved with the campaign and handed over when it is deactivated. A payment that comes
 * later is booked on the state set aside.
 */
#include "promotions/three_parted/three_parted_promotion_feature.h"

#include <algorithm>
#include <set>

#include "engine/base/type_builder.h"
#include "features/api/campaigns_set_aside.h"
#include "player/api/payments.h"
#include "teams/api/teams_feature.h"
#include "ui/api/prepared_pictures.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(ThreePartedPromotionOfferDto) {
    FIELD(id);
    FIELD(t);
    FIELD(ppo);
    FIELD(cp);
    FIELD(st);
    FIELD(backUrl);
    FIELD(biUrl);
    FIELD(tr);
}
ENGINE_DESCRIBE(ThreePartedPromotionCampaignDto) {
    FIELD(vt);
    FIELD(m);
    FIELD(offers);
}
ENGINE_DESCRIBE(ThreePartedPromotionConfig) {
    FIELD(c);
    MARK("tag", "three_po");
}
ENGINE_DESCRIBE(ThreePartedPromotionOfferState) {
    FIELD(id);
    FIELD(cc);
    FIELD(scc);
    FIELD(isw);
    FIELD(isl);
}
ENGINE_DESCRIBE(ThreePartedPromotionCampaignState) {
    FIELD(o);
    FIELD(ow);
}
ENGINE_DESCRIBE(ThreePartedPromotionFeatureState) {
    FIELD(c);
}

using Type = ThreePartedPromotionType;

namespace {

// Gathers the faults rather than stopping at the first, and CreateCampaign takes a campaign only
// when the list is empty. OnePlusOne needs two offers, any other kind three.
std::vector<std::string> FaultsOfCampaign(const ThreePartedPromotionCampaignDto& campaign) {
    const std::string name = "campaign " + std::to_string(campaign.id);
    std::vector<std::string> faults;
    const std::size_t count = campaign.vt == Type::OnePlusOne ? 2 : 3;
    if (campaign.offers.size() != count)
        faults.push_back(name + " needs " + std::to_string(count) + " offers for its kind");
    for (std::size_t i = 0; i < campaign.offers.size(); ++i) {
        const ThreePartedPromotionOfferDto& offer = campaign.offers[i];
        const std::string place = name + ", offer " + std::to_string(offer.id);
        // The id has to be the position plus one: index 0 has id 1, index 2 has id 3. Facts passes
        // the id on as the ordinal, which is right only under this rule.
        if (offer.id != static_cast<std::int32_t>(i) + 1)
            faults.push_back(place + ": they are numbered from 1 on");
        if (offer.ppo == 0) faults.push_back(place + " has no group on the payment page");
    }
    return faults;
}

}  // namespace

std::vector<std::string> FaultsOf(const ThreePartedPromotionConfig& config) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const ThreePartedPromotionCampaignDto& campaign : config.c) {
        // insert gives false in second for an id that was seen before. The repeated campaign is
        // still checked for faults of its own.
        if (!ids.insert(campaign.id).second)
            faults.push_back("campaign " + std::to_string(campaign.id) + " stands twice");
        for (std::string& fault : FaultsOfCampaign(campaign)) faults.push_back(std::move(fault));
    }
    return faults;
}

// The campaign --------------------------------------------------------------------------------------------------------

ThreePartedPromotionCampaign::ThreePartedPromotionCampaign(ThreePartedPromotionFeature& feature,
                                                           const ThreePartedPromotionCampaignDto& config,
                                                           const IPlayer& player)
    : FeatureCampaign(feature, config),
      _feature(feature),
      _type(config.vt),
      _modes(config.m),
      _headerUrl(config.h),
      _trigger(config, player),
      _offers(config.offers.begin(), config.offers.end()) {}

// Adds up cc, which isn't set back when a round ends, so repeated purchases count again and the
// sum can exceed the number of offers.
int ThreePartedPromotionCampaign::GetOffersClaimCounter() const {
    int claims = 0;
    for (const ThreePartedPromotionOffer& offer : _offers) claims += offer.ClaimCounter();
    return claims;
}

// Stairs is over with the first claim, whichever offer it was, and TeamGift once each offer has
// been claimed. For the other kinds this stays false however much was bought, so they go on until
// their time ends.
bool ThreePartedPromotionCampaign::IsOver() const {
    const auto isClaimed = [](const ThreePartedPromotionOffer& offer) { return offer.ClaimCounter() > 0; };
    return (_type == Type::Stairs && std::ranges::any_of(_offers, isClaimed)) ||
           (_type == Type::TeamGift && std::ranges::all_of(_offers, isClaimed));
}

// Books one claim; an id that isn't among the offers changes nothing. cc goes on growing, while
// scc counts within a round. Take OnePlusOne with offer 1 for money and offer 2 free: buying 1
// makes its scc 1, so 2 is unlocked and its reward owed. Taking 2 ends the round: both scc go back
// to 0, 2 is locked again and nothing is owed, while cc stays 1 for both.
void ThreePartedPromotionCampaign::Claim(std::int32_t id, bool isForVideo) {
    const auto offer = std::ranges::find(_offers, id, &ThreePartedPromotionOffer::Id);
    if (offer == _offers.end()) return;
    ++offer->_state.cc;
    ++offer->_state.scc;
    offer->_state.isw |= isForVideo;
    // What was free is used up, and the next purchase opens it again.
    const bool isRoundOver = (_type == Type::OnePlusOne && offer->IsStipulated()) ||
                             (_type == Type::OnePlusTwo && _offers.size() >= 3 &&
                              _offers[1].IsStipulatedClaimed() && _offers[2].IsStipulatedClaimed());
    if (isRoundOver) {
        for (ThreePartedPromotionOffer& each : _offers) each._state.scc = 0;
    }
    // The order matters: the locks are worked out from scc, and IsWaiting reads both. Before the
    // reset above, a free offer just taken would stay unlocked for the next round.
    UpdateLockedOffers();
    // Built anew instead of added to, so that a reward just taken drops out and one still waiting
    // isn't counted twice.
    _owed = {};
    for (const ThreePartedPromotionOffer& each : _offers) {
        if (each.IsWaiting()) _owed.Add(_feature.TermsOf(each).Reward);
    }
}

// Marks the waiting free offers as claimed but gives nothing out, so the caller has to see to the
// reward. Claim changes the offers' states and not the vector, which is why it can be called from
// within the loop.
void ThreePartedPromotionCampaign::SetReachedTaken() {
    for (const ThreePartedPromotionOffer& offer : _offers) {
        if (offer.IsWaiting()) Claim(offer.Id(), false);
    }
}

void ThreePartedPromotionCampaign::OnDeactivate(engine::DateTime now) {
    FeatureCampaign::OnDeactivate(now);
    // Has to come before SetReachedTaken, whose claims renew _owed and so drop the rewards they
    // mark as taken. Marking them afterwards keeps them from being handed out again.
    _feature.HandOver(ThreePartedPromotionFeature::OfPromotion(_owed));
    SetReachedTaken();
}

// Only stipulated offers are touched. What counts is how many other offers have been claimed in
// this round, not how often: in a Default campaign, buying offer 1 twice gives 1 of the 2 needed
// and offer 3 stays locked, while buying 1 and 2 opens it.
void ThreePartedPromotionCampaign::UpdateLockedOffers() {
    const int needed = _type == Type::OnePlusOne || _type == Type::OnePlusTwo ? 1 : 2;
    for (ThreePartedPromotionOffer& offer : _offers) {
        if (!offer.IsStipulated()) continue;
        const auto others = std::ranges::count_if(_offers, [&](const ThreePartedPromotionOffer& other) {
            return &other != &offer && other.IsStipulatedClaimed();
        });
        offer._state.isl = others < needed;
    }
}

// Offer.Reset locks the stipulated offers again, so the campaign starts with nothing free and
// nothing owed.
void ThreePartedPromotionCampaign::OnReset() {
    _trigger.Reset();
    _owed = {};
    for (ThreePartedPromotionOffer& offer : _offers) offer.Reset();
}

void ThreePartedPromotionCampaign::Serialize(ThreePartedPromotionCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    _trigger.Save(state);
    for (const ThreePartedPromotionOffer& offer : _offers) state.o.push_back(offer._state);
    // Saved although it could be worked out from the offers: CampaignIn reads the reward from the
    // save alone, without the campaign's configuration.
    state.ow = _owed;
}

// Refuses a state once the end is reached, the exact moment included, and then leaves the campaign
// as it was.
bool ThreePartedPromotionCampaign::TryDeserialize(engine::DateTime now,
                                                  const ThreePartedPromotionCampaignState& state) {
    if (now >= EndTime()) return false;
    Restore(state);
    return true;
}

// Doesn't look at the time, which ClaimLate relies on for a campaign that has ended. Offers are
// matched by id: a saved one that is no longer configured is dropped, and a configured one without
// a saved state keeps the state it has.
void ThreePartedPromotionCampaign::Restore(const ThreePartedPromotionCampaignState& state) {
    _trigger.Restore(state);
    _owed = state.ow;
    for (const ThreePartedPromotionOfferState& saved : state.o) {
        const auto offer = std::ranges::find(_offers, saved.id, &ThreePartedPromotionOffer::Id);
        if (offer != _offers.end()) offer->_state = saved;
    }
}

// The feature ---------------------------------------------------------------------------------------------------------

ThreePartedPromotionFeature::ThreePartedPromotionFeature(Features::FeatureContext& context,
                                                         IPurchasingApi& purchasing, IPaymentPages& payments,
                                                         IPromoGlobalCooldownProvider& cooldown,
                                                         Teams::TeamsFeature& teams)
    : AbstractFeature(context,
                      {.Tag = "ThreePO",
                       .AnalyticsTag = "three_parted_promotion",
                       .ContentKey = "ThreePO",
                       .PaymentPageId = static_cast<std::int32_t>(PaymentPageTypes::ThreePO)},
                      -1),
      _purchasing(purchasing),
      _payments(payments),
      _cooldown(cooldown),
      _teams(teams) {}

// Logs the faults one by one and gives null if there was at least one, so a half usable campaign
// never runs.
std::unique_ptr<ThreePartedPromotionCampaign> ThreePartedPromotionFeature::CreateCampaign(
    const ThreePartedPromotionCampaignDto& config) {
    const std::vector<std::string> faults = FaultsOfCampaign(config);
    for (const std::string& fault : faults) Logging::Warning(Logger(), "[" + Tag() + "] " + fault);
    if (!faults.empty()) return nullptr;
    return std::make_unique<ThreePartedPromotionCampaign>(*this, config, Player());
}

engine::Task<void> ThreePartedPromotionFeature::FetchAsync(
    std::optional<ThreePartedPromotionFeatureState> state, engine::CancelToken token) {
    // Names the pictures of a campaign, its header first and then background and bundle icon of
    // each offer, before the base class goes on with the fetch.
    PreparePicturesOf(*this, Context(), [](const ThreePartedPromotionCampaign& campaign) {
        std::vector<std::string> pictures = {campaign.HeaderUrl()};
        for (const ThreePartedPromotionOffer& offer : campaign.Offers())
            pictures.insert(pictures.end(), {offer.BackgroundImageUrl(), offer.BundleIconUrl()});
        return pictures;
    });
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

std::optional<ThreePartedPromotionFeatureState> ThreePartedPromotionFeature::GetSerializableState() {
    if (!ActiveCampaign()) return {};
    ThreePartedPromotionFeatureState state;
    state.c = ActiveCampaign()->GetSerializableState();
    return state;
}

// Works on the saved text, without a campaign object, and yields the campaign's id with the reward
// it still owed. A text that can't be parsed or holds no campaign gives an empty result.
Features::SavedCampaign ThreePartedPromotionFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<ThreePartedPromotionFeatureState>(state);
    return saved && saved->c ? Saved(saved->c->cid, OfPromotion(saved->c->ow)) : Features::SavedCampaign();
}

// An expired campaign is first given the chance to be replaced by an update. What comes out must
// then match the id, unless that is 0, must not be over and must have time left, so callers can
// get null even while a campaign is set.
ThreePartedPromotionCampaign* ThreePartedPromotionFeature::TryGetPromotion(std::int32_t id) {
    ThreePartedPromotionCampaign* campaign = TryGetCampaign();
    if (campaign && campaign->IsExpired()) campaign = TryUpdateCampaign();
    const bool isMeant = campaign && (id == 0 || campaign->Id() == id);
    return isMeant && !campaign->IsOver() && campaign->TimeLeft() > engine::TimeSpan::zero() ? campaign
                                                                                             : nullptr;
}

// A promotion found by its own id is enough, whatever modes its button shows in. Otherwise, also
// for an id that isn't running, the current one counts if it shows in Vistas.
bool ThreePartedPromotionFeature::IsOfferAvailable(std::int32_t id) {
    if (id != 0 && TryGetPromotion(id)) return true;
    const ThreePartedPromotionCampaign* campaign = TryGetPromotion();
    return campaign && campaign->ShouldShowForMode(AppModes::Vistas);
}

bool ThreePartedPromotionFeature::TryTrigger(ThreePartedPromotionTrigger moment, const std::string* text) {
    ThreePartedPromotionCampaign* campaign = TryGetPromotion();
    if (!campaign || !campaign->Trigger().TryUpdate(moment, text, Tag(), _cooldown)) return false;
    // The trigger's state is part of the campaign's save, so a change to it has to be written.
    SetDirty();
    return true;
}

// The reward comes from the payment option even when the offer is free or for a video. Without an
// option it stays empty, and Claim then adds nothing to what is owed.
OfferTerms ThreePartedPromotionFeature::TermsOf(const ThreePartedPromotionOffer& offer) const {
    using Kind = MultiPromotionOfferType;
    OfferTerms terms;
    terms.Option = _payments.GetPaymentOption(PaymentPageTypes::ThreePO, offer.PaymentGroup());
    // Stipulated is asked first, so such an offer is free even if its type is VideoReward.
    terms.Kind = offer.IsStipulated() ? Kind::Free
                 : offer.IsForVideo() ? PriceNow(Kind::VideoReward, Kind::Hard, VideoPlacement)
                                      : Kind::Hard;
    if (terms.Option) terms.Reward = terms.Option->Bundle().Filtered();
    return terms;
}

// Pays for one offer and returns what was received. A locked offer, or a free one that isn't
// waiting, ends as cancelled before anything is paid.
engine::Task<SkuBundle> ThreePartedPromotionFeature::BuyAsync(const ThreePartedPromotionCampaign& campaign,
                                                              const ThreePartedPromotionOffer& offer,
                                                              OfferTerms terms, Tracking::FunnelPtr funnel,
                                                              std::string source) {
    // Its time may have ended while the window stands open: then it has been handed out.
    if (offer.IsLocked() || (offer.IsStipulated() && !offer.IsWaiting())) throw engine::Error::cancelled();
    // The ids are copied before the wait, and the campaign is looked up by id again afterwards
    // instead of using the references.
    const std::int32_t id = offer.Id(), campaignId = campaign.Id();
    // Kept in the campaign because the payload doesn't carry it; SendClaimed reads it when the
    // claim is reported.
    GetCampaign(campaignId)->_sources[id] = std::move(source);
    // Campaign and offer come first, then pairs of sku and amount for the teammates. Campaign 12,
    // offer 1 with 3 of sku 7 gives "12, 1, 7, 3", which OnPurchase takes apart in the same order.
    std::string payload = std::to_string(campaignId) + ", " + std::to_string(id);
    // The payment may come when nobody knows the promotion any more.
    for (const SkuItem& item : offer.TeammateReward())
        payload += ", " + std::to_string(static_cast<int>(item.Sku)) + ", " + std::to_string(item.Amount);
    const char* reason = terms.Kind == MultiPromotionOfferType::VideoReward ? "ThreePO" : "Payment";
    const SkuBundle reward =
        co_await PayOffer(Inventory(), _purchasing, terms, {reason, Tag(), funnel}, payload);
    // An offer for money is claimed in OnPurchase. Claiming it here as well would count it twice.
    if (terms.Kind != MultiPromotionOfferType::Hard) {
        ThreePartedPromotionCampaign& claimed = *GetCampaign(campaignId);
        claimed.Claim(id, terms.Kind == MultiPromotionOfferType::VideoReward);
        SendClaimed(claimed, id, terms, funnel);
        SetChangedAndDirty();
    }
    co_return reward;
}

// Runs after Claim, so the facts include the claim being reported. A watched video sends one event
// of its own; offers for money and free ones send purchased and completed. An unknown offer id
// reports nothing, and a missing source is sent as empty text.
void ThreePartedPromotionFeature::SendClaimed(const ThreePartedPromotionCampaign& campaign, std::int32_t id,
                                              const OfferTerms& terms,
                                              const Tracking::FunnelPtr& funnel) const {
    const auto offer = std::ranges::find(campaign.Offers(), id, &ThreePartedPromotionOffer::Id);
    if (offer == campaign.Offers().end()) return;
    const auto source = campaign._sources.find(id);
    const PromotionFacts promotion =
        Facts(campaign, funnel, source == campaign._sources.end() ? std::string() : source->second);
    const OfferFacts facts = Facts(*offer, terms);
    if (terms.Kind == MultiPromotionOfferType::VideoReward) return SendOfferWatched(promotion, facts);
    SendOfferPurchased(promotion, facts);
    SendOfferCompleted(promotion, facts);
}

// The payment came when the promotion was over. What was bought in its time counts, too, and nobody can take any more what
// both have made free.
void ThreePartedPromotionFeature::ClaimLate(ThreePartedPromotionCampaign& campaign, std::int32_t offer) {
    Features::CampaignsSetAside aside(Player(), Tag());
    // Looks for the set-aside state by campaign id, read from the saved text through CampaignIn.
    auto state = ParseState<ThreePartedPromotionFeatureState>(
        aside.Take([&](const std::string& each) { return CampaignIn(each).Id == campaign.Id(); }));
    if (state) {
        campaign.Restore(*state->c);
        campaign.SetReachedTaken();  // it was paid when the promotion went
    }
    // Take a Default campaign that ended with offer 1 bought, and offer 2 paid only now: the
    // restored claim of 1 and this one make two, offer 3 opens and its reward becomes owed.
    // OnDeactivate then hands it over and marks it as taken.
    campaign.Claim(offer, false);
    campaign.OnDeactivate(Now());
    if (!state) return;
    // Put back with the new claim in it, so that another late payment for this campaign builds on
    // this one.
    state->c = campaign.GetSerializableState();
    aside.Add(engine::toJson(*state));
    aside.Save();
}

// Adds the bought goods first, and if that fails nothing is claimed, reported or given to
// teammates. The rest depends on the payload: without readable numbers the player still keeps the
// goods, but no campaign is credited.
void ThreePartedPromotionFeature::OnPurchase(const Purchasing::PurchaseResultPtr& result) {
    // An error keeps the transaction open.
    if (!Inventory().Add(result->Reward(),
                         {"ThreePO", Tag(), result->Funnel(), SkuTransactionFlags::Purchase}))
        throw engine::Error("What was bought couldn't be handed out.");
    // The campaign may have left the configuration by now.
    const auto numbers = PayloadNumbers(result->Payload(), 2);
    // Null when the payload can't be read or the campaign isn't known. The teammates' gift below
    // is still given in the second case, as it is in the payload.
    ThreePartedPromotionCampaign* campaign = numbers ? GetCampaign(numbers->front()) : nullptr;
    const auto options = _payments.GetPaymentOptions(PaymentPageTypes::ThreePO);
    const auto sold = std::ranges::find(options, result->PpOption(), &IPaymentPageOption::Id);
    const IPaymentPageOption* option = sold == options.end() ? nullptr : *sold;
    if (campaign) {
        const std::int32_t offer = (*numbers)[1];
        if (campaign->IsActive()) {
            campaign->Claim(offer, false);
        } else {
            ClaimLate(*campaign, offer);
        }
        // The terms are put together from the payment itself, so the report shows what was
        // received and not what the offer holds now.
        SendClaimed(*campaign, offer,
                    {.Kind = MultiPromotionOfferType::Hard, .Option = option, .Reward = result->Reward()},
                    result->Funnel());
    }
    SkuBundle gift;
    // The pairs start at index 2. For "12, 1, 7, 3" the loop adds 3 of sku 7 and stops; a last
    // number without a partner is left out.
    for (std::size_t i = 2; numbers && i + 1 < numbers->size(); i += 2)
        gift.Add(static_cast<SkuId>((*numbers)[i]), (*numbers)[i + 1]);
    if (!gift.IsEmpty()) {
        _teams.GiveToTeammates(gift, option ? option->Name() : "",
                               campaign ? campaign->EndTime().toUnixSeconds() : 0,
                               {"3PO", result->PpOption(), result->Funnel() ? result->Funnel()->Id() : ""});
    }
    SetChangedAndDirty();
}

PromotionFacts ThreePartedPromotionFeature::Facts(const ThreePartedPromotionCampaign& campaign,
                                                  Tracking::FunnelPtr funnel, std::string source) const {
    PromotionFacts facts;
    facts.Source = std::move(source);
    facts.Type = "threePO";
    facts.Subtype = engine::enumName(campaign.Type());
    facts.Id = campaign.Id();
    facts.Name = campaign.Name();
    facts.Segments.assign(campaign.Segments().begin(), campaign.Segments().end());
    facts.TimeLeft = campaign.TimeLeft();
    facts.Offers = static_cast<int>(campaign.Offers().size());
    // Counts claims and not offers: three purchases of one offer out of three give Claimed 3 and
    // Offers 3, yet IsCompleted stays false until each has been claimed.
    facts.Claimed = campaign.GetOffersClaimCounter();
    facts.IsCompleted =
        std::ranges::all_of(campaign.Offers(), [](const auto& offer) { return offer.ClaimCounter() > 0; });
    facts.TriggerValue = campaign.Trigger().Argument();
    facts.Funnel = std::move(funnel);
    return facts;
}

// Locked is asked before the claims. A OnePlusOne gift that was taken and is locked again
// therefore reads "locked", although its counter is above 0.
OfferFacts ThreePartedPromotionFeature::Facts(const ThreePartedPromotionOffer& offer,
                                              const OfferTerms& terms) const {
    return {.Id = offer.Id(),
            .Ordinal = offer.Id(),
            .Terms = terms,
            .Bought = offer.ClaimCounter(),
            .Status = offer.IsLocked()           ? "locked"
                      : offer.ClaimCounter() > 0 ? "fully_purchased"
                                                 : "unlocked"};
}

}  // namespace Kestrova::Tillwick
