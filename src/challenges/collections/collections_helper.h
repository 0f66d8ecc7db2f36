#pragma once

#include "challenges/collections/collection_events_feature.h"
#include "host/api/placement_collection.h"
#include "player/api/player_inventory.h"

namespace Kestrova::Tillwick::Presentation {

// Items of an event that come with rewards go to the event; without one, coins take their place.
class CollectionsHelper final : public engine::Object {
public:
    CollectionsHelper(PlacementCollection& placements, PlayerInventory& inventory,
                      Collectables::TlqCollectionEventsFeature& events);
    ~CollectionsHelper() override;

private:
    engine::Subscription _items, _begin;
};

}  // namespace Kestrova::Tillwick::Presentation
