/*
 * Decides whether a level has been reached or an item has run low, by comparing the player's
 * present values with the configured ones.
 */
#include "store/features/offer_triggers.h"

#include "player/api/player_inventory.h"

namespace Kestrova::Tillwick {

AfterLevelTrigger::AfterLevelTrigger(const Features::FeatureTriggerDto& config, const IPlayer& player)
    : FeatureTrigger(config.id),
      _player(player),
      _targetLevel(config.xi),
      _isActive(player.Level() < config.xi) {}

bool AfterLevelTrigger::WillUpdate() const {
    return _isActive && _player.Level() >= _targetLevel;
}

LessSkuAmountTrigger::LessSkuAmountTrigger(const Features::FeatureTriggerDto& config,
                                           PlayerInventory& inventory)
    : FeatureTrigger(config.id), _inventory(inventory), _amount(config.xi), _sku(config.yi) {
    // Only an award arms or disarms it. With _amount 10, an award that leaves 12 arms it and
    // spending down to 9 makes WillUpdate() true; an award that leaves 9 disarms it.
    _awarded = inventory.ItemAwarded.subscribe(
        [this](const SkuItemAwardedEventArgs&) { _isActive = Balance() >= _amount; });
}

std::int64_t LessSkuAmountTrigger::Balance() const {
    return _inventory.GetSkuAmount(static_cast<SkuId>(_sku));
}

bool LessSkuAmountTrigger::WillUpdate() const {
    return _isActive && Balance() < _amount;
}

}  // namespace Kestrova::Tillwick
