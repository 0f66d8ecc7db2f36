/*
 * Takes items and jump rules from the configuration and answers lookups from them. InitializeAsync
 * fills the map and the rules; GetItem and GetMaxJumps only read them.
 */
#include "seasonal/quest/collectable_items_feature.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(CollectableItem) {
    FIELD(id);
    FIELD(item_name);
    FIELD(image_url);
    FIELD(lobby_image_url);
}
ENGINE_DESCRIBE(CollectableItemRule) {
    FIELD(id);
    FIELD(level_words);
    FIELD(change_pos_count);
}
ENGINE_DESCRIBE(InGameCollectableItemConfig) {
    FIELD(items);
    FIELD(rules);
    MARK("tag", "inGameCollectableItems");
}

InGameCollectableItemsFeature::InGameCollectableItemsFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("InGameCollectableItemsFeature")) {}

engine::Task<void> InGameCollectableItemsFeature::InitializeAsync(
    std::shared_ptr<const InGameCollectableItemConfig> config, engine::CancelToken) {
    if (config) {
        // The first item with an id stays, later ones with the same id are passed over.
        for (const CollectableItem& item : config->items) _items.try_emplace(item.id, item);
        _rules = config->rules;
    }
    return engine::doneTask();
}

const CollectableItem* InGameCollectableItemsFeature::GetItem(int id) const {
    const auto found = _items.find(id);
    // While disabled, the feature answers as if it knew no item. The pointer leads into the map
    // and is good as long as the entry is.
    return found != _items.end() && IsInitializedAndEnabled() ? &found->second : nullptr;
}

std::optional<int> InGameCollectableItemsFeature::GetMaxJumps(int group, int words) const {
    const auto rule = std::ranges::find_if(_rules, [&](const CollectableItemRule& each) {
        // Both numbers must match exactly: a rule for group 2 and 5 words says nothing about 6
        // words.
        return each.id == group && each.level_words == words;
    });
    return rule == _rules.end() ? std::nullopt : std::optional(rule->change_pos_count);
}

}  // namespace Kestrova::Tillwick
