/*
 * Holds the data and the interface of a timed shop with several slots, each of which goes through
 * its own chain of offers. The configuration's slots become the campaign's slots in the same
 * order, and the saved state relies on that order. The view gets the campaign from TryGetShop,
 * shows the current offer of each slot with TermsOf and buys through BuyAsync, passing campaign
 * and slot by reference.
 */
#pragma once

#include <vector>

#include "features/api/feature_campaigns.h"
#include "promotions/api/rolling_shop.h"
#include "promotions/rolling/rolling_offers.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

struct RollingShopSlotDto {
    ENGINE_RECORD(RollingShopSlotDto)
    std::int32_t id = 0;
    std::vector<RollingOfferDto> offers;
};
struct RollingShopOfferCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(RollingShopOfferCampaignDto, Features::FeatureCampaignDto)
    std::string bi;    // address of the picture behind it
    bool sht = false;  // says how long it stays
    // The order counts: the view puts the first slot on the first shelf, and the save matches its
    // numbers to slots by position.
    std::vector<RollingShopSlotDto> slots;
};
struct RollingShopOfferConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(RollingShopOfferConfig, Features::FeatureConfig)
    std::vector<RollingShopOfferCampaignDto> c;
};
std::vector<std::string> FaultsOf(const RollingShopOfferConfig& config);

// Field names are keys of the player's save.
struct RollingShopCampaignState : Features::FeatureCampaignState {
    // One number per slot and in the same order, added to what the base state keeps.
    ENGINE_RECORD_OF(RollingShopCampaignState, Features::FeatureCampaignState)
    std::vector<std::int32_t> cao;  // the current offer of each slot
};
struct RollingShopFeatureState {
    ENGINE_RECORD(RollingShopFeatureState)
    std::optional<RollingShopCampaignState> c;
};

// Pairs a chain with the id by which payments and events name it. The id is not its index in the
// list.
struct RollingShopSlot {
    std::int32_t Id = 0;
    RollingOffers Offers;
};

// One run of the shop. The slots are created with it, and afterwards only the position in their
// chains changes.
class RollingShopCampaign final
    : public Features::FeatureCampaign<RollingShopOfferCampaignDto, RollingShopCampaignState> {
public:
    RollingShopCampaign(Features::IFeatureCampaignContext& feature, const RollingShopOfferCampaignDto& config)
        : FeatureCampaign(feature, config), _backgroundUrl(config.bi), _showTimer(config.sht) {
        for (const RollingShopSlotDto& slot : config.slots)
            _slots.push_back({slot.id, RollingOffers(slot.offers)});
    }

    const std::string& BackgroundUrl() const { return _backgroundUrl; }
    bool ShowTimer() const { return _showTimer; }
    std::vector<RollingShopSlot>& Slots() { return _slots; }
    // Null if no slot has this id, which can happen when a payment arrives after the configuration
    // has changed.
    RollingShopSlot* TryGetSlotById(std::int32_t id);

protected:
    // Every slot goes back together; none keeps its place in the chain.
    void OnReset() override {
        for (RollingShopSlot& slot : _slots) slot.Offers.Reset();
    }
    void Serialize(RollingShopCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const RollingShopCampaignState& state) override;

private:
    const std::string _backgroundUrl;
    const bool _showTimer;
    // Filled in the constructor and not to be resized later: purchases hold a reference to a slot
    // while they wait for the payment.
    std::vector<RollingShopSlot> _slots;
};

// A few shelves at the head of the store. On each stands one offer; when it is taken, the next one comes.
class RollingShopFeature final
    : public Features::AbstractFeature<RollingShopOfferConfig, RollingShopFeatureState, RollingShopCampaign>,
      public IRollingShopFeature {
public:
    // Used both for working out the terms of an offer and for the sale itself, so the two speak of
    // the same place for videos.
    static constexpr const char* VideoPlacement = "RollingShop";

    // The services are kept as references and have to outlive the feature.
    RollingShopFeature(Features::FeatureContext& context, IPurchasingApi& purchasing,
                       IPaymentPages& payments);

    // Offered through the interface, so other code can ask without knowing campaigns or slots.
    bool HasFreeOffer() const override;
    // None once its time is up.
    RollingShopCampaign* TryGetShop();
    OfferTerms TermsOf(const RollingOfferDto& offer) const;
    // The current offer of a slot; the next one takes its place.
    engine::Task<SkuBundle> BuyAsync(RollingShopCampaign& campaign, RollingShopSlot& slot, OfferTerms terms,
                                     Tracking::FunnelPtr funnel);

protected:
    // Throws if the content can't be added to the inventory, and so leaves the purchase
    // unfinished.
    void OnPurchase(const Purchasing::PurchaseResultPtr& result) override;
    engine::Task<void> FetchAsync(std::optional<RollingShopFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<RollingShopFeatureState> GetSerializableState() override;
    // The campaign part is all that this state holds, so it is passed on as it is.
    std::optional<RollingShopCampaignState> TryDeserializeCampaign(
        const RollingShopFeatureState& state) override {
        return state.c;
    }
    // Reads just the campaign's id from the text of a save. A text that gives no state, or a state
    // without a campaign, ends in a default SavedCampaign.
    Features::SavedCampaign CampaignIn(const std::string& state) override {
        const auto saved = ParseState<RollingShopFeatureState>(state);
        return saved && saved->c ? Saved(saved->c->cid) : Features::SavedCampaign();
    }
    std::unique_ptr<RollingShopCampaign> CreateCampaign(const RollingShopOfferCampaignDto& config) override;

private:
    // The player has what was in it: the next one comes.
    void Collected(const RollingShopCampaign& campaign, RollingShopSlot& slot, std::int32_t offer,
                   const OfferTerms& terms, const Tracking::FunnelPtr& funnel);

    IPurchasingApi& _purchasing;
    IPaymentPages& _payments;
};

}  // namespace Kestrova::Tillwick
