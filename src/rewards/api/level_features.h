#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/api/funnel.h"
#include "player/api/sku_bundle.h"

// What a level asks of the features that reward playing over days.

namespace Kestrova::WordPuzzle {
struct WordPuzzleChunkLevelDto;
}

namespace Kestrova::Tillwick {

class RewardOnItsWay;

// Points that are earned during a level and counted when it is won.
class IBrilliancePointsCampaign {
public:
    virtual ~IBrilliancePointsCampaign() = default;
    virtual void BeginLevel(const Tracking::FunnelPtr& funnel) = 0;
    virtual void EndLevel(bool won, const Tracking::FunnelPtr& funnel) = 0;
};
class IBrilliancePointsFeature {
public:
    virtual ~IBrilliancePointsFeature() = default;
    // The points of won levels that the player hasn't seen arrive. Counters wait for them.
    struct Unseen {
        SkuBundle points;
        std::shared_ptr<RewardOnItsWay> onItsWay;
    };
    virtual Unseen TakeUnseen() { return {}; }
    virtual IBrilliancePointsCampaign* CurrentCampaign() = 0;
    // Holds the lobby's progress back until the player is there to see it grow.
    virtual void DisableLobbyUpdates() = 0;
};

// The sentence of the week, whose letters lie on boards.
class IWeeklyBonusFeature {
public:
    virtual ~IWeeklyBonusFeature() = default;
    // How many letters levels may still have today, one in so many levels.
    struct LetterPlan {
        int Capacity = 0, Spacing = 1;
    };
    // None when the player has all that he can have by now.
    virtual std::optional<LetterPlan> TryGetLetterPlan() const = 0;
};

class IDailyChaseCampaign {
public:
    virtual ~IDailyChaseCampaign() = default;
    virtual const std::string& LevelFileName() const = 0;
    virtual bool IsLevelDataLoaded() const = 0;
    // None when there is nothing to hand out.
    virtual std::optional<SkuBundle> TryCollectReward() = 0;
};
class IDailyChaseFeature {
public:
    virtual ~IDailyChaseFeature() = default;
    virtual IDailyChaseCampaign* CurrentCampaign() = 0;
    virtual bool IsTutorialLevelCompleted() const = 0;
    // Of the running campaign; none without one.
    virtual std::optional<int> CollectedItemsCount() const { return std::nullopt; }
    // None while it isn't on the device.
    virtual std::shared_ptr<const WordPuzzle::WordPuzzleChunkLevelDto> TryGetLevel(
        const std::string& levelFileName) const = 0;
};

// What the reward's popup is opened with.
struct DailyChaseInGameRewardInData {
    SkuBundle Reward;
    Tracking::FunnelPtr Funnel;
};

// What the running campaign says of a booster.
struct InGameBooster {
    std::int64_t buyPrice = 0;  // in coins, when the player has none
    bool isTutorialRequired = false;
    bool IsInstantBuyBooster() const { return buyPrice > 0; }
};

// Which boosters a player may use in levels. A booster stays his once he has reached its levels, or has owned one.
class IInGameBoostersFeature {
public:
    virtual ~IInGameBoostersFeature() = default;
    // Whether it may be used in the level. The first time in its range of levels, the player is given some.
    virtual bool TryActivateBooster(SkuId sku, int level) = 0;
    // None unless it may be used and the campaign has it.
    virtual std::optional<InGameBooster> TryGetActiveBooster(SkuId sku) const = 0;
    // Whether the player has the coins to use it without owning one.
    virtual bool TryInstantBuyBooster(SkuId sku) const = 0;
    // Those of the campaign, in its order; none without a campaign.
    virtual std::optional<std::vector<std::string>> BoosterNames() = 0;
};

}  // namespace Kestrova::Tillwick

namespace Crossloom {
class WordBoardGrid;
}

namespace Kestrova::Tillwick::Presentation {

class LetterWheel;
class SelectedLetters;

// The chase's own part of the level's view.
class IDailyChaseController {
public:
    virtual ~IDailyChaseController() = default;
    virtual void Initialize(IDailyChaseCampaign& campaign) = 0;
    virtual void InitializeTutorial(SelectedLetters& letters, Crossloom::WordBoardGrid& board,
                                    LetterWheel& wheel) = 0;
    // False for every word of the level but the one that its lesson asks for, until that one was played.
    virtual bool IsWordTutorialPassed(const std::string& word) = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
