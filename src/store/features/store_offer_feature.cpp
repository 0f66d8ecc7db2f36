/*
 * Runs personal offers that appear at named moments, last for a while and can be bought once.
 * TryGetOfferByTrigger finds a fitting offer without starting it; TryActivateOffer then starts it,
 * puts it in the lists and begins the cooldown that holds back the next search. OnUpdate and
 * OnPurchase take offers out of those lists, which hold plain pointers to campaigns.
 * Initialization loads payments before campaigns, and FetchAsync rebuilds the lists from the save,
 * so it needs both.
 */
#include "store/features/store_offer_feature.h"

#include <algorithm>
#include <map>

#include "core/api/utilities.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "player/api/player2.h"
#include "store/features/offer_triggers.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

ENGINE_DESCRIBE(StoreOfferState) {
    FIELD(d);
    FIELD(sis);
    FIELD(ppo);
}
ENGINE_DESCRIBE(StoreOfferFeatureState) {
    FIELD(lat);
    FIELD(ao);
    FIELD(oao);
    FIELD(bo);
    FIELD(lo);
}

namespace {

constexpr int MostStoreOffers = 3;

}  // namespace

// The payment option is looked up once, here, so payments must be ready before an offer is made.
// An offer without one still exists but can't be activated or listed in the store.
StoreOffer::StoreOffer(StoreOfferFeature& feature, const StorePersonalOfferCampaignDto& config)
    : FeatureCampaign(feature, config), _config(config), _paymentPage(feature.GetPaymentOption(config.ppo)) {
    // The first trigger alone sets the cooldown; zero or less leaves the base class's own setting.
    if (!config.t.empty() && config.t.front().cd > 0) SetCooldown(TimeSpan::fromSeconds(config.t.front().cd));
    if (!_paymentPage) {
        engine::logWarning("Offer " + std::to_string(config.id) +
                           " has wrong configuration! Payment page can't be found");
    }
}

std::string StoreOffer::SkuName() const {
    const std::int32_t sku = _config.t.empty() ? 0 : _config.t.front().yi;
    return sku == 0 ? std::string() : std::string(engine::enumName(static_cast<SkuId>(sku)));
}

// These conditions come on top of the base class's. A one-time offer is refused after its first
// activation, even after a restart, since FetchAsync marks it through MarkAsShown. A bought one is
// refused whether it comes once or not.
bool StoreOffer::CanActivate(DateTime now) const {
    return !(ComesOnce() && _hasBeenActivated) && _paymentPage && !_isBought &&
           FeatureCampaign::CanActivate(now);
}

void StoreOffer::OnActivate(DateTime now) {
    FeatureCampaign::OnActivate(now);
    _hasBeenActivated = true;
}

// Duration, store flag and option are saved so that RestoreOffer can rebuild an offer that has
// left the configuration. Ticks are cut to whole seconds: 90.7 seconds are saved as 90.
void StoreOffer::Serialize(StoreOfferState& state) const {
    FeatureCampaign::Serialize(state);
    state.sis = _config.sis;
    state.ppo = _config.ppo;
    state.d = static_cast<std::int32_t>(Duration().ticks() / TimeSpan::ticksPerSecond);
}

StoreOfferFeature::StoreOfferFeature(Features::FeatureContext& context, PaymentPageCollection& payments,
                                     IPurchasingApi& purchasing, IPromoGlobalCooldownProvider& globalCooldown,
                                     Player2& player, Analytics::IAnalyticsProvider* analytics,
                                     std::string cooldown, Assets::IImageLoader* images)
    : CampaignFeature(context,
                      {.Tag = "StoreOffer",
                       .Required = true,
                       .PaymentPageId = static_cast<std::int32_t>(PaymentPageTypes::StorePO)},
                      100),
      _payments(payments),
      _purchasing(purchasing),
      _globalCooldown(globalCooldown),
      _player(player),
      _analytics(analytics),
      _cooldownString(std::move(cooldown)),
      _images(images) {
    // The factory interface is a private base, so this conversion works inside the class but not
    // outside it.
    SetTriggerFactory(this);
}

// Ids are compared exactly, so another spelling or case falls through to the context's factory at
// the end. Triggers that depend on levels or stock also get the player or the inventory.
std::unique_ptr<Features::FeatureTrigger> StoreOfferFeature::CreateTrigger(
    const Features::FeatureTriggerDto& config) {
    const std::string& id = config.id;
    if (id == "AFTER_PURCHASE" || id == "LOGIN" || id == "CLOSE_PP") {
        return std::make_unique<Features::FeatureTrigger>(config);
    }
    if (id == "AFTER_X_INTERSTITIAL_ADS_CLOSED" || id == "EVERY_X_LEVELS" || id == "BACK_TO_LOBBY") {
        return std::make_unique<CountTrigger>(config);
    }
    if (id == "AFTER_LEVEL_X") return std::make_unique<AfterLevelTrigger>(config, _player);
    if (id == "LESS_X_SKU_Y") return std::make_unique<LessSkuAmountTrigger>(config, _player.Inventory());
    return Context().TriggerFactory.CreateTrigger(config);
}

std::unique_ptr<StoreOffer> StoreOfferFeature::CreateCampaign(const StorePersonalOfferCampaignDto& config) {
    return std::make_unique<StoreOffer>(*this, config);
}

// Offers look their options up when they are made.
engine::Task<void> StoreOfferFeature::InitializeAsync(std::shared_ptr<const StorePersonalOfferConfig> config,
                                                      engine::CancelToken token) {
    return Initialize(*this, std::move(config), std::move(token));
}
// Config and token are taken by value so that they live in the coroutine while it waits. The
// feature is held by reference and must outlive the task.
engine::Task<void> StoreOfferFeature::Initialize(StoreOfferFeature& self,
                                                 std::shared_ptr<const StorePersonalOfferConfig> config,
                                                 engine::CancelToken token) {
    co_await self._payments.InitializeAsync(token);
    // The qualified name calls the base version; without it the call would come back to the
    // override.
    co_await self.CampaignFeature::InitializeAsync(std::move(config), std::move(token));
}

engine::Task<void> StoreOfferFeature::FetchAsync(std::optional<StoreOfferFeatureState> state,
                                                 engine::CancelToken) {
    // A fetch can come again on a running feature. Without the clearing below, a second load would
    // add the same ids twice.
    if (IsInitialized()) ResetCampaigns();
    _activeOffers.clear();
    _lobbyOffers.clear();
    _onceActiveOffers.clear();
    _boughtOffers.clear();
    _lastActivationTime = DateTime::min();
    _triggerCooldown = TimeSpan::zero();
    FetchPictures();
    if (!state) return engine::doneTask();

    _lastActivationTime = DateTimeUtility::FromUnixTimestamp(state->lat, DateTime::min());
    _triggerCooldown = ParseTriggerCooldown(_cooldownString, *SegmentQueryable().Query());
    // Active offers come first because RestoreOffer may add campaigns that are no longer
    // configured, and the id lookups below would otherwise miss them.
    for (const StoreOfferState& offer : state->ao) RestoreOffer(offer);
    for (const std::int32_t id : state->oao) {
        StoreOffer* offer = GetCampaign(id);
        if (!offer) continue;
        _onceActiveOffers.push_back(id);
        offer->MarkAsShown();
    }
    SortActive();
    for (const std::int32_t id : state->bo) {
        StoreOffer* offer = GetCampaign(id);
        if (!offer) continue;
        _boughtOffers.push_back(id);
        offer->MarkAsBought();
    }
    for (const std::int32_t id : state->lo) {
        StoreOffer* offer = GetCampaign(id);
        // An offer that ran out since the save stays out of the lobby. TimeLeft needs the
        // activation time that RestoreOffer has set.
        if (offer && offer->ShowInLobby() && offer->TimeLeft() > TimeSpan::zero())
            _lobbyOffers.push_back(offer);
    }
    SetChangedAndDirty();
    return engine::doneTask();
}

void StoreOfferFeature::FetchPictures() {
    if (!_images) return;
    for (const StoreOffer* offer : Campaigns()) {
        const PaymentPageOption* option = offer->PaymentPage();
        if (!option) continue;
        // The option's id is part of the name, so offers with the same option share their
        // pictures: option 7 gives store_offer_bg_7 and store_offer_icon_7.
        const auto fetch = [&](const char* kind, const std::string& address) {
            if (address.empty()) return;
            Assets::StartImagePrewarming(*_images, {kind + std::to_string(option->Id()), address},
                                         Context().LoggerFactory.CreateLogger(Tag()),
                                         Actions::AsyncActionPriority::Background);
        };
        fetch("store_offer_bg_", option->BackgroundImage());
        fetch("store_offer_icon_", option->IconImage());
    }
}

// The option named in the save is checked first, as the offer couldn't be sold without it. An
// offer that is still configured follows its current configuration; the saved duration and store
// flag are used just for a rebuilt one.
void StoreOfferFeature::RestoreOffer(const StoreOfferState& state) {
    if (!GetPaymentOption(state.ppo)) {
        Logging::Log(Logger(), Logging::LogLevel::Warning, {},
                     "[{0}] Can't fetch [{1}] campaign. Reason: Payment option {2} is not available", Tag(),
                     state.cid, state.ppo);
        return;
    }
    StoreOffer* offer = GetCampaign(state.cid);
    if (!offer) {
        // It's no longer configured, but the player was promised it for so long.
        StorePersonalOfferCampaignDto config;
        config.id = state.cid;
        // The field is unsigned, so a negative number has to be raised to zero first: -1 would
        // turn into 4294967295 seconds.
        config.d = static_cast<std::uint32_t>(std::max(state.d, 0));
        config.sis = state.sis;
        config.ppo = state.ppo;
        config.r = PersonalOfferRepeatMode::Once;
        if (!AddCampaign(CreateCampaign(config))) return;
        offer = GetCampaign(state.cid);
    }
    offer->SetActive(DateTimeUtility::FromUnixTimestamp(state.tsa, DateTime::min()));
    if (offer->IsExpired()) {
        // The end is reckoned from the activation, not from this load. An offer started at 10:00
        // for one hour and loaded at 15:00 is reset as of 11:00.
        offer->ResetActive(offer->ActivateTime() + offer->Duration());
    } else {
        _activeOffers.push_back(offer);
    }
}

std::optional<StoreOfferFeatureState> StoreOfferFeature::GetSerializableState() {
    StoreOfferFeatureState state;
    state.lat = std::max<std::int64_t>(_lastActivationTime.toUnixSeconds(), 0);
    for (const StoreOffer* offer : _activeOffers) state.ao.push_back(offer->GetSerializableState());
    state.oao = _onceActiveOffers;
    state.bo = _boughtOffers;
    for (const StoreOffer* offer : _lobbyOffers) state.lo.push_back(offer->Id());
    return state;
}

StoreOffer* StoreOfferFeature::TryGetOfferByTrigger(const std::string& trigger) {
    if (!IsInitializedAndEnabled()) {
        engine::logInfo(Tag() + " Can't get offer -> feature is not initialized or disabled");
        return nullptr;
    }
    if (trigger.empty()) {
        engine::logInfo(Tag() + " Can't get offer -> trigger is null or empty");
        return nullptr;
    }
    const DateTime now = Now();
    // With a cooldown of 30 minutes and an activation at 12:00, requests are refused until 12:30,
    // and one at exactly 12:30 passes.
    if (_lastActivationTime + _triggerCooldown > now) {
        engine::logInfo(Tag() +
                        " Can't get offer -> did not pass the cooldown. Trigger will be available at " +
                        std::to_string((_lastActivationTime + _triggerCooldown).toUnixSeconds()));
        return nullptr;
    }
    for (StoreOffer* offer : FilterCampaigns(now)) {
        if (!offer->CanActivate(now)) continue;
        Features::FeatureTrigger* found = offer->Triggers().TryGetTrigger(trigger);
        // The global cooldown is asked last, for an offer that could start and has this trigger,
        // so a search without a match doesn't touch it. A refusal moves on to the next offer.
        if (!found || !_globalCooldown.TryUpdate(Tag(), *found)) continue;
        engine::logInfo("[" + Tag() + "]Preparing to start an offer with " + trigger + " trigger");
        return offer;
    }
    return nullptr;
}

bool StoreOfferFeature::TryActivateOffer(StoreOffer& offer, const Tracking::FunnelPtr&) {
    const DateTime now = Now();
    if (!offer.TryActivate(now)) return false;
    if (offer.ShowInLobby()) _lobbyOffers.push_back(&offer);
    _activeOffers.push_back(&offer);
    // The new offer may have less time left than older ones, and GetStoreOffers takes from the
    // front.
    SortActive();
    SendOfferShown(offer, true);
    if (offer.ComesOnce()) _onceActiveOffers.push_back(offer.Id());
    _lastActivationTime = now;
    SetChangedAndDirty();
    return true;
}

std::vector<StoreOffer*> StoreOfferFeature::GetStoreOffers(const Tracking::FunnelPtr&) {
    std::vector<StoreOffer*> offers;
    if (!IsInitializedAndEnabled()) return offers;
    for (StoreOffer* offer : _activeOffers) {
        // Counts the offers taken, not those looked at: if the first of five isn't meant for the
        // store and the rest are, the second, third and fourth are returned.
        if (std::ssize(offers) == MostStoreOffers) break;
        if (!offer->ShowInStore() || !offer->PaymentPage()) continue;
        offers.push_back(offer);
        // Every call reports the returned offers again, so it belongs to a real showing of the
        // store.
        SendOfferShown(*offer, false);
    }
    return offers;
}

// Also for an offer that has run out while the player was paying.
void StoreOfferFeature::OnPurchase(const Purchasing::PurchaseResultPtr& result) {
    // An error keeps the transaction open.
    if (!Inventory().Add(result->Reward(), {Tag(), Tag(), result->Funnel(), SkuTransactionFlags::Purchase}))
        throw engine::Error("The offer couldn't be handed out.");
    // A copy, because Remove erases from _activeOffers and would upset the iterator found here. If
    // two offers use the same option, the one nearer the front is taken.
    const std::vector<StoreOffer*> active = _activeOffers;
    const auto offer = std::ranges::find_if(active, [&](const StoreOffer* each) {
        return each->PaymentPage() && each->PaymentPage()->Id() == result->PpOption();
    });
    if (offer != active.end()) {
        (*offer)->MarkAsBought();
        _boughtOffers.push_back((*offer)->Id());
        Remove(**offer);
        const bool isPopup = result->Funnel() && result->Funnel()->Trigger == "store_offer_popup";
        auto event = GetEventBuilder(_analytics, "store_personal_offer_purchased");
        if (result->Funnel()) event.AddParameter("purchase_funnel_id", result->Funnel()->Id());
        Describe(event, **offer, isPopup)
            .AddParameter("is_first_purchase", _player.DepositCount() == 0)
            .Send();
    }
    SetChangedAndDirty();
}

void StoreOfferFeature::OnUpdate() {
    // Remove changes _activeOffers, so the loop walks a copy.
    const std::vector<StoreOffer*> active = _activeOffers;
    for (StoreOffer* offer : active) {
        if (!offer->TryDeactivate(Now())) continue;
        Remove(*offer);
        SetChangedAndDirty();
    }
}

// Takes away pointers, not the campaign. An offer that isn't in one of the lists leaves that list
// as it is.
void StoreOfferFeature::Remove(StoreOffer& offer) {
    std::erase(_activeOffers, &offer);
    std::erase(_lobbyOffers, &offer);
}

// Least time left comes first, and the stable sort keeps the order of offers with equal time.
void StoreOfferFeature::SortActive() {
    std::ranges::stable_sort(_activeOffers, {}, &StoreOffer::TimeLeft);
}

// Cuts the text at each opening bracket and drops what follows the closing one: "[12,30][0,5]"
// maps segment 12 to 30 and segment 0 to 5. A group without exactly two numbers is skipped, and a
// repeated segment keeps its first value, as emplace doesn't overwrite.
TimeSpan StoreOfferFeature::ParseTriggerCooldown(const std::string& text,
                                                 const Segments::SegmentQuery& player) {
    std::map<std::int32_t, std::int32_t> minutes;
    for (const std::string_view group : engine::split(text, '[')) {
        const std::vector<std::int32_t> pair = StringUtility::SplitCsvInt(group.substr(0, group.find(']')));
        if (pair.size() == 2) minutes.emplace(pair[0], pair[1]);
    }
    // The player's order of segments decides, not the order in the text: with the example above, a
    // player in 0 and then 12 gets 5 minutes.
    for (const Segments::SegmentPtr& segment : player.Members()) {
        const auto found = minutes.find(segment->Id());
        if (found != minutes.end()) return TimeSpan::fromMinutes(found->second);
    }
    return TimeSpan::fromMinutes(5);
}

// Adds the parameters that the shown and purchased events share. Trigger, argument and SKU come
// from the first configured trigger, which needn't be the one that brought the offer up.
Analytics::AnalyticsEventBuilder StoreOfferFeature::Describe(Analytics::AnalyticsEventBuilder event,
                                                             const StoreOffer& offer, bool isPopup) const {
    event.AddParameter("po_id", offer.Id())
        .AddParameter("segment", AppTools::ToCsvString(offer.Segments()))
        .AddParameter("campaign_name", offer.Name())
        .AddParameter("is_in_store", offer.ShowInStore());
    if (offer.PaymentPage()) {
        event.AddParameter("option_ID", offer.PaymentPage()->Id())
            .AddParameter("price_usd", offer.PaymentPage()->PriceUsd());
    }
    return event.AddParameter("po_trigger", offer.TriggerName())
        .AddParameter("argument", offer.Argument())
        .AddParameter("sku_type", offer.SkuName())
        .AddParameter("is_popup", isPopup);
}

void StoreOfferFeature::SendOfferShown(const StoreOffer& offer, bool isPopup) const {
    const auto minutes = offer.Duration().ticks() / TimeSpan::ticksPerSecond / 60 % 60;
    Describe(GetEventBuilder(_analytics, "store_personal_offer_shown"), offer, isPopup)
        .AddParameter("show_time_in_minutes", minutes)
        .Send();
}

}  // namespace Kestrova::Tillwick
