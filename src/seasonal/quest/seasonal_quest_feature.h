#pragma once

#include <functional>
#include <optional>

#include "data/api/images.h"
#include "features/api/product_feature.h"
#include "seasonal/api/level_features.h"
#include "seasonal/quest/collectable_items_feature.h"
#include "seasonal/quest/pipkins_pass_feature.h"
#include "seasonal/quest/seasonal_quest.h"

namespace Kestrova::Tillwick {

class Player;

struct SeasonalQuestFeatureState {
    ENGINE_RECORD(SeasonalQuestFeatureState)
    int lprvqid = -1, lprvlv = -1;  // the quest and the level of its track that the next one belongs to
    int lprvin = -1;                // the last step at which a video was offered in a level that was won
    std::optional<SavedSeasonalQuest> q;
};

// Runs one seasonal quest after another: chooses it by segment and date, keeps it over restarts, and closes it when its
// time is up. Then the player is paid what he has earned and not collected.
class SeasonalQuestFeature final : public AbstractFeature<SeasonalQuestConfig, SeasonalQuestFeatureState>,
                                   public ISeasonalQuestFeature {
public:
    using RewardType = SeasonalQuestLevelRewardType;

    SeasonalQuestFeature(FeatureContext& context, InGameCollectableItemsFeature& items,
                         PipkinsPassFeature& pass, Assets::IImageLoader& images,
                         Analytics::IAnalyticsProvider* analytics);
    ~SeasonalQuestFeature() override;

    engine::Event<> SeasonalQuestStarted, SeasonalQuestExpired, AllLevelsCollected;
    // So many are in the running level's cache now.
    engine::Event<int> ItemCollected;

    // A quest runs.
    bool IsInitializedAndEnabled() const override;
    const CurrentSeasonalQuest* Quest() const { return _quest ? &*_quest : nullptr; }
    PipkinsPassFeature& Pass() const { return _pass; }
    InGameCollectableItemsFeature& Items() const { return _items; }
    std::int64_t ItemsHeld() const { return Inventory().GetSkuAmount(SkuId::SeasonalQuest); }
    engine::TimeSpan TimeLeft() const;
    Segments::SegmentQueryPtr Segments() const { return Context().SegmentQueryable.Query(); }

    bool CanLevelUp() const;
    // Spends the items that the level asks for and opens its boxes.
    bool TryCompleteCurrentLevel();
    bool IsRvColumnEnabled() const;
    int CollectableRewardsCount() const;
    // Something can be collected in the quest's window, or a level can be reached.
    bool IsEnoughItemsToCollect() const;
    // Opens a box; for some a video must be watched. The listener hears what the player has got, nothing if he hasn't.
    void CollectLevel(RewardType type, int levelId, std::function<void(const SkuBundle&)> listener);
    void ShowIntro();
    Tracking::FunnelPtr SendIconClicked();

    // The quest is over, and the player hasn't been told.
    bool HasEndedQuest() const;
    // Pays what was earned and goes on to the next quest. When the inventory refuses, it is tried again.
    void CloseEndedQuest(const Tracking::FunnelPtr& funnel);

    // What each teammate gets when the player buys the pass of this quest; empty for nothing.
    SkuBundle TeamGift() const;

    // The level
    bool HasCurrentQuest() const override { return _quest.has_value(); }
    const CollectableItem* TryGetRequiredItem() const;
    void SetLevelItems(std::vector<int> itemIds);
    void AddProgress(int itemId, int amount) override;
    void SaveLevelProgress() override;
    void ResetCachedRvProgress() override { _cachedProgressionRvIndex = _lastProgressRvIndex; }
    std::optional<int> TryGetCollectedItemsCount() const override;
    int LevelItemsCount() const override {
        return IsInitializedAndEnabled() ? static_cast<int>(_quest->CachedCollectableIds.size()) : 0;
    }
    engine::AssetPtr<engine::Sprite> CollectableIcon() const override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const SeasonalQuestConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<SeasonalQuestFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<SeasonalQuestFeatureState> GetFeatureState() override;
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    void OnUpdate() override;

private:
    Tillwick::Player& SavedPlayer() const;
    bool IsOpen() const;  // not closed yet, perhaps over
    bool IsForPlayer() const;
    std::optional<SavedSeasonalQuest> TakeEarlySave() const;
    void RestoreQuest(const SavedSeasonalQuest& saved);
    const SeasonalQuestDto* NextQuest() const;
    bool StartNewQuest();
    engine::Task<void> LoadIconsAsync(engine::CancelToken token);
    static engine::Task<void> UpdateIcons(SeasonalQuestFeature* self);
    struct Box {
        ClientSeasonalQuestLevel* Level;
        RewardType Type;
    };
    std::vector<Box> UncollectedBoxes();
    bool IsAllCollected() const;
    static engine::Task<void> WatchAndCollect(SeasonalQuestFeature* self, int questId, int levelId,
                                              std::function<void(const SkuBundle&)> listener);
    SkuBundle Claim(RewardType type, int levelId);
    void CheckCompletion();
    void TryShowProgressionRv();
    static engine::Task<void> WatchForItems(SeasonalQuestFeature* self, int amount);
    void SendEvent(const char* name, const ClientSeasonalQuestLevel* level,
                   std::optional<RewardType> reward = {});

    InGameCollectableItemsFeature& _items;
    PipkinsPassFeature& _pass;
    Assets::IImageLoader& _images;
    Analytics::IAnalyticsProvider* _analytics;
    std::shared_ptr<const SeasonalQuestConfig> _config;
    std::optional<CurrentSeasonalQuest> _quest;
    bool _isListed = false;  // the configuration knows the quest
    Assets::SpriteReferencePtr _lobbyIcon, _collectableIcon;
    engine::CancelSource _life;
    std::vector<engine::Subscription> _subscriptions;
    int _lastProgressRvQuest = -1, _lastProgressRvLevel = -1, _lastProgressRvIndex = -1,
        _cachedProgressionRvIndex = -1;
};

}  // namespace Kestrova::Tillwick
