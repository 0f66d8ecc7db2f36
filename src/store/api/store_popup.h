#pragma once

#include "engine/base/enum.h"
#include "hud/api/level_screen.h"
#include "store/api/purchasing_api.h"
#include "ui/api/popup_data.h"

// What goes into the store's popup and comes out of it.

namespace Kestrova::Tillwick::Presentation {

ENGINE_ENUM(ScrollToEnum, int, None = 0, NoAdsBundle = 1, RevUBundle = 2)

struct StorePopupInData : PopupData {
    ScreenSource Source = ScreenSource::None;
    bool ShowPersonalOfferOnClose = false;
    bool IsTriggeredByOutOfCoins = false;
    ScrollToEnum ScrollTo = ScrollToEnum::None;
};

// Of popups that sell: what was bought, or that the player has tried to.
struct PurchaseResultOutData {
    bool Purchased = false;
    PurchaseResultPtr Result;
};

}  // namespace Kestrova::Tillwick::Presentation
