#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "player/api/sku_bundle.h"

// What a level asks of the features that reward playing over days.

namespace Kestrova::Tillwick {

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
    virtual IBrilliancePointsCampaign* CurrentCampaign() = 0;
    // Holds the lobby's progress back until the player is there to see it grow.
    virtual void DisableLobbyUpdates() = 0;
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
};

// What the reward's popup is opened with.
struct DailyChaseInGameRewardInData {
    SkuBundle Reward;
    Tracking::FunnelPtr Funnel;
};

struct InGameBooster {
    std::int64_t buyPrice = 0;
    bool IsInstantBuyBooster() const { return buyPrice > 0; }
};
class IInGameBoostersFeature {
public:
    virtual ~IInGameBoostersFeature() = default;
    virtual std::optional<InGameBooster> TryGetActiveBooster(SkuId sku) const = 0;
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
    virtual void InitializeTutorial(SelectedLetters& letters, Crossloom::WordBoardGrid& board, LetterWheel& wheel) = 0;
    virtual bool IsWordTutorialPassed(const std::string& word) const = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
