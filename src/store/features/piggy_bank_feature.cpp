/*
 * Fills a piggy bank with coins for completed levels and hands out its content when the player
 * buys it or breaks it with an item. A campaign holds a row of piggies, and the number of
 * purchases so far picks the present one, so that number has to be right before a state is read or
 * written. Both ways of opening go through TryReward() and, if it was the present piggy, on to
 * Advance(), which moves to the next. Older saves are converted before the common loading code
 * sees them.
 */
#include "store/features/piggy_bank_feature.h"

#include <algorithm>
#include <cmath>

#include "core/api/messenger.h"
#include "core/api/utilities.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "host/api/messages.h"
#include "host/api/player_deeds.h"
#include "player/api/player_collections.h"
#include "store/payments/payment_page_collection.h"

namespace Kestrova::Tillwick {

using engine::DateTime;

ENGINE_DESCRIBE(PiggyBankCampaignState) {
    FIELD(st);
    FIELD(et);
    FIELD(c);
    FIELD(cc);
}
// GetSerializableState() fills only npp and cs. The other fields are read by Migrate(), so they
// have to stay described for as long as older saves are to be understood.
ENGINE_DESCRIBE(PiggyBankState) {
    FIELD(npp);
    FIELD(cs);
    FIELD(w);
    FIELD(st);
    FIELD(et);
    FIELD(cc);
    FIELD(wc);
}

PiggyBank::PiggyBank(PiggyBankCampaign& campaign, std::int32_t ordinal, const PiggyBankDto& config)
    : _campaign(campaign),
      _ordinal(ordinal),
      _config(config),
      _capacity(config.cap),
      _coins(config.sc),
      _lastSeenCoins(config.sc) {}

// Adds only what still fits: with 95 of 100 coins, an award of 10 adds 5. A full piggy, or an
// amount of zero or less, changes nothing and sends no message.
void PiggyBank::AddCoins(std::int32_t coins, const Tracking::FunnelPtr& funnel) {
    const std::int32_t added = std::min(coins, _capacity - _coins);
    if (added <= 0) return;
    _coins += added;
    _campaign.OnCoinsAdded(*this, added, funnel);
}

// The amount is a parameter and not the balance, because a purchase may owe the coins seen when it
// began.
SkuBundle PiggyBank::Content(std::int32_t coins) const {
    SkuBundle content = _config.r;
    content.Add(SkuId::Coins, coins);
    return content.Filtered();
}

// Invalid values leave the piggy as it is. Otherwise the balance is raised to the starting coins
// and then cut to the capacity: with 50 starting coins and a capacity of 1000, 20 becomes 50 and
// 1200 becomes 1000. The coins count as already seen, and a full piggy as already shown, so
// restoring doesn't look like a new gain.
void PiggyBank::SetBalance(std::int32_t coins, std::int32_t capacity) {
    if (coins < 0 || capacity < 1) return;
    _capacity = capacity;
    _coins = _lastSeenCoins = std::min(std::max(coins, _config.sc), capacity);
    _isFullShown = IsFull();
}

PiggyBankCampaign::PiggyBankCampaign(PiggyBankFeature& feature, const PiggyBankCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature) {
    for (const PiggyBankDto& piggy : config.p) {
        // The ordinal is the place in the list, counted from 0. Each piggy is allocated by itself,
        // so its address holds while the list grows.
        _piggies.push_back(
            std::make_unique<PiggyBank>(*this, static_cast<std::int32_t>(_piggies.size()), piggy));
    }
}

// The ordinal is held within the list, so after the last piggy the player keeps getting that one:
// of three piggies, ordinal 5 gives the one at 2. Null means that the campaign has none.
PiggyBank* PiggyBankCampaign::TryGetPiggy(std::int32_t ordinal) const {
    if (_piggies.empty()) return nullptr;
    return _piggies[static_cast<std::size_t>(
                        std::clamp(ordinal, 0, static_cast<std::int32_t>(_piggies.size()) - 1))]
        .get();
}

bool PiggyBankCampaign::IsForceSale(std::int32_t ordinal) {
    const std::string flags = Data().GetString("sale_flags");
    const auto each = engine::split(flags, ',');
    // With "0,1,0" only ordinal 1 is on sale. An ordinal beyond the list isn't, nor is any entry
    // other than exactly "1".
    return ordinal >= 0 && ordinal < std::ssize(each) && each[static_cast<std::size_t>(ordinal)] == "1";
}

// Called after the balance has changed, and only if coins were really added. A full piggy takes no
// more, so CappedTime keeps the moment at which it filled up.
void PiggyBankCampaign::OnCoinsAdded(PiggyBank& piggy, std::int32_t coins,
                                     const Tracking::FunnelPtr& funnel) {
    if (FirstAddedCoinsTime == DateTime::min()) FirstAddedCoinsTime = engine::utcNow();
    if (piggy.IsFull()) CappedTime = engine::utcNow();
    _feature.SetChangedAndDirty();
    Messenger().Send(PiggyBankCoinsAddedMessage(piggy, coins, funnel));
}

void PiggyBankCampaign::OnReset() {
    for (const auto& piggy : _piggies) piggy->Reset();
    FirstAddedCoinsTime = CappedTime = DateTime::min();
}

void PiggyBankCampaign::Serialize(PiggyBankCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    // Only the present piggy is saved. TryDeserialize() finds it again by the same number of
    // purchases.
    const PiggyBank* piggy = TryGetPiggy(_feature.NumberOfPurchases());
    if (!piggy) return;
    state.st = DateTimeUtility::ToUnixTimestamp(FirstAddedCoinsTime);
    state.et = DateTimeUtility::ToUnixTimestamp(CappedTime);
    state.c = piggy->Coins();
    state.cc = piggy->Capacity();
}

bool PiggyBankCampaign::TryDeserialize(DateTime, const PiggyBankCampaignState& state) {
    FirstAddedCoinsTime = DateTimeUtility::FromUnixTimestamp(state.st, DateTime::min());
    CappedTime = DateTimeUtility::FromUnixTimestamp(state.et, DateTime::min());
    PiggyBank* piggy = TryGetPiggy(_feature.NumberOfPurchases());
    // A capacity below 1 marks a state without a usable balance, which is refused.
    if (!piggy || state.cc < 1) return false;
    piggy->SetBalance(state.c, state.cc);
    return true;
}

PiggyBankFeature::PiggyBankFeature(Features::FeatureContext& context, PaymentPageCollection& payments,
                                   IPurchasingApi& purchasing, Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context,
                      {.Tag = "PiggyBank",
                       .ContentKey = "PiggyBank",
                       .PaymentPageId = static_cast<std::int32_t>(PaymentPageTypes::Piggy2)},
                      -1),
      _payments(payments),
      _purchasing(purchasing),
      _analytics(analytics) {
    _levelCompleted = Messaging::Messenger::Default().Register<LevelCompletedMessage>(
        [this](const LevelCompletedMessage& message) { AddLevelCoins(message.Funnel()); });
}

void PiggyBankFeature::AddLevelCoins(const Tracking::FunnelPtr& funnel) {
    PiggyBank* piggy = TryGetPiggy();
    if (!piggy) return;
    // Judged before the coins are added: it's true only if the piggy was already full and the
    // player has seen it so. The level that fills it doesn't count.
    _hasOverflown = piggy->IsFull() && piggy->LastSeenCoins() >= piggy->Capacity();
    piggy->AddCoins(piggy->CoinsPerLevel(), funnel);
}

PiggyBank* PiggyBankFeature::TryGetPiggy() {
    const PiggyBankCampaign* campaign = TryGetCampaign();
    return campaign ? campaign->TryGetPiggy(_numberOfPurchases) : nullptr;
}

bool PiggyBankFeature::PiggyIntroShown() {
    return Player().Vars().GetBool("piggy_intro_shown") && Data().GetBool("intro_enabled");
}
void PiggyBankFeature::SetPiggyIntroShown() {
    Player().Vars().SetBool("piggy_intro_shown", true);
}

const PaymentPageOption* PiggyBankFeature::TryGetPaymentOption(const PiggyBank& piggy) const {
    return _payments.Query(PaymentPageTypes::Piggy2).TryGetOptionByGroup(piggy.PaymentOption());
}

// Takes one piggy item as the price and gives it back if the reward can't be added. The content is
// worked out before Advance(), which may empty this very piggy. An empty bundle means that nothing
// was broken.
SkuBundle PiggyBankFeature::BreakForFree(const Tracking::FunnelPtr& funnel) {
    PiggyBankCampaign* campaign = TryGetCampaign();
    const PiggyBank* piggy = TryGetPiggy();
    // A piggy is found only through a campaign, so the campaign isn't null beyond this line.
    if (!piggy || !Inventory().Consume({SkuId::Piggy, 1}, {"PiggyBank", Tag(), funnel})) return {};
    const SkuBundle reward = piggy->Content(piggy->Coins());
    if (!TryReward(campaign, piggy, reward, funnel, nullptr)) {
        Inventory().Add(SkuItem(SkuId::Piggy, 1), {"PiggyBank", Tag(), funnel});
        return {};
    }
    Advance(*campaign);
    return reward;
}

// Not a coroutine itself, so the error reaches the caller at once and not through the task.
engine::Task<PurchaseResultPtr> PiggyBankFeature::PurchaseAsync(const PiggyBank& piggy,
                                                                Tracking::FunnelPtr funnel) {
    const PiggyBankCampaign* campaign = TryGetCampaign();
    const PaymentPageOption* option = TryGetPaymentOption(piggy);
    if (!campaign || !option) throw engine::Error::invalidOperation("The piggy bank isn't for sale.");
    // With what the player sees in it: the payment may take days.
    std::string payload = std::to_string(campaign->Id()) + "," + std::to_string(piggy.Ordinal()) + "," +
                          std::to_string(piggy.Coins());
    return _purchasing.PurchaseAsync(*option, std::move(funnel), std::any(std::move(payload)));
}

// Gives the capacity of the first piggy sold by that option, or 0 if there is none.
std::int32_t PiggyBankFeature::CapacityFor(std::int32_t paymentOption) const {
    for (const PiggyBankCampaign* campaign : Campaigns()) {
        for (const auto& piggy : campaign->Piggies()) {
            const PaymentPageOption* option = TryGetPaymentOption(*piggy);
            if (option && option->Id() == paymentOption) return piggy->Capacity();
        }
    }
    return 0;
}

// May run long after PurchaseAsync(), so it trusts the payload and not the present state for what
// was bought. If the payload names a piggy that can't be found, or none at all, the present one
// takes its place.
void PiggyBankFeature::OnPurchase(const Purchasing::PurchaseResultPtr& result) {
    const std::vector<std::int32_t> numbers = StringUtility::SplitCsvInt(result->Payload());
    PiggyBankCampaign* campaign = numbers.size() >= 2 ? GetCampaign(numbers[0]) : nullptr;
    const PiggyBank* piggy = campaign ? campaign->TryGetPiggy(numbers[1]) : nullptr;
    if (!piggy) {
        if (numbers.size() >= 2) {
            Logging::Log(Logger(), Logging::LogLevel::Error, {},
                         "Failed to get campaign {CampaignId} and {PiggyOrdinal}", numbers[0], numbers[1]);
        } else {
            Logging::Log(Logger(), Logging::LogLevel::Error, {}, "Invalid purchase payload: {Payload}",
                         result->Payload());
        }
        campaign = TryGetCampaign();
        piggy = TryGetPiggy();
    }
    // One that was broken since was paid for twice; the present one stays whole.
    const bool isPresent = piggy && piggy == TryGetPiggy();
    // On another phone nobody knows the piggy that he has paid for: it was a full one.
    const std::int32_t promised = numbers.size() >= 3 ? numbers[2]
                                  : numbers.empty()   ? CapacityFor(result->PpOption())
                                                      : 0;
    // The player has paid: without a piggy he gets at least what he was promised.
    SkuBundle reward = result->Reward();
    if (piggy) {
        // If 450 were promised and the present piggy has grown to 500, the player gets 500. If
        // that piggy is no longer the present one, he gets the promised 450.
        reward.Add(piggy->Content(isPresent ? std::max(promised, piggy->Coins()) : promised));
    } else {
        reward.Add(SkuId::Coins, promised);
    }
    // An error keeps the transaction open.
    if (!TryReward(campaign, piggy, reward, result->Funnel(), result.get())) {
        throw engine::Error("The piggy bank's reward couldn't be handed out.");
    }
    // From here on the result carries the whole reward, piggy content included, for whoever reads
    // it next.
    result->SetReward(std::move(reward));
    if (isPresent) Advance(*campaign);
}

// Returns whether the inventory took the reward; the event is sent only after that. It has to run
// before Advance(), which clears the campaign times that the event reports.
bool PiggyBankFeature::TryReward(const PiggyBankCampaign* campaign, const PiggyBank* piggy,
                                 const SkuBundle& reward, const Tracking::FunnelPtr& funnel,
                                 const Purchasing::PurchaseResult* purchase) {
    const auto flags = purchase ? SkuTransactionFlags::Purchase : SkuTransactionFlags::None;
    if (!Inventory().Add(reward, {"PiggyBank", Tag(), funnel, flags})) return false;
    // Without a piggy there is nothing to report, but the reward has been given, so this is a
    // success.
    if (!campaign || !piggy) return true;

    // A purchase reports the option that was really paid. Breaking for free sends the same event
    // with the option the piggy would be sold by.
    const PaymentPageOption* option =
        purchase ? _payments.TryGetPaymentOption(static_cast<std::int32_t>(PaymentPageTypes::Piggy2),
                                                 purchase->PpOption())
                 : TryGetPaymentOption(*piggy);
    auto event = GetEventBuilder(_analytics, "piggy_bank_purchased");
    event.AddFunnel(funnel)
        .AddParameter("sku_id", piggy->PaymentOption())
        .AddParameter("sku_amount", reward.GetSkuAmount(SkuId::Coins))
        .AddParameter("piggy_id", piggy->Ordinal())
        .AddParameter("piggy_cap", piggy->Capacity());
    if (option) event.AddParameter("price_usd", option->PriceUsd());
    event.AddParameter("piggy_start_ts", campaign->FirstAddedCoinsTime)
        .AddParameter("piggy_cap_reached_ts", campaign->CappedTime)
        .Send();
    return true;
}

// The count goes up before the campaign is updated, so that the piggy looked up afterwards is the
// next one. At the end of the row that is the same piggy again, and Reset() is what empties it.
void PiggyBankFeature::Advance(PiggyBankCampaign& broken) {
    Messenger().Send(PlayerDeedMessage(PlayerDeed::PiggyBankBroken));
    broken.FirstAddedCoinsTime = broken.CappedTime = DateTime::min();
    ++_numberOfPurchases;
    SetChangedAndDirty();
    PiggyBankCampaign* campaign = TryUpdateCampaign();
    PiggyBank* piggy = campaign ? campaign->TryGetPiggy(_numberOfPurchases) : nullptr;
    if (piggy) piggy->Reset();
}

std::optional<PiggyBankState> PiggyBankFeature::GetSerializableState() {
    if (!ActiveCampaign()) return {};
    PiggyBankState state;
    state.npp = _numberOfPurchases;
    state.cs = ActiveCampaign()->GetSerializableState();
    return state;
}

engine::Task<void> PiggyBankFeature::FetchAsync(std::optional<PiggyBankState> state,
                                                engine::CancelToken token) {
    // Set before the base class loads the campaign, because TryDeserialize() uses it to choose the
    // piggy that gets the saved balance.
    _numberOfPurchases = state ? state->npp : 0;
    if (state) Migrate(*state);
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

// Turns an older save into a campaign state for the first campaign available now. A save that
// already names a campaign, or has no capacity, is left alone.
void PiggyBankFeature::Migrate(PiggyBankState& state) {
    if ((state.cs && state.cs->cid >= 1) || state.cc <= 0) return;
    const auto candidates = FilterCampaigns(engine::utcNow());
    if (candidates.empty()) return;
    float perPiece = state.wc >= 1 ? static_cast<float>(state.cc) / static_cast<float>(state.wc) : 0;
    if (perPiece == 0) perPiece = 5;
    const int pieces = std::min(state.wc, static_cast<std::int32_t>(state.w.size()));
    PiggyBankCampaignState campaign;
    campaign.cid = candidates.front()->Id();
    campaign.st = state.st;
    campaign.et = state.et;
    campaign.cc = state.cc;
    // The pieces found give their share of the capacity, and 30 percent come on top. With cc 1000,
    // wc 50 and 12 entries in w, a piece is worth 20, which gives 240 + 300 = 540. With all 50 it
    // would be 1300, which SetBalance() cuts to 1000.
    campaign.c = static_cast<std::int32_t>(perPiece * static_cast<float>(pieces)) +
                 static_cast<std::int32_t>(static_cast<double>(state.cc) * 0.3);
    state.cs = campaign;
}

// Either the payment option is itself a sale, or the active campaign forces one for this place in
// its row.
bool PiggyBankFeature::IsOnSale(const PiggyBank& piggy) {
    const PaymentPageOption* option = TryGetPaymentOption(piggy);
    if (option && option->IsSale()) return true;
    PiggyBankCampaign* campaign = ActiveCampaign();
    return campaign && campaign->IsForceSale(piggy.Ordinal());
}

// Coins move on when a newer campaign takes the place of the saved one.
void PiggyBankFeature::OnInitialized() {
    AbstractFeature::OnInitialized();
    PiggyBankCampaign* before = ActiveCampaign();
    const PiggyBank* saved = before ? before->TryGetPiggy(_numberOfPurchases) : nullptr;
    if (!saved) return;
    // Copied before TryUpdateCampaign(), so that whatever it does to the old campaign can't change
    // what is carried over.
    const std::int32_t coins = saved->Coins(), capacity = saved->Capacity();
    const DateTime first = before->FirstAddedCoinsTime, capped = before->CappedTime;
    PiggyBankCampaign* campaign = TryUpdateCampaign();
    PiggyBank* piggy = campaign ? campaign->TryGetPiggy(_numberOfPurchases) : nullptr;
    // If the campaign stays the same, its balance is already in place and must not be set again.
    if (!piggy || campaign == before) return;
    // The old capacity comes along with the coins, so a smaller new piggy doesn't cut what the
    // player has saved.
    piggy->SetBalance(coins, capacity);
    campaign->FirstAddedCoinsTime = first;
    campaign->CappedTime = capped;
}

}  // namespace Kestrova::Tillwick
