#pragma once

#include <optional>
#include <vector>

#include "features/api/impression_filter.h"
#include "features/api/product_feature.h"
#include "features/api/product_records.h"
#include "promotions/offers/promotion_events.h"
#include "store/api/payment_pages.h"
#include "store/api/promo_cooldown.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Tillwick {

// Field names are keys of the player's save.
struct MultiplePromotionOfferState {
    ENGINE_RECORD(MultiplePromotionOfferState)
    std::int32_t id = 0;
    std::int32_t sc = 0;  // times it was bought
    bool c = false;       // all of them
};
struct MultiplePromotionFeatureState {
    ENGINE_RECORD(MultiplePromotionFeatureState)
    std::int32_t pid = -1;  // the promotion that these belong to
    std::vector<MultiplePromotionOfferState> o;
    SkuBundle ow;  // what is free by now because he has paid for those before it
};

// What makes a promotion impossible to sell; such a one is left out.
std::vector<std::string> FaultsOf(const MultiplePromotionData& promotion);
std::vector<std::string> FaultsOf(const MultiplePromotionConfig& config);

// Offers that open one after another: once the player has had the first one as often as it can be had, the next one's turn
// has come. One promotion at a time, chosen by date and segments; once begun it stays the player's.
class MultiplePromotionFeature final
    : public AbstractFeature<MultiplePromotionConfig, MultiplePromotionFeatureState>,
      public IPurchaseConsumer {
public:
    static constexpr const char* VideoPlacement = "MultiplePromotion";

    MultiplePromotionFeature(FeatureContext& context, IPurchasingApi& purchasing, IPaymentPages& payments,
                             IPromoGlobalCooldownProvider& cooldown);
    ~MultiplePromotionFeature() override;

    // The one that runs for the player. It lives as long as the feature.
    const MultiplePromotionData* TryGetPromotion() const;
    engine::TimeSpan TimeLeft() const;

    int TimesBought(const MultiplePromotionOfferData& offer) const;
    bool IsClaimed(const MultiplePromotionOfferData& offer) const;
    int ClaimedCount() const;
    bool IsCompleted() const;
    // The first one that isn't claimed: only this one can be had. None when all are.
    const MultiplePromotionOfferData* CurrentOffer() const;
    // As it can be had now.
    OfferTerms TermsOf(const MultiplePromotionOfferData& offer) const;
    engine::Task<SkuBundle> BuyAsync(const MultiplePromotionOfferData& offer, OfferTerms terms,
                                     Tracking::FunnelPtr funnel);
    using AbstractFeature::Consume;
    bool Consume(const PurchaseResultPtr& result) override;

    // Whether it may open by itself at a moment that its settings name.
    bool TryTrigger(MultiplePromotionTrigger trigger);
    // The same for those that open at any return.
    bool MayOpen(const char* moment);
    // One offer or ad after a level is enough: then the way back to the farm has none.
    void NoteShownAfterLevel() { _isShownAfterLevel = true; }
    bool TakeShownAfterLevel() { return std::exchange(_isShownAfterLevel, false); }

    PromotionFacts Facts(Tracking::FunnelPtr funnel) const;
    OfferFacts Facts(const MultiplePromotionOfferData& offer, const OfferTerms& terms) const;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const MultiplePromotionConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<MultiplePromotionFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<MultiplePromotionFeatureState> GetFeatureState() override { return _progress; }
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    void SetReachedTaken() override;
    void OnUpdate() override;

private:
    void Select();
    void PreparePictures() const;
    void SaveOffer(const MultiplePromotionOfferData& offer);
    void ClaimLate(std::int32_t promotion, std::int32_t offer);
    // Free, and next in turn because he has paid for one before them.
    std::vector<const MultiplePromotionOfferData*> Unlocked() const;
    const MultiplePromotionOfferState* StateOf(const MultiplePromotionOfferData& offer) const;
    bool IsBegun(const MultiplePromotionData& promotion) const {
        return _progress.pid == promotion.Id && !_progress.o.empty();
    }

    IPurchasingApi& _purchasing;
    IPaymentPages& _payments;
    IPromoGlobalCooldownProvider& _cooldown;
    std::vector<MultiplePromotionData> _promotions;  // without the impossible ones
    const MultiplePromotionData* _selected = nullptr;
    MultiplePromotionFeatureState _progress;
    Filters::ImpressionFilter _impressions;
    int _levelsCompleted = 0;  // since it last opened at a trigger
    int _levelAtStart = 0;
    bool _isShownAfterLevel = false;
    engine::Subscription _levelCompleted, _interstitial;
};

}  // namespace Kestrova::Tillwick
