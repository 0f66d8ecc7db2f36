#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/api/cloud.h"
#include "engine/ui/button.h"
#include "gifts/views/reward_row.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// What the offer wall says of an offer that the player has completed.
struct RevUData {
    ENGINE_RECORD(RevUData)
    std::string campaign, clicktimestamp, currency, currencytype, offertype, rate, timestamp;
    std::vector<std::string> status;
};

// Shows the rewards of completed offers, which come as messages to the player's inbox.
engine::Subscription ListenToOfferRewards(PlacementCollection& placements);

}  // namespace Kestrova::Tillwick

namespace Kestrova::Tillwick::Presentation {

struct RevUPopupInData : PopupData {
    SkuBundle Reward;
    std::string InboxMessageId, UniqueId;
    std::optional<Tillwick::RevUData> RevUData;
};

// Books the reward as it opens; the items fly to their counters when the player collects them.
class RevURewardPopup final : public Marrowtap::GenericPopup<RevUPopupInData> {
    ENGINE_TYPE(RevURewardPopup, Marrowtap::APopup)

public:
    void OnHideButton() override { Collect(); }

protected:
    void OnShowing(const RevUPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Collect();

    engine::Ref<engine::Button> _collectButton;
    engine::Ref<RewardRow> _rewards;
    SkuBundle _paid;
};

}  // namespace Kestrova::Tillwick::Presentation
