#pragma once

#include "core/api/funnel.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// Shows the player what he has bought, when nothing else is going on. He has it already.
void ShowPurchaseReward(const SkuBundle& reward, const Tracking::FunnelPtr& funnel);

}  // namespace Kestrova::Tillwick
