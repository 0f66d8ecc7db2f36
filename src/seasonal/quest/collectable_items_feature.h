#pragma once

#include <map>
#include <optional>
#include <vector>

#include "features/api/product_feature.h"
#include "puzzle/api/collectable_item.h"

namespace Kestrova::Tillwick {

struct CollectableItemRule {
    ENGINE_RECORD(CollectableItemRule)
    int id = 0;                // the group that the rule belongs to
    int level_words = 0;       // on boards with so many words,
    int change_pos_count = 0;  // an item may jump so often
};
struct InGameCollectableItemConfig : Data::StructuredData {
    ENGINE_RECORD_OF(InGameCollectableItemConfig, Data::StructuredData)
    std::vector<CollectableItem> items;
    std::vector<CollectableItemRule> rules;
};

// What seasonal quests let the player look for, and how often an item runs away from him.
class InGameCollectableItemsFeature final : public AbstractFeature<InGameCollectableItemConfig, NoRecord> {
public:
    explicit InGameCollectableItemsFeature(FeatureContext& context);

    // None when it is unknown, or the player has none of this.
    const CollectableItem* GetItem(int id) const;
    // None on a board that no rule knows.
    std::optional<int> GetMaxJumps(int group, int words) const;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const InGameCollectableItemConfig> config,
                                       engine::CancelToken token) override;

private:
    std::map<int, CollectableItem> _items;
    std::vector<CollectableItemRule> _rules;
};

}  // namespace Kestrova::Tillwick
