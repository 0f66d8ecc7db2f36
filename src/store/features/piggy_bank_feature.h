#pragma once

#include <algorithm>
#include <utility>

#include "core/api/analytics_event.h"
#include "features/api/app_info.h"
#include "features/api/feature_campaigns.h"
#include "player/api/payments.h"
#include "store/api/piggy_bank.h"
#include "store/api/purchasing_api.h"
#include "store/features/store_config.h"

namespace Kestrova::Tillwick {

class PaymentPageCollection;
class PaymentPageOption;
class PiggyBankCampaign;
class PiggyBankFeature;

struct PiggyBankCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(PiggyBankCampaignState, Features::FeatureCampaignState)
    std::int64_t st = 0, et = 0;  // when the first coins came in, and when it was full, in Unix seconds
    std::int32_t c = 0, cc = 0;   // coins and capacity of the present piggy
};
struct PiggyBankState {
    ENGINE_RECORD(PiggyBankState)
    std::int32_t npp = 0;  // piggies broken so far
    std::optional<PiggyBankCampaignState> cs;
    // As earlier versions saved it.
    std::vector<std::string> w;
    std::int64_t st = 0, et = 0;
    std::int32_t cc = 0, wc = 0;
};

// Collects coins for each level, up to its capacity. To get them out the player buys it.
class PiggyBank final {
public:
    PiggyBank(PiggyBankCampaign& campaign, std::int32_t ordinal, const PiggyBankDto& config);

    std::int32_t Ordinal() const { return _ordinal; }
    std::int32_t Capacity() const { return _capacity; }
    std::int32_t Coins() const { return _coins; }
    std::int32_t LastSeenCoins() const { return _lastSeenCoins; }
    std::int32_t CoinsPerLevel() const { return _config.cl; }
    std::int32_t PaymentOption() const { return _config.ppo; }  // a group
    const SkuBundle& Reward() const { return _config.r; }       // beside the coins
    // That, and so many coins.
    SkuBundle Content(std::int32_t coins) const;
    bool IsFull() const { return _coins >= _capacity; }
    // With fewer it isn't worth its price.
    std::int32_t CoinsToBeBought() const { return std::min(_config.bc, _capacity); }
    bool CanBeBought() const { return _coins >= CoinsToBeBought(); }
    // Full, and the player hasn't been told.
    bool HasJustFilled() const { return IsFull() && !_isFullShown; }
    void SetFullShown() { _isFullShown = IsFull(); }

    void AddCoins(std::int32_t coins, const Tracking::FunnelPtr& funnel);
    void SetBalanceViewed() { _lastSeenCoins = _coins; }
    void Reset() {
        _coins = _lastSeenCoins = _config.sc;
        _isFullShown = false;
    }
    // As it was saved.
    void SetBalance(std::int32_t coins, std::int32_t capacity);

private:
    PiggyBankCampaign& _campaign;
    const std::int32_t _ordinal;
    const PiggyBankDto _config;
    std::int32_t _capacity, _coins, _lastSeenCoins;
    bool _isFullShown = false;
};

// A row of piggies. The next one comes when one has been broken; the last one comes again and again.
class PiggyBankCampaign final
    : public Features::FeatureCampaign<PiggyBankCampaignDto, PiggyBankCampaignState> {
public:
    PiggyBankCampaign(PiggyBankFeature& feature, const PiggyBankCampaignDto& config);

    const std::vector<std::unique_ptr<PiggyBank>>& Piggies() const { return _piggies; }
    // None when there are no piggies at all.
    PiggyBank* TryGetPiggy(std::int32_t ordinal) const;
    // Shown as a sale, whatever the price is.
    bool IsForceSale(std::int32_t ordinal);

    engine::DateTime FirstAddedCoinsTime, CappedTime;  // DateTime::min() for not yet

private:
    friend class PiggyBank;
    void OnCoinsAdded(PiggyBank& piggy, std::int32_t coins, const Tracking::FunnelPtr& funnel);
    void OnReset() override;
    void Serialize(PiggyBankCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const PiggyBankCampaignState& state) override;

    PiggyBankFeature& _feature;
    std::vector<std::unique_ptr<PiggyBank>> _piggies;
};

struct PiggyBankCoinsAddedMessage final : Messaging::Message {
    PiggyBankCoinsAddedMessage(const PiggyBank& piggy, std::int32_t coinsAdded, Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Piggy(&piggy), CoinsAdded(coinsAdded) {}
    const PiggyBank* const Piggy;
    const std::int32_t CoinsAdded;
};

class PiggyBankFeature final
    : public Features::AbstractFeature<PiggyBankConfig, PiggyBankState, PiggyBankCampaign>,
      public IPiggyBankFeature {
public:
    PiggyBankFeature(Features::FeatureContext& context, PaymentPageCollection& payments,
                     IPurchasingApi& purchasing, Analytics::IAnalyticsProvider* analytics);

    // The one that collects at the moment.
    PiggyBank* TryGetPiggy();
    int NumberOfPurchases() const override { return _numberOfPurchases; }
    ActionPtr CreateOpenAction(const Placement* placement, Tracking::FunnelPtr funnel) override;
    // With an item that the player has won.
    bool CanBreakForFree() const { return Inventory().Contains(SkuId::Piggy); }
    // What was in it, which the player has then; nothing when he has no such item.
    SkuBundle BreakForFree(const Tracking::FunnelPtr& funnel);
    const PaymentPageOption* TryGetPaymentOption(const PiggyBank& piggy) const;
    engine::Task<PurchaseResultPtr> PurchaseAsync(const PiggyBank& piggy, Tracking::FunnelPtr funnel);

    bool PiggyIntroShown();
    void SetPiggyIntroShown();
    bool OpenPopupAfterFilledEnabled() { return Data().GetBool("show_popup_when_filled"); }
    // Whose players see the piggy in levels; and whether all see it when a level is won.
    std::string WordGameButtonEnabled() { return Data().GetString("word_game_button_enabled"); }
    bool LevelCompletedButtonEnabled() { return Data().GetBool("eol_button_enabled"); }
    // Whether a level's coins found no room since the last call, in a piggy that the player has seen full.
    bool TakeOverflow() { return std::exchange(_hasOverflown, false); }
    // By its price, or because the campaign says so.
    bool IsOnSale(const PiggyBank& piggy);

protected:
    void OnPurchase(const Purchasing::PurchaseResultPtr& result) override;
    void OnInitialized() override;
    std::optional<PiggyBankState> GetSerializableState() override;
    engine::Task<void> FetchAsync(std::optional<PiggyBankState> state, engine::CancelToken token) override;
    std::unique_ptr<PiggyBankCampaign> CreateCampaign(const PiggyBankCampaignDto& config) override {
        return std::make_unique<PiggyBankCampaign>(*this, config);
    }
    std::optional<PiggyBankCampaignState> TryDeserializeCampaign(const PiggyBankState& state) override {
        return state.cs && state.cs->cid >= 1 ? state.cs : std::nullopt;
    }

private:
    friend class PiggyBankCampaign;
    // False when it couldn't be handed out.
    bool TryReward(const PiggyBankCampaign* campaign, const PiggyBank* piggy, const SkuBundle& reward,
                   const Tracking::FunnelPtr& funnel, const Purchasing::PurchaseResult* purchase);
    // Of the piggy that is sold there.
    std::int32_t CapacityFor(std::int32_t paymentOption) const;
    // To the next piggy.
    void Advance(PiggyBankCampaign& broken);
    void Migrate(PiggyBankState& state);
    void AddLevelCoins(const Tracking::FunnelPtr& funnel);

    PaymentPageCollection& _payments;
    IPurchasingApi& _purchasing;
    Analytics::IAnalyticsProvider* _analytics;
    std::int32_t _numberOfPurchases = 0;
    bool _hasOverflown = false;
    engine::Subscription _levelCompleted;
};

}  // namespace Kestrova::Tillwick
