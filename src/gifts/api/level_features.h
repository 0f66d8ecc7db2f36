#pragma once

#include <functional>
#include <optional>

#include "core/api/message.h"
#include "player/api/sku_bundle.h"

// What a level asks of gifts and small rewards.

namespace Kestrova::Tillwick {

struct LevelRewardCollectedMessage final : Messaging::Message {
    LevelRewardCollectedMessage(SkuBundle reward, Tracking::FunnelPtr funnel)
        : Message(std::move(funnel)), Reward(std::move(reward)) {}
    std::string ToString() const override { return ClassName() + "(Award = " + Reward.ToString() + ")"; }

    const SkuBundle Reward;
};

struct EndLevelReward {
    SkuBundle Reward;
    bool IsChest = false;  // it is shown in one
};

class IEndLevelRewardFeature {
public:
    virtual ~IEndLevelRewardFeature() = default;
    // The reward that is due at the end of this level, and one unit less of it from now on.
    virtual std::optional<EndLevelReward> TryTakeReward() = 0;
};

}  // namespace Kestrova::Tillwick

namespace Kestrova::Tillwick::Presentation {

class IExcellentWordView {
public:
    virtual ~IExcellentWordView() = default;
    virtual void SetEnabled(bool enabled) = 0;
    // The number of an ExcellentWordType.
    virtual void OnShowing(int praise) = 0;
};

class IInGameFlyingGiftController {
public:
    virtual ~IInGameFlyingGiftController() = default;
    virtual void RunFlyingGift() = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
