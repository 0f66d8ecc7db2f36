/*
 * Adds a configured bundle to the inventory in a player's first run, and chooses a gift by the
 * player's segments, which is only stored here, not added. The gift needs InitializeAsync before
 * FetchAsync, because the fetch searches the items kept there.
 */
#include "gifts/welcome/welcome_features.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "player/api/player2.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(WelcomeBonusConfig) {
    FIELD(bonus);
    MARK("tag", "welcome_bonus");
}

ENGINE_DESCRIBE(WelcomeBackGiftConfigItem) {
    FIELD(segment);
    FIELD(reward);
}
ENGINE_DESCRIBE(WelcomeBackGiftConfig) {
    FIELD(items);
    MARK("tag", "welcome_back");
}

WelcomeBonusFeature::WelcomeBonusFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("WelcomeBonusFeature")) {}

engine::Task<void> WelcomeBonusFeature::InitializeAsync(std::shared_ptr<const WelcomeBonusConfig> config,
                                                        engine::CancelToken) {
    // Without a config, or in a later run, the bonus stays empty and nothing is added.
    if (!config || !Player().IsFirstRun()) co_return;
    _bonus = config->bonus;
    Inventory().Add(_bonus, {Tag(), Tag(), CreateFunnel({}, "first_run")},
                    static_cast<std::int32_t>(Marrowtap::PopupID::welcome_back_gift));
}

WelcomeBackGiftFeature::WelcomeBackGiftFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("WelcomeBackGiftFeature")) {}

engine::Task<void> WelcomeBackGiftFeature::InitializeAsync(
    std::shared_ptr<const WelcomeBackGiftConfig> config, engine::CancelToken) {
    _items = config ? config->items : std::vector<WelcomeBackGiftConfigItem>();
    co_return;
}

engine::Task<void> WelcomeBackGiftFeature::FetchAsync(std::optional<NoRecord>, engine::CancelToken) {
    // Cleared before the early exits, so that a reward from an earlier fetch doesn't outlive its
    // match.
    _reward = {};
    if (_items.empty()) co_return;
    // The order of the segments decides, not that of the items: with segments 7, 3 and items for
    // 3, 7, the reward for 7 is taken.
    for (const Segments::SegmentPtr& segment : Context().SegmentQueryable.Query()->Members()) {
        const auto item = std::ranges::find(_items, segment->Id(), &WelcomeBackGiftConfigItem::segment);
        if (item == _items.end()) continue;
        _reward = item->reward;
        co_return;
    }
}

}  // namespace Kestrova::Tillwick
