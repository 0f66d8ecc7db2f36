/*
 * Sells the offers of a promotion one after another and gives away the free ones that follow a
 * purchase. Select picks the first promotion that fits; BuyAsync records what is paid with coins,
 * videos or nothing, while real payments arrive in Consume. Both go through SaveOffer, which also
 * notes what the player could still take for free, so that OnUpdate can hand it over at the end.
 * _selected points into _promotions, and _progress belongs to the promotion whose id it carries,
 * so the two are compared before progress is read.
 */
#include "promotions/multiple/multiple_promotion_feature.h"

#include <algorithm>
#include <set>

#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "features/api/campaigns_set_aside.h"
#include "features/api/feature_collection.h"
#include "features/api/segments.h"
#include "host/api/messages.h"
#include "player/api/player.h"
#include "player/api/player2.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "ui/api/prepared_pictures.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(MultiplePromotionOfferState) {
    FIELD(id);
    FIELD(sc);
    FIELD(c);
}
ENGINE_DESCRIBE(MultiplePromotionFeatureState) {
    FIELD(pid);
    FIELD(o);
    FIELD(ow);
}

namespace {

using Kind = MultiPromotionOfferType;
constexpr std::size_t PuzzlePieces = 6;

std::int64_t NowInSeconds() {
    return engine::utcNow().toUnixSeconds();
}

LateReward OfPromotion(const SkuBundle& reward) {
    return {"multiple_promotion.title", "Gift after gift", reward};
}

// Once more. True when it can't be had again.
bool CountTaken(MultiplePromotionFeatureState& progress, const MultiplePromotionOfferData& offer) {
    auto state = std::ranges::find(progress.o, offer.Id, &MultiplePromotionOfferState::id);
    if (state == progress.o.end()) {
        MultiplePromotionOfferState fresh;
        fresh.id = offer.Id;
        // The insertion may move the list, so the place of the new entry is taken from its result.
        state = progress.o.insert(progress.o.end(), fresh);
    }
    // Adds one first, then compares and keeps the outcome. With two available, the first call
    // gives 1 and false, the second 2 and true. Further calls go on counting and stay true.
    return state->c = ++state->sc >= offer.Available;
}

// The progress of early saves.
MultiplePromotionFeatureState ReadEarlyProgress(const engine::Json& saved) {
    MultiplePromotionFeatureState progress;
    // A missing id becomes -1 instead of 0, and CampaignIn later turns negative ids into 0.
    progress.pid = static_cast<std::int32_t>(saved["promotion_id"].integer(-1));
    if (!saved["promotion_offers"].isArray()) return progress;
    for (const engine::Json& offer : saved["promotion_offers"].elements()) {
        MultiplePromotionOfferState state;
        state.id = static_cast<std::int32_t>(offer["offer_id"].integer(0));
        state.sc = static_cast<std::int32_t>(offer["stage_count"].integer(0));
        state.c = offer["is_offer_claimed"].flag();
        progress.o.push_back(state);
    }
    return progress;
}

}  // namespace

// InitializeAsync leaves out a promotion for which this returns anything, so each fault named here
// keeps the whole promotion from the player.
std::vector<std::string> FaultsOf(const MultiplePromotionData& promotion) {
    const std::string name = "promotion " + std::to_string(promotion.Id);
    std::vector<std::string> faults;
    if (promotion.Offers.empty()) faults.push_back(name + " has no offers");
    if (promotion.Type == MultiPromotionType::Puzzle && promotion.Offers.size() != PuzzlePieces)
        faults.push_back(name + ": a puzzle has " + std::to_string(PuzzlePieces) + " offers");
    std::set<std::int32_t> ids;
    for (const MultiplePromotionOfferData& offer : promotion.Offers) {
        const std::string place = name + ", offer " + std::to_string(offer.Id);
        // A video offer is also judged by what it costs when no video can be had. If it falls back
        // to coins and its price is 0, it is reported as costing none.
        const Kind otherwise = offer.Type == Kind::VideoReward ? offer.VideoRewardFallbackType : offer.Type;
        // Progress is kept by offer id, so two offers with the same one would share a single
        // count.
        if (!ids.insert(offer.Id).second) faults.push_back(place + " stands twice");
        // An offer for real money is left out here, because TermsOf takes its reward from the
        // payment option.
        if (offer.Type != Kind::Hard && offer.Reward.IsEmpty()) faults.push_back(place + " holds nothing");
        if (otherwise == Kind::Soft && offer.Price <= 0) faults.push_back(place + " costs no coins");
        if (otherwise == Kind::Hard && offer.BundleId == 0) faults.push_back(place + " has no price");
        if (offer.Type == Kind::VideoReward && otherwise == Kind::VideoReward)
            faults.push_back(place + " has no price without a video");
    }
    return faults;
}

std::vector<std::string> FaultsOf(const MultiplePromotionConfig& config) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const MultiplePromotionData& promotion : config.Promotions) {
        if (!ids.insert(promotion.Id).second)
            faults.push_back("promotion " + std::to_string(promotion.Id) + " stands twice");
        for (std::string& fault : FaultsOf(promotion)) faults.push_back(std::move(fault));
    }
    return faults;
}

MultiplePromotionFeature::MultiplePromotionFeature(FeatureContext& context, IPurchasingApi& purchasing,
                                                   IPaymentPages& payments,
                                                   IPromoGlobalCooldownProvider& cooldown)
    : AbstractFeature(context, ProductFeatureAttribute("MultiplePromotionFeature"), 1),
      _purchasing(purchasing),
      _payments(payments),
      _cooldown(cooldown) {
    // Both handlers capture this object, and their registrations are kept in its members. The
    // count of levels feeds TryTrigger.
    _levelCompleted = Messaging::Messenger::Default().Register<LevelCompletedMessage>(
        [this](const LevelCompletedMessage&) { ++_levelsCompleted; });
    _interstitial = Messaging::Messenger::Default().Register<InterstitialCompletedMessage>(
        [this](const InterstitialCompletedMessage& ad) {
            _isShownAfterLevel |= ad.Placement == "LevelCompleted";
        });
    _purchasing.SetConsumer(PaymentPageTypes::Promotion, this);
}

// The purchasing service holds a plain pointer to this object, which has to be withdrawn before
// the object is gone.
MultiplePromotionFeature::~MultiplePromotionFeature() {
    _purchasing.SetConsumer(PaymentPageTypes::Promotion, nullptr);
}

// Without a configuration the list stays empty. A faulty promotion is logged and dropped, and the
// others still run. The list has to be complete before Select takes the address of an entry, since
// adding more could move them.
engine::Task<void> MultiplePromotionFeature::InitializeAsync(
    std::shared_ptr<const MultiplePromotionConfig> config, engine::CancelToken) {
    if (config && config->Promotions.empty())
        Logging::Info(Logger(), "[MultiplePromotion] Config.Promotions is Empty!");
    for (const MultiplePromotionData& promotion :
         config ? config->Promotions : std::vector<MultiplePromotionData>()) {
        const std::vector<std::string> faults = FaultsOf(promotion);
        for (const std::string& fault : faults) Logging::Warning(Logger(), "[" + Tag() + "] " + fault);
        if (faults.empty()) _promotions.push_back(promotion);
    }
    return engine::doneTask();
}

// Needs a selected promotion, so Select calls it only after it has set one.
void MultiplePromotionFeature::PreparePictures() const {
    std::vector<std::string> pictures = {_selected->HeadlineAsset, _selected->PuzzleAsset};
    for (const MultiplePromotionOfferData& offer : _selected->Offers)
        pictures.insert(pictures.end(), {offer.BgAsset, offer.LockAsset});
    Tillwick::PreparePictures(Context(), Tag(), pictures);
}

engine::Task<void> MultiplePromotionFeature::FetchAsync(std::optional<MultiplePromotionFeatureState> state,
                                                        engine::CancelToken) {
    _selected = nullptr;
    // TryTrigger measures from this level how far the player has come since the load.
    _levelAtStart = Player().Level();
    if (state) {
        _progress = std::move(*state);
        Select();
        if (!_selected)
            Logging::Info(Logger(),
                          "[MultiplePromotion] No Promotion Passed Player Segments and Date Filters!");
        return engine::doneTask();
    }
    _progress = {};
    if (auto* player = Context().ServiceProvider.Find<Tillwick::Player>()) {
        _progress = ReadEarlyProgress(player->Info().multiPromotionSaveData);
        // The early progress is emptied once it has been read, and the save below writes it in the
        // present form, so the next load takes the branch above.
        player->Info().multiPromotionSaveData = {};
    }
    Select();
    SaveFeatureState();
    return engine::doneTask();
}

// Reads a saved state without touching the current progress. A state that can't be parsed gives an
// empty result. The reward is what SaveOffer noted as unlocked but not yet taken.
Features::SavedCampaign MultiplePromotionFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<MultiplePromotionFeatureState>(state);
    if (!saved) return {};
    const std::int64_t now = NowInSeconds();
    const bool isRunning = std::ranges::any_of(_promotions, [&](const MultiplePromotionData& promotion) {
        return promotion.Id == saved->pid && promotion.StartDate <= now && now < promotion.EndDate;
    });
    return {std::max(saved->pid, 0), isRunning, OfPromotion(saved->ow)};
}

// Lists the free offers that the player may take at once because he has bought something before
// them. With a claimed purchase, two free offers and another purchase, it gives the two free ones
// and stops at the second purchase. Before the first purchase is claimed it gives nothing, even if
// the list begins with a free offer.
std::vector<const MultiplePromotionOfferData*> MultiplePromotionFeature::Unlocked() const {
    std::vector<const MultiplePromotionOfferData*> unlocked;
    if (!_selected) return unlocked;
    bool hasPaid = false;
    for (const MultiplePromotionOfferData& offer : _selected->Offers) {
        hasPaid |= offer.Type == Kind::Hard && IsClaimed(offer);
        if (IsClaimed(offer)) continue;
        if (!hasPaid || offer.Type != Kind::Free) break;
        unlocked.push_back(&offer);
    }
    return unlocked;
}

// The list is fetched once, before the counting changes what it would contain. An offer with three
// available is saved three times, until it is claimed. This works only while the promotion is
// still selected.
void MultiplePromotionFeature::SetReachedTaken() {
    for (const MultiplePromotionOfferData* offer : Unlocked()) {
        while (!IsClaimed(*offer)) SaveOffer(*offer);
    }
}

void MultiplePromotionFeature::OnUpdate() {
    // While the promotion runs, there is nothing to do. Without one, each update looks for a
    // promotion that may have started in the meantime.
    if (_selected && _selected->EndDate > NowInSeconds()) return;
    const bool isOver = _selected != nullptr;
    if (isOver) {
        // The order matters: SetReachedTaken rebuilds the noted reward and leaves it empty, so it
        // has to be handed over first. Marking the offers as taken then keeps the same gifts from
        // being paid again.
        HandOver(OfPromotion(_progress.ow));
        SetReachedTaken();
    }
    _selected = nullptr;
    Select();
    if (isOver || _selected) RaiseChanged();
}

void MultiplePromotionFeature::Select() {
    const std::int64_t now = NowInSeconds();
    // The first match in the order of the configuration wins. The start second is included and the
    // end second is not.
    for (const MultiplePromotionData& promotion : _promotions) {
        if (promotion.StartDate > now || promotion.EndDate <= now) continue;
        // Once begun, a promotion goes on with its progress even if the player has left its
        // segments since. Only a new one is tested against them, and it starts with empty
        // progress.
        if (!IsBegun(promotion)) {
            const Segments::SegmentQueryPtr player = Context().SegmentQueryable.Query();
            if (!std::ranges::all_of(promotion.Segments,
                                     [&](std::int32_t segment) { return player->Contains(segment); }))
                continue;
            _progress = {.pid = promotion.Id, .o = {}, .ow = {}};
        }
        _selected = &promotion;
        // The impressions start from zero with each selection, and a negative limit is read as 0.
        _impressions = {};
        _impressions.SetFrequency(1);
        _impressions.SetTakeCount(std::max(promotion.mic, 0));
        Logging::Log(Logger(), Logging::LogLevel::Information, {},
                     "[{0}] promotion is segment with id selected: {1}", Tag(), promotion.Id);
        Logging::Info(
            Logger(),
            engine::format(
                "[MultiplePromotion] Promotion ID {0} with Segments ({1}) & Date ({2}-{3}) is Selected!",
                {promotion.Id, AppTools::ToCsvString(promotion.Segments),
                 engine::DateTime::fromUnixSeconds(promotion.StartDate),
                 engine::DateTime::fromUnixSeconds(promotion.EndDate)}));
        PreparePictures();
        return;
    }
}

const MultiplePromotionData* MultiplePromotionFeature::TryGetPromotion() const {
    // The end is tested here as well, since it may have passed after the last OnUpdate, when the
    // pointer is still set.
    return IsInitializedAndEnabled() && _selected && _selected->EndDate > NowInSeconds() ? _selected
                                                                                         : nullptr;
}

// Isn't cut off at zero: between the end and the next update the result is negative.
engine::TimeSpan MultiplePromotionFeature::TimeLeft() const {
    return _selected ? engine::DateTime::fromUnixSeconds(_selected->EndDate) - engine::utcNow()
                     : engine::TimeSpan::zero();
}

// Null when the progress belongs to another promotion or the offer has never been taken; callers
// read both as zero times bought. The pointer leads into the progress and is no longer good once
// an offer is added or the progress is replaced.
const MultiplePromotionOfferState* MultiplePromotionFeature::StateOf(
    const MultiplePromotionOfferData& offer) const {
    if (!_selected || _progress.pid != _selected->Id) return nullptr;
    const auto found = std::ranges::find(_progress.o, offer.Id, &MultiplePromotionOfferState::id);
    return found == _progress.o.end() ? nullptr : &*found;
}

int MultiplePromotionFeature::TimesBought(const MultiplePromotionOfferData& offer) const {
    const auto* state = StateOf(offer);
    return state ? state->sc : 0;
}

bool MultiplePromotionFeature::IsClaimed(const MultiplePromotionOfferData& offer) const {
    const auto* state = StateOf(offer);
    return state && state->c;
}

int MultiplePromotionFeature::ClaimedCount() const {
    return static_cast<int>(std::ranges::count_if(_progress.o, &MultiplePromotionOfferState::c));
}

// An offer that can be taken several times stays the current one until its last time is used. Null
// means either that no promotion is selected or that all offers are claimed; IsCompleted tells the
// two apart.
const MultiplePromotionOfferData* MultiplePromotionFeature::CurrentOffer() const {
    if (!_selected) return nullptr;
    const auto found = std::ranges::find_if_not(
        _selected->Offers, [this](const MultiplePromotionOfferData& offer) { return IsClaimed(offer); });
    return found == _selected->Offers.end() ? nullptr : &*found;
}

bool MultiplePromotionFeature::IsCompleted() const {
    return _selected && !CurrentOffer();
}

OfferTerms MultiplePromotionFeature::TermsOf(const MultiplePromotionOfferData& offer) const {
    OfferTerms terms;
    // A video offer may come out with its fallback kind here, and the rest of the terms follow
    // from that outcome, not from the configured type.
    terms.Kind = PriceNow(offer.Type, offer.VideoRewardFallbackType, VideoPlacement);
    terms.Coins = offer.Price;
    terms.Reward = offer.Reward;
    if (terms.Kind != Kind::Hard) return terms;
    terms.Option = _payments.GetPaymentOption(PaymentPageTypes::Promotion, offer.BundleId);
    // If the payment page has no such option, the reward is empty and the configured one isn't
    // used in its place.
    terms.Reward = terms.Option ? terms.Option->Bundle() : SkuBundle();
    return terms;
}

engine::Task<SkuBundle> MultiplePromotionFeature::BuyAsync(const MultiplePromotionOfferData& offer,
                                                           OfferTerms terms, Tracking::FunnelPtr funnel) {
    // Its time may have ended while the window stands open. What he has watched a video for is his all the same.
    const bool isOpen = &offer == CurrentOffer();
    if (!isOpen && terms.Kind != Kind::VideoReward) throw engine::Error::cancelled();
    const bool isPurchase = terms.Kind == Kind::Hard;
    // Consume reads these two numbers back to find the offer that was paid for. Promotion 12 with
    // offer 3 gives "12, 3", and the order must stay the same on both sides.
    const std::string payload =
        _selected ? std::to_string(_selected->Id) + ", " + std::to_string(offer.Id) : "";
    const SkuBundle reward =
        co_await PayOffer(Inventory(), _purchasing, terms, {"MultiplePromotion", Tag(), funnel}, payload);
    // A payment with real money is recorded in Consume, and recording it here, too, would count it
    // twice. A video that ended too late still gives its reward but changes no progress.
    if (!isPurchase && isOpen) {
        SaveOffer(offer);
        // The facts are gathered after the save, so their numbers already include this offer.
        SendOfferCompleted(Facts(funnel), Facts(offer, terms));
        RaiseChanged();
    }
    co_return reward;
}

void MultiplePromotionFeature::SaveOffer(const MultiplePromotionOfferData& offer) {
    if (!_selected) return;
    // Progress of an earlier promotion must not mix with this one, since offer ids may be the same
    // in both.
    if (_progress.pid != _selected->Id) _progress = {.pid = _selected->Id, .o = {}, .ow = {}};
    CountTaken(_progress, offer);
    // Built anew each time instead of being reduced. If a purchase unlocks a free offer with two
    // available, its reward is noted twice; after one has been taken, it is noted once.
    _progress.ow = {};
    for (const MultiplePromotionOfferData* unlocked : Unlocked()) {
        for (int left = unlocked->Available - TimesBought(*unlocked); left > 0; --left)
            _progress.ow.Add(unlocked->Reward);
    }
    SaveFeatureState();
}

// The payment came when the promotion was over: nobody can take any more what is free after it. It may come back, since the
// clock may be wrong, and has sold both then.
void MultiplePromotionFeature::ClaimLate(std::int32_t promotionId, std::int32_t offerId) {
    const auto promotion = std::ranges::find(_promotions, promotionId, &MultiplePromotionData::Id);
    // When the promotion or the offer is no longer configured, nothing more is given. Consume has
    // already added what was paid for.
    if (promotion == _promotions.end()) return;
    const auto paid = std::ranges::find(promotion->Offers, offerId, &MultiplePromotionOfferData::Id);
    if (paid == promotion->Offers.end()) return;
    // The gifts reach up to the next offer that isn't free. For a purchase followed by a free
    // offer with one available, another with three and then a purchase, four rewards are added.
    const auto next = std::find_if(paid + 1, promotion->Offers.end(),
                                   [](const auto& offer) { return offer.Type != Kind::Free; });
    SkuBundle free;
    for (auto offer = paid + 1; offer != next; ++offer) {
        for (int i = 0; i < offer->Available; ++i) free.Add(offer->Reward);
    }
    HandOver(OfPromotion(free));

    // Counts the purchase once and each gift until it is claimed, so that a promotion that comes
    // back doesn't offer again what was just handed over.
    const auto note = [&](MultiplePromotionFeatureState& progress) {
        CountTaken(progress, *paid);
        for (auto offer = paid + 1; offer != next; ++offer) {
            while (!CountTaken(progress, *offer)) {
            }
        }
    };
    // The progress of the last promotion stays in memory until another takes its place, so it is
    // updated directly. Otherwise the state has to be looked for among those set aside.
    if (_progress.pid == promotionId) {
        note(_progress);
        return SaveFeatureState();
    }
    Features::CampaignsSetAside aside(Player(), Tag());
    // The state is taken out, changed and added back, and nothing is written before the last call.
    // When none is found, the method leaves without saving.
    auto state = ParseState<MultiplePromotionFeatureState>(
        aside.Take([&](const std::string& each) { return CampaignIn(each).Id == promotionId; }));
    if (!state) return;
    note(*state);
    aside.Add(engine::toJson(*state));
    aside.Save();
}

bool MultiplePromotionFeature::Consume(const PurchaseResultPtr& result) {
    const auto popup = !_selected                                      ? PopupID::none
                       : _selected->Type == MultiPromotionType::Puzzle ? PopupID::puzzle_promotion
                                                                       : PopupID::triple_promotion;
    // The reward comes first: if it can't be added, nothing has been counted or sent yet, and the
    // false result reports that.
    if (!Inventory().Add(result->Reward(),
                         {"MultiplePromotion", Tag(), result->Funnel(), SkuTransactionFlags::Purchase},
                         static_cast<std::int32_t>(popup)))
        return false;
    const auto numbers = PayloadNumbers(result->Payload(), 2);
    // A payment without readable numbers still gives its reward but is tied to no offer. One for a
    // promotion other than the selected goes to ClaimLate, with the gifts that belong to it.
    if (numbers && (!_selected || numbers->front() != _selected->Id))
        ClaimLate(numbers->front(), (*numbers)[1]);
    if (_selected && numbers && numbers->front() == _selected->Id) {
        const auto offer =
            std::ranges::find(_selected->Offers, (*numbers)[1], &MultiplePromotionOfferData::Id);
        if (offer != _selected->Offers.end()) {
            // A second payment for an offer already claimed isn't counted again, though its reward
            // has been added and both events are sent.
            if (!IsClaimed(*offer)) SaveOffer(*offer);
            const PromotionFacts promotion = Facts(result->Funnel());
            const OfferFacts bought =
                Facts(*offer, {.Kind = Kind::Hard, .Option = result->Option(), .Reward = result->Reward()});
            SendOfferPurchased(promotion, bought);
            SendOfferCompleted(promotion, bought);
        }
    }
    RaiseChanged();
    return true;
}

bool MultiplePromotionFeature::MayOpen(const char* moment) {
    return _cooldown.TryUpdate(Tag(), moment, _impressions);
}

bool MultiplePromotionFeature::TryTrigger(MultiplePromotionTrigger trigger) {
    const MultiplePromotionData* promotion = TryGetPromotion();
    if (!promotion || trigger == MultiplePromotionTrigger::None || promotion->t != trigger) return false;
    // With level 20 at the load and fialx 2, nothing opens before level 22. The second test asks
    // for tx completed levels since the last time it opened.
    if (Player().Level() < _levelAtStart + promotion->fialx || _levelsCompleted < promotion->tx) return false;
    // The cooldown is asked last, so attempts that fail for another reason never reach it.
    if (IsCompleted() ||
        !MayOpen(trigger == MultiplePromotionTrigger::LevelCompleted ? "LevelCompleted" : "BackToLobby"))
        return false;
    // Reset only on success, so the levels counted so far stay when an attempt is turned down.
    _levelsCompleted = 0;
    return true;
}

PromotionFacts MultiplePromotionFeature::Facts(Tracking::FunnelPtr funnel) const {
    PromotionFacts facts;
    // Without a selected promotion all facts keep their defaults, and the funnel isn't passed on
    // either.
    if (!_selected) return facts;
    facts.Type = facts.Subtype =
        _selected->Type == MultiPromotionType::Puzzle ? "puzzle_promotion" : "multi_promotion";
    facts.Id = _selected->Id;
    facts.Name = _selected->cn;
    facts.Segments = _selected->Segments;
    facts.TimeLeft = TimeLeft();
    facts.Offers = static_cast<int>(_selected->Offers.size());
    facts.Claimed = ClaimedCount();
    facts.IsCompleted = IsCompleted();
    facts.Funnel = std::move(funnel);
    return facts;
}

OfferFacts MultiplePromotionFeature::Facts(const MultiplePromotionOfferData& offer,
                                           const OfferTerms& terms) const {
    OfferFacts facts{
        .Id = offer.Id, .Terms = terms, .Bought = TimesBought(offer), .Available = offer.Available};
    for (std::size_t i = 0; _selected && i < _selected->Offers.size(); ++i) {
        // The position counts from 1, so the third offer gets 3. An offer that isn't in the
        // selected promotion keeps the default.
        if (_selected->Offers[i].Id == offer.Id) facts.Ordinal = static_cast<std::int32_t>(i) + 1;
    }
    // Only the first unclaimed offer is called unlocked. Free offers behind it read as locked
    // here, even when Unlocked lists them.
    facts.Status = IsClaimed(offer) ? "fully_purchased" : CurrentOffer() == &offer ? "unlocked" : "locked";
    return facts;
}

}  // namespace Kestrova::Tillwick
