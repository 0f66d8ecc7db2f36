#pragma once

#include <any>

#include "engine/base/enum.h"
#include "host/api/placements.h"
#include "hud/api/level_screen.h"
#include "store/api/purchasing_api.h"
#include "ui/api/popup_data.h"

// What goes into the store's popup and comes out of it.

namespace Kestrova::Tillwick::Presentation {

ENGINE_ENUM(ScrollToEnum, int, None = 0, NoAdsBundle = 1, RevUBundle = 2)

struct StorePopupInData : PopupData {
    ScreenSource Source = ScreenSource::None;
    ScrollToEnum ScrollTo = ScrollToEnum::None;
    bool IsTriggeredByOutOfCoins = false;
};

// Of popups that sell: what was bought, or that the player has tried to.
struct PurchaseResultOutData {
    bool Purchased = false;
    PurchaseResultPtr Result;
    SkuBundle FreeReward = {};  // what he got without paying

    // How the player has left the popup, as the placements after it tell by their number. Tried is also who pays later, or
    // still does, and whose popup was closed for him.
    enum Outcome { Left = 0, Bought = 1, Tried = 2 };
    static int OutcomeOf(bool cancelled, const std::any& outData);
};

// Who lacked coins and has bought none goes back to what he wanted them for, without another window on the way.
inline bool GoesBackToPrice(int outcome, const Placement* placement) {
    return outcome == PurchaseResultOutData::Left && placement && placement->Tag() == "OutOfCoins";
}

// For what wants to sell him something else: whoever has tried to buy mustn't pay twice.
inline bool HasLeftWithoutBuying(const PlacementArgs& args) {
    return args.IntParam() == PurchaseResultOutData::Left;
}

}  // namespace Kestrova::Tillwick::Presentation
