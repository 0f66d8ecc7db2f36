/*
 * Holds the data and the interface of a timed promotion whose offers are taken one after another.
 * The configuration record becomes a campaign object that joins a trigger with a chain of offers,
 * and the state records carry its position and the list of seen campaigns through the player's
 * save. A caller first gets the campaign from the feature, then asks for the terms of an offer,
 * and hands both back to buy it.
 */
#pragma once

#include <set>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "promotions/offers/promotion_trigger.h"
#include "promotions/rolling/rolling_offers.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

// The address of the header picture, which the campaign reads as h, isn't declared here but comes
// with the base.
struct RollingPuzzleOfferCampaignDto : TriggeredCampaignDto {
    ENGINE_RECORD_OF(RollingPuzzleOfferCampaignDto, TriggeredCampaignDto)
    bool sil = false;  // with a button on the farm
    // When it is empty, the button keeps the picture it already has.
    std::string li;    // and the address of its picture
    std::vector<RollingOfferDto> offers;
};
struct RollingPuzzleOfferConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(RollingPuzzleOfferConfig, Features::FeatureConfig)
    std::vector<RollingPuzzleOfferCampaignDto> c;
};
std::vector<std::string> FaultsOf(const RollingPuzzleOfferConfig& config);

// Field names are keys of the player's save.
struct RollingPuzzleCampaignState : TriggeredCampaignState {
    ENGINE_RECORD_OF(RollingPuzzleCampaignState, TriggeredCampaignState)
    std::int32_t fao = 0;  // the current offer
};
struct RollingPuzzleFeatureState {
    ENGINE_RECORD(RollingPuzzleFeatureState)
    std::optional<RollingPuzzleCampaignState> c;
    // A plain list for the save; in memory the feature keeps such numbers in a set.
    std::vector<std::int32_t> cps;  // campaigns that the player has seen
};

// One run of the promotion. It takes its flag and addresses from the configuration when it is
// built, and the parts that change while it runs are the trigger and the chain.
class RollingPuzzleCampaign final
    : public Features::FeatureCampaign<RollingPuzzleOfferCampaignDto, RollingPuzzleCampaignState> {
public:
    RollingPuzzleCampaign(Features::IFeatureCampaignContext& feature,
                          const RollingPuzzleOfferCampaignDto& config, const IPlayer& player)
        : FeatureCampaign(feature, config),
          _showLobbyIcon(config.sil),
          _lobbyIconUrl(config.li),
          _headerUrl(config.h),
          _trigger(config, player),
          _offers(config.offers) {}

    bool ShowLobbyIcon() const { return _showLobbyIcon; }
    const std::string& LobbyIconUrl() const { return _lobbyIconUrl; }
    const std::string& HeaderUrl() const { return _headerUrl; }
    PromotionTrigger& Trigger() { return _trigger; }
    RollingOffers& Offers() { return _offers; }
    // Lets code that has only a const campaign, such as an event about it, read the chain without
    // being able to move it.
    const RollingOffers& Offers() const { return _offers; }

protected:
    // Trigger and chain start over together, so a campaign that is reset doesn't go on from an old
    // offer.
    void OnReset() override {
        _trigger.Reset();
        _offers.Reset();
    }
    void Serialize(RollingPuzzleCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const RollingPuzzleCampaignState& state) override;

private:
    // Being const, these can't follow a later configuration: new values need a new campaign
    // object. They also rule out assigning one campaign to another.
    const bool _showLobbyIcon;
    const std::string _lobbyIconUrl, _headerUrl;
    PromotionTrigger _trigger;
    RollingOffers _offers;
};

// A chain of offers without an end, of which the first can be had.
class RollingPuzzleFeature final
    : public Features::AbstractFeature<RollingPuzzleOfferConfig, RollingPuzzleFeatureState,
                                       RollingPuzzleCampaign> {
public:
    // The popup hands this to the sale as the place where a video is watched.
    static constexpr const char* VideoPlacement = "RollingPuzzle";

    RollingPuzzleFeature(Features::FeatureContext& context, IPurchasingApi& purchasing,
                         IPaymentPages& payments, IPromoGlobalCooldownProvider& cooldown);

    // None once its time is up.
    RollingPuzzleCampaign* TryGetPromotion();
    // A true result is what lets the popup's action be created for this moment.
    bool TryTrigger(ThreePartedPromotionTrigger moment, const std::string* text);
    // The answer can change between two calls for the same offer, for example when the day's
    // videos run out. Ask again before selling and compare the kind with the one on the panel.
    OfferTerms TermsOf(const RollingOfferDto& offer) const;
    // The current offer; the next one takes its place.
    engine::Task<SkuBundle> BuyAsync(RollingPuzzleCampaign& campaign, OfferTerms terms,
                                     Tracking::FunnelPtr funnel);
    // The flag tells a popup opened from the lobby button from one that a trigger opened.
    void SendPopupShown(const RollingPuzzleCampaign& campaign, bool fromLobbyIcon,
                        const Tracking::FunnelPtr& funnel);

protected:
    void OnPurchase(const Purchasing::PurchaseResultPtr& result) override;
    engine::Task<void> FetchAsync(std::optional<RollingPuzzleFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<RollingPuzzleFeatureState> GetSerializableState() override;
    // Gets the whole feature state and not just its campaign part, so the list of seen campaigns
    // is within reach too.
    std::optional<RollingPuzzleCampaignState> TryDeserializeCampaign(
        const RollingPuzzleFeatureState& state) override;
    // Works on the raw text of a save and takes no more than the campaign's id from it, without
    // building a campaign.
    Features::SavedCampaign CampaignIn(const std::string& state) override {
        const auto saved = ParseState<RollingPuzzleFeatureState>(state);
        // Either step can come up empty: the text may give no state, and a state may have no
        // campaign. Both end in a default SavedCampaign.
        return saved && saved->c ? Saved(saved->c->cid) : Features::SavedCampaign();
    }
    std::unique_ptr<RollingPuzzleCampaign> CreateCampaign(
        const RollingPuzzleOfferCampaignDto& config) override;

private:
    // The player has what was in it: the next one comes.
    void Collected(RollingPuzzleCampaign& campaign, std::int32_t offer, const OfferTerms& terms,
                   const Tracking::FunnelPtr& funnel);

    // These three are references that the feature doesn't own, so what they refer to has to
    // outlive it.
    IPurchasingApi& _purchasing;
    IPaymentPages& _payments;
    IPromoGlobalCooldownProvider& _cooldown;
    // As a set it holds a campaign once, however often its number is added.
    std::set<std::int32_t> _seen;
};

}  // namespace Kestrova::Tillwick
