#pragma once

#include <any>

#include "engine/base/enum.h"
#include "hud/api/level_screen.h"
#include "store/api/purchasing_api.h"
#include "ui/api/popup_data.h"

// What goes into the store's popup and comes out of it.

namespace Kestrova::Tillwick::Presentation {

ENGINE_ENUM(ScrollToEnum, int, None = 0, NoAdsBundle = 1, RevUBundle = 2)

struct StorePopupInData : PopupData {
    ScreenSource Source = ScreenSource::None;
    ScrollToEnum ScrollTo = ScrollToEnum::None;
};

// Of popups that sell: what was bought, or that the player has tried to.
struct PurchaseResultOutData {
    bool Purchased = false;
    PurchaseResultPtr Result;
    SkuBundle FreeReward = {};  // what he got without paying

    // As the placements of closed popups tell it: 1 bought, 2 tried to, 0 neither.
    static int Outcome(const std::any& outData) {
        const auto* purchase = std::any_cast<PurchaseResultOutData>(&outData);
        if (!purchase || !purchase->Purchased) return 0;
        return purchase->Result || !purchase->FreeReward.IsEmpty() ? 1 : 2;
    }
};

}  // namespace Kestrova::Tillwick::Presentation
