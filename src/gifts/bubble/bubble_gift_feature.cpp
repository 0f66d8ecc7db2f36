/*
 * Runs campaigns in which the player catches a butterfly and then opens its gift, free, for coins
 * or by a purchase, after which the next gift is up. TryGetGiftForLevel() offers a gift,
 * SetButterflyCollected() marks it caught, OpenGift() or Consume() pays it out and
 * GoOnToNextGift() moves on. Whenever _current is set, _state holds a value, and methods that
 * dereference it rely on that. A tick each second counts the delay down or the time since the
 * catch up, and FetchAsync() brings a saved state back.
 */
#include "gifts/bubble/bubble_gift_feature.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "core/api/application_messages.h"
#include "core/api/update.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

ENGINE_DESCRIBE(BubbleGiftItemDto) {
    FIELD(gid);
    FIELD(ot);
    FIELD(op);
    FIELD(ppid);
    FIELD(gdm);
    FIELD(gdp);
    FIELD(gcem);
    FIELD(bdm);
    FIELD(bdp);
    FIELD(uj);
    FIELD(imp);
    FIELD(rw);
}
ENGINE_DESCRIBE(BubbleGiftCampaignDto) {
    FIELD(i);
}
ENGINE_DESCRIBE(BubbleGiftConfig) {
    FIELD(c);
    MARK("tag", "BubbleGift");
}
ENGINE_DESCRIBE(BubbleGiftFeatureState) {
    FIELD(cid);
    FIELD(isbc);
    FIELD(bct);
    FIELD(bcs);
    FIELD(sba);
    FIELD(cat);
    FIELD(iscs);
    FIELD(cslv);
    FIELD(lrc);
    FIELD(grid);
    FIELD(rav);
}

BubbleGiftItem BubbleGiftItem::Of(const BubbleGiftItemDto& record, std::int32_t sessionTime) {
    const auto seconds = [sessionTime](int minutes, int percent) {
        // A share of the session time is used where there is one, else the fixed minutes: 50
        // percent of 600 seconds is 300, while a percent of 0 or above 100 with 4 minutes gives
        // 240. The product is taken in 64 bits, since a large session time times 100 doesn't fit
        // into 32.
        const bool isShare = sessionTime != 0 && percent != 0 && percent <= 100;
        return static_cast<std::int32_t>(isShare ? std::int64_t{sessionTime} * percent / 100
                                                 : std::int64_t{minutes} * 60);
    };
    return {record.gid,
            record.ot,
            record.op,
            seconds(record.gdm, record.gdp),
            seconds(record.bdm, record.bdp),
            record.gcem,
            record.uj,
            record.imp,
            record.rw,
            record.ppid};
}

BubbleGiftCampaign::BubbleGiftCampaign(Features::IFeatureCampaignContext& feature,
                                       const BubbleGiftCampaignDto& config, std::int32_t sessionTime)
    : FeatureCampaign(feature, config) {
    for (const BubbleGiftItemDto& record : config.i) Gifts.push_back(BubbleGiftItem::Of(record, sessionTime));
}

// Life --------------------------------------------------------------------------------------------------------------

BubbleGiftFeature::BubbleGiftFeature(FeatureContext& context, IPurchasingApi& purchasing,
                                     IPaymentPages& payments,
                                     const Segments::BiProperties::IBiPropertyCollection* properties,
                                     Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, ProductFeatureAttribute("BubbleGiftFeature"), 20),
      _purchasing(purchasing),
      _payments(payments),
      _properties(properties),
      _analytics(analytics) {
    _subscriptions.push_back(Messenger().Register<Messaging::OnApplicationPauseMessage>(
        [this](const Messaging::OnApplicationPauseMessage& message) { _isAppPaused = message.Pause; }));
    _subscriptions.push_back(context.ServiceProvider.Get<PlayerLoop::IUpdateProvider>().Subscribe(
        [this] { CountSecond(); }, TimeSpan::fromSeconds(1)));
    _purchasing.SetConsumer(PaymentPageTypes::BubbleGift, this);
}

// Purchasing was given a plain pointer to this feature, so it must be withdrawn before the object
// is gone.
BubbleGiftFeature::~BubbleGiftFeature() {
    _purchasing.SetConsumer(PaymentPageTypes::BubbleGift, nullptr);
}

std::int32_t BubbleGiftFeature::SessionTime() const {
    constexpr std::int64_t least = 300;
    // 0 means that no session time is known, as when the property is missing, expired or not a
    // number. Other values are raised to at least 300, so 120 gives 300 and 900 stays 900.
    const auto property = _properties ? _properties->TryGetValue("session_time") : nullptr;
    const std::int64_t seconds = property && !property->IsExpired() ? property->IntValue().value_or(0) : 0;
    return static_cast<std::int32_t>(seconds == 0 ? 0 : std::clamp<std::int64_t>(seconds, least, INT32_MAX));
}

engine::Task<void> BubbleGiftFeature::InitializeAsync(std::shared_ptr<const BubbleGiftConfig> config,
                                                      engine::CancelToken) {
    const std::int32_t sessionTime = SessionTime();
    GetEventBuilder(_analytics, "bubble_gift_settings").AddParameter("is_default", sessionTime == 0).Send();
    for (const auto& record : config ? config->c : std::vector<BubbleGiftCampaignDto>())
        _campaigns.push_back(std::make_unique<BubbleGiftCampaign>(*this, record, sessionTime));
    co_return;
}

engine::Task<void> BubbleGiftFeature::FetchAsync(std::optional<BubbleGiftFeatureState> state,
                                                 engine::CancelToken) {
    constexpr double daysOff = 17;  // hours
    if (_current) _current->TryDeactivate(engine::utcNow());
    _current = nullptr;
    _state.reset();
    const auto isIt = [&](const auto& campaign) { return state && campaign->Id() == state->cid; };
    const auto found = std::ranges::find_if(_campaigns, isIt);
    if (found == _campaigns.end()) {
        // Before initialization the choice is left to OnInitialized().
        if (IsInitializedAndEnabled()) ChooseCampaign();
        co_return;
    }
    // What was caught outlives its campaign.
    if (!(*found)->TryActivate(engine::utcNow())) {
        // Without a catch the saved state is dropped, and the next IsCampaignValid() looks for
        // another campaign.
        if (!state->isbc) co_return;
        (*found)->SetActive(engine::utcNow());
    }
    _current = found->get();
    _state = state;
    if (const BubbleGiftItem* gift = FindGift(_state->grid)) {
        // cat is when SetDelay() last ran. After 18 hours the whole ButterflyDelay is due again;
        // after 16 the rest of sba goes on.
        if (engine::utcNow() - DateTime(_state->cat) > TimeSpan::fromHours(daysOff)) SetDelay(*gift);
        const DateTime lost =
            Player().GetLastSessionEndTime() + TimeSpan::fromMinutes(gift->GiftExitDuration);
        // A caught gift is lost once its GiftExitDuration in minutes has passed since the last
        // session: with 30 and a session that ended at 14:00, a fetch at 14:30 moves on to the
        // next gift and one at 14:29 keeps it. 0 switches this off.
        if (_state->isbc && gift->GiftExitDuration != 0 && lost <= engine::utcNow()) GoOnToNextGift();
    }
    SaveFeatureState();
}

void BubbleGiftFeature::OnInitialized() {
    AbstractFeature::OnInitialized();
    if (IsInitializedAndEnabled() && !_current) ChooseCampaign();
}

// Saves the seconds that CountSecond() has counted, which doesn't save by itself.
void BubbleGiftFeature::OnUpdate() {
    if (_state) SaveFeatureState();
}

// One counter moves at a time: bcs upwards after a catch, otherwise sba down to 0. Both stand
// still while the application is paused, so they measure time in the application and not by the
// clock.
void BubbleGiftFeature::CountSecond() {
    if (!IsInitializedAndEnabled() || !_current || _isAppPaused) return;
    if (_state->isbc) {
        ++_state->bcs;
    } else if (_state->sba > 0) {
        --_state->sba;
    }
}

// Campaigns ---------------------------------------------------------------------------------------------------------

void BubbleGiftFeature::ChooseCampaign() {
    // Cleared first because SetCurrent() ignores the campaign that is current already. This way
    // the same one can be chosen again and starts with a fresh state.
    SetCurrent(nullptr);
    const Segments::ItemTest<BubbleGiftCampaign> isRunning = [now = engine::utcNow()](const auto& campaign) {
        return campaign.Filter(now);
    };
    SetCurrent(Segments::FilterOne(_campaigns, *Context().SegmentQueryable.Query(), isRunning));
    if (!_current) Logging::Debug(Logger(), Tag() + " Not found any available campaign for user");
}

void BubbleGiftFeature::SetCurrent(BubbleGiftCampaign* campaign) {
    if (campaign == _current) return;
    _current = nullptr;
    if (campaign && (campaign->IsActive() || campaign->TryActivate(engine::utcNow()))) {
        _current = campaign;
        _state.emplace();
        _state->cid = campaign->Id();
        _state->lrc = 0;
        _state->grid = campaign->Gifts.empty() ? 0 : campaign->Gifts.front().Id;
        const BubbleGiftItem* gift = FindGift(_state->grid);
        if (gift && gift->ButterflyDelay != 0 && _state->lrc != Player().Level()) SetDelay(*gift);
    }
    SaveFeatureState();
}

// More than a test: an expired campaign is given up and another chosen, which replaces the state.
// Methods that go through TryGetCurrentBubbleGift() can therefore change the campaign too. A
// caught gift keeps its campaign valid beyond expiry.
bool BubbleGiftFeature::IsCampaignValid() {
    if (!IsInitializedAndEnabled()) return false;
    if (_current && (_state->isbc || !_current->IsExpired())) return true;
    if (_current) _current->TryDeactivate(engine::utcNow());
    ChooseCampaign();
    return _current != nullptr;
}

const BubbleGiftItem* BubbleGiftFeature::FindGift(int id) const {
    if (!_current) return nullptr;
    const auto found = std::ranges::find(_current->Gifts, id, &BubbleGiftItem::Id);
    return found == _current->Gifts.end() ? nullptr : &*found;
}

const BubbleGiftItem* BubbleGiftFeature::TryGetCurrentBubbleGift() {
    return IsCampaignValid() ? FindGift(_state->grid) : nullptr;
}

void BubbleGiftFeature::SetDelay(const BubbleGiftItem& gift) {
    _state->cat = engine::utcNow().ticks();
    _state->sba = gift.ButterflyDelay;
}

// Levels ------------------------------------------------------------------------------------------------------------

bool BubbleGiftFeature::IsImpressionAvailable(const BubbleGiftItem& gift) const {
    const int level = Player().Level();
    // lrc is the level at which the last gift was opened or lost, 0 before that. With lrc 10 and 3
    // impressions the next one comes from level 13 on, as 13 < 14. Before the first gift the count
    // runs from cslv: 5 and 2 give level 7.
    if (_state->lrc != 0) return _state->lrc + gift.Impressions < level + 1;
    return !_state->iscs || level >= _state->cslv + gift.Impressions;
}

const BubbleGiftItem* BubbleGiftFeature::TryGetGiftForLevel() {
    const BubbleGiftItem* gift = TryGetCurrentBubbleGift();
    if (!gift) return nullptr;
    // The first call fixes the level from which impressions count, so this has to precede
    // IsImpressionAvailable().
    if (_state->lrc == 0 && !_state->iscs) {
        _state->cslv = Player().Level();
        _state->iscs = true;
        SaveFeatureState();
    }
    // The test of lrc against the level matters with 0 impressions, where IsImpressionAvailable()
    // would allow a second gift in the same level.
    if (_state->isbc || !IsImpressionAvailable(*gift) || _state->lrc == Player().Level()) return nullptr;
    if (_state->sba <= 0) return gift;
    Logging::Trace(Logger(), "Butterfly has delay " + std::to_string(_state->sba) + " seconds");
    return nullptr;
}

void BubbleGiftFeature::SetButterflyCollected() {
    if (!_state) return;
    _state->rav = false;
    _state->isbc = true;
    _state->bct = engine::utcNow().ticks();
    _state->bcs = 0;
    SaveFeatureState();
    RaiseChanged();
}

TimeSpan BubbleGiftFeature::GetRewardTimeLeft() {
    const BubbleGiftItem* gift = TryGetCurrentBubbleGift();
    // Nothing holds this at zero: 300 seconds less 120 counted are 180, less 310 they are -10.
    return gift ? TimeSpan::fromSeconds(static_cast<double>(gift->GiftDuration - _state->bcs))
                : TimeSpan::zero();
}

// Opening -----------------------------------------------------------------------------------------------------------

void BubbleGiftFeature::GoOnToNextGift() {
    // Needs a current campaign and doesn't save; the callers do that.
    _state->lrc = Player().Level();
    _state->rav = true;
    _state->isbc = false;
    // The next gift is found by id, not by place. With ids 1, 2 and 3 the one after 3 is 1 again;
    // a gap in the ids leads back to the first gift as well.
    const BubbleGiftItem* next = FindGift(_state->grid + 1);
    if (!next && !_current->Gifts.empty()) next = &_current->Gifts.front();
    if (next) {
        _state->grid = next->Id;
        _state->sba = next->ButterflyDelay;
    }
}

std::optional<SkuBundle> BubbleGiftFeature::OpenGift(const std::string& sender, std::int64_t coins,
                                                     const Tracking::FunnelPtr& funnel) {
    const BubbleGiftItem* gift = TryGetCurrentBubbleGift();
    if (!gift || !_state->isbc) return std::nullopt;
    const SkuBundle reward = gift->Reward.Filtered();
    const SkuTransactionContext reason{Tag(), sender, funnel};
    // The state moves on after the payout, so a failed trade leaves the caught gift in place.
    // Without a price in coins the reward is simply given.
    if (coins > 0 ? !Inventory().Trade({SkuId::Coins, coins}, reward, reason)
                  : Pay(Inventory(), reward, reason) == Payout::Failed)
        return std::nullopt;
    GoOnToNextGift();
    SaveFeatureState();
    RaiseChanged();
    return reward;
}

const IPaymentPageOption* BubbleGiftFeature::GetPaymentOption() {
    const BubbleGiftItem* gift = TryGetCurrentBubbleGift();
    return gift ? _payments.GetPaymentOption(PaymentPageTypes::BubbleGift, gift->PaymentPageOptionId)
                : nullptr;
}

// Not a coroutine, so a missing option throws at the call and not through the task.
engine::Task<PurchaseResultPtr> BubbleGiftFeature::BuyHardAsync() {
    const IPaymentPageOption* option = GetPaymentOption();
    if (!option) throw engine::Error::argument("ppOption");
    // The payment may come when another gift has taken its place.
    return _purchasing.PurchaseAsync(*option, CreateFunnel("BubbleGift", "BubbleGiftHard"),
                                     std::to_string(_state->grid));
}

// Whoever has paid gets the gift that he paid for, once: also when he has opened it in another way meanwhile.
bool BubbleGiftFeature::Consume(const PurchaseResultPtr& result) {
    const auto* payload = std::any_cast<std::string>(&result->PayloadObject());
    const auto id = engine::parseInt<int>(payload ? *payload : std::string());
    const BubbleGiftItem* gift = id ? FindGift(*id) : nullptr;
    // Without a current campaign FindGift() gives null too, so _state holds a value from here on.
    if (!gift) return false;
    const SkuBundle reward = gift->Reward.Filtered();
    const SkuTransactionContext reason{Tag(), "bubbleGiftHard", result->Funnel(),
                                       SkuTransactionFlags::Purchase};
    if (Pay(Inventory(), reward, reason) != Payout::Paid) return false;
    result->SetReward(reward);
    // Moves on if the gift paid for is still the caught one. If gift 2 was bought but opened for
    // coins meanwhile, the state is at 3 already and stays there; the reward is paid all the same.
    if (_state->isbc && _state->grid == *id) GoOnToNextGift();
    SaveFeatureState();
    RaiseChanged();
    return true;
}

}  // namespace Kestrova::Tillwick
