#pragma once

#include "engine/base/event.h"
#include "features/api/feature_triggers.h"

namespace Kestrova {
class IPlayer;
class PlayerInventory;
}  // namespace Kestrova

// Moments at which an offer comes in handy.

namespace Kestrova::Tillwick {

// Once the player has reached a level, in a run that began below it.
class AfterLevelTrigger final : public Features::FeatureTrigger {
public:
    AfterLevelTrigger(const Features::FeatureTriggerDto& config, const IPlayer& player);
    bool WillUpdate() const override;
    bool TryUpdate() override { return WillUpdate(); }

private:
    const IPlayer& _player;
    const std::int32_t _targetLevel;
    const bool _isActive;
};

// Each so-manieth time.
class CountTrigger final : public Features::FeatureTrigger {
public:
    explicit CountTrigger(const Features::FeatureTriggerDto& config)
        : FeatureTrigger(config.id), _count(config.xi) {}
    bool WillUpdate() const override { return _counter + 1 >= _count; }
    bool TryUpdate() override {
        const bool fires = WillUpdate();
        _counter = fires ? 0 : _counter + 1;
        return fires;
    }

private:
    const std::int32_t _count;
    std::int32_t _counter = 0;
};

// When an item of which the player had enough runs low. Enough is what he had at his last award.
class LessSkuAmountTrigger final : public Features::FeatureTrigger {
public:
    LessSkuAmountTrigger(const Features::FeatureTriggerDto& config, PlayerInventory& inventory);
    bool WillUpdate() const override;
    bool TryUpdate() override { return WillUpdate(); }

private:
    std::int64_t Balance() const;

    const PlayerInventory& _inventory;
    const std::int32_t _amount, _sku;
    bool _isActive = false;
    engine::Subscription _awarded;
};

}  // namespace Kestrova::Tillwick
