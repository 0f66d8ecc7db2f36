#pragma once

#include "features/api/product_feature.h"
#include "player/api/player_inventory.h"
#include "seasonal/api/pipkins_pass.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Analytics {
class IAnalyticsProvider;
}

namespace Kestrova::Tillwick {

struct PipkinsPassFeatureState {
    ENGINE_RECORD(PipkinsPassFeatureState)
    bool active = false;
    bool next = false;  // he has one for the next quest, too
};

// The pass of the seasonal quest: who has it gets a second reward from each level of the track. It is bought, or comes
// as an item, and ends with the quest.
class PipkinsPassFeature final : public AbstractFeature<NoRecord, PipkinsPassFeatureState>,
                                 public IPipkinsPassFeature,
                                 public IPurchaseConsumer {
public:
    PipkinsPassFeature(FeatureContext& context, IPurchasingApi& purchasing, IPaymentPages& payments,
                       Analytics::IAnalyticsProvider* analytics);
    ~PipkinsPassFeature() override;

    bool IsPass() const override { return _isActive; }
    // As a quest that has come back had left it.
    void SetPass(bool isPass);
    // Another quest begins, and the pass of the last one ends.
    void BeginQuest();
    // What the player can buy; none when there is nothing for him.
    const IPaymentPageOption* TryGetOption() const;
    using AbstractFeature::Consume;
    bool Consume(const PurchaseResultPtr& result) override;
    bool IsOwned() const override { return _isActive; }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const NoRecord> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<PipkinsPassFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<PipkinsPassFeatureState> GetFeatureState() override;

private:
    void GiveToTeam(const PurchaseResult& result) const;

    IPurchasingApi& _purchasing;
    IPaymentPages& _payments;
    Analytics::IAnalyticsProvider* _analytics;
    engine::Subscription _itemAwarded;
    bool _isActive = false, _hasNext = false;
};

}  // namespace Kestrova::Tillwick
