/*
 * Brings up timed personal offers in answer to game events, keeps one state per offer group and
 * settles their purchases. Initialisation builds the offers from the config and has to come before
 * the fetch, which matches saved states to them by id. A trigger then goes through Select(), which
 * brings up the running offer again or starts a new one by Activate(); a purchase comes back
 * through Consume(). Starting and buying both save the state and announce the change, while the
 * end of an offer is simply worked out from the clock whenever someone asks.
 */
#include "store/features/personal_offer_feature.h"

#include <algorithm>

#include "core/api/utilities.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

ENGINE_DESCRIBE(PersonalOfferStateDto) {
    FIELD(po);
    FIELD(ppo);
    FIELD(st);
    FIELD(nt);
    FIELD(b);
    FIELD(s);
}
ENGINE_DESCRIBE(PersonalOfferFeatureState) {
    FIELD(pos);
}

namespace {

// Analytics gets 0 for an offer without segments, and just the first of several.
std::int32_t FirstSegment(const PersonalOffer& offer) {
    return offer.Segments().empty() ? 0 : offer.Segments().front();
}

}  // namespace

PersonalOffer::PersonalOffer(PersonalOfferFeature& feature, const PersonalOfferCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {
    // A device in degraded mode gets imgd if the config has one, and img otherwise. With no name
    // at all the URL stays empty, which the loading code takes as having no picture.
    const bool isForWeakDevice = feature.Context().AppInfo.IsDegradedMode() && !config.imgd.empty();
    const std::string& name = isForWeakDevice ? config.imgd : config.img;
    if (!name.empty()) _imageUrl = feature._imagesFolder + name + ".jpg";
}

// An offer that holds its group's state keeps the option it was started or restored with, even if
// the config now leads to another. Otherwise the option is looked up by its configured group and
// may be null.
const IPaymentPageOption* PersonalOffer::PpOption() const {
    const auto* state = _feature.StateOf(*this);
    return state ? state->Option : _feature.GetPaymentOption(_config.ppo);
}

// The offer ends with its own running time or with the campaign, whichever is first. Started at
// 10:00 for 60 minutes in a campaign that ends at 10:40, it has 10 minutes left at 10:30 and zero
// from 10:40 on.
TimeSpan PersonalOffer::TimeLeftSmart() const {
    const auto* state = _feature.StateOf(*this);
    if (!state) return TimeSpan::zero();
    return std::max(std::min(state->StartTime + ActiveTime(), EndTime()) - engine::utcNow(),
                    TimeSpan::zero());
}

// The start time is included and the end time is not. Triggers and cooldowns aren't looked at
// here; that is up to Select().
bool PersonalOffer::CanActivate(DateTime now) const {
    return StartTime() <= now && now < EndTime() && _feature.Player().Level() >= _config.l;
}

PersonalOfferFeature::PersonalOfferFeature(FeatureContext& context, PaymentPageCollection& payments,
                                           IPurchasingApi& purchasing,
                                           Analytics::IAnalyticsProvider* analytics,
                                           Assets::IImageLoader* images, std::string imagesFolder)
    : AbstractFeature(context, ProductFeatureAttribute("PersonalOfferFeature")),
      _payments(payments),
      _purchasing(purchasing),
      _analytics(analytics),
      _images(images),
      _imagesFolder(std::move(imagesFolder)) {}

engine::Task<void> PersonalOfferFeature::InitializeAsync(std::shared_ptr<const PersonalOfferConfig> config,
                                                         engine::CancelToken token) {
    return Initialize(*this, std::move(config), std::move(token));
}

engine::Task<void> PersonalOfferFeature::Initialize(PersonalOfferFeature& self,
                                                    std::shared_ptr<const PersonalOfferConfig> config,
                                                    engine::CancelToken token) {
    if (!config) throw FeatureInitializeException("There is no section.");
    // The consumer is registered before the wait below, so it's already in place while the payment
    // pages load.
    self._purchasing.SetConsumer(PaymentPageTypes::PO, &self);
    co_await self._payments.InitializeAsync(std::move(token));
    for (const PersonalOfferCampaignDto& record : config->c) {
        // An end time of 0 means that the offer has no end.
        const bool isOver = record.et != 0 && record.et < engine::utcNow().toUnixSeconds();
        if (isOver || record.tr == PersonalOfferTrigger::None) continue;
        // Saves and lookups go by id, so an id may occur only once: the first record wins.
        if (std::ranges::any_of(self._offers, [&](const auto& offer) { return offer->Id() == record.id; })) {
            Logging::Log(self.Logger(), Logging::LogLevel::Warning, {}, "[{0}] Duplicate PO identifier {1}",
                         self.Tag(), record.id);
            continue;
        }
        self._offers.push_back(std::make_unique<PersonalOffer>(self, record));
    }
    // Sorting moves the owning pointers and not the offers, so plain pointers to offers stay
    // valid.
    std::ranges::sort(self._offers, {}, [](const auto& offer) { return offer->Id(); });
}

engine::Task<void> PersonalOfferFeature::FetchAsync(std::optional<PersonalOfferFeatureState> state,
                                                    engine::CancelToken) {
    // Begins with nothing, so that a repeated fetch doesn't mix old states with the loaded ones.
    // The impression counts start again too.
    _triggers.clear();
    _groups.clear();
    for (const auto& offer : _offers) {
        const DateTime now = engine::utcNow();
        // Only offers that could come up now are worth loading ahead. The key of id and URL has to
        // be the same as in HasPicture() and LoadPicture(), or they won't find what was loaded
        // here.
        if (!_images || offer->ImageUrl().empty() || !offer->Filter(now) || !offer->CanActivate(now))
            continue;
        Assets::StartImagePrewarming(*_images, {"po_" + std::to_string(offer->Id()), offer->ImageUrl()},
                                     Context().LoggerFactory.CreateLogger(Tag()),
                                     Actions::AsyncActionPriority::Background);
    }
    if (!state) return engine::doneTask();
    for (const PersonalOfferStateDto& saved : state->pos) {
        const auto offer = std::ranges::find(_offers, saved.po, [](const auto& each) { return each->Id(); });
        if (offer == _offers.end()) continue;
        // Looked up by the saved option id and not by the offer's configured group, so the player
        // keeps the option his offer began with.
        const IPaymentPageOption* option =
            _payments.TryGetPaymentOption(static_cast<std::int32_t>(PaymentPageTypes::PO), saved.ppo);
        if (!option) {
            Logging::Log(Logger(), Logging::LogLevel::Warning, {},
                         "[{0}] Payment option {1} is not available (offer {2})", Tag(), saved.ppo, saved.po);
            continue;
        }
        // Once its cooldown is over, a repeating offer needs no state any more. A once-only offer
        // is kept beyond that, because its IsShown flag is what makes MayReplace() refuse it
        // later.
        if (engine::utcNow() >= DateTimeUtility::FromUnixTimestamp(saved.nt, DateTime::min()) &&
            !(*offer)->ComesOnce())
            continue;
        const GroupState group{offer->get(),
                               option,
                               DateTimeUtility::FromUnixTimestamp(saved.st, DateTime::min()),
                               DateTimeUtility::FromUnixTimestamp(saved.nt, DateTime::min()),
                               saved.b,
                               saved.s};
        // A group holds one state, so the first saved entry wins and later ones of that group are
        // dropped.
        if (!_groups.emplace((*offer)->GroupId(), group).second) {
            Logging::Log(Logger(), Logging::LogLevel::Warning, {},
                         "[{0}] Group {1} already has active PO; {2} will be ignored", Tag(),
                         (*offer)->GroupId(), (*offer)->ToString());
        }
    }
    // One that began while the clock was ahead begins now, but not anew at each start.
    const std::int64_t now = engine::utcNow().toUnixSeconds();
    if (std::ranges::any_of(state->pos, [now](const auto& saved) { return saved.st > now; }))
        SaveFeatureState();
    return engine::doneTask();
}

std::optional<PersonalOfferFeatureState> PersonalOfferFeature::GetFeatureState() {
    if (_groups.empty()) return {};
    PersonalOfferFeatureState state;
    // Offers that have run out or been bought are written too: their next time and flags still
    // hold back the group's next offer.
    for (const auto& [id, group] : _groups) {
        PersonalOfferStateDto saved;
        saved.po = group.Offer->Id();
        saved.ppo = group.Option->Id();
        // Times before 1970 are stored as 0, so no negative seconds get into the save.
        saved.st = std::max<std::int64_t>(group.StartTime.toUnixSeconds(), 0);
        // NextTime() is the earlier of the stored time and the start plus the present cooldown. If
        // the config goes from 24 hours to 12, the next offer may come 12 hours after the start;
        // if it goes to 48, the stored 24 still hold.
        saved.nt = std::max<std::int64_t>(group.NextTime().toUnixSeconds(), 0);
        saved.b = group.IsBought;
        saved.s = group.IsShown;
        state.pos.push_back(saved);
    }
    return state;
}

// The group may be held by another of its offers, so the pointer is compared as well: null means
// that this offer isn't the one the state belongs to.
const PersonalOfferFeature::GroupState* PersonalOfferFeature::StateOf(const PersonalOffer& offer) const {
    const auto found = _groups.find(offer.GroupId());
    return found != _groups.end() && found->second.Offer == &offer ? &found->second : nullptr;
}

// A group's entry outlives its offer, so finding one isn't enough: it must also be unbought and
// have time left.
PersonalOffer* PersonalOfferFeature::TryGetActiveOffer(std::int32_t group) {
    const auto found = _groups.find(group);
    return IsInitializedAndEnabled() && found != _groups.end() && IsActive(found->second)
               ? found->second.Offer
               : nullptr;
}

// Looking up by id starts nothing and doesn't count as an impression. An id of 0, an unknown one,
// or an offer out of its dates, below its level or without a payment option falls back to the
// active offer of group 0.
PersonalOffer* PersonalOfferFeature::TryGetOffer(std::int32_t id) {
    const auto offer = std::ranges::find(_offers, id, [](const auto& each) { return each->Id(); });
    const bool isThere = id != 0 && IsInitializedAndEnabled() && offer != _offers.end() &&
                         (*offer)->CanActivate(engine::utcNow()) && (*offer)->PpOption();
    constexpr std::int32_t besideTheFarm = 0;
    return isThere ? offer->get() : TryGetActiveOffer(besideTheFarm);
}

// Asks the cache only and starts no load.
bool PersonalOfferFeature::HasPicture(const PersonalOffer& offer) const {
    return _images && !offer.ImageUrl().empty() &&
           _images->IsInCache({"po_" + std::to_string(offer.Id()), offer.ImageUrl()});
}

engine::Task<Assets::SpriteReferencePtr> PersonalOfferFeature::LoadPicture(const PersonalOffer& offer) {
    if (!_images || offer.ImageUrl().empty()) co_return nullptr;
    // Goes ahead of the background prewarming by its priority, and is given five seconds at most.
    co_return co_await Assets::GetSpriteOrDefault(
        *_images, {"po_" + std::to_string(offer.Id()), offer.ImageUrl()},
        Context().LoggerFactory.CreateLogger(Tag()), Actions::AsyncActionPriority::Foreground,
        TimeSpan::fromSeconds(5));
}

// The event is sent whenever an offer is brought up, so also when one that already runs is shown
// again.
PersonalOffer* PersonalOfferFeature::TryGetOffer(PersonalOfferTrigger trigger,
                                                 const Tracking::FunnelPtr& funnel) {
    if (!IsInitializedAndEnabled()) return nullptr;
    if (trigger == PersonalOfferTrigger::None) {
        Logging::Warning(Logger(), "[" + Tag() + "] Invalid PO trigger None");
        return nullptr;
    }
    PersonalOffer* offer = Select(trigger);
    if (!offer) return nullptr;
    auto event = Event("personal_offer_created", *offer, funnel);
    AddGameFunnel(event, &Context().AppInfo).Send();
    return offer;
}

// Finds the offer to show for one occurrence of a trigger. Impressions counts occurrences since
// the last offer shown for this trigger, and Shown counts the offers shown since the last fetch.
// Both are kept per trigger and not per offer, and a call that shows nothing leaves the raised
// impression count in place.
PersonalOffer* PersonalOfferFeature::Select(PersonalOfferTrigger trigger) {
    TriggerState& counts = _triggers[trigger];
    ++counts.Impressions;
    const DateTime now = engine::utcNow();
    const Segments::ItemTest<PersonalOffer> isCandidate = [&](const PersonalOffer& offer) {
        return offer.Trigger() == trigger && offer.Filter(now) && offer.CanActivate(now);
    };
    // Lets offers come back after every so many closed ads. With a TriggerArg of 3, the first
    // closed ad may show an offer and reset the count; the next two give 1 and 2, and the third
    // reaches 3 and may show one again. An argument below 1 never gets there.
    const auto hasCome = [&](const PersonalOffer& offer) {
        return trigger == PersonalOfferTrigger::InterstitialAdsClosed && offer.TriggerArg() >= 1 &&
               counts.Impressions >= offer.TriggerArg();
    };
    for (PersonalOffer* offer :
         Segments::FilterMany(_offers, *Context().SegmentQueryable.Query(), isCandidate)) {
        // Checked before anything is started, since an offer without a payment option couldn't be
        // sold.
        const IPaymentPageOption* option = GetPaymentOption(offer->PpoId());
        if (!option) {
            Logging::Log(Logger(), Logging::LogLevel::Warning, {},
                         "[{0}] Payment option {1} is not available (offer {2})", Tag(), offer->PpoId(),
                         offer->Id());
            continue;
        }
        const auto group = _groups.find(offer->GroupId());
        // A running offer blocks the others of its group. It's shown again itself if its trigger
        // has shown nothing since the fetch, or if enough ads have been closed. Otherwise the loop
        // goes on, because a candidate of another group may still be free.
        if (group != _groups.end() && IsActive(group->second)) {
            if (group->second.Offer == offer && (counts.Shown == 0 || hasCome(*offer))) {
                counts = {0, counts.Shown + 1};
                return offer;
            }
            Logging::Log(Logger(), Logging::LogLevel::Information, {},
                         "[{0}] Trigger {1} ignored because there is an active PO {2}", Tag(),
                         engine::enumName(trigger), group->second.Offer->ToString());
            continue;
        }
        if (group != _groups.end() && !MayReplace(group->second, *offer)) continue;
        Activate(*offer, *option);
        // After the first offer for closed ads, a new one may start before its count is reached.
        // It then runs and is saved but isn't returned, and the loop goes on to the other
        // candidates, so one call can start offers in several groups.
        if (counts.Shown > 0 && trigger == PersonalOfferTrigger::InterstitialAdsClosed && !hasCome(*offer))
            continue;
        counts = {0, counts.Shown + 1};
        return offer;
    }
    Logging::Log(Logger(), Logging::LogLevel::Information, {}, "[{0}] No POs available for {1} trigger",
                 Tag(), engine::enumName(trigger));
    return nullptr;
}

// Called for a group whose offer no longer runs. The state is that of the group's last offer,
// which need not be the candidate, so a once-only candidate is also refused after a different
// once-only offer.
bool PersonalOfferFeature::MayReplace(const GroupState& state, const PersonalOffer& candidate) {
    const std::string trigger(engine::enumName(candidate.Trigger()));
    if (candidate.ComesOnce() && state.IsShown) {
        Logging::Log(
            Logger(), Logging::LogLevel::Information, {},
            "[{0}] Trigger {1} ignored because PO is in RepeatMode Once and already showed to user {2}",
            Tag(), trigger, state.Offer->ToString());
        return false;
    }
    // The moment of NextTime() itself already counts as free.
    if (engine::utcNow() >= state.NextTime()) return true;
    Logging::Log(Logger(), Logging::LogLevel::Information, {},
                 "[{0}] Trigger {1} ignored because PO is on cooldown until {2} UTC", Tag(), trigger,
                 engine::format("{0:u}", {state.NextTime()}));
    return false;
}

void PersonalOfferFeature::Activate(PersonalOffer& offer, const IPaymentPageOption& option) {
    const DateTime now = engine::utcNow();
    // Replaces whatever the group held, which ends the memory of its previous offer. IsShown is
    // set for once-only offers alone, as nothing else asks for it.
    _groups[offer.GroupId()] = {&offer, &option, now, now + offer.CooldownTime(), false, offer.ComesOnce()};
    SaveFeatureState();
    // The timer only tells listeners to look again. The entry stays in the group for its cooldown,
    // and IsActive() turns false by the clock.
    SetTimer(offer.ActiveTime(), [this] { RaiseChanged(); });
    RaiseChanged();
}

// The reward goes first: if the inventory refuses it, nothing is marked as bought and the caller
// gets false. A purchase that matches no group is still rewarded.
bool PersonalOfferFeature::Consume(const PurchaseResultPtr& result) {
    if (!Inventory().Add(result->Reward(),
                         {"Payment", Tag(), result->Funnel(), SkuTransactionFlags::Purchase})) {
        return false;
    }
    for (auto& [id, group] : _groups) {
        // Options are compared by pointer, and time plays no part, so an offer that ran out while
        // the payment was under way is marked as well. Each group with that option is marked.
        if (group.Option == result->Option()) MarkBought(group, result);
    }
    return true;
}

// The result's option can't be null here, as it has just matched the option of a group.
void PersonalOfferFeature::MarkBought(GroupState& state, const PurchaseResultPtr& result) {
    state.IsBought = true;
    SaveFeatureState();
    RaiseChanged();
    // Builds a new event with the shared parameters at each call. It takes the payment option from
    // the purchase itself and, unlike Event(), adds neither the trigger nor the time left.
    const auto event = [&](const char* name) {
        const PaymentOptionInfo info = InfoOf(*result->Option());
        auto purchased = GetEventBuilder(_analytics, name);
        AddPaymentOption(purchased.AddFunnel(result->Funnel()), &info, false);
        AddGameFunnel(purchased, &Context().AppInfo)
            .AddParameter("po_ID", state.Offer->Id())
            .AddParameter("segment", FirstSegment(*state.Offer))
            .AddParameter("campaign_name", state.Offer->Name());
        return purchased;
    };
    event("personal_offer_purchased").Send();
    event("offer_completed")
        .AddParameter("type", "personal")
        .AddParameter("subtype", "default")
        .AddParameter("action", "hc")
        .AddParameter("source", result->Payload())
        .Send();
}

Analytics::AnalyticsEventBuilder PersonalOfferFeature::Event(const char* name, const PersonalOffer& offer,
                                                             const Tracking::FunnelPtr& funnel) const {
    auto event = GetEventBuilder(_analytics, name);
    event.AddFunnel(funnel)
        .AddParameter("po_ID", offer.Id())
        .AddParameter("po_trigger", engine::enumName(offer.Trigger()))
        .AddParameter("campaign_name", offer.Name());
    // Without a payment option the event goes out all the same, lacking only the payment
    // parameters.
    if (const IPaymentPageOption* option = offer.PpOption()) {
        const PaymentOptionInfo info = InfoOf(*option);
        AddPaymentOption(event, &info, false);
    }
    // Reports zero for an offer that doesn't hold its group's state.
    AddTimer(event, offer.TimeLeftSmart());
    return event.AddParameter("segment", FirstSegment(offer));
}

// Sends two events for one opening: one of personal offers alone, and a general one that tells
// them apart by type and subtype.
void PersonalOfferFeature::SendOfferOpened(const PersonalOffer& offer, const std::string& source,
                                           const Tracking::FunnelPtr& funnel) {
    Event("personal_offer_opened", offer, funnel).Send();
    Event("offer_opened", offer, funnel)
        .AddParameter("type", "personal")
        .AddParameter("subtype", "default")
        .AddParameter("source", source)
        .Send();
}

void PersonalOfferFeature::SendOfferClicked(const PersonalOffer& offer, const std::string& source,
                                            const Tracking::FunnelPtr& funnel) {
    auto event = Event("offer_clicked", offer, funnel);
    AddGameFunnel(event, &Context().AppInfo)
        .AddParameter("type", "personal")
        .AddParameter("subtype", "default")
        .AddParameter("action", "hc")
        .AddParameter("source", source)
        .Send();
}

// Starts a new funnel at the icon and returns it, so that the caller can pass it on and the later
// events of this visit can be tied to the click.
Tracking::FunnelPtr PersonalOfferFeature::SendIconClicked(const PersonalOffer& offer) {
    const auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = Context().AppInfo.GameModeId();
    funnel->Trigger = "icon_clicked";
    funnel->Type = "personal_offer";
    auto event = GetEventBuilder(_analytics, "icon_clicked");
    AddGameFunnel(event, &Context().AppInfo).AddFunnel(funnel).AddParameter("po_ID", offer.Id());
    AddTimer(event, offer.TimeLeftSmart()).Send();
    return funnel;
}

}  // namespace Kestrova::Tillwick
