#pragma once

#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "engine/assets/asset.h"
#include "engine/draw/sprite.h"
#include "player/api/sku_bundle.h"

// What a level asks of the saga map and the seasonal quest.

namespace Kestrova::LevelBank {
class ILevelBank;
}

namespace Kestrova::Tillwick {

class ISagaFeature {
public:
    virtual ~ISagaFeature() = default;
    // The newest level that can be played.
    virtual int Level() const = 0;
    virtual void SetLevel(int level) = 0;
    virtual int SelectedLevel() const = 0;
    // How many levels subscribers have.
    virtual int MaxLevel() const { return 0; }
    // The address of the picture behind its levels; empty for none.
    virtual std::string BackgroundUrl() const { return {}; }
    // Where its levels are kept.
    virtual LevelBank::ILevelBank* Levels() const { return nullptr; }
    virtual bool LetterWheelTutorialCompleted() const = 0;
    virtual void SetLetterWheelTutorialCompleted() = 0;
    // The reward for reaching the level, if there is one now.
    virtual std::optional<SkuBundle> TryCollectLevelReward(int level, const Tracking::FunnelPtr& funnel) = 0;
};

// What the map is opened with after a level.
struct SagaMainPopupInData {
    SkuBundle LevelReward, ExtraReward;
    bool IsNewestLevel = false;
    int CompletedLevel = 0;
    Tracking::FunnelPtr Funnel;
};

class ISeasonalQuestFeature {
public:
    virtual ~ISeasonalQuestFeature() = default;
    virtual bool IsInitializedAndEnabled() const = 0;
    virtual bool HasCurrentQuest() const = 0;
    virtual void ResetCachedRvProgress() = 0;
    // An item of the quest was found in the level; offers a video when that is due.
    virtual void AddProgress(int itemId, int amount) = 0;
    // What the player has for the quest; none without one.
    virtual std::optional<int> TryGetCollectedItemsCount() const { return std::nullopt; }
    // Found in the running level, and lost with it.
    virtual int LevelItemsCount() const { return 0; }
    // What the present quest looks for, as it lies on the board.
    virtual engine::AssetPtr<engine::Sprite> CollectableIcon() const = 0;
    // What the level has collected becomes the quest's.
    virtual void SaveLevelProgress() = 0;
};

}  // namespace Kestrova::Tillwick
