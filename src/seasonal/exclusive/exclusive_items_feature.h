#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "core/api/primitives.h"
#include "engine/base/datetime.h"
#include "features/api/feature_config.h"
#include "features/api/product_feature.h"
#include "host/api/placement_collection.h"
#include "player/api/player_inventory.h"
#include "player/api/sku_bundle.h"

// Things for the farm that can be had for a limited time. They belong to collections, and these consist of sets; a full set
// pays, and so does a full collection.

namespace Kestrova::Tillwick {

struct ExclusiveItemDto {
    ENGINE_RECORD(ExclusiveItemDto)
    std::int32_t id = 0;
    std::string n;    // also the name of its place on the farm
    std::string img;  // address of its picture
    std::string a;    // or the key of one that ships with the game
    std::int32_t stc = 0;
};
struct ExclusiveItemSetRewardDto {
    ENGINE_RECORD(ExclusiveItemSetRewardDto)
    std::int32_t sic = 0;  // how many of the items belong to the set
    SkuBundle r;
};
struct ExclusiveItemCollectionDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(ExclusiveItemCollectionDto, Features::FeatureCampaignDto)
    std::int64_t edp = 0;           // until when its items can be had
    std::vector<std::int32_t> ids;  // in which order they are given
    bool ce = false;                // the camera shows it at the first start of a day
    std::vector<std::int32_t> cs;   // to players in all of these segments
    std::int32_t tat = 0;
    float tas = 0, tds = 0;
    SkuBundle r;
    std::vector<ExclusiveItemSetRewardDto> sr;
    std::vector<ExclusiveItemDto> items;
    std::int32_t inapp = 0;
};
struct ExclusiveItemConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(ExclusiveItemConfig, Features::FeatureConfig)
    std::vector<ExclusiveItemCollectionDto> c;
};
struct ExclusiveItemsFeatureState {
    ENGINE_RECORD(ExclusiveItemsFeatureState)
    std::vector<std::int32_t> ei;
};

class ExclusiveItemsFeature;
class ExclusiveItemCollection;

class ExclusiveItem final {
public:
    ExclusiveItem(const ExclusiveItemCollection& collection, const ExclusiveItemDto& config)
        : _collection(&collection), _config(config) {}

    std::int32_t Id() const { return _config.id; }
    const std::string& Name() const { return _config.n; }
    const std::string& ImageUrl() const { return _config.img; }
    const std::string& Picture() const { return _config.a; }
    const ExclusiveItemCollection& Collection() const { return *_collection; }
    bool IsBought() const;

    bool Locked = false;  // the player is still to see how it appears on the farm

private:
    const ExclusiveItemCollection* _collection;
    ExclusiveItemDto _config;
};

struct ExclusiveItemsSet {
    int Index = 0;
    std::span<const ExclusiveItem> Items;
    SkuBundle Reward;

    int Count() const { return static_cast<int>(Items.size()); }
    int ProgressInt() const;
    bool IsCompleted() const { return ProgressInt() == Count(); }
};

class ExclusiveItemCollection final {
public:
    // An error when the sets have more items than the collection.
    ExclusiveItemCollection(const ExclusiveItemsFeature& feature, const ExclusiveItemCollectionDto& config);
    ExclusiveItemCollection(const ExclusiveItemCollection&) = delete;

    std::int32_t Id() const { return _config.id; }
    const std::string& Name() const { return _config.n; }
    const std::vector<std::int32_t>& ItemsDistributionSequence() const { return _config.ids; }
    const SkuBundle& Reward() const { return _config.r; }
    int InfoMessage() const { return _config.inapp; }
    // Its name appears so often while the player looks at its place, and how long it stays and stays away, in seconds.
    int TitleAppearTimes() const { return _config.tat; }
    float TitleAppearSec() const { return _config.tas; }
    float TitleDelaySec() const { return _config.tds; }
    std::vector<ExclusiveItem>& Items() { return _items; }
    const std::vector<ExclusiveItem>& Items() const { return _items; }
    const std::vector<ExclusiveItemsSet>& ItemsSets() const { return _sets; }
    const ExclusiveItemsSet* TryGetSetByIndex(int index) const;
    const ExclusiveItemsSet* TryGetSetOf(const ExclusiveItem& item) const;

    bool IsActive() const;
    bool CanPurchase() const;
    bool IsCameraRollEnabledInSegment() const;
    bool IsAnyItemBought() const { return ProgressInt() > 0; }
    bool IsCompleted() const { return ProgressInt() == Count(); }
    // One more can be given.
    bool IsOpen() const { return IsActive() && !IsCompleted() && CanPurchase(); }
    int ProgressInt() const;
    int Count() const { return static_cast<int>(_items.size()); }
    Primitives::IntProgress Progress() const { return {ProgressInt(), Count()}; }
    engine::TimeSpan TimeLeft() const;
    // Answers whether its activity has changed since the last time.
    bool Update();

private:
    friend class ExclusiveItem;

    const ExclusiveItemsFeature& _feature;
    const ExclusiveItemCollectionDto _config;
    std::vector<ExclusiveItem> _items;
    std::vector<ExclusiveItemsSet> _sets;
    bool _active = false;
};

struct ExclusiveSetCompletedArgs {
    std::int32_t CollectionId = 0;
    int SetIndex = 0;
};

class ExclusiveItemsFeature final : public AbstractFeature<ExclusiveItemConfig, ExclusiveItemsFeatureState> {
public:
    // In rewards, it stands for the next item that the player hasn't got.
    static constexpr std::int64_t DEFAULT_EXCLUSIVE_ITEM_ID = 100000;

    ExclusiveItemsFeature(FeatureContext& context, PlacementCollection& placements);
    ~ExclusiveItemsFeature() override;

    bool IsExclusiveItemAvailable(std::int32_t id) const { return _availableExclusiveItems.contains(id); }
    const std::vector<std::unique_ptr<ExclusiveItemCollection>>& Collections() const { return _collections; }
    ExclusiveItemCollection* TryGetExclusiveItemCollection(std::int32_t id) const;
    ExclusiveItemCollection* GetExclusiveCollection(const std::string& name) const;
    ExclusiveItem* TryGetExclusiveItem(std::int32_t id) const;
    const ExclusiveItemCollection* GetExclusiveItemForCameraRollSegmented() const;
    // The names of those that have something to show on the farm.
    std::vector<std::string> GetValidExclusiveItems() const;
    bool IsValidSegment(const std::vector<std::int32_t>& segments) const;
    bool IsValidSegmentAnd(const std::vector<std::int32_t>& segments) const;
    // False when the player has it already.
    bool AddAvailableExclusiveItem(std::int32_t id, const Tracking::FunnelPtr& funnel);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const ExclusiveItemConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<ExclusiveItemsFeatureState> state,
                                  engine::CancelToken) override;
    std::optional<ExclusiveItemsFeatureState> GetFeatureState() override;
    void OnUpdate() override;

private:
    struct Filter;
    static bool IsAnyItem(std::int64_t amount) {
        return amount == DEFAULT_EXCLUSIVE_ITEM_ID || amount == SkuItem::UndefinedAmount;
    }
    void Concretize(SkuBundle& bundle) const;
    std::optional<std::int32_t> NextItem(const SkuBundle& taken) const;
    void PayOnce(const SkuBundle& reward, const Tracking::FunnelPtr& funnel);

    PlacementCollection& _placements;
    engine::Subscription _awarded;
    std::set<std::int32_t> _availableExclusiveItems;
    std::vector<std::unique_ptr<ExclusiveItemCollection>> _collections;
};

}  // namespace Kestrova::Tillwick
